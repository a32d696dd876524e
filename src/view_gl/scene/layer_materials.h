// How a layer looks in each render mode.
#pragma once

#include <optional>

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

/// What a render mode, or the tool that overrides it, draws.
struct ModeStyle {
    GLenum polygonMode = GL_FILL;
    bool boxes = false;     ///< A layer is only the box around it.
    bool shaded = false;    ///< Faces are lit and textured; otherwise they have one colour.
    bool smooth = false;    ///< The faces' own normals are used.
    bool outlined = false;  ///< The edges of faces are drawn over them.
    bool cullable = false;  ///< Faces that are turned away may be left out.
    std::optional<ViewColor> fillColor;
    std::optional<ViewColor> edgeColor;  ///< Of the outlines of faces, where it is not the layer's own.
    bool oneColorLines = false;          ///< All lines and points have the colour of the one-colour wireframe.
};

ModeStyle StyleOfView(const TTsrnBase& state);

Rgb DiffuseColor(const ViewOptions& options, const tag_MATERIAL& material);
float MaterialOpacity(const tag_MATERIAL& material);
/// The layer's colour where it is not lit: its diffuse colour, or that of its role while layers are compared.
Rgb FlatLayerColor(const GlFrame& frame, const tag_LAYER_DATA& layer);

/// The texture that the layer's faces show in a shaded mode; null for none.
const GlTexture* LayerTexture(const GlFrame& frame, const tag_LAYER_DATA& layer);

/// Sets the lit material of a shaded mode, and the texture.
void SetLayerMaterial(const GlFrame& frame, const tag_LAYER_DATA& layer, float opacity);

/// Whether the layer's back faces are left out.
bool CullsBackFaces(const GlFrame& frame, const tag_LAYER_DATA& layer);

}  // namespace tsrn
