#include "support/library_test.h"

namespace tsrn::test {
namespace {

class TwoSided : public LibraryTest {
protected:
    void ReadSample(int format, std::string_view name) {
        ASSERT_TRUE(Tsrn_Read(format, SourcePath(fmt::format("fuzz/corpus/{}", name)).c_str(), 1)) << name;
    }

    /// A browser shows only the front of a face that is solid.
    void ExpectTwoSided(bool twoSided, std::string_view name) {
        Tsrn_Write(TSRN_WRITE_VRML2, Path("out.wrl").c_str(), 1);
        const std::string scene = ReadFile("out.wrl");
        EXPECT_THAT(scene, testing::HasSubstr(twoSided ? "solid FALSE" : "solid TRUE")) << name;
        EXPECT_THAT(scene, testing::Not(testing::HasSubstr(twoSided ? "solid TRUE" : "solid FALSE"))) << name;
    }
};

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
        ReadSample(format, name);
        ExpectTwoSided(twoSided, name);
    }
}

TEST_F(TwoSided, LayersStayAsTheyAreInFormatsThatTellTheSides) {
    const std::tuple<int, int, const char*> formats[] = {
        {TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, "a.lwo"},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "b.lwo"},
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "c.3ds"},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "d.wrl"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "e.lp"},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "f.rwx"},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "g.xgl"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "h.mdl"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "i.lxo"},
        {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "j.kmz"},
    };
    for (const auto& [writeFormat, readFormat, name] : formats) {
        for (const bool twoSided : {true, false}) {
            twoSided ? ReadSample(TSRN_READ_DXF, "dxf/entities.dxf")
                     : ReadSample(TSRN_READ_WAVEFRONT, "obj/some_normals.obj");
            Tsrn_Write(writeFormat, Path(name).c_str(), 1);
            ASSERT_TRUE(Tsrn_Read(readFormat, Path(name).c_str(), 1)) << name;
            ExpectTwoSided(twoSided, name);
        }
    }
}

}  // namespace
}  // namespace tsrn::test
