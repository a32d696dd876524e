// LightWave objects of the first generation: one list each of points, surface names and polygons.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "formats/lightwave/object_lists.h"
#include "io/input_file.h"

namespace tsrn::lightwave {

/// The bits of a surface's "FLAG".
enum LwobFlag : std::uint16_t {
    kLuminous = 1,
    kOutline = 2,
    kSmoothing = 4,
    kColorHighlights = 8,
    kColorFilter = 16,
    kSharpTerminator = 128,
    kDoubleSided = 256,
};

/// The word that stands for a fraction of 1.
inline constexpr float kLwobUnit = 256;

/// LightWave's four glossiness settings. A value belongs to the first that it does not exceed, or else to the last.
struct GlossLevel {
    int word;
    float shininess;
};
inline constexpr GlossLevel kGlossLevels[] = {{16, 0.2f}, {64, 0.4f}, {256, 0.6f}, {1024, 0.8f}};

template <class T>
const GlossLevel& FindGlossLevel(T GlossLevel::* measure, T value) {
    return *std::find_if(std::begin(kGlossLevels), std::end(kGlossLevels) - 1,
                         [&](const GlossLevel& level) { return value <= level.*measure; });
}

/// Makes a layer of each surface.
void ReadLwobChunks(TTsrnBase& state, const InputFile& file);

/// Makes a surface of each layer. A model that is too large for one file may be written as one for each layer.
void WriteLwob(TTsrnBase& state, const std::string& path, const ObjectLists& lists);

}  // namespace tsrn::lightwave
