/*
 * Sets up the OpenGL view with known colours, takes its picture into a bitmap and reads pixels
 * from it, and builds simple models to look at. StartGlView comes before GlPicture, and the models
 * are plain enough for a test to predict the colour at a given spot.
 */
#include "support/gl_picture.h"

#include <gtest/gtest.h>

#include "core/color_maps.h"
#include "tsrn/tsrn.h"

namespace tsrn {

// The unary plus turns a channel into an int, so that it is printed as a number and not as a
// character.
void PrintTo(const PixelColor& color, std::ostream* out) {
    *out << +color.red << ',' << +color.green << ',' << +color.blue;
}

}  // namespace tsrn

namespace tsrn::test {

void StartGlView() {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 1);
    // In bytes this is 0.2 x 255 = 51 and 0.4 x 255 = 102, the values of `kGlBackground`, and the
    // two must change together.
    Tsrn_SetColorMap(TSRN_COLOR_BACKGROUND, Color{0.2F, 0.2F, 0.4F}.data());
    EXPECT_EQ(Tsrn_Set_OGL_Global_Ambient_Light(Color{}.data()), 1);
}

TMy_Bitmap GlPicture(int width, int height) {
    std::vector<std::uint8_t> rgba(4U * width * height);
    EXPECT_EQ(Tsrn_Get_OGL_Snapshot(rgba.data(), width, height), 1);
    TMy_Bitmap picture(width, height);
    const std::uint8_t* pixel = rgba.data();
    // The snapshot begins with the bottom row, so the bitmap is filled from its last row upwards.
    // Alpha is skipped.
    for (int y = height - 1; y >= 0; --y) {
        for (int x = 0; x < width; ++x, pixel += 4) picture.SetPixel(x, y, {pixel[0], pixel[1], pixel[2]});
    }
    return picture;
}

PixelColor PixelAt(const TMy_Bitmap& picture, double right, double down) {
    // Shares must stay below 1: at a width of 120, 0.5 gives column 60, but 1 gives column 120,
    // one past the last.
    return picture.GetPixel(static_cast<int>(right * picture.Width()), static_cast<int>(down * picture.Height()));
}

int CountPixels(const TMy_Bitmap& picture, PixelColor color) {
    int count = 0;
    for (int y = 0; y < picture.Height(); ++y) {
        for (int x = 0; x < picture.Width(); ++x) count += picture.GetPixel(x, y) == color;
    }
    return count;
}

Mesh WallMesh(double y, double halfSide) {
    const double s = halfSide;
    // UVs go by face corner, not by vertex, so the two corners on the diagonal appear twice.
    return {.vertices = {{-s, y, -s}, {-s, y, s}, {s, y, s}, {s, y, -s}},
            .faces = {{0, 1, 2}, {0, 2, 3}},
            .uvs = {{0, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 1}, {1, 0}}};
}

void BuildColoredCube() {
    struct Side {
        int axis;
        double at;
        Color color;
    };
    const Mesh box = BoxMesh();
    for (const Side& side : {Side{1, 0, {1, 0, 0}}, Side{1, 1, {0, 1, 0}}, Side{0, 1, {0, 0, 1}}, Side{0, 0, {1, 1, 0}},
                             Side{2, 1, {0, 1, 1}}, Side{2, 0, {1, 0, 1}}}) {
        Mesh mesh = box;
        // Keeps the triangles whose three corners all lie on this side. Comparing exactly works
        // because `at` is 0 or 1, as are the unit cube's coordinates.
        std::erase_if(mesh.faces, [&](const std::array<int, 3>& face) {
            return std::ranges::any_of(face, [&](int corner) { return box.vertices[corner][side.axis] != side.at; });
        });
        const std::string name = "Side" + std::to_string(Tsrn_LayerCount());
        AddMesh(name, mesh);
        SetDiffuse(name, side.color);
    }
    Tsrn_TransferDone();
}

}  // namespace tsrn::test
