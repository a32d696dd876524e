/*
 * Sends textured models through a range of formats and checks that the image can still be loaded
 * under the name that comes back. Both main tests walk the same table of writer, reader and file
 * name: they clear the model, build a textured pair, write it, read it and ask the library to load
 * a layer's texture. One covers a long name of an image on disk, the other images that live only
 * in the model and must be saved beside files already there.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using TextureNames = LibraryTest;

constexpr std::tuple<int, int, const char*> kFormats[] = {{TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "a.obj"},
                                                          {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "a.3ds"},
                                                          {TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE, "a.cob"},
                                                          {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "a.lwo"},
                                                          {TSRN_WRITE_MODO, TSRN_READ_MODO, "a.lxo"},
                                                          {TSRN_WRITE_VRML2, TSRN_READ_VRML, "a.wrl"},
                                                          {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "a.rwx"},
                                                          {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl"},
                                                          {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp"},
                                                          {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae"},
                                                          {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "a.kmz"}};

TEST_F(TextureNames, AsLongAsAFilesArriveInEveryFormat) {
    std::string name;
    // The letter takes two bytes in UTF-8, so the 40 letters and the extension come to 84 bytes,
    // which puts fields that count bytes under more strain than 40 characters suggest.
    for (int letter = 0; letter < 40; ++letter) name += "ш";
    const std::string image = WriteFile(name + ".png", ReadFile(SourcePath("examples/bricks.png")));
    for (const auto& [write, read, file] : kFormats) {
        SCOPED_TRACE(file);
        Tsrn_Clear();
        BuildTexturedPair(image);
        Tsrn_Write(write, Path(file).c_str(), 1);
        ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
        TMy_Bitmap picture;
        // One layer is enough, because the pair also has a layer without this texture.
        EXPECT_TRUE(std::ranges::any_of(Snapshot().layers, [&](const LayerSnapshot& layer) {
            return g_TsrnBase->LoadTextureImage(layer.texture, picture);
        }));
    }
}

TEST_F(TextureNames, EmbeddedImagesArriveInEveryFormatBesideOthers) {
    constexpr int kWidth = 5;
    const auto embed = [](const std::string& name) {
        const std::string image = std::string(kEmbeddedImageFolder) + name;
        // The image is stored in the model itself, so the tests call this only after Tsrn_Clear.
        g_TsrnBase->model().embeddedImages.NewEmbeddedImage(image).bitmap = TMy_Bitmap(kWidth, 2);
        return image;
    };
    // These files occupy names that the writers might choose: wall.png exactly, and Roof.jpg with
    // a different case and extension. Their content is no image, so loading one of them by mistake
    // fails.
    const std::string taken[] = {WriteFile("wall.png", "another"), WriteFile("Roof.jpg", "another")};
    for (const auto& [write, read, file] : kFormats) {
        for (const char* name : {"wall.png", "roof.png", "a \"wide\" wall.2.png"}) {
            SCOPED_TRACE(file + std::string(" with ") + name);
            Tsrn_Clear();
            BuildTexturedPair(embed(name));
            Tsrn_Write(write, Path(file).c_str(), 1);
            ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
            EXPECT_TRUE(std::ranges::any_of(Snapshot().layers, [&](const LayerSnapshot& layer) {
                TMy_Bitmap picture;
                // The width tells the embedded picture from any other image that a name might lead
                // to.
                return g_TsrnBase->LoadTextureImage(layer.texture, picture) && picture.Width() == kWidth;
            }));
        }
    }
    // Saving the embedded images must not have overwritten the files that were there first.
    for (const std::string& image : taken) EXPECT_EQ(ReadFile(image), "another");

    Tsrn_Clear();
    BuildTexturedPair(embed("oak.png"));
    Tsrn_Write(TSRN_WRITE_VIEWPOINT, Path("a.mtx").c_str(), 1);
    // FF D8 are the bytes that start a JPEG, so the picture was converted and not just renamed
    // from oak.png.
    EXPECT_TRUE(ReadFile("oak.jpg").starts_with("\xFF\xD8")) << "Viewpoint takes only JPEG";
}

}  // namespace
}  // namespace tsrn::test
