// The colour tables: DXF pens and view colours, terrain heights, and VideoScape's palette.
#pragma once

#include <array>

#include "core/numbers.h"
#include "core/vector.h"

namespace tsrn {

inline constexpr int kPenCount = 256;  ///< Pens 1..255 are colours; 0 is black and stands for "none".
inline constexpr int kColorMapSize = 335;
inline constexpr int kDemColorCount = 256;
inline constexpr int kDemBackground = 244;  ///< The DEM colour behind a landscape.
inline constexpr int kVideoScapeColorCount = 64;
inline constexpr int kDrawPenCount = 26;

/// The entries beyond the pens that the views draw with.
enum ViewColor {
    kColorSolidBackground = 256,
    kColorShadedBackground = 257,
    kColorStageWireframe = 264,
    kColorStageSquare1 = 265,
    kColorStageSquare2 = 266,
    kColorBoundingBox = 267,
    kColorWireframeOneEdge = 268,
    kColorHiddenWireframeOneFill = 269,
    kColorHiddenWireframeMultiFill = 270,
    kColorEdgeForFlatShading = 271,
    kColorBackground = 272,
    kColorAlignFrontFace = 273,
    kColorAlignBackFace = 274,
    kColorAlignOtherLayers = 275,
    kColorAlignEdge = 276,
    kColorEditLines = 277,
    kColorEditVertices = 278,
    kColorEditPickVertex = 279,
    kColorEditMultiPickVertices = 280,
    kColorEditOtherLayerLines = 281,
    kColorEditGhost = 282,
    kColorEditGrid = 283,
    kColorEditDragBox = 284,
    kColorLayerTarget = 288,
    kColorLayerMove = 289,
    kColorLayerOther = 290,
    kColorArrowXAxis = 293,
    kColorArrowYAxis = 294,
    kColorArrowZAxis = 295,
    kColorEditPickedLines = 303,
    kColorEditFill = 304,
    kColorEditLasso = 305,
    kColorAlignLasso = 306,
};

using PenColorMap = std::array<Rgb8, kColorMapSize>;
using DemColorMap = std::array<Rgb8, kDemColorCount>;

const PenColorMap& BuiltInColorMap();
const DemColorMap& BuiltInDemColorMap();

/// The colour of a VideoScape colour number, whose bits above the lowest four only give the finish.
Rgb8 VideoScapeColor(int number);

constexpr Rgb ToRgb(const Rgb8& color) {
    return {ByteToUnit(color.r), ByteToUnit(color.g), ByteToUnit(color.b)};
}
constexpr Rgb8 ToRgb8(const Rgb& color) {
    return {UnitToByte(color.r), UnitToByte(color.g), UnitToByte(color.b)};
}

/// The working copies, which the host and the tools may change.
class ColorMaps {
public:
    PenColorMap colorMap = BuiltInColorMap();
    DemColorMap demColorMap = BuiltInDemColorMap();

    /// The DXF pens of the software view's lines and markers.
    std::array<std::uint8_t, kDrawPenCount> drawPens = {2, 3, 1, 5, 7, 4, 9,  16, 7, 1,  2, 1,  5,
                                                        7, 3, 1, 9, 1, 2, 11, 3,  1, 40, 9, 30, 20};
};

/// How unlike two colours are, for finding the nearest in a table.
constexpr int SquaredDistance(const Rgb8& a, const Rgb8& b) {
    const Vector3<int> gap{a.r - b.r, a.g - b.g, a.b - b.b};
    return DotProduct(gap, gap);
}

}  // namespace tsrn
