#pragma once

#include <string>

#include "io/number_format.h"

namespace tsrn {

/// The text of a dialog's edit for a number. A proposal that is left alone keeps the digits that it does not show.
class NumberEdit {
public:
    NumberEdit() = default;
    NumberEdit(double proposed, const std::string& shown) : text(shown), shown_(shown), proposed_(proposed) {}

    double ValueOr(double fallback) const {
        return text == shown_ ? proposed_ : ParseGroupedNumber(text).value_or(fallback);
    }

    std::string text;

private:
    std::string shown_;
    double proposed_ = 0;
};

}  // namespace tsrn
