/*
 * Lets a test write VRML text to a file, read it and inspect the result. Load1 and Load2 put the
 * version header in front, LoadGeometry wraps one node in a Shape, and all end in LoadFile. Each
 * read replaces the model that MaterialOf and state look at.
 */
#pragma once

#include <fmt/format.h>

#include "api/call.h"
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {

class VrmlReadTest : public LibraryTest {
protected:
    static constexpr const char* kVersion1 = "#VRML V1.0 ascii\n";
    static constexpr const char* kVersion2 = "#VRML V2.0 utf8\n";

    static TTsrnBase& state() { return *g_TsrnBase; }
    // The layer must exist, as the result of Find is used unchecked.
    static const tag_MATERIAL& MaterialOf(std::string_view layer) {
        return state().model().layers.Find(layer)->material;
    }

    int Read(const std::string& text) { return Tsrn_Read(TSRN_READ_VRML, WriteFile("world.wrl", text).c_str(), 1); }

    static ModelSnapshot LoadFile(const std::string& path) {
        // A failed read is reported, but a snapshot is still returned.
        EXPECT_EQ(Tsrn_Read(TSRN_READ_VRML, path.c_str(), 1), 1) << path;
        return Snapshot();
    }
    ModelSnapshot Load1(const std::string& nodes) { return LoadFile(WriteFile("world.wrl", kVersion1 + nodes)); }
    ModelSnapshot Load2(const std::string& nodes) { return LoadFile(WriteFile("world.wrl", kVersion2 + nodes)); }
    ModelSnapshot LoadGeometry(const std::string& node, const std::string& appearance = "") {
        return Load2("Shape { geometry " + node + " appearance Appearance { " + appearance + " } }");
    }
};

}  // namespace tsrn::test
