// A card is one line: its name and its fields, either in columns of eight characters or between commas. A tab
// goes on to the next column.
#include "formats/nastran/nastran_reader.h"

#include "core/numbers.h"
#include "core/state.h"
#include "core/text.h"
#include "io/line_reader.h"
#include "io/mesh/numbered_vertices.h"
#include "io/phrases.h"
#include "processing/face_orientation.h"
#include "processing/quad_counts.h"

namespace tsrn {
namespace {

constexpr std::size_t kFieldWidth = 8;
constexpr std::size_t kIdField = 1;
constexpr std::size_t kFirstDataField = 3;  ///< After the name, the id, and a coordinate system or property.
constexpr std::size_t kAxisCount = 3;

using Fields = std::array<std::string_view, kFirstDataField + 6>;

/// Each field ends at the `separator`, or after `width` characters.
Fields SplitFields(std::string_view line, char separator, std::size_t width = std::string_view::npos) {
    Fields fields;
    for (std::string_view& field : fields) {
        const std::string_view room = line.substr(0, width);
        field = room.substr(0, room.find(separator));
        line.remove_prefix(std::min(field.size() + 1, room.size()));
    }
    return fields;
}

/// A tab after a full column skips the next one, but some programs mean it only to end the field. That shows in
/// fields that are not `sound`.
template <class IsSound>
Fields SplitCard(std::string_view line, IsSound sound) {
    line = line.substr(0, line.find('$'));
    if (line.find(',') != line.npos) return SplitFields(line, ',');
    const Fields columns = SplitFields(line, '\t', kFieldWidth);
    const bool tabFollowsName = line.find('\t') < kFieldWidth;
    return tabFollowsName && !sound(columns) ? SplitFields(line, '\t') : columns;
}

/// Only integers follow a grid's coordinates.
bool IsSoundGrid(const Fields& fields) {
    const auto isReal = [](std::string_view field) { return field.find('.') != field.npos; };
    return std::ranges::none_of(std::span(fields).subspan(kFirstDataField + kAxisCount), isReal);
}

/// An asterisk after the name marks the large-field form, which is not read.
bool IsCard(std::string_view line, std::string_view name) {
    // Blanks may stand before the name, as long as it is still the first field.
    const std::size_t indent = line.size() - TrimLeft(line).size();
    const bool leavesColumn = indent + name.size() > kFieldWidth || line.starts_with('\t');
    if (leavesColumn && line.find(',') == line.npos) return false;
    line.remove_prefix(indent);
    return StartsWithNoCase(line, name) && !TrimLeft(line.substr(name.size())).starts_with('*');
}

/// The letter of an exponent may be left out or be a D: 1.5-3 and 1.5D-3 are 0.0015.
double ParseReal(std::string_view field) {
    field = Trim(field);
    const std::size_t end = field.find_first_of("+-DdEe", 1);
    if (end == field.npos || ToLower(field[end]) == 'e') return TextToDouble(field);
    return TextToDouble(fmt::format("{}e{}", field.substr(0, end), field.substr(end + IsLetter(field[end]))));
}

struct Element {
    std::array<int, 4> grids{};
    int cornerCount;
};

Element ParseElement(std::string_view line, int cornerCount) {
    const Fields fields = SplitCard(line, [&](const Fields& columns) {
        const auto isBlank = [](std::string_view field) { return Trim(field).empty(); };
        return std::ranges::none_of(std::span(columns).subspan(kFirstDataField, cornerCount), isBlank);
    });
    Element element{.cornerCount = cornerCount};
    for (int k = 0; k < cornerCount; ++k) element.grids[k] = TextToInt(fields[kFirstDataField + k]);
    return element;
}

/// Elements may come before the grids that they name.
struct BulkData {
    NumberedVertices grids;
    LargeVector<Element> elements;

    void ReadCard(std::string_view line) {
        if (IsCard(line, "GRID")) {
            const Fields fields = SplitCard(line, IsSoundGrid);
            const auto coordinate = [&](int axis) { return ParseReal(fields[kFirstDataField + axis]); };
            grids.Add(TextToInt(fields[kIdField]), {coordinate(0), coordinate(1), coordinate(2)});
        } else if (IsCard(line, "CTRIA3")) {
            elements.push_back(ParseElement(line, 3));
        } else if (IsCard(line, "CQUAD4")) {
            elements.push_back(ParseElement(line, 4));
        }
    }

    Geometry BuildMesh() {
        Geometry mesh;
        grids.AddTo(mesh);
        for (auto [corners, cornerCount] : elements) {
            if (!grids.ToIndices(std::span(corners).first(cornerCount))) continue;
            const auto [a, b, c, d] = corners;
            if (cornerCount == 4) {
                AddQuad(mesh, a, b, c, d);
            } else {
                mesh.AddTriangle(a, b, c);
            }
        }
        // An element's grids run anticlockwise seen from its front.
        FlipRecordFaces(mesh);
        return mesh;
    }
};

}  // namespace

void TRwbdf::Read(const InputFile& file) {
    state().ShowStatusText("Reading NASTRAN File");

    BulkData data;
    bool inBulk = true;
    LineReader lines(WithoutByteOrderMark(file.text()), state());
    while (const auto line = lines.ReadTextLine()) {
        if (StartsWithPhrase(*line, " BEGIN BULK")) inBulk = true;
        if (StartsWithPhrase(*line, " ENDDATA")) inBulk = false;
        if (inBulk) data.ReadCard(*line);
    }

    if (Geometry mesh = data.BuildMesh(); mesh.IsMesh() && !state().Failed()) {
        tag_LAYER_DATA& layer = state().AddLayer(state().options.defaultLayerName, LayerReuse::AlwaysNew);
        layer.hasData = layer.output = true;
        state().AddGeometryRecord(&layer).geometry() = std::move(mesh);
    }
    state().ClearStatusText();
}

}  // namespace tsrn
