#include "support/library_test.h"

namespace tsrn::test {
namespace {

using TwoSided = LibraryTest;

/// A browser shows only the front of a face that is solid.
TEST_F(TwoSided, FacesWithoutAFrontAreWrittenToBeSeenFromBothSides) {
    const std::tuple<int, const char*, bool> files[] = {
        {TSRN_READ_DXF, "dxf/entities.dxf", true},
        {TSRN_READ_IMAGINE, "imagine/objects.iob", true},
        {TSRN_READ_SCULPT, "sculpt/tetrahedron.scene", true},
        {TSRN_READ_NASTRAN, "nastran/commas.bdf", true},
        {TSRN_READ_TECPLOT, "tecplot/zones.dat", true},
        {TSRN_READ_WAVEFRONT, "obj/some_normals.obj", false},
    };
    for (const auto& [format, name, twoSided] : files) {
        ASSERT_TRUE(Tsrn_Read(format, SourcePath(std::string("fuzz/corpus/") + name).c_str(), 1)) << name;
        Tsrn_Write(TSRN_WRITE_VRML2, Path("out.wrl").c_str(), 1);
        const std::string scene = ReadFile("out.wrl");
        EXPECT_THAT(scene, testing::HasSubstr(twoSided ? "solid FALSE" : "solid TRUE")) << name;
        EXPECT_THAT(scene, testing::Not(testing::HasSubstr(twoSided ? "solid TRUE" : "solid FALSE"))) << name;
    }
}

}  // namespace
}  // namespace tsrn::test
