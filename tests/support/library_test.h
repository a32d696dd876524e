#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include <gmock/gmock.h>

#include "tsrn/tsrn.h"

namespace tsrn::test {

/// The fixture of most tests: the library is running as with no display, and the test has an empty folder of its own.
class LibraryTest : public testing::Test {
protected:
    LibraryTest();
    ~LibraryTest() override;

    const std::filesystem::path& folder() const { return folder_; }

    /// The path of a file in the test's folder.
    std::string Path(std::string_view name) const { return folder_ / name; }

    /// Makes a file in the test's folder, with any subfolder it names, and returns its path.
    std::string WriteFile(std::string_view name, std::string_view bytes) const;

    /// The bytes of a file in the test's folder, or at an absolute path; empty when there is none.
    std::string ReadFile(std::string_view name) const;

private:
    std::filesystem::path folder_;
};

/// The path of a file of the project, from its root: `SourcePath("examples/convert.c")`.
std::string SourcePath(std::string_view name);

}  // namespace tsrn::test
