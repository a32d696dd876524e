/*
 * Answers, for a reader kind, which steps of the post-read pipeline apply to it. The lists hold
 * the kinds, and one function turns membership into switches. Two of the lists name exceptions and
 * are negated, so a kind on no list is not inert: its corners are taken from edges and its records
 * are merged. Nothing is stored between calls.
 */
#include "io/pipeline/post_read_rules.h"

namespace tsrn {
namespace {

using enum FormatKind;

constexpr std::array kScaled{Dxf,  Imagine, LightWave,   VideoScape, Sculpt,     Studio3d, TrueSpace, Wavefront, Stl,
                             Vrml, Xyz,     RealiMation, Lightscape, RenderWare, MayaRtg,  Modo,      Las};

// A list of exceptions: a kind missing here, such as `Collada`, has its corners rebuilt from its
// edges, so a new reader that sets sound corners has to be added.
constexpr std::array kWithOwnCorners{Dxf,
                                     LightWave,
                                     VideoScape,
                                     Studio3d,
                                     TrueSpace,
                                     Wavefront,
                                     Stl,
                                     SceneryAnimator,
                                     VistaPro,
                                     DemBinary,
                                     UsgsDem,
                                     Vrml,
                                     Xyz,
                                     RealiMation,
                                     Lightscape,
                                     RenderWare,
                                     DemAscii,
                                     MayaRtg,
                                     Sdts,
                                     Gtopo30,
                                     Srtm,
                                     Cded,
                                     ArcInfoGrid,
                                     Modo,
                                     OrdnanceSurvey,
                                     GeoGratis};

constexpr std::array kWithOwnPivots{Las, LightWave, Modo, RenderWare, Stk, TrueSpace, Vrml, Studio3d};

// Also exceptions: `Dxf` and `Las` are missing, so their records are merged.
constexpr std::array kLeftUnmerged{Imagine, LightWave, VideoScape,  Studio3d,   TrueSpace,  Wavefront,
                                   Stl,     Vrml,      RealiMation, Lightscape, RenderWare, Xgl,
                                   Collada, Stk,       CableMod,    Modo,       Kmz};

}  // namespace

// For `Stl` this gives scaling and the range check, but no corners from edges, no kept pivots and
// no merging, as it stands in `kScaled`, `kWithOwnCorners` and `kLeftUnmerged`.
PostReadRules PostReadRulesOf(ReaderKind kind) {
    const auto isAmong = [kind](std::span<const ReaderKind> kinds) { return std::ranges::count(kinds, kind) != 0; };
    return {.keepsGroupLayers = kind == Modo,
            .scales = isAmong(kScaled),
            .takesCornersFromEdges = !isAmong(kWithOwnCorners),
            .removesUnusedData = kind == Dxf || kind == Imagine,
            .checksRanges = kind != Xyz,
            .keepsPivots = isAmong(kWithOwnPivots),
            .merges = !isAmong(kLeftUnmerged)};
}

}  // namespace tsrn
