#pragma once

#include <optional>
#include <string>

#include "core/layer.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn::rwx {

/// A material as its statements spell it. Values that are spelt alike count as equal.
struct MaterialText {
    std::string color;
    std::array<std::string, 3> surface;  ///< Ambient, diffuse and specular.
    std::string opacity;
    std::string lightSampling;
    std::string geometrySampling;
    bool doubleSided = false;
    std::string texture;
    std::string textureModes;
};

/// Writes the statements of a script at the output's level, and remembers what is in force, so that a material is
/// stated only where it differs.
class Statements {
public:
    Statements(TTsrnBase& state, OutputFile& out);

    /// States for the whole model what some of the layers share with a new layer.
    void WriteDefaultMaterial(const LayerList& layers);
    /// At the start of a clump or prototype, where the model's material is in force.
    void ResetWrittenMaterial() { written_ = modelMaterial_; }
    /// With the texture.
    void WriteMaterial(const tag_MATERIAL& material);

    void WriteCollision(bool on);
    /// Nothing for a translation that would be written as 0.
    void WriteTranslate(const Vec3& translation);

    /// The next vertex gets the number 1.
    void RestartVertices() { vertexNumber_ = 0; }
    /// The next vertex carries the emissive colour, if there is one or the last one since the restart must be undone.
    void SetPrelight(const tag_MATERIAL& material);
    void WriteVertex(const Vec3& point, const Uv* uv);
    void WriteFace(std::span<const ListIndices> corners, int tag);

private:
    MaterialText MaterialToText(const tag_MATERIAL& material) const;
    void WriteSurface(const std::array<std::string, 3>& surface);
    void WriteIfChanged(std::string_view keyword, const MaterialText& material, std::string MaterialText::* value);
    std::string_view ExtensionPrefix() const;

    TTsrnBase& state_;
    OutputFile& out_;
    const Options& options_;
    const NumberFormat coord_;
    const NumberFormat translate_;
    const NumberFormat color_;
    const NumberFormat uv_;
    MaterialText modelMaterial_;
    MaterialText written_;
    int vertexNumber_ = 0;
    bool prelit_ = false;
    std::optional<Rgb> pendingPrelight_;
};

}  // namespace tsrn::rwx
