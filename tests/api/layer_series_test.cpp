/*
 * Checks that a run of deletions, erasures and divisions gives the same answers whether or not the
 * model is tidied after each call. A seeded generator builds a random model and picks the calls;
 * each seed is played twice, once with an extra query after every step, and the recorded answers
 * are compared. Both runs must draw the same random numbers in the same order, so no draw may
 * depend on the tidying.
 */
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <random>

#include "core/state.h"
#include "support/library_test.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

constexpr unsigned kLayers = 12;

std::string LayerName(unsigned number) {
    // Any number yields one of the names L-0 to L-b, so random draws can be passed in as they are.
    return fmt::format("L-{:x}", number % kLayers);
}

/// Meshes, lines and points in a tree, with namesakes, a layer of two nodes and a record without vertices.
void BuildRandomModel(std::mt19937& random) {
    for (unsigned number = 0; number < kLayers; ++number) {
        const std::string name = LayerName(number);
        const double x = random() % 100;
        // Three bits choose points, lines and mesh. The value runs from 1 to 7, so no layer starts
        // out empty; 5, for instance, gives points and a mesh.
        const unsigned kinds = 1 + random() % 7;
        if (kinds & 1) AddCloud(name, {{x, -x, 0}});
        if (kinds & 2) AddPolyline(name, {{0, x, 0}, {-x, 1, 1}});
        if (kinds & 4) AddMesh(name, BoxMesh({0, 0, x}, {1, 1, x + 1}));
        // The parent drawn may be the layer itself, one beneath it or one not yet created. Such
        // calls are refused and the layer stays where it is.
        Tsrn_SetLayerParent(name.c_str(), LayerName(random()).c_str());
    }
    Tsrn_TransferDone();

    tag_OBJECT_DATA& model = g_TsrnBase->model();
    const auto anyLayer = [&]() -> tag_LAYER_DATA& { return *model.layers.Find(LayerName(random())); };
    g_TsrnBase->AddGeometryRecord(&anyLayer(), RecordKind::Mesh);
    LayerTreeNode* parent = model.layerTree.FindLayerTreeNode(anyLayer());
    model.layerTree.AddChildLayerNode(parent, anyLayer());
    if (random() % 2 == 0) return;
    // In half of the models two layers now share the name L-1, while L-2 and L-3 no longer name
    // anything.
    model.layers.Rename(*model.layers.Find("L-2"), "L-1");
    model.layers.Rename(*model.layers.Find("L-3"), "L-1-");
}

/// What a host can ask without ending a series.
std::string Listing() {
    std::string text = fmt::format("{}:", Tsrn_LayerCount());
    char name[TSRN_LAYER_NAME_SIZE];
    for (TsrnLayer layer = 0; (layer = Tsrn_GetNextLayer(layer, name)) != 0;) {
        text += fmt::format(" {} {} {}", name, Tsrn_VertexCount(name), Tsrn_FaceCount(name));
    }
    return text;
}

std::string ExtentsCountsAndTree() {
    double extents[6];
    Tsrn_GetObjectMinMax(extents);
    const tag_OBJECT_DATA& model = g_TsrnBase->model();
    const GeometryCounts& totals = model.layerTotals;
    std::string text = fmt::format("{} {} {} {} ", extents, totals.faces, totals.lineEdges, totals.cloudPoints);
    // The brackets show the nesting: a node a with a single child b gives "a(b())".
    model.layerTree.Walk([&](const LayerTreeNode& node, int) { text += node.text() + '('; },
                         [&](const LayerTreeNode&, int) { text += ')'; });
    return text;
}

std::vector<std::string> AnswersOfRandomCalls(unsigned seed, bool tidyEachCall) {
    Tsrn_Stop();
    Tsrn_Start();
    std::mt19937 random(seed);
    BuildRandomModel(random);
    std::vector<std::string> answers;
    unsigned call = 0;
    for (unsigned step = 0; step < 2 * kLayers; ++step) {
        // A new call is drawn in only about a quarter of the steps, so the same kind of call tends
        // to repeat and form a series.
        if (random() % 4 == 0) call = random() % 5;
        const std::string name = LayerName(random());
        if (call == 0) answers.push_back(std::to_string(Tsrn_DeleteLayer(name.c_str())));
        if (call == 1 || call == 2) Tsrn_Erase_Lines(name.c_str());
        if (call == 2 || call == 3) Tsrn_Erase_Clouds(name.c_str());
        if (call == 4) Tsrn_DivideTriangles(name.c_str(), TSRN_DIVIDE_IN_3);
        if (tidyEachCall) Tsrn_GetLayerOutputFlag("");
        answers.push_back(Listing());
        if (random() % kLayers == 0) answers.push_back(ExtentsCountsAndTree());
    }
    answers.push_back(ExtentsCountsAndTree());
    return answers;
}

using LayerSeriesTest = LibraryTest;

TEST_F(LayerSeriesTest, AnswersAsIfEachCallHadTidiedTheModel) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        // The seed in the message is enough to replay a failing model and its calls.
        ASSERT_EQ(AnswersOfRandomCalls(seed, false), AnswersOfRandomCalls(seed, true)) << "seed " << seed;
    }
}

}  // namespace
}  // namespace tsrn::test
