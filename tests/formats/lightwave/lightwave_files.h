// Building LightWave and MODO files by hand, and taking written ones apart.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Numbers in these files are big-endian, whatever the machine uses.
inline constexpr auto U2 = BigEndian<std::uint16_t>;
inline constexpr auto I4 = BigEndian<int>;
inline constexpr auto F4 = BigEndian<float>;

// Ends the text with a zero and pads it to an even length: "Red" gets one zero byte, "uv" gets
// two, and both take four.
inline std::string S0(const std::string& text) {
    return text + std::string(2 - text.size() % 2, '\0');
}
// The size has 16 bits, so data must stay below 65536 bytes. No padding is added, so its length
// should be even.
inline std::string Sub(const std::string& id, const std::string& data) {
    return id + U2({static_cast<std::uint16_t>(data.size())}) + data;
}

/// Takes fields off the front of some bytes, and throws when they run out.
struct Fields {
    std::string_view rest;

    std::string_view Take(std::size_t count) {
        const std::string_view taken = rest.substr(0, count);
        // The first substr would quietly return fewer bytes than asked; this one throws when count
        // is past the end.
        rest = rest.substr(count);
        return taken;
    }
    template <class T>
    T Number() {
        // The bytes are reversed for a little-endian machine and copied, since the view need not
        // be aligned for T.
        std::string bytes(Take(sizeof(T)));
        std::ranges::reverse(bytes);
        T value;
        std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
    std::string Text() {
        std::string text(rest.substr(0, rest.find('\0')));
        // Without a closing zero the text is the whole rest, and the padded size then exceeds it,
        // so Take throws.
        Take(S0(text).size());
        return text;
    }

    /// The rest as chunks, whose sizes must add up exactly.
    template <class Size>
    std::vector<std::pair<std::string, Fields>> Chunks() {
        std::vector<std::pair<std::string, Fields>> chunks;
        while (!rest.empty()) {
            std::string id(Take(4));
            EXPECT_THAT(id, testing::MatchesRegex("[A-Z]{4}"));
            const Size size = Number<Size>();
            EXPECT_EQ(size % 2, 0) << id;
            chunks.emplace_back(id, Fields{Take(size)});
        }
        return chunks;
    }
};

class LightWaveTest : public LibraryTest {
protected:
    // Some tests name images that do not exist; without this the library might ask the user for
    // them.
    LightWaveTest() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0); }

    static Point Pivot(const char* layer) {
        Point pivot{};
        Tsrn_GetLayerPivotPoint(layer, pivot.data());
        return pivot;
    }
    static Color MaterialColor(const char* layer, int id) {
        Color color{};
        Tsrn_GetMaterial_F3(layer, id, color.data());
        return color;
    }
    static float MaterialValue(const char* layer, int id) {
        // Stays -1 if the call sets nothing, so a failed query does not look like a value of 0.
        float value = -1;
        Tsrn_GetMaterial_F1(layer, id, &value);
        return value;
    }
};

}  // namespace tsrn::test
