/*
 * Works out where a text stands after its outline has moved, by comparing the vertices with
 * letters noted earlier. Both are measured in heights along the text's own axes, so the tolerances
 * suit any text size. `NoteLetters` has to run before the vertices move. `TextAsItStands` then
 * looks for one similarity that fits every vertex and applies it to a copy of the text.
 */
#include "processing/text_frame.h"

#include <algorithm>
#include <cmath>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

// In heights.
constexpr double kUnmovedWithin = 1e-6;
/// What single precision and angles that are not quite right leave of a shape.
constexpr double kSameShapeWithin = 1e-3;

Matrix4 FrameWith(const Vec3& origin, const Vec3& x, const Vec3& y, const Vec3& z) {
    Matrix4 frame;
    for (int row = 0; row < 3; ++row) frame[row] = {x[row], y[row], z[row], origin[row]};
    return frame;
}

/// From heights along the text's axes to the model.
Matrix4 FrameOf(const tag_DXF_TEXT& text) {
    return FrameWith(text.insertion, text.axes[0] * text.height, text.axes[1] * text.height,
                     text.axes[2] * text.height);
}

std::vector<Vec3> LettersOf(const tag_DXF_DATA& record) {
    // A frame that cannot be inverted, as with height 0, gives no letters.
    const std::optional<Matrix4> toFrame = Mat4InvertAffine(FrameOf(*record.text));
    std::vector<Vec3> letters;
    if (!toFrame) return letters;
    for (const tag_FVECTOR& vertex : record.vertices) letters.push_back(*toFrame * vertex.position);
    return letters;
}

using Triangle = std::array<Vec3, 3>;

/// A frame that keeps its shape when the triangle does. With `side` -1 it is mirrored in the triangle.
Matrix4 FrameOn(const Triangle& triangle, double side) {
    const Vec3 x = triangle[1] - triangle[0];
    const Vec3 y = triangle[2] - triangle[0];
    // The division makes the third axis grow in step with the others: sides 3 and 4 at a right
    // angle give 12 / 3 = 4, and twice as large 48 / 6 = 8.
    return FrameWith(triangle[0], x, y, CrossProduct(x, y) * (side / VectorLength(x)));
}

/// What has moved, turned, mirrored and evenly scaled points from `then` to `now`, if nothing else has.
std::optional<Matrix4> FindSimilarity(const std::vector<Vec3>& then, const std::vector<Vec3>& now) {
    if (then.size() != now.size()) return std::nullopt;
    const auto [a, b, c] = ChooseAnchors(then);
    const Triangle from{then[a], then[b], then[c]};
    const Triangle to{now[a], now[b], now[c]};
    const std::optional<Matrix4> toAnchors = Mat4InvertAffine(FrameOn(from, 1));
    const double scale = PointDistance(to[0], to[1]) / PointDistance(from[0], from[1]);
    const double tolerance = kSameShapeWithin * scale;
    const auto keepsLength = [&](int i, int k) {
        return std::abs(PointDistance(to[i], to[k]) - scale * PointDistance(from[i], from[k])) < tolerance;
    };
    // If the points have shrunk to one, scale and tolerance are 0 and the strict comparison fails.
    if (!toAnchors || !keepsLength(0, 2) || !keepsLength(1, 2)) return std::nullopt;
    // Three points fit a turn and a mirroring alike, so the others decide; flat letters fit both
    // and count as turned.
    for (const double side : {1.0, -1.0}) {
        const Matrix4 move = FrameOn(to, side) * *toAnchors;
        const auto agrees = [&](const Vec3& p, const Vec3& q) { return AreNear(move * p, q, tolerance); };
        if (std::ranges::equal(then, now, agrees)) return move;
    }
    return std::nullopt;
}

}  // namespace

void TransformTextFrame(tag_DXF_TEXT& text, const Matrix4& matrix) {
    const Vec3 along = TransformDirection(matrix, text.axes[0]);
    const Vec3 baseline = along / VectorLength(along);
    // Only what lies across the baseline counts, so a shear is dropped: a second axis that becomes
    // (1, 2, 0) over a baseline along x doubles the height.
    const Vec3 normal = CrossProduct(baseline, TransformDirection(matrix, text.axes[1]));
    const double stretch = VectorLength(normal);
    // This also catches the NaN from a baseline that shrank to 0; the text then stays as it was.
    if (!std::isnormal(stretch * text.height)) return;
    text.axes = {baseline, CrossProduct(normal / stretch, baseline), normal / stretch};
    text.height *= stretch;
}

void NoteLetters(tag_DXF_DATA& record) {
    if (record.text && record.text->letters.empty()) record.text->letters = LettersOf(record);
}

std::optional<tag_DXF_TEXT> TextAsItStands(const tag_DXF_DATA& record) {
    if (!record.text) return std::nullopt;
    const std::vector<Vec3>& then = record.text->letters;
    const std::vector<Vec3> now = LettersOf(record);
    const auto isUnmoved = [](const Vec3& p, const Vec3& q) { return AreNear(p, q, kUnmovedWithin); };
    if (then.empty() || std::ranges::equal(then, now, isUnmoved)) return *record.text;

    const std::optional<Matrix4> move = FindSimilarity(then, now);
    if (!move) return std::nullopt;
    tag_DXF_TEXT text = *record.text;
    const Matrix4 frame = FrameOf(text);
    // `move` works in heights: with unit axes and height 5, a shift of 2 along the baseline moves
    // the insertion by 10.
    text.insertion = frame * TranslationOf(*move);
    // The inverse exists here, since `now` has matched letters that were not empty.
    TransformTextFrame(text, frame * *move * *Mat4InvertAffine(frame));
    return text;
}

}  // namespace tsrn
