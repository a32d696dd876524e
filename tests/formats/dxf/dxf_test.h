// Drawings for tests, written on one line: "0 LINE 8 A 10 1.5".
#pragma once

#include <fmt/format.h>

#include "core/text.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {

// The result ends in a blank, as those of Block and Polyline do, so that pieces can be joined with
// +.
inline std::string Section(std::string_view name, std::string_view groups) {
    return fmt::format("0 SECTION 2 {} {} 0 ENDSEC ", name, groups);
}

// header takes groups of the block itself, such as its base point "10 1 20 1".
inline std::string Block(std::string_view name, std::string_view entities, std::string_view header = "") {
    return fmt::format("0 BLOCK 8 0 2 {} {} {} 0 ENDBLK ", name, header, entities);
}

inline std::string Polyline(std::string_view header, const std::vector<Point>& points) {
    std::string groups = fmt::format("0 POLYLINE 8 A 66 1 {} ", header);
    for (const auto& [x, y, z] : points) groups += fmt::format("0 VERTEX 8 A 10 {} 20 {} 30 {} ", x, y, z);
    return groups + "0 SEQEND ";
}

/// Each word on a line of its own.
inline std::string AsFile(std::string_view groups, std::string_view lineEnd = "\n") {
    std::string file;
    // The words are split at blanks, so no value can hold one. The end of the file is added below.
    for (const std::string_view word : SplitTokens(groups, " ")) file.append(word).append(lineEnd);
    return file.append("0").append(lineEnd).append("EOF").append(lineEnd);
}

inline std::string AsWords(std::string_view file) {
    return fmt::format("{}", fmt::join(SplitTokens(file, " \r\n"), " "));
}

class DxfTest : public LibraryTest {
protected:
    // Each call writes in.dxf again, and a test may then open that file by name.
    int ReadDrawing(std::string_view groups, int format = TSRN_READ_DXF) {
        return Tsrn_Read(format, WriteFile("in.dxf", AsFile(groups)).c_str(), 1);
    }

    // The blocks are the second argument but come first in the file. The test fails unless the
    // reading succeeds.
    ModelSnapshot Read(std::string_view entities, std::string_view blocks = "") {
        EXPECT_EQ(ReadDrawing(Section("BLOCKS", blocks) + Section("ENTITIES", entities)), 1) << entities;
        return Snapshot();
    }

    std::string Write(int format = TSRN_WRITE_DXF, std::string_view name = "out.dxf") {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }
};

}  // namespace tsrn::test
