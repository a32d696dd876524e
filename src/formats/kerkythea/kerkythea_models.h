/*
 * Declares the writer that adds models to a Kerkythea document which the caller has open. It keeps
 * references to the state, the document and the path, so one writer can serve all the layers of a
 * file but must not outlive them.
 */
#pragma once

#include "formats/kerkythea/kerkythea_document.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"

namespace tsrn::kerkythea {

/// Writes a layer as a model: a triangular mesh with its material and texture coordinates.
class ModelWriter {
public:
    // The path is kept by reference, so pass a string that lives on; a temporary would be gone
    // after the call. It is needed later to work out texture paths.
    ModelWriter(TTsrnBase& state, Document& document, const std::string& path);

    void WriteModel(const OutputLayer& layer);
    void WriteModel(const LandscapeOutput& grid);

private:
    // Defined in the source file alone, so the callbacks can change without touching this header.
    struct Lists;
    void WriteModel(const tag_LAYER_DATA& layer, const Lists& lists);
    void WriteSurface(const Lists& lists);
    void WriteMaterial(const tag_LAYER_DATA& layer, const Lists& lists);
    void WriteDiffuse(const tag_MATERIAL& material, bool textured, bool smoothTexture);
    void WriteBitmap(std::string_view slot, const ImageFile& image, bool smooth, bool asAlpha = false);
    void WriteEmittance(const Rgb& color);

    void WritePoint(const Vec3& point, NumberFormat format);
    void WriteTexturePoint(const Uv& uv);
    void WriteTriangle(int a, int b, int c);

    TTsrnBase& state_;
    Document& document_;
    const std::string& path_;
    NumberFormat uvFormat_;
};

}  // namespace tsrn::kerkythea
