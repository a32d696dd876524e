// Fails each allocation of a call in turn, and presses Escape at each of its checks.
#include <fmt/format.h>

#include <set>

#include "core/model_change.h"
#include "core/state.h"
#include "exhaustion/failing_memory.h"
#include "platform/timer.h"
#include "platform/user.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

namespace fs = std::filesystem;

/// Too long for a string to hold without memory of its own.
constexpr const char* kLayer = "A_Layer_With_A_Long_Name";

/// What the host sees of each layer, and the size of what it would write.
std::string Summary() {
    std::string text;
    for (const LayerSnapshot& layer : Snapshot().layers) {
        text += fmt::format("{}: {} triangles, area {:.3f}, {} lines, {} points, output {}\n", layer.name,
                            layer.triangles.size(), layer.area(), layer.lines.size(), layer.points.size(),
                            Tsrn_GetLayerOutputFlag(layer.name.c_str()));
    }
    // An empty model gives the empty string and no byte count, so ExpectWholeOrNothing can tell a
    // cleared model by comparing with "".
    return text.empty() ? text : fmt::format("{}{} bytes", text, Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY));
}

void ReadSample(int format, std::string_view name) {
    Tsrn_Read(format, SourcePath(fmt::format("fuzz/corpus/{}", name)).c_str(), 1);
}

void Nothing() {}

void Meshes() {
    AddMesh(kLayer, WithUvs(GridMesh(2, 1)));
    AddMesh("Box", BoxMesh());
    AddPolyline("Box", {{0, 0, 0}, {1, 2, 3}});
    Tsrn_TransferDone();
}

void ColoredFaces() {
    Meshes();
    // Faces 0 and 1 get (1, 0, 0) and (1, 0, 1), so the layer holds two colors to be divided by.
    for (const int face : {0, 1}) Tsrn_SetFaceColor(face, kLayer, Color{1, 0, static_cast<float>(face)}.data());
    Tsrn_SetFaceLayerPointer(0, kLayer, Tsrn_CreateLayer("Box"));
}

void Quads() {
    Meshes();
    Tsrn_MakeQuads();
}

void Cloud() {
    ReadSample(TSRN_READ_LAS, "las/colors.las");
}

void Embedded() {
    ReadSample(TSRN_READ_KMZ, "kmz/textured.kmz");
}

void EmbeddedBitmap() {
    ReadSample(TSRN_READ_3D_METAFILE, "3dmf/textured_mesh.3dmf");
}

void Untransferred() {
    AddMesh(kLayer, BoxMesh());
}

void Outline() {
    // Three corners of three coordinates each, (0, 0, 0), (1, 0, 0) and (1, 1, 0). The count of 3
    // passed below has to match them.
    constexpr double kCorners[] = {0, 0, 0, 1, 0, 0, 1, 1, 0};
    for (const char* layer : {kLayer, "Other"}) {
        Tsrn_CreateLayer(layer);
        Tsrn_Set_2D_Outline(layer, 3, kCorners, 1);
    }
}

void Extruded() {
    Outline();
    Tsrn_Transfer_2D_Outline_Done(1);
}

// The value is a template argument because Case holds plain function pointers, which can carry no
// data: Sampled<0>, Sampled<1> and Sampled<2> are functions with addresses of their own.
template <int kResult>
void Sampled() {
    Meshes();
    Tsrn_WriteFlag(TSRN_OPTION_MESH_TO_LANDSCAPE_RESULT, kResult);
    Tsrn_WriteFlag(TSRN_OPTION_MESH_TO_LANDSCAPE_KEEP_POINTS, 1);
    // Both arrays are temporaries that last until the end of this statement, so the pointers hold
    // during the call but not after it.
    Tsrn_Calculate_Mesh_To_Landscape(1, 1, std::array<int, 5>{}.data(), std::array<double, 4>{}.data());
}

void Reduced() {
    Meshes();
    Tsrn_StartReducePolygons(0);
    Tsrn_SetReducePolygonsNumber(kLayer, 4);
}

void Surface() {
    Meshes();
    Tsrn_ExtrudePseudo2D_Start();
    Tsrn_ExtrudePseudo2D_SetLayer(kLayer);
}

void Thickened() {
    Surface();
    Tsrn_ExtrudePseudo2D_Extrude(0, 1, 0);
}

void Edited() {
    Meshes();
    Tsrn_Start_Edit_Vertices();
    Tsrn_Edit_Pick_All_Vertices();
}

void Bevelled() {
    Extruded();
    Tsrn_Extrude_Mouse();
}

// Turns a preparation and an option into one function that a Case can point to, for the same
// reason as in Sampled.
template <void (*kPrepare)(), int kOption>
void With() {
    kPrepare();
    Tsrn_WriteFlag(kOption, 1);
}

void Picture() {
    // Prepare runs this again in the same folder for each round, where a copy onto an existing
    // file would throw without skip_existing.
    fs::copy_file(SourcePath("fuzz/corpus/png/alpha.png"), "Picture.png", fs::copy_options::skip_existing);
    Meshes();
}

void TexturedFile() {
    Picture();
    // The file is written in the first round and kept for the later ones, which just drop the
    // model that Picture has built again. They leave a fresh Picture.png behind, which is why the
    // ReadTextured case removes it afterwards.
    if (fs::exists("textured.obj")) return Tsrn_Clear();
    Tsrn_SetTextureName(kLayer, "Picture.png");
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, "textured.obj", 1);
    // The read has to search the folder for it.
    fs::rename("Picture.png", "picture.png");
    Tsrn_Clear();
}

void Textured() {
    Picture();
    Tsrn_SetTextureName(kLayer, "Picture.png");
}

template <int kFormat>
void Write() {
    Tsrn_Write(kFormat, "out/model.x", 1);
}

void ConvertToLandscape() {
    Tsrn_Convert_Mesh_To_Landscape("", 0, 1);
}

// One library call to interrupt, with the steps that set up its model. Captureless lambdas convert
// to these pointers, which keeps the table constexpr and lets a call be made while memory fails
// without a wrapper that allocates.
struct Case {
    // Becomes the last part of the test's name, so it has to be unique and made of letters and
    // digits.
    const char* name;
    void (*prepare)();
    void (*call)();  ///< Allocates nothing itself.
    // If set, a failed call must leave the model as it was. Otherwise an empty model is accepted
    // as well.
    bool keepsModel = false;
    /// An archive holds the time of day, and layers that cannot be combined are written apart.
    bool sizeVaries = false;
    Malloc malloc = Malloc::Fails;
};

// Each row runs under both ByTheEndOfMemory and ByEscape. File names are literals, relative to the
// test's folder or joined to the source folder at compile time, because building a path within the
// call would itself allocate and be counted.
constexpr Case kCases[] = {
    {"ReadTextured", [] { TexturedFile(), fs::remove("Picture.png"); },
     [] { Tsrn_Read(TSRN_READ_WAVEFRONT, "textured.obj", 1); }},
    {"ReadArchive", Meshes, [] { Tsrn_Read(TSRN_READ_KMZ, TSRN_SOURCE_DIR "/fuzz/corpus/kmz/textured.kmz", 1); }},
    {"ReadDrawing", Nothing, [] { Tsrn_Read(TSRN_READ_DXF, TSRN_SOURCE_DIR "/fuzz/corpus/dxf/blocks.dxf", 1); }},
    {"WriteImages", Embedded, Write<TSRN_WRITE_WAVEFRONT>, true},
    // minizip does not test one of its allocations.
    {"WriteArchive", EmbeddedBitmap, Write<TSRN_WRITE_KMZ>, true, true, Malloc::Works},
    {"WriteDecodedImage", Textured, Write<TSRN_WRITE_XGL>, true},
    {"WriteCloud", Cloud, Write<TSRN_WRITE_VRML2>, true},
    {"WriteDrawing", Meshes, Write<TSRN_WRITE_DXF>, true},
    {"WriteCombined", With<Meshes, TSRN_OPTION_COMBINE_LAYERS>, Write<TSRN_WRITE_LIGHTWAVE2>, true, true},
    {"WriteByPen", With<Meshes, TSRN_OPTION_IMAGINE_WRITE_BY_PEN>, Write<TSRN_WRITE_IMAGINE2>, true},
    {"WritePerLayer", With<Meshes, TSRN_OPTION_FILE_PER_LAYER>, Write<TSRN_WRITE_STL_BINARY>, true},
    {"WriteJpeg", [] { Meshes(), Tsrn_Size(8, 8); }, [] { Tsrn_Save_Thumbnail_Image("out/view.jpg", 4, 4); }, true},
    {"SetTextureName", Picture, [] { Tsrn_SetTextureName(kLayer, "PICTURE.png"); }, true},
    {"TransferDone", Untransferred, Tsrn_TransferDone},
    {"MergeObjects", Quads, [] { Tsrn_MergeObjects(TSRN_MERGE_ALL); }},
    {"MergeVertices", Meshes, [] { Tsrn_MergeVertices(1, Point{1.5, 0, 0}.data()); }},
    {"MakeQuads", Meshes, Tsrn_MakeQuads},
    {"DeleteQuads", Quads, Tsrn_DeleteQuads},
    {"DivideTriangles", Quads, [] { Tsrn_DivideTriangles(kLayer, TSRN_DIVIDE_IN_6); }},
    {"DivideFaceColors", ColoredFaces, [] { Tsrn_DivideFaceColors(kLayer); }},
    {"DivideFaceLayers", ColoredFaces, [] { Tsrn_DivideFaceLayerPointers(kLayer); }},
    {"ShowHoles", Meshes, Tsrn_Make_Edges_For_Holes_Layer},
    {"HideHoles", [] { Meshes(), Tsrn_Make_Edges_For_Holes_Layer(); }, Tsrn_Remove_Layers_Watertight_Check},
    {"TraceView", [] { Meshes(), Tsrn_Size(16, 16); }, [] { Tsrn_Convert_3D_To_2D(); }},
    {"CreateLayer", Meshes, [] { Tsrn_CreateLayer("Another_Layer_With_A_Long_Name"); }, true},
    {"RenameLayer", Meshes, [] { Tsrn_ChangeLayerName("Box", "Another_Layer_With_A_Long_Name"); }},
    {"DeleteLayer", Meshes, [] { Tsrn_DeleteLayer(kLayer); }},
    {"EraseLines", Meshes, Tsrn_Erase_All_Lines},
    {"Mirror", Quads, Tsrn_MirrorObjectX},
    {"Scale", Quads, [] { Tsrn_ScaleObject(Point{-2, 3, 4}.data()); }},
    {"Flatten", Meshes, Tsrn_ZeroAll_Z},
    {"Normals", Meshes, Tsrn_VertNormAllCalculate},
    {"CreateUvs", Meshes, [] { Tsrn_Create_UV_Coordinates("Box", TSRN_UV_SPHERICAL); }},
    {"ToPoints", Sampled<0>, ConvertToLandscape},
    {"ToLandscape", Sampled<1>, ConvertToLandscape},
    {"ToGridMesh", Sampled<2>, ConvertToLandscape},
    {"StartReduction", Quads, [] { Tsrn_StartReducePolygons(0); }},
    {"ApplyReduction", Reduced, [] { Tsrn_StopReducePolygons(1); }},
    {"ExtrudeOutlines", Outline, [] { Tsrn_Transfer_2D_Outline_Done(1); }},
    {"StartBevels", Extruded, [] { Tsrn_Extrude_Mouse(); }},
    {"SwitchToOutlines", Bevelled, Tsrn_Edit_Switch_Bevels_Outlines},
    {"ExtrudeAgain", Bevelled, [] { Tsrn_Edit_Extrude_Now(); }},
    {"ExtrudeSurface", Surface, [] { Tsrn_ExtrudePseudo2D_Extrude(0, 1, 0); }},
    {"RedoSurface", Thickened, [] { Tsrn_ExtrudePseudo2D_Redo(1, 2, 0); }},
    {"UndoSurface", Thickened, Tsrn_ExtrudePseudo2D_Undo},
    {"StopSurface", Thickened, [] { Tsrn_ExtrudePseudo2D_Stop(); }},
    {"DivideEdges", Edited, Tsrn_Edit_Divide_Edge},
    {"ReduceVertices", Edited, Tsrn_Edit_Reduce_Vertices},
    {"StopEditing", Edited, [] { Tsrn_Stop_Edit_Vertices(); }},
    {"Restart", Meshes, [] { Tsrn_Stop(), Tsrn_Start(); }},
};

// GoogleTest finds this by its name and prints the case with it, instead of dumping the bytes of
// the struct.
void PrintTo(const Case& tested, std::ostream* out) {
    *out << tested.name;
}

/// Answers without asking for memory.
struct SilentUser final : User {
    // Stands in for the user from its construction to its destruction, so it has to outlive the
    // calls that may ask it something.
    SilentUser() { SetStandInUser(this); }
    ~SilentUser() override { SetStandInUser(nullptr); }

    Answer Reply(const Message&) override { return Answer::Yes; }
    // Counts down to the check that reports Escape. With 3, two checks return false, the third
    // returns true and leaves 0, and from then on the first operand stops the counting. A value of
    // 0 therefore means that Escape is never pressed.
    bool PressedEscape() override { return escapeAtCheck > 0 && --escapeAtCheck == 0; }

    int escapeAtCheck = 0;
};

class Exhaustion : public LibraryTest {
protected:
    // The test's folder becomes the current one, which lets the cases name their files by short
    // literals. The destructor goes back before the base class is destroyed.
    Exhaustion() { fs::current_path(folder()); }
    ~Exhaustion() override { fs::current_path(formerFolder_); }

    SilentUser user;

private:
    // Members are initialized before the constructor's body runs, so this holds the folder from
    // before the change.
    const fs::path formerFolder_ = fs::current_path();
};

class Interrupted : public Exhaustion, public testing::WithParamInterface<Case> {
protected:
    // Records what an undisturbed call does: the model before and after it, and the files it
    // leaves. The rounds of both tests are measured against these three values.
    void SetUp() override {
        Prepare();
        before_ = Summary();
        // Prepares again, so that the call starts just as it does in the rounds, without a Summary
        // in between.
        Prepare();
        GetParam().call();
        after_ = Summary();
        files_ = Files();
    }

    void Prepare() {
        // Needed in each round because the Restart case stops the library and may be interrupted
        // before it has started it again.
        Tsrn_Start();
        Tsrn_Clear();
        fs::remove_all("out");
        fs::create_directory("out");
        GetParam().prepare();
    }

    void ExpectWholeOrNothing() const {
        // The third alternative is the empty summary of a cleared model. For a case that keeps its
        // model it merely repeats before_, so a cleared model then fails. The assertion returns
        // from this function alone, which is why the callers wrap it in ASSERT_NO_FATAL_FAILURE.
        ASSERT_THAT(Summary(), testing::AnyOf(before_, after_, GetParam().keepsModel ? before_ : ""));
        // Images may stay behind, for the layers that could not be pointed back.
        const std::set<std::string> files = Files();
        const auto isImage = [](const std::string& name) { return name.starts_with("out/Images-"); };
        // An empty set passes too, since all_of holds for no elements. As soon as one file is not
        // such an image, the set has to equal that of the undisturbed call, so a partly written
        // model file fails by its size.
        if (!std::ranges::all_of(files, isImage)) {
            ASSERT_EQ(files, files_);
        }
    }

    // Shows that the failures have left nothing in the library that spoils a later call: with
    // memory back, it must give the same model and files as in SetUp.
    void ExpectNextCallToWork() {
        Prepare();
        GetParam().call();
        EXPECT_EQ(Summary(), after_);
        EXPECT_EQ(Files(), files_);
    }

private:
    /// What was written, with the sizes.
    static std::set<std::string> Files() {
        // A set, because the order in which a directory is walked is unspecified.
        std::set<std::string> files;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator("out")) {
            if (!entry.is_regular_file()) continue;
            // Where sizes vary, each file counts as 0 bytes, so the names alone are compared.
            files.insert(fmt::format("{} {}", entry.path().string(), GetParam().sizeVaries ? 0 : entry.file_size()));
        }
        return files;
    }

    std::string before_;
    std::string after_;
    std::set<std::string> files_;
};

TEST_P(Interrupted, ByTheEndOfMemory) {
    for (const Shortage shortage : {Shortage::Passing, Shortage::Lasting}) {
        // Allows one more allocation per round until a round passes without a failure. A call that
        // allocates three times is struck with 0, 1 and 2 successes, and the round with 3 ends the
        // loop. HasStruck speaks of the latest FailingMemory, even a destroyed one, so the test
        // for 0 is needed to enter the loop, above all for the second shortage, as the first has
        // just ended unstruck.
        for (int successes = 0; successes == 0 || FailingMemory::HasStruck(); ++successes) {
            Prepare();
            {
                // Lives for the call alone. The checks after the block allocate strings and need
                // their memory back.
                const FailingMemory memory(successes, shortage, GetParam().malloc);
                GetParam().call();
            }
            ASSERT_NO_FATAL_FAILURE(ExpectWholeOrNothing()) << "after " << successes << " allocations";
        }
    }
    ExpectNextCallToWork();
}

TEST_P(Interrupted, ByEscape) {
    // Presses Escape one check later in each round. If the call makes two checks, rounds 1 and 2
    // count down to 0, while round 3 leaves 1 unused, which shows that no check is left to try.
    for (int check = 1, unused = 0; unused == 0; ++check) {
        Prepare();
        user.escapeAtCheck = check;
        GetParam().call();
        // Reads what is left and disarms the user in one step, so that neither Summary nor the
        // next Prepare can be interrupted.
        unused = std::exchange(user.escapeAtCheck, 0);
        ASSERT_NO_FATAL_FAILURE(ExpectWholeOrNothing()) << "at check " << check;
    }
}

INSTANTIATE_TEST_SUITE_P(, Interrupted, testing::ValuesIn(kCases), [](const auto& info) { return info.param.name; });

TEST_F(Exhaustion, AModelThatAnEventHasDamagedIsNotWritten) {
    Meshes();
    // The exception leaves while the change is still open, so unwinding destroys the ModelChange
    // in the middle of its work. The model then counts as damaged, and the size of its file is 0.
    RunHandler([] {
        const ModelChange change(g_TsrnBase->model());
        throw std::bad_alloc();
    });
    EXPECT_EQ(Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY), 0);
}

TEST_F(Exhaustion, ADivisionThatCannotBeginKeepsTheModel) {
    Meshes();
    const std::string before = Summary();
    {
        // Stricter than the DivideTriangles case, which also accepts an empty model: here the very
        // first allocation fails, before anything can have been altered.
        const FailingMemory memory(0, Shortage::Lasting);
        Tsrn_DivideTriangles("Box", TSRN_DIVIDE_IN_6);
    }
    EXPECT_EQ(Summary(), before);
}

TEST_F(Exhaustion, ClearingAndStoppingNeedNoMemory) {
    for (const auto prepare : {Embedded, Bevelled, Thickened, Cloud}) {
        prepare();
        {
            const FailingMemory memory(0, Shortage::Lasting);
            Tsrn_Clear();
        }
        // With no successes granted, a single attempt to allocate would have struck. False
        // therefore means that clearing did not even try.
        EXPECT_FALSE(FailingMemory::HasStruck());
        EXPECT_EQ(Tsrn_LayerCount(), 0);
    }
    Meshes();
    const FailingMemory memory(0, Shortage::Lasting);
    EXPECT_EQ(Tsrn_Stop(), 1);
}

}  // namespace
}  // namespace tsrn::test
