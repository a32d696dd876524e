#include "support/comma_locale.h"

#include <clocale>
#include <cstdlib>
#include <fstream>

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace tsrn::test {

CommaLocale::CommaLocale(const std::filesystem::path& folder) {
    const std::string name = folder / "comma";
    std::ofstream(name + ".txt")
        << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3\nEND LC_NUMERIC\n";
    // localedef complains of the categories that are left out, and makes the locale all the same.
    EXPECT_NE(std::system(fmt::format("localedef --force --quiet -i '{0}.txt' '{0}'", name).c_str()), -1);
    setenv("LOCPATH", folder.c_str(), 1);
    EXPECT_NE(std::setlocale(LC_NUMERIC, "comma"), nullptr);
    unsetenv("LOCPATH");
    EXPECT_STREQ(std::localeconv()->decimal_point, ",");
}

CommaLocale::~CommaLocale() {
    std::setlocale(LC_NUMERIC, "C");
}

}  // namespace tsrn::test
