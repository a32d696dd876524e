// The solid that a surface becomes when it is taken for a height field over a plane and given a second skin.
#pragma once

#include "core/box.h"
#include "core/geometry.h"

namespace tsrn {

/// The numbers are the interface's; any other counts as `None`.
enum class FlatSkin { None = 0, Top = 1, Bottom = 2 };

/// Lengths run along the plane's z axis.
struct SkinSettings {
    FlatSkin flat = FlatSkin::None;
    double thickness = 0;       ///< From the first skin to the second.
    double adjustLocation = 0;  ///< From the surface to the first skin.
};

/// Where the two skins lie. Surfaces and solids are in world coordinates.
class SkinLayout {
public:
    SkinLayout(const SkinSettings& settings, const Matrix4& worldToPlane);

    /// A flat skin lies at the highest or the lowest point of all the surfaces given here.
    void FindDepthRange(const Geometry& surface);

    Geometry BuildSolid(Geometry surface) const;

    /// Moves the skins of a solid that was built from the surface. False when it has not kept all its vertices.
    bool MoveSkins(const Geometry& surface, Geometry& solid) const;

private:
    enum class Skin { First, Second };

    Vec3 Place(const Vec3& onSurface, Skin skin) const;

    SkinSettings settings_;
    Matrix4 toPlane_;
    Matrix4 toWorld_;
    BoxBuilder inPlane_;
};

}  // namespace tsrn
