/*
 * Drives the exported write calls with small models and checks the bytes, the files left in the
 * test's folder and the settings afterwards. A test builds a model, then writes it to a file or to
 * a buffer whose size Tsrn_PreBufferWrite gives. The calls share the library's state, so options,
 * the buffer name and the model carry over from one call to the next. Failed and aborted writes
 * are judged by the folder, which must look as it did before.
 */
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>

#include "core/scope_guard.h"
#include "core/state.h"
#include "platform/files.h"
#include "support/comma_locale.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class WriteRoad : public LibraryTest {
protected:
    std::string Write(int format, std::string_view name, double scale = 1) {
        Tsrn_Write(format, Path(name).c_str(), scale);
        return ReadFile(name);
    }

    static std::string BufferWrite(int format) {
        std::string bytes(Tsrn_PreBufferWrite(format), '?');
        Tsrn_BufferWrite(format, 1, bytes.data(), bytes.size());
        return bytes;
    }

    static void BuildSheet() {
        AddMesh("Sheet", GridMesh(45, 45));
        Tsrn_TransferDone();
    }

    std::vector<std::string> Files(std::string_view subfolder = "") const {
        return platform::ListFolder(Path(subfolder));
    }
};

TEST_F(WriteRoad, GivesABufferTheBytesOfTheFile) {
    BuildSheet();
    const ModelSnapshot built = Snapshot();
    const std::string bytes = BufferWrite(TSRN_WRITE_STL_BINARY);
    EXPECT_THAT(Files(), ElementsAre());
    EXPECT_TRUE(bytes == Write(TSRN_WRITE_STL_BINARY, "bufferwrite.stl"));

    ASSERT_EQ(Tsrn_BufferRead(TSRN_READ_STL, 1, bytes.data(), bytes.size()), 1);
    // Equal counts show that the read replaces the sheet instead of adding to it.
    EXPECT_EQ(Snapshot().triangles.size(), built.triangles.size());
    EXPECT_TRUE(HasBounds(Snapshot(), built.bounds().low, built.bounds().high));
}

TEST_F(WriteRoad, NeverStoresPastAShortBuffer) {
    BuildSheet();
    const int needed = Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY);
    // The sheet has 45 * 45 * 2 = 4050 triangles, so binary STL needs 84 + 4050 * 50 = 202584
    // bytes. A size of 84 ends right after the triangle count, and half the size ends inside a
    // triangle.
    for (const int size : {-1, 0, 1, 84, needed / 2, needed - 1}) {
        // Allocated in full whatever size is claimed, so that an overrun lands in the string and
        // changes a '?'.
        std::string bytes(needed, '?');
        Tsrn_BufferWrite(TSRN_WRITE_STL_BINARY, 1, bytes.data(), size);
        EXPECT_EQ(bytes.find_first_not_of('?', std::max(size, 0)), std::string::npos) << size;
    }
}

TEST_F(WriteRoad, SendsTheMaterialFileToItsOwnBufferOrNowhere) {
    BuildTexturedPair("");
    const std::string obj = Write(TSRN_WRITE_WAVEFRONT, "Model.obj");
    const std::string mtl = ReadFile("Model.mtl");
    // The OBJ text names its material file, so only the base name "Model" may be taken from this
    // path. Otherwise the text would differ from that of Model.obj.
    Tsrn_BufferName("c:\\out\\Model.x");
    ASSERT_EQ(Tsrn_PreBufferWrite(TSRN_WRITE_WAVEFRONT), static_cast<int>(obj.size()));
    ASSERT_EQ(Tsrn_GetMtlSize(), static_cast<int>(mtl.size()));
    // Asking for the size clears it.
    EXPECT_EQ(Tsrn_GetMtlSize(), 0);

    std::string main(obj.size() + mtl.size(), '?');
    std::string material(mtl.size(), '?');
    Tsrn_SetMtlBuffer(material.data(), material.size());
    Tsrn_BufferWrite(TSRN_WRITE_WAVEFRONT, 1, main.data(), main.size());
    EXPECT_EQ(material, mtl);

    // The material buffer served only the write above. This time the material text goes nowhere:
    // `material` and the tail of `main` must both keep their '?'.
    material.assign(mtl.size(), '?');
    Tsrn_BufferWrite(TSRN_WRITE_WAVEFRONT, 1, main.data(), main.size());
    EXPECT_EQ(main, obj + material);
    EXPECT_EQ(Tsrn_GetMtlSize(), 0);
}

TEST_F(WriteRoad, WritesNumbersAsTheOptionsSayInAnyLocale) {
    const CommaLocale locale(folder());
    AddMesh("Box", BoxMesh({0.0625, 0, 0}, {1, 1, 1}));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, -2);
    // 0.0625 * 2 = 0.125 is exact in binary, and the tie must go up to 0.13, where printf would by
    // default give 0.12.
    EXPECT_THAT(Write(TSRN_WRITE_WAVEFRONT, "a.obj", 2), HasSubstr("v 0.13 2.0 0\r\n"));
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_COORDINATE_DECIMALS), 2);
    Tsrn_WriteFlag(TSRN_OPTION_COMPACT_NUMBERS, 1);
    EXPECT_THAT(Write(TSRN_WRITE_WAVEFRONT, "a.obj", 2), HasSubstr("v .13 2 0\r\n"));
    ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, Path("a.obj").c_str(), 1), 1);
    EXPECT_TRUE(HasBounds(Snapshot(), {0.13, 0, 0}, {2, 2, 2}));
}

TEST_F(WriteRoad, WritesOneFileForEachFlaggedLayer) {
    for (const char* name : {"Roof", "Wall", "Hidden"}) AddMesh(name, BoxMesh());
    Tsrn_TransferDone();
    Tsrn_SetLayerOutputFlag("Hidden", 0);
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    platform::CreateFolder(Path("Out"));
    Write(TSRN_WRITE_STL_BINARY, "Out/House.STL");

    EXPECT_THAT(Files("Out"), ElementsAre("roof.stl", "wall.stl"));
    EXPECT_EQ(ReadFile("Out/wall.stl").size(), 84u + 12 * 50);
    EXPECT_TRUE(Tsrn_GetLayerOutputFlag("Roof") && Tsrn_GetLayerOutputFlag("Wall") &&
                !Tsrn_GetLayerOutputFlag("Hidden"));
}

TEST_F(WriteRoad, NumbersTheFilesOfLayersThatShareAName) {
    for (const char* name : {"a", "b", "a_1"}) AddMesh(name, BoxMesh());
    Tsrn_TransferDone();
    LayerList& layers = g_TsrnBase->model().layers;
    // Two layers now want the same lower-case file name, while the third already has the name that
    // numbering would try first.
    layers.Rename(*layers.Find("b"), "A");
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    Write(TSRN_WRITE_STL_BINARY, "any.stl");
    EXPECT_THAT(Files(), ElementsAre("a.stl", "a_1.stl", "a_2.stl"));
}

TEST_F(WriteRoad, LeavesTheEarlierFileWhenTheDiskIsFull) {
    BuildSheet();
    WriteFile("a.obj", "earlier");
    rlimit normal{};
    getrlimit(RLIMIT_FSIZE, &normal);
    // Only the soft limit drops. Keeping the hard one lets the process raise the limit again
    // below.
    const rlimit small{4096, normal.rlim_max};
    // Passing the limit raises SIGXFSZ, which by default ends the process. While it is ignored,
    // the write fails with an error instead, so this must cover the whole time that the limit is
    // low.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    Write(TSRN_WRITE_WAVEFRONT, "a.obj");
    setrlimit(RLIMIT_FSIZE, &normal);
    std::signal(SIGXFSZ, handler);

    EXPECT_THAT(Files(), ElementsAre("a.obj"));
    EXPECT_EQ(ReadFile("a.obj"), "earlier");
}

TEST_F(WriteRoad, MakesAllFilesOrNoneWhereverEscapeIsPressed) {
    BuildTexturedPair("");
    const std::string whole = Write(TSRN_WRITE_WAVEFRONT, "a.obj");
    ScriptedUser user;
    int aborted = 0;
    // Escape comes one check later in each round. The loop goes on while escapeAtCheck is back at
    // 0 after the write, and ends with the first write that finishes before its check is reached.
    for (int check = 1; user.escapeAtCheck == 0; ++check) {
        platform::DeleteFile(Path("a.mtl"));
        WriteFile("a.obj", "earlier");
        user.escapeAtCheck = check;
        const bool written = Write(TSRN_WRITE_WAVEFRONT, "a.obj") == whole;
        aborted += !written;
        // Either a.obj and a new a.mtl, or the earlier a.obj alone. This is why a.mtl is deleted
        // at the start of each round.
        EXPECT_EQ(Files().size(), written ? 2u : 1u) << check;
        EXPECT_TRUE(written || ReadFile("a.obj") == "earlier") << check;
    }
    EXPECT_GT(aborted, 0);
}

TEST_F(WriteRoad, MakesNoFileWithoutAModelThatTheFormatCanHold) {
    Write(TSRN_WRITE_WAVEFRONT, "empty.obj");
    BuildCube();
    // The first two lie just outside the write numbers. The other two hold a landscape grid, which
    // a cube is not.
    for (const int format : {-1, 46, int{TSRN_WRITE_VISTAPRO}, int{TSRN_WRITE_DXF_CONTOURS}}) {
        Write(format, "cube");
        EXPECT_EQ(Tsrn_PreBufferWrite(format), 0);
    }
    Write(TSRN_WRITE_WAVEFRONT, "missing/cube.obj");
    EXPECT_THAT(Files(), ElementsAre());
}

TEST_F(WriteRoad, ConvertsAndPlacesInOneCall) {
    BuildBox();
    Write(TSRN_WRITE_STL_BINARY, "in.stl");
    const std::string in = Path("in.stl");
    const std::string out = Path("out.obj");
    TsrnConversion job{.size = 60,
                       .readFormat = TSRN_READ_STL,
                       .readFileName = in.c_str(),
                       .readScale = 2,
                       .suspendPainting = 1,
                       .mergeMode = 1,
                       .makeQuads = 1,
                       .placement = TSRN_PLACE_MIN_AT_ORIGIN,
                       .clearAfter = 1,
                       .writeFormat = TSRN_WRITE_WAVEFRONT,
                       .writeFileName = out.c_str(),
                       .writeScale = 0.25};
    // A job whose size is not that of the struct is refused.
    EXPECT_EQ(Tsrn_Read_DoStuff_Write(&job), 0);
    job.size = sizeof job;
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 0);
    ASSERT_EQ(Tsrn_Read_DoStuff_Write(&job), 1);
    EXPECT_EQ(Tsrn_LayerCount(), 0);
    // makeQuads and suspendPainting hold for this one call, so both options must be off again.
    EXPECT_FALSE(Tsrn_ReadFlag(TSRN_OPTION_WRITE_QUADS) || Tsrn_ReadFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED));
    EXPECT_THAT(ReadFile("out.obj"), testing::ContainsRegex("\nf( [0-9/]+){4}"));

    ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, out.c_str(), 1), 1);
    // The scales multiply to 2 * 0.25 = 0.5, so each side is half as long as BuildBox made it, and
    // the placement puts the low corner at the origin.
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 4}));
}

}  // namespace
}  // namespace tsrn::test
