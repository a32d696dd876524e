// Takes three models through every write number, and back where the format is also read.
#include <sys/wait.h>
#include <unistd.h>

#include "core/state.h"
#include "io/formats.h"
#include "support/comma_locale.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

// Marks a format that is only written. RoundTrip then stops once both outputs are known not to be
// empty.
constexpr int kNotRead = -1;

/// What a format is written for, and what of that comes back.
enum Content { kFaces = 1, kLines = 2, kPoints = 4, kGrid = 8 };

// One row of the table below. The file name also becomes the test's name, so it must be unique,
// and `content` decides which tests do any work for the format.
struct Format {
    const char* fileName;
    int write;
    int read = kNotRead;
    int content = kFaces;
};

// A row that leaves out `read` is written only, and one that leaves out `content` holds faces
// alone. Rows with just kGrid pass the mesh tests without doing anything and are exercised by
// KeepsALandscape.
constexpr Format kFormats[] = {
    {"dxf.dxf", TSRN_WRITE_DXF, TSRN_READ_DXF, kFaces | kLines | kPoints},
    {"imagine1.iob", TSRN_WRITE_IMAGINE1, TSRN_READ_IMAGINE},
    {"imagine2.iob", TSRN_WRITE_IMAGINE2, TSRN_READ_IMAGINE},
    {"silver.iob", TSRN_WRITE_TURBO_SILVER, TSRN_READ_IMAGINE},
    {"lightwave1.lwo", TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, kFaces | kPoints},
    {"lightwave2.lwo", TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, kFaces | kLines | kPoints},
    {"videoscape.geo", TSRN_WRITE_VIDEOSCAPE, TSRN_READ_VIDEOSCAPE},
    {"sculpt.scene", TSRN_WRITE_SCULPT, TSRN_READ_SCULPT},
    {"studio.3ds", TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO},
    {"studio.asc", TSRN_WRITE_3D_STUDIO_ASCII, TSRN_READ_3D_STUDIO},
    {"truespace.cob", TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE},
    {"truespace.coa", TSRN_WRITE_TRUESPACE_ASCII, TSRN_READ_TRUESPACE},
    {"wavefront.obj", TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, kFaces | kLines},
    {"text.stl", TSRN_WRITE_STL_ASCII, TSRN_READ_STL},
    {"binary.stl", TSRN_WRITE_STL_BINARY, TSRN_READ_STL},
    {"scenery.land", TSRN_WRITE_SCENERY_ANIMATOR, kNotRead, kGrid},
    {"vistapro.dem", TSRN_WRITE_VISTAPRO, kNotRead, kGrid},
    {"heights.bin", TSRN_WRITE_DEM_BINARY, kNotRead, kGrid},
    {"view.bmp", TSRN_WRITE_BMP},
    {"vrml1.wrl", TSRN_WRITE_VRML1, TSRN_READ_VRML, kFaces | kLines | kPoints},
    {"vrml2.wrl", TSRN_WRITE_VRML2, TSRN_READ_VRML, kFaces | kLines | kPoints},
    {"povray.pov", TSRN_WRITE_POVRAY},
    {"realimation.rbs", TSRN_WRITE_REALIMATION, TSRN_READ_REALIMATION},
    {"lightscape.lp", TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE},
    {"renderware.rwx", TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE},
    {"text.3dmf", TSRN_WRITE_3D_METAFILE_ASCII, TSRN_READ_3D_METAFILE, kFaces | kLines},
    {"binary.3dmf", TSRN_WRITE_3D_METAFILE_BINARY, TSRN_READ_3D_METAFILE, kFaces | kLines},
    {"maya.ma", TSRN_WRITE_MAYA_ASCII},
    {"viewpoint.mtx", TSRN_WRITE_VIEWPOINT},
    {"text.x", TSRN_WRITE_DIRECTX_ASCII},
    {"binary.x", TSRN_WRITE_DIRECTX_BINARY},
    {"softimage.xsi", TSRN_WRITE_SOFTIMAGE},
    {"xgl.xgl", TSRN_WRITE_XGL, TSRN_READ_XGL},
    {"x3d.x3d", TSRN_WRITE_X3D},
    {"zgl.zgl", TSRN_WRITE_ZGL, TSRN_READ_XGL},
    {"map.bmp", TSRN_WRITE_CONTOUR_MAP, kNotRead, kGrid},
    {"inventor.iv", TSRN_WRITE_INVENTOR},
    {"arcinfo.asc", TSRN_WRITE_ARCINFO_GRID, kNotRead, kGrid},
    {"contours.dxf", TSRN_WRITE_DXF_CONTOURS, kNotRead, kGrid},
    {"collada.dae", TSRN_WRITE_COLLADA, TSRN_READ_COLLADA},
    {"stk.mdl", TSRN_WRITE_STK, TSRN_READ_STK},
    {"cablemod.xml", TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD},
    {"kerkythea.xml", TSRN_WRITE_KERKYTHEA},
    {"modo.lxo", TSRN_WRITE_MODO, TSRN_READ_MODO, kFaces | kLines | kPoints},
    {"kmz.kmz", TSRN_WRITE_KMZ, TSRN_READ_KMZ},
    {"xaml.xaml", TSRN_WRITE_XAML},
};

// A new write number without a row fails here, as does a number with two rows, so no format can
// miss the tests below unnoticed.
TEST(Formats, HaveARowForEachWriteNumber) {
    for (int number = 0; number < WriteNumberCount(); ++number)
        EXPECT_EQ(std::ranges::count(kFormats, number, &Format::write), 1) << number;
}

class EveryFormat : public LibraryTest, public testing::WithParamInterface<Format> {
protected:
    /// Writes the model to a file and to a buffer, and has `check` look at what each reads back as.
    void RoundTrip(const std::function<void(const ModelSnapshot&)>& check) {
        // An ASSERT that fails in here leaves only this function, not the test that called it.
        const Format& format = GetParam();
        Tsrn_Write(format.write, Path(format.fileName).c_str(), 1);
        ASSERT_NE(ReadFile(format.fileName), "");
        std::string buffer(Tsrn_PreBufferWrite(format.write), '\0');
        ASSERT_NE(buffer, "");
        // The buffer is filled before the first read, because reading replaces the model. Written
        // later, it would hold the model that came back from the file.
        Tsrn_BufferWrite(format.write, 1, buffer.data(), static_cast<int>(buffer.size()));
        if (format.read == kNotRead) return;

        ASSERT_TRUE(Tsrn_Read(format.read, Path(format.fileName).c_str(), 1));
        check(Snapshot());
        // What is compressed is read only from a file.
        if (format.write == TSRN_WRITE_KMZ || format.write == TSRN_WRITE_ZGL) return;
        ASSERT_TRUE(Tsrn_BufferRead(format.read, 1, buffer.data(), static_cast<int>(buffer.size())));
        check(Snapshot());
    }

    bool Has(Content content) const { return GetParam().content & content; }

    const ScriptedUser user;
    // Built with the fixture, so each write and read in these tests runs under this locale. It
    // needs folder() to be valid as soon as the base class is constructed.
    const CommaLocale locale{folder()};
};

TEST_P(EveryFormat, KeepsATexturedMeshOfTwoLayers) {
    if (!Has(kFaces)) return;
    BuildTexturedPair(SourcePath("examples/bricks.png"));
    // Taken before the round trip, which replaces the model.
    const ModelSnapshot written = Snapshot();
    RoundTrip([&](const ModelSnapshot& model) { EXPECT_TRUE(SameSurface(model, written, {.tolerance = 1e-3})); });
}

TEST_P(EveryFormat, KeepsLinesAndPointsOrLeavesThemOut) {
    if (!Has(kFaces)) return;
    BuildCube();
    BuildLines();
    BuildPoints();
    const ModelSnapshot written = Snapshot();
    RoundTrip([&](const ModelSnapshot& model) {
        // The cube alone has volume, so lines and points must not change it from 1. For a format
        // without kLines or kPoints this is the only check, and whether it drops them is not
        // looked at.
        EXPECT_NEAR(model.volume(), 1, 1e-3);
        if (Has(kLines)) {
            // Only the lines are passed on, so that faces and points take no part in the
            // comparison.
            EXPECT_TRUE(SameGeometry({.lines = model.lines}, {.lines = written.lines}));
        }
        if (Has(kPoints)) {
            EXPECT_TRUE(SameGeometry({.points = model.points}, {.points = written.points}));
        }
    });
}

TEST_P(EveryFormat, KeepsALayerThatTheTreeLacks) {
    // The size of a picture depends on its pixels and not on the number of layers.
    if (!Has(kFaces) || GetParam().write == TSRN_WRITE_BMP || GetParam().write == TSRN_WRITE_ZGL) return;
    BuildTexturedPair("");
    AddMesh("Late", BoxMesh({5, 5, 5}, {6, 7, 8}));
    Tsrn_TransferDone();
    Tsrn_SetLayerParent("Cube", "Box");
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    tag_OBJECT_DATA& model = g_TsrnBase->model();
    tag_LAYER_DATA& late = *model.layers.Find("Late");
    // The layer stays in the layer list but no longer has a node. A writer that only walks the
    // tree would leave it out.
    model.layerTree.RemoveLayerNode(late, /*deleteNode=*/true);

    // Its name alone does not make the file this much larger.
    constexpr int kLeastBoxSize = 100;
    const int sizeWithIt = Tsrn_PreBufferWrite(GetParam().write);
    // Removes the layer's geometry, so the drop in size is what the box itself took up. In binary
    // STL that is 12 triangles * 50 = 600 bytes, well above the 100 asked for.
    g_TsrnBase->DeleteLayerRecords(late);
    EXPECT_GT(sizeWithIt, Tsrn_PreBufferWrite(GetParam().write) + kLeastBoxSize);
}

TEST_P(EveryFormat, KeepsALandscape) {
    if (GetParam().write == TSRN_WRITE_KMZ) return;
    // Centering would move the landscape away from the coordinates in `folds`.
    Tsrn_WriteFlag(TSRN_OPTION_RWX_CENTER_LANDSCAPE, 0);
    const Geometry folds = BuildFolds();
    // For the formats that are not read the comparison never runs, and a file and buffer with
    // something in them are enough.
    RoundTrip([&](const ModelSnapshot& model) { EXPECT_TRUE(SameGeometry(model, folds, {.tolerance = 1e-3})); });
}

// Test names may hold only letters, digits and underscores, so "binary.3dmf" becomes
// "binary_3dmf".
INSTANTIATE_TEST_SUITE_P(Write, EveryFormat, testing::ValuesIn(kFormats), [](const auto& test) {
    std::string name = test.param.fileName;
    std::ranges::replace(name, '.', '_');
    return name;
});

using ManyProcesses = LibraryTest;

TEST_F(ManyProcesses, ConvertIntoOneFolderWithoutDisturbingEachOther) {
    constexpr int kProcesses = 16;
    const auto convertsWell = [&](int number) {
        Tsrn_Clear();
        // The size tells the processes apart: number 3 writes 4 * 20 * 2 = 160 triangles. Adding 1
        // keeps number 0 from writing an empty grid.
        AddMesh("Grid", GridMesh(number + 1, 20));
        Tsrn_TransferDone();
        const std::string own = Path(fmt::format("{}.kmz", number));
        Tsrn_Write(TSRN_WRITE_KMZ, own.c_str(), 1);
        Tsrn_Write(TSRN_WRITE_STL_BINARY, Path("common.stl").c_str(), 1);
        // common.stl may by now be another process's file, so it only has to be readable, which a
        // half-written one might not be. The process's own file is read last, so that the snapshot
        // counts its triangles.
        return Tsrn_Read(TSRN_READ_STL, Path("common.stl").c_str(), 1) && Tsrn_Read(TSRN_READ_KMZ, own.c_str(), 1) &&
               std::ssize(Snapshot().triangles) == 40 * (number + 1);
    };
    for (int number = 0; number < kProcesses; ++number) {
        // _exit skips the destructors and exit handlers that the child inherited, which belong to
        // the parent.
        if (fork() == 0) _exit(convertsWell(number) ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    // wait returns -1 once no child is left. A status of 0 means a normal exit with success, so a
    // child killed by a signal fails too.
    for (int status = 0; wait(&status) > 0;) EXPECT_EQ(status, 0);
    // One .kmz for each process and the common file, 17 in all. A leftover temporary file or a
    // child that never started would change the count.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder()), {}), kProcesses + 1);
}

}  // namespace
}  // namespace tsrn::test
