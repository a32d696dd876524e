/*
 * Groundwork for tests of terrain formats: file bytes are packed from numbers, written to a file
 * and read by the library, and the resulting grid is fetched back through the C interface. Scripts
 * for the dialogs are queued before the load or save that opens them.
 */
#pragma once

#include <fmt/format.h>

#include <initializer_list>
#include <vector>

#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/scripted_user.h"

namespace tsrn::test {

/// Row by row from the south.
using Heights = std::vector<std::vector<float>>;

template <class T = std::int16_t>
std::string Big(std::initializer_list<double> values) {
    return Packed<T>(ByteOrder::big, values);
}

template <class T = std::int16_t>
std::string Little(std::initializer_list<double> values) {
    return Packed<T>(ByteOrder::little, values);
}

class TerrainFileTest : public LibraryTest {
protected:
    bool Load(int format, std::string_view name, std::string_view bytes) {
        return Tsrn_Read(format, WriteFile(name, bytes).c_str(), 1);
    }

    std::string Save(int format, std::string_view name) {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

    /// What the user does in the next dialog before pressing OK.
    void InNextDialog(std::function<void(DialogDriver&)> act) {
        // The action is copied, as it runs long after this call has returned. It must leave the
        // dialog open for the click on OK.
        user.dialogs.push_back([act](DialogDriver dialog) {
            act(dialog);
            dialog.Click("OK");
        });
    }

    static Heights LoadedHeights() {
        int columns = 0, rows = 0;
        Tsrn_GetDemSize(&columns, &rows);
        // The inner vector is a row, so a height is found at [row][column], while the interface
        // takes the column first.
        Heights heights(rows, std::vector<float>(columns));
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) Tsrn_GetDemHeight(column, row, &heights[row][column]);
        }
        return heights;
    }

    static std::pair<double, double> Spacing() {
        std::pair<double, double> spacing;
        Tsrn_GetDemSpacing(&spacing.first, &spacing.second);
        return spacing;
    }

    // Stands in for the user throughout the test, from the fixture's construction to its end.
    ScriptedUser user;
};

}  // namespace tsrn::test
