#pragma once

#include <ctime>
#include <string>

namespace tsrn {

/// UTC as XML scene files stamp it: "2026-12-19T11:38:32Z".
std::string FormatIsoTimeUtc(std::time_t time = std::time(nullptr));

/// Local time with English names, for the headers of written files: "Sat Dec 19 11:38:32 2026".
std::string FormatCurrentDateTime(std::time_t time = std::time(nullptr));

}  // namespace tsrn
