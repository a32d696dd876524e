// Geometry nodes as records in their local frame: Y up, faces anticlockwise.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/geometry_record.h"
#include "formats/vrml/read/vrml_appearance.h"
#include "processing/letter_cache.h"

namespace tsrn::vrml {

/// The values of a Coordinate node or its like, which every USE of it shares.
class SharedNumbers {
public:
    SharedNumbers() = default;
    explicit SharedNumbers(Numbers numbers) : numbers_(std::make_shared<const Numbers>(std::move(numbers))) {}

    std::span<const double> values() const { return numbers_ ? *numbers_ : std::span<const double>(); }

private:
    std::shared_ptr<const Numbers> numbers_;
};

struct tag_VRML_FONT_STYLE {
    enum class Family { Serif, Sans, Typewriter };
    enum class Justify { Begin, Middle, End };

    Family family = Family::Serif;
    Justify justify = Justify::Begin;
    bool bold = false;
    bool italic = false;
    bool horizontal = true;
    bool leftToRight = true;
    bool topToBottom = true;
    double size = 1;
    double spacing = 1;
};

tag_VRML_FONT_STYLE FontStyleOf(const NodeFields& fields);

/// How the normals of VRML 1.0 go to the corners of a face set.
enum class NormalBinding { ByIndex, InOrder, NotRead };

NormalBinding NormalBindingOf(const NodeFields& fields);

/// What other nodes contribute to a geometry node.
struct GeometryLists {
    SharedNumbers coordPoints;
    SharedNumbers colorValues;
    SharedNumbers normalVectors;
    SharedNumbers texCoordPoints;
    tag_VRML_FONT_STYLE fontStyle;
    NormalBinding normalBinding = NormalBinding::ByIndex;
    bool clockwise = false;
    bool oneSided = false;  ///< Whether the hints of VRML 1.0 say so of a face set.
};

struct GeometryNode {
    NodeKind kind;
    const NodeFields& fields;
    const GeometryLists& lists;
    const tag_VRML_APPEARANCE& appearance;

    bool IsTextured() const { return !appearance.textureName.empty(); }
};

struct Solid {
    std::vector<std::unique_ptr<tag_DXF_DATA>> records;  ///< One, or one for each line of a text.
    std::vector<int> faceColors;  ///< The codes among the faces' `part`, rising; empty unless faces have colours.
    float creaseAngle = 0;
    bool doubleSided = false;
    std::uint64_t cost = 0;  ///< What each use takes from the expansion budget.

    tag_DXF_DATA& AddRecord(RecordKind kind);
};

/// A face's colour as 0xRRGGBB.
int CodeOfColor(const Rgb& color);
Rgb ColorOfCode(int code);

/// Builds the solids of one read, and keeps what several of them can use.
class SolidBuilder {
public:
    explicit SolidBuilder(Reading& reading) : reading_(reading) {}

    /// Null when the node gives no geometry.
    std::shared_ptr<Solid> Build(const GeometryNode& node);

private:
    /// Which parts a cone or cylinder has.
    struct Parts {
        bool top = false;
        bool side = false;
        bool bottom = false;
        auto operator<=>(const Parts&) const = default;
    };

    void MakePrimitive(const GeometryNode& node, Solid& solid);
    Parts PartsOf(const GeometryNode& node) const;
    const Geometry& Prototype(NodeKind kind, Parts parts);
    Geometry BuildSpherePrototype();
    /// Of a cone or cylinder.
    Geometry BuildRoundPrototype(NodeKind kind, Parts parts);

    void BuildIndexedFaceSet(const GeometryNode& node, Solid& solid);
    void BuildIndexedLineSet(const GeometryNode& node, Solid& solid);
    void BuildPointSet(const GeometryNode& node, Solid& solid);
    /// Adds the points that the indices name as vertices, in rising order, and returns the indices of those vertices.
    LargeVector<int> TakeUsedPoints(std::span<const int> indices, std::span<const double> points, Geometry& geometry);

    void BuildElevationGrid(const GeometryNode& node, Solid& solid);
    void BuildExtrusion(const GeometryNode& node, Solid& solid);

    void BuildText(const GeometryNode& node, Solid& solid);
    const LetterTable& Letters(const tag_VRML_FONT_STYLE& style);

    Reading& reading_;
    std::map<std::pair<NodeKind, Parts>, Geometry> prototypes_;
    std::map<std::tuple<tag_VRML_FONT_STYLE::Family, bool, bool>, LetterTable> fonts_;
    LargeVector<int> indexMap_;  ///< Each point's vertex while `TakeUsedPoints` runs; otherwise it names none.
};

}  // namespace tsrn::vrml
