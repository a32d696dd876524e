#pragma once

#include "io/formats.h"

namespace tsrn {

/// What the post-read pipeline does for one reader and not for another.
struct PostReadRules {
    bool keepsGroupLayers;       ///< The reader leaves no empty layers but those that stand for groups.
    bool scales;                 ///< The read scale applies to the format, and the reader leaves it to the pipeline.
    bool takesCornersFromEdges;  ///< The reader's faces are trusted for their edges only.
    bool removesUnusedData;      ///< Layers without `hasData`, line types and text styles go.
    bool checksRanges;           ///< Bad edges and faces are looked for once more, also where the clean-up was skipped.
    bool keepsPivots;            ///< The layers' pivots come from the file, not from the model's centre.
    bool merges;                 ///< The reader makes many records for a layer, which are joined.
};

PostReadRules PostReadRulesOf(ReaderKind kind);

}  // namespace tsrn
