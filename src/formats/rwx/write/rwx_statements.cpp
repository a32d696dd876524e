/*
 * Spells materials, vertices and faces as RWX statements. A material is first turned into text and
 * then compared with the text in force, so values that round to the same digits give no statement.
 * `modelMaterial_` is what holds at the start of a clump or prototype and `written_` what holds at
 * the current point; the caller resets the second to the first at such a start. Vertex numbers and
 * a pending prelight colour are remembered between calls.
 */
#include "formats/rwx/write/rwx_statements.h"

#include <algorithm>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/rwx/rwx_material.h"
#include "io/escape.h"
#include "io/textures/texture_search.h"
#include "platform/files.h"

namespace tsrn::rwx {
namespace {

constexpr std::string_view kSurfaceKeywords[] = {"Ambient", "Diffuse", "Specular"};
constexpr std::size_t kDiffuseTerm = 1;
constexpr float kFaintestPrelight = 0.00001f;
constexpr double kShortestTranslation = 1e-9;

/// What a script starts with.
tag_MATERIAL InitialMaterial() {
    tag_MATERIAL black;
    black.baseColor = {};
    black.diffuseFraction = 0;
    return black;
}

/// The image's name, with the extension only where a part of the name would pass for one, or another image for this.
std::string NameOf(TTsrnBase& state, const ImageFile& image) {
    // For an image wall.png, plain "wall" is written unless the search finds a wall.jpg, which a
    // reader would take instead; then it is "wall.png". A name such as "wall.old" already seems to
    // have an extension, so its full file name is written.
    if (!PathExtension(image.name).empty()) return image.FileName();
    const std::string folder(PathFolder(platform::AbsolutePath(state.model().writeFileName)));
    const auto found = FindTextureFrom(state, folder, image.name + std::string(kAssumedExtension));
    return found && PathFileName(*found) != image.FileName() ? image.FileName() : image.name;
}

std::string TextureText(TTsrnBase& state, const tag_MATERIAL& material) {
    if (material.texture.empty()) return "NULL";
    std::string text = NameOf(state, material.texture);
    if (!material.mask.empty()) text += " mask " + NameOf(state, material.mask);
    return OnOneLine(text);
}

std::string TextureModesText(int modes) {
    std::string text;
    for (const TextureModeWord& mode : kTextureModeWords) {
        if (modes & mode.bit) text.append(text.empty() ? "" : " ").append(mode.word);
    }
    return text.empty() ? "NULL" : text;
}

const char* GeometrySamplingText(int sampling) {
    return sampling == kPointCloud ? "PointCloud" : sampling == kWireframe ? "Wireframe" : "Solid";
}

}  // namespace

// The formats must be ready before `modelMaterial_`, whose initial value is made with them, so the
// order of the fields matters.
Statements::Statements(TTsrnBase& state, OutputFile& out)
    : state_(state),
      out_(out),
      options_(state.options),
      coord_(state.SetCoordFormat()),
      translate_(state.SetSecondCoordFormat(options_.numbers.translateDecimals)),
      color_(state.SetColorFormat()),
      uv_(state.SetUvFormat()),
      modelMaterial_(MaterialToText(InitialMaterial())) {
    state.options.numbers.translateDecimals = translate_.decimals;
    // MaterialToText reports double sides for any material when the option asks for it, but a
    // script starts without them. With true here, WriteMaterial would find nothing to state.
    modelMaterial_.doubleSided = false;
}

MaterialText Statements::MaterialToText(const tag_MATERIAL& material) const {
    const auto text = [&](float value) { return NumberToText(color_, value); };
    const auto [r, g, b] = material.baseColor;
    return {
        .color = fmt::format("{} {} {}", color_(r), color_(g), color_(b)),
        .surface = {text(material.ambientFraction), text(material.diffuseFraction), text(material.specularFraction)},
        .opacity = text(1 - material.transparency),
        .lightSampling = material.smoothing ? "Vertex" : "Facet",
        .geometrySampling = GeometrySamplingText(material.geometrySampling),
        .doubleSided = material.doubleSided || options_.doubleSidedFaces,
        .texture = TextureText(state_, material),
        .textureModes = TextureModesText(material.textureModes)};
}

void Statements::WriteDefaultMaterial(const LayerList& layers) {
    // A new layer differs from the start of a script only in its colour and its surface.
    const MaterialText fresh = MaterialToText({});
    MaterialText shared = modelMaterial_;
    // One layer that has the colour or a surface term of a new layer is enough to make it the
    // model's.
    for (const tag_LAYER_DATA& layer : layers.Outputs()) {
        const MaterialText own = MaterialToText(layer.material);
        if (own.color == fresh.color) shared.color = fresh.color;
        for (std::size_t term = 0; term < own.surface.size(); ++term) {
            if (own.surface[term] == fresh.surface[term]) shared.surface[term] = fresh.surface[term];
        }
    }
    // Sets `written_` to the script's start, so that only what differs from it is written. The
    // result then becomes the base of later resets.
    ResetWrittenMaterial();
    WriteIfChanged("Color", shared, &MaterialText::color);
    WriteSurface(shared.surface);
    shared.doubleSided = fresh.doubleSided;
    if (shared.doubleSided) out_.Line("AddMaterialMode Double");
    modelMaterial_ = shared;
}

void Statements::WriteMaterial(const tag_MATERIAL& material) {
    const MaterialText text = MaterialToText(material);
    if (!material.texture.empty()) {
        // A texture is read as white and fully lit unless the script says otherwise.
        const MaterialText initial = MaterialToText(InitialMaterial());
        // Clearing the remembered text makes it differ from any value, so black or an unlit
        // diffuse term is stated even where it is already in force.
        if (text.color == initial.color) written_.color.clear();
        if (text.surface[kDiffuseTerm] == initial.surface[kDiffuseTerm]) written_.surface[kDiffuseTerm].clear();
    }
    WriteSurface(text.surface);
    WriteIfChanged("Color", text, &MaterialText::color);
    WriteIfChanged("Opacity", text, &MaterialText::opacity);
    WriteIfChanged("LightSampling", text, &MaterialText::lightSampling);
    WriteIfChanged("GeometrySampling", text, &MaterialText::geometrySampling);
    if (text.doubleSided != written_.doubleSided)
        out_.Line("{}MaterialMode Double", text.doubleSided ? "Add" : "Remove");
    WriteIfChanged("Texture", text, &MaterialText::texture);
    WriteIfChanged("TextureModes", text, &MaterialText::textureModes);
    written_ = text;
}

void Statements::WriteSurface(const std::array<std::string, 3>& surface) {
    // The equality test runs with not_equal_to and so holds when all three terms have changed.
    // Going from 0 0 0 to 0.5 0.7 0.1 gives one Surface line; going to 0.5 0.7 0 gives Ambient and
    // Diffuse.
    if (std::ranges::equal(surface, written_.surface, std::not_equal_to())) {
        return out_.Line("Surface {} {} {}", surface[0], surface[1], surface[2]);
    }
    for (std::size_t term = 0; term < surface.size(); ++term) {
        if (surface[term] != written_.surface[term]) out_.Line("{} {}", kSurfaceKeywords[term], surface[term]);
    }
}

void Statements::WriteIfChanged(std::string_view keyword, const MaterialText& material,
                                std::string MaterialText::* value) {
    if (!EqualsNoCase(material.*value, written_.*value)) out_.Line("{} {}", keyword, material.*value);
}

// With the mark the extension begins like a comment, and the script reader here still accepts it
// before Collision.
std::string_view Statements::ExtensionPrefix() const {
    return options_.renderWare.plainExtensions ? "" : "#! ";
}

void Statements::WriteCollision(bool on) {
    out_.Line("{}Collision {}", ExtensionPrefix(), on ? "on" : "off");
}

void Statements::WriteTranslate(const Vec3& translation) {
    const auto [x, y, z] = translation;
    // Tests the number as it will be printed: with three decimals 0.0004 becomes 0.000 and counts
    // as nothing. One visible part is enough to write all three.
    const auto shows = [&](double value) {
        return std::abs(TextToDouble(NumberToText(translate_, value))) >= kShortestTranslation;
    };
    if (shows(x) || shows(y) || shows(z)) out_.Line("Translate {} {} {}", translate_(x), translate_(y), translate_(z));
}

void Statements::SetPrelight(const tag_MATERIAL& material) {
    if (!options_.renderWare.prelight) return;
    const Rgb& color = material.secondColor;
    // Within a clump the last colour stays in force. If a prelit layer has written vertices and
    // the next has no colour, its first vertex must carry black; after a restart there is nothing
    // to undo.
    const bool undoes = prelit_ && vertexNumber_ > 0;
    prelit_ = std::max({color.r, color.g, color.b}) > kFaintestPrelight;
    if (prelit_ || undoes) pendingPrelight_ = prelit_ ? color : Rgb{};
}

void Statements::WriteVertex(const Vec3& point, const Uv* uv) {
    out_.Indent(out_.level);
    out_.Put("Vertex ", coord_(point.x), ' ', coord_(point.y), ' ', coord_(point.z));
    if (uv) out_.Put(" UV ", uv_(std::abs(uv->u)), ' ', uv_(std::abs(uv->v)));
    // Taken out as it is written, so just the first vertex after SetPrelight carries it.
    if (const auto color = std::exchange(pendingPrelight_, std::nullopt)) {
        out_.Put(' ', ExtensionPrefix(), "prelight ", color_(color->r), ' ', color_(color->g), ' ', color_(color->b));
    }
    ++vertexNumber_;
    if (options_.renderWare.numberVertices) out_.Put(" #", vertexNumber_);
    out_.EndLine();
}

void Statements::WriteFace(std::span<const ListIndices> corners, int tag) {
    out_.Indent(out_.level);
    out_.Put(corners.size() == 3 ? "Triangle" : "Quad");
    // List indices count from 0 and script vertices from 1: 0, 1, 2 becomes Triangle 1 2 3.
    for (const ListIndices& corner : corners) out_.Put(' ', corner.vertex + 1);
    if (tag > 0) out_.Put(" Tag ", tag);
    out_.EndLine();
}

}  // namespace tsrn::rwx
