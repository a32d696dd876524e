// What a layer may be called, and how layers of one name are told apart.
#pragma once

#include <string>
#include <string_view>

#include "core/layer.h"

namespace tsrn {

/// Letters, digits, "$", "-" and "_" stay, "." becomes "-" and every other byte "_".
[[nodiscard]] std::string SanitizeName(std::string_view name);

/// Bounds the time for a name that is compared again for each copy of what it stands for.
inline constexpr std::size_t kMaxComparedNameLength = 1024;

/// The origin of a layer's name when the file calls it `given`. One without a name gets one that is made up.
NameOrigin OriginOf(std::string_view given);

/// Whether no layer has the name, or one with less claim to it, which is going to be numbered.
bool MayClaimName(const LayerList& layers, std::string_view name, NameOrigin origin);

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

/// Of layers with one name, the first of the best `nameOrigin` keeps it and the others get "_1", "_2", ... Export names
/// are used up.
void MakeLayerNamesUnique(LayerList& layers);

/// Names each layer after its export name, numbering namesakes in the order of their `nameOrigin` and `layerNumber`;
/// when any layer has no export name, no name changes. Export names and numbers are used up.
void NameLayersAfterExportNames(LayerList& layers);

}  // namespace tsrn
