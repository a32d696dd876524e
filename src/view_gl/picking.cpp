// Finding what lies under a pixel, by drawing everything in colours that are numbers.
#include "core/matrix.h"
#include "core/state.h"
#include "platform/view_window.h"
#include "view_gl/renderer.h"
#include "view_gl/scene/layer_materials.h"
#include "view_gl/scene/scene_render.h"

namespace tsrn {
namespace {

constexpr int kPickBytesPerPixel = 3;

/// Runs `drawing` for one pixel of the view, unless there is nothing to pick from.
void PickAt(TTsrnBase& state, PickKind kind, PixelPoint pixel, const TTsrnOGL::Drawing& drawing) {
    // For an unusable view or a pixel outside it `drawing` is not run, so the callers' results
    // stay empty.
    const PixelSize size = state.form().size();
    if (!state.IsViewUsable() || !PixelRect{0, 0, size.width, size.height}.Contains(pixel)) return;
    // The area is a single pixel, which is why the drawings read their results back at (0, 0).
    state.engine<TTsrnOGL>().DrawOffScreen(size, {pixel.x, pixel.y, pixel.x + 1, pixel.y + 1}, kind, drawing);
}

/// Top row first.
std::vector<int> ReadPickIndices(PixelSize size) {
    std::vector<int> indices;
    std::vector<std::uint8_t> row(static_cast<std::size_t>(size.width) * kPickBytesPerPixel);
    // OpenGL counts rows from the bottom, so the loop runs downwards. Reading one row per call
    // keeps the padding that OpenGL may put between rows out of the buffer.
    for (int y = size.height - 1; y >= 0; --y) {
        glReadPixels(0, y, size.width, 1, GL_RGB, GL_UNSIGNED_BYTE, row.data());
        for (std::size_t at = 0; at < row.size(); at += kPickBytesPerPixel) indices.push_back(PickIndexOf(&row[at]));
    }
    return indices;
}

/// The index drawn at the picked pixel, when it is one of `count`.
std::optional<int> ReadPickIndex(std::size_t count = SIZE_MAX) {
    const int index = ReadPickIndices({1, 1}).front();
    // The sign is tested first, as a negative index means that nothing numbered was hit. The upper
    // bound lets callers use the index on their list without a further check.
    return index >= 0 && std::cmp_less(index, count) ? std::optional(index) : std::nullopt;
}

/// For each vertex, one bit for each side of the pixel beyond which it lies. A face whose corners share a bit cannot
/// cover the pixel, which spares OpenGL nearly all the faces of a large mesh.
std::vector<std::uint8_t> SidesOfPixel(const Geometry& mesh, const GlProjection& projection, PixelPoint pixel) {
    const WindowPoint middle = projection.MiddleOf(pixel, 0);
    const Matrix4 toClip = projection.frustum.ToMatrix();
    std::vector<std::uint8_t> sides;
    sides.reserve(mesh.vertexCount());
    for (const tag_FVECTOR& vertex : mesh.vertices) {
        const Vec3 eye = projection.modelview * vertex.position;
        const Vec3 clip = toClip * eye;
        // In pixels times w, so that the tests hold behind the eye too.
        const double w = projection.frustum.parallel ? 1 : -eye.z;
        // The distance from the pixel's middle, times w. In a view 800 wide, w 10 and clip x 5
        // give 6000, or window x 600. Against a middle of 600.5 that is -5, within w; against
        // 602.5 it is -25, beyond the left side. The limit of a whole pixel leaves half a pixel to
        // spare around the edges.
        const double x = (clip.x + w) / 2 * projection.size.width - middle.x * w;
        const double y = (clip.y + w) / 2 * projection.size.height - middle.y * w;
        // Bits 1 and 2 stand for x below and above, 4 and 8 for y below and above.
        sides.push_back(static_cast<std::uint8_t>((x < -w) | (x > w) << 1 | (y < -w) << 2 | (y > w) << 3));
    }
    return sides;
}

std::vector<FacePick> FacesNear(const tag_LAYER_DATA& layer, const GlProjection& projection, PixelPoint pixel) {
    std::vector<FacePick> faces;
    for (tag_DXF_DATA& record : layer.records()) {
        if (record.faces.empty()) continue;
        const std::vector<std::uint8_t> sides = SidesOfPixel(record, projection, pixel);
        for (int i = 0; i < record.faceCount(); ++i) {
            const tag_CONNECT& face = record.faces[i];
            // Corners with 1, 5 and 1 share bit 1, so the face is dropped. Corners with 1, 2 and 4
            // share none, so it is kept, though it may still miss the pixel; the drawing decides
            // that. The corners must be checked first, as they index `sides`.
            if (record.HasCorners(face) && (sides[face.c[0]] & sides[face.c[1]] & sides[face.c[2]]) == 0) {
                faces.push_back({&record, i});
            }
        }
    }
    return faces;
}

void EmitNumberedFace(const Geometry& mesh, const tag_CONNECT& face, int index) {
    EmitColor(PickColor(index));
    for (int corner = 0; corner < 3; ++corner) EmitVertex(mesh.CornerPosition(face, corner));
}

void BeginNumberedFaces(GlFrame& frame, const tag_LAYER_DATA& layer) {
    RenderBackground(frame);
    BeginScene(frame);
    // Culling follows the layer's normal display, so that a face hidden there cannot be picked.
    // Lighting would change the colours, which must come back as exact numbers.
    SetEnabled(GL_CULL_FACE, CullsBackFaces(frame, layer));
    glDisable(GL_LIGHTING);
}

void DrawFacePickPass(GlFrame& frame, const tag_LAYER_DATA& layer, std::span<const FacePick> candidates) {
    BeginNumberedFaces(frame, layer);
    const GlPrimitive triangles(GL_TRIANGLES);
    int index = 0;
    // The number is the place among the candidates, not the face's own, so the result must be
    // looked up in the same list.
    for (const auto& [record, face] : candidates) EmitNumberedFace(*record, record->faces[face], index++);
}

void DrawLayerIdImage(GlFrame& frame, const tag_LAYER_DATA& target) {
    BeginNumberedFaces(frame, target);
    for (const tag_DXF_DATA& record : target.records()) {
        const GlPrimitive triangles(GL_TRIANGLES);
        // Here the number is the face's own index, and it starts again at 0 in each record.
        for (int i = 0; target.output && i < record.faceCount(); ++i) {
            if (record.HasCorners(record.faces[i])) EmitNumberedFace(record, record.faces[i], i);
        }
    }
    // The other layers share one colour: they hide the target's faces behind them without adding
    // numbers of their own.
    SetUniformColor({});
    for (const tag_LAYER_DATA& layer : frame.model().layers) {
        if (layer.output && &layer != &target) frame.CallFaceLists(layer);
    }
}

}  // namespace

std::optional<LayerPick> OpenGlView::PickLayer(PixelPoint pixel) {
    std::optional<LayerPick> picked;
    PickAt(state(), PickKind::Layer, pixel, [&](GlFrame& frame) {
        RenderScene(frame);
        // Read after the scene is drawn, with the index checked against the frame's list of
        // pickable layers.
        const std::optional<int> index = ReadPickIndex(frame.pickLayers.size());
        if (!index) return;
        GLuint units = 0;
        glReadPixels(0, 0, 1, 1, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, &units);
        // Unsigned integer depths span the type's full range, so the division gives 0 at the near
        // plane and 1 at the far one. Half that depth at the same pixel gives the second point on
        // the line of sight.
        const double depth = static_cast<double>(units) / std::numeric_limits<GLuint>::max();
        const GlProjection& view = frame.projection;
        picked = {frame.pickLayers[*index], view.UnProject(view.MiddleOf(pixel, depth)),
                  view.UnProject(view.MiddleOf(pixel, depth / 2))};
    });
    return picked;
}

std::optional<FacePick> OpenGlView::PickFace(tag_LAYER_DATA& layer, PixelPoint pixel) {
    // Landscape faces are found by following the line of sight through the grid instead.
    if (model().hasLandscape) return std::nullopt;
    std::optional<FacePick> picked;
    PickAt(state(), PickKind::Face, pixel, [&](GlFrame& frame) {
        // Kept for both the drawing and the lookup, since the drawn numbers mean nothing without
        // it.
        const std::vector<FacePick> candidates = FacesNear(layer, frame.projection, pixel);
        DrawFacePickPass(frame, layer, candidates);
        if (const std::optional<int> index = ReadPickIndex(candidates.size())) picked = candidates[*index];
    });
    return picked;
}

std::optional<int> OpenGlView::PickOverlay(PickKind kind, PixelPoint pixel) {
    std::optional<int> picked;
    PickAt(state(), kind, pixel, [&](GlFrame& frame) {
        RenderScene(frame);
        // No upper bound is known here, so any index that is not negative is returned.
        picked = ReadPickIndex();
    });
    return picked;
}

std::vector<int> OpenGlView::RenderLayerIdImage(tag_LAYER_DATA& layer, PixelRect area) {
    std::vector<int> faces;
    if (!state().IsModelVisible() || area.width() < 1 || area.height() < 1) return faces;
    state().engine<TTsrnOGL>().DrawOffScreen(state().form().size(), area, PickKind::Face, [&](GlFrame& frame) {
        DrawLayerIdImage(frame, layer);
        // One number per pixel, row by row: in an area 4 wide, column 1 of row 2 is entry 2 * 4 +
        // 1 = 9.
        faces = ReadPickIndices({area.width(), area.height()});
    });
    return faces;
}

}  // namespace tsrn
