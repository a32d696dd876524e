/*
 * Cleans layer names and tells namesakes apart by number. Both renaming routines group the layers
 * by export name, regardless of case; the front layer of a group keeps the name and the others are
 * numbered. `MakeLayerNamesUnique` first copies the names into the export names, so that renaming
 * cannot disturb the groups, and repeats until no group has two layers.
 * `NameLayersAfterExportNames` needs one pass, as it keeps a set of the names that are taken.
 */
#include "core/layer_names.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>
#include <unordered_set>
#include <vector>

#include "core/numbers.h"
#include "core/text.h"

namespace tsrn {
namespace {

using Namesakes = std::span<tag_LAYER_DATA* const>;

/// Calls `visit` with each group of layers of one export name, the groups in alphabetical order.
template <class Visit>
void ForEachExportName(const LayerList& layers, bool orderByNumber, Visit visit) {
    // Sorted apart from the list, whose own order has to stay. The sort is stable, so layers that
    // compare equal remain in list order.
    std::vector<tag_LAYER_DATA*> sorted;
    for (tag_LAYER_DATA& layer : layers) sorted.push_back(&layer);
    std::ranges::stable_sort(sorted, [orderByNumber](const tag_LAYER_DATA* a, const tag_LAYER_DATA* b) {
        const int order = SafeStrICompare(a->exportName, b->exportName);
        if (order != 0) return order < 0;
        if (a->nameOrigin != b->nameOrigin) return a->nameOrigin < b->nameOrigin;
        return orderByNumber && a->layerNumber < b->layerNumber;
    });
    for (auto first = sorted.begin(); first != sorted.end();) {
        // The first layer matches itself, so each group holds at least one layer and the loop
        // moves on.
        const auto last = std::find_if(first, sorted.end(), [first](const tag_LAYER_DATA* layer) {
            return !EqualsNoCase(layer->exportName, (*first)->exportName);
        });
        visit(Namesakes(first, last));
        first = last;
    }
}

/// Gives all but the first of `namesakes` the base and a number, passing over the names that are taken.
template <class IsTaken>
void NumberNamesakes(LayerList& layers, Namesakes namesakes, std::string_view base, IsTaken isTaken) {
    // Wide enough for the last number if none is passed over: 11 namesakes leave 10 to number,
    // "_01" to "_10". Numbers beyond that simply grow wider.
    const int width = DecimalDigits(namesakes.size() - 1);
    int number = 0;
    for (tag_LAYER_DATA* layer : namesakes.subspan(1)) {
        layers.Rename(*layer, NextNumberedName(base, number, width, isTaken));
        layer->nameOrigin = NameOrigin::MadeUp;
    }
}

/// True when it renamed a layer, which may have made new namesakes.
bool NumberEqualNames(LayerList& layers) {
    for (tag_LAYER_DATA& layer : layers) layer.exportName = layer.name();
    bool renamed = false;
    ForEachExportName(layers, false, [&](Namesakes namesakes) {
        // `Rename` leaves export names alone, so this reference holds while the group is numbered.
        const std::string& base = namesakes.front()->exportName;
        // A number that replaces the end of a long name could spell a taken one again, pass after pass.
        const auto wouldRepeat = [&](const std::string& name) {
            return name.size() == kMaxLayerNameLength && layers.Find(name);
        };
        NumberNamesakes(layers, namesakes, base, wouldRepeat);
        renamed |= namesakes.size() > 1;
    });
    return renamed;
}

void RenameAfterExportNames(LayerList& layers) {
    std::unordered_set<std::string> taken;
    // All export names are entered before any numbering, so a made-up name cannot take one that
    // belongs to a later group.
    for (const tag_LAYER_DATA& layer : layers) taken.insert(ToLower(layer.exportName));
    ForEachExportName(layers, true, [&](Namesakes namesakes) {
        const std::string_view name = namesakes.front()->exportName;
        layers.Rename(*namesakes.front(), name);
        // Leaves room for "_" and the digits: for 12 namesakes the base is cut to 76 characters,
        // and "_11" brings it to 79.
        const std::string_view base = name.substr(0, kMaxLayerNameLength - 1 - DecimalDigits(namesakes.size()));
        NumberNamesakes(layers, namesakes, base,
                        [&](const std::string& candidate) { return !taken.insert(ToLower(candidate)).second; });
    });
}

}  // namespace

std::string SanitizeName(std::string_view name) {
    std::string result(name);
    // Each byte is replaced by one byte, so the length stays the same.
    for (char& c : result) {
        if (c == '.') {
            c = '-';
        } else if (!IsLetter(c) && !IsDigit(c) && c != '$' && c != '-') {
            c = '_';
        }
    }
    return result;
}

NameOrigin OriginOf(std::string_view given) {
    if (given.empty()) return NameOrigin::MadeUp;
    // A name of 80 characters counts as cleaned even if each one is allowed, because a layer would
    // cut it.
    return given.size() <= kMaxLayerNameLength && SanitizeName(given) == given ? NameOrigin::Given
                                                                               : NameOrigin::Cleaned;
}

bool MayClaimName(const LayerList& layers, std::string_view name, NameOrigin origin) {
    const tag_LAYER_DATA* holder = layers.Find(name);
    // A later `NameOrigin` has less claim. Between equal ones the present holder keeps the name.
    return !holder || holder->nameOrigin > origin;
}

std::string NumberedLayerName(std::string_view base, int number, int width) {
    const std::string suffix = fmt::format("_{:0{}}", number, width);
    // With the suffix "_007" a base of 79 characters is cut to 75.
    return std::string(base.substr(0, kMaxLayerNameLength - suffix.size())) + suffix;
}

std::string FreeLayerName(const LayerList& layers, std::string_view base, int& lastNumber, int width) {
    const auto isTaken = [&](std::string_view name) { return layers.Find(name) != nullptr; };
    // While the base is free, `lastNumber` does not advance.
    return isTaken(base) ? NextNumberedName(base, lastNumber, width, isTaken) : std::string(base);
}

void MakeLayerNamesUnique(LayerList& layers) {
    // One pass can make new namesakes. From "Part", "Part" and "Part_1", all given by the file,
    // the second becomes "Part_1" too; the next pass lets the given one keep it and turns the
    // made-up one into "Part_1_1". A third pass finds nothing to rename.
    while (NumberEqualNames(layers)) {
    }
}

void NameLayersAfterExportNames(LayerList& layers) {
    const auto lacksExportName = [](const tag_LAYER_DATA& layer) { return layer.exportName.empty(); };
    if (std::none_of(layers.begin(), layers.end(), lacksExportName)) RenameAfterExportNames(layers);
    for (tag_LAYER_DATA& layer : layers) {
        layer.exportName.clear();
        layer.layerNumber = 0;
    }
}

}  // namespace tsrn
