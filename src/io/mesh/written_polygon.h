// A record's faces as a file lists them: triangles, and quads as one polygon of four corners.
#pragma once

#include <cassert>

#include "core/geometry.h"

namespace tsrn {

/// Whether the two halves of a quad are written as one polygon, where they agree in what the file says of its corners.
struct QuadMode {
    bool joinsHalves = false;
    CornerTolerance tolerance = {};

    static const QuadMode Triangles;
    static const QuadMode Quads;  ///< For a file that says nothing but where the corners lie.
};

inline constexpr QuadMode QuadMode::Triangles{};
inline constexpr QuadMode QuadMode::Quads{.joinsHalves = true};

/// The order in which a polygon gives its corners. Stored faces run clockwise; most formats want them reversed.
enum class CornerOrder { Stored, Reversed };

/// A view of a triangle or a quad. As stored, a quad's corners are those of its first half, then corner 1 of its
/// second.
class WrittenPolygon {
public:
    static constexpr int kMaxCorners = 4;

    WrittenPolygon(const Geometry& mesh, int faceIndex, const tag_CONNECT* secondHalf, CornerOrder order)
        : mesh_(mesh), face_(mesh.faces[faceIndex]), secondHalf_(secondHalf), faceIndex_(faceIndex), order_(order) {}

    int size() const { return IsQuad() ? 4 : 3; }
    bool IsQuad() const { return secondHalf_ != nullptr; }

    /// The triangle, or the first half of the quad.
    const tag_CONNECT& face() const { return face_; }
    int faceIndex() const { return faceIndex_; }

    /// Where corner `k` of this view stands in stored order. Either way a quad begins at its diagonal, along which most
    /// programs cut it again: one that is not flat keeps its shape.
    int StoredCorner(int k) const { return order_ == CornerOrder::Stored || k == 3 ? k : 2 - k; }

    int vertex(int k) const { return Corner(&tag_CONNECT::c, k); }
    const Vec3& position(int k) const { return mesh_.vertices[vertex(k)].position; }
    const Uv& uv(int k) const { return Corner(&tag_CONNECT::uv, k); }
    const Vec3f& normal(int k) const { return Corner(&tag_CONNECT::normal, k); }
    const Rgba& color(int k) const { return Corner(&tag_CONNECT::color, k); }

private:
    template <class T>
    const T& Corner(std::array<T, 3> tag_CONNECT::* values, int k) const {
        const int stored = StoredCorner(k);
        assert(stored < 3 || secondHalf_);
        return stored < 3 ? (face_.*values)[stored] : (secondHalf_->*values)[1];
    }

    const Geometry& mesh_;
    const tag_CONNECT& face_;
    const tag_CONNECT* secondHalf_;
    int faceIndex_;
    CornerOrder order_;
};

/// Calls `visit` with each polygon of the mesh, in face order. Welds and face lists both count corners by this walk.
template <class Visit>
void ForEachPolygon(const Geometry& mesh, QuadMode mode, CornerOrder order, Visit visit) {
    const bool joinsHalves = mode.joinsHalves && mesh.quadCount != 0;
    for (int index = 0; index < mesh.faceCount(); ++index) {
        const tag_CONNECT& face = mesh.faces[index];
        const tag_CONNECT* partner = joinsHalves ? mesh.Partner(face, mode.tolerance) : nullptr;
        if (partner && face.quadHead == QuadHead::Second) continue;
        visit(WrittenPolygon(mesh, index, partner, order));
    }
}

}  // namespace tsrn
