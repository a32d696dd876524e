// The geometry of the layers, compiled into display lists.
#pragma once

#include <optional>
#include <unordered_map>

#include "core/geometry.h"
#include "view_gl/scene/display_lists.h"

namespace tsrn {

struct GlProjection;
class TTsrnBase;

/// What is compiled in with the corners of faces.
struct FaceStyle {
    bool quads = false;  ///< A pair of triangles is one face, where it agrees within `tolerance`.
    CornerTolerance tolerance;
    bool cornerNormals = false;  ///< Otherwise each face has its flat normal.
    bool texCoords = false;
    bool colors = false;
    Rgb plainColor;     ///< With `colors`, that of the faces that have none.
    float opacity = 1;  ///< With `colors`, that of the layer.
};

/// These add to `lists`. What names a missing vertex is left out.
void BuildFaceList(DisplayLists& lists, const Geometry& mesh, const FaceStyle& style);
void BuildLineList(DisplayLists& lists, const Geometry& outline);
void BuildPointList(DisplayLists& lists, const Geometry& cloud);

struct LayerLists {
    DisplayLists faces;
    DisplayLists details;  ///< Faces that lie on other faces.
    DisplayLists lines;
    DisplayLists points;
    DisplayLists selectedLines;  ///< Only while an edit tool is active.
    DisplayLists selectedPoints;
    /// The layer's colour, where it was compiled in for faces without colours among faces with them.
    std::optional<Rgb> plainColor;
    float opacity = 1;  ///< The layer's, which is compiled in with colours.
};

/// Compiles a layer when it is first drawn, and keeps it until the model says that it has changed.
class LayerListCache {
public:
    const LayerLists& ListsOf(TTsrnBase& state, const tag_LAYER_DATA& layer);

    /// Drops what the model's `refreshFlag` and the layers' `changed` flags name, and clears them.
    void DropChanged(TTsrnBase& state);
    /// Drops all when the view has come too far from the drawing origin for them to keep their shape.
    void KeepOriginNear(const GlProjection& view, const Vec3& modelCenter);
    /// What the lists are compiled relative to: the model's centre, or a place near the eye that is far from it.
    const Vec3& drawingOrigin() const { return drawingOrigin_; }
    bool Has(const tag_LAYER_DATA& layer) const;
    void Drop(const tag_LAYER_DATA& layer);
    void Clear() { byLayerId_.clear(); }

    /// How many layers have been compiled so far.
    int buildCount() const { return buildCount_; }

private:
    std::unordered_map<int, LayerLists> byLayerId_;
    Vec3 drawingOrigin_;
    int buildCount_ = 0;
};

}  // namespace tsrn
