/*
 * Wraps the fixed-function OpenGL calls that passes share: saving state, choosing colours, loading
 * matrices, ranking depth and drawing simple lines and points. `LoadMatrices` sets
 * `g_drawingOrigin` together with the matrix that makes up for it, and `EmitVertex` subtracts that
 * origin from each point. Settings made here stay in force until something changes them or the
 * enclosing `GlStateScope` ends.
 */
#include "view_gl/scene/gl_drawing.h"

#include <algorithm>
#include <array>

#include "core/matrix.h"

namespace tsrn {
namespace {

void LoadMatrix(GLenum stack, const Matrix4& matrix) {
    std::array<double, 16> columns{};
    // OpenGL wants the columns one after another: element 12 is row 0, column 3, which holds a
    // translation's x.
    for (int i = 0; i < std::ssize(columns); ++i) columns[i] = matrix[i % 4][i / 4];
    glMatrixMode(stack);
    glLoadMatrixd(columns.data());
}

/// Towards the eye, so that points keep their pixels. In perspective the way is that at the near plane.
Matrix4 MoveNearer(const Frustum& frustum, double way) {
    constexpr double kGreatestShare = 0.01;
    if (frustum.parallel) return Mat4Translate({0, 0, way});
    // Scaling about the eye changes depth but not the place on the screen. With the near plane at
    // 2, a way of 0.01 gives 0.995, and a way of 0.05 is held at 0.99. A negative way gives a
    // scale above 1 and moves things back.
    const double scale = 1 - std::min(way / frustum.nearDistance, kGreatestShare);
    return Mat4Scale({scale, scale, scale});
}

}  // namespace

GlStateScope::GlStateScope() {
    glPushAttrib(GL_ALL_ATTRIB_BITS);
    for (const GLenum stack : {GL_PROJECTION, GL_MODELVIEW}) {
        glMatrixMode(stack);
        glPushMatrix();
    }
}

GlStateScope::~GlStateScope() {
    for (const GLenum stack : {GL_PROJECTION, GL_MODELVIEW}) {
        glMatrixMode(stack);
        glPopMatrix();
    }
    // Comes after the matrix stacks, because it also restores the matrix mode that the loop
    // changed.
    glPopAttrib();
    g_drawingOrigin = drawingOrigin_;
}

void SetMaterial(const GlMaterial& material, GLenum sides) {
    constexpr float kGreatestShininess = 128;
    glEnable(GL_LIGHTING);
    glMaterialfv(sides, GL_AMBIENT, GlColor(material.ambient, material.opacity).data());
    glMaterialfv(sides, GL_DIFFUSE, GlColor(material.diffuse, material.opacity).data());
    glMaterialfv(sides, GL_SPECULAR, GlColor(material.specular, material.opacity).data());
    glMaterialfv(sides, GL_EMISSION, GlColor(material.emission, material.opacity).data());
    // OpenGL rejects exponents outside 0 to 128, hence the clamp; 0.5 becomes 64.
    glMaterialf(sides, GL_SHININESS, ClampUnit(material.shininess) * kGreatestShininess);
}

void SetUniformColor(const Rgb& color) {
    // Emission does not depend on lights or normals, so the colour comes out exact, as picks need.
    SetMaterial({.emission = color});
}

void SetUnlitColor(const Rgb& color) {
    glDisable(GL_LIGHTING);
    EmitColor(color);
}

void SetEnabled(GLenum capability, bool enabled) {
    (enabled ? glEnable : glDisable)(capability);
}

void UseTexture(GLuint name) {
    SetEnabled(GL_TEXTURE_2D, name != 0);
    glBindTexture(GL_TEXTURE_2D, name);
}

void LoadMatrices(const Matrix4& modelview, const Frustum& frustum, const Vec3& drawingOrigin) {
    g_drawingOrigin = drawingOrigin;
    LoadMatrix(GL_PROJECTION, frustum.ToMatrix());
    // Adds back what `EmitVertex` takes off. With the origin at 10,000,000, an x of 10,000,000.25
    // is sent as 0.25; as a float of its own it would lose the fraction.
    LoadMatrix(GL_MODELVIEW, modelview * Mat4Translate(drawingOrigin));
}

void LoadFlatMatrices(double width, double height) {
    LoadMatrix(GL_MODELVIEW, {});
    LoadMatrix(GL_PROJECTION, {});
    // Multiplies the identity just loaded. Bottom and top are swapped, so y grows downwards.
    glOrtho(0, width, height, 0, -1, 1);
    glMatrixMode(GL_MODELVIEW);
}

void RankInDepth(const GlProjection& view, DepthRank rank) {
    // For lines that makes half a pixel: theirs lie up to as much beside them, where a slanting face is nearer.
    constexpr double kPixels = 0.18;
    // Far away the depth buffer is coarser than that. These are two values of one of 24 bits.
    constexpr double kRounding = 0x1p-22;
    const int steps = static_cast<int>(rank);
    // The height of one pixel in the frustum's units: a half height of 1.5 over 600 pixels gives
    // 0.005. `Lines` has rank 3 and so moves 0.54 of that, while `Faces` has rank 0 and does not
    // move.
    const double pixel = 2 * view.frustum.halfHeight / std::max(view.size.height, 1);
    LoadMatrix(GL_PROJECTION, Mat4Translate({0, 0, -kRounding * steps}) * view.frustum.ToMatrix() *
                                  MoveNearer(view.frustum, kPixels * pixel * steps));
    glMatrixMode(GL_MODELVIEW);
}

void MakeRoomForEdges() {
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 1);
}

void DrawLineStrip(std::initializer_list<Vec3> points, const Rgb& color, float width) {
    SetUnlitColor(color);
    glLineWidth(width > 0 ? width : 1);
    const GlPrimitive line(GL_LINE_STRIP);
    for (const Vec3& point : points) EmitVertex(point);
}

void DrawPoint(const Vec3& point, const Rgb& color, float size) {
    SetUnlitColor(color);
    glPointSize(size > 0 ? size : 1);
    const GlPrimitive points(GL_POINTS);
    EmitVertex(point);
}

void DrawPixelPath(std::span<const PixelPoint> path, const Rgb& color, PixelSize view) {
    const GlStateScope scope;
    LoadFlatMatrices(view.width, view.height);
    glDisable(GL_DEPTH_TEST);
    SetUnlitColor(color);
    const GlPrimitive line(GL_LINE_STRIP);
    // The half reaches the middle of the pixel: (10, 20) is drawn at (10.5, 20.5).
    for (const PixelPoint& pixel : path) glVertex2d(pixel.x + 0.5, pixel.y + 0.5);
}

}  // namespace tsrn
