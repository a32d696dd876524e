#pragma once

#include <string_view>

#include "core/geometry_record.h"
#include "core/state_facet.h"

namespace tsrn {

struct CleanupMode {
    bool useMergeTolerance = false;  ///< Vertices merge within `mergeTolerance` rather than `kCoincidentWithin`.
    bool closeSeams = false;         ///< What is then open also closes up within `mergeTolerance`.
    bool discardLineEdges = false;   ///< A mesh first loses the edges that belong to no face.
    bool soundUnlessWelded = false;  ///< Only vertices that merge could make anything in it bad or repeated.
};

/// Turns what a reader or tool has made into consistent geometry, as the clean-up options ask.
class MeshCleanup : public StateFacet<MeshCleanup> {
public:
    /// For each axis, how far apart two vertices may be for the host's merges to join them.
    Vec3 mergeTolerance{0.0001, 0.0001, 0.0001};

    /// `RemoveDuplicates` for a record. A point cloud is left as it is.
    void CleanGeometryRecord(tag_DXF_DATA& record, CleanupMode mode = {});

    /// Merges coincident vertices, and drops bad and repeated edges and faces and unused vertices. It does nothing
    /// once the task has failed. The name is for the captions.
    void RemoveDuplicates(Geometry& geometry, std::string_view layerName = {}, bool useMergeTolerance = false);

    /// `RemoveBadEdgesAndFaces` under its caption.
    void RemoveBadEdgesAndPolygons(Geometry& geometry, std::string_view layerName = {});

    /// Moves the edges of a mesh that belong to no face into a new record on its layer.
    void SplitOffLineEdges(tag_DXF_DATA& record);

    /// Moves the faces whose `faceLayer` is another layer than the record's into a new record for each such layer. A
    /// record that keeps no face is left empty.
    void SplitRecordByFaceLayer(tag_DXF_DATA& record);

    /// Takes the corners of every face from its edges.
    void SetPointsInFaces(tag_DXF_DATA& record);

private:
    void ShowCleanupCaption(std::string_view step, std::string_view layerName);
    void ClearCleanupCaption();
};

}  // namespace tsrn
