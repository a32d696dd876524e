// What the import dialogs of the elevation formats ask for.
#pragma once

#include "core/grid_clip.h"
#include "core/landscape.h"
#include "terrain/landscapes.h"

namespace tsrn {

/// In metres: about one arc second, and the spacing of a grid that states none.
inline constexpr double kUsualDemSpacing = 30;
/// Keeps the coordinates of the widest grid finite, whatever a file claims.
inline constexpr double kLargestDemSpacing = 1e30;

/// What a file of bare heights leaves unsaid about its samples.
struct DemSampleSettings {
    bool useNoData = false;
    int noData = -32768;
    double spacingX = kUsualDemSpacing;
    double spacingY = kUsualDemSpacing;
};

/// The size of a file's grid, and the part of it to read.
struct DemExtent {
    int columns = 0;
    int rows = 0;
    GridClip clip;
    /// Only remembered: a file is mapped, and no more of it is fetched than is read.
    bool readBuffer = true;
};

struct BinaryDemSettings {
    BinaryDemLayout layout;
    int bytesToSkip = 0;
    DemExtent extent;
    bool readClip = false;
    DemSampleSettings samples;
};

struct AsciiDemSettings {
    bool northFirst = false;
    bool byColumn = false;
    int totalNumbers = 0;
    int columns = 0;
    int rows = 0;
    DemSampleSettings samples;
};

struct ArcInfoUnits {
    enum class CellSize { ArcDegrees, ArcMinutes, ArcSeconds, Radians, Meters };
    enum class Height { Meters, Decimeters, Centimeters, Feet, Decifeet };

    CellSize cellSize = CellSize::Meters;
    Height height = Height::Meters;

    double MetresPerCellUnit() const;
    float MetresPerHeightUnit() const;
};

/// An ArcInfo grid as its file states it.
struct ArcInfoGrid {
    int columns = 0;
    int rows = 0;
    double cellSize = 0;
    float noData = -9999;
    HeightRange range;  ///< Of the valid heights.
};

}  // namespace tsrn
