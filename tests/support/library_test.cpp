/*
 * Gives each test a running library and a temporary folder, and takes both away afterwards; the
 * file helpers work inside that folder.
 */
#include "support/library_test.h"

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "platform/desktop.h"

namespace tsrn::test {

LibraryTest::LibraryTest() {
    std::string name = std::filesystem::temp_directory_path() / "tsrn-Test-XXXXXX";
    // mkdtemp replaces the X's in place, so `name` is the real folder only after this call.
    if (!mkdtemp(name.data())) throw std::runtime_error("cannot make " + name);
    folder_ = name;
    AllowWindows(false);
    EXPECT_EQ(Tsrn_Start(), 1);
}

LibraryTest::~LibraryTest() {
    Tsrn_Stop();
    // With an error code remove_all reports failure without throwing, which a destructor must not
    // do.
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
}

std::string LibraryTest::WriteFile(std::string_view name, std::string_view bytes) const {
    const std::filesystem::path path = folder_ / name;
    std::filesystem::create_directories(path.parent_path());
    // The temporary stream closes at the end of the statement, so the bytes are in the file before
    // its path is returned.
    std::ofstream(path, std::ios::binary) << bytes;
    return path;
}

std::string LibraryTest::ReadFile(std::string_view name) const {
    std::ostringstream bytes;
    bytes << std::ifstream(folder_ / name, std::ios::binary).rdbuf();
    return bytes.str();
}

std::string SourcePath(std::string_view name) {
    return std::filesystem::path(TSRN_SOURCE_DIR) / name;
}

}  // namespace tsrn::test
