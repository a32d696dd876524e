#include "platform/files.h"

#include <sys/stat.h>

#include "support/library_test.h"

namespace tsrn::platform {
namespace {

using testing::ElementsAre;
using Files = test::LibraryTest;

TEST_F(Files, LoadsSmallLargeAndEmptyFilesButNothingElse) {
    for (const std::size_t size : {0, 10, 5 << 20}) {
        const std::string bytes = std::string(size, 'x') + (size ? "end" : "");
        const auto contents = FileContents::Load(WriteFile("file", bytes));
        ASSERT_TRUE(contents);
        contents->ReleasePages(size);
        EXPECT_TRUE(contents->text() == bytes);
    }
    ASSERT_EQ(mkfifo(Path("pipe").c_str(), 0600), 0);
    for (const std::string& path : {Path("missing"), Path(""), Path("pipe"), std::string("/dev/zero")}) {
        EXPECT_FALSE(FileContents::Load(path)) << path;
    }
}

TEST_F(Files, OutputReplacesItsTargetOnlyWhenCommitted) {
    const std::string path = WriteFile("out", "old");
    OutputFile::Create(path)->Write(std::string(100000, 'x'));
    EXPECT_EQ(ReadFile("out"), "old");

    const auto file = OutputFile::Create(path);
    file->Write("....tail");
    file->Seek(0);
    file->Write("head");
    EXPECT_EQ(ReadFile("out"), "old");
    EXPECT_TRUE(file->Commit());
    EXPECT_EQ(ReadFile("out"), "headtail");
    EXPECT_THAT(ListFolder(folder()), ElementsAre("out"));
}

TEST_F(Files, OutputKeepsLinksAndPermissions) {
    namespace fs = std::filesystem;
    fs::permissions(WriteFile("real", "old"), fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("real", Path("link"));
    EXPECT_TRUE(WriteWholeFile(Path("link"), "new"));
    EXPECT_EQ(ReadFile("real"), "new");
    EXPECT_EQ(fs::status(Path("real")).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Files, OutputReportsWhatCannotBeWritten) {
    for (const std::string& path :
         {Path("no/folder"), Path(""), Path(std::string(300, 'n')), std::string("/dev/full")}) {
        EXPECT_FALSE(WriteWholeFile(path, "text")) << path;
    }
}

TEST_F(Files, ResolvesNamesFromOtherSystems) {
    const std::string wood = WriteFile("Maps/Wood.PNG", "");
    for (const std::string& name :
         {std::string("Maps/Wood.PNG"), std::string("maps\\wood.png"), std::string("c:MAPS\\\\wood.png"),
          std::string(".\\maps\\..\\maps\\wood.png"), "D:" + Path("maps\\wood.png")}) {
        EXPECT_TRUE(IsSameFile(ResolveFileName(name, Path("")).value_or(""), wood)) << name;
    }
    EXPECT_EQ(ResolveFileName("wood.png", Path("maps\\")), wood);
    const std::string exact = WriteFile("Maps/wood.png", "");
    EXPECT_EQ(ResolveFileName("maps\\wood.png", Path("")), exact);
    for (const char* name : {"", "maps", "maps/", "maps/oak.png"})
        EXPECT_FALSE(ResolveFileName(name, Path(""))) << name;
}

}  // namespace
}  // namespace tsrn::platform
