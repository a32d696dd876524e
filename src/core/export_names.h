// The names that the writers give to layers.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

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
    bool noDashes = false;   ///< Turns every '-' into '_'.
    bool noDollars = false;  ///< Turns every '$' into '_'.

    bool operator==(const ExportNameRules&) const = default;
};

[[nodiscard]] std::string MakeExportName(std::string_view name, const ExportNameRules& rules);

/// Gives every layer an `exportName` that follows the rules and differs from all others in more than letter case.
/// Layers that would share one are numbered from 0.
void MakeUniqueExportNames(LayerList& layers, const ExportNameRules& rules = {});

/// Whether a layer has that `exportName`. The names must have been made.
bool IsExportName(const LayerList& layers, const std::string& name);

using NamesByLayer = std::unordered_map<const tag_LAYER_DATA*, std::string>;

/// For a format that gives a layer two names under different rules. Call `MakeUniqueExportNames` for the other
/// afterwards.
std::shared_ptr<const NamesByLayer> MakeSecondExportNames(LayerList& layers, const ExportNameRules& rules);

/// One of the names that a writer makes of a layer's export name.
struct NameForm {
    std::string_view prefix;
    std::string_view suffix;
    bool (*isUsedFor)(const tag_LAYER_DATA&) = nullptr;  ///< Null when every layer has it.
};

/// For a format with one space of names, in which letter case counts: numbers the export names of those `layers` that
/// would give, as they are or in one of the `forms`, a name that another gives or one of the writer's `fixedNames`.
void AvoidNameClashes(std::vector<tag_LAYER_DATA*> layers, std::span<const NameForm> forms,
                      std::span<const std::string_view> fixedNames);

}  // namespace tsrn
