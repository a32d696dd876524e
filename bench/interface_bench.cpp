// Times building a model through the interface and reading it back: tsrn_interface_bench [TRIANGLES [LAYERS]]
#include <fmt/format.h>

#include <cmath>
#include <ctime>
#include <vector>

#include "core/numbers.h"
#include "tsrn/tsrn.h"

namespace {

constexpr int kDefaultTriangles = 1'000'000;

// A square sheet held as flat arrays, three coordinates to a vertex and three corners to a face,
// which is how they are handed to the interface.
struct Sheet {
    std::vector<double> xyz;
    std::vector<int> corners;

    explicit Sheet(int triangles) {
        // Rounded up, so there are never fewer triangles than asked for: 1000 give 23 by 23 cells,
        // or 1058.
        const int cells = static_cast<int>(std::ceil(std::sqrt(triangles / 2.0)));
        for (int row = 0; row <= cells; ++row) {
            for (int column = 0; column <= cells; ++column) {
                // Read before the vertex is added, so it is this vertex's own index. `far` lies
                // one row on and is added later.
                const int near = vertexCount();
                const int far = near + cells + 1;
                xyz.insert(xyz.end(), {1.0 * column, 1.0 * row, std::sin(column) * std::cos(row)});
                // The last row and column only close the cells before them.
                if (row < cells && column < cells)
                    corners.insert(corners.end(), {near, far, far + 1, near, far + 1, near + 1});
            }
        }
    }

    int vertexCount() const { return static_cast<int>(xyz.size() / 3); }
    int faceCount() const { return static_cast<int>(corners.size() / 3); }
};

template <class Step>
void Time(std::string_view name, Step step) {
    // Measures the processor time of the process, so waiting on a disk hardly counts.
    const std::clock_t start = std::clock();
    step();
    fmt::print("{:<16}{:.2f} s CPU\n", name, static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

}  // namespace

int main(int argc, char** argv) {
    const int triangles = argc > 1 ? tsrn::TextToInt(argv[1]) : kDefaultTriangles;
    const int layers = argc > 2 ? std::max(tsrn::TextToInt(argv[2]), 1) : 1;
    // The total is shared out among the layers, with at least one triangle each.
    Sheet sheet(std::max(triangles / layers, 1));

    Tsrn_Start();
    Time("build", [&] {
        for (int number = 0; number < layers; ++number) {
            const std::string layer = fmt::format("Sheet{}", number);
            Tsrn_CreateLayer(layer.c_str());
            Tsrn_AllocVertexs(layer.c_str(), sheet.vertexCount());
            Tsrn_SetAllVertices(layer.c_str(), sheet.vertexCount(), sheet.xyz.data());
            Tsrn_AllocFaces(layer.c_str(), sheet.faceCount());
            Tsrn_SetAllFaces(layer.c_str(), sheet.faceCount(), sheet.corners.data());
        }
    });
    Time("finish", Tsrn_TransferDone);
    Time("read back", [&] {
        char name[TSRN_LAYER_NAME_SIZE];
        for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer != 0; layer = Tsrn_GetNextLayer(layer, name)) {
            // The sheet's arrays serve again as buffers. They fit because every layer was built
            // from this same sheet.
            Tsrn_GetAllVertices(name, sheet.vertexCount(), sheet.xyz.data());
            Tsrn_GetAllFaces(name, sheet.faceCount(), sheet.corners.data());
        }
    });
    Time("indexed arrays", [] { Tsrn_TransferFrom_Start(TSRN_TRANSFER_POSITIONS_WITH_UVS); });
    Tsrn_Stop();
}
