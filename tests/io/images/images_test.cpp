/*
 * Runs the library's image loading, saving, texture relocation and embedded images against a
 * folder of sample pictures. A picture's file name says what to expect: its start selects the
 * pattern of pixels or a refusal, and its extension the tolerance. ExpectedPixel computes the
 * pattern and Shows compares a bitmap with it, so no reference images are needed. The tests work
 * on the library's global state through state() and write into the test's own folder.
 */
#include "core/path.h"
#include "core/state.h"
#include "platform/files.h"
#include "support/library_test.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn {
namespace {

// The patterns depend on this size: the largest grey is 18 * 10 + 9 = 189, which fits a byte, and
// with y below 10 no two grey pixels are equal.
constexpr int kWidth = 19;
constexpr int kHeight = 10;

std::string Picture(std::string_view name = "") {
    return test::SourcePath("tests/io/images/pictures/") + std::string(name);
}

/// Blue, green, red and alpha of the pictures whose names start with `kind`.
std::array<int, 4> ExpectedPixel(std::string_view kind, int x, int y) {
    // The missing fourth value is zero. It is not looked at, since Shows compares alpha just for
    // names that start with "alpha".
    if (kind.starts_with("mono")) return {x > y ? 255 : 0, x > y ? 255 : 0, x > y ? 255 : 0};
    if (kind.starts_with("grey")) return {x * 10 + y, x * 10 + y, x * 10 + y};
    return {x > y ? 200 : 8, y / 4 * 96, x % 3 * 120, 255 - x * 10};
}

testing::AssertionResult Shows(TMy_Bitmap bitmap, std::string_view kind, int tolerance = 0) {
    // The bitmap is taken by value so that an indexed one can be turned into colors here without
    // touching the caller's.
    if (bitmap.PixelFormat() == BitmapFormat::pf8bit) bitmap.SetPixelFormat(BitmapFormat::pf24bit);
    // A picture that gains or loses its alpha channel fails on the pixel size, before any pixel is
    // compared.
    const int channels = kind.starts_with("alpha") ? 4 : 3;
    if (bitmap.Width() != kWidth || bitmap.Height() != kHeight || bitmap.BytesPerPixel() != channels) {
        return testing::AssertionFailure()
               << bitmap.Width() << " x " << bitmap.Height() << " x " << bitmap.BytesPerPixel();
    }
    for (int y = 0; y < kHeight; ++y) {
        for (int byte = 0; byte < kWidth * channels; ++byte) {
            const int actual = bitmap.ScanLine(y)[byte];
            const int expected = ExpectedPixel(kind, byte / channels, y)[byte % channels];
            if (std::abs(actual - expected) > tolerance) {
                return testing::AssertionFailure()
                       << "row " << y << ", byte " << byte << ": " << actual << ", not " << expected;
            }
        }
    }
    return testing::AssertionSuccess();
}

int ToleranceOf(std::string_view name) {
    // Five bits per channel leave steps of about 8. The extensions that start with .jp are lossy
    // formats.
    if (name == "color_565.bmp") return 1 << 3;
    return PathExtension(name).starts_with(".jp") ? 4 : 0;
}

class ImagesTest : public test::LibraryTest {
protected:
    static TTsrnBase& state() { return *g_TsrnBase; }

    static TMy_Bitmap Load(const std::string& path) {
        TMy_Bitmap bitmap;
        EXPECT_TRUE(state().LoadTextureImage(path, bitmap)) << path;
        return bitmap;
    }

    static std::vector<std::string> PictureNames() {
        std::vector<std::string> names = platform::ListFolder(Picture());
        // The script shares the folder with the pictures. Whatever else is put there is tested
        // under the rules for its name.
        std::erase(names, "make_pictures.sh");
        return names;
    }

    // Stores the bytes of the file undecoded, unlike an embedded image that is given as a bitmap.
    void EmbedFile(std::string_view name, std::string_view picture) {
        const std::string bytes = ReadFile(Picture(picture));
        state().model().embeddedImages.NewEmbeddedImage(name).data.assign(bytes.begin(), bytes.end());
    }

    static tag_MATERIAL& AddTexturedLayer(std::string_view folder, std::string name) {
        // A new layer is forced each time, so that two materials can name the same texture.
        // Callers keep the returned reference while they add more layers, so layers must not move
        // in memory.
        tag_MATERIAL& material = state().AddLayer("Layer", LayerReuse::AlwaysNew).material;
        material.texture = {std::string(folder), std::move(name), ".png"};
        return material;
    }
};

TEST_F(ImagesTest, DecodesWhatOtherProgramsWrite) {
    for (const std::string& name : PictureNames()) {
        TMy_Bitmap bitmap;
        const bool loaded = state().LoadTextureImage(Picture(name), bitmap);
        ASSERT_EQ(loaded, !name.starts_with("refused")) << name;
        // Shows would fail on the empty bitmap of a refused picture, so it runs just after a
        // successful load.
        EXPECT_TRUE(!loaded ? testing::AssertionSuccess() : Shows(bitmap, name, ToleranceOf(name))) << name;
    }
}

TEST_F(ImagesTest, RelocationConvertsEveryVariant) {
    const test::ScriptedUser user;
    test::BuildTexturedPair("");
    const auto relocate = [&](const std::string& texture, int format) {
        Tsrn_SetTextureName("Box", texture.c_str());
        return Tsrn_Relocate_Textures(Path("").c_str(), 1, format);
    };
    for (const std::string& name : PictureNames()) {
        const bool isPng = name.ends_with(".png");
        // Format 1 writes BMP, 2 JPEG and 3 PNG. PNG pictures go to BMP and the others to PNG, so
        // the target always differs from the source format.
        ASSERT_EQ(relocate(Picture(name), isPng ? 1 : 3), !name.starts_with("refused")) << name;
        if (name.starts_with("refused")) continue;
        EXPECT_TRUE(Shows(Load(Path(ReplaceExtension(name, isPng ? ".bmp" : ".png"))), name, ToleranceOf(name)))
            << name;
    }
    EXPECT_EQ(relocate(Picture("grey_rle.tga"), 2), 1);
    // A JPEG file starts with the bytes FF D8.
    EXPECT_THAT(ReadFile("grey_rle.jpg"), testing::StartsWith("\xFF\xD8"));
    EXPECT_EQ(relocate(WriteFile("text.jpg", "No picture"), 3), 0);
    // The decoder's complaint has to reach the user as a message, besides the result 0.
    EXPECT_THAT(user.messages, testing::Contains(testing::StartsWith("JPEG Library Error: Not a JPEG file")));
}

TEST_F(ImagesTest, ACutFileGivesItsIntactPartOrNothing) {
    for (const std::string& name : PictureNames()) {
        const std::string bytes = ReadFile(Picture(name));
        for (const std::size_t size : {std::size_t{0}, std::size_t{11}, bytes.size() / 2, bytes.size() - 3}) {
            // The 1 x 1 bitmap shows whether a failed load leaves its target alone. A cut file
            // that does load must still have the full width, whatever its pixels are.
            TMy_Bitmap bitmap(1, 1);
            const bool loaded = state().LoadTextureImage(WriteFile(name, bytes.substr(0, size)), bitmap);
            EXPECT_EQ(bitmap.Width(), loaded ? kWidth : 1) << name << " cut to " << size;
        }
    }
}

TEST_F(ImagesTest, SavesByExtension) {
    for (const std::string name : {"color.gif", "color_plain.iff", "alpha.png"}) {
        const TMy_Bitmap picture = Load(Picture(name));
        // The upper case extension has to work like the lower case one.
        for (const char* saved : {"saved.BMP", "saved.png"}) {
            ASSERT_TRUE(state().SaveImageByExtension(Path(saved), picture));
            EXPECT_TRUE(Shows(Load(Path(saved)), name)) << name << " as " << saved;
        }
    }
    const TMy_Bitmap grey = Load(Picture("grey_rle.tga"));
    ASSERT_TRUE(state().SaveImageByExtension(Path("saved.jpg"), grey));
    EXPECT_TRUE(Shows(Load(Path("saved.jpg")), "grey", 4));
    for (const char* refused :
         {"saved.jpeg", "saved.tga", "missing/saved.bmp", "missing/saved.png", "missing/saved.jpg"}) {
        EXPECT_FALSE(state().SaveImageByExtension(Path(refused), grey)) << refused;
    }
}

TEST_F(ImagesTest, LoadsAndExportsEmbeddedItems) {
    EmbeddedImageList& embedded = state().model().embeddedImages;
    // This entry stays empty. The load below has to get past it to the second one of the same
    // name.
    embedded.NewEmbeddedImage("uv_image_1.png");
    embedded.NewEmbeddedImage("uv_image_1.png").bitmap = Load(Picture("alpha.tga"));
    // The entry is named with a folder, yet the paths below find it by its file name alone. Their
    // folder and name also differ in case from one another and from the entries.
    EmbedFile("../textures/wood.gif", "color.gif");
    const std::string image = "C:\\TSRN_EMBEDDED_IMAGE\\UV_IMAGE_1.png";
    const std::string file = "c:\\tsrn_embedded_file\\wood.gif";
    EXPECT_TRUE(Shows(Load(image), "alpha"));
    EXPECT_TRUE(Shows(Load(file), "color"));

    const std::string target = Path("model.kmz");
    // Target takes the name of the model file, Fixed a set name and Own the item's own name. The
    // extension comes from the item in each case.
    EXPECT_EQ(state().ExportEmbeddedFile(image, target, ExportName::Target), Path("model.png"));
    EXPECT_TRUE(Shows(Load(Path("model.png")), "alpha"));
    EXPECT_EQ(state().ExportEmbeddedFile(file, target, ExportName::Fixed), Path("tsrn_embedded.gif"));
    EXPECT_EQ(state().ExportEmbeddedFile(file, target, ExportName::Own), Path("wood.gif"));
    // An embedded file is written out byte for byte, not decoded and encoded again.
    EXPECT_EQ(ReadFile("wood.gif"), ReadFile(Picture("color.gif")));

    EXPECT_FALSE(state().ExportEmbeddedFile(file, Path("missing/model.kmz"), ExportName::Own));
    // This item has a bitmap but no file bytes, so it cannot be exported as a file.
    EXPECT_FALSE(state().ExportEmbeddedFile("c:\\tsrn_embedded_file\\uv_image_1.png", target, ExportName::Own));
}

TEST_F(ImagesTest, RenamesEmbeddedTexturesAndLeavesFilesOnDiskAlone) {
    EmbedFile("pine.png", "mono.png");
    EmbedFile("oak.png", "color_palette.png");
    tag_MATERIAL& pine = AddTexturedLayer(kEmbeddedFileFolder, "pine");
    tag_MATERIAL& oak = AddTexturedLayer(kEmbeddedFileFolder, "oak");
    tag_MATERIAL& oakAgain = AddTexturedLayer(kEmbeddedFileFolder, "OAK");
    tag_MATERIAL& onDisk = AddTexturedLayer(Picture(), "alpha");
    // The mask refers to the embedded pine while the texture is a file on disk, so one material
    // has to be changed in part.
    onDisk.mask = pine.texture;

    EXPECT_EQ(Tsrn_Rename_Embedded_Textures("null"), 0);
    ASSERT_EQ(Tsrn_Rename_Embedded_Textures("wood"), 1);
    EXPECT_THAT(
        (std::array{oak.texture.name, oakAgain.texture.name, pine.texture.name, onDisk.mask.name, onDisk.texture.name}),
        testing::ElementsAre("wood1", "wood1", "wood2", "wood2", "alpha"));
    // The embedded items must have been renamed along with the materials, or the new paths would
    // not load.
    EXPECT_TRUE(Shows(Load(oak.texture.Path()), "color"));
    EXPECT_TRUE(Shows(Load(pine.texture.Path()), "mono"));
    EXPECT_EQ(Tsrn_Rename_Embedded_Textures("WOOD"), 0);
}

}  // namespace
}  // namespace tsrn
