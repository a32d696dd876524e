/*
 * Tests the text that WriteLightscapeEntity makes of one polygon. Entity captures it in a string,
 * which is complete only after the file is closed.
 */
#include "formats/lightscape/lightscape_entity.h"

#include "core/layer.h"
#include "io/output_file.h"
#include "support/string_sink.h"

namespace tsrn {
namespace {

using testing::HasSubstr;

std::string Entity(const std::vector<EntityCorner>& corners, const EntityStyle& style = {}) {
    tag_LAYER_DATA layer;
    layer.exportName = "WALL";
    std::string text;
    OutputFile out(std::make_unique<StringSink>(text));
    WriteLightscapeEntity(out, corners, layer, style);
    out.Close();
    return text;
}

std::vector<EntityCorner> UprightQuad(double x, double y) {
    return {{{0, 0, 0}}, {{0, 0, 1}, {0, 0.5}}, {{x, y, 1}}, {{x, y, 0}}};
}

TEST(LightscapeEntity, ListsATriangleBackwardsWithItsPlane) {
    EXPECT_EQ(Entity({{{0, 0, 2}}, {{1, 0, 2}}, {{0, 1, 2}}}),
              "Entity:\r\n\tFlags: 0x4\r\n\tLayer: WALL\r\n\tAttr: WALL\r\n\tPolygon:\r\n\t\tFlags: 0x6\r\n"
              "\t\tSub Factor: 1\r\n\t\tPnt1: 0 1.0 2.0\r\n\t\tPnt2: 1.0 0 2.0\r\n\t\tPnt3: 0 0 2.0\r\n"
              "\t\tPlane EQ: 0 0 -1.0 2.0\r\n");
}

TEST(LightscapeEntity, FlagsTellProjectionAndTexture) {
    EXPECT_THAT(Entity(UprightQuad(0, 1)), HasSubstr("\t\tFlags: 0x0\r\n"));
    // Corners are written in reverse, so the written normals of these two quads are (0.6, 0.8, 0)
    // and (0.6, -0.8, 0). The flag differs, so the sign of y counts and not just its size.
    EXPECT_THAT(Entity(UprightQuad(-0.8, 0.6)), HasSubstr("\t\tFlags: 0x1\r\n"));
    EXPECT_THAT(Entity(UprightQuad(0.8, 0.6)), HasSubstr("\t\tFlags: 0x0\r\n"));

    const std::string textured = Entity(UprightQuad(0, 1), {.textured = true, .indented = true});
    EXPECT_THAT(textured, HasSubstr("\n\t\t\t\tFlags: 0x810\r\n"));
    // Reversed, the quad's second corner becomes the third point and must bring its texture
    // coordinates along.
    EXPECT_THAT(textured, HasSubstr("Pnt3: 0 0 1.0 0 0.5 0\r\n"));
    EXPECT_THAT(textured, HasSubstr("\n\t\tTexture Orientation:\r\n"));
}

}  // namespace
}  // namespace tsrn
