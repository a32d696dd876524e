// ISO 8211 files: records of a leader, a directory and tagged fields. The first record describes the others' fields.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

namespace tsrn {

struct Iso8211Subfield {
    std::string_view label;
    char format = 'A';      ///< 'A' for text, 'I' for an integer, 'R' for a real, 'B' for bits, and so on.
    std::size_t width = 0;  ///< In bytes; 0 for a value that ends at a unit terminator.
};

/// A field of a data record.
struct Iso8211Field {
    using Visitor = std::function<void(const Iso8211Subfield&, std::string_view value)>;

    std::string_view tag;
    std::string_view data;  ///< Without the field terminator.
    const std::vector<Iso8211Subfield>& subfields;

    /// Visits the subfields that hold text, in their order and without padding.
    void ForEachValue(const Visitor& visit) const;
};

/// True when all of `text` is well-formed records.
bool IsIso8211(std::string_view text);

/// Visits the described fields of the data records, up to the first record that is not well-formed.
void ForEachIso8211Field(std::string_view text, const std::function<void(const Iso8211Field&)>& visit);

}  // namespace tsrn
