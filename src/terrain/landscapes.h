#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/state_facet.h"
#include "terrain/contour_map.h"
#include "terrain/vertex_interval.h"

namespace tsrn {

class LandscapeOutput;
class tag_LAYER_DATA;

inline constexpr double kMetresPerFoot = 0.3048;

/// How a binary file of heights is laid out.
struct BinaryDemLayout {
    bool bigEndian = false;
    bool floats = false;  ///< Otherwise 2-byte integers.
    bool northFirst = false;
    bool byColumn = false;
};

/// What the landscape output dialog asks for.
enum class DemOutputMode {
    Interval = 0,
    BinaryElevations = 2,  ///< Also the binary layout.
};

/// Makes the model's landscape and prepares it for the writers. A reader calls `BeginLandscape`, fills the heights,
/// perhaps calls `FillVoids`, and ends with `FinishLandscape`.
class Landscapes : public StateFacet<Landscapes> {
public:
    // What the dialogs were last told.
    VertexInterval vertexInterval;
    BinaryDemLayout binaryDemLayout;
    ContourMapSettings contourMap;
    double contourInterval = 1;

    /// Replaces the model's landscape by one of zero heights, whose clip window and texture span are the whole grid.
    /// Null, with the error counter set, when the grid is empty or too large. A reader first makes sure that its file
    /// can hold that many heights.
    tag_LANDSCAPE* BeginLandscape(std::int64_t columns, std::int64_t rows, double spacingX, double spacingY);
    /// The same for a size that a header claims. A cut file is read as far as it goes, but a large grid is refused when
    /// `fileCapacity`, the most heights that a file of that length could hold, is less.
    tag_LANDSCAPE* BeginClaimedLandscape(std::int64_t fileCapacity, int columns, int rows, double spacingX,
                                         double spacingY);
    /// Measures the grid and gives it its layer; with the error counter set, drops it.
    void FinishLandscape();

    /// Measures the grid and its clip window again, and moves the outline to match.
    void ComputeLandscapeElevationRange();
    /// Drops the grid and its layer.
    void FreeLandscape();

    /// The terrain layer; null when the model is no landscape, or the layer has been deleted.
    tag_LAYER_DATA* LandscapeLayer();

    /// Runs the landscape output dialog for the selected output format and returns the grid to write
    /// (io/mesh/landscape_output.h). Nothing, with the error counter set, when there is no terrain layer or when
    /// nobody can be asked and the grid is over the format's limits.
    std::optional<LandscapeOutput> BeginLandscapeOutput(DemOutputMode mode = DemOutputMode::Interval);

    /// Asks for the settings of the contour map.
    void RunDemMapDialog();
    /// Asks for `contourInterval`.
    void RunDemIntervalDialog();

    /// Writes the contour map with the settings as they are.
    void WriteDemContourMap(const std::string& path);

private:
    bool RunDemStepDialog(DemOutputMode mode);
    void CreateLandscapeLayer();
    void SetLandscapeCornerVertices();
};

}  // namespace tsrn
