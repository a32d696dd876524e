/*
 * Tests how KMZ archives are read into the model and written from it, through the library's C
 * interface. Some cases build an archive in memory with Zip, pass it to Read through a file, and
 * check a snapshot, the embedded images or the KML settings. Others build a model, call Write and
 * take the result apart with Unzip. The model, the settings and the options are shared state
 * within a test, so an option must be set before the call it is to affect.
 */
#include "core/path.h"
#include "core/state.h"
#include "formats/kmz/zip_archive.h"
#include "io/output_file.h"
#include "support/dae_text.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"
#include "support/string_sink.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;

using Members = std::vector<std::pair<std::string, std::string>>;

// Stores the members uncompressed and in the order given, so that a test can find a member's text
// in the archive and change it there. The inner scope destroys the ZipWriter before the file under
// it is closed.
std::string Zip(const Members& members) {
    std::string archive;
    OutputFile out(std::make_unique<StringSink>(archive));
    {
        ZipWriter zip(out, ZipWriter::Method::Store);
        for (const auto& [name, bytes] : members) zip.Add(name, [&bytes = bytes](OutputFile& to) { to.Put(bytes); });
    }
    out.Close();
    return archive;
}

// Keeps the archive's order, which several tests check. A member that cannot be extracted makes
// value() throw, so it cannot pass for an empty one.
Members Unzip(const std::string& archive) {
    Members members;
    ZipReader zip(AsBytes(archive));
    while (const auto name = zip.NextMember()) members.emplace_back(*name, AsText(zip.Extract().value()));
    return members;
}

std::string Kml(const std::string& model, const std::string& before = "") {
    return "<kml><Document><Folder>" + before + "<Placemark><name>\n  R&amp;D </name><Model>" + model +
           "</Model></Placemark></Folder></Document></kml>";
}

const std::string kTriangle = Document(Geometries(Triangles(1, "0 0 1 0 2 0", "", kVertexInput + kNormalInput)));

class KmzTest : public LibraryTest {
protected:
    bool Read(const std::string& archive) { return Tsrn_Read(TSRN_READ_KMZ, WriteFile("in.kmz", archive).c_str(), 1); }
    std::string Write() {
        Tsrn_Write(TSRN_WRITE_KMZ, Path("house.kmz").c_str(), 1);
        return ReadFile("house.kmz");
    }
    static const KmlSettings& kml() { return g_TsrnBase->model().kml; }
};

TEST_F(KmzTest, KeepsImagesOfOneFileNameApart) {
    // Renames the image id in its definition and in the reference to it, because two materials in
    // one document would otherwise share the id i.
    const auto textured = [](const std::string& name, const std::string& path) {
        std::string material = TexturedMaterial(name, path);
        material.replace(material.find(R"(id="i")"), 6, "id=\"" + name + "-i\"");
        return material.replace(material.find(">i<"), 3, '>' + name + "-i<");
    };
    // The images hold words instead of pictures, so the bytes tell which member the layer got. A
    // missing image gives an empty string.
    const auto imageOf = [](const std::string& layer) {
        const std::filesystem::path name = PathFileName(SnapshotLayer(layer).texture);
        const auto* image =
            g_TsrnBase->model().embeddedImages.FindEmbeddedImage(name.stem().string(), name.extension().string());
        return std::string(image ? AsText(image->data) : "");
    };
    const std::string inputs = kVertexInput + kUvInput;
    const std::string mesh = Geometries(Triangles(1, "0 1 2", "red", inputs) + Triangles(1, "0 2 3", "blue", inputs));
    // The document is models/m.dae, so ../t.png means the member t.png and ./t.png means
    // models/t.png. In the last row a/t%2520u.png decodes once to the member a/t%20u.png, while
    // b/t%20u.png would decode to a name that no member has and must match as it stands.
    const struct {
        std::string redMember, blueMember, redPath, bluePath;
    } cases[] = {
        {"a/t.png", "b/t.png", "a/t.png", "b/t.png"},
        {"t.png", "models/t.png", "../t.png", "./t.png"},
        {"images/a/t.png", "images/b b/t.png", "c:\\a\\t.png", "b%20b/t.png"},
        {"a/t.png", "a/T.png", "../a/t.png", "../a/T.png"},
        {"a/t%20u.png", "b/t%20u.png", "a/t%2520u.png", "b/t%20u.png"},
    };
    for (const auto& [redMember, blueMember, redPath, bluePath] : cases) {
        SCOPED_TRACE(bluePath);
        const std::string document = Document(textured("red", redPath) + textured("blue", bluePath) + mesh);
        // The member t_1.png already has the name that numbering a second t.png would give, so the
        // new name must avoid it too.
        ASSERT_TRUE(
            Read(Zip({{redMember, "red"}, {blueMember, "blue"}, {"t_1.png", "other"}, {"models/m.dae", document}})));
        EXPECT_EQ(imageOf("g-red"), "red");
        EXPECT_EQ(imageOf("g-blue"), "blue");
        EXPECT_THAT(Unzip(Write()),
                    testing::IsSupersetOf({testing::Pair(testing::_, "red"), testing::Pair(testing::_, "blue")}));
    }
}

TEST_F(KmzTest, CarriesTheModelItsPlaceAndItsTexture) {
    TMy_Bitmap picture;
    ASSERT_TRUE(g_TsrnBase->LoadTextureImage(SourcePath("tests/io/images/pictures/color_24bit.bmp"), picture));
    ASSERT_TRUE(g_TsrnBase->SaveImageByExtension(Path("wall.jpg"), picture));
    const std::string image = ReadFile("wall.jpg");
    BuildTexturedPair(Path("wall.jpg"));
    Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_TRANSPARENCY, 0.25f);
    Tsrn_Set_KML_Folder("<A & B>", "about");
    Tsrn_Set_KML_ModelEx(48.123456789012, -9, 3, TSRN_KML_ABSOLUTE, 10, 20, 30, 1, 2, 3);
    Tsrn_Set_KML_LookAt(1, 2, 3, TSRN_KML_CLAMP_TO_SEA_FLOOR, 4, 5, 6);
    const ModelSnapshot before = Snapshot();
    const std::string archive = Write();
    const Members members = Unzip(archive);
    ASSERT_THAT(members, ElementsAre(Key("doc.kml"), Key("Models/house.dae"), Key("Models/Images/wall.jpg")));
    EXPECT_THAT(members[1].second, HasSubstr("<init_from>../Models/Images/wall.jpg</init_from>"));
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS), 0);

    // With the file gone and the settings cleared, whatever the read brings back can only come
    // from the archive.
    std::filesystem::remove(Path("wall.jpg"));
    g_TsrnBase->model().kml = {};
    ASSERT_TRUE(Read(archive));
    EXPECT_TRUE(SameGeometry(Snapshot(), before, {.uvs = true}));
    EXPECT_EQ(Snapshot().layer("Cube").transparency, 0.25f);
    EXPECT_TRUE(g_TsrnBase->LoadTextureImage(Snapshot().layer("Box").texture, picture));
    std::array<double, 9> v{};
    unsigned mode = 0;
    Tsrn_Get_KML_Model(&v[0], &v[1], &v[2], &mode, &v[3], &v[4], &v[5], &v[6], &v[7], &v[8]);
    EXPECT_THAT(v, ElementsAre(48.123456789012, -9, 3, 10, 20, 30, 1, 2, 3));
    EXPECT_EQ(mode, TSRN_KML_ABSOLUTE);
    EXPECT_EQ(kml().folder.name, "<A & B>");
    EXPECT_EQ(kml().lookAtRange, 6);
    EXPECT_EQ(Unzip(Write()).back(), Members::value_type("Models/wall.jpg", image));
}

TEST_F(KmzTest, TheViewShowsATextureFromTheArchive) {
    TMy_Bitmap picture = NewEmbeddedImageBitmap(2, 2, false);
    // Bytes 1 and 4 are the middle ones of a row's two three-byte pixels, so both are green
    // whether red or blue comes first.
    for (int row = 0; row < 2; ++row) picture.ScanLine(row)[1] = picture.ScanLine(row)[4] = 255;
    g_TsrnBase->model().embeddedImages.NewEmbeddedImage("green.png").bitmap = picture;
    AddMesh("Wall", WallMesh(0));
    Tsrn_TransferDone();
    Tsrn_SetTextureName("Wall", (std::string(kEmbeddedImageFolder) + "green.png").c_str());
    const std::string archive = Write();
    StartGlView();
    ASSERT_TRUE(Read(archive));
    Tsrn_ViewFront();
    EXPECT_EQ(PixelAt(GlPicture()), (PixelColor{0, 255, 0}));
}

TEST_F(KmzTest, NamesakeTexturesAreNumberedAndMissingOnesLeftOut) {
    const std::string paths[] = {WriteFile("a/wall.jpg", "one"), WriteFile("b/wall.jpg", "two"), Path("a/wall.jpg"),
                                 Path("gone.jpg")};
    for (int i = 0; i < 4; ++i) AddMesh(std::to_string(i), WithUvs(BoxMesh()));
    Tsrn_TransferDone();
    for (int i = 0; i < 4; ++i) Tsrn_SetTextureName(std::to_string(i).c_str(), paths[i].c_str());
    // The 0 turns the model folder off, so the model lies at the root and its image paths need no
    // step up. The slashes around Pictures are stripped.
    Tsrn_Set_KML_ModelImage_Folders(0, "unused", 1, "\\Pictures/");
    const Members members = Unzip(Write());
    ASSERT_THAT(members, ElementsAre(Key("doc.kml"), Key("house.dae"), testing::Pair("Pictures/wall.jpg", "one"),
                                     testing::Pair("Pictures/wall_1.jpg", "two")));
    EXPECT_THAT(members[1].second, HasSubstr("<init_from>Pictures/wall_1.jpg</init_from>"));
}

TEST_F(KmzTest, PacksOnlyImageFilesAndEachOnce) {
    // The second path is another spelling of the first. Neither file holds a picture, so it is the
    // name that lets wall.jpg in and keeps key.pem out.
    const std::string paths[] = {WriteFile("wall.jpg", "one"), Path("./wall.jpg"), WriteFile("key.pem", "secret")};
    for (int i = 0; i < 3; ++i) AddMesh(std::to_string(i), WithUvs(BoxMesh()));
    Tsrn_TransferDone();
    for (int i = 0; i < 3; ++i) Tsrn_SetTextureName(std::to_string(i).c_str(), paths[i].c_str());
    EXPECT_THAT(Unzip(Write()), ElementsAre(Key("doc.kml"), Key("Models/house.dae"), Key("Models/Images/wall.jpg")));
}

TEST_F(KmzTest, PlacementTurnsVerticesAndNormalsOnRequest) {
    // The KML has no Link, old.dae is no COLLADA document and DOC.KML is in capitals; the read
    // must still take the later model and find the placement.
    const std::string archive =
        Zip({{"old.dae", "unread"},
             {"DOC.KML", Kml("<Location><altitude>10</altitude></Location><Orientation><heading>90</heading>")},
             {"m.dae", kTriangle}});
    ASSERT_TRUE(Read(archive));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 0}));
    EXPECT_EQ(kml().placemark.name, "R&D ");
    Tsrn_WriteFlag(TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT, 1);
    ASSERT_TRUE(Read(archive));
    // A heading of 90 degrees turns clockwise and takes (x, y) to (y, -x): bounds of 0 to 1 by 0
    // to 2 become 0 to 2 by -1 to 0, and the altitude lifts them to 10.
    EXPECT_TRUE(HasBounds(Snapshot(), {0, -1, 10}, {2, 0, 10}));
    EXPECT_TRUE(Near(Snapshot().triangles.at(0)[0].normal, {0, -0.7071f, 0.7071f}));
    // Mirroring alone would make this triangle face -z, so the order of its corners has to be
    // reversed with it.
    ASSERT_TRUE(Read(Zip({{"doc.kml", Kml("<Scale><x>-1</x></Scale>")}, {"m.dae", kTriangle}})));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 1}));
}

TEST_F(KmzTest, TheModelFolderNeverLeadsOutOfAnArchive) {
    const std::pair<std::string, std::string> cases[] = {
        {"/files/3d/m.dae", "files/3d"}, {"a/m.dae", ""},    {"../../x/m.dae", ""},
        {"x\\..\\../m.dae", ""},         {"c:/x/m.dae", ""}, {"//x/m.dae", ""}};
    // A LookAt that is never closed holds a whole placemark with its own link; inner must not
    // become the model folder.
    const std::string distractions =
        "<LookAt><Folder><Placemark><Model><Link><href>inner/m.dae</href></Link></Model>"
        "</Placemark></Folder>";
    for (const auto& [link, folder] : cases) {
        ASSERT_TRUE(
            Read(Zip({{"doc.kml", Kml(Element("Link", Element("href", link)), distractions)}, {"m.dae", kTriangle}})));
        EXPECT_EQ(kml().modelFolder.name, folder) << link;
    }
}

TEST_F(KmzTest, TheAttributesThatAMacAddsAreNeitherModelNorImage) {
    ASSERT_TRUE(Read(Zip({{"m.dae", kTriangle}, {"__MACOSX/._m.dae", "Mac OS X"}, {"__MACOSX/._m.jpg", "Mac OS X"}})));
    EXPECT_TRUE(g_TsrnBase->model().embeddedImages.empty());
}

TEST_F(KmzTest, ADamagedImageIsLeftOutAndADamagedModelFailsTheRead) {
    ScriptedUser user;
    const std::string archive = Zip({{"wall.jpg", "picture"}, {"m.dae", kTriangle}});
    // One byte changes but no length does, so the archive keeps its structure while the member's
    // checksum no longer fits.
    const auto damaged = [&](std::string_view text) {
        return std::string(archive).replace(archive.find(text), 1, "?");
    };
    EXPECT_TRUE(Read(damaged("picture")));
    EXPECT_TRUE(g_TsrnBase->model().embeddedImages.empty());
    EXPECT_FALSE(Read(damaged("Z_UP")));
    // Half an archive lacks the central directory at its end. This read fails without a message,
    // hence two messages for three damaged archives.
    EXPECT_FALSE(Read(archive.substr(0, archive.size() / 2)));
    EXPECT_THAT(user.messages, ElementsAre("Operation Aborted: unzip Image buffer size too small",
                                           "Operation Aborted: unzip DAE buffer size too small"));
}

TEST_F(KmzTest, AHostileArchiveAsksOneQuestionAndTakesLittleMemory) {
    std::string archive = Zip({{"a.jpg", "picture"}, {"b.jpg", "picture"}, {"m.dae", kTriangle}});
    for (std::size_t at; (at = archive.find("picture")) != archive.npos;) archive[at] = '?';
    ScriptedUser user;
    EXPECT_TRUE(Read(archive));
    EXPECT_EQ(user.messages.size(), 1);

    // Deflate packs a run of one byte about a thousandfold, so some 300 kB of archive stand for
    // 300 MB of image. The image is left out and the model still read.
    constexpr std::size_t kBombSize = 300'000'000;
    archive.clear();
    OutputFile out(std::make_unique<StringSink>(archive));
    {
        ZipWriter zip(out, ZipWriter::Method::Deflate);
        zip.Add("bomb.jpg", [](OutputFile& to) { to.Put(std::string(kBombSize, '0')); });
        zip.Add("m.dae", [](OutputFile& to) { to.Put(kTriangle); });
    }
    out.Close();
    EXPECT_TRUE(Read(archive));
    EXPECT_TRUE(g_TsrnBase->model().embeddedImages.empty());
}

TEST_F(KmzTest, AnAbortedWriteAndABufferWriteMakeNoFile) {
    BuildBox();
    std::string buffer(Tsrn_PreBufferWrite(TSRN_WRITE_KMZ), '\0');
    Tsrn_BufferWrite(TSRN_WRITE_KMZ, 1, buffer.data(), static_cast<int>(buffer.size()));
    EXPECT_THAT(Unzip(buffer), ElementsAre(Key("doc.kml"), Key("Models/bufferwrite.dae")));
    EXPECT_FALSE(std::filesystem::exists("bufferwrite.kmz"));

    ScriptedUser user;
    // The user stops the write at its second check; nothing written by then may stay in the test's
    // folder.
    user.escapeAtCheck = 2;
    Write();
    EXPECT_TRUE(std::filesystem::is_empty(folder()));
}

TEST_F(KmzTest, MembersAreNamedInUtf8AsTheDocumentsNameThem) {
    BuildTexturedPair(WriteFile("t\xFCr.jpg", "image"));
    const std::string archive = Write();
    EXPECT_EQ(Unzip(archive).back().first, "Models/Images/t\xC3\xBCr.jpg");
    // Bytes 6 and 7 of a local file header are its flags, low byte first. Bit 11, 0x0800, declares
    // UTF-8 names, so the high byte is 0x08.
    constexpr std::size_t kHighByteOfFlags = 7;
    EXPECT_EQ(archive.at(kHighByteOfFlags), 0x08);
    ASSERT_TRUE(Read(archive));
    EXPECT_EQ(Unzip(Write()).back().second, "image");
}

TEST_F(KmzTest, KeepsWhichLayersAreDoubleSided) {
    BuildTexturedPair("");
    Tsrn_SetMaterial_I1("Cube", TSRN_MATERIAL_DOUBLE_SIDED, 1);
    ASSERT_TRUE(Read(Write()));
    for (const std::string layer : {"Box", "Cube"}) {
        int doubleSided = -1;
        Tsrn_GetMaterial_I1(layer.c_str(), TSRN_MATERIAL_DOUBLE_SIDED, &doubleSided);
        EXPECT_EQ(doubleSided, layer == "Cube");
    }
}

}  // namespace
}  // namespace tsrn::test
