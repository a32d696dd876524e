// Writing either form. Each layer with faces becomes one object of triangles.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "core/export_names.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn::studio3d {

struct OutputObject {
    const tag_LAYER_DATA& layer;
    int vertexCount;
    int faceCount;
    bool textured;
};

/// The model's meshes, or its landscape, as 3D Studio objects. Making it gives the layers their export names.
class OutputScene {
public:
    /// `uv` is null for a vertex that has no texture coordinates.
    using VertexEmitter = std::function<void(const Vec3& position, const Uv* uv)>;
    /// The corners run anticlockwise.
    using FaceEmitter = std::function<void(int a, int b, int c)>;

    OutputScene(TTsrnBase& state, const std::optional<LandscapeOutput>& grid);

    bool isLandscape() const { return grid_.has_value(); }

    /// Nothing for a layer that is not written or has no faces.
    std::optional<OutputObject> ObjectOf(const tag_LAYER_DATA& layer) const;

    /// The layer's name where 16 characters are allowed; its `exportName` has 10.
    const std::string& longExportName(const tag_LAYER_DATA& layer) const { return longNames_->at(&layer); }

    void ShowProgress(const OutputObject& object) const;
    void WriteVertices(const OutputObject& object, const VertexEmitter& emit) const;
    void WriteFaces(const OutputObject& object, const FaceEmitter& emit) const;

private:
    TTsrnBase& state_;
    std::shared_ptr<const NamesByLayer> longNames_;
    std::optional<MeshLists> lists_;
    const std::optional<LandscapeOutput>& grid_;
};

/// Whether the meshes are within the binary form's 16-bit counts, after dividing them if that is allowed.
bool FitsBinaryForm(TTsrnBase& state);

void WriteBinary(TTsrnBase& state, const OutputScene& scene, OutputFile& out);
void WriteAscii(TTsrnBase& state, const OutputScene& scene, OutputFile& out);

}  // namespace tsrn::studio3d
