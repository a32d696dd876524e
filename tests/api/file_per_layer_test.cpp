/*
 * Checks that the option for one file per layer gives the same files, by name and content, as
 * writing each layer alone. FilesWritten builds the same model anew for each run, writes it in one
 * of the two ways into an emptied folder and returns the contents by file name, and the test
 * compares the two maps.
 */
#include <chrono>
#include <map>

#include "io/formats.h"
#include "support/library_test.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono;

/// In the order of the list. Some become namesakes when a format cuts or tidies them.
constexpr const char* kNames[] = {"1st", "a-b", "a_b", "lines", "longer_than_sixteen_a", "longer_than_sixteen_b"};

class FilePerLayerTest : public LibraryTest {
protected:
    void BuildModel() {
        Tsrn_Stop();
        Tsrn_Start();
        double x = 0;
        for (const char* name : kNames) {
            ++x;
            if (name == kNames[3]) AddPolyline(name, {{0, 0, 0}, {x, 1, 2}}, false);
            // The first layer gets a grid and the others, except "lines", a box whose place and
            // height follow x. The fifth spans (5, 0, 0) to (6, 1, 5), so content that lands in
            // the wrong file shows up.
            if (name != kNames[3]) AddMesh(name, WithUvs(x < 2 ? GridMesh(2, 2) : BoxMesh({x, 0, 0}, {x + 1, 1, x})));
        }
        AddCloud(kNames[2], {{1, 2, 3}});
        // This makes a chain of three layers, in which one parent comes later in the list than its
        // child and the other earlier.
        Tsrn_SetLayerParent(kNames[1], kNames[5]);
        Tsrn_SetLayerParent(kNames[4], kNames[1]);
        Tsrn_TransferDone();
        Tsrn_MakeQuads();
        // The length is passed because the text contains zero bytes, at which the string would
        // otherwise end.
        const std::string onePixel("\0\0\2\0\0\0\0\0\0\0\0\0\1\0\1\0\30\0abc", 21);
        Tsrn_SetTextureName(kNames[1], WriteFile("one/t.tga", onePixel).c_str());
        Tsrn_SetTextureName(kNames[4], WriteFile("two/T.tga", onePixel).c_str());
    }

    static void WriteLayersByHand(int format, const fs::path& out) {
        for (const char* written : kNames) {
            // Exactly one layer is left switched on for each write.
            for (const char* name : kNames) Tsrn_SetLayerOutputFlag(name, name == written);
            Tsrn_Write(format, (out / (std::string(written) + ".out")).c_str(), 1);
        }
    }

    std::map<std::string, std::string> FilesWritten(int format, bool nested, bool byHand) {
        BuildModel();
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, nested);
        Tsrn_WriteFlag(TSRN_OPTION_RWX_STRUCTURE, nested ? 3 : 0);
        Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, !byHand);
        const fs::path out = folder() / "out";
        fs::remove_all(out);
        fs::create_directory(out);
        byHand ? WriteLayersByHand(format, out) : Tsrn_Write(format, (out / "all.out").c_str(), 1);
        std::map<std::string, std::string> files;
        for (const fs::path& file : fs::directory_iterator(out)) files[file.filename()] = ReadFile(file.string());
        return files;
    }
};

TEST_F(FilePerLayerTest, EachFileIsWhatItsLayerAloneWouldGive) {
    constexpr int kAttempts = 20;
    for (int format = 0; format < WriteNumberCount(); ++format) {
        if (format == TSRN_WRITE_BMP || format == TSRN_WRITE_CONTOUR_MAP) continue;
        for (const bool nested : {false, true}) {
            // Some files hold the time of day, by clocks that are a few milliseconds apart.
            for (int attempt = 0; attempt < kAttempts; ++attempt) {
                const auto start = floor<seconds>(system_clock::now() - 20ms);
                const auto together = FilesWritten(format, nested, false);
                const auto byHand = FilesWritten(format, nested, true);
                // A pair of runs is compared only if both fall within one second; otherwise the
                // files could differ by their time alone, and the pair is run again.
                if (floor<seconds>(system_clock::now()) != start) continue;
                EXPECT_EQ(together, byHand) << "format " << format << (nested ? ", nested" : "");
                break;
            }
        }
    }
}

}  // namespace
}  // namespace tsrn::test
