// What a layer may be called, and how layers of one name are told apart.
#pragma once

#include <string>
#include <string_view>

#include "core/layer.h"

namespace tsrn {

/// Letters, digits, "$", "-" and "_" stay, "." becomes "-" and every other byte "_".
[[nodiscard]] std::string SanitizeName(std::string_view name);

/// "base_7", or "base_007" for a width of 3. The base is cut where the whole would be too long for a layer.
std::string NumberedLayerName(std::string_view base, int number, int width = 1);

/// The first numbered name after `lastNumber` that is not taken. A caller that keeps `lastNumber` for each base names
/// any number of namesakes in linear time.
template <class IsTaken>
std::string NextNumberedName(std::string_view base, int& lastNumber, int width, IsTaken isTaken) {
    for (;;) {
        std::string name = NumberedLayerName(base, ++lastNumber, width);
        if (!isTaken(name)) return name;
    }
}

/// `base` while no layer has that name; otherwise the next numbered name that none has.
std::string FreeLayerName(const LayerList& layers, std::string_view base, int& lastNumber, int width = 1);

/// Of layers with one name, the first keeps it and the others get "_1", "_2", ... Export names are used up.
void MakeLayerNamesUnique(LayerList& layers);

/// Names each layer after its export name, numbering namesakes in the order of their `layerNumber`; when any layer
/// has no export name, no name changes. Export names and numbers are used up.
void NameLayersAfterExportNames(LayerList& layers);

}  // namespace tsrn
