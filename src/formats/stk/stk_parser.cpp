/*
 * Parses the text of a model into components, one statement at a time. The parser keeps the
 * current line, its keyword and a scanner for its remaining words, and ReadNextLine replaces all
 * three. The block methods share this state and each reads on to its own end keyword, so whoever
 * calls them continues after the block. Transforms gather along a component and are copied into a
 * primitive or refer when it begins. Mesh lines are kept as views and become geometry only once
 * their block has ended.
 */
#include "formats/stk/stk_parser.h"

#include <algorithm>

#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/stk/stk_engine.h"
#include "formats/stk/stk_mesh.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

// Blocks of all these kinds are read through by ReadPrimitive, so that their lines are not taken
// for refers or transforms of the component.
constexpr std::string_view kPrimitiveKinds[] = {"Cylinder",    "Extrusion", "Helix", "Polygon",
                                                "PolygonMesh", "Revolve",   "Skin",  "Sphere"};

bool IsPrimitiveKind(std::string_view word) {
    return std::ranges::any_of(kPrimitiveKinds, [&](std::string_view kind) { return EqualsNoCase(word, kind); });
}

/// The end of any kind of primitive closes a block of any other.
bool EndsPrimitive(std::string_view word) {
    // "EndPolygonMesh" leaves "PolygonMesh", which is a kind; "EndComponent" leaves "Component",
    // which is not, and so does not end a primitive.
    constexpr std::string_view kEnd = "End";
    return StartsWithNoCase(word, kEnd) && IsPrimitiveKind(word.substr(kEnd.size()));
}

/// "%255128000" is orange. Colours given in any other way are not read.
std::optional<Rgb> ParsePercentColor(std::string_view word) {
    constexpr std::size_t kDigits = 3;
    // Exactly ten characters: the sign and three digits per channel, which start at 1, 4 and 7. In
    // the example they are 255, 128 and 000.
    if (word.size() != 1 + 3 * kDigits || word[0] != '%') return std::nullopt;
    const auto channel = [&](std::size_t i) { return ByteToUnit(TextToInt(word.substr(1 + i * kDigits, kDigits))); };
    return Rgb{channel(0), channel(1), channel(2)};
}

class StkParser {
public:
    StkParser(TTsrnBase& state, std::string_view text) : state_(state), lines_(text, state) {}

    // Lines outside a component are ignored, and so is a "Component" with nothing after it.
    std::vector<tag_MDL_COMPONENT> ReadComponents() {
        std::vector<tag_MDL_COMPONENT> components;
        while (ReadNextLine()) {
            if (Is("Component") && !values_.atEnd()) components.push_back(ReadComponent());
        }
        return components;
    }

private:
    /// Passes over comments. False at the end of the file, and once the read has failed.
    bool ReadNextLine() {
        // An empty line_ stands for the end, so every loop built on this method stops on a failed
        // read just as it does at the end of the text.
        line_ = state_.Failed() ? "" : lines_.ReadStatement("#").value_or("");
        values_ = WordScanner(line_);
        keyword_ = values_.Word();
        return !line_.empty();
    }

    bool Is(std::string_view keyword) const { return EqualsNoCase(keyword_, keyword); }
    bool NextLineBefore(std::string_view endKeyword) { return ReadNextLine() && !Is(endKeyword); }
    // The current keyword is tested before reading on, because ReadDataLines may already have
    // stopped at the end line. Without that first test, the loop in ReadPrimitive would run past
    // it and swallow the next block.
    bool NextLineOfPrimitive() { return !EndsPrimitive(keyword_) && ReadNextLine() && !EndsPrimitive(keyword_); }

    /// A name that may hold blanks: the rest of the line, without a comment.
    std::string_view RestAsName() const { return Trim(values_.rest().substr(0, values_.rest().find('#'))); }

    tag_MDL_COMPONENT ReadComponent() {
        tag_MDL_COMPONENT component{.name = std::string(RestAsName().substr(0, kMaxComparedNameLength))};
        // Taken before the fallback below, so that it judges the name in the file and not the
        // made-up one.
        component.nameOrigin = OriginOf(component.name);
        if (component.name.empty())
            component.name = fmt::format("{}_{}", state_.options.defaultLayerName, unnamedCount_++);
        // The transform so far. A primitive or refer gets its value at that moment: with
        // Translate, PolygonMesh, Rotate, Refer in this order, the mesh is only translated while
        // the refer has both.
        Matrix4 transform;
        while (NextLineBefore("EndComponent")) {
            if (IsPrimitiveKind(keyword_)) {
                ReadPrimitive(component, transform);
            } else if (Is("Refer")) {
                component.refers.push_back(ReadRefer(transform));
            } else if (Is("Root")) {
                component.isRoot = true;
            } else {
                // Lines with any other keyword end up here too and change nothing.
                ReadTransform(transform);
            }
        }
        return component;
    }

    tag_MDL_REFER ReadRefer(const Matrix4& transform) {
        // Starts from the component's transform; the refer's own lines are multiplied onto this
        // copy and leave the component's as it was.
        tag_MDL_REFER refer{{}, transform};
        while (NextLineBefore("EndRefer")) {
            if (Is("Component") && !values_.atEnd()) refer.componentName = RestAsName();
            ReadTransform(refer.matrix);
        }
        return refer;
    }

    /// The angles of "Rotate" turn the axes, and so the geometry the other way round.
    void ReadTransform(Matrix4& matrix) {
        if (!Is("Rotate") && !Is("Translate")) return;
        const auto [x, y] = values_.Doubles<2>();
        // Fewer than three numbers leave the matrix alone: "Translate 1 2" has nothing left for z.
        if (values_.atEnd()) return;
        const double z = values_.Double();
        matrix = Is("Rotate") ? matrix * Mat4RotateX(-x) * Mat4RotateY(-y) * Mat4RotateZ(-z)
                              : matrix * Mat4Translate({x, y, z});
    }

    void ReadPrimitive(tag_MDL_COMPONENT& component, const Matrix4& transform) {
        // Must be settled before the loop, which replaces the keyword.
        const bool isMesh = Is("PolygonMesh");
        tag_MDL_PRIMITIVE primitive;
        // Counted for every kind, and also when the mesh is rejected below, so a place always
        // matches the position in the file.
        primitive.place = component.primitiveCount++;
        primitive.matrix = transform;
        StkMeshLines meshLines;
        std::optional<float> shininess;
        std::optional<float> specularity;
        while (NextLineOfPrimitive()) {
            if (Is("Shininess")) shininess = values_.Float() / TRwstk::kFullShininess;
            if (Is("Specularity")) specularity = values_.Float();
            if (Is("SmoothShading")) primitive.smoothShading = EqualsNoCase(values_.Word(), "Yes");
            // Last in the loop, because both calls may read further lines and leave another
            // keyword behind. The tests above need the line that began this round.
            if (!ReadMeshLines(meshLines)) ReadAttribute(primitive.material);
        }
        if (!isMesh || state_.Failed()) return;
        std::optional<Geometry> mesh = BuildStkMesh(state_, meshLines, std::to_string(meshCount_++));
        if (!mesh) return;
        // Applied after the whole block, so Specularity wins whichever comes first. "Shininess 64"
        // alone gives 64 / 128 = 0.5; with "Specularity 0.2" the result is 0.2.
        if (specularity || shininess)
            SetMaterialSpecularFraction(primitive.material, specularity ? *specularity : *shininess);
        primitive.mesh = std::move(*mesh);
        component.meshes.push_back(std::move(primitive));
    }

    void ReadAttribute(tag_MATERIAL& material) {
        // Only peeked at, so that the word is still there for BackfaceCullable and Translucency.
        const std::optional<Rgb> color = ParsePercentColor(values_.PeekWord());
        if (Is("FaceColor") && color) SetMaterialColor(material, *color);
        if (Is("FaceEmissionColor") && color) SetMaterialSecondColor(material, *color);
        if (Is("BackfaceCullable")) material.doubleSided = !EqualsNoCase(values_.Word(), "Yes");
        if (Is("Translucency")) SetMaterialTransparency(material, values_.Float());
        if (!Is("Texture")) return;
        while (NextLineBefore("EndTexture")) {
            if (Is("RGB")) SetMaterialTextureFile(material, RestAsName());
            if (Is("Alpha")) SetMaterialMaskFile(material, RestAsName());
        }
    }

    /// False for a line that says nothing of the shape.
    bool ReadMeshLines(StkMeshLines& mesh) {
        if (Is("NumVerts")) {
            mesh.vertexCount = values_.Int();
        } else if (Is("NumPolys")) {
            mesh.polygonCount = values_.Int();
        } else if (Is("Data")) {
            mesh.data = ReadDataLines(mesh.vertexCount);
        } else if (Is("DataTx")) {
            mesh.dataTx = ReadDataLines(mesh.vertexCount);
        } else if (Is("Polys")) {
            mesh.polys = ReadDataLines(mesh.polygonCount);
        } else {
            return false;
        }
        return true;
    }

    // The count has to come before its list: while it is 0, no line is taken. It is tested before
    // reading, so the line after a full list stays unread. A primitive's end line cuts the list
    // short, and BuildStkMesh then sees that lines are lacking.
    StkMeshLines::Lines ReadDataLines(int count) {
        StkMeshLines::Lines lines;
        while (std::ssize(lines) < count && NextLineOfPrimitive()) lines.push_back(line_);
        return lines;
    }

    TTsrnBase& state_;
    LineReader lines_;
    std::string_view line_;
    std::string_view keyword_;
    // Built from line_, which therefore has to be declared before it.
    WordScanner values_{line_};
    int unnamedCount_ = 0;
    int meshCount_ = 0;
};

}  // namespace

std::vector<tag_MDL_COMPONENT> ParseStkComponents(TTsrnBase& state, std::string_view text) {
    return StkParser(state, text).ReadComponents();
}

}  // namespace tsrn
