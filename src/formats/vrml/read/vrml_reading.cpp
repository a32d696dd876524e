/*
 * Gives up a read with a single message, be it for bad input or for a spent budget.
 */
#include "formats/vrml/read/vrml_reading.h"

#include "core/state.h"
#include "io/line_reader.h"

namespace tsrn::vrml {

bool Reading::Failed() const {
    return state.Failed();
}

void Reading::Fail(std::string_view problem, std::string_view caption, std::source_location place) {
    if (Failed()) return;
    // Lines are counted only now, from the start of the text to the lexer, which must stand inside
    // that text.
    LineReader lines(std::string_view(text.data(), lexer->position()));
    while (lines.ReadTextLine()) {
    }
    state.ReportFailure(fmt::format("Line: {}\n{}", lines.lineNumber(), problem), caption, MessageIcon::Error, place);
}

bool Reading::Spend(std::uint64_t cost, std::source_location place) {
    if (!budget.Spend(cost)) FailForMemory(place);
    return !Failed();
}

}  // namespace tsrn::vrml
