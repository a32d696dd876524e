/*
 * Compiles the records of a layer into OpenGL display lists and keeps them by layer id until
 * something built into them changes. In a frame, DropChanged and KeepOriginNear first throw out
 * what no longer holds, then ListsOf compiles what is missing. Normals, texture coordinates and
 * vertex colours are fixed at build time from the view options, so a changed option shows only
 * once the lists are dropped.
 */
#include "view_gl/scene/layer_lists.h"

#include <algorithm>

#include "core/box.h"
#include "core/geometry_measures.h"
#include "core/hooks.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/triangulation/outline_faces.h"
#include "tools/reduction/polygon_reduction.h"
#include "view_gl/editing/edit_passes.h"
#include "view_gl/gl_projection.h"
#include "view_gl/scene/layer_materials.h"
#include "view_soft/box_edges.h"

namespace tsrn {
namespace {

void EmitCorner(const Geometry& mesh, const tag_CONNECT& face, int corner, const FaceStyle& style) {
    // OpenGL keeps the current colour from corner to corner, so a face without colours has to send
    // the plain one, or it would take on its neighbour's. Without `style.colors` nothing is sent,
    // and the colour set before the list is called applies.
    if (style.colors && face.hasColors) {
        const Rgba& color = face.color[corner];
        glColor4f(color.r, color.g, color.b, color.a * style.opacity);
    } else if (style.colors) {
        glColor4fv(GlColor(style.plainColor, style.opacity).data());
    }
    if (style.cornerNormals) EmitNormal(face.normal[corner]);
    if (style.texCoords) EmitTexCoord(face.uv[corner]);
    EmitVertex(mesh.CornerPosition(face, corner));
}

void EmitTriangle(const Geometry& mesh, const tag_CONNECT& face, const FaceStyle& style) {
    // One normal before the first corner holds for the whole face, since OpenGL keeps it until the
    // next is sent.
    if (!style.cornerNormals) EmitNormal(FaceNormalF(mesh, face));
    for (int corner = 0; corner < 3; ++corner) EmitCorner(mesh, face, corner, style);
}

void EmitQuad(const Geometry& mesh, const tag_CONNECT& face, const tag_CONNECT& partner, const FaceStyle& style) {
    // GL_QUADS wants the corners in order around the outline. For a face A, B, C and a partner C,
    // D, A this sends A, B, C and then the partner's corner 1, D, so the shared edge C-A is never
    // drawn.
    constexpr int kFourthCorner = 1;
    EmitTriangle(mesh, face, style);
    EmitCorner(mesh, partner, kFourthCorner, style);
}

void BuildTriangles(DisplayLists& lists, const Geometry& mesh, const FaceStyle& style, bool singlesOnly) {
    ListBuilder builder(lists, GL_TRIANGLES);
    for (const tag_CONNECT& face : mesh.faces) {
        // Pairs are left to BuildQuads, which must ask for partners with the same tolerance, or a
        // pair would be drawn twice or not at all.
        if (!mesh.HasCorners(face) || (singlesOnly && mesh.Partner(face, style.tolerance))) continue;
        builder.NextPrimitive();
        EmitTriangle(mesh, face, style);
    }
}

void BuildQuads(DisplayLists& lists, const Geometry& mesh, const FaceStyle& style) {
    ListBuilder builder(lists, GL_QUADS);
    for (const tag_CONNECT& face : mesh.faces) {
        const tag_CONNECT* partner = mesh.Partner(face, style.tolerance);
        // The loop meets a pair twice, once from each half; the half marked Second is passed over
        // so that the quad is sent once.
        if (!partner || face.quadHead == QuadHead::Second) continue;
        if (!mesh.HasCorners(face) || !mesh.HasCorners(*partner)) continue;
        builder.NextPrimitive();
        EmitQuad(mesh, face, *partner, style);
    }
}

void BuildBoxList(DisplayLists& lists, const tag_LAYER_DATA& layer) {
    // An empty layer has no extent to draw. Otherwise one box is taken around the vertices of all
    // its records together.
    if (layer.records().empty()) return;
    BoxBuilder bounds;
    for (const tag_DXF_DATA& record : layer.records()) AddVertices(bounds, record);
    ListBuilder builder(lists, GL_LINES);
    ForEachBoxEdge(bounds.box(), [&](const Vec3& from, const Vec3& to) {
        builder.NextPrimitive();
        EmitVertex(from);
        EmitVertex(to);
    });
}

bool HasPlainFaces(const Geometry& mesh) {
    return std::any_of(mesh.faces.begin(), mesh.faces.end(), [](const tag_CONNECT& face) { return !face.hasColors; });
}

/// By what the mode shows of the corners: lines alone leave out the diagonal of every quad.
CornerTolerance ToleranceOf(const ModeStyle& mode, const tag_DXF_DATA& record) {
    constexpr float kLeastSeen = 1e-4F;
    // What the mode does not show may differ freely; what it shows must agree within 1e-4 for two
    // triangles to merge. In a plain wireframe all three become kAny, so a pair with a texture
    // seam along its diagonal is still one quad.
    const auto shown = [&](bool isShown) { return isShown ? kLeastSeen : CornerTolerance::kAny; };
    return {.uv = shown(mode.shaded && record.layer()->hasUV),
            .normal = shown(mode.smooth && record.normalsMode != 0),
            .color = shown(mode.shaded && record.layer()->hasVertexColors)};
}

void RebuildLayerLists(const TTsrnBase& state, const tag_LAYER_DATA& layer, LayerLists& lists) {
    const ViewOptions& options = state.options.view;
    const ModeStyle mode = StyleOfView(state);
    const Rgb plainColor = DiffuseColor(options, layer.material);
    hooks::OnOglListLayer();
    // The box takes the place of everything else, so the other lists of the layer stay empty.
    if (mode.boxes) return BuildBoxList(lists.lines, layer);

    for (const tag_DXF_DATA& record : layer.records()) {
        // A record adds to one kind of list: its edges count only if it has no faces, and its
        // vertices become points only if it has neither.
        if (!record.faces.empty()) {
            const auto reduced = state.engine<TPolygonReduction>().ReducedMesh(record);
            BuildFaceList(record.entityCode == kDetailEntityCode ? lists.details : lists.faces,
                          reduced ? *reduced : record.geometry(),
                          {.quads = options.showQuads,
                           .tolerance = ToleranceOf(mode, record),
                           .cornerNormals = mode.smooth && record.normalsMode != 0,
                           .texCoords = layer.hasUV,
                           .colors = layer.hasVertexColors,
                           .plainColor = plainColor,
                           .opacity = mode.shaded ? lists.opacity : 1});
            // Noted only where the plain colour really went into a list, so that DropChanged can
            // tell when the material has moved away from it.
            if (layer.hasVertexColors && HasPlainFaces(record)) lists.plainColor = plainColor;
        } else if (!record.edges.empty()) {
            BuildLineList(lists.lines, record);
        } else {
            BuildPointList(lists.points, record);
        }
    }
}

}  // namespace

void BuildFaceList(DisplayLists& lists, const Geometry& mesh, const FaceStyle& style) {
    // With pairs, the triangle pass takes the single faces and the quad pass the rest; without
    // them one pass takes all faces as triangles.
    const bool quads = style.quads && mesh.quadCount != 0;
    BuildTriangles(lists, mesh, style, quads);
    if (quads) BuildQuads(lists, mesh, style);
}

void BuildLineList(DisplayLists& lists, const Geometry& outline) {
    ListBuilder builder(lists, GL_LINES);
    for (const tag_EDGE& edge : outline.edges) {
        if (!outline.vertices.Contains(edge.vertex0) || !outline.vertices.Contains(edge.vertex1)) continue;
        builder.NextPrimitive();
        EmitVertex(outline.vertices[edge.vertex0].position);
        EmitVertex(outline.vertices[edge.vertex1].position);
    }
}

void BuildPointList(DisplayLists& lists, const Geometry& cloud) {
    ListBuilder builder(lists, GL_POINTS);
    for (int i = 0; i < cloud.vertexCount(); ++i) {
        builder.NextPrimitive();
        // A cloud without colours sends none and so takes the colour that the caller sets.
        if (cloud.cloudColors.Contains(i)) EmitColor(cloud.cloudColors[i].color);
        EmitVertex(cloud.vertices[i].position);
    }
}

const LayerLists& LayerListCache::ListsOf(TTsrnBase& state, const tag_LAYER_DATA& layer) {
    // The map does not move its elements when it grows, so a returned reference holds while other
    // layers are added, until this one is dropped.
    const auto [entry, isNew] = byLayerId_.try_emplace(layer.id());
    if (!isNew) return entry->second;
    ++buildCount_;
    // Has to be set before the build, which multiplies it into the vertex colours in shaded modes.
    entry->second.opacity = MaterialOpacity(layer.material);
    const auto build = state.model().tools.editTool == EditTool::None ? RebuildLayerLists : BuildEditLayerLists;
    build(state, layer, entry->second);
    DebugTrace(state, "Display Lists Created");
    return entry->second;
}

void LayerListCache::DropChanged(TTsrnBase& state) {
    // Reading and resetting in one step serves a request once; otherwise the next frame would
    // compile everything again.
    const Refresh refresh = std::exchange(state.model().refreshFlag, Refresh::Nothing);
    if (refresh == Refresh::Everything) Clear();
    for (tag_LAYER_DATA& layer : state.model().layers) {
        // Runs after Clear as well, to reset the flags of the layers.
        if (refresh != Refresh::Nothing && std::exchange(layer.changed, false)) Drop(layer);
        // Other layers get their material when they are drawn, so a changed material does not make
        // their lists stale.
        if (!layer.hasVertexColors || !Has(layer)) continue;
        const LayerLists& compiled = byLayerId_.at(layer.id());
        const Rgb color = DiffuseColor(state.options.view, layer.material);
        // Without a noted plain colour, value_or compares the colour with itself, and only the
        // opacity decides. A list built at 1 is dropped once the material gives 0.5.
        if (compiled.plainColor.value_or(color) != color || compiled.opacity != MaterialOpacity(layer.material)) {
            Drop(layer);
        }
    }
}

void LayerListCache::KeepOriginNear(const GlProjection& view, const Vec3& modelCenter) {
    // From there on the steps between floats are about as wide as a pixel.
    constexpr double kMostNearDistances = 1e6;
    constexpr double kMostHalfWidths = 2e3;
    const Frustum& frustum = view.frustum;
    // The allowed distance grows with the view: a parallel half width of 5 gives 10,000 units, a
    // near distance of 0.5 in perspective gives 500,000.
    const double reach =
        frustum.parallel ? kMostHalfWidths * frustum.halfWidth : kMostNearDistances * frustum.nearDistance;
    // With nothing compiled no list depends on the origin, so it can return to the model's centre.
    if (byLayerId_.empty()) drawingOrigin_ = modelCenter;
    // The eye is the zero point of view space, so the inverse modelview matrix takes it to model
    // space.
    const Vec3 eye = Mat4InvertAffine(view.modelview).value_or(Matrix4()) * Vec3{};
    if (PointDistance(eye, drawingOrigin_) <= reach) return;
    // Compiled positions are relative to the old origin and would appear displaced under the new
    // one.
    Clear();
    drawingOrigin_ = eye;
}

bool LayerListCache::Has(const tag_LAYER_DATA& layer) const {
    return byLayerId_.contains(layer.id());
}

void LayerListCache::Drop(const tag_LAYER_DATA& layer) {
    byLayerId_.erase(layer.id());
}

}  // namespace tsrn
