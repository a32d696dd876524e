#pragma once

#include <cstdint>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/expansion_budget.h"
#include "formats/vrml/read/vrml_lexer.h"
#include "formats/vrml/read/vrml_vocabulary.h"

namespace tsrn::vrml {

struct Definition;

/// The DEF names of a file, or of the body of one PROTO instance.
using DefNames = std::unordered_map<std::string, std::shared_ptr<Definition>>;

/// What all stages of one read share: where it stands, how much it may still make, and how it gives up.
struct Reading {
    TTsrnBase& state;
    ExpansionBudget budget;

    // Of the file being parsed, which may be an inline one.
    Version version = Version::Two;
    std::string_view text{};
    Lexer* lexer = nullptr;     ///< Over that text or a part of it.
    DefNames* names = nullptr;  ///< Those of the lexer's text.

    bool Failed() const;

    /// Ends the read with a message that names the line. Only the first is shown.
    void Fail(std::string_view problem, std::string_view caption = "VRML Error",
              std::source_location place = std::source_location::current());
    void FailForMemory(std::source_location place = std::source_location::current()) {
        Fail("Out of memory", "VRML Error", place);
    }

    /// Ends the read, and is false, when the budget does not cover the cost.
    bool Spend(std::uint64_t cost, std::source_location place = std::source_location::current());
};

}  // namespace tsrn::vrml
