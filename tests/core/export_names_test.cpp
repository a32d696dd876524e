/*
 * Checks the names that layers get for export: cleaned by the rules, numbered where they clash and
 * cut to a length limit. The helper turns plain names into layers and returns their export names
 * in list order, so a case is just input, rules and expected output.
 */
#include "core/export_names.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <set>

#include "core/layer.h"

namespace tsrn {
namespace {

using Names = std::vector<std::string>;

Names ExportNames(const Names& names, const ExportNameRules& rules = {}) {
    LayerList layers;
    for (const std::string& name : names) layers.Add(name);
    MakeUniqueExportNames(layers, rules);
    Names result;
    for (const tag_LAYER_DATA& layer : layers) result.push_back(layer.exportName);
    return result;
}

TEST(ExportNames, FollowTheRulesAndNumberNamesakes) {
    const std::tuple<Names, ExportNameRules, Names> cases[] = {
        {{"3dBox", "", "wall--", "__"}, {.startWithLetter = true}, {"_3dBox", "_0", "wall", "_1"}},
        {{"a-b_"}, {.letterCase = NameCase::Upper, .noDashes = true}, {"A_B"}},
        {{"A-b_"}, {.letterCase = NameCase::SortKey, .noDashes = true}, {"a-b_"}},
        {{"Box", "box", "BOX", "Boxes"}, {}, {"Box0", "Box1", "Box2", "Boxes"}},
        {{"Box", "Box", "Box0"}, {}, {"Box01", "Box1", "Box00"}},
        {{"Abcdefghij1", "Abcdefghij2", "Abcdefghik"}, {.maxLength = 10}, {"Abcdefghi0", "Abcdefghi1", "Abcdefghi2"}},
    };
    for (const auto& [names, rules, expected] : cases) EXPECT_EQ(ExportNames(names, rules), expected);
    // Twelve namesakes need numbers of two digits, so the second becomes Side01 and not Side1.
    EXPECT_EQ(ExportNames(Names(12, "Side"))[1], "Side01");
}

TEST(ExportNames, StayUniqueAndShortWhenThousandsAreCutAlike) {
    Names names;
    // Cut to eight characters, Shape2990_2990 and Shape2999_2999 both become Shape299, so numbers
    // must replace part of the stem without passing the limit.
    for (int i = 0; i < 10'000; ++i) names.push_back(fmt::format("Shape{}_{}", i % 3000, i));
    const Names result = ExportNames(names, {.maxLength = 8});
    // A set drops duplicates, so equal sizes prove that the names differ.
    EXPECT_EQ(std::set(result.begin(), result.end()).size(), names.size());
    EXPECT_THAT(result, testing::Each(testing::SizeIs(testing::Le(8))));
}

}  // namespace
}  // namespace tsrn
