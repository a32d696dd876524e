#pragma once

#include <string>

namespace tsrn {
class OutputFile;
class TTsrnBase;
}  // namespace tsrn

namespace tsrn::rwx {

/// The model in the structure that the options ask for.
void WriteScript(TTsrnBase& state, OutputFile& out, const std::string& path);

}  // namespace tsrn::rwx
