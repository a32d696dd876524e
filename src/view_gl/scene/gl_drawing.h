// The small steps that everything in a frame is drawn with. All of them need a current context.
#pragma once

#include <GL/gl.h>

#include <array>
#include <span>

#include "core/numbers.h"
#include "core/vector.h"
#include "view_gl/gl_projection.h"

namespace tsrn {

inline constexpr Rgb kPureWhite{1, 1, 1};

inline std::array<float, 4> GlColor(const Rgb& color, float alpha = 1) {
    return {color.r, color.g, color.b, alpha};
}

/// OpenGL counts in floats, which are coarse far from the origin. So points are sent relative to this one.
/// `LoadMatrices` sets it, and a `GlStateScope` puts it back.
inline Vec3 g_drawingOrigin;

/// Points and normals go to OpenGL in the model's own axes.
inline void EmitVertex(const Vec3& point) {
    const Vec3 offset = point - g_drawingOrigin;
    glVertex3f(DoubleToFloat(offset.x), DoubleToFloat(offset.y), DoubleToFloat(offset.z));
}

inline void EmitNormal(const Vec3f& normal) {
    glNormal3f(normal.x, normal.y, normal.z);
}

inline void EmitColor(const Rgb& color) {
    glColor3f(color.r, color.g, color.b);
}

inline void EmitTexCoord(const Uv& uv) {
    glTexCoord2f(uv.u, uv.v);
}

/// Keeps a primitive open for the length of a scope: `GlPrimitive lines(GL_LINES);`
class [[nodiscard]] GlPrimitive {
public:
    explicit GlPrimitive(GLenum mode) { glBegin(mode); }
    GlPrimitive(const GlPrimitive&) = delete;
    GlPrimitive& operator=(const GlPrimitive&) = delete;
    ~GlPrimitive() { glEnd(); }
};

/// Puts OpenGL's settings, viewport and matrices back at the end of a scope. They nest up to 16 deep.
class [[nodiscard]] GlStateScope {
public:
    GlStateScope();
    GlStateScope(const GlStateScope&) = delete;
    GlStateScope& operator=(const GlStateScope&) = delete;
    ~GlStateScope();

private:
    Vec3 drawingOrigin_ = g_drawingOrigin;
};

struct GlMaterial {
    Rgb ambient;
    Rgb diffuse;
    Rgb specular;
    Rgb emission;
    float shininess = 0;  ///< From 0 to 1.
    float opacity = 1;
};

/// What follows is lit, and the colours of its vertices are ignored.
void SetMaterial(const GlMaterial& material, GLenum sides = GL_FRONT_AND_BACK);
/// What follows has exactly this colour, whatever the colours of its vertices.
void SetUniformColor(const Rgb& color);
/// What follows is unlit, and has this colour until a vertex brings its own.
void SetUnlitColor(const Rgb& color);

void SetEnabled(GLenum capability, bool enabled);
/// Binds and enables a texture, or with 0 switches texturing off.
void UseTexture(GLuint name);

void LoadMatrices(const Matrix4& modelview, const Frustum& frustum, const Vec3& drawingOrigin = {});
/// For drawing in the plane of the view, from (0, 0) at its top left to (width, height) at its bottom right.
void LoadFlatMatrices(double width, double height);

/// What lies in one plane is seen in this order, the last on top.
enum class DepthRank { Stage = -1, Faces, Details, Billboards, Lines, Measures, Markers };
/// Shifts the depth of what follows by its rank: more than rounding can, and about a pixel's width at most.
void RankInDepth(const GlProjection& view, DepthRank rank);
/// Pushes filled faces back by as much as they recede over a pixel, so that their edges win the depth test.
void MakeRoomForEdges();

/// Unlit. A width or size that is not above 0 counts as one pixel.
void DrawLineStrip(std::initializer_list<Vec3> points, const Rgb& color, float width);
void DrawPoint(const Vec3& point, const Rgb& color, float size);
/// Draws a line through the middles of pixels of a view of that size, over everything else.
void DrawPixelPath(std::span<const PixelPoint> path, const Rgb& color, PixelSize view);

}  // namespace tsrn
