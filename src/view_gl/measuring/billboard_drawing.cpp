/*
 * Draws the model's visible billboards in two passes over one list sorted by depth: first the
 * pictures, blended from the farthest to the nearest, then the leaders and selection borders.
 * Corners and normal are worked out once per billboard and shared by both passes. In a pick the
 * pictures are painted in index colours and the second pass is left out.
 */
#include "core/matrix.h"
#include "core/vector_maths.h"
#include "platform/bitmap.h"
#include "view_gl/measuring/measure_drawing.h"

namespace tsrn {
namespace {

/// By anchor: the place in the picture, from its bottom left corner, that lies at the billboard's position.
constexpr std::array<Uv, tag_MEASURE_BILLBOARD::kAnchorCount> kAnchorPlaces{
    {{0.5F, 0.5F}, {0, 0}, {0.5F, 0}, {1, 0}, {0, 1}, {0.5F, 1}, {1, 1}, {0, 0.5F}, {1, 0.5F}}};

constexpr std::array<Uv, 4> kPictureCorners{{{0, 0}, {0, 1}, {1, 1}, {1, 0}}};

// Points into the model's list, so it holds only while that list stays unchanged.
struct PlacedBillboard {
    const tag_MEASURE_BILLBOARD* billboard;
    int index;
    double depth;
    std::array<Vec3, kPictureCorners.size()> corners;
    Vec3 normal;  ///< On the viewer's side.
};

// The first three entries of the modelview rows are the view's right, up and towards-the-viewer
// axes in model space. A free billboard takes the first two and so faces the viewer; a fixed one
// turns the x and z axes by its own angles.
PlacedBillboard Place(const tag_MEASURE_BILLBOARD& billboard, int index, const GlProjection& view) {
    const auto viewAxis = [&](int row) {
        return Vec3{view.modelview[row][0], view.modelview[row][1], view.modelview[row][2]};
    };
    const Matrix4 turn = ViewRotation(billboard.angles);
    const Vec3 right = billboard.fixed ? turn * Vec3{1, 0, 0} : viewAxis(0);
    const Vec3 up = billboard.fixed ? turn * Vec3{0, 0, 1} : viewAxis(1);
    // The width follows the image's proportions: height 2 with an image of 300 by 150 gives 4.
    // With the anchor place {0.5, 0} the corners then run from -2 to 2 along `right` and from 0 to
    // 2 along `up`.
    const double width = billboard.height * billboard.image->Width() / billboard.image->Height();
    const Uv anchor = kAnchorPlaces[billboard.anchor];

    PlacedBillboard placed{
        &billboard, index, view.GetEyeCoordinates(billboard.position).y, {}, CrossProduct(right, up)};
    if (DotProduct(placed.normal, viewAxis(2)) < 0) placed.normal = -placed.normal;
    std::ranges::transform(kPictureCorners, placed.corners.begin(), [&](const Uv& corner) {
        return billboard.position + right * (width * (corner.u - anchor.u)) +
               up * (billboard.height * (corner.v - anchor.v));
    });
    return placed;
}

/// The farthest first, so that each is blended over those behind it.
std::vector<PlacedBillboard> SortBillboardsByDepth(const GlFrame& frame) {
    std::vector<PlacedBillboard> shown;
    // Hidden billboards are counted too, so that a picked index is the place in the model's list.
    for (int index = 0; const tag_MEASURE_BILLBOARD& billboard : frame.model().billboards) {
        if (billboard.visible) shown.push_back(Place(billboard, index, frame.projection));
        ++index;
    }
    // A depth that is not a number has no place in an ordering, and the sort needs a consistent
    // one.
    std::erase_if(shown, [](const PlacedBillboard& placed) { return IsNanOrInfinite(placed.depth); });
    std::ranges::stable_sort(shown, std::greater(), &PlacedBillboard::depth);
    return shown;
}

void DrawPicture(const GlFrame& frame, const PlacedBillboard& placed) {
    if (frame.picking()) {
        SetPickColor(placed.index);
    } else {
        UseTexture(frame.resources.textures.BillboardTexture(placed.billboard->image).name());
        glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, placed.billboard->textureReplace ? GL_REPLACE : GL_MODULATE);
    }
    const GlPrimitive quad(GL_QUADS);
    EmitNormal(ToVec3f(placed.normal));
    for (std::size_t i = 0; i < placed.corners.size(); ++i) {
        EmitTexCoord(kPictureCorners[i]);
        EmitVertex(placed.corners[i]);
    }
}

void DrawPictures(const GlFrame& frame, std::span<const PlacedBillboard> shown) {
    const GlStateScope scope;
    frame.RankInDepth(DepthRank::Billboards);
    glDisable(GL_CULL_FACE);
    // The normals already point to the viewer; two-sided lighting would reverse them on faces seen
    // from behind.
    glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_FALSE);
    SetMaterial({.diffuse = kPureWhite});
    // Blending would mix index colours into other numbers.
    SetEnabled(GL_BLEND, !frame.picking());
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    // What is wholly clear must not hide the lines that are drawn later.
    glEnable(GL_ALPHA_TEST);
    glAlphaFunc(GL_GREATER, 0);
    for (const PlacedBillboard& placed : shown) DrawPicture(frame, placed);
}

void DrawLeaderAndBorder(const GlFrame& frame, const PlacedBillboard& placed) {
    const tag_MEASURE_BILLBOARD& billboard = *placed.billboard;
    Rgb color = billboard.leaderColor;
    if (billboard.selected) {
        color = frame.options().invertSelectedBillboard ? InverseColor(color) : frame.model().selectedBillboardColor;
        const auto& [a, b, c, d] = placed.corners;
        DrawLineStrip({a, b, c, d, a}, color, frame.model().selectedBillboardWidth);
    }
    if (billboard.leaderWidth != 0)
        DrawLineStrip({billboard.basePoint, billboard.position}, color, billboard.leaderWidth);
}

}  // namespace

void DrawMeasureBillboards(GlFrame& frame) {
    frame.resources.textures.DropUnusedBillboards();
    if (!frame.options().showBillboards) return;
    const std::vector<PlacedBillboard> shown = SortBillboardsByDepth(frame);
    DrawPictures(frame, shown);
    if (frame.picking()) return;
    const GlStateScope scope;
    frame.RankInDepth(DepthRank::Measures);
    // A border lies in the plane of its picture, so equal depths must pass.
    glDepthFunc(GL_LEQUAL);
    for (const PlacedBillboard& placed : shown) DrawLeaderAndBorder(frame, placed);
}

}  // namespace tsrn
