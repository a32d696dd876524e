/*
 * Formats times with fmt; the day of the month is a separate argument so that it prints without
 * padding.
 */
#include "core/date_text.h"

#include <fmt/chrono.h>

namespace tsrn {

std::string FormatIsoTimeUtc(std::time_t time) {
    return fmt::format("{:%Y-%m-%dT%H:%M:%S}Z", fmt::gmtime(time));
}

std::string FormatCurrentDateTime(std::time_t time) {
    const std::tm local = fmt::localtime(time);
    return fmt::format("{0:%a %b} {1} {0:%H:%M:%S %Y}", local, local.tm_mday);
}

}  // namespace tsrn
