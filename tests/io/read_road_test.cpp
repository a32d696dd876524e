/*
 * Drives reading from end to end through the library calls: single files, memory buffers and
 * several files joined into one model. The tests write small inputs to a folder, read them, and
 * compare a snapshot of the resulting model. A scripted user records messages and can press Escape
 * at a chosen check, which is how aborted reads are covered. The model lives in shared state and
 * survives from one read to the next, so many cases load something valid first to see whether a
 * failing read clears or keeps it.
 */
#include <fmt/format.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <set>

#include "core/state.h"
#include "io/file_detection.h"
#include "io/input_file.h"
#include "platform/view_window.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using namespace std::literals;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

// The triangle stands in the plane of the given x, so the x of a layer's bounds later tells which
// file it came from. Group and material get the same name.
std::string TriangleObj(std::string_view group, int x = 0, std::string_view lineEnd = "\n") {
    return fmt::format("v {1} 0 0{2}v {1} 2 0{2}v {1} 0 3{2}g {0}{2}usemtl {0}{2}f 1 2 3{2}", group, x, lineEnd);
}

std::string LongObj(std::string_view group) {
    std::string text = TriangleObj(group);
    // Adds about 303,000 bytes of comments, so the second face lies far from the first. A complete
    // read has 2 triangles, and one that stopped on the way would show fewer.
    for (int i = 0; i < 3000; ++i) text += "#" + std::string(99, '-') + "\n";
    return text + "v 9 9 9\nf 1 2 4\n";
}

constexpr std::string_view kStl =
    "solid Plate\nfacet normal 0 0 1\nouter loop\nvertex 0 0 0\nvertex 1 0 0\nvertex 0 1 "
    "0\nendloop\nendfacet\nendsolid\n";

class ReadRoad : public LibraryTest {
protected:
    int Read(std::string_view name, std::string_view bytes, int format = TSRN_READ_WAVEFRONT, double scale = 1) {
        return Tsrn_Read(format, WriteFile(name, bytes).c_str(), scale);
    }

    int MultiRead(const std::vector<std::string>& contents) {
        std::vector<std::string> paths;
        std::vector<char*> names;
        for (const std::string& text : contents) paths.push_back(WriteFile(fmt::format("{}.obj", paths.size()), text));
        // Pointers are taken in a second loop, after the list is complete. Growing the vector
        // could move the strings and leave earlier pointers dangling.
        for (std::string& path : paths) names.push_back(path.data());
        return Tsrn_Multi_Read(TSRN_READ_WAVEFRONT, static_cast<int>(names.size()), 260, names.data(), 1);
    }

    ScriptedUser user;
};

/// Counts how often a folder is listed while it lives. Something else must be opened there in between.
class FolderWatch {
public:
    // Opening a folder to list it raises an open event, as opening a file inside it does.
    // Identical events that directly follow each other are merged by the kernel, so two listings
    // in a row would count as one.
    explicit FolderWatch(const std::string& folder) {
        EXPECT_GE(inotify_add_watch(queue_, folder.c_str(), IN_OPEN | IN_ONLYDIR), 0);
    }
    ~FolderWatch() { close(queue_); }

    // Reading takes the events out of the queue, so a second call counts just what came later.
    int CountListings() {
        int count = 0;
        // Aligned for inotify_event, because the bytes are read in place through a cast pointer.
        alignas(inotify_event) std::array<char, 65536> events;
        // The loop ends when the queue is empty: a non-blocking read then fails with a negative
        // size.
        for (ssize_t size; (size = read(queue_, events.data(), events.size())) > 0;) {
            for (const char* at = events.data(); at < events.data() + size;) {
                const auto* event = reinterpret_cast<const inotify_event*>(at);
                // This bit marks the folder itself, which keeps opened files out of the count.
                count += (event->mask & IN_ISDIR) != 0;
                // Events vary in length: a name of len bytes, padding included, follows the fixed
                // part.
                at += sizeof *event + event->len;
            }
        }
        return count;
    }

private:
    // Must be non-blocking, otherwise CountListings would hang after the last event.
    const int queue_ = inotify_init1(IN_NONBLOCK);
};

TEST_F(ReadRoad, SeveralFilesHaveTheirFolderListedOnce) {
    std::vector<std::string> files;
    for (int i = 0; i < 20; ++i) {
        // Beside the library that exists, each file asks for an image and a second library that do
        // not. That makes 40 failed lookups for 20 files, yet fewer than five listings are
        // allowed.
        WriteFile(fmt::format("{}.mtl", i), fmt::format("newmtl Body\nmap_Kd gone{}.png\n", i));
        files.push_back(fmt::format("mtllib {}.mtl\nmtllib gone{}.mtl\n", i, i) + TriangleObj("Body"));
    }
    // Starts after the material files are written, so that the count covers the reading and little
    // else.
    FolderWatch watch(folder());
    ASSERT_TRUE(MultiRead(files));
    EXPECT_LT(watch.CountListings(), 5);
}

TEST_F(ReadRoad, FindsTheFormatByContentOrExtension) {
    for (const auto lineEnd : {"\n", "\r", "\r\n"}) {
        // The .txt extension says nothing about the format, so the content has to.
        ASSERT_EQ(Read("model.txt", TriangleObj("Body", 1, lineEnd), TSRN_READ_WAVEFRONT, 2), 1);
        // Reading turns the Y axis up: (x, y, z) becomes (x, -z, y). With scale 2, the point (1,
        // 2, 0) ends at z 4 and (1, 0, 3) at y -6.
        EXPECT_TRUE(HasBounds(Snapshot(), {2, -6, 0}, {2, 0, 4}));
    }
    // Read with Wavefront selected, so the selection must give way to what the file is.
    ASSERT_EQ(Read("model.STL", kStl), 1);
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 0, 1}));
}

TEST_F(ReadRoad, LetsTheSelectionDecideOnlyWhereTheFileCannot) {
    using enum InputFormat;
    // The content is blank in these cases, which leaves the extension and the selection. An
    // extension with one meaning wins, as a.rwx does over DXF. The selection settles shared ones:
    // a.bmp becomes a landscape if that was selected and a 3D model otherwise.
    const struct {
        int selected;
        const char* name;
        std::optional<InputFormat> found;
    } cases[] = {
        {TSRN_READ_DEM_ASCII, "a.txt", DemAscii},
        {TSRN_READ_MAXNC, "a.TXT", MaxNc},
        {TSRN_READ_STL, "a.txt", std::nullopt},
        {TSRN_READ_DEM_BINARY, "a.hgt", DemBinary},
        {TSRN_READ_SRTM, "a.hgt", Srtm},
        {TSRN_READ_CDED, "a.dem", Cded},
        {TSRN_READ_XYZ_NO_MESH, "a.xyz", XyzNoMesh},
        {TSRN_READ_DXF, "a.xyz", Xyz},
        {TSRN_READ_DXF, "a.rwx", RenderWare},
        {TSRN_READ_DXF, "a.zgl", Xgl},
        {TSRN_READ_DXF, "a.bmp", BitmapTo3d},
        {TSRN_READ_BMP_TO_DEM, "a.bmp", BitmapToDem},
        {TSRN_READ_IFF_TO_DEM, "a.jpeg", BitmapToDem},
    };
    TTsrnBase& state = *g_TsrnBase;
    for (const auto& c : cases) {
        ASSERT_TRUE(state.SelectReadFormat(c.selected));
        const bool accepted = DetectFileType(state, InputFile(c.name, AsBytes("\r\n\r\n")));
        // The format in the state counts only after a successful detection; a refusal might leave
        // an earlier one there.
        EXPECT_EQ(accepted ? std::optional(state.inputFormat) : std::nullopt, c.found) << c.selected << ' ' << c.name;
    }
    // One message, from the .txt file with STL selected, the single case without a result.
    EXPECT_THAT(user.messages, ElementsAre("Read File: a.txt\nFile is an UNKNOWN type"));
}

TEST_F(ReadRoad, RefusesBadFilesSilentlyAndLeavesNoLayers) {
    const std::string triangle = "\n" + TriangleObj("Body");
    // The inputs are gzip bytes before valid text, an empty file, plain words, an IFF header
    // announcing 1000 bytes, and a material without geometry. The s suffix keeps the zero bytes in
    // the header.
    for (const std::string& bad :
         {"\x1F\x8B" + triangle, ""s, "no model\n"s, "FORM\0\0\3\xE8"s + triangle, "usemtl a\n"s}) {
        // Loads a good model first, so that a count of 0 afterwards proves that the failed read
        // removed it.
        ASSERT_EQ(Read("good.obj", triangle), 1);
        EXPECT_EQ(Read("bad.obj", bad), 0) << bad;
        EXPECT_EQ(Tsrn_LayerCount(), 0) << bad;
    }
    EXPECT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, folder().c_str(), 1), 0);
    EXPECT_THAT(user.messages, ElementsAre());
}

TEST_F(ReadRoad, KeepsTheModelWhenGivenNothingToRead) {
    ASSERT_EQ(Read("good.obj", TriangleObj("Body")), 1);
    // Repeated slashes are ignored in a path, so this still names the good file and is refused for
    // its length alone.
    const std::string tooLong = folder().string() + std::string(260, '/') + "good.obj";
    for (const char* name : {static_cast<const char*>(nullptr), "", tooLong.c_str()}) {
        EXPECT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, name, 1), 0);
    }
    EXPECT_EQ(Tsrn_BufferRead(TSRN_READ_STL, 1, kStl.data(), 0), 0);
    // The data is valid here, so it is the format number that gets refused.
    EXPECT_EQ(Tsrn_BufferRead(1, 1, kStl.data(), kStl.size()), 0);
    EXPECT_EQ(Tsrn_LayerCount(), 1);

    // Once there is a file to read, the old model is given up, even though the format number is
    // refused.
    EXPECT_EQ(Read("good.obj", TriangleObj("Body"), 52), 0);
    EXPECT_EQ(Tsrn_LayerCount(), 0);
    // The refusal must also restore these switches, which would otherwise affect later calls.
    EXPECT_FALSE(g_TsrnBase->quiet || g_TsrnBase->batch);
}

TEST_F(ReadRoad, GivesAllOrNothingWhereverEscapeIsPressed) {
    const std::string text = LongObj("Body");
    int aborted = 0;
    // Moves the key press one check further on each pass. A press that takes place resets
    // escapeAtCheck to 0 and keeps the loop going. When a read ends before its check is reached,
    // the value stays and the loop stops.
    for (int check = 1; user.escapeAtCheck == 0; ++check) {
        user.escapeAtCheck = check;
        const int loaded = Read("long.obj", text);
        aborted += !loaded;
        // The result is 0 or 1 and so equals the number of layers; the triangles are 0 or both.
        EXPECT_EQ(Tsrn_LayerCount(), loaded) << check;
        EXPECT_EQ(Snapshot().triangles.size(), loaded * 2u) << check;
    }
    // Proves that the reader asks for Escape several times, as the loop would prove little with a
    // single check.
    EXPECT_GT(aborted, 5);
}

TEST_F(ReadRoad, CountsSideFilesAsMissingInABufferRead) {
    const std::string library = WriteFile("red.mtl", "newmtl Body\nKd 1 0 0\n");
    // The library exists and is named by its full path, yet a buffer read must not open it, so the
    // color stays unset.
    const std::string text = "mtllib " + library + "\n" + TriangleObj("Body");
    ASSERT_EQ(Tsrn_BufferRead(TSRN_READ_WAVEFRONT, 1, text.data(), text.size()), 1);
    EXPECT_EQ(Snapshot().triangles.size(), 1u);
    EXPECT_FALSE(Near(Snapshot().layer("Body").diffuse, {1, 0, 0}));

    // Two bytes are fewer than the identifier of an IFF file, so reading must stop before the
    // header.
    const std::vector<char> tiny{'F', 'O'};
    EXPECT_EQ(Tsrn_BufferRead(TSRN_READ_IFF_TO_3D, 1, tiny.data(), tiny.size()), 0);
}

TEST_F(ReadRoad, KnowsAJpegInABuffer) {
    ASSERT_TRUE(g_TsrnBase->SaveImageByExtension(Path("a.jpg"), TMy_Bitmap(8, 8)));
    const std::string jpeg = ReadFile("a.jpg");
    // A buffer has no name, so the JPEG must be recognized by its bytes.
    EXPECT_EQ(Tsrn_BufferRead(TSRN_READ_BMP_TO_DEM, 1, jpeg.data(), jpeg.size()), 1);
    EXPECT_TRUE(g_TsrnBase->model().hasLandscape);
}

TEST_F(ReadRoad, JoinsFilesAndNumbersOnlyTheNamesThatClash) {
    // Unreadable text and a material without faces are passed over without ending the read or
    // leaving a layer. Names are compared without regard to case, so "body" clashes with "Body"
    // and becomes 2_body, while "Door" keeps its name.
    ASSERT_EQ(
        MultiRead({"junk", TriangleObj("Body", 1), "usemtl Lost\n", TriangleObj("body", 2), TriangleObj("Door", 3)}),
        1);
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), UnorderedElementsAre("Body", "2_body", "Door"));
    EXPECT_EQ(model.layer("Body").bounds().low[0], 1);
    EXPECT_EQ(model.layer("2_body").bounds().low[0], 2);
    // The layer tree must match the joined layers and hold nothing from the skipped files.
    EXPECT_EQ(g_TsrnBase->model().layerTree.size(), 3);
    EXPECT_GT(Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY), 0);

    ASSERT_EQ(MultiRead({TriangleObj("A"), TriangleObj("A"), TriangleObj("A")}), 1);
    EXPECT_THAT(Snapshot().names(), UnorderedElementsAre("A", "2_A", "3_A"));
}

TEST_F(ReadRoad, KeepsTheEmbeddedImagesOfJoinedFilesApart) {
    // Doubled braces are literal ones in the format string. The image text starts with width,
    // height and components.
    const auto textured = [](std::string_view name, std::string_view image) {
        return fmt::format(
            "#VRML V2.0 utf8\nDEF {} Shape {{ geometry Box {{}} appearance Appearance {{ texture PixelTexture {{ image "
            "{} }} }} }}",
            name, image);
    };
    // The images are 1 and 2 pixels wide, so the widths show whether each layer still finds its
    // own after joining.
    ASSERT_EQ(MultiRead({textured("A", "1 1 3 255"), "junk", textured("B", "2 1 3 255 0")}), 1);
    std::vector<int> widths;
    for (const LayerSnapshot& layer : Snapshot().layers) {
        TMy_Bitmap bitmap;
        EXPECT_TRUE(g_TsrnBase->LoadTextureImage(layer.texture, bitmap)) << layer.texture;
        widths.push_back(bitmap.Width());
    }
    EXPECT_THAT(widths, ElementsAre(1, 2));
}

TEST_F(ReadRoad, ShowsAllPiecesOfALayer) {
    // One geometry holds two lists, one of triangles and one of polygons, each with a single face.
    // Both must end up in the one layer.
    constexpr std::string_view kTwoLists = R"(<?xml version="1.0"?><COLLADA version="1.4.1">
        <library_geometries><geometry id="g"><mesh>
          <source id="p"><float_array id="a" count="12">0 0 0 1 0 0 0 1 0 0 0 1</float_array>
            <technique_common><accessor source="#a" count="4" stride="3"><param name="X" type="float"/>
            <param name="Y" type="float"/><param name="Z" type="float"/></accessor></technique_common></source>
          <vertices id="v"><input semantic="POSITION" source="#p"/></vertices>
          <triangles count="1"><input semantic="VERTEX" source="#v" offset="0"/><p>0 1 2</p></triangles>
          <polylist count="1"><input semantic="VERTEX" source="#v" offset="0"/><vcount>3</vcount><p>0 1 3</p></polylist>
        </mesh></geometry></library_geometries>
        <library_visual_scenes><visual_scene id="s"><node id="n"><instance_geometry url="#g"/></node></visual_scene>
        </library_visual_scenes><scene><instance_visual_scene url="#s"/></scene></COLLADA>)";
    ASSERT_EQ(Read("two.dae", kTwoLists, TSRN_READ_COLLADA), 1);
    EXPECT_EQ(Tsrn_LayerCount(), 1);
    EXPECT_EQ(Snapshot().triangles.size(), 2u);
}

TEST_F(ReadRoad, EndsAMultiReadAtEscapeAndKeepsTheWholeFilesBeforeIt) {
    std::vector<std::size_t> outcomes;
    for (int check = 1; user.escapeAtCheck == 0; ++check) {
        user.escapeAtCheck = check;
        // The result is ignored, because an interrupted read may still have whole files to keep.
        MultiRead({LongObj("A"), LongObj("B"), LongObj("C")});
        const ModelSnapshot model = Snapshot();
        // Two triangles per layer mean that no file was kept halfway. The names must form a
        // beginning of "ABC", so no file is skipped or reordered.
        EXPECT_EQ(model.triangles.size(), model.layers.size() * 2) << check;
        EXPECT_TRUE(std::string("ABC").starts_with(fmt::to_string(fmt::join(model.names(), "")))) << check;
        // Notes a count only when it changes. The outcome 0, 1, 2, 3 shows that a later key press
        // never keeps fewer files.
        if (outcomes.empty() || outcomes.back() != model.layers.size()) outcomes.push_back(model.layers.size());
    }
    EXPECT_THAT(outcomes, ElementsAre(0, 1, 2, 3));
}

TEST_F(ReadRoad, ReadsAnyFormatAfterAJoinedModelWasDeletedLayerByLayer) {
    ASSERT_EQ(MultiRead({TriangleObj("A"), TriangleObj("B")}), 1);
    // Removing the layers one at a time, instead of with a new read, must leave nothing behind
    // that disturbs reading a grid.
    for (const std::string& name : Snapshot().names()) Tsrn_DeleteLayer(name.c_str());
    constexpr std::string_view kGrid =
        "ncols 2\nnrows 2\nxllcorner 0\nyllcorner 0\ncellsize 1\nNODATA_value -9999\n1 2\n3 4\n";
    EXPECT_EQ(Read("grid.asc", kGrid, TSRN_READ_ARCINFO_GRID), 1);
}

TEST_F(ReadRoad, JoinsNeitherAMeshToALandscapeNorALandscapeToAMesh) {
    std::string grid = Path("grid.dem");
    BuildSlope();
    Tsrn_Write(TSRN_WRITE_VISTAPRO, grid.c_str(), 1);
    std::string mesh = WriteFile("mesh.obj", TriangleObj("A", 7));
    // Both orders are tried, and the first file decides what the model is.
    for (std::array names : {std::array{grid.data(), mesh.data()}, {mesh.data(), grid.data()}}) {
        // Reads the first file alone as the reference. The joined read still succeeds but must
        // give the same layers.
        ASSERT_EQ(Tsrn_Read(TSRN_READ_VISTAPRO, names[0], 1), 1);
        const ModelSnapshot first = Snapshot();
        ASSERT_EQ(Tsrn_Multi_Read(TSRN_READ_VISTAPRO, 2, TSRN_PATH_SIZE, names.data(), 1), 1);
        EXPECT_EQ(Snapshot().names(), first.names());
        EXPECT_EQ(g_TsrnBase->model().hasLandscape, names[0] == grid.data());
    }
}

TEST_F(ReadRoad, ShowsHowFarTheCuttingOfALargePolygonHasCome) {
    struct Onlooker : User {
        std::set<std::string> captions;
        // Called during long work, which makes it a place to sample the status bar. It returns
        // false, so the read goes on.
        bool PressedEscape() override {
            const std::string& text = g_TsrnBase->form().settings().statusBar.text;
            if (text.find("NGON") != std::string::npos) captions.insert(text);
            return false;
        }
    } onlooker;
    SetStandInUser(&onlooker);
    // The captions are taken from the status bar, so it is shown before reading.
    Tsrn_Show_Statusbar();
    for (const int corners : {99, 100}) {
        // Runs before each read: in the second pass it proves that 99 corners produced no caption.
        EXPECT_THAT(onlooker.captions, ElementsAre());
        std::string points;
        std::string face = "f";
        for (int k = 1; k <= corners; ++k) {
            // The points lie on a parabola, which makes the polygon convex with no three corners
            // in line.
            points += fmt::format("v {} {} 0\n", k, k * k);
            face += fmt::format(" {}", k);
        }
        ASSERT_EQ(Read("ngon.obj", points + face), 1);
    }
    // The set sorts by text, so the order here is not the order in time.
    EXPECT_THAT(onlooker.captions, ElementsAre("Trianglulating NGON with  100  vertices (97%).",
                                               "Trianglulating NGON with  100  vertices."));
}

TEST_F(ReadRoad, KeepsASolidClosedWhoseQuadIsGivenForBothSides) {
    // The last two faces are the same base with opposite winding. Keeping one gives 4 + 2 = 6
    // triangles; with both, three faces would meet at each base edge and the solid would not be
    // closed.
    ASSERT_EQ(Read("pyramid.obj",
                   "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\nv 0 0 1\n"
                   "f 1 2 5\nf 2 3 5\nf 3 4 5\nf 4 1 5\nf 4 3 2 1\nf 1 2 3 4\n"),
              1);
    EXPECT_EQ(Snapshot().triangles.size(), 6U);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), 1);
}

TEST_F(ReadRoad, TakesOutlinesAndCleansNames) {
    char name[80] = "my.layer name";
    // The name is cleaned in place: the dot becomes a hyphen and the space an underscore.
    ASSERT_EQ(Tsrn_CheckName(name), 1);
    EXPECT_STREQ(name, "my-layer_name");

    const double points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    // Fails because the layer does not exist yet; setting an outline does not create it.
    EXPECT_EQ(Tsrn_Set_2D_Outline(name, 3, points, 1), 0);
    Tsrn_CreateLayer(name);
    // Two points make one edge, and three are closed into a loop of 3. A count of 3 and not 4
    // shows that the second outline replaces the first.
    for (const auto& [count, edges] : {std::pair(2, 1), std::pair(3, 3)}) {
        ASSERT_EQ(Tsrn_Set_2D_Outline(name, count, points, 1), 1);
        EXPECT_EQ(Tsrn_2DEdgeCount(name), edges);
    }
}

}  // namespace
}  // namespace tsrn::test
