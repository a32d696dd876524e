/*
 * Spot-checks computed colour tables, the names of avatar parts and the layout of text built from
 * cached letters. The tables are compared with known entries, and the letter test feeds in a tiny
 * made-up font so that positions can be worked out by hand.
 */
#include <gmock/gmock.h>

#include "core/avatar_tags.h"
#include "core/color_maps.h"
#include "processing/letter_cache.h"

namespace tsrn {
namespace {

TEST(ColorMaps, ComputedEntriesMeetTheKnownOnes) {
    const std::pair<int, Rgb8> pens[] = {
        {10, {255, 0, 0}}, {11, {255, 127, 127}}, {13, {165, 82, 82}}, {20, {255, 63, 0}},  {21, {255, 159, 127}},
        {90, {0, 255, 0}}, {150, {0, 127, 255}},  {240, {255, 0, 63}}, {250, {84, 84, 84}}, {256, {147, 175, 218}}};
    for (const auto& [pen, color] : pens) EXPECT_EQ(BuiltInColorMap()[pen], color) << pen;
    // Within a run the values rise by four per index: 108 + 36 × 4 = 252 in the greens and 84 + 33
    // × 4 = 216 in the greys.
    const std::pair<int, Rgb8> heights[] = {{6, {0, 108, 0}},    {42, {0, 252, 0}},      {209, {80, 80, 80}},
                                            {210, {84, 84, 84}}, {243, {216, 216, 216}}, {255, {252, 0, 0}}};
    for (const auto& [index, color] : heights) EXPECT_EQ(BuiltInDemColorMap()[index], color) << index;
}

TEST(AvatarTags, NameOnePartInEveryScheme) {
    const int tag = FindAvatarTag(AvatarNames::Sequence, "MANDIBLE").value();
    EXPECT_EQ(AvatarTagName(AvatarNames::Standard, tag), "Mandible");
    EXPECT_EQ(AvatarTagName(AvatarNames::Prefixed, tag), "aw_mandible");
    EXPECT_EQ(AvatarTagName(AvatarNames::WorldsPlayer, tag), "unknown48");
    // The count is one past the last tag and must give an empty name, not a read beyond the table.
    EXPECT_EQ(AvatarTagName(AvatarNames::Standard, kAvatarTagCount), "");
}

TEST(LetterCache, SetsTextInARowOrAColumn) {
    // Logs each code the table asks for. Both texts use the same accented letter, so finding it
    // once at the end proves that finished letters are reused.
    std::u32string made;
    const LetterTable letters([&](char32_t code) {
        made += code;
        if (code == ' ') return tag_TTF_LETTER{.advance = 5};
        tag_TTF_LETTER letter{.cellHeight = 10, .advance = 8};
        for (const Vec3& corner : {Vec3{}, Vec3{0, 10, 0}, Vec3{6, 0, 1}}) letter.geometry.AddVertex(corner);
        letter.geometry.AddTriangle(0, 1, 2);
        return letter;
    });

    tag_DXF_DATA row;
    BuildTtfText(letters, " \xe9\xe9", row, 20, TextDirection::Across);
    // Height 20 over a cell of 10 doubles everything. The second letter starts at 5 + 8 = 13, so
    // its corner at 6 lands at (13 + 6) × 2 = 38.
    EXPECT_EQ(row.CornerPosition(row.faces[1], 2), (Vec3{38, 0, 2}));

    tag_DXF_DATA column;
    BuildTtfText(letters, "\xe9\xe9", column, 0, TextDirection::Down);
    EXPECT_NEAR(column.vertices[0].position.y, -1.1, 1e-12);
    // Each letter has three vertices, so number 3 opens the second letter, one step of 1.1 further
    // down.
    EXPECT_NEAR(column.vertices[3].position.y, -2.2, 1e-12);
    EXPECT_EQ(made, U" \xe9");
}

}  // namespace
}  // namespace tsrn
