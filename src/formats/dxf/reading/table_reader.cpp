/*
 * Reads the values of header variables, layers, line types and text styles out of a drawing's
 * groups. The section functions work out which variable or table entry comes next and pass its
 * groups to a reader for that kind, which picks fields by group code and ignores other codes. They
 * all advance the same GroupReader, so an entry reader has to stop where the next entry starts.
 * Layers go through NamedLayers, while line types and styles are added straight to the model.
 */
#include "formats/dxf/reading/table_reader.h"

#include "core/state.h"
#include "formats/dxf/entity.h"
#include "formats/dxf/header_variables.h"
#include "formats/dxf/table_lookup.h"

namespace tsrn::dxf {
namespace {

// Runs once per group that follows the variable's name, so a point collects its coordinates over
// several calls. Any other variable takes just the group whose code equals its kind.
void ReadHeaderValue(const GroupReader& groups, const HeaderVariable& variable, DxfHeaderValue& value) {
    if (variable.IsPoint()) {
        if (groups.code() == group::kX) value.point.x = groups.real();
        if (groups.code() == group::kY) value.point.y = groups.real();
        if (groups.code() == group::kZ && variable.kind == HeaderVariable::kPoint3d) value.point.z = groups.real();
    } else if (groups.code() != variable.kind) {
        return;
    } else if (variable.IsText()) {
        value.text = groups.text();
    } else if (variable.IsInteger()) {
        value.integer = groups.integer();
    } else {
        value.real = groups.real();
    }
}

/// Entries whose names differ only in letter case describe one layer.
void ReadLayerEntry(GroupReader& groups, TTsrnBase& state, NamedLayers& layers) {
    // The name may come after other fields, so the layer is looked up once all are read. These
    // views are used after the loop, so their text has to outlast the later NextField calls.
    std::string_view name;
    std::string_view lineType;
    std::optional<int> color;
    int flags = 0;
    while (groups.NextField()) {
        switch (groups.code()) {
            case group::kName: name = groups.name(); break;
            case group::kLineType: lineType = groups.name(); break;
            case group::kColor: color = groups.integer(); break;
            case group::kFlags: flags = groups.integer(); break;
        }
    }
    tag_LAYER_DATA& layer = layers.FindOrAdd(name);
    // The search covers the line types that are in the model by now, so an LTYPE entry has to come
    // before the layers that use it.
    layer.lineType = FindByName(state.model().dxfLtypes, lineType);
    layer.dxfFlags = flags;
    layer.hidden = (flags & kFrozenLayer) || color.value_or(0) < 0;
    // A negative colour hides the layer but still gives its pen: -7 makes a hidden layer with pen
    // 7. Limiting comes before std::abs, which would overflow on the lowest int. Without a colour
    // the pen is not touched.
    if (color) state.SetMaterialPen(layer.material, std::abs(std::max(*color, -kPenCount)));
}

void ReadLtypeEntry(GroupReader& groups, tag_DXF_LTYPE& lineType) {
    int dashCount = 0;
    while (groups.NextField()) {
        switch (groups.code()) {
            case group::kName: lineType.name = groups.name(); break;
            case group::kSecondText: lineType.description = groups.text(); break;
            case group::kPatternLength: lineType.patternLength = groups.real(); break;
            case group::kFlags: lineType.flags = groups.integer(); break;
            case group::kAlignment: lineType.alignment = groups.integer(); break;
            case group::kDashCount: dashCount = groups.integer(); break;
            case group::kDashLength:
                // The count has to come before the lengths: after a count of 2 a third length is
                // dropped, and without a count none is kept.
                if (std::ssize(lineType.dashLengths) < dashCount) lineType.dashLengths.push_back(groups.real());
                break;
        }
    }
}

void ReadStyleEntry(GroupReader& groups, tag_DXF_STYLE& style) {
    while (groups.NextField()) {
        switch (groups.code()) {
            case group::kName: style.name = groups.name(); break;
            case group::kSecondText: style.fontFile = groups.text(); break;
            case group::kThirdText: style.bigFontFile = groups.text(); break;
            case group::kHeight: style.height = groups.real(); break;
            case group::kWidthFactor: style.widthFactor = groups.real(); break;
            case group::kLastHeight: style.lastHeight = groups.real(); break;
            case group::kAngle: style.obliqueAngle = groups.real(); break;
            case group::kFlags: style.flags = groups.integer(); break;
            case group::kGenerationFlags: style.generationFlags = groups.integer(); break;
        }
    }
}

}  // namespace

void ReadHeaderSection(GroupReader& groups, tag_DXF_HEADER& header) {
    const std::span<const HeaderVariable> known = HeaderVariables();
    auto variable = known.end();
    DxfHeaderValue* value = nullptr;
    // A group that is not a field does not end the loop by itself; only the end of the section
    // does.
    while (groups.NextField() || !groups.AtEndOfSection()) {
        if (groups.code() == group::kVariable) {
            variable = std::ranges::find(known, Trim(groups.text()), &HeaderVariable::name);
            // An unknown name clears the pointer, so that its groups are skipped and do not
            // overwrite the variable before it.
            value = variable == known.end() ? nullptr : &header[std::string(variable->name)];
        } else if (value) {
            ReadHeaderValue(groups, *variable, *value);
        }
    }
}

void ReadTablesSection(GroupReader& groups, TTsrnBase& state, NamedLayers& layers) {
    tag_OBJECT_DATA& model = state.model();
    const bool keepsAll = model.dxfMode != DxfMode::None;
    groups.SkipFields();
    // Each branch reads up to the start of the next entry, so the loop needs no step of its own.
    while (!groups.AtEndOfSection()) {
        if (groups.text() == "LAYER") {
            ReadLayerEntry(groups, state, layers);
        } else if (keepsAll && groups.text() == "LTYPE") {
            ReadLtypeEntry(groups, model.dxfLtypes.emplace_back());
        } else if (keepsAll && groups.text() == "STYLE") {
            ReadStyleEntry(groups, model.dxfStyles.emplace_back());
        } else {
            groups.SkipFields();
        }
    }
}

}  // namespace tsrn::dxf
