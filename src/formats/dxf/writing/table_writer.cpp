/*
 * Fills the HEADER and TABLES sections. Header variables are taken in the order of the program's
 * own list, and each one that was read and that the release knows is written by its kind. The
 * three tables share WriteTable, which counts the entries in use, announces that number and then
 * writes them. Writing the line types can add one to the model, so WriteTables needs a state that
 * it may change.
 */
#include "formats/dxf/writing/table_writer.h"

#include "core/state.h"
#include "formats/dxf/header_variables.h"
#include "formats/dxf/table_lookup.h"

namespace tsrn::dxf {
namespace {

// Variables that are not tied to a release are known everywhere, except that R11 has no $FLATLAND.
bool IsKnownIn(DxfOptions::Release release, const HeaderVariable& variable) {
    if (variable.releases == HeaderVariable::Releases::Flatland) return release == DxfOptions::Release::R10Flatland;
    if (variable.releases == HeaderVariable::Releases::Newer) return release == DxfOptions::Release::R11;
    return variable.name != "$FLATLAND" || release != DxfOptions::Release::R11;
}

// The value is a copy, so the replacements below leave the model's header alone. A variable's kind
// doubles as its group code.
void WriteHeaderValue(GroupWriter& groups, const HeaderVariable& variable, DxfHeaderValue value,
                      DxfOptions::Release release) {
    constexpr int kDateDecimals = 10;
    const std::string_view name = variable.name;
    // Entities are written without handles.
    if (name == "$HANDSEED" || name == "$HANDLING") value = {.text = "0", .point = {}};
    // Follows the release being written and not the drawing that was read: 1 for R10Flatland,
    // otherwise 0.
    if (name == "$FLATLAND") value.integer = release == DxfOptions::Release::R10Flatland;

    if (variable.IsPoint()) {
        // Before R11 the drawing's extents have only x and y.
        const bool isFlatExtent = (name == "$EXTMIN" || name == "$EXTMAX") && release != DxfOptions::Release::R11;
        groups.Point(value.point, 0, variable.kind == HeaderVariable::kPoint2d || isFlatExtent ? 2 : 3);
    } else if (variable.IsText()) {
        groups.WriteGroupString(variable.kind, value.text);
    } else if (variable.IsInteger()) {
        groups.WriteGroupInt(variable.kind, value.integer);
    } else if (name.starts_with("$TD")) {
        // These times are counted in days, so the usual decimals would be too coarse: with two, a
        // step would be 0.01 day, or more than 14 minutes.
        groups.WriteGroupReal(variable.kind, value.real, kDateDecimals);
    } else {
        groups.WriteGroupReal(variable.kind, value.real);
    }
}

/// `writeEntry` gets each entry that is `wanted`, up to `most` of them, after its start has been written.
template <class Entries, class Wanted, class WriteEntry>
void WriteTable(GroupWriter& groups, std::string_view name, const Entries& entries, Wanted wanted,
                WriteEntry writeEntry, int most = std::numeric_limits<int>::max()) {
    // The number serves first as the count announced in the table's head and then as the entries
    // still to be written, so the two agree.
    int count = std::min(static_cast<int>(std::ranges::count_if(entries, wanted)), most);
    if (count == 0) return;
    groups.Start("TABLE");
    groups.WriteGroupString(group::kName, name);
    groups.WriteGroupInt(group::kFlags, count);
    for (const auto& entry : entries) {
        // The test for `wanted` comes first, so that an unwanted entry doesn't use up the count.
        // With three wanted entries and `most` at 1, the count is 1 at the first, which is
        // written, and 0 or less at the others, which are skipped.
        if (!std::invoke(wanted, entry) || count-- <= 0) continue;
        groups.Start(name);
        writeEntry(entry);
    }
    groups.Start("ENDTAB");
}

void WriteLtypeTable(GroupWriter& groups, std::list<tag_DXF_LTYPE>& lineTypes) {
    constexpr int kReferenced = 64;
    // WriteLayerTable names this line type for layers that have none, so it has to be defined. It
    // is added as used, or WriteTable would pass over it. Adding to a std::list leaves pointers to
    // the other line types valid.
    if (!FindByName(lineTypes, kContinuousLine))
        lineTypes.push_back({std::string(kContinuousLine), "Solid line", 0, {}, kReferenced, 'A', true});
    WriteTable(groups, "LTYPE", lineTypes, &tag_DXF_LTYPE::used, [&](const tag_DXF_LTYPE& lineType) {
        groups.WriteGroupString(group::kName, lineType.name);
        groups.WriteGroupInt(group::kFlags, lineType.flags);
        groups.WriteGroupString(group::kSecondText, lineType.description);
        groups.WriteGroupInt(group::kAlignment, lineType.alignment);
        // The number of dashes goes before the lengths, so a reader knows how many to expect.
        groups.WriteGroupInt(group::kDashCount, static_cast<int>(lineType.dashLengths.size()));
        groups.WriteGroupReal(group::kPatternLength, lineType.patternLength);
        for (const double length : lineType.dashLengths) groups.WriteGroupReal(group::kDashLength, length);
    });
}

void WriteLayerTable(GroupWriter& groups, const LayerList& layers, bool oneLayer) {
    const auto writeLayer = [&](const tag_LAYER_DATA& layer) {
        // WriteGroupName shortens the name just as it does for an entity's layer, so a long name
        // is still the same in both places.
        groups.WriteGroupName(group::kName, layer.exportName);
        groups.WriteGroupInt(group::kFlags, layer.dxfFlags);
        groups.WriteGroupInt(group::kColor, layer.material.pen);
        groups.WriteGroupString(group::kLineType,
                                layer.lineType ? std::string_view(layer.lineType->name) : kContinuousLine);
    };
    // With `oneLayer` the table ends after the first layer that is output.
    WriteTable(groups, "LAYER", layers.Outputs(), &tag_LAYER_DATA::output, writeLayer, oneLayer ? 1 : layers.size());
}

void WriteStyleTable(GroupWriter& groups, const std::list<tag_DXF_STYLE>& styles, const DxfOptions& options) {
    WriteTable(groups, "STYLE", styles, &tag_DXF_STYLE::used, [&](const tag_DXF_STYLE& style) {
        groups.WriteGroupString(group::kName, style.name);
        groups.WriteGroupInt(group::kFlags, style.flags);
        groups.WriteGroupReal(group::kHeight, style.height);
        groups.WriteGroupReal(group::kWidthFactor, style.widthFactor);
        groups.WriteGroupReal(group::kAngle, style.obliqueAngle);
        groups.WriteGroupInt(group::kGenerationFlags, style.generationFlags);
        groups.WriteGroupReal(group::kLastHeight, style.lastHeight);
        const bool replace = options.replaceFontNames;
        groups.WriteGroupString(group::kSecondText, replace ? options.styleFontName : style.fontFile);
        // A big font is replaced only where the style has one, since otherwise the style would
        // gain a font that it never had.
        groups.WriteGroupString(group::kThirdText,
                                replace && !style.bigFontFile.empty() ? options.styleBigFontName : style.bigFontFile);
    });
}

}  // namespace

void WriteHeaderVariables(GroupWriter& groups, const tag_DXF_HEADER& header, DxfOptions::Release release) {
    for (const HeaderVariable& variable : HeaderVariables()) {
        const auto read = header.find(variable.name);
        // A variable that was not read is left out and gets no default.
        if (read == header.end() || !IsKnownIn(release, variable)) continue;
        groups.WriteGroupString(group::kVariable, variable.name);
        WriteHeaderValue(groups, variable, read->second, release);
    }
}

void WriteTables(TTsrnBase& state, GroupWriter& groups, bool oneLayer) {
    // Line types come first, because the layers refer to them by name.
    WriteLtypeTable(groups, state.model().dxfLtypes);
    WriteLayerTable(groups, state.model().layers, oneLayer);
    WriteStyleTable(groups, state.model().dxfStyles, state.options.dxf);
}

}  // namespace tsrn::dxf
