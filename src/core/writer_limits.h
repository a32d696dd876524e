// How much one layer may hold in the formats that limit it.
#pragma once

namespace tsrn {

/// The largest counts allowed; 0 means no limit.
struct WriterLimit {
    int vertices = 0;
    int edges = 0;
    int faces = 0;

    constexpr bool Allows(int vertexCount, int edgeCount, int faceCount) const {
        const auto within = [](int count, int limit) { return limit == 0 || count <= limit; };
        return within(vertexCount, vertices) && within(edgeCount, edges) && within(faceCount, faces);
    }
};

inline constexpr WriterLimit kDxfPolyfaceLimit{.vertices = 32'767};
inline constexpr WriterLimit kImagine1Limit{15'000, 30'000, 15'000};  ///< Turbo Silver 3.0 too.
inline constexpr WriterLimit kImagine2Limit{16'777'216, 16'777'216, 16'777'216};
inline constexpr WriterLimit kLightWave1Limit{.vertices = 65'530, .faces = 65'530};
inline constexpr WriterLimit kLightWave2Limit{.vertices = 16'777'215, .faces = 2'147'483'647};  ///< MODO too.
inline constexpr WriterLimit kVideoScapeLimit{.vertices = 30'000, .faces = 30'000};
inline constexpr WriterLimit kSculptLimit{65'530, 65'530, 65'530};
inline constexpr WriterLimit kStudio3dsLimit{.vertices = 65'535, .faces = 65'535};

}  // namespace tsrn
