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
    /// Whether a question is still put; the user can switch each off.
    struct Questions {
        bool allLayers = true;
        bool oneLayer = true;
    };

    bool UserAgrees(std::string_view action, std::string_view caption, const tag_LAYER_DATA* layer,
                    Questions& questions);

    Questions pairingQuestions_;
    Questions unpairingQuestions_;
};

}  // namespace tsrn
