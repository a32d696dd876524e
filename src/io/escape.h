#pragma once

#include <string>
#include <string_view>

namespace tsrn {

/// `text` fit for XML content or an attribute value in a UTF-8 document. Markup characters become entities, control
/// characters that XML forbids become blanks, and a byte that is not part of UTF-8 is taken as Latin-1.
std::string EscapeXml(std::string_view text);

/// `text` fit to stand inside an XML comment, which cannot hold "--".
std::string EscapeXmlComment(std::string_view text);

/// `text` with XML's five named entities and its character references resolved; anything else stays.
std::string UnescapeXml(std::string_view text);

/// `text` fit to stand between double quotes: '"' and '\' get a backslash, control characters become blanks.
std::string EscapeQuoted(std::string_view text);

/// `text` with its control characters as blanks, for formats without escapes, where a line end would start a statement.
std::string OnOneLine(std::string_view text);

/// `text` with '"' and control characters as '_', for a quoted name in a script.
std::string WithoutQuotes(std::string_view text);

}  // namespace tsrn
