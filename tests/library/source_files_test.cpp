// A write replaces no file that the model came from, unless the caller named it.
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::AllOf;
using testing::HasSubstr;

// Reads a small two-layer Wavefront model from disk, writes it out under names that collide with
// the files it came from, and then looks at those files and at where the new ones went. The
// fixture lays down part.mtl and part.obj and reads them first, so both count as sources when a
// test body begins. Write() passes a name in the test's folder to the library, and
// SourcesAreWhole() compares both sources byte for byte. Some tests expect the sources untouched,
// others expect them replaced because the caller named them.
constexpr std::string_view kObj =
    "mtllib part.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 1\nv 0 0 2\n"
    "usemtl Part\nf 1 2 3\nusemtl Lid\nf 1 2 4\n";
constexpr std::string_view kMtl = "newmtl Part\nKd 1 0 0\nnewmtl Lid\nKd 0 1 0\n";

class SourceFilesTest : public LibraryTest {
protected:
    SourceFilesTest() {
        // The library has to exist before the read, because the mtllib line of part.obj leads
        // there. That read is what makes both files sources.
        WriteFile("part.mtl", kMtl);
        EXPECT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("part.obj", kObj).c_str(), 1));
    }

    void Write(int format, std::string_view name) { Tsrn_Write(format, Path(name).c_str(), 1); }
    bool SourcesAreWhole() const { return ReadFile("part.obj") == kObj && ReadFile("part.mtl") == kMtl; }

    const ScriptedUser user;
};

TEST_F(SourceFilesTest, SideFilesStepAsideUnderAnySpelling) {
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    // The link leads back to the folder itself, so link/./part.mtx is the same file as part.mtx,
    // although the two strings differ.
    std::filesystem::create_directory_symlink(folder(), Path("link"));
    for (const char* name : {"part.mtx", "link/./part.mtx"}) {
        // Beside part.mtx the writer would put part.obj and part.mtl, which are both sources. Its
        // side files therefore add their extension to the whole main name.
        Write(TSRN_WRITE_VIEWPOINT, name);
        EXPECT_TRUE(SourcesAreWhole());
        EXPECT_THAT(ReadFile("part.mtx"), HasSubstr(R"(Path="part.mtx.obj")"));
        EXPECT_THAT(ReadFile("part.mtx.obj"), HasSubstr("mtllib part.mtx.mtl"));
        EXPECT_THAT(ReadFile("part.mtx.mtl"), HasSubstr("newmtl Lid"));
    }
    // copy.mtl is the name the library of copy.obj would get, and it leads to part.mtl. Writing
    // through the link would change the source.
    std::filesystem::create_symlink(Path("part.mtl"), Path("copy.mtl"));
    Write(TSRN_WRITE_WAVEFRONT, "copy.obj");
    EXPECT_TRUE(SourcesAreWhole());
    EXPECT_THAT(ReadFile("copy.obj"), HasSubstr("mtllib copy.obj.mtl"));
}

TEST_F(SourceFilesTest, ASideFileIsNotTheMainFile) {
    // Here the main file already has the name its library would get, so the library becomes
    // odd.mtl.mtl instead of overwriting it.
    Write(TSRN_WRITE_WAVEFRONT, "odd.mtl");
    EXPECT_THAT(ReadFile("odd.mtl"), HasSubstr("mtllib odd.mtl.mtl"));
    EXPECT_THAT(ReadFile("odd.mtl.mtl"), HasSubstr("newmtl Lid"));
}

TEST_F(SourceFilesTest, AnObjWrittenOverItsSourceTakesItsLibraryAlong) {
    // The second round writes over what the first one wrote, and the library's name must not
    // change on the way.
    for (int time = 0; time < 2; ++time) {
        Write(TSRN_WRITE_WAVEFRONT, "part.obj");
        // The \r pins the end of the name, so part.mtl.mtl would not match. It also shows that the
        // file is new, since kObj ends its lines with \n alone.
        EXPECT_THAT(ReadFile("part.obj"), HasSubstr("mtllib part.mtl\r"));
        EXPECT_NE(ReadFile("part.mtl"), kMtl);
    }
}

TEST_F(SourceFilesTest, AHardLinkIsNotTheSourceItself) {
    // Both names share one content, so a write into part.bak in place would change part.obj too.
    // The name has to get a file of its own.
    std::filesystem::create_hard_link(Path("part.obj"), Path("part.bak"));
    Write(TSRN_WRITE_WAVEFRONT, "part.bak");
    EXPECT_TRUE(SourcesAreWhole());
}

TEST_F(SourceFilesTest, TheFileOfALayerStepsAside) {
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    // With Lid renamed, part_1.obj belongs to that layer. The layer Part must keep off part.obj
    // and off part_1.obj, so it lands in part_2.obj.
    Tsrn_ChangeLayerName("Lid", "part_1");
    for (int time = 0; time < 2; ++time) {
        Write(TSRN_WRITE_WAVEFRONT, "part.obj");
        EXPECT_TRUE(SourcesAreWhole());
        EXPECT_THAT(ReadFile("part_1.obj"), HasSubstr("usemtl part_1\r"));
        EXPECT_THAT(ReadFile("part_2.obj"), AllOf(HasSubstr("mtllib part_2.mtl\r"), HasSubstr("usemtl Part\r")));
        EXPECT_THAT(ReadFile("part_2.mtl"), HasSubstr("newmtl Part\r"));
        // What the first round wrote is no source, so the second reuses part_1 and part_2 and does
        // not count on to part_3.
        EXPECT_EQ(ReadFile("part_3.obj"), "");
    }

    // An image that a layer uses is protected as well. The bitmap for Part steps aside to
    // part_2.bmp, and part.bmp keeps its text.
    Tsrn_SetTextureName("Part", WriteFile("part.bmp", "an image").c_str());
    Write(TSRN_WRITE_BMP, "any.bmp");
    EXPECT_EQ(ReadFile("part.bmp"), "an image");
    EXPECT_THAT(ReadFile("part_2.bmp"), testing::StartsWith("BM"));
}

TEST_F(SourceFilesTest, FilesThatGaveOneLayerEachAreWrittenBack) {
    const std::string triangle = "v 0 0 0\nv 1 0 0\nv 0 1 1\nf 1 2 3\n";
    const auto writePart = [&](const std::string& name, const std::string& library) {
        WriteFile(library, "newmtl a\nnewmtl b\nnewmtl c\n");
        return WriteFile(name + ".obj", "mtllib " + library + "\nusemtl " + name + "\n" + triangle);
    };
    // The files b and c share b.mtl, while a.mtl is read by a alone. The fourth path gave two
    // layers, not one.
    std::string paths[] = {writePart("a", "a.mtl"), writePart("b", "b.mtl"), writePart("c", "b.mtl"), Path("part.obj")};
    const auto readAndWriteBack = [&](int count) {
        char* names[] = {paths[0].data(), paths[1].data(), paths[2].data(), paths[3].data()};
        // A failed ASSERT leaves only this lambda, not the test around it.
        ASSERT_TRUE(Tsrn_Multi_Read(TSRN_READ_WAVEFRONT, count, 260, names, 1));
        Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
        // The last argument scales by 2, so the vertex at x = 1 comes out as 2.0. The name any.obj
        // is not where the layers are expected.
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("any.obj").c_str(), 2);
    };
    readAndWriteBack(3);
    for (const char* name : {"a.obj", "b.obj", "c.obj"}) EXPECT_THAT(ReadFile(name), HasSubstr("v 2.0 0 0\r"));
    EXPECT_THAT(ReadFile("a.obj"), HasSubstr("mtllib a.mtl\r"));
    // What another file has read too is not its own.
    EXPECT_THAT(ReadFile("b.obj"), HasSubstr("mtllib b.obj.mtl\r"));

    // This reads the files that the first call wrote, so x goes from 2 to 4. The two layers of
    // part.obj cannot both go back to one file, so it stays whole.
    readAndWriteBack(4);
    EXPECT_TRUE(SourcesAreWhole());
    EXPECT_THAT(ReadFile("a.obj"), HasSubstr("v 4.0 0 0\r"));
}

TEST_F(SourceFilesTest, InlinedFilesAreSourcesToo) {
    Write(TSRN_WRITE_VRML2, "lid.wrl");
    const std::string inlined = ReadFile("lid.wrl");
    // The world holds no geometry of its own, so both layers come from lid.wrl, which the caller
    // never named in the read.
    const std::string world = WriteFile("world.wrl", "#VRML V2.0 utf8\nInline { url \"lid.wrl\" }\n");
    Tsrn_WriteFlag(TSRN_OPTION_VRML_READ_INLINES, 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, world.c_str(), 1));
    ASSERT_THAT(Snapshot().names(), testing::UnorderedElementsAre("Lid", "Part"));
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    Write(TSRN_WRITE_VRML2, "any.wrl");
    EXPECT_EQ(ReadFile("lid.wrl"), inlined);
    EXPECT_THAT(ReadFile("lid_1.wrl"), HasSubstr("Lid"));
}

TEST_F(SourceFilesTest, TheyOutlastAToolButNotTheModel) {
    double extents[9], sizes[4];
    int counts[5];
    Tsrn_Get_Mesh_To_Landscape_Size(extents);
    ASSERT_TRUE(Tsrn_Calculate_Mesh_To_Landscape(0.25, 0.25, counts, sizes));
    // The conversion makes a new model out of the old one, yet part.mtl still counts as a source
    // and the library steps aside.
    Tsrn_Convert_Mesh_To_Landscape("", 0, 0);
    Write(TSRN_WRITE_WAVEFRONT, "part.txt");
    EXPECT_THAT(ReadFile("part.txt"), HasSubstr("mtllib part.txt.mtl"));

    // The cube came from no file, so after the clear part.obj is free to be written over.
    Tsrn_Clear();
    BuildCube();
    Write(TSRN_WRITE_VIEWPOINT, "part.mtx");
    EXPECT_THAT(ReadFile("part.mtx"), HasSubstr(R"(Path="part.obj")"));
}

}  // namespace
}  // namespace tsrn::test
