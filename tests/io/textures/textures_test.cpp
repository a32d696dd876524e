/*
 * Checks how the library finds the images that a model names, keeps its list of textures in step
 * with the layers, copies or exports images and refers to them in written files. Most tests take
 * one route: ReadTextured writes and reads a small Wavefront model with one layer per texture, the
 * test changes textures, masks or options, and Textures, WriteMtl or a folder listing shows the
 * outcome. A scripted user stands in for dialogs, answering questions, choosing files and pressing
 * Escape at a set check. Files, option flags and the model carry over between the steps of a test,
 * so later expectations often build on earlier ones.
 */
#include "core/scope_guard.h"
#include "core/state.h"
#include "io/images/image_encoding.h"
#include "io/textures/folder_index.h"
#include "platform/files.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class TexturesTest : public LibraryTest {
protected:
    /// Reads a model whose layers "0", "1", ... have these textures.
    void ReadTextured(const std::vector<std::string>& textures, const std::string& subfolder = "") {
        // The faces use two different uvs on purpose: a layer without a texture loses its
        // coordinates when they are all the same.
        std::string obj = "mtllib m.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nvt 0 0\nvt 1 1\n";
        std::string mtl;
        for (std::size_t layer = 0; layer < textures.size(); ++layer) {
            obj += fmt::format("usemtl {}\nf 1/1 2/2 3/1\n", layer);
            mtl += fmt::format("newmtl {}\nmap_Kd {}\n", layer, textures[layer]);
        }
        // The material file has to exist before the model is read, because the OBJ refers to it by
        // name in the same folder.
        WriteFile(subfolder + "m.mtl", mtl);
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile(subfolder + "m.obj", obj).c_str(), 1));
    }

    /// The layers' textures, without the test's folder.
    std::vector<std::string> Textures() const {
        std::vector<std::string> paths;
        for (const LayerSnapshot& layer : Snapshot().layers) {
            // Paths outside the test's folder and embedded names are left whole, so they can be
            // told apart from files that were found.
            paths.push_back(layer.texture.substr(layer.texture.starts_with(Path("")) ? Path("").size() : 0));
        }
        return paths;
    }

    // Writes the model as OBJ but returns the text of the material file beside it, which is where
    // the texture references are.
    std::string WriteMtl(std::string_view objName) {
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path(objName).c_str(), 1);
        return ReadFile(std::filesystem::path(objName).replace_extension(".mtl").string());
    }

    // Creates the target folder before the call, so a false result is not due to a missing folder.
    int Relocate(int names, int format = TSRN_RELOCATE_SAME_FORMAT) {
        std::filesystem::create_directories(Path("out/maps"));
        return Tsrn_Relocate_Textures(Path("out/maps/").c_str(), names, format);
    }

    // The layer has to exist, as the result of Find is dereferenced at once.
    tag_LAYER_DATA& Layer(std::string_view name) { return *state.model().layers.Find(name); }

    // Bound when the fixture is built, so the library's state must be in place by then and stay
    // the same object throughout the test.
    TTsrnBase& state = *g_TsrnBase;
    ScriptedUser user;
};

TEST_F(TexturesTest, FindsFilesThatHaveMoved) {
    for (const char* name :
         {"Objects/Textures/a.png", "Objects/tex/Wall.JPG", "Images/c.tga", "Objects/d.gif", "Objects/e.bmp",
          "Objects/e.png", "Objects/sub/f.bmp", "elsewhere/g.png", "Objects/tex/h.png"}) {
        WriteFile(name, "");
    }
    // The cases in turn: another extension in a Textures folder, other case and backslashes, an
    // Images folder beside the model's own, a lost drive folder, an exact name preferred to e.bmp,
    // a missing extension, a full path that is right, a file that does not exist, and a lost path
    // whose last folder is still known.
    ReadTextured({"a.bmp", "TEX\\wall.jpg", "c.tga", "D:\\gone\\d.gif", "e.png", "\\sub\\f", Path("elsewhere/g.png"),
                  "tex/none.png", "D:\\gone\\Tex\\h.png"},
                 "Objects/");
    state.RebuildTextureList();
    // The missing file is not dropped: none.png gets the path it would have beside the model.
    EXPECT_THAT(Textures(), ElementsAre("Objects/Textures/a.png", "Objects/tex/Wall.JPG", "Images/c.tga",
                                        "Objects/d.gif", "Objects/e.png", "Objects/sub/f.bmp", "elsewhere/g.png",
                                        "Objects/tex/none.png", "Objects/tex/h.png"));
}

TEST_F(TexturesTest, AnImageMayBeNamedInUtf8OrLatin1) {
    const std::string inUtf8 = "T\xC3\xBCr.png";
    const std::string inLatin1 = "Gr\xFCn/M\xFCll.png";
    for (const std::string& name : {inUtf8, inLatin1}) WriteFile(name, "");
    // Each name comes in the other encoding than its file on disk, and with some letters in the
    // other case.
    ReadTextured({"T\xFCR.png", "Gr\xC3\xBCn/M\xC3\xBCLL.png"});
    state.RebuildTextureList();
    EXPECT_THAT(Textures(), ElementsAre(inUtf8, inLatin1));
    // Written files in UTF-8 can only name such images.
    ASSERT_TRUE(Relocate(TSRN_RELOCATE_KEEP_EXISTING));
    EXPECT_THAT(Textures(), ElementsAre("out/maps/T\xC3\xBCr.png", "out/maps/M\xC3\xBCll.png"));
}

TEST_F(TexturesTest, AnImageMayBeNamedByItsUri) {
    for (const char* name : {"a b.png", "Textures/c%20d.png", "my maps/e.png"}) WriteFile(name, "");
    // One file really has %20 in its name, so the name must also be tried undecoded. In 100%.png
    // no hexadecimal digits follow the percent sign, so it stays as it is.
    ReadTextured({"a%20b.png", "c%20d.png", "my%20maps/e.png", "file:///C:/gone/a%20b.png",
                  "file://" + Path("my%20maps/e.png"), "file://" + Path("Textures/c%20d.png"), "100%.png"});
    state.RebuildTextureList();
    EXPECT_THAT(Textures(), ElementsAre("a b.png", "Textures/c%20d.png", "my maps/e.png", "a b.png", "my maps/e.png",
                                        "Textures/c%20d.png", "100%.png"));
}

TEST_F(TexturesTest, PathsFromOtherSystemsLeadToTheirFiles) {
    FolderIndex files;
    const std::string wood = WriteFile("Maps/Wood.PNG", "");
    // The same file with other case, backslashes, doubled separators, steps through . and .., and
    // a drive letter in front. The result is compared as a file and not as text, since its
    // spelling may differ.
    for (const std::string& path : {wood, Path("maps\\wood.png"), Path("MAPS\\\\wood.png"),
                                    Path(".\\maps\\..\\maps\\wood.png"), "D:" + Path("maps\\wood.png")}) {
        EXPECT_TRUE(platform::IsSameFile(files.Resolve(path).value_or(""), wood)) << path;
    }
    const std::string exact = WriteFile("Maps/wood.png", "");
    // Now two files differ only in case, and the exact spelling must win. A new index is used, so
    // that nothing learned before the second file existed plays a part.
    EXPECT_EQ(FolderIndex().Resolve(Path("maps/wood.png")), exact);
    // A folder is not accepted as an image file, whether or not its name ends in a separator.
    for (const std::string& path : {std::string(), Path("maps"), Path("maps/"), Path("maps/oak.png")})
        EXPECT_FALSE(files.Resolve(path)) << path;
}

TEST_F(TexturesTest, AsksOnceForAFileAndRemembersItsFolder) {
    WriteFile("far/b.png", "");
    // The first Yes leads to the chosen file and the second to a dialog with no file left to
    // choose, while the No ends the questions.
    user.answers = {Answer::Yes, Answer::Yes, Answer::No};
    user.files = {{.paths = {WriteFile("far/chosen.png", "")}}};
    ReadTextured({"a.png", "b.png", "a.png", "c.png", "c.png", "d.png", "e.png"});
    // The folder of the chosen file then yields b.png unasked, and the second a.png takes over the
    // choice. The second c.png is not asked about again although no file was chosen, and e.png is
    // skipped after the No for d.png.
    EXPECT_THAT(Textures(),
                ElementsAre("far/chosen.png", "far/b.png", "far/chosen.png", "c.png", "c.png", "d.png", "e.png"));
    const std::string question = "Texture File: File not found.  Search for file?\n";
    EXPECT_THAT(user.messages,
                ElementsAre(question + Path("a.png"), question + Path("c.png"), question + Path("d.png")));
    EXPECT_THAT(user.fileRequests[0].filter, testing::StartsWith("Texture (*.bmp;*.gif;*.iff;*.jpg;"));
}

TEST_F(TexturesTest, TheTickSwitchesTheQuestionOff) {
    user.ticksNoDisplay = true;
    ReadTextured({"a.png", "b.png"});
    EXPECT_EQ(user.messages.size(), 1);
    // The tick acts beyond the current read: it clears the option itself.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING), 0);
}

TEST_F(TexturesTest, ListsEachDistinctTextureOnce) {
    ReadTextured({"a.png", "A.png", "a.png", "", ""});
    const tag_TEXTURE_DATA* shared = Layer("0").textureData;
    for (const char* layer : {"2", "3", "4"}) Tsrn_SetMaskName(layer, "mask.png");
    // Layers 0 and 1 share one entry, as case does not count. Layer 2 adds a mask to the same
    // image, and layers 3 and 4 have a mask without a texture, so each of these three needs its
    // own.
    EXPECT_EQ(state.model().textures.size(), 4);
    EXPECT_EQ(Layer("1").textureData, shared);
    EXPECT_EQ(shared->userCount, 2);
    EXPECT_EQ(Layer("2").textureData->userCount, 1);
    // A mask without a texture is filled with the layer's color. The entry is thus tied to its
    // layer and is not shared, even though 3 and 4 use the same mask.
    EXPECT_EQ(Layer("4").textureData->colorName, "4");

    Layer("4").material.diffuseColor = {1, 0, 0};
    state.UpdateMaskTextureColor(Layer("4"));
    EXPECT_EQ(Layer("4").textureData->color, (Rgb8{255, 0, 0}));
    EXPECT_NE(Layer("3").textureData->color, (Rgb8{255, 0, 0}));

    Layer("0").maskColor = true;
    // The setting belongs to the image, so it spreads to layer 1, which shares it. The layers lose
    // their entry until the list is rebuilt.
    state.ApplyMaskColor(Layer("0"));
    EXPECT_TRUE(Layer("1").maskColor);
    EXPECT_EQ(Layer("1").textureData, nullptr);
    state.RebuildTextureList();
    EXPECT_TRUE(Layer("1").textureData->maskColor);

    // While painting is suspended, a new texture merely marks the list for rebuilding, so the
    // count stays at 4.
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED, 1);
    Tsrn_SetTextureName("0", "b.png");
    EXPECT_TRUE(state.textureRebuildPending);
    EXPECT_EQ(state.model().textures.size(), 4);
}

TEST_F(TexturesTest, ATextureLeavesTheListWithItsLastLayer) {
    ReadTextured({"a.png", "a.png", "b.png"});
    // Layer 1 still uses a.png, so the list holds a, b and c. When layer 1 then changes to C.png,
    // a.png loses its last user and the count falls to 2.
    Tsrn_SetTextureName("0", "c.png");
    EXPECT_EQ(state.model().textures.size(), 3);
    Tsrn_SetTextureName("1", "C.png");
    EXPECT_EQ(state.model().textures.size(), 2);
    // Deleting the layer has to release b.png as well. Setting c.png on layer 1 afterwards adds
    // nothing, as it differs from the present name in case alone.
    Tsrn_DeleteLayer("2");
    Tsrn_SetTextureName("1", "c.png");
    EXPECT_EQ(state.model().textures.size(), 1);
}

TEST_F(TexturesTest, DropsUniformCoordinatesOfUntexturedLayers) {
    WriteFile("m.mtl", "newmtl mapped\nmap_Kd a.png\n");
    const std::string face = "\nf 1/1 2/1 3/1\n";
    // Both faces use a single uv, .5 .5, for all corners. This carries no information without a
    // texture, but with one it picks a color from the image and has to stay.
    const std::string obj = "mtllib m.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nvt .5 .5" + face + "usemtl mapped" + face;
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("m.obj", obj).c_str(), 1));
    EXPECT_FALSE(Tsrn_UVPresent("Object"));
    EXPECT_TRUE(Tsrn_UVPresent("mapped"));
}

TEST_F(TexturesTest, RelocatesNamesakesApart) {
    WriteFile("x/wall-7.png", "x");
    WriteFile("y/wall-7.png", "y");
    WriteFile("out/maps/wall-1.png", "old");
    WriteFile("out/maps/wall-7.jpg", "another");
    ReadTextured({"x/wall-7.png", "y/wall-7.png", "y/wall-7.png", "out/maps/none.png"});
    EXPECT_FALSE(Tsrn_Relocate_Textures("out/", TSRN_RELOCATE_UNIQUE_NAMES, 0));
    ASSERT_TRUE(Relocate(TSRN_RELOCATE_UNIQUE_NAMES));
    // The first file keeps its name, as wall-7.jpg differs in extension. For the second the number
    // is counted anew from 1: wall-1 is taken, so it becomes wall-2. The third layer names the
    // same source and shares the copy.
    EXPECT_THAT(Textures(),
                ElementsAre("out/maps/wall-7.png", "out/maps/wall-2.png", "out/maps/wall-2.png", "out/maps/none.png"));
    EXPECT_EQ(ReadFile("out/maps/wall-7.png") + ReadFile("out/maps/wall-2.png"), "xy");

    // By now the textures lie in the target folder themselves, and overwriting must not damage a
    // file that is its own source.
    ASSERT_TRUE(Relocate(TSRN_RELOCATE_OVERWRITE));
    EXPECT_EQ(ReadFile("out/maps/wall-7.png"), "x");

    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_RELATIVE_FOLDER, 1);
    EXPECT_THAT(WriteMtl("out/m.obj"), HasSubstr("map_Kd maps/wall-2.png\r\n"));
    // This option outranks the relative one, which is still on: without folders only the name is
    // left.
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0);
    EXPECT_THAT(WriteMtl("out/m.obj"), HasSubstr("map_Kd wall-2.png\r\n"));
}

TEST_F(TexturesTest, NoImageTakesThePlaceOfAnotherOne) {
    // Gives the bytes of a square PNG, so that files can be compared with a picture of known size.
    const auto picture = [](int side) { return EncodeImage(*g_TsrnBase, ".png", TMy_Bitmap(side, side)).value(); };
    for (const int names : {TSRN_RELOCATE_KEEP_EXISTING, TSRN_RELOCATE_OVERWRITE}) {
        for (const int format : {TSRN_RELOCATE_SAME_FORMAT, TSRN_RELOCATE_AS_PNG}) {
            std::filesystem::remove_all(Path("out"));
            const std::vector<std::string> sources{"a/t.png", "b/t.png", "c/t.png", "out/maps/t.png", "d/t.bmp"};
            // Each source gets its own width, 1 to 5, by which the image behind a reference is
            // recognised later. WriteFile comes first because it creates the folder for the save.
            for (int side = 1; const std::string& source : sources) {
                state.SaveImageByExtension(WriteFile(source, ""), TMy_Bitmap(side, side));
                ++side;
            }
            // The same bytes as a/t.png under another path, to show that equal images are told by
            // content.
            WriteFile("copy/t.png", picture(1));
            // This occupies the first free name that a namesake would get, and no layer uses it.
            // It must survive even in overwrite mode.
            WriteFile("out/maps/t-1.png", "a stranger's");
            std::vector<std::string> files;
            // The second run starts from the original references again and must find the copies of
            // the first, without adding new ones.
            for (int run = 0; run < 2; ++run) {
                ReadTextured({"a/t.png", "b/t.png", "out/maps/t.png", "copy/t.png", "d/t.bmp"});
                Tsrn_SetMaskName("0", Path("c/t.png").c_str());
                Tsrn_SetMaskName("1", Path("b/t.png").c_str());
                ASSERT_TRUE(Relocate(names, format));
                std::vector<int> sides;
                for (const std::string& texture : Textures()) {
                    TMy_Bitmap bitmap;
                    EXPECT_TRUE(state.LoadTextureImage(Path(texture), bitmap)) << texture;
                    sides.push_back(bitmap.Width());
                }
                // The layers show a, b, the image already in the target folder, the copy of a, and
                // d. A wrong width would mean that one image had replaced another.
                EXPECT_THAT(sides, ElementsAre(1, 2, 4, 1, 5)) << names << format;
                EXPECT_EQ(ReadFile(Layer("0").material.mask.Path()), picture(3));
                // Layer 1 uses b/t.png as texture and as mask, and both must lead to one file.
                EXPECT_EQ(Layer("1").material.mask, Layer("1").material.texture);
                const std::vector<std::string> before = std::exchange(files, platform::ListFolder(Path("out/maps")));
                // The first run has no earlier listing to compare with.
                EXPECT_TRUE(run == 0 || files == before);
            }
            EXPECT_EQ(ReadFile("out/maps/t-1.png"), "a stranger's");
        }
    }
}

TEST_F(TexturesTest, RelocatingConvertsWhatItCanReadAndStaysInItsFolder) {
    state.SaveImageByExtension(Path("a.bmp"), TMy_Bitmap(2, 2));
    WriteFile("b.dds", "dds");
    WriteFile("c.tga", "damaged");
    WriteFile("secret.dds", "");
    ReadTextured({"a.bmp", "b.dds", "c.tga", "d.png", ""});
    std::filesystem::create_directory(Path("sub"));
    // The folder sub exists, so this path leads to a real file. Joined to the target folder, the
    // name would step out of it to out/secret.dds, hence it must not be copied.
    Layer("3").material.texture = {Path("sub/"), "../secret", ".dds"};
    Tsrn_SetMaskName("4", Path("a.bmp").c_str());
    ASSERT_TRUE(Relocate(TSRN_RELOCATE_KEEP_EXISTING, TSRN_RELOCATE_AS_PNG));
    // The bitmap is converted, and the DDS file is copied in its own format. The damaged TGA keeps
    // its old place, and so does the name with a step upwards.
    EXPECT_THAT(Textures(), ElementsAre("out/maps/a.png", "out/maps/b.dds", "c.tga", "sub/../secret.dds", ""));
    // Layer 4 has no texture, so masks are relocated in their own right. It shares the file
    // converted for layer 0.
    EXPECT_EQ(Layer("4").material.mask.Path(), Path("out/maps/a.png"));
    EXPECT_THAT(ReadFile("out/maps/a.png"), testing::StartsWith("\x89PNG"));
    EXPECT_FALSE(std::filesystem::exists(Path("out/secret.dds")));
}

TEST_F(TexturesTest, WritingExportsEmbeddedImagesAndKeepsThoseThatFail) {
    ReadTextured({"", ""});
    EmbeddedImageList& images = state.model().embeddedImages;
    const std::string folder(kEmbeddedImageFolder);
    // No encoder fits the extension xyz, so the second image cannot be saved.
    for (const char* name : {"Good.png", "bad.xyz"}) images.NewEmbeddedImage(folder + name).bitmap = TMy_Bitmap(2, 2);
    Tsrn_SetTextureName("0", (folder + "Good.png").c_str());
    Tsrn_SetTextureName("1", (folder + "bad.xyz").c_str());
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_RELATIVE_AFTER_EXPORT, 1);
    // The folder is named after the OBJ file, without the leading underscore and with the blank
    // replaced.
    EXPECT_THAT(WriteMtl("_my house.obj"), HasSubstr("map_Kd Images-my_house/Good.png\r\n"));
    EXPECT_THAT(Textures(), ElementsAre("Images-my_house/Good.png", folder + "bad.xyz"));
    // The image that failed must remain in the list, since its layer still refers to it and there
    // is no file to take its place.
    EXPECT_NE(images.FindEmbeddedImage("bad", ".xyz"), nullptr);
    EXPECT_THAT(user.messages, IsEmpty());
}

TEST_F(TexturesTest, OnlyImageFilesAreCopiedOrUnpacked) {
    WriteFile("key.pem", "secret");
    // The second name ends in .png only behind a zero character, where C functions stop reading,
    // so it would open key.pem.
    ReadTextured({"key.pem", std::string("key.pem") + '\0' + "/a.png", "", ""});
    // Both hold one byte of file data instead of a bitmap, so the extension alone decides which is
    // unpacked.
    for (const auto& [layer, name] : {std::pair{"2", "shell.php"}, {"3", "wall.dds"}}) {
        const std::string image = std::string(kEmbeddedFileFolder) + name;
        state.model().embeddedImages.NewEmbeddedImage(image).data.resize(1);
        Tsrn_SetTextureName(layer, image.c_str());
    }
    WriteMtl("out.obj");
    EXPECT_THAT(platform::ListFolder(Path("Images-out")), ElementsAre("wall.dds"));
}

TEST_F(TexturesTest, AnEmbeddedTextureThatTheModelLacksMovesNoOther) {
    WriteFile("a.png", "");
    ReadTextured({"a.png", ""});
    // This image is in the model but on no layer, while the texture set next names one that is not
    // in the model. Neither gives a reason to export.
    state.model().embeddedImages.NewEmbeddedImage(std::string(kEmbeddedFileFolder) + "unused.png").data.resize(1);
    Tsrn_SetTextureName("1", (std::string(kEmbeddedFileFolder) + "lost.png").c_str());
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0);
    EXPECT_THAT(WriteMtl("out.obj"), testing::AllOf(HasSubstr("map_Kd a.png\r\n"), HasSubstr("map_Kd lost.png\r\n")));
    // With nothing exported, not even an empty folder may be left behind.
    EXPECT_FALSE(platform::FolderExists(Path("Images-out")));
}

TEST_F(TexturesTest, AFailedWriteLeavesTexturesEmbeddedAndNoFile) {
    ReadTextured({""});
    const std::string image = std::string(kEmbeddedImageFolder) + "a.png";
    state.model().embeddedImages.NewEmbeddedImage(image).bitmap = TMy_Bitmap(2, 2);
    Tsrn_SetTextureName("0", image.c_str());
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0);
    for (const auto& [format, file] :
         {std::pair{TSRN_WRITE_WAVEFRONT, "out/taken.obj"}, {TSRN_WRITE_3D_STUDIO_BINARY, "out/taken.3ds"}}) {
        // A folder that bears the name of the output file makes the write fail at that file.
        std::filesystem::create_directories(Path(file));
        Tsrn_Write(format, Path(file).c_str(), 1);
    }
    Tsrn_Write(TSRN_WRITE_VISTAPRO, Path("out/no_landscape.dem").c_str(), 1);

    // Just the two folders made above are there: images exported for a failed write would show up
    // as a further folder.
    EXPECT_THAT(platform::ListFolder(Path("out")), ElementsAre("taken.3ds", "taken.obj"));
    EXPECT_THAT(Textures(), ElementsAre(image));
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER), 0);
    // An export writes the folder of its images although the option is 0. That is why the option
    // is checked above to be unchanged after the failures.
    EXPECT_THAT(WriteMtl("out/good.obj"), HasSubstr("Images-good/a.png"));
    // After a successful write the image lives in its file and leaves the model.
    EXPECT_TRUE(state.model().embeddedImages.empty());
}

TEST_F(TexturesTest, ExportsAllOrNothingWhereverEscapeIsPressed) {
    const std::string image = std::string(kEmbeddedImageFolder) + "a.png";
    ReadTextured({""});
    state.model().embeddedImages.NewEmbeddedImage(image).bitmap = TMy_Bitmap(2, 2);
    Tsrn_SetTextureName("0", image.c_str());
    std::filesystem::create_directories(Path("out"));
    int check = 0;
    // Each round presses Escape one check later, until a write gets through. As long as the folder
    // is empty, the texture must still be embedded, so no round may stop halfway.
    while (platform::ListFolder(Path("out")).empty()) {
        ASSERT_THAT(Textures(), ElementsAre(image));
        user.escapeAtCheck = ++check;
        WriteMtl("out/a.obj");
    }
    // At least one round was interrupted, otherwise the loop would have shown nothing.
    EXPECT_GT(check, 1);
    EXPECT_THAT(ReadFile("out/a.mtl"), HasSubstr("Images-a/a.png"));
    EXPECT_THAT(platform::ListFolder(Path("out/Images-a")), ElementsAre("a.png"));
}

TEST_F(TexturesTest, ExportTakesAnEarlierFileOnlyForTheSameImage) {
    const std::string image = std::string(kEmbeddedImageFolder) + "a.png";
    // The second image has the name of the first but another size, so it moves to a-1.png. When
    // both come again, each finds the file with its own content and no third one appears.
    for (const auto& [side, name] : {std::pair{2, "a.png"}, {3, "a-1.png"}, {2, "a.png"}, {3, "a-1.png"}}) {
        ReadTextured({""});
        state.model().embeddedImages.NewEmbeddedImage(image).bitmap = TMy_Bitmap(side, side);
        Tsrn_SetTextureName("0", image.c_str());
        EXPECT_THAT(WriteMtl("out.obj"), HasSubstr("Images-out/" + std::string(name)));
    }
    EXPECT_THAT(platform::ListFolder(Path("Images-out")), ElementsAre("a-1.png", "a.png"));
}

TEST_F(TexturesTest, ExportAsksWhereItsFolderCannotBeMade) {
    const std::string image = std::string(kEmbeddedImageFolder) + "a.png";
    const std::string onDisk = WriteFile("maps/b.png", "bytes");
    // The same bytes as maps/b.png, beside the OBJ file. Once the images go to that folder, the
    // layer can refer to this file.
    WriteFile("b.png", "bytes");
    // A file of this name keeps the export folder from being created.
    WriteFile("Images-out", "a file is in the way");
    ReadTextured({"", onDisk});
    state.model().embeddedImages.NewEmbeddedImage(image).bitmap = TMy_Bitmap(2, 2);
    Tsrn_SetTextureName("0", image.c_str());

    WriteMtl("none/out.obj");
    EXPECT_THAT(user.messages, ElementsAre("Debug Embedded Images: Texture path does NOT exist:\n\n" + Path("none/")));
    // With No the textures stay as they were. The following write asks again, and the Yes saves
    // them beside the OBJ file.
    user.answers = {Answer::No, Answer::Yes};
    WriteMtl("out.obj");
    EXPECT_THAT(Textures(), ElementsAre(image, "maps/b.png"));
    WriteMtl("out.obj");
    EXPECT_THAT(user.messages.back(), HasSubstr("Save image files to same folder as 3D file?"));
    EXPECT_THAT(Textures(), ElementsAre("a.png", "b.png"));
}

TEST_F(TexturesTest, AnImageNamedFromTheCurrentFolderIsFoundFromEveryOther) {
    for (const char* name : {"over.png", "here/a.png", "here/b/c/d.png", "here/copied.png", "here/out/copied.png",
                             "here/b/copied.png", "here/out/b/copied.png", "here/out/b/c/only.png", "here/other.png"}) {
        WriteFile(name, "");
    }
    WriteFile("here/out/other.png", "another picture");
    ReadTextured({""}, "earlier/");
    // The current folder belongs to the whole process, so it is put back even if an assertion
    // leaves the test early.
    const ScopeExit back([before = std::filesystem::current_path()] { std::filesystem::current_path(before); });
    std::filesystem::current_path(Path("here"));
    // Images are named from the folder here, outputs from there as well. A name stays as it is if
    // it leads to the same picture from the output's folder, or if no such file exists. Otherwise
    // it becomes a path that works from there: other.png has a different namesake in out and is
    // given in full.
    const struct {
        const char* image;
        const char* output;
        int relative;
        std::string reference;
    } cases[] = {
        {"a.png", "m.obj", 0, "a.png"},
        {"b/c/d.png", "m.obj", 1, "b/c/d.png"},
        {"a.png", "out/m.obj", 0, Path("here/a.png")},
        {"b/c/d.png", "out/m.obj", 0, Path("here/b/c/d.png")},
        {"../over.png", "out/m.obj", 0, Path("over.png")},
        {"b/c/d.png", "../m.obj", 1, "here/b/c/d.png"},
        {"comes_later.png", "out/m.obj", 0, "comes_later.png"},
        {"copied.png", "out/m.obj", 0, "copied.png"},
        {"b/copied.png", "out/m.obj", 1, "b/copied.png"},
        {"b/c/only.png", "out/m.obj", 1, "b/c/only.png"},
        {"other.png", "out/m.obj", 0, Path("here/other.png")},
    };
    for (const auto& [image, output, relative, reference] : cases) {
        Tsrn_Clear();
        AddMesh("Wall", WithUvs(BoxMesh()));
        Tsrn_TransferDone();
        Tsrn_SetTextureName("Wall", image);
        Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_RELATIVE_FOLDER, relative);
        EXPECT_THAT(WriteMtl("here/" + std::string(output)), HasSubstr("map_Kd " + reference + "\r\n")) << output;
        // The longer path goes into the file alone, and the model keeps the name it was given.
        EXPECT_EQ(SnapshotLayer("Wall").texture, image);
    }

    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_RELATIVE_FOLDER, 0);
    Tsrn_SetTextureName("Wall", "a.png");
    Tsrn_SetMaskName("Wall", "copied.png");
    for (int format = 0; format < WriteNumberCount(); ++format) {
        // The keyword enum is needed because the fixture's method Textures hides the type of the
        // same name. Formats that store bare names or the images themselves have no path to check.
        const enum Textures named = TraitsOf(*WriterKindOf(*OutputFormatOfNumber(format))).textures;
        if (named == Textures::ByName || named == Textures::Inside) continue;
        Tsrn_Write(format, "out/m", 1);
        std::string text = ReadFile("here/out/m");
        const std::string whole = Path("here/a.png");
        // Full paths are removed first, so that any a.png still found was written without its
        // folder.
        for (std::size_t at; (at = text.find(whole)) != text.npos;) text.erase(at, whole.size());
        EXPECT_THAT(text, testing::Not(HasSubstr("a.png"))) << format;
        EXPECT_THAT(text, testing::Not(HasSubstr(Path("here/copied.png")))) << format;
    }
}

TEST_F(TexturesTest, AModelBuiltAfterAnotherFindsTheImagesBesideItsFile) {
    for (const char* name : {"earlier/wood.png", "earlier/tex/oak.png", "earlier/both.png", "earlier/Textures/ash.png",
                             "here/both.png", "here/wood.jpg"}) {
        WriteFile(name, "");
    }
    ReadTextured({""}, "earlier/");
    const ScopeExit back([before = std::filesystem::current_path()] { std::filesystem::current_path(before); });
    std::filesystem::current_path(Path("here"));
    // Clearing the model must not forget the folder of the file read before, which is where most
    // of these images are found.
    Tsrn_Clear();
    AddMesh("Wall", WithUvs(BoxMesh()));
    Tsrn_TransferDone();
    // The current folder comes first, as both.png shows, but wood.jpg there does not count for
    // wood.png while the exact name exists beside the earlier file. A name found nowhere stays
    // unchanged.
    const std::pair<const char*, std::string> images[] = {{"wood.png", Path("earlier/wood.png")},
                                                          {"tex/oak.png", Path("earlier/tex/oak.png")},
                                                          {"ash.png", Path("earlier/Textures/ash.png")},
                                                          {"both.png", "both.png"},
                                                          {"comes_later.png", "comes_later.png"}};
    for (const auto& [name, found] : images) {
        Tsrn_SetTextureName("Wall", name);
        Tsrn_SetMaskName("Wall", name);
        EXPECT_EQ(Layer("Wall").material.texture.Path(), found);
        EXPECT_EQ(Layer("Wall").material.mask.Path(), found);
    }
}

TEST_F(TexturesTest, ReferencesFollowTheLayout) {
    // No files are involved: the texture has no extension, so the result also shows the one that
    // is filled in, .jpg for MtxObjects and .bmp elsewhere.
    const auto reference = [&](const char* folder, TextureLayout layout) {
        return state.MakeTextureOutputPath("/m/h.obj", {folder, "wall", ""}, layout);
    };
    state.outputFormat = OutputFormat::Wavefront;
    state.options.textures.relativeFolder = true;
    state.model().kml.modelFolder = {true, "files"};
    state.model().kml.imageFolder = {true, "Images"};
    EXPECT_EQ(reference("/m/a/b/", TextureLayout::Ordinary), "a/b/wall.bmp");
    // The image lies outside the folder of the output file, so its last folder alone is kept.
    EXPECT_EQ(reference("/other/tex/", TextureLayout::Ordinary), "tex/wall.bmp");
    EXPECT_EQ(reference("/m/tex/", TextureLayout::MtxObjects), "/tex/wall.jpg");
    EXPECT_EQ(reference("/m/", TextureLayout::MtxObjects), "wall.jpg");
    // The reference goes up from the model's folder and into the image folder, both named in the
    // kml settings.
    EXPECT_EQ(reference("/m/", TextureLayout::Kmz), "../files/Images/wall.bmp");
    // Some formats override the relative option, which is still on: Lightscape gets the full path
    // and the binary 3D Studio format the name alone.
    state.outputFormat = OutputFormat::Lightscape;
    EXPECT_EQ(reference("/m/tex/", TextureLayout::Ordinary), "/m/tex/wall.bmp");
    state.outputFormat = OutputFormat::Studio3dBinary;
    EXPECT_EQ(reference("/m/tex/", TextureLayout::Ordinary), "wall.bmp");
}

}  // namespace
}  // namespace tsrn::test
