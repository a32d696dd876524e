// The elements that say how things look: images, materials and effects.
#include "core/numbers.h"
#include "formats/collada/dae_parser.h"

namespace tsrn {
namespace {

using Shader = tag_DAE_SHADER_ELEMENT;

// The kinds rise from most to least preferred, and both the choice of a shader and the test for
// its slots compare them by that order.
constexpr std::pair<std::string_view, Shader::Kind> kShaderNames[] = {{"phong", Shader::Kind::Phong},
                                                                      {"blinn", Shader::Kind::Blinn},
                                                                      {"lambert", Shader::Kind::Lambert},
                                                                      {"constant", Shader::Kind::Constant}};

// Ties the name of an element to the field that it fills, so that one loop over a table can read
// them all.
template <class Value>
struct ShaderSlot {
    std::string_view name;
    std::optional<Value> Shader::* value;
    Shader::Kind simplestShader;  ///< The kinds after this one lack the slot.

    // Kinds compare by their place in the enum. A "specular" slot ends at Blinn, so it is read for
    // Phong and Blinn but passed over in a Lambert or Constant shader.
    bool Matches(const XmlTag& tag, const Shader& shader) const {
        return tag.Is(name) && shader.kind <= simplestShader;
    }
};

constexpr ShaderSlot<Rgba> kColorSlots[] = {
    {"ambient", &Shader::ambient, Shader::Kind::Lambert},
    {"diffuse", &Shader::diffuse, Shader::Kind::Lambert},
    {"emission", &Shader::emission, Shader::Kind::Constant},
    {"reflective", &Shader::reflective, Shader::Kind::Constant},
    {"specular", &Shader::specular, Shader::Kind::Blinn},
    {"transparent", &Shader::transparent, Shader::Kind::Constant},
};

constexpr ShaderSlot<float> kFloatSlots[] = {
    {"index_of_refraction", &Shader::indexOfRefraction, Shader::Kind::Constant},
    {"reflectivity", &Shader::reflectivity, Shader::Kind::Constant},
    {"shininess", &Shader::shininess, Shader::Kind::Blinn},
    {"transparency", &Shader::transparency, Shader::Kind::Constant},
};

/// Components that are not given stay as in `color`.
std::optional<Rgba> ReadColor(XmlScanner& xml, const XmlTag& element, Rgba color) {
    // Words fill the components in turn, and those after the fourth are ignored. With white as the
    // start, "0.5 0.2" gives 0.5 0.2 1 1.
    const std::array components{&color.r, &color.g, &color.b, &color.a};
    std::size_t count = 0;
    xml.ForEachWord(element, [&](std::string_view word) {
        if (count < components.size()) *components[count++] = TextToFloat(word);
    });
    // An element without words counts as not given, so the field stays unset and a later colour
    // can still fill it.
    return count > 0 ? std::optional(color) : std::nullopt;
}

void ReadColorOrTexture(XmlScanner& xml, const XmlTag& element, const ShaderSlot<Rgba>& slot, Shader& shader) {
    constexpr Rgba kWhite{1, 1, 1, 1};
    constexpr Rgba kBlack{0, 0, 0, 1};
    // Only the diffuse slot takes a texture; in the others it is ignored and just a colour counts.
    const bool isDiffuse = slot.value == &Shader::diffuse;
    std::optional<Rgba>& color = shader.*slot.value;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // The first colour read stays. Components it lacks come from white for diffuse and from
        // black for the rest, with an alpha of 1 in both cases.
        if (tag.Is("color") && !color) color = ReadColor(xml, tag, isDiffuse ? kWhite : kBlack);
        if (tag.Is("texture") && isDiffuse && shader.diffuseTexture.empty()) {
            // Both names come from the same tag, so the texture and its coordinates belong
            // together.
            shader.diffuseTexture = DaeId(tag, "texture");
            shader.diffuseTexcoord = DaeId(tag, "texcoord");
        }
    });
}

void ReadFloatOrParam(XmlScanner& xml, const XmlTag& element, std::optional<float>& value) {
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (!tag.Is("float")) return;
        // `value_or` keeps the first number: "0.3 0.7" gives 0.3, and a second element of the same
        // name changes nothing. Where there is no "float" child, such as with a reference to a
        // parameter, the value stays unset.
        xml.ForEachWord(tag, [&](std::string_view word) { value = value.value_or(TextToFloat(word)); });
    });
}

Shader ReadShaderElement(XmlScanner& xml, const XmlTag& element, Shader::Kind kind) {
    Shader shader{.kind = kind};
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // The attribute stands on the element itself, while the slots look only at what is inside
        // it. The comparison ignores letter case, and any other mode leaves the alpha to count.
        if (tag.Is("transparent")) shader.rgbZero = EqualsNoCase(tag.Attribute("opaque"), "RGB_ZERO");
        // No name occurs twice in the two tables, so a tag is read by one slot at most.
        for (const auto& slot : kColorSlots) {
            if (slot.Matches(tag, shader)) ReadColorOrTexture(xml, tag, slot, shader);
        }
        for (const auto& slot : kFloatSlots) {
            if (slot.Matches(tag, shader)) ReadFloatOrParam(xml, tag, shader.*slot.value);
        }
    });
    return shader;
}

/// The first word that a child of that name holds.
std::string ReadWordOfChild(XmlScanner& xml, const XmlTag& element, std::string_view child) {
    std::string word;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // A child without a word is passed over and the next of that name tried. The result is
        // empty if none has one.
        if (tag.Is(child) && word.empty()) word = ReadDaeWord(xml, tag);
    });
    return word;
}

// Files one step of the way from a texture to its image. A texture "a-sampler" finds "a-surface"
// among the samplers, and that finds the image's id among the surfaces. A parameter without a sid
// is not stored, as nothing could refer to it.
void ReadNewparam(XmlScanner& xml, const XmlTag& element, DaeTextureParams& params) {
    const std::string sid = DaeId(element, "sid");
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("sampler2D")) params.samplerSurfaces.Add(sid, ReadWordOfChild(xml, tag, "source"));
        if (tag.Is("surface") && EqualsNoCase(tag.Attribute("type"), "2D")) {
            params.surfaceImages.Add(sid, ReadWordOfChild(xml, tag, "init_from"));
        }
    });
}

/// An image or a parameter may stand at any level of an effect.
void ReadTexturePart(XmlScanner& xml, const XmlTag& tag, DaeTextureParams& params, DaeDocument& document) {
    if (tag.Is("image")) ReadImage(xml, tag, document);
    if (tag.Is("newparam")) ReadNewparam(xml, tag, params);
}

// Picks the most preferred shader, wherever it stands: a Lambert followed by a Phong gives the
// Phong. Of two of the same kind the first stays, because the comparison is strict. Parameters
// found on the way go to the caller's `params`, beside those of the profile.
std::optional<Shader> ReadTechnique(XmlScanner& xml, const XmlTag& element, DaeTextureParams& params,
                                    DaeDocument& document) {
    std::optional<Shader> best;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        ReadTexturePart(xml, tag, params, document);
        for (const auto& [name, kind] : kShaderNames) {
            if (tag.Is(name) && (!best || kind < best->kind)) best = ReadShaderElement(xml, tag, kind);
        }
    });
    return best;
}

void ReadProfileExtra(XmlScanner& xml, const XmlTag& element, tag_DAE_PROFILE_COMMON& profile) {
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (!tag.Is("technique") || !EqualsNoCase(tag.Attribute("profile"), "GOOGLEEARTH")) return;
        // One positive value is enough, and a later 0 does not take it back.
        if (TextToInt(ReadWordOfChild(xml, tag, "double_sided")) > 0) profile.doubleSided = true;
    });
}

tag_DAE_PROFILE_COMMON ReadProfileCommon(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    tag_DAE_PROFILE_COMMON profile;
    bool hasTechnique = false;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        ReadTexturePart(xml, tag, profile.params, document);
        // The first technique counts even when it holds no known shader, which is why a flag of
        // its own marks it and not `profile.shader`. The flag changes only at a technique, since
        // the left side is tested first.
        if (tag.Is("technique") && !std::exchange(hasTechnique, true)) {
            profile.shader = ReadTechnique(xml, tag, profile.params, document);
        }
        if (tag.Is("extra")) ReadProfileExtra(xml, tag, profile);
    });
    return profile;
}

}  // namespace

void ReadImage(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    constexpr std::size_t kMaxImagePathLength = 9999;
    // An image without content is not filed, so its id stays free for a later one that has a path.
    if (element.isEmpty) return;
    std::string path;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // Trimmed before it is cut, so blanks around the path do not use up the limit. A path of
        // blanks alone counts as empty, and the next one is tried.
        if (tag.Is("init_from") && path.empty()) path = Trim(xml.ReadText(tag)).substr(0, kMaxImagePathLength);
    });
    document.imagePaths.Add(DaeId(element), std::move(path));
}

void ReadMaterial(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    std::string effect;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("instance_effect") && effect.empty()) effect = DaeId(tag, "url");
    });
    // Filed even when no effect was named; the material then holds its id with an empty effect.
    document.materialEffects.Add(DaeId(element), std::move(effect));
}

void ReadEffect(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    tag_DAE_EFFECT effect{.name = DaeId(element, "name")};
    if (effect.name.empty()) effect.name = DaeId(element);
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // Only the first common profile is read. A second one fails this test and falls to the
        // next branch, as its name starts with "profile_" as well.
        if (tag.Is("profile_COMMON") && !effect.profile) {
            effect.profile = ReadProfileCommon(xml, tag, document);
        } else if (StartsWithNoCase(tag.name, "profile_")) {
            // Passed over as a whole, so that the images and parameters of other profiles stay out
            // of the effect.
            xml.Skip(tag);
        } else {
            // What stands outside a profile goes to the effect's own parameters, apart from those
            // that the profile keeps.
            ReadTexturePart(xml, tag, effect.params, document);
        }
    });
    document.effects.Add(DaeId(element), std::move(effect));
}

}  // namespace tsrn
