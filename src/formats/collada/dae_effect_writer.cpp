/*
 * Writes the image, material and effect libraries of a COLLADA document, with one material and one
 * effect to a surface and an image where it has one. The parts find each other only by ids made
 * from the surface's name: material to effect, then texture to sampler, to surface and to image.
 * These names must therefore differ and be spelt alike in every method. A KMZ target gets a
 * simpler shader, its own form of transparency and a mark for double-sided faces.
 */
#include "formats/collada/dae_effect_writer.h"

#include "core/state.h"
#include "formats/collada/dae_uri.h"
#include "io/escape.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

class AppearanceWriter {
public:
    AppearanceWriter(TTsrnBase& state, OutputFile& out, const DaeTarget& target)
        : options_(state.options), out_(out), target_(target), number_(state.SetColorFormat()) {}

    void WriteImages(std::span<const DaeSurface> surfaces) {
        // With no image among the surfaces the library is left out, rather than written empty.
        if (std::ranges::none_of(surfaces, &DaeSurface::HasImage)) return;
        out_.OpenBlock("<library_images>");
        for (const DaeSurface& surface : surfaces) {
            if (!surface.HasImage()) continue;
            out_.OpenBlock(R"(<image id="Image_{0}" name="Image_{0}" depth="1">)", surface.name());
            // Made a URI first and escaped for XML after that, so that the escapes are not taken
            // for a part of the path.
            const std::string uri = PathAsUri(target_.textureReference(surface.layer.material.texture));
            out_.Line("<init_from>{}</init_from>", EscapeXml(uri));
            out_.CloseBlock("</image>");
        }
        out_.CloseBlock("</library_images>");
    }

    void WriteMaterials(std::span<const DaeSurface> surfaces) {
        out_.OpenBlock("<library_materials>");
        for (const DaeSurface& surface : surfaces) {
            out_.OpenBlock(R"(<material id="Material_{}">)", surface.name());
            // Must match the id that `WriteEffect` gives: "Wall" leads from Material_Wall to
            // #Effect_Wall.
            out_.Line(R"(<instance_effect url="#Effect_{}"/>)", surface.name());
            out_.CloseBlock("</material>");
        }
        out_.CloseBlock("</library_materials>");
    }

    void WriteEffects(std::span<const DaeSurface> surfaces) {
        out_.OpenBlock("<library_effects>");
        for (const DaeSurface& surface : surfaces) WriteEffect(surface);
        out_.CloseBlock("</library_effects>");
    }

private:
    void WriteEffect(const DaeSurface& surface) {
        out_.OpenBlock(R"(<effect id="Effect_{}">)", surface.name());
        out_.OpenBlock("<profile_COMMON>");
        // The format wants parameters before the technique that uses them, and "extra" after it.
        if (surface.HasImage()) WriteSampler(surface.name());
        out_.OpenBlock(R"(<technique sid="COMMON">)");
        WriteShader(surface);
        out_.CloseBlock("</technique>");
        // Either the option for all faces or the material itself asks for both sides. Other
        // targets get no such mark.
        if (forKmz_ && (options_.doubleSidedFaces || surface.layer.material.ShowsBothSides())) {
            out_.OpenBlock("<extra>");
            out_.Line(R"(<technique profile="GOOGLEEARTH"><double_sided>1</double_sided></technique>)");
            out_.CloseBlock("</extra>");
        }
        out_.CloseBlock("</profile_COMMON>");
        out_.CloseBlock("</effect>");
    }

    // Two parameters are needed, as a sampler cannot name an image directly: it names the surface,
    // and the surface names the image.
    void WriteSampler(const std::string& name) {
        out_.OpenBlock(R"(<newparam sid="{}-surface">)", name);
        out_.OpenBlock(R"(<surface type="2D">)");
        out_.Line("<init_from>Image_{}</init_from>", name);
        out_.Line("<format>B8G8R8A8</format>");
        out_.CloseBlock("</surface>");
        out_.CloseBlock("</newparam>");
        out_.OpenBlock(R"(<newparam sid="{}-sampler">)", name);
        out_.OpenBlock("<sampler2D>");
        out_.Line("<source>{}-surface</source>", name);
        out_.Line("<minfilter>LINEAR_MIPMAP_LINEAR</minfilter>");
        out_.Line("<magfilter>LINEAR</magfilter>");
        out_.CloseBlock("</sampler2D>");
        out_.CloseBlock("</newparam>");
    }

    // The children follow the order that the COLLADA schema sets for a shader, so new ones must go
    // in at their place.
    void WriteShader(const DaeSurface& surface) {
        const tag_MATERIAL& material = surface.layer.material;
        const std::string_view shader = forKmz_ ? "lambert" : "phong";
        out_.OpenBlock("<{}>", shader);
        out_.Line("<emission>{}</emission>", Color(material.secondColor));
        out_.Line("<ambient>{}</ambient>", Color(material.ambientColor));
        if (surface.HasImage()) {
            // The texture stands in for the diffuse colour, which is then not written. The
            // "texcoord" is only a symbol, to be bound to a set of coordinates where the material
            // is used.
            out_.Line(R"(<diffuse><texture texture="{0}-sampler" texcoord="{0}-TEX0"/></diffuse>)", surface.name());
        } else {
            out_.Line("<diffuse>{}</diffuse>", Color(material.diffuseColor));
        }
        // A Lambert shader has no specular colour or shininess.
        if (!forKmz_) WriteGloss(material);
        WriteTransparency(material.transparency);
        out_.CloseBlock("</{}>", shader);
    }

    void WriteGloss(const tag_MATERIAL& material) {
        out_.Line("<specular>{}</specular>", Color(material.specularColor));
        // A black highlight or no shininess leaves the exponent without effect, so only the colour
        // is written.
        if (material.specularColor == Rgb{} || material.shininess <= 0) return;
        // Up to 1, readers take it for a fraction.
        const float exponent = material.shininess * TRwdae::kFullShininess;
        // An exponent of 1 or less would be misread, so the plain fraction goes out instead. If
        // full shininess were 100, 0.5 would be written as 50, but 0.005 would give 0.5 and stay
        // 0.005.
        out_.Line("<shininess><float>{}</float></shininess>", number_(exponent > 1 ? exponent : material.shininess));
    }

    void WriteTransparency(float transparency) {
        constexpr double kLeastTransparency = 0.0001;
        const bool always = !forKmz_ && options_.collada.alwaysWriteTransparency;
        // The option that forces the element has no say for KMZ. Otherwise a value within 0.0001
        // of zero counts as opaque and is left out.
        if (!always && std::abs(transparency) <= kLeastTransparency) return;
        if (forKmz_) out_.Line(R"(<transparent opaque="RGB_ZERO">{}</transparent>)", Color({1, 1, 1}));
        // With RGB_ZERO and white, 0 is opaque, so the transparency goes out as it is. Without
        // that mode 1 is opaque, so it is turned round: 0.25 is written as 0.25 for KMZ and as
        // 0.75 elsewhere.
        out_.Line("<transparency><float>{}</float></transparency>", number_(forKmz_ ? transparency : 1 - transparency));
    }

    // Alpha is fixed at 1, since transparency has its own element.
    std::string Color(const Rgb& color) const {
        return fmt::format("<color>{} {} {} {}</color>", number_(color.r), number_(color.g), number_(color.b),
                           number_(1));
    }

    const Options& options_;
    OutputFile& out_;
    const DaeTarget& target_;
    const NumberFormat number_;
    // Reads `target_`, so it must stay declared after it.
    const bool forKmz_ = target_.container == DaeContainer::Kmz;
};

}  // namespace

// An empty list still gives the material and effect libraries, without entries, but no image
// library.
void WriteDaeAppearance(TTsrnBase& state, OutputFile& out, const DaeTarget& target,
                        std::span<const DaeSurface> surfaces) {
    AppearanceWriter writer(state, out, target);
    writer.WriteImages(surfaces);
    writer.WriteMaterials(surfaces);
    writer.WriteEffects(surfaces);
}

}  // namespace tsrn
