/*
 * Checks that paged storage keeps its item order, that a layer's view of its records mirrors the
 * main list, and that name lookup ignores case and follows list order. The layer tests use real
 * model lists, because a record belongs to a main list and to a layer at once, and a change to
 * either must show in the other.
 */
#include <gmock/gmock.h>

#include "core/model.h"

namespace tsrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

template <class Records>
std::vector<int> Pens(const Records& records) {
    std::vector<int> pens;
    for (const tag_DXF_DATA& record : records) pens.push_back(record.pen);
    return pens;
}

TEST(PagedArray, KeepsItsItemsAcrossPageBorders) {
    PagedArray<int, 3> array;
    for (int i = 1; i <= 7; ++i) array.Append(i);
    // The seven items fill pages of three, so each shift crosses page borders: 1 2 9 3 4 5 6 7,
    // then 2 9 3 4 5 6 7 once the front is gone.
    array.Insert(2, 9);
    array.Erase(0);
    EXPECT_EQ(array.EraseIf([](int item) { return item == 4; }), 1);
    EXPECT_THAT(std::vector(array.begin(), array.end()), ElementsAre(2, 9, 3, 5, 6, 7));

    array.Resize(2);
    // The regrown places must read as zero and not show the 3, 5 and 6 that stood there before.
    array.Resize(5);
    EXPECT_THAT(std::vector(array.begin(), array.end()), ElementsAre(2, 9, 0, 0, 0));
    EXPECT_EQ(array.Get(5), nullptr);
    EXPECT_EQ(array.Get(-1), nullptr);
}

TEST(LayerRecords, FollowTheMainListThroughEveryChange) {
    tag_OBJECT_DATA model;
    tag_LAYER_DATA& odd = model.layers.Add("odd");
    tag_LAYER_DATA& even = model.layers.Add("even");
    // Pushing at the front makes the main list run 5 4 3 2 1, so the even layer must list 4 before
    // 2.
    for (int pen = 1; pen <= 5; ++pen) {
        tag_DXF_DATA& record = model.dxfDataList.PushFront();
        record.pen = pen;
        record.SetLayer(pen % 2 ? &odd : &even);
    }
    model.outlineDataList.PushBack().SetLayer(&even);
    EXPECT_THAT(Pens(even.records()), ElementsAre(4, 2));

    // The loop erases or moves the very record it stands on, so iteration must survive that. Pens
    // 3 and 1 then appear among 4 and 2 by their place in the main list, not by when they moved.
    for (tag_DXF_DATA& record : odd.records()) {
        record.pen == 5 ? model.dxfDataList.Erase(record) : record.SetLayer(&even);
    }
    EXPECT_THAT(Pens(odd.records()), IsEmpty());
    EXPECT_THAT(Pens(even.records()), ElementsAre(4, 3, 2, 1));

    model.layers.Erase(even);
    EXPECT_EQ(model.dxfDataList.first()->layer(), nullptr);
    EXPECT_EQ(model.outlineDataList.first()->layer(), nullptr);
}

TEST(LayerList, FindsTheFirstNamesakeInListOrder) {
    LayerList layers;
    tag_LAYER_DATA& first = layers.Add("Wall");
    tag_LAYER_DATA& second = layers.Add("WALL");
    EXPECT_EQ(layers.Find("wall"), &first);

    // Upper case sorts before lower case in a plain comparison, so "WALL" moves ahead of "Wall"
    // and becomes the first match.
    layers.Sort([](const tag_LAYER_DATA& a, const tag_LAYER_DATA& b) { return a.name() < b.name(); });
    EXPECT_EQ(layers.Find("wall"), &second);

    layers.Rename(second, "Roof");
    EXPECT_EQ(layers.Find("wall"), &first);

    // The id is read before the erase, since the reference dangles afterwards.
    const int id = first.id();
    layers.Erase(first);
    EXPECT_EQ(layers.Find("wall"), nullptr);
    EXPECT_EQ(layers.FindById(id), nullptr);
}

TEST(LayerList, FindsTheFirstNamesakeAfterASearchForAnother) {
    LayerList layers;
    tag_LAYER_DATA& wall = layers.Add("Wall");
    tag_LAYER_DATA& roof = layers.Add("Roof");
    tag_LAYER_DATA& door = layers.Add("Door");
    EXPECT_EQ(layers.Find("roof"), &roof);
    EXPECT_EQ(layers.Find("door"), &door);

    // The renamed layer stands before the real "Door" in the list, so it must win although it took
    // the name later.
    layers.Rename(wall, "Door");
    EXPECT_EQ(layers.Find("door"), &wall);
    layers.Erase(wall);
    EXPECT_EQ(layers.Find("door"), &door);
    layers.Erase(door);
    EXPECT_EQ(layers.Find("door"), nullptr);
    EXPECT_EQ(layers.Find("roof"), &roof);
}

}  // namespace
}  // namespace tsrn
