// A full disk, names that are taken, and a process without a free descriptor.
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

#include "platform/font.h"
#include "platform/gl_context.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

namespace fs = std::filesystem;

// Lowers a resource limit of the process while it lives. Just the soft limit changes, as a process
// without privileges may raise that again up to the hard one, but could not undo a lowered hard
// limit.
class ScopedLimit {
public:
    ScopedLimit(int resource, rlim_t value) : resource_(resource) {
        getrlimit(resource_, &former_);
        const rlimit lowered{value, former_.rlim_max};
        setrlimit(resource_, &lowered);
    }
    ScopedLimit(const ScopedLimit&) = delete;
    ScopedLimit& operator=(const ScopedLimit&) = delete;
    ~ScopedLimit() { setrlimit(resource_, &former_); }

private:
    int resource_;
    rlimit former_{};
};

// POSIX has dup return the lowest free number, so the numbers below it are in use. RLIMIT_NOFILE
// is one above the highest number allowed: if 5 is the lowest free, a limit of 5 lets nothing be
// opened, and 6 lets one file be open at a time.
rlim_t LowestFreeDescriptor() {
    const int descriptor = dup(STDERR_FILENO);
    close(descriptor);
    return descriptor;
}

class SystemLimits : public LibraryTest {
protected:
    /// A box whose texture, which is larger than any file that describes the box, only the model holds.
    void ReadEmbeddedTexture() {
        // The file has 120,002 bytes, the two letters included.
        BuildTexturedPair(WriteFile("in/t.bmp", "BM" + std::string(kTextureSize, 'x')));
        Tsrn_Write(TSRN_WRITE_KMZ, Path("in/box.kmz").c_str(), 1);
        ASSERT_EQ(Tsrn_Read(TSRN_READ_KMZ, Path("in/box.kmz").c_str(), 1), 1);
        fs::remove_all(Path("in"));
    }

    bool WritesObj() const {
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("out.obj").c_str(), 1);
        return fs::exists(Path("out.obj"));
    }

    static constexpr std::size_t kTextureSize = 120'000;
    ScriptedUser user;
};

TEST_F(SystemLimits, AWriteFailsWhenAnEmbeddedImageDoesNotFit) {
    ReadEmbeddedTexture();
    // By default this signal ends the process when a file grows past the limit. Ignored, it lets
    // the write fail with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    {
        const ScopedLimit limit(RLIMIT_FSIZE, kTextureSize / 2);
        EXPECT_FALSE(WritesObj());
    }
    // Neither the model file nor a part of the image may stay behind.
    EXPECT_TRUE(fs::is_empty(folder()));
    EXPECT_TRUE(WritesObj());
    EXPECT_GT(ReadFile("Images-out/t.bmp").size(), kTextureSize);
}

TEST_F(SystemLimits, AWriteFailsWhenASideFileCannotBeMade) {
    ReadEmbeddedTexture();
    // The first obstacle is a file where a folder is needed, the second makes a folder where a
    // file is needed.
    for (const fs::path obstacle : {"Images-out", "out.mtl/file"}) {
        WriteFile(obstacle.string(), "in the way");
        EXPECT_FALSE(WritesObj()) << obstacle;
        // Removes the first part of the path, so for the second obstacle the folder out.mtl goes
        // along with its content.
        fs::remove_all(folder() / *obstacle.begin());
        EXPECT_TRUE(fs::is_empty(folder())) << obstacle;
    }
}

TEST_F(SystemLimits, AWriteFailsWithoutADescriptorForTheImageThatItEmbeds) {
    fs::copy_file(SourcePath("fuzz/corpus/png/alpha.png"), Path("t.png"));
    BuildTexturedPair(Path("t.png"));
    for (const int format : {TSRN_WRITE_3D_METAFILE_BINARY, TSRN_WRITE_XGL, TSRN_WRITE_KMZ}) {
        Tsrn_Write(format, Path("whole").c_str(), 1);
        {
            // Leaves one descriptor, so the image cannot be opened while the output is.
            const ScopedLimit limit(RLIMIT_NOFILE, LowestFreeDescriptor() + 1);
            Tsrn_Write(format, Path("out").c_str(), 1);
        }
        EXPECT_FALSE(fs::exists(Path("out"))) << format;
    }
}

TEST_F(SystemLimits, OpenGlStartsOnceThereAreDescriptorsAgain) {
    {
        const ScopedLimit limit(RLIMIT_NOFILE, LowestFreeDescriptor());
        EXPECT_FALSE(GlContext::Create(0, {1, 1}));
    }
    EXPECT_TRUE(GlContext::Create(0, {1, 1}));
}

TEST_F(SystemLimits, TextWorksOnceThereAreDescriptorsAgain) {
    // The sanitizer needs descriptors the first time that it checks a type.
    ASSERT_EQ(Tsrn_TTF_To3D("A"), 1);
    ForgetFonts();
    {
        // Descriptors that are already open keep working under a limit of 0, but no new one can be
        // had.
        const ScopedLimit limit(RLIMIT_NOFILE, 0);
        EXPECT_EQ(Tsrn_TTF_To3D("A"), 0);
    }
    EXPECT_EQ(Tsrn_TTF_To3D("A"), 1);
}

}  // namespace
}  // namespace tsrn::test
