/*
 * Writes the text templates that open a dotXSI file, nesting them through callbacks: each template
 * prints its head and opening brace, runs a lambda for its fields, then closes. WriteHeader puts
 * out the fixed scene settings and, if the options ask for them, the lights. WriteMaterialLibrary
 * then turns the layers' materials into one library, using a single MaterialWriter so that the
 * image sizes it has measured serve all of them. Fields carry no names, so their order and their
 * trailing commas or semicolons are part of the format.
 */
#include "formats/xsi/xsi_templates.h"

#include <map>

#include "core/date_text.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/escape.h"

namespace tsrn::xsi {
namespace {

constexpr double kFrameRate = 30;
constexpr Vec3 kAmbience{0.3, 0.3, 0.3};
constexpr int kInfiniteLight = 3;
constexpr int kUvMapping = 4;
constexpr int kLambertShading = 1;
constexpr int kVertexColorShading = 5;

// The positions are four alternate corners of the cube from -1 to 1. They form a regular
// tetrahedron around the origin, so no side of a model there is left without a light.
constexpr struct {
    Vec3 position;
    Vec3 orientation;
} kLights[] = {
    {{1, 1, 1}, {-45, 45, 0}}, {{-1, 1, -1}, {-135, 45, 0}}, {{-1, -1, 1}, {45, -45, 0}}, {{1, -1, -1}, {135, -45, 0}}};

/// Right-handed, u to the right, v up; the right, up and front axes are x, y and z.
constexpr std::string_view kCoordinateSystem[] = {"1,", "0,", "1,", "0,", "2,", "5,"};

/// What follows the size of a texture: its crop, repeats, scale, offset, projection matrix and blending.
constexpr std::string_view kTextureSettings[] = {"0; 50;",
                                                 "0; 50;",
                                                 "0;",
                                                 "1; 1;",
                                                 "0; 0;",
                                                 "1.0; 1.0;",
                                                 "0.0; 0.0;",
                                                 "1.0, 0.0, 0.0, 0.0,",
                                                 "0.0, 1.0, 0.0, 0.0,",
                                                 "0.0, 0.0, 1.0, 0.0,",
                                                 "0.0, 0.0, 0.0, 1.0;;",
                                                 "3;",
                                                 "1.0;",
                                                 "0.0;",
                                                 "1.0;",
                                                 "0.0;",
                                                 "0.0;",
                                                 "0.0;",
                                                 "0.0;"};

/// The format has no way to write a quote inside a string.
std::string Quoted(std::string_view text) {
    std::string plain = OnOneLine(text);
    // Erasing the quotes before the outer pair is added leaves exactly two in the result: 6" pipe
    // becomes "6 pipe".
    std::erase(plain, '"');
    return '"' + plain + '"';
}

void WriteLines(OutputFile& out, std::span<const std::string_view> lines) {
    for (const std::string_view line : lines) out.PutLine(line);
}

void WriteFileInfo(const Options& options, OutputFile& out) {
    WriteTemplateApart(out, "SI_FileInfo", [&] {
        // Stays empty but is still written, as a bare pair of quotes, because the four strings are
        // told apart only by their position.
        const std::string project;
        for (const std::string& text :
             {project, options.defaultObjectName, FormatCurrentDateTime(), options.producedBy}) {
            out.PutLine(Quoted(text), ',');
        }
    });
}

void WriteLights(TTsrnBase& state, OutputFile& out) {
    // Counts up once per light, so the names run from light0 to light3 and stay distinct.
    int number = 0;
    for (const auto& light : kLights) {
        WriteTemplateApart(out, fmt::format("SI_Light light{}", number++), [&] {
            out.Line("{},", kInfiniteLight);
            WriteTriple(out, state.SetColorFormat(), {1, 1, 1});
            WriteTriple(out, state.SetCoordFormat(), light.position);
            WriteTriple(out, state.SetCoordFormat(), light.orientation);
        });
    }
}

// Lowers the whole name first and then raises its first letter, which need not be its first
// character: 3D_MODEL becomes 3d_model and then 3D_model. A name without letters passes through
// unchanged.
std::string LibraryName(const std::string& path) {
    std::string name = ToLower(SanitizeName(PathBaseName(path)));
    const auto firstLetter = std::ranges::find_if(name, IsLetter);
    if (firstLetter != name.end()) *firstLetter = ToUpper(*firstLetter);
    return name;
}

class MaterialWriter {
public:
    MaterialWriter(TTsrnBase& state, OutputFile& out, const std::string& path)
        : state_(state), out_(out), path_(path) {}

    void WriteMaterial(const tag_LAYER_DATA& layer) {
        const Options& options = state_.options;
        const tag_MATERIAL& material = layer.material;
        const bool isLandscape = state_.model().hasLandscape;
        // A layer without UVs gets no texture, except in a landscape, where the layer's own flag
        // is not required.
        const bool textured = options.writeTextures && !material.texture.empty() && (layer.hasUV || isLandscape);
        // A landscape never uses the vertex color shading, even if its layer has colors.
        const bool colored = options.writeVertexColors && layer.hasVertexColors && !isLandscape;
        WriteTemplate(out_, "SI_Material MAT_" + layer.exportName, [&] {
            // White replaces the material's own color only when a texture is really written;
            // otherwise the option has no effect and the color is kept.
            const Rgb diffuse = textured && options.textureAsDiffuse ? Rgb{1, 1, 1} : material.diffuseColor;
            out_.Line("{}{};;", ColorText(diffuse), color_(1 - material.transparency));
            out_.Line("{};", color_(0));
            out_.Line("{};", ColorText(material.specularColor));
            out_.Line("{};", ColorText(material.secondColor));
            out_.Line("{};", colored ? kVertexColorShading : kLambertShading);
            out_.Line("{};", ColorText(material.ambientColor));
            // The texture is a template nested inside the material, after all of the plain fields.
            if (textured) WriteTexture(material.texture);
        });
    }

private:
    using Size = std::pair<int, int>;

    std::string ColorText(const Rgb& color) const {
        return fmt::format("{};{};{};", color_(color.r), color_(color.g), color_(color.b));
    }

    void WriteTexture(const ImageFile& texture) {
        WriteTemplateApart(out_, "SI_Texture2D", [&] {
            // The size is measured from the image's own path, while the name written below is made
            // for the output file, so the two paths may differ.
            const auto [width, height] = MeasureTexture(texture.Path());
            out_.Line("{};", Quoted(state_.MakeTextureOutputPath(path_, texture)));
            out_.Line("{};", kUvMapping);
            out_.Line("{}; {};", width, height);
            WriteLines(out_, kTextureSettings);
        });
    }

    /// 0 by 0 for an image that cannot be loaded.
    Size MeasureTexture(const std::string& imagePath) {
        // The new entry starts as 0 by 0 and stays so if loading fails. A later material with the
        // same path finds the entry and does not load again, so a missing image is tried once per
        // library.
        const auto [entry, isNew] = sizes_.try_emplace(imagePath);
        TMy_Bitmap bitmap;
        if (isNew && state_.LoadTextureImage(imagePath, bitmap)) entry->second = {bitmap.Width(), bitmap.Height()};
        return entry->second;
    }

    TTsrnBase& state_;
    OutputFile& out_;
    // Held by reference, so the caller's string must outlive the writer.
    const std::string& path_;
    // Initialized from state_, which must therefore stay declared above it.
    const NumberFormat color_ = state_.SetColorFormat();
    std::map<std::string, Size> sizes_;
};

}  // namespace

void WriteHeader(TTsrnBase& state, OutputFile& out) {
    // The signature has to be the very first line, so unlike the templates after it, it has no
    // empty line before it.
    out.Line("xsi 0350txt 0032");
    WriteFileInfo(state.options, out);
    WriteTemplateApart(out, "SI_Scene", [&] {
        for (const char* field : {R"("FRAMES",)", "0,", "0,"}) out.PutLine(field);
        out.PutLine(state.SetCoordFormat()(kFrameRate), ',');
    });
    WriteTemplateApart(out, "SI_CoordinateSystem", [&] { WriteLines(out, kCoordinateSystem); });
    WriteTemplateApart(out, "SI_Angle", [&] { out.Line("0,"); });
    WriteTemplateApart(out, "SI_Ambience", [&] { WriteTriple(out, state.SetColorFormat(), kAmbience); });
    if (state.options.xsiLights) WriteLights(state, out);
}

void WriteMaterialLibrary(TTsrnBase& state, OutputFile& out, const std::string& path,
                          std::span<const tag_LAYER_DATA* const> layers) {
    MaterialWriter materials(state, out, path);
    WriteTemplateApart(out, "SI_MaterialLibrary MATLIB-" + LibraryName(path), [&] {
        // The count precedes the materials and must equal the number written below. With no layers
        // it is 0 and the loop never touches front().
        out.Line("{},", layers.size());
        for (const tag_LAYER_DATA* layer : layers) {
            // Puts an empty line between materials but not before the first. The test compares
            // pointers, so it relies on the first layer being listed once.
            if (layer != layers.front()) out.EndLine();
            materials.WriteMaterial(*layer);
        }
    });
}

}  // namespace tsrn::xsi
