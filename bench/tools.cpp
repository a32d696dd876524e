/*
 * Times single calls of the library on models made for the purpose. A constant table pairs a
 * function that builds the model with one that does the work, and templates turn plain library
 * calls into such functions. For each title picked, Measure runs the pair in a child process,
 * where only the work is timed. The two share nothing but the size and the layer names, so the
 * work must look for the layers that its builder made.
 */
#include "tools.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "inputs/rolling_grid.h"
#include "tsrn/tsrn.h"

namespace tsrn::bench {
namespace {

constexpr const char* kSheet = "Sheet";
constexpr int kManyLayers = 100'000;
constexpr int kTrianglesPerLayer = 8;
constexpr int kTrianglesPerColor = 100;

std::string LayerName(int number) {
    return fmt::format("Layer{}", number);
}

// The grid gives a position as x, height, y. The height goes last here, so a scale of 0 puts the
// whole mesh in the plane z = 0. Tsrn_TransferDone is left to the callers, so that a model of many
// layers needs it only once.
void AddGrid(const char* layer, int triangles, double heightScale = 1) {
    const RollingGrid grid(triangles);
    std::vector<double> xyz;
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        const auto [x, height, y] = grid.Position(vertex);
        xyz.insert(xyz.end(), {x, y, height * heightScale});
    }
    std::vector<int> corners;
    for (int index = 0; index < grid.triangleCount(); ++index) {
        for (const int vertex : grid.Triangle(index)) corners.push_back(vertex);
    }
    Tsrn_CreateLayer(layer);
    Tsrn_AllocVertexs(layer, grid.vertexCount());
    Tsrn_SetAllVertices(layer, grid.vertexCount(), xyz.data());
    Tsrn_AllocFaces(layer, grid.triangleCount());
    Tsrn_SetAllFaces(layer, grid.triangleCount(), corners.data());
}

// For tools whose work is the building itself, which would go untimed here.
void BuildNothing(int) {}

void BuildSheet(int triangles) {
    AddGrid(kSheet, triangles);
    Tsrn_TransferDone();
}

void BuildFlatSheet(int triangles) {
    AddGrid(kSheet, triangles, 0);
    Tsrn_TransferDone();
}

/// The faces of a colour lie all over the sheet.
void BuildColoredSheet(int triangles) {
    constexpr int kShades = 100;
    BuildSheet(triangles);
    for (int face = Tsrn_FaceCount(kSheet) - 1; face >= 0; --face) {
        // A million triangles give 10,000 colours and a quarter of them 2,500, so a colour keeps
        // about 100 faces at either size. Face 1,234 gets red 12 / 100 and green 34 / 100. Fewer
        // than 100 triangles would make the divisor 0.
        const int color = face % (triangles / kTrianglesPerColor);
        const int red = color / kShades;
        const float rgb[] = {static_cast<float>(red) / kShades, static_cast<float>(color % kShades) / kShades, 0};
        Tsrn_SetFaceColor(face, kSheet, rgb);
    }
}

void BuildLayers(int layers) {
    for (int number = 0; number < layers; ++number) AddGrid(LayerName(number).c_str(), kTrianglesPerLayer);
    Tsrn_TransferDone();
}

/// Each layer has a line and a point besides its mesh.
void BuildMixedLayers(int layers) {
    constexpr double kEnds[] = {0, 0, 0, 1, 2, 3};
    for (int number = 0; number < layers; ++number) {
        const std::string name = LayerName(number);
        AddGrid(name.c_str(), kTrianglesPerLayer);
        Tsrn_Set_2D_Outline(name.c_str(), 2, kEnds, 0);
        Tsrn_CloudAllocVertexs(name.c_str(), 1);
    }
    Tsrn_TransferDone();
}

/// A wavy ring.
void BuildOutline(int points) {
    constexpr double kRadius = 1000;
    constexpr double kWaves = 50;
    constexpr double kWaveHeight = 100;
    std::vector<double> xyz;
    for (int point = 0; point < points; ++point) {
        // Dividing by `points` stops the last point one step short of the first, so none is
        // doubled. The radius runs between 900 and 1,100.
        const double angle = 2 * std::numbers::pi * point / points;
        const double radius = kRadius + kWaveHeight * std::sin(kWaves * angle);
        xyz.insert(xyz.end(), {radius * std::cos(angle), radius * std::sin(angle), 0});
    }
    Tsrn_CreateLayer(kSheet);
    Tsrn_Set_2D_Outline(kSheet, points, xyz.data(), 1);
}

/// They are hidden, since drawing them would take most of the time.
void BuildOutlinesToRoam(int outlines) {
    constexpr int kPoints = 30;
    constexpr double kEye[] = {0, -10, 2};
    constexpr double kTarget[] = {0, 0, 2};
    constexpr double kUp[] = {0, 1, 0};
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 1);
    for (int number = 0; number < outlines; ++number) BuildOutline(kPoints);
    Tsrn_TransferDone();
    Tsrn_SetLayerOutputFlag(kSheet, 0);
    Tsrn_Add_Roaming_Cameras(1);
    Tsrn_Set_Roaming_Data(1, kEye, kTarget, kUp);
    Tsrn_Switch_OGL_Camera(1);
}

// The number of frames is the same at both sizes, so the growth tells what more outlines cost.
void DrawFrames(int) {
    constexpr int kFrames = 100;
    unsigned char pixel[4];
    for (int frame = 0; frame < kFrames; ++frame) Tsrn_Get_OGL_Snapshot(pixel, 1, 1);
}

void BuildAndFetchSheet(int triangles) {
    BuildSheet(triangles);
    // The counts come from the library after the build, and std::size_t keeps the product from
    // overflowing an int.
    std::vector<double> xyz(std::size_t{3} * Tsrn_VertexCount(kSheet));
    std::vector<int> corners(std::size_t{3} * Tsrn_FaceCount(kSheet));
    Tsrn_GetAllVertices(kSheet, Tsrn_VertexCount(kSheet), xyz.data());
    Tsrn_GetAllFaces(kSheet, Tsrn_FaceCount(kSheet), corners.data());
}

void ReduceToATenth(int) {
    constexpr int kShare = 10;
    Tsrn_StartReducePolygons(0);
    // The target counts vertices, not triangles: a tenth of what the layer has now, rounded down.
    Tsrn_SetReducePolygonsNumber(kSheet, Tsrn_VertexCount(kSheet) / kShare);
    Tsrn_StopReducePolygons(1);
}

void Thicken(int) {
    Tsrn_ExtrudePseudo2D_Start();
    Tsrn_ExtrudePseudo2D_SetLayer(kSheet);
    Tsrn_ExtrudePseudo2D_Extrude(TSRN_PSEUDO2D_FOLLOW, 1, 0);
    Tsrn_ExtrudePseudo2D_Stop();
}

void SampleAsLandscape(int triangles) {
    // The x of the second vertex serves as the sampling step both ways, so `triangles` must be the
    // size that the sheet was built with.
    const double spacing = RollingGrid(triangles).Position(1)[0];
    int counts[5];
    double sizes[4];
    Tsrn_WriteFlag(TSRN_OPTION_MESH_TO_LANDSCAPE_RESULT, 1);
    Tsrn_Calculate_Mesh_To_Landscape(spacing, spacing, counts, sizes);
    Tsrn_Convert_Mesh_To_Landscape(nullptr, 0, 0);
}

void MergeAllLayers(int) {
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
}

void WriteFilePerLayer(int) {
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, "model.obj", 1);
}

void SetOwnTexture(const char* layer) {
    // There is no such file, and the search for it would be all that is measured.
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_SEARCH_ON_REBUILD, 0);
    Tsrn_SetTextureName(layer, fmt::format("{}.png", layer).c_str());
}

// Layer7 becomes NewLayer7, which is not the name of a layer still waiting for its turn.
void Rename(const char* layer) {
    Tsrn_ChangeLayerName(layer, fmt::format("New{}", layer).c_str());
}

// Makes a library call fit the plain function pointer of a tool. Its arguments are fixed at
// compile time, and the size is ignored, as the model has it already.
template <auto kCall, auto... kArguments>
void Once(int) {
    kCall(kArguments...);
}

template <auto kCall, auto... kArguments>
void OnSheet(int) {
    kCall(kSheet, kArguments...);
}

// The names are made anew from the numbers, so `layers` must be the count that the builder got.
template <auto kCall, auto... kArguments>
void OnEachLayer(int layers) {
    for (int number = 0; number < layers; ++number) kCall(LayerName(number).c_str(), kArguments...);
}

// `build` goes untimed, though its memory counts towards the peak. Both functions get the same
// size, which is `size` in one run and a quarter of it in the next. Without a limit on `seconds`,
// a tool can miss only by its growth.
struct Tool {
    std::string_view title;
    void (*build)(int size);
    void (*work)(int size);
    int size = kMillion;
    double seconds = kNoLimit;
};

// As a template argument below, the array goes by its address, which needs an object of static
// storage.
constexpr double kNoTolerance[3] = {};

// Words are matched against the titles: "merge" picks both the row of the vertices and that of the
// layers. The sizes in the titles are mere text, to be changed along with `size`.
constexpr Tool kTools[] = {
    {"1M triangles, build and fetch", BuildNothing, BuildAndFetchSheet, kMillion, 1},
    {"1M triangles, indexed arrays", BuildSheet, Once<Tsrn_TransferFrom_Start, TSRN_TRANSFER_POSITIONS_WITH_UVS>},
    {"1M triangles, vertex normals", BuildSheet, Once<Tsrn_VertNormAllCalculate>},
    {"1M triangles, merge vertices", BuildSheet, Once<Tsrn_MergeVertices, 0, kNoTolerance>, kMillion, 1},
    {"1M triangles, make quads", BuildFlatSheet, Once<Tsrn_MakeQuads>, kMillion, 1},
    {"1M triangles, divide in 3", BuildSheet, OnSheet<Tsrn_DivideTriangles, TSRN_DIVIDE_IN_3>, kMillion, 1},
    {"1M triangles, divide in 4", BuildSheet, OnSheet<Tsrn_DivideTriangles, TSRN_DIVIDE_IN_4>, kMillion, 1},
    {"1M triangles, divide in 6", BuildSheet, OnSheet<Tsrn_DivideTriangles, TSRN_DIVIDE_IN_6>, kMillion, 1},
    {"1M triangles, split into 10,000 colours", BuildColoredSheet, OnSheet<Tsrn_DivideFaceColors>, kMillion, 1},
    {"1M triangles, find the holes", BuildSheet, Once<Tsrn_Make_Edges_For_Holes_Layer>, kMillion, 1},
    {"1M triangles, mirror", BuildSheet, Once<Tsrn_MirrorObjectX>, kMillion, 1},
    {"1M triangles, spherical UVs", BuildSheet, OnSheet<Tsrn_Create_UV_Coordinates, TSRN_UV_SPHERICAL>},
    {"1M triangles, reduce to a tenth", BuildSheet, ReduceToATenth},
    {"1M triangles in a plane, reduce to a tenth", BuildFlatSheet, ReduceToATenth},
    {"1M triangles, sample as a landscape", BuildSheet, SampleAsLandscape},
    {"1M triangles, thicken", BuildSheet, Thicken},
    {"outline of 250,000 points, extrude", BuildOutline, Once<Tsrn_Transfer_2D_Outline_Done, 1>, 250'000},
    {"150,000 outlines, 100 frames of a roaming camera", BuildOutlinesToRoam, DrawFrames, 150'000, 1},
    {"100,000 layers, build", BuildNothing, BuildLayers, kManyLayers},
    {"100,000 layers, merge", BuildLayers, MergeAllLayers, kManyLayers},
    {"100,000 layers, a texture for each", BuildLayers, OnEachLayer<SetOwnTexture>, kManyLayers},
    {"100,000 layers, rename each", BuildLayers, OnEachLayer<Rename>, kManyLayers},
    {"100,000 layers, delete each", BuildLayers, OnEachLayer<Tsrn_DeleteLayer>, kManyLayers},
    {"100,000 layers, erase the lines of each", BuildMixedLayers, OnEachLayer<Tsrn_Erase_Lines>, kManyLayers},
    {"100,000 layers, erase the points of each", BuildMixedLayers, OnEachLayer<Tsrn_Erase_Clouds>, kManyLayers},
    {"100,000 layers, normals for each", BuildLayers, OnEachLayer<Tsrn_VertNormCalculate>, kManyLayers},
    {"100,000 layers, UVs for each", BuildLayers, OnEachLayer<Tsrn_Create_UV_Coordinates, TSRN_UV_PLANAR>, kManyLayers},
    {"100,000 layers, divide each", BuildLayers, OnEachLayer<Tsrn_DivideTriangles, TSRN_DIVIDE_IN_4>, kManyLayers},
    {"100,000 layers, flip each", BuildLayers, OnEachLayer<Tsrn_AlignDoLayerFlip>, kManyLayers},
    {"100,000 layers, hide each", BuildLayers, OnEachLayer<Tsrn_SetLayerOutputFlag, 0>, kManyLayers},
    {"4,000 layers, a file for each", BuildLayers, WriteFilePerLayer, 4'000},
};

// Only the child changes its directory and starts the library. So each run begins with a library
// started afresh, and a relative `folder` still holds for the next one. What the work writes by a
// bare name, such as model.obj, lands in the folder.
std::optional<Cost> Measure(const Tool& tool, int size, const std::filesystem::path& folder) {
    std::filesystem::create_directory(folder);
    const auto prepare = [&] {
        std::filesystem::current_path(folder);
        if (!Tsrn_Start()) return false;
        tool.build(size);
        return true;
    };
    const std::optional<Cost> cost = RunForked(prepare, [&] { tool.work(size); });
    // This is reached after a failed run too, so that its files are not left for the next.
    std::filesystem::remove_all(folder);
    return cost;
}

}  // namespace

// A tool that fails does not stop the rest: the result of Report goes unused, and the table itself
// remembers the failure.
void ReportTools(Table& table, const std::filesystem::path& folder) {
    for (const Tool& tool : kTools) {
        const auto measure = [&](int size) { return Measure(tool, size, folder / "tool"); };
        if (table.Picks(tool.title))
            table.Report({std::string(tool.title), measure, tool.size, {tool.seconds, kNoLimit}});
    }
}

}  // namespace tsrn::bench
