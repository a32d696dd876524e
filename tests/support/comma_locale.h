#pragma once

#include <filesystem>

namespace tsrn::test {

/// While it lives, the process's locale writes numbers with a decimal comma, as a host's may.
class CommaLocale {
public:
    /// The locale is built in `folder`, since the machine need not have one.
    explicit CommaLocale(const std::filesystem::path& folder);
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;
    ~CommaLocale();
};

}  // namespace tsrn::test
