#include <algorithm>
#include <array>

#include "core/axes.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/stl/stl.h"
#include "io/byte_reader.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "io/read_progress.h"
#include "io/word_scanner.h"
#include "processing/position_table.h"

namespace tsrn {
namespace {

constexpr std::string_view kSolid = "solid";
constexpr std::size_t kVectorSize = 3 * sizeof(float);
constexpr std::size_t kAttributeSize = sizeof(std::uint16_t);
constexpr std::size_t kFacetSize = 4 * kVectorSize + kAttributeSize;

/// Corners in the file's axes and order.
using Facet = std::array<Vec3, 3>;

/// Many programs begin a binary header with "solid" too, so a text file must also show a facet.
bool IsText(std::string_view file) {
    constexpr std::size_t kProbeSize = 32768;
    const std::string_view start = TrimLeft(file).substr(0, kProbeSize);
    const auto facet = StartsWithNoCase(start, kSolid) ? FindPhrase(start, "facet normal") : std::nullopt;
    return facet && FindPhrase(*facet, "outer loop");
}

tag_DXF_DATA& NewSolidRecord(TTsrnBase& state, std::string_view name, NameOrigin origin) {
    tag_LAYER_DATA& layer = state.AddLayer(name, origin);
    layer.hasData = layer.output = true;
    return state.AddGeometryRecord(&layer);
}

/// Facets share no vertices in the file. Where the clean-up is going to join them, equal corners are stored only once
/// to begin with, which saves a third of the memory.
class SolidBuilder {
public:
    SolidBuilder(TTsrnBase& state, std::string_view name, NameOrigin origin, int expectedFacets = 0)
        : solid_(NewSolidRecord(state, name, origin)),
          sharesCorners_(state.options.cleanup.mergeVertices && !state.options.cleanup.skip),
          positions_(solid_.vertices, expectedFacets / 2) {}

    void AddFacet(const Facet& facet) {
        // A collapsed facet that shared its corners would be taken for a line.
        const bool share = sharesCorners_ && facet[0] != facet[1] && facet[1] != facet[2] && facet[2] != facet[0];
        std::array<int, 3> corners{};
        for (std::size_t corner = 0; corner < corners.size(); ++corner) {
            const Vec3 position = ToModelAxes(facet[corner], kStlAxes);
            const int next = solid_.vertexCount();
            corners[corner] = share ? positions_.FindOrFile(position, next) : next;
            if (corners[corner] == next) solid_.AddVertex(position);
        }
        solid_.AddTriangle(corners[2], corners[1], corners[0]);
    }

private:
    Geometry& solid_;
    bool sharesCorners_;
    PositionTable positions_;
};

std::string_view BinarySolidName(std::string_view header, std::string_view defaultName) {
    std::string_view name = TrimLeft(header).substr(0, kMaxLayerNameLength);
    if (name.size() < 2) return defaultName;
    while (name.size() > 1 && (name.back() == ' ' || name.back() == '_' || name.back() == '-')) name.remove_suffix(1);
    return name;
}

Facet ReadBinaryFacet(ByteReader& in) {
    Facet facet;
    in.Skip(kVectorSize);
    for (Vec3& corner : facet) corner = {in.F32(), in.F32(), in.F32()};
    in.Skip(kAttributeSize);
    return facet;
}

/// A file that was cut short keeps its whole facets.
void ReadBinary(TTsrnBase& state, ByteSpan bytes) {
    // Text or noise read as a count gives more than this, and no file that can be opened holds as many.
    constexpr std::uint32_t kMostFacets = 100'000'000;
    ByteReader in(bytes, ByteOrder::little);
    ReadProgress progress(state, bytes);
    for (;;) {
        const std::string_view header = in.PaddedText(kStlHeaderSize);
        const std::uint32_t count = in.U32();
        if (count == 0 || count > kMostFacets) return;

        const auto present = static_cast<int>(std::min<std::size_t>(count, in.remaining() / kFacetSize));
        SolidBuilder solid(state, BinarySolidName(header, state.options.defaultLayerName), NameOrigin::Given, present);
        for (std::uint32_t facet = 0; facet < count; ++facet) {
            if (in.remaining() < kFacetSize - kAttributeSize || !progress.Continue(in.position())) return;
            solid.AddFacet(ReadBinaryFacet(in));
        }
    }
}

/// The three numbers after "vertex"; nothing when one is missing.
std::optional<Vec3> ReadTextCorner(WordScanner& words) {
    const auto [x, y] = words.Doubles<2>();
    return words.atEnd() ? std::nullopt : std::optional(Vec3{x, y, words.Double()});
}

/// Reads up to the end of the solid. A facet without three whole corners is dropped, and further corners are ignored.
void ReadTextSolid(LineReader& lines, SolidBuilder& solid) {
    Facet facet;
    std::size_t corners = facet.size();
    while (const auto line = lines.ReadTextLine()) {
        WordScanner words(*line);
        const std::string_view keyword = words.Word();
        if (EqualsNoCase(keyword, "vertex") && corners < facet.size()) {
            const std::optional<Vec3> corner = ReadTextCorner(words);
            if (corner) facet[corners] = *corner;
            corners = corner ? corners + 1 : facet.size();
            if (corner && corners == facet.size()) solid.AddFacet(facet);
        } else if (EqualsNoCase(keyword, "facet")) {
            corners = 0;
        } else if (EqualsNoCase(keyword, "endloop") || EqualsNoCase(keyword, "endfacet")) {
            corners = facet.size();
        } else if (StartsWithPhrase(*line, " end solid")) {
            return;
        }
    }
}

SolidBuilder NewTextSolid(TTsrnBase& state, std::string_view solidLine, int solidsBefore) {
    constexpr int kNumberWidth = 3;
    const std::string& defaultName = state.options.defaultLayerName;
    const std::string_view given = TrimLeft(solidLine.substr(kSolid.size()));
    const std::string name =
        SanitizeName(given.empty() ? std::string_view(defaultName) : given.substr(0, kMaxLayerNameLength));
    const bool repeatsDefault = solidsBefore > 0 && EqualsNoCase(name, defaultName);
    if (repeatsDefault) return {state, NumberedLayerName(name, solidsBefore, kNumberWidth), NameOrigin::MadeUp};
    return {state, name, OriginOf(given)};
}

void ReadText(TTsrnBase& state, std::string_view text) {
    LineReader lines(text, state);
    int solids = 0;
    while (const auto line = lines.ReadFilledLine()) {
        if (!StartsWithNoCase(*line, kSolid)) continue;
        SolidBuilder solid = NewTextSolid(state, *line, solids++);
        ReadTextSolid(lines, solid);
    }
}

}  // namespace

void TRwstl::Read(const InputFile& file) {
    state().ShowStatusText("Reading StereoLithography File");
    if (const std::string_view text = WithoutByteOrderMark(file.text()); IsText(text)) {
        ReadText(state(), text);
    } else {
        ReadBinary(state(), file.bytes());
    }
    if (!state().Failed()) MakeLayerNamesUnique(model().layers);
}

}  // namespace tsrn
