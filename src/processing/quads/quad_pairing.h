#pragma once

#include <string_view>

#include "core/state_facet.h"

namespace tsrn {

class tag_LAYER_DATA;

/// Whether a command asks the user before it starts.
enum class Ask { No, Yes };

/// Turns the model's triangles into quads and back. A null layer stands for all layers.
class QuadPairing : public StateFacet<QuadPairing> {
public:
    void TrianglesToQuads(tag_LAYER_DATA* layer = nullptr, Ask ask = Ask::No);
    /// Leaves the redraw to the caller.
    void QuadsToTriangles(tag_LAYER_DATA* layer = nullptr, Ask ask = Ask::No);

    /// The commands for all layers, which do nothing unless the model is idle.
    void MakeQuads(Ask ask = Ask::No);
    void DeleteQuads(Ask ask = Ask::No);

private:
    /// A command's two questions, and whether each is still put: the user can switch them off.
    struct Questions {
        std::string_view caption;
        std::string_view forAllLayers;
        std::string_view forOneLayer;  ///< The layer's name follows.
        bool askForAllLayers = true;
        bool askForOneLayer = true;
    };

    bool UserAgrees(Questions& questions, const tag_LAYER_DATA* layer);

    Questions pairingQuestions_{"Triangles to Quads", "Combine triangles into quads on all layers?",
                                "Combine triangles into quads on layer\n"};
    Questions unpairingQuestions_{"Quads to Triangles", "Divide quads into triangles on all layers?",
                                  "Divide quads into triangles on layer\n"};
};

}  // namespace tsrn
