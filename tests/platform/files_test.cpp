/*
 * Tests loading and replacing files on the real file system, in the folder of the fixture. Loading
 * goes through FileContents; a large file is read in place, so the tests shorten it underneath and
 * watch what becomes of the SIGBUS. Writing goes through OutputFile, which leaves its target alone
 * until Commit or CommitAll. The renameat2 defined here serves the whole test program, with
 * g_canExchange deciding whether it works.
 */
#include "platform/files.h"

#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "platform/file_mapping.h"
#include "platform/user.h"
#include "support/file_pieces.h"
#include "support/library_test.h"

namespace {

// Shared by the whole program, so a test that clears it must set it again before it ends.
bool g_canExchange = true;

}  // namespace

/// Takes the place of the system's, so that a test can have one that does not exchange names.
extern "C" int renameat2(int oldFolder, const char* oldName, int newFolder, const char* newName, unsigned flags) {
    // Goes straight to the kernel, because calling renameat2 by name would call this function
    // again.
    if (g_canExchange) return static_cast<int>(syscall(SYS_renameat2, oldFolder, oldName, newFolder, newName, flags));
    // EINVAL is how the kernel answers when a file system does not support the flags.
    errno = EINVAL;
    return -1;
}

namespace tsrn::platform {
namespace {

using testing::ElementsAre;
using Files = test::LibraryTest;

TEST_F(Files, LoadsSmallLargeAndEmptyFilesButNothingElse) {
    // 5 << 20 is 5 MiB, the size these tests use for a large file.
    for (const std::size_t size : {0, 10, 5 << 20}) {
        const std::string bytes = std::string(size, 'x') + (size ? "end" : "");
        const auto contents = FileContents::Load(WriteFile("file", bytes));
        ASSERT_TRUE(contents);
        // Released pages must come back with the same bytes when the text is compared afterwards.
        contents->ReleasePages(size);
        EXPECT_TRUE(contents->text() == bytes);
    }
    // Opening a pipe that has no writer would normally block, and /dev/zero never ends, so both
    // have to be refused without being read.
    ASSERT_EQ(mkfifo(Path("pipe").c_str(), 0600), 0);
    for (const std::string& path : {Path("missing"), Path(""), Path("pipe"), std::string("/dev/zero")}) {
        EXPECT_FALSE(FileContents::Load(path)) << path;
    }
}

TEST_F(Files, AFileShortenedUnderItsReaderGivesZerosAndOtherBusErrorsReachTheHost) {
    // A signal handler may write only this kind of variable, and a lambda that converts to a plain
    // function pointer cannot capture a local one.
    static volatile std::sig_atomic_t heard;
    heard = 0;
    const auto hostHandler = +[](int) { heard = 1; };
    const auto original = std::signal(SIGBUS, hostHandler);
    {
        const std::string path = WriteFile("file", std::string(5 << 20, 'x'));
        const auto contents = FileContents::Load(path);
        const unsigned losses = MappedFileLosses();
        // Pages wholly beyond the new end now raise SIGBUS when touched. The reader sees zeros
        // there, so just the first 100 bytes still count as 'x', and the loss counter tells that
        // data is missing.
        std::filesystem::resize_file(path, 100);
        EXPECT_EQ(std::ranges::count(contents->text(), 'x'), 100);
        EXPECT_GT(MappedFileLosses(), losses);
        EXPECT_FALSE(heard);
        // This signal does not come from a mapped file, so it has to be passed on to the handler
        // that the host installed earlier.
        std::raise(SIGBUS);
        EXPECT_TRUE(heard);
    }
    // signal returns the handler it replaces. The contents were destroyed at the end of the block
    // above, and by then the host's handler must be the current one.
    EXPECT_EQ(std::signal(SIGBUS, original), hostHandler);
}

TEST_F(Files, AFaultOfTheHostStillEndsItAfterItsOneShotReport) {
    // EXPECT_EXIT runs this in a child process, so neither the crash nor the changed signal
    // handling touches the other tests.
    const auto crash = [&] {
        struct sigaction once{};
        once.sa_handler = [](int) { std::ignore = write(STDERR_FILENO, "report", 6); };
        // The handler is good for one signal; after it the default action applies, which ends the
        // process.
        once.sa_flags = static_cast<int>(SA_RESETHAND);
        sigaction(SIGBUS, &once, nullptr);
        // If the fault were repeated forever, the alarm would end the child with another signal
        // and the test would fail instead of hanging.
        alarm(20);
        // Kept alive so that the library's own SIGBUS handling is active when the fault comes.
        const auto held = FileContents::Load(WriteFile("file", std::string(5 << 20, 'x')));
        // The file in memory is empty, so even the first byte of its mapping lies past the end and
        // faults.
        const void* beyondTheEnd = mmap(nullptr, 1, PROT_READ, MAP_PRIVATE, memfd_create("empty", 0), 0);
        return *static_cast<const volatile char*>(beyondTheEnd);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGBUS), "report");
}

TEST_F(Files, AThreadThatBlocksSignalsGetsACopy) {
    const std::string path = WriteFile("file", std::string(5 << 20, 'x'));
    std::thread([&] {
        sigset_t all;
        sigfillset(&all);
        // A thread that blocks SIGBUS cannot have the fault handled: the kernel would end the
        // process. Load must therefore copy the file, and the last byte survives the shortening.
        pthread_sigmask(SIG_BLOCK, &all, nullptr);
        const auto contents = FileContents::Load(path);
        std::filesystem::resize_file(path, 100);
        EXPECT_EQ(contents->text().back(), 'x');
    }).join();
}

TEST_F(Files, AReadFailsWhenItsFileIsShortened) {
    struct Shortener : User {
        std::string path;
        // The read asks about Escape as it goes, which lets the file be cut to 1 MiB midway. A
        // successful truncate gives 0 and so "not pressed"; the read fails because of the lost
        // data, not because it was cancelled.
        bool PressedEscape() override { return truncate(path.c_str(), 1 << 20) != 0; }
    } shortener;
    shortener.path = WriteFile("a.obj", "v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n" + test::Repeated("v 1 2 3\n", 1 << 20));
    SetStandInUser(&shortener);
    EXPECT_FALSE(Tsrn_Read(TSRN_READ_WAVEFRONT, shortener.path.c_str(), 1));
    SetStandInUser(nullptr);
    // The shortened file is valid by itself, as its triangle stands at the very start.
    EXPECT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, shortener.path.c_str(), 1));
}

TEST_F(Files, OutputReplacesItsTargetOnlyWhenCommitted) {
    const std::string path = WriteFile("out", "old");
    // The temporary is destroyed at the end of this statement without a commit, so its text is
    // dropped.
    OutputFile::Create(path)->Write(std::string(100000, 'x'));
    EXPECT_EQ(ReadFile("out"), "old");

    const auto file = OutputFile::Create(path);
    file->Write("....tail");
    // Writing from the start again replaces the four dots and leaves the tail in place.
    file->Seek(0);
    file->Write("head");
    EXPECT_EQ(ReadFile("out"), "old");
    EXPECT_TRUE(file->Commit());
    EXPECT_EQ(ReadFile("out"), "headtail");
    // The working file must be gone too.
    EXPECT_THAT(ListFolder(folder()), ElementsAre("out"));
}

TEST_F(Files, OutputsAppearTogetherOrNotAtAll) {
    for (const auto& [canExchange, fails] : {std::pair{true, true}, {true, false}, {false, true}, {false, false}}) {
        g_canExchange = canExchange;
        std::filesystem::remove_all(folder());
        WriteFile("old", "old");
        WriteFile("folder", "");
        std::vector<std::unique_ptr<OutputFile>> files;
        for (const char* name : {"old", "new", "folder", "last"}) {
            files.push_back(OutputFile::Create(Path(name)));
            files.back()->Write("text");
        }
        // The third target was a plain file when its output was created. A folder put in its place
        // makes the commit fail after "old" and "new" had their turn, so both have to be undone.
        std::filesystem::remove(Path("folder"));
        if (fails) CreateFolder(Path("folder"));
        EXPECT_EQ(OutputFile::CommitAll(files), !fails);
        // Dropping the outputs removes their working files, which would otherwise be counted
        // below. A failure leaves "old" and the folder, a success the four outputs.
        files.clear();
        EXPECT_EQ(ReadFile("old"), fails ? "old" : "text");
        EXPECT_EQ(ListFolder(folder()).size(), fails ? 2u : 4u);
    }
    g_canExchange = true;
}

TEST_F(Files, OutputKeepsLinksAndPermissions) {
    namespace fs = std::filesystem;
    fs::permissions(WriteFile("real", "old"), fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("real", Path("link"));
    // The text must land in the file behind the link, and the file that replaces it must take over
    // its permissions.
    EXPECT_TRUE(WriteWholeFile(Path("link"), "new"));
    EXPECT_EQ(ReadFile("real"), "new");
    EXPECT_EQ(fs::status(Path("real")).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Files, OutputLeavesAFileToItsOwnerAndGroup) {
    constexpr uid_t kOwner = 12345;
    constexpr gid_t kGroup = 23456;
    const std::string path = WriteFile("out", "old");
    if (chown(path.c_str(), kOwner, kGroup) != 0) GTEST_SKIP() << "Only the superuser can give a file away.";
    // User 7 may write too.
    const std::string list(
        "\2\0\0\0"
        "\1\0\6\0\0\0\0\0"
        "\2\0\6\0\7\0\0\0"
        "\4\0\4\0\0\0\0\0"
        "\20\0\6\0\0\0\0\0"
        "\40\0\0\0\0\0\0\0",
        44);
    constexpr const char* kAccessList = "system.posix_acl_access";
    // New files in this folder inherit the default list. The round without a list thus shows that
    // the inherited one is removed again.
    setxattr(folder().c_str(), "system.posix_acl_default", list.data(), list.size(), 0);
    for (const bool hasList : {true, false}) {
        // Not every file system stores access lists; without them only the second round counts.
        if (hasList && setxattr(path.c_str(), kAccessList, list.data(), list.size(), 0) != 0) continue;
        if (!hasList) removexattr(path.c_str(), kAccessList);
        // Comes last because setting an access list also changes the permission bits.
        chmod(path.c_str(), 0660);
        EXPECT_TRUE(WriteWholeFile(path, "new"));

        struct stat status{};
        stat(path.c_str(), &status);
        const std::array access{status.st_uid, status.st_gid, status.st_mode & 0777u};
        EXPECT_THAT(access, ElementsAre(kOwner, kGroup, 0660u));
        std::string kept(100, '?');
        EXPECT_EQ(getxattr(path.c_str(), kAccessList, kept.data(), kept.size()), hasList ? 44 : -1);
    }
}

TEST_F(Files, OutputPassesOverAnyNumberOfLeftovers) {
    // These names carry the id of this process, as if it had left them behind. The output has to
    // find a free name and leave the 1000 files alone, which makes 1001 with "out".
    for (int number = 0; number < 1000; ++number) WriteFile(fmt::format(".tsrn-{}-{}", getpid(), number), "");
    EXPECT_TRUE(WriteWholeFile(Path("out"), "text"));
    EXPECT_EQ(ListFolder(folder()).size(), 1001u);
}

TEST_F(Files, OutputReportsWhatCannotBeWritten) {
    // The third name is longer than the 255 bytes Linux file systems usually allow. /dev/full can
    // be opened but fails on writing, so that error must be reported as well.
    for (const std::string& path :
         {Path("no/folder"), Path(""), Path(std::string(300, 'n')), std::string("/dev/full")}) {
        EXPECT_FALSE(WriteWholeFile(path, "text")) << path;
    }
}

}  // namespace
}  // namespace tsrn::platform
