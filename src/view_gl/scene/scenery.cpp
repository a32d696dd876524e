/*
 * Draws the things around the model in OpenGL: a background image, the ground, a bounding box and
 * two axis figures. Each drawing function makes its state changes under a GlStateScope of its own.
 * The stage, the box and the model axes keep the matrices that are already loaded and take a depth
 * rank, so they mix with the model by depth. The background and the corner axes load their own
 * matrices and switch the depth test off.
 */
#include "view_gl/scene/scenery.h"

#include <algorithm>

#include "core/matrix.h"
#include "view_gl/scene/layer_materials.h"
#include "view_soft/axis_figure.h"
#include "view_soft/box_edges.h"
#include "view_soft/stage_layout.h"

namespace tsrn {
namespace {

/// Every second square of the stage, as on a checkerboard: `parity` is 0 or 1.
void DrawStageSquares(const StageLayout& stage, const StageOptions& options, int parity) {
    const auto corner = [&](int column, int row) {
        const Vec3 point = stage.Crossing(column, row);
        // OpenGL gives a vertex the texture coordinate that is current, so this goes before
        // EmitVertex. With sizeX 200, a shifted x of 50 gives 0.25.
        glTexCoord2d((point.x + stage.origin.x) / options.sizeX, (point.y + stage.origin.y) / options.sizeY);
        EmitVertex(point);
    };
    const GlPrimitive squares(GL_QUADS);
    for (int row = stage.front; row < stage.back; ++row) {
        // The first column moves by one from row to row. With left -2, front -3 and parity 0, row
        // -3 starts at column -2 and row -2 at -1. Subtracting front keeps the remainder from
        // going negative.
        for (int column = stage.left + (row - stage.front + parity) % 2; column < stage.right; column += 2) {
            corner(column, row);
            corner(column, row + 1);
            corner(column + 1, row + 1);
            corner(column + 1, row);
        }
    }
}

void DrawAxisFigure(const GlFrame& frame, const Matrix4& placement) {
    // Has to come before the primitive opens, since OpenGL takes no glDisable between glBegin and
    // glEnd.
    glDisable(GL_LIGHTING);
    const GlPrimitive lines(GL_LINES);
    for (const AxisSegment& segment : kAxisFigure) {
        // The axis number is added to the X colour, so the three axis colours must stay
        // consecutive.
        EmitColor(frame.Color(kColorArrowXAxis + segment.axis));
        EmitVertex(placement * segment.from);
        EmitVertex(placement * segment.to);
    }
}

}  // namespace

void DrawBackground(const GlFrame& frame) {
    const GlTexture& texture =
        frame.resources.textures.SceneryTexture(frame.state, Scenery::Background, frame.options().backgroundImage);
    const auto aspect = [](PixelSize size) { return static_cast<double>(size.width) / size.height; };
    // An image of 200 by 100 in a square view gives 2: half its width and all its height are
    // shown, from 0.25 to 0.75 across.
    const double wider = aspect(texture.imageSize()) / aspect(frame.projection.size);
    const double shownWidth = std::min(1 / wider, 1.0);
    const double shownHeight = std::min(wider, 1.0);

    frame.DebugTrace("Ready To Draw Background");
    const GlStateScope scope;
    LoadFlatMatrices(1, 1);
    // This stops depth writes as well, so whatever is drawn later covers the image.
    glDisable(GL_DEPTH_TEST);
    SetUnlitColor(kPureWhite);
    UseTexture(texture.name());
    {
        const GlPrimitive quad(GL_QUADS);
        for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
            // The second coordinate falls as y rises: with the full height shown, y 0 takes 1 and
            // y 1 takes 0.
            glTexCoord2d(0.5 + (x - 0.5) * shownWidth, 0.5 - (y - 0.5) * shownHeight);
            glVertex2i(x, y);
        }
    }
    frame.DebugTrace("Background Drawn");
}

void DrawStage(const GlFrame& frame) {
    const StageOptions& stage = frame.state.options.stage;
    frame.DebugTrace("Make Stage");
    const StageLayout layout = MakeStage(stage);
    frame.DebugTrace("Stage Made");

    frame.DebugTrace("Ready To Draw Stage");
    const GlStateScope scope;
    frame.RankInDepth(DepthRank::Stage);
    // The model's faces may be pushed back so, and one that lies on the ground is still to cover it.
    MakeRoomForEdges();
    // OpenGL has a separate offset switch for each polygon mode; the wireframe stage is drawn in
    // line mode and needs this one.
    glEnable(GL_POLYGON_OFFSET_LINE);
    SetEnabled(GL_CULL_FACE, frame.options().cullBackFaces);
    std::array<Rgb, 2> colors{frame.Color(kColorStageSquare1), frame.Color(kColorStageSquare2)};
    if (stage.textured) {
        UseTexture(frame.resources.textures.SceneryTexture(frame.state, Scenery::Stage, stage.image).name());
        colors.fill(kPureWhite);
    } else if (!stage.checkered) {
        glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
        colors.fill(frame.Color(kColorStageWireframe));
    }
    for (const int parity : {0, 1}) {
        SetUnlitColor(colors[parity]);
        DrawStageSquares(layout, stage, parity);
    }
    frame.DebugTrace("Stage Drawn");
}

void DrawBoundingBox(const GlFrame& frame) {
    if (!frame.options().showBoundingBox) return;
    const GlStateScope scope;
    frame.RankInDepth(DepthRank::Lines);
    SetUniformColor(frame.Color(StyleOfView(frame.state).oneColorLines ? kColorWireframeOneEdge : kColorBoundingBox));
    const GlPrimitive lines(GL_LINES);
    ForEachBoxEdge({frame.model().extentsMin, frame.model().extentsMax}, [](const Vec3& from, const Vec3& to) {
        EmitVertex(from);
        EmitVertex(to);
    });
}

void DrawModelAxes(const GlFrame& frame) {
    const GlStateScope scope;
    frame.RankInDepth(DepthRank::Measures);
    const double scale = TripodScale(frame.model().extentsMin, frame.model().extentsMax);
    // The scale is applied first: with scale 10 and centre (5, 0, 0), the point (1, 0, 0) lands at
    // (15, 0, 0).
    DrawAxisFigure(frame, Mat4Translate(frame.state.fixedViewCentre) * Mat4Scale({scale, scale, scale}));
}

void DrawViewAxes(const GlFrame& frame) {
    constexpr int kViewsPerCorner = 5;
    constexpr double kDistance = 70;
    constexpr double kNear = 0.7;
    constexpr double kFar = 420;
    constexpr double kParallelHalfWidth = 21;

    frame.DebugTrace("Start Draw View Axes");
    const GlStateScope scope;
    const PixelSize size = frame.projection.size;
    glViewport(0, 0, size.width / kViewsPerCorner, size.height / kViewsPerCorner);
    glDisable(GL_DEPTH_TEST);
    // Only the angles come from the camera. The fixed distance lets the figure turn with the model
    // but not grow or shrink with zooming.
    LoadMatrices(OrbitModelview(frame.model().currentCamera().angles, kDistance),
                 frame.projection.frustum.parallel
                     ? Frustum::Parallel(kParallelHalfWidth, size, kNear, kFar)
                     : Frustum::Perspective(tag_VIEW_CAMERA::kMainFieldOfView, size, kNear, kFar));
    DrawAxisFigure(frame, {});
    frame.DebugTrace("End Draw View Axes");
}

}  // namespace tsrn
