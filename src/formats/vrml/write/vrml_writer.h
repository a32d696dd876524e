/*
 * Declares the functions that write the state to a path, one for each VRML version.
 */
#pragma once

#include <string>

namespace tsrn {

class TTsrnBase;

void WriteVrml1(TTsrnBase& state, const std::string& path);
void WriteVrml2(TTsrnBase& state, const std::string& path);

}  // namespace tsrn
