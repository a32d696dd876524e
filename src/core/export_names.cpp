/*
 * Gives layers the names under which a format writes them. `MakeExportName` fits one name to the
 * rules, and `MakeUniqueExportNames` does so for a whole list and has `NameNumberer` part those
 * that coincide. The results rest in each layer's `exportName`, and the list's preparation
 * remembers the rules and the name sets so that they are not made twice. `AvoidNameClashes` works
 * on finished export names, renaming layers whose names would meet those a writer derives or
 * reserves.
 */
#include "core/export_names.h"

#include <tsl/robin_set.h>

#include <optional>
#include <utility>

#include "core/layer_names.h"
#include "core/numbers.h"
#include "core/text.h"
#include "core/write_preparation.h"

namespace tsrn {
namespace {

/// Numbers layers of equal export name until none are left. A numbered name may meet another layer's, so the smallest
/// shared name is always taken next.
class NameNumberer {
public:
    NameNumberer(LayerList& layers, std::size_t maxLength) : maxLength_(maxLength) {
        for (tag_LAYER_DATA& layer : layers) File(layer);
    }

    // Each key in `shared_` is also in `byName_`, so the lookup succeeds. For a, a and a0 the
    // first round gives a0 and a1; the new a0 meets the old one, and the next round makes them a00
    // and a01.
    void Run() {
        while (!shared_.empty()) Number(TakeGroup(byName_.find(*shared_.begin())));
    }

private:
    using Group = std::vector<tag_LAYER_DATA*>;
    using NameMap = std::map<std::string, Group>;

    // Called again after each renaming, which is how a fresh name that meets an existing one gets
    // back into `shared_`.
    void File(tag_LAYER_DATA& layer) {
        auto& [name, namesakes] = *byName_.try_emplace(ToLower(layer.exportName)).first;
        namesakes.push_back(&layer);
        if (namesakes.size() > 1) shared_.insert(name);
    }

    /// What is left of a name once there is room for the numbers of a group.
    std::string_view Base(std::string_view name, const Group& group) const {
        // With a limit of 8 and twelve layers, two digits are set aside and six characters stay. A
        // limit smaller than the digits leaves an empty base.
        return name.substr(0, maxLength_ - std::min<std::size_t>(maxLength_, DecimalDigits(group.size())));
    }

    /// Takes out the layers of one name, and those of the following names that would be cut to the same base.
    Group TakeGroup(NameMap::iterator entry) {
        // A copy, because erasing the entry below destroys its key.
        const std::string name = entry->first;
        Group group;
        // The group grows as names join it, so its numbers may need another digit and the base may
        // get shorter; both sides are therefore cut anew at each turn.
        do {
            group.insert(group.end(), entry->second.begin(), entry->second.end());
            shared_.erase(entry->first);
            entry = byName_.erase(entry);
        } while (entry != byName_.end() && Base(entry->first, group) == Base(name, group));
        return group;
    }

    void Number(const Group& group) {
        // Copied before the loop, which overwrites the very name that the view points into.
        const std::string base(Base(group.front()->exportName, group));
        for (std::size_t number = 0; number < group.size(); ++number) {
            group[number]->exportName = fmt::format("{}{:0{}}", base, number, DecimalDigits(group.size()));
            File(*group[number]);
        }
    }

    std::size_t maxLength_;
    NameMap byName_;                ///< By lower-case export name.
    std::set<std::string> shared_;  ///< The keys that have several layers.
};

bool HasSharedExportName(const LayerList& layers) {
    // The set views the layers' own strings, so these must not change while it lives. Case is
    // ignored, as in the keys of `NameNumberer`.
    tsl::robin_set<std::string_view, NoCaseHash, NoCaseEqual> names(std::size_t{2} * layers.size());
    return !std::ranges::all_of(layers,
                                [&](const tag_LAYER_DATA& layer) { return names.insert(layer.exportName).second; });
}

}  // namespace

std::string MakeExportName(std::string_view name, const ExportNameRules& rules) {
    std::string result(name);
    if (rules.startWithLetter && (name.empty() || (!IsLetter(name[0]) && name[0] != '_'))) result.insert(0, "_");
    // Cut after the underscore was put in front, so that it counts towards the limit.
    result.resize(std::min(result.size(), rules.maxLength));
    if (rules.letterCase == NameCase::SortKey) return ToLower(result);

    // Done before the trimming, so that a final dollar goes too: Box$ becomes Box_ and then Box.
    // At least one character is left.
    if (rules.noDollars) std::ranges::replace(result, '$', '_');
    while (result.size() > 1 && (result.back() == '_' || result.back() == '-')) result.pop_back();
    if (rules.noDashes) std::replace(result.begin(), result.end(), '-', '_');
    if (rules.letterCase == NameCase::Keep) return result;
    return rules.letterCase == NameCase::Lower ? ToLower(result) : ToUpper(result);
}

void MakeUniqueExportNames(LayerList& layers, const ExportNameRules& rules) {
    // The new rules are stored and the old ones compared in one step; equal rules mean that the
    // names are already made.
    if (std::exchange(layers.Preparation()->exportNameRules, rules) == rules) return;
    for (tag_LAYER_DATA& layer : layers) layer.exportName = MakeExportName(layer.name(), rules);
    if (HasSharedExportName(layers)) NameNumberer(layers, rules.maxLength).Run();
}

bool IsExportName(const LayerList& layers, const std::string& name) {
    const auto prepared = layers.Preparation();
    // The set is built from the names as they stand at the first call, so they must be final by
    // then. The comparison minds letter case.
    if (!prepared->exportNames) {
        std::unordered_set<std::string> names;
        for (const tag_LAYER_DATA& layer : layers) names.insert(layer.exportName);
        prepared->exportNames = std::move(names);
    }
    return prepared->exportNames->contains(name);
}

std::shared_ptr<const NamesByLayer> MakeSecondExportNames(LayerList& layers, const ExportNameRules& rules) {
    const auto prepared = layers.Preparation();
    if (!prepared->secondExportNames) {
        // This overwrites each `exportName`; the map then holds a copy by layer address, and later
        // calls return it without looking at `rules`.
        MakeUniqueExportNames(layers, rules);
        const auto names = std::make_shared<NamesByLayer>();
        for (const tag_LAYER_DATA& layer : layers) names->emplace(&layer, layer.exportName);
        prepared->secondExportNames = names;
    }
    return prepared->secondExportNames;
}

void AvoidNameClashes(std::vector<tag_LAYER_DATA*> layers, std::span<const NameForm> forms,
                      std::span<const std::string_view> fixedNames) {
    const auto cannotClash = [&](const tag_LAYER_DATA* layer) {
        const auto looksLike = [&name = layer->exportName](const NameForm& form) {
            return name.starts_with(form.prefix) && name.ends_with(form.suffix);
        };
        return std::ranges::none_of(forms, looksLike) && std::ranges::count(fixedNames, layer->exportName) == 0;
    };
    // Those that come first keep their names.
    const auto doubtful = std::ranges::stable_partition(layers, cannotClash);
    if (doubtful.empty()) return;
    // Shorter names go first, since a derived name is a shorter one with a prefix and suffix
    // added. `doubtful` is a part of `layers`, so the loop below sees this order.
    std::ranges::stable_sort(doubtful, {}, [](const tag_LAYER_DATA* layer) { return layer->exportName.size(); });

    tsl::robin_set<std::string> taken;
    for (const std::string_view name : fixedNames) taken.emplace(name);
    for (tag_LAYER_DATA* layer : layers) {
        // Takes a name together with all that the forms derive from it, or nothing if one of them
        // is gone. With a suffix _m, box takes box and box_m, so a layer called box_m must get
        // another name. A form without `isUsedFor` counts for every layer.
        const auto isTakenElseTake = [&](const std::string& name) {
            std::vector<std::string> names{name};
            for (const auto& [prefix, suffix, isUsedFor] : forms) {
                if (!isUsedFor || isUsedFor(*layer)) names.push_back(fmt::format("{}{}{}", prefix, name, suffix));
            }
            if (std::ranges::any_of(names, [&](const std::string& made) { return taken.contains(made); })) return true;
            taken.insert(names.begin(), names.end());
            return false;
        };
        int lastNumber = 0;
        if (isTakenElseTake(layer->exportName))
            layer->exportName = NextNumberedName(layer->exportName, lastNumber, 1, isTakenElseTake);
    }
}

}  // namespace tsrn
