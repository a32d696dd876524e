// From the model to pixels. In the view's frame the eye is at the origin: x runs right, y into the depth, z up.
#pragma once

#include <optional>

#include "core/box.h"

namespace tsrn {

/// The pixels of a view, with (0, 0) at the top left. The software view leaves the outermost ring alone.
struct Viewport {
    static constexpr int kInnerLeft = 1;
    static constexpr int kInnerTop = 1;

    int width = 0;
    int height = 0;

    int right() const { return width - 1; }
    int bottom() const { return height - 1; }
    int innerRight() const { return width - 2; }
    int innerBottom() const { return height - 2; }
    int centreX() const { return right() / 2; }
    int centreY() const { return bottom() / 2; }

    bool Contains(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    bool InnerContains(int x, int y) const { return x > 0 && x < right() && y > 0 && y < bottom(); }
};

struct tag_PROJECTED_POINT {
    Vec3 view;
    int sx = 0;
    int sy = 0;

    double depth() const { return view.y; }
};

/// A camera's picture of the model, as a value. The view is one unit wide at a depth of one.
struct Projection {
    Matrix4 matrix;  ///< From the model's frame to the view's.
    Viewport viewport;
    std::optional<double> parallelDepth;  ///< In a parallel projection, the depth at whose scale all is drawn.

    /// How far a point of the view's frame appears from the view's centre, in pixels: right in x, up in z.
    Vec3 PixelOffset(const Vec3& view) const;

    /// A point level with the eye is put far outside the view.
    tag_PROJECTED_POINT ProjectVertex(const Vec3& position) const;
    /// As `ProjectVertex`, but rounding its height down rather than up: the result can lie one row lower.
    tag_PROJECTED_POINT ProjectPoint(const Vec3& position) const;
};

/// The box around another one that a matrix has moved and turned.
Box TransformBox(const Matrix4& matrix, const Box& box);

/// The turn of a camera or an edit by angles in degrees: about z first, then x, then y.
Matrix4 ViewRotation(const Vec3& angles);
Matrix4 InverseViewRotation(const Vec3& angles);

/// The angles of a `ViewRotation` that was reached by `step` from `previous`. Where it has several triples, the axes
/// that those two use decide.
Vec3 AnglesFromAxes(const Matrix4& rotation, const Vec3& previous, const Vec3& step);
/// The triple that lies nearest to `previous`.
Vec3 AnglesNearest(const Matrix4& rotation, const Vec3& previous);

/// A `ViewRotation` about `pivot`, with which an edit tool shows its rotation.
Matrix4 RotationAbout(const Vec3& pivot, const Vec3& angles);

}  // namespace tsrn
