/*
 * Settles how a layer looks from the render mode, the active tool, the view options and its
 * material. StyleOfView reduces mode and tool to one ModeStyle, on which both the compiling of
 * lists and the drawing passes rely. SetLayerMaterial starts from the layer's material, or from
 * its role's colour while layers are compared, lets the texture change it, and hands the result to
 * OpenGL.
 */
#include "view_gl/scene/layer_materials.h"

#include "core/hooks.h"

namespace tsrn {
namespace {

// clang-format off
/// By the number of the render mode.
constexpr std::array<ModeStyle, 10> kModeStyles = {{
    {.polygonMode = GL_POINT},
    {.polygonMode = GL_LINE, .boxes = true},
    {.polygonMode = GL_LINE, .oneColorLines = true},
    {.outlined = true, .cullable = true, .fillColor = kColorHiddenWireframeOneFill, .oneColorLines = true},
    {.polygonMode = GL_LINE},
    {.outlined = true, .cullable = true, .fillColor = kColorHiddenWireframeMultiFill},
    {.shaded = true, .outlined = true, .cullable = true, .edgeColor = kColorEdgeForFlatShading},
    {.shaded = true, .cullable = true},
    {.shaded = true, .smooth = true, .cullable = true},
    {.shaded = true, .smooth = true, .outlined = true, .cullable = true, .edgeColor = kColorEdgeForFlatShading},
}};
// clang-format on

GlMaterial FullMaterial(const ViewOptions& options, const tag_MATERIAL& material) {
    // With a fraction option on, that part is the base colour scaled, so 0.8 with a fraction of
    // 0.5 gives 0.4; with it off, the material's stored colour is taken.
    GlMaterial result{
        .ambient = options.ambientFraction ? material.baseColor * material.ambientFraction : material.ambientColor,
        .diffuse = DiffuseColor(options, material),
        .specular = options.specularFraction ? material.baseColor * material.specularFraction : material.specularColor,
        .emission = material.secondColor,
        .shininess = material.shininess};
    // Without the lit flag the full base colour moves to the ambient part and the diffuse part is
    // emptied, so it does not vary with the angle to the light. Each half applies only where its
    // fraction option is on.
    if (options.useRwxMaterials && (material.textureModes & kTextureLit) == 0) {
        if (options.ambientFraction) result.ambient = material.baseColor;
        if (options.diffuseFraction) result.diffuse = {};
    }
    return result;
}

}  // namespace

ModeStyle StyleOfView(const TTsrnBase& state) {
    const tag_OBJECT_DATA& model = state.model();
    // The order is one of precedence: a landscape overrides the tools, and the tools override the
    // render mode. DrawModel tests in the same order, and the two have to agree.
    if (model.hasLandscape) return {.shaded = true, .smooth = true, .cullable = true};
    if (model.tools.alignMode) return {.outlined = true};
    if (model.tools.editTool != EditTool::None) return {.polygonMode = GL_LINE};
    const auto mode = static_cast<std::size_t>(state.options.view.renderMode);
    // The cast turns a negative mode into a huge number, so one comparison covers both ends. Modes
    // 0 to 9 have an entry; others get plain filled faces.
    return mode < kModeStyles.size() ? kModeStyles[mode] : ModeStyle{};
}

Rgb DiffuseColor(const ViewOptions& options, const tag_MATERIAL& material) {
    return options.diffuseFraction ? material.baseColor * material.diffuseFraction : material.diffuseColor;
}

float MaterialOpacity(const tag_MATERIAL& material) {
    // A transparency of 0.3 gives 0.7; clamping first keeps the result between 0 and 1.
    return 1 - ClampUnit(material.transparency);
}

Rgb FlatLayerColor(const GlFrame& frame, const tag_LAYER_DATA& layer) {
    const ToolState& tools = frame.model().tools;
    if (!tools.layerCompareMode) return DiffuseColor(frame.options(), layer.material);
    // Roles are told by address, so `layer` must be the model's own object and not a copy. A layer
    // that is both target and moved shows as the target.
    if (&layer == tools.targetLayer) return frame.Color(kColorLayerTarget);
    return frame.Color(&layer == tools.moveLayer ? kColorLayerMove : kColorLayerOther);
}

const GlTexture* LayerTexture(const GlFrame& frame, const tag_LAYER_DATA& layer) {
    const ViewOptions& options = frame.options();
    if (!options.showTextures || !layer.textureData || frame.model().tools.layerCompareMode) return nullptr;
    // Without texture coordinates there is nothing to place a texture by, except on a landscape,
    // which is let through.
    if (!layer.hasUV && !frame.model().hasLandscape) return nullptr;
    TextureCache& textures = frame.resources.textures;
    if (const GlTexture* own = textures.Find(layer.textureData)) return own;
    return options.defaultTexture ? &textures.MissingTexture() : nullptr;
}

void SetLayerMaterial(const GlFrame& frame, const tag_LAYER_DATA& layer, float opacity) {
    constexpr Rgb kComparedAmbient{0.2F, 0.2F, 0.2F};
    // While comparing, the layer's own material is ignored, and LayerTexture gives null, so
    // nothing covers the colour of the role.
    GlMaterial material = frame.model().tools.layerCompareMode
                              ? GlMaterial{.ambient = kComparedAmbient, .diffuse = FlatLayerColor(frame, layer)}
                              : FullMaterial(frame.options(), layer.material);
    const GlTexture* texture = LayerTexture(frame, layer);
    // Under GL_MODULATE the lit colour multiplies the texture, so a white diffuse part leaves the
    // texture untinted.
    if (texture && frame.options().whiteBase) material.diffuse = kPureWhite;
    material.opacity = opacity;
    SetMaterial(material);
    hooks::OnOglListMaterial();
    // Also called without a texture, or the one of the layer drawn before would stay on.
    UseTexture(texture ? texture->name() : 0);
}

bool CullsBackFaces(const GlFrame& frame, const tag_LAYER_DATA& layer) {
    return frame.options().cullBackFaces && !layer.material.doubleSided && StyleOfView(frame.state).cullable;
}

}  // namespace tsrn
