/*
 * Reads a stored file, and sends built models through a write and a read, then checks geometry and
 * facing. The fixture's helper does both steps and hands back the raw text, so one call serves
 * checks of the file's layout and of the model. A snapshot to compare with must be taken before
 * that call, because the read leaves its own model behind.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using namespace testing;

class CableMod : public LibraryTest {
protected:
    std::string WriteAndRead() {
        Tsrn_Write(TSRN_WRITE_CABLEMOD, Path("out.xml").c_str(), 1);
        EXPECT_TRUE(Tsrn_Read(TSRN_READ_CABLEMOD, Path("out.xml").c_str(), 1));
        return ReadFile("out.xml");
    }
};

TEST_F(CableMod, ReadsTheWholeTrianglesOfPlacedSurfaces) {
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_CABLEMOD, SourcePath("fuzz/corpus/cablemod/surfaces.xml").c_str(), 1));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("My_Plate"));
    EXPECT_TRUE(HasBounds(model, {-2, 0, 4}, {0, 1, 4}));
    EXPECT_TRUE(Near(model.facing(), {0, 0, 1}));
}

TEST_F(CableMod, KeepsPlacesFlatNestedAndOnOneLine) {
    BuildTexturedPair("");
    const ModelSnapshot before = Snapshot();
    EXPECT_THAT(WriteAndRead(),
                HasSubstr("\r\n        <RotationCenter Default=\"true\"  X=\"0\" Y=\"0\" Z=\"0\"/>\r\n"));
    EXPECT_TRUE(SameGeometry(Snapshot(), before));

    Tsrn_SetLayerParent("Cube", "Box");
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_CABLEMOD_SINGLE_LINE, 1);
    EXPECT_THAT(WriteAndRead(),
                AllOf(HasSubstr("</Surface><Shapes3D Name=\"Shapes_1\"><Surface"), Not(HasSubstr("\n"))));
    // Still the snapshot from before the first write, so two trips and the new parent together
    // must move nothing.
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
}

TEST_F(CableMod, KeepsALandscape) {
    BuildSlope();
    WriteAndRead();
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

}  // namespace
}  // namespace tsrn::test
