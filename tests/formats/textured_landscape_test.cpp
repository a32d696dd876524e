/*
 * Writes a textured landscape in several formats, reads it back and checks that the image still
 * lies on it the same way. The landscape goes out without UVs of its own being set here, and the
 * test derives the expected ones from the corner positions.
 */
#include "io/images/bmp_writer.h"
#include "platform/bitmap.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using TexturedLandscape = LibraryTest;

TEST_F(TexturedLandscape, ComesBackWithItsTextureTheSameWayUp) {
    struct Format {
        int write;
        int read;
        const char* file;
    };
    constexpr Format kFormats[] = {{TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE, "slope.cob"},
                                   {TSRN_WRITE_TRUESPACE_ASCII, TSRN_READ_TRUESPACE, "slope.coa"},
                                   {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "slope.lp"},
                                   {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "slope.dae"},
                                   {TSRN_WRITE_STK, TSRN_READ_STK, "slope.mdl"},
                                   {TSRN_WRITE_XGL, TSRN_READ_XGL, "slope.xgl"}};
    const std::string image = WriteFile("ground.bmp", EncodeBmp(TMy_Bitmap(1, 2)));
    for (const auto& [write, read, file] : kFormats) {
        SCOPED_TRACE(file);
        BuildSlope();
        Tsrn_SetTextureName("Landscape", image.c_str());
        Tsrn_Write(write, Path(file).c_str(), 1);
        ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
        const LayerSnapshot slope = Snapshot().layers.at(0);
        EXPECT_NE(slope.texture, "");
        for (const auto& triangle : slope.triangles) {
            for (const Corner& corner : triangle) {
                // The ground measures 30 by 40, so the corner at (30, 0) must have UV (1, 0) and
                // (30, 40) must have (1, 1). An image turned upside down would give v = 1 at y =
                // 0.
                EXPECT_TRUE(Near(corner.uv, Uv{float(corner.position[0] / 30), float(corner.position[1] / 40)}));
            }
        }
    }
}

}  // namespace
}  // namespace tsrn::test
