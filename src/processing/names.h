// The names that the writers give to layers.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "core/layer.h"

namespace tsrn {

enum class NameCase {
    Keep,
    Lower,
    Upper,
    SortKey,  ///< Lower case, and unlike the others keeps trailing '_' and '-'.
};

/// What a format accepts as a name.
struct ExportNameRules {
    std::size_t maxLength = kMaxLayerNameLength;
    bool startWithLetter = false;  ///< Puts '_' before a name that starts with neither a letter nor '_'.
    NameCase letterCase = NameCase::Keep;
    bool noDashes = false;  ///< Turns every '-' into '_'.

    bool operator==(const ExportNameRules&) const = default;
};

[[nodiscard]] std::string MakeExportName(std::string_view name, const ExportNameRules& rules);

/// Gives every layer an `exportName` that follows the rules and differs from all others in more than letter case.
/// Layers that would share one are numbered from 0.
void MakeUniqueExportNames(LayerList& layers, const ExportNameRules& rules = {});

}  // namespace tsrn
