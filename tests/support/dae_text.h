// Pieces of hand-made COLLADA documents.
#pragma once

#include <fmt/format.h>

#include <string>

namespace tsrn::test {

// The body follows the asset element directly, so it has to be made of whole library and scene
// elements. Another `asset` replaces the up axis too.
inline std::string Document(const std::string& body, const std::string& asset = "<up_axis>Z_UP</up_axis>") {
    return fmt::format(R"(<?xml version="1.0"?><COLLADA version="1.4.1"><asset>{}</asset>{}</COLLADA>)", asset, body);
}

// Nothing is escaped, and attributes come with their own quotes: `id="g"`. Without attributes a
// space is left in the tag, which XML allows.
inline std::string Element(const std::string& name, const std::string& content, const std::string& attributes = "") {
    return fmt::format("<{0} {1}>{2}</{0}>", name, attributes, content);
}

// `count` is the number of groups, not of numbers: 5 points with a stride of 3 need 15 values.
inline std::string Source(const std::string& id, int count, int stride, const std::string& values) {
    return fmt::format(R"(<source id="{}"><float_array>{}</float_array><technique_common>)"
                       R"(<accessor count="{}" stride="{}"/></technique_common></source>)",
                       id, values, count, stride);
}

// The offset is an input's place among the indices of one corner. Vertices and UVs share the first
// index, while normals take the second: with vertex and normal inputs, "0 0 1 0 2 0" is one
// triangle whose corners all use normal 0.
inline const std::string kVertexInput = R"(<input semantic="VERTEX" source="#v" offset="0"/>)";
inline const std::string kNormalInput = R"(<input semantic="NORMAL" source="#n" offset="1"/>)";
inline const std::string kUvInput = R"(<input semantic="TEXCOORD" source="#uv" offset="0"/>)";

// With the default input each triangle takes three indices. `count` is written as given and not
// derived from them.
inline std::string Triangles(int count, const std::string& indices, const std::string& material = "",
                             const std::string& inputs = kVertexInput) {
    return Element("triangles", inputs + Element("p", indices),
                   fmt::format(R"(count="{}" material="{}")", count, material));
}

/// Points 0 to 3 run anticlockwise round a rectangle of 1 x 2 on z = 0; point 4 is (1, 2, 3).
inline std::string Geometries(const std::string& groups, const std::string& attributes = R"(id="g")") {
    // The UVs are (x, y / 4) of points 0 to 3, and point 4 has none. The normal (1, 0, 1) is not
    // of unit length. Spaces, a tab and a newline part the numbers.
    const std::string mesh = Source("p", 5, 3, "0 0 0  1 0 0\n1 2 0\t0 2 0  1 2 3") + Source("n", 1, 3, "1 0 1") +
                             Source("uv", 4, 2, "0 0 1 0 1 .5 0 .5") +
                             R"(<vertices id="v"><input semantic="POSITION" source="#p"/></vertices>)" + groups;
    return Element("library_geometries", Element("geometry", Element("mesh", mesh), attributes));
}

inline std::string Scene(const std::string& nodes) {
    return Element("library_visual_scenes", Element("visual_scene", nodes, R"(id="s")")) +
           R"(<scene><instance_visual_scene url="#s"/></scene>)";
}

/// A material and an effect of one name.
inline std::string Material(const std::string& name, const std::string& shaders, const std::string& beside = "") {
    // `beside` lands in the profile next to the technique, where the parameters that a texture
    // refers to belong.
    return fmt::format(R"(<library_materials><material id="{0}"><instance_effect url="#{0}-fx"/></material>)"
                       R"(</library_materials><library_effects><effect id="{0}-fx" name="{0}"><profile_COMMON>)"
                       R"(<technique>{1}</technique>{2}</profile_COMMON></effect></library_effects>)",
                       name, shaders, beside);
}

// The path is reached in steps: the texture names sampler `sa`, that names surface `su`, and that
// names image `i`. The image's id is fixed, so two of these in one document would clash.
inline std::string TexturedMaterial(const std::string& name, const std::string& path) {
    return Element("library_images", Element("image", Element("init_from", path), R"(id="i")")) +
           Material(name, R"(<lambert><diffuse><texture texture="sa"/></diffuse></lambert>)",
                    R"(<newparam sid="su"><surface type="2D"><init_from>i</init_from></surface></newparam>)"
                    R"(<newparam sid="sa"><sampler2D><source>su</source></sampler2D></newparam>)");
}

}  // namespace tsrn::test
