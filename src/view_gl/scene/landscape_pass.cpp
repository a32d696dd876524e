// A landscape is drawn straight from its grid: no display list could hold the large ones.
#include <algorithm>

#include "processing/face_normals.h"
#include "terrain/landscape_strips.h"
#include "view_gl/scene/layer_materials.h"
#include "view_gl/scene/model_passes.h"

namespace tsrn {
namespace {

// `Lines` and `Colored` take a colour from each point; `Textured` takes texture coordinates and is
// lit, so it needs normals.
enum class TerrainStyle { Lines, Colored, Textured };

struct StripPoint {
    Vec3 position;
    Rgb color;
    Uv uv;
};

int TerrainStep(const TTsrnBase& state) {
    constexpr int kPointsPerSideInDrag = 600;
    const tag_LANDSCAPE& landscape = state.model().landscape;
    // For 3000 by 2000 points this gives 5. Below 600 points a side it gives 0, which the 1 in the
    // next line makes good. The largest step wins, so dragging never refines the grid.
    const int dragStep = std::max(landscape.columns, landscape.rows) / kPointsPerSideInDrag;
    return std::max({state.vertexInterval.Step(), state.mouseButtonHeld ? dragStep : 0, 1});
}

void DrawDemPolygon(std::span<const StripPoint> south, std::span<const StripPoint> north, TerrainStyle style) {
    const auto emit = [style](std::initializer_list<const StripPoint*> points) {
        for (const StripPoint* point : points) {
            style == TerrainStyle::Textured ? EmitTexCoord(point->uv) : EmitColor(point->color);
            EmitVertex(point->position);
        }
    };
    const GlPrimitive cells(style == TerrainStyle::Lines ? GL_LINES : GL_TRIANGLES);
    // Both rows must have the same number of points; n of them make n - 1 cells, and fewer than
    // two draw nothing.
    for (std::size_t i = 0; i + 1 < south.size(); ++i) {
        const StripPoint *sw = &south[i], *se = sw + 1, *nw = &north[i], *ne = nw + 1;
        // One normal, from three corners, serves both triangles of the cell.
        if (style == TerrainStyle::Textured) EmitNormal(FaceNormalF(sw->position, nw->position, se->position));
        // Both triangles share the edge from nw to se and wind the same way, so that culling
        // treats them alike.
        style == TerrainStyle::Lines ? emit({nw, ne, ne, se, se, sw, sw, nw}) : emit({nw, se, sw, nw, ne, se});
    }
}

TerrainStyle SetTerrainMaterial(GlFrame& frame, tag_LAYER_DATA& layer) {
    const ViewOptions& options = frame.options();
    const TerrainStyle plain = options.landscapeAsLines ? TerrainStyle::Lines : TerrainStyle::Colored;
    if (frame.picking()) {
        // This sets a uniform material, so the colours that the points still send have no effect
        // on the pick.
        frame.AddLayerPickName(layer);
        return plain;
    }
    const GlTexture* texture = LayerTexture(frame, layer);
    // A layer that names no texture is drawn plain even where `LayerTexture` returns one.
    if (plain == TerrainStyle::Lines || !texture || layer.material.texture.empty()) {
        glDisable(GL_LIGHTING);
        return plain;
    }
    SetMaterial({.diffuse = options.whiteBase ? kPureWhite : DiffuseColor(options, layer.material)});
    UseTexture(texture->name());
    return TerrainStyle::Textured;
}

}  // namespace

void DrawDemLandscape(GlFrame& frame) {
    TTsrnBase& state = frame.state;
    const tag_LANDSCAPE& landscape = frame.model().landscape;
    tag_LAYER_DATA* layer = frame.model().layers.FindById(landscape.layerId);
    if (!layer) return;

    const GlStateScope scope;
    SetEnabled(GL_CULL_FACE, CullsBackFaces(frame, *layer));
    const TerrainStyle style = SetTerrainMaterial(frame, *layer);
    // Cleared first, or a cancel left from earlier work would stop this drawing after its first
    // strip.
    state.cancelled = false;
    EmitDemLandscape(
        landscape.clip, {.step = TerrainStep(state)},
        [&](int column, int row) {
            return StripPoint{landscape.Position(column, row),
                              ToRgb(state.demColorMap[landscape.ColorIndex(column, row)]),
                              landscape.TexCoord(column, row)};
        },
        [&](std::span<const StripPoint> south, std::span<const StripPoint> north) {
            DrawDemPolygon(south, north, style);
            // Runs between strips: `DrawDemPolygon` has ended its primitive by now, so no
            // `glBegin` is open during the check.
            state.CheckForUserCancel();
            return !state.cancelled;
        });
}

}  // namespace tsrn
