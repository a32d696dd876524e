#pragma once

#include <functional>
#include <span>

#include "core/large_vector.h"
#include "formats/collada/dae_effect_writer.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/number_format.h"

namespace tsrn {

constexpr Vec3 ToDaeAxes(const Vec3& v, ColladaOptions::UpAxis upAxis) {
    if (upAxis == ColladaOptions::UpAxis::X) return {v.z, v.x, v.y};
    return upAxis == ColladaOptions::UpAxis::Y ? Vec3{v.x, v.z, -v.y} : v;
}

/// Writes "geometry" elements.
class DaeGeometryWriter {
public:
    DaeGeometryWriter(TTsrnBase& state, OutputFile& out, ColladaOptions::UpAxis upAxis);

    void WriteLayer(const MeshLists& lists, const OutputLayer& layer, const DaeSurface& surface);

    /// The combined records, whose faces and lines name their surfaces by their places in `parts`.
    void WriteCombined(const std::string& name, const MeshLists& lists, const OutputLayer& whole,
                       std::span<const DaeSurface> parts);

    /// Each cell is a quad with one normal.
    void WriteLandscape(const LandscapeOutput& grid);

private:
    /// Polygons that follow each other and have one surface.
    struct FaceRun {
        const DaeSurface* surface;
        std::vector<std::uint8_t> cornerCounts = {};
        LargeVector<ListIndices> corners = {};
    };

    using SurfaceOfPart = std::function<const DaeSurface&(int part)>;

    void WriteGeometry(const std::string& name, const MeshLists& lists, const OutputLayer& layer, bool withUvs,
                       const SurfaceOfPart& surfaceOf);
    void OpenGeometry(const std::string& name);
    void CloseGeometry();
    void WriteSources(const MeshLists& lists, const OutputLayer& layer, bool withUvs);
    void WriteSource(std::string_view role, std::string_view params, std::int64_t count,
                     const std::function<void()>& writeValues);
    void WriteVertices();
    void WriteFaceLists(const MeshLists& lists, const OutputLayer& layer, const SurfaceOfPart& surfaceOf);
    void WriteLineLists(const MeshLists& lists, const OutputLayer& layer, const SurfaceOfPart& surfaceOf);

    void OpenPrimitives(std::string_view kind, std::size_t count, const DaeSurface& surface);
    void OpenFaces(const FaceRun& run, bool asPolylist);
    void CloseIndices(std::string_view kind);

    /// A list is a row of items on one line, with a gap before each but the first.
    void OpenList(std::string_view tag);
    void StartItem(std::string_view gap);
    void CloseList(std::string_view tag);
    void PutVector(const NumberFormat& number, const Vec3& v);
    void PutUv(const Uv& uv);
    void PutPolygon(std::span<const ListIndices> corners, bool withUvs, std::string_view cornerGap);

    TTsrnBase& state_;
    OutputFile& out_;
    const ColladaOptions::UpAxis upAxis_;
    const NumberFormat coord_;
    const NumberFormat uv_;
    const bool withNormals_;
    std::string name_;  ///< Of the geometry being written.
    bool listStarted_ = false;
};

}  // namespace tsrn
