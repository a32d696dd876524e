// The characters of a text in a drawing. One that the drawing's code page lacks is spelled by its number: \U+0141.
#pragma once

#include <string>
#include <string_view>

namespace tsrn::dxf {

/// In UTF-8.
std::string DecodeText(std::string_view text);

/// For a release 12 drawing, of which programs take a byte for a character.
std::string EncodeText(std::string_view text);

}  // namespace tsrn::dxf
