#pragma once

#include <algorithm>
#include <string_view>

namespace tsrn::dxf {

/// The first line type or text style of exactly that name; null when there is none.
template <class Table>
auto* FindByName(Table& table, std::string_view name) {
    const auto found = std::ranges::find(table, name, &Table::value_type::name);
    return found == table.end() ? nullptr : &*found;
}

}  // namespace tsrn::dxf
