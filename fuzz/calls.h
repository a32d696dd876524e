// The target whose input is a script of calls over the whole interface, one to a line:
//
//     Sample nested_groups.cob 1e-9
//     WriteFlag 155 1
//     DivideTriangles #0 2
//
// A line names an export without its "Tsrn_", and gives a word for each parameter. "#2" is the name of the third
// layer, "?2" the one it had after the last `Sample`, and "null" a null pointer. An array is filled from its word.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace tsrn::fuzz {

/// Makes the calls, with the files in a new folder within `folder`. The library runs before and after.
void RunCalls(std::string_view script, const std::filesystem::path& folder);

/// The script with a call added, dropped, repeated or given other arguments.
std::string MutateCalls(std::string_view script, unsigned seed);

}  // namespace tsrn::fuzz
