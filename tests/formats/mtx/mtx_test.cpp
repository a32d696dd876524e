/*
 * Writes two boxes as a scene file with separate object files and checks the text of both. Write()
 * gives back the scene, and the tests then open the object files that it names. Points are written
 * with the height second and, unlike in a plain OBJ file, with the depth not negated.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using namespace testing;

class Mtx : public LibraryTest {
protected:
    Mtx() {
        AddMesh("A", BoxMesh({0, 0, 0}, {1, 4, 2}));
        AddMesh("B", BoxMesh({9, 0, 0}, {10, 1, 1}));
        Tsrn_TransferDone();
    }

    std::string Write() {
        Tsrn_Write(TSRN_WRITE_VIEWPOINT, Path("scene.mtx").c_str(), 1);
        return ReadFile("scene.mtx");
    }
};

TEST_F(Mtx, WritesAnObjectFileForEachLayer) {
    Tsrn_SetProducedByName("a--b");
    const std::string scene = Write();
    // A comment in XML may not contain two hyphens in a row, so they are parted.
    EXPECT_THAT(scene, HasSubstr("<!-- Creator: a- -b -->"));
    // The pivot is the middle of both boxes, (5, 2, 1), with the height second.
    EXPECT_THAT(scene, HasSubstr("\t<MTSCamera OrbitDist=\"15.0\" >\r\n\t\t<Pivot x=\"5.0\"  y=\"1.0\"  z=\"2.0\" />"));
    EXPECT_THAT(scene, HasSubstr("Path=\"scene-B.obj\""));
    EXPECT_THAT(ReadFile("scene-A.obj"), AllOf(HasSubstr("v 1.0 2.0 4.0"), Not(HasSubstr("v 10.0"))));
    EXPECT_THAT(ReadFile("scene-B.obj"), HasSubstr("v 10.0 1.0 1.0"));

    Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("plain.obj").c_str(), 1);
    EXPECT_THAT(ReadFile("plain.obj"), AllOf(HasSubstr("v 1.0 2.0 -4.0"), HasSubstr("v 10.0")));

    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    EXPECT_THAT(Write(), HasSubstr("Path=\"scene.obj\""));
    EXPECT_THAT(ReadFile("scene.obj"), AllOf(HasSubstr("v 1.0 2.0 4.0"), HasSubstr("v 10.0")));
}

TEST_F(Mtx, NestsInstancesAboutTheirPivots) {
    Tsrn_SetLayerParent("B", "A");
    Tsrn_SetLayerPivotPoint("A", Point{1, 0, 0}.data());
    Tsrn_SetLayerPivotPoint("B", Point{9, 1, 0}.data());
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    // The pivot of B less that of A is (8, 1, 0), written as 8 0 1.
    EXPECT_THAT(Write(), HasSubstr("\r\n\t\t\t\t<Position x=\"8.0\"  y=\"0\"  z=\"1.0\" />"));
    // Points are relative to the pivot: (10, 0, 1) less (9, 1, 0) is (1, -1, 1).
    EXPECT_THAT(ReadFile("scene-B.obj"), HasSubstr("v 1.0 1.0 -1.0"));
}

TEST_F(Mtx, AnObjectThatCannotBeWrittenLeavesNoFile) {
    // A folder in the place of the second object file makes writing it fail after A's turn.
    std::filesystem::create_directory(Path("scene-B.obj"));
    EXPECT_EQ(Write(), "");
    EXPECT_EQ(ReadFile("scene-A.obj"), "");
}

TEST_F(Mtx, NamesALandscapeAfterItsLayer) {
    BuildSlope();
    EXPECT_THAT(Write(), HasSubstr("Path=\"Landscape.obj\""));
    EXPECT_THAT(ReadFile("Landscape.obj"), HasSubstr("v 30.0 113.0 40.0"));
}

}  // namespace
}  // namespace tsrn::test
