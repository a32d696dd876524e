/*
 * Draws the model's visible layers from their compiled lists, in an order that lets depth testing
 * and blending work together. A regular frame sorts layers into opaque, masked and transparent,
 * and draws opaque faces, then lines and points, then masked and at last transparent faces. A pick
 * skips the groups and puts each layer under its name. Align mode draws faces in the colours of
 * their sides and then repeats them as edges.
 */
#include "view_gl/scene/model_passes.h"

#include "view_gl/scene/layer_materials.h"

namespace tsrn {
namespace {

constexpr float kModelPointSize = 2;

using LayerGroup = std::vector<tag_LAYER_DATA*>;

// Pointers, not copies, because the layers' roles are told by address. They hold as long as the
// model's list of layers is not changed.
LayerGroup VisibleLayers(const GlFrame& frame) {
    LayerGroup layers;
    for (tag_LAYER_DATA& layer : frame.model().layers) {
        if (layer.output) layers.push_back(&layer);
    }
    return layers;
}

class RegularPasses {
public:
    // The style is read once here, so an object serves a single draw and would miss a later change
    // of mode or tool.
    explicit RegularPasses(GlFrame& frame) : frame_(frame), style_(StyleOfView(frame.state)) {}

    void Draw() {
        const LayerGroup layers = VisibleLayers(frame_);
        glPointSize(kModelPointSize);
        if (frame_.picking()) return DrawForPick(layers);
        // The outlines repeat the same faces at the same depth, so room has to be made before the
        // first face is drawn.
        if (style_.outlined) MakeRoomForEdges();

        LayerGroup opaque, masked, transparent;
        // Opacity is asked first: a masked layer at 0.5 goes to the transparent ones, and only a
        // fully opaque one can go to the masked.
        for (tag_LAYER_DATA* layer : layers) {
            (Opacity(*layer) < 1 ? transparent : IsMasked(*layer) ? masked : opaque).push_back(layer);
        }
        // Masked layers come first among the transparent ones; apart from that the model's order
        // is kept.
        std::ranges::stable_partition(transparent, [&](const tag_LAYER_DATA* layer) { return IsMasked(*layer); });
        PutFrontsFirst(opaque);
        DrawFaces(opaque);
        // Takes the lines and points of every visible layer while depth is still written, so that
        // transparent faces blend over them later.
        DrawLinesAndPoints(layers);

        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        // A hole must leave the depth buffer alone, or it would hide whatever is drawn behind it later.
        glEnable(GL_ALPHA_TEST);
        // Only an alpha of exactly 0 is rejected; 0.01 passes and is blended.
        glAlphaFunc(GL_GREATER, 0);
        DrawFaces(masked);
        // Transparent faces are still tested against the depth buffer but no longer write to it,
        // so a near one does not hide a farther one that is drawn after it.
        glDepthMask(GL_FALSE);
        // What is seen through the front of a solid must be there before it.
        DrawFaces(transparent, {Sides::Backs, Sides::Fronts});
    }

private:
    enum class Sides { Both, Backs, Fronts };

    /// Of equal faces the first is seen, and modellers write the front of a wall before its back, on a layer of its
    /// own.
    void PutFrontsFirst(LayerGroup& layers) const {
        if (style_.shaded) std::ranges::sort(layers, {}, &tag_LAYER_DATA::id);
    }

    bool comparing() const { return frame_.model().tools.layerCompareMode; }

    float Opacity(const tag_LAYER_DATA& layer) const {
        // Lines and points count as opaque, so a layer at 0.4 stays in the opaque group in a
        // wireframe mode.
        return style_.polygonMode == GL_FILL ? MaterialOpacity(layer.material) : 1;
    }

    bool IsMasked(const tag_LAYER_DATA& layer) const {
        if (!style_.shaded) return false;
        const GlTexture* texture = LayerTexture(frame_, layer);
        // A material's own mask counts in every shaded mode, but the texture's alpha only where no
        // outlines are drawn.
        return !layer.material.mask.empty() || (texture && texture->hasAlpha() && !style_.outlined);
    }

    /// A RenderWare material can ask for points or lines.
    GLenum PolygonMode(const tag_LAYER_DATA& layer) const {
        constexpr std::array<GLenum, 2> kSamplings{GL_POINT, GL_LINE};
        // 0 gives points and 1 gives lines; other values, negative ones included after the cast,
        // fall back to the mode's own.
        const auto sampling = static_cast<std::size_t>(layer.material.geometrySampling);
        const bool honoured = frame_.options().useRwxMaterials && style_.shaded && !style_.outlined;
        return honoured && sampling < kSamplings.size() ? kSamplings[sampling] : style_.polygonMode;
    }

    void CallFaces(const tag_LAYER_DATA& layer, GLenum polygonMode, Sides sides = Sides::Both) const {
        const bool frontsOnly = CullsBackFaces(frame_, layer);
        // Where back faces are left out, a pass for backs has nothing to draw.
        if (frontsOnly && sides == Sides::Backs) return;
        // Set on each call, since the layer before may have left culling the other way.
        SetEnabled(GL_CULL_FACE, frontsOnly || sides != Sides::Both);
        // OpenGL is told which side to drop, so drawing the backs means culling GL_FRONT.
        glCullFace(sides == Sides::Backs ? GL_FRONT : GL_BACK);
        glPolygonMode(GL_FRONT_AND_BACK, polygonMode);
        frame_.DebugTrace("Do glCallList()");
        frame_.CallFaceLists(layer);
        frame_.DebugTrace("glCallList() Done");
    }

    void SetLineColor(const tag_LAYER_DATA& layer) const {
        if (comparing()) {
            SetUniformColor(FlatLayerColor(frame_, layer));
        } else if (style_.oneColorLines) {
            SetUniformColor(frame_.Color(kColorWireframeOneEdge));
        } else {
            SetUnlitColor(FlatLayerColor(frame_, layer));
        }
    }

    void SetFaceColor(const tag_LAYER_DATA& layer) const {
        if (style_.shaded) {
            SetLayerMaterial(frame_, layer, Opacity(layer));
            // With lighting on, the material would decide instead of the colours compiled into the
            // list. While comparing, lighting stays on so that the role's colour is seen.
            if (layer.hasVertexColors && !comparing()) glDisable(GL_LIGHTING);
        } else if (style_.fillColor) {
            // Emission is added whatever the lights do, which gives the fill one even colour.
            SetMaterial({.emission = frame_.Color(*style_.fillColor), .opacity = Opacity(layer)});
        } else {
            SetLineColor(layer);
        }
    }

    void DrawLayer(const tag_LAYER_DATA& layer, Sides sides) const {
        frame_.DebugTrace("Set Material");
        SetFaceColor(layer);
        frame_.DebugTrace("Material Set");
        CallFaces(layer, PolygonMode(layer), sides);
    }

    /// All layers' faces of the first sides, then those of the next.
    void DrawFaces(const LayerGroup& layers, std::initializer_list<Sides> order = {Sides::Both}) const {
        for (const Sides sides : order) {
            for (const tag_LAYER_DATA* layer : layers) DrawLayer(*layer, sides);
        }
        // The last layer's texture would otherwise show on the outlines, and on whatever is drawn
        // next.
        UseTexture(0);
        if (!style_.outlined) return;
        for (const tag_LAYER_DATA* layer : layers) {
            style_.edgeColor ? SetUniformColor(frame_.Color(*style_.edgeColor)) : SetLineColor(*layer);
            // The face lists are called again as lines, once after all sides; pairs compiled as
            // quads show no diagonal.
            CallFaces(*layer, GL_LINE);
        }
    }

    void DrawLinesAndPoints(const LayerGroup& layers) const {
        // Confines the depth rank to lines and points, so that the masked and transparent faces
        // that follow are not shifted.
        const GlStateScope scope;
        frame_.RankInDepth(DepthRank::Lines);
        for (const tag_LAYER_DATA* layer : layers) {
            const LayerLists& lists = frame_.ListsOf(*layer);
            if (lists.lines.empty() && lists.points.empty()) continue;
            SetLineColor(*layer);
            lists.lines.Call();
            lists.points.Call();
        }
    }

    // Uses the order, culling and polygon mode of the visible drawing, so that a pick meets what
    // the user sees. The group is taken by value because it is sorted here.
    void DrawForPick(LayerGroup layers) const {
        PutFrontsFirst(layers);
        for (tag_LAYER_DATA* layer : layers) {
            frame_.AddLayerPickName(*layer);
            CallFaces(*layer, PolygonMode(*layer));
            frame_.ListsOf(*layer).lines.Call();
            frame_.ListsOf(*layer).points.Call();
        }
    }

    GlFrame& frame_;
    ModeStyle style_;
};

void SetAlignMaterial(const GlFrame& frame, const tag_LAYER_DATA& layer) {
    const ToolState& tools = frame.model().tools;
    if (&layer != tools.alignLayer && !tools.alignShowAll) return SetUniformColor(frame.Color(kColorAlignOtherLayers));
    // The two sides differ only with two-sided lighting, which SendLights turns on for align mode.
    SetMaterial({.emission = frame.Color(kColorAlignFrontFace)}, GL_FRONT);
    SetMaterial({.emission = frame.Color(kColorAlignBackFace)}, GL_BACK);
}

}  // namespace

void DrawObjectRegular(GlFrame& frame) {
    const GlStateScope scope;
    frame.DebugTrace("Start Object Regular");
    RegularPasses(frame).Draw();
    frame.DebugTrace("End Object Regular");
}

void DrawAlignMode(GlFrame& frame) {
    const GlStateScope scope;
    const LayerGroup layers = VisibleLayers(frame);
    if (!frame.picking()) MakeRoomForEdges();
    for (tag_LAYER_DATA* layer : layers) {
        frame.picking() ? frame.AddLayerPickName(*layer) : SetAlignMaterial(frame, *layer);
        frame.CallFaceLists(*layer);
    }
    // The edge pass gives no names, so in a pick its hits would all fall to the last layer.
    if (frame.picking()) return;
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    SetUniformColor(frame.Color(kColorAlignEdge));
    for (const tag_LAYER_DATA* layer : layers) frame.CallFaceLists(*layer);
}

}  // namespace tsrn
