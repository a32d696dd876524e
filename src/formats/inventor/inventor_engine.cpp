/*
 * Writes a model as Open Inventor 2.0 text; a request to read is answered with a failure report.
 * TRwiv::Write names InventorWriter to the shared scene writer, which this class serves through
 * its hooks for the head, faces, lines and points. Each shape gets a separator of its own, where
 * coordinates and material come before the node that draws them, because a property in Inventor
 * affects only what is traversed after it. The separator also keeps these properties from leaking
 * into the next shape.
 */
#include "formats/inventor/inventor_engine.h"

#include "core/state.h"
#include "io/scene/brace_syntax.h"
#include "io/scene/separator_writer.h"

namespace tsrn {
namespace scene {
namespace {

constexpr int kFrontCameraPart = 2;

class InventorWriter final : public SeparatorWriter {
public:
    using SeparatorWriter::SeparatorWriter;

private:
    // The cameras are written before the separator opens, so that they stand at the top level of
    // the file. The separator is left open on return, for the shapes to land inside it. The
    // doubled brace is fmt's escape for a single one.
    void WriteHead() override {
        WriteSignature("#Inventor V2.0 ascii", options_.inventorHeader);
        const auto viewpoints = ChooseViewpoints(Frame(), options_.inventorHeader, kFrontCameraPart);
        if (!viewpoints.empty()) WriteCameras(viewpoints);
        out_.OpenBlock("Separator {{");
    }

    /// A camera shows only what follows it within the same separator. Viewers take the first that they find for their
    /// own, so it has to reach the layers; out of a switch it does.
    void WriteCameras(std::span<const Viewpoint> viewpoints) {
        // With whichChild 0 a switch traverses its first child alone, so the first viewpoint is
        // the one in force and the rest are there to be picked by their DEF names.
        WriteNode(out_, "DEF Cameras Switch", [&] {
            out_.Line("whichChild 0");
            for (const Viewpoint& viewpoint : viewpoints) {
                WriteNode(out_, fmt::format("DEF {} PerspectiveCamera", viewpoint.name), [&] {
                    out_.Line("position {}", PointText(viewpoint.position));
                    out_.Line("orientation {}", viewpoint.orientation);
                });
            }
        });
    }

    void WriteFaceShape(const FaceShape& shape, bool) override {
        WriteSeparator(shape.layer.exportName, [&] {
            if (shape.IsTextured()) WriteTexture(TexturePath(shape.layer));
            WriteCoordinatesAndNormals(shape);
            if (shape.hasUvs) WriteListNode(out_, "TextureCoordinate2", "point", [&] { WriteUvs(shape); });
            // A texture is multiplied with the diffuse colour, so white leaves it as it is: 1
            // times 0.4 stays 0.4. A landscape grid keeps its own colour even under this option.
            WriteMaterial(shape.layer.material, options_.textureAsDiffuse && shape.IsTextured() && !shape.grid);
            WriteFaceSet(shape);
        });
    }

    // Texture points are found by their place in the list, so the row order chosen for a grid has
    // to agree with the numbering that its faces use.
    void WriteUvs(const FaceShape& shape) {
        if (shape.grid) return lists().WriteGridUvs(*shape.grid, RowOrder::SouthFirst);
        lists().WriteUvs(shape);
    }

    void WriteLineShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WriteCoordinates(layer.outlines);
            WriteUnlitMaterial(layer.layer.material);
            WriteLineSet(layer);
        });
    }

    void WritePointShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WriteCoordinates(layer.clouds);
            WriteUnlitMaterial(layer.layer.material);
            WritePointSet();
        });
    }

    /// Some programs show lines and points in the emissive colour, others in the diffuse one.
    void WriteUnlitMaterial(tag_MATERIAL material) {
        // The material came in by value, so the layer's own second colour survives and its faces
        // still get it.
        material.secondColor = material.diffuseColor;
        WriteMaterial(material, false);
    }

    void WriteMaterial(tag_MATERIAL material, bool white) {
        if (white) material.diffuseColor = {1, 1, 1};
        WriteNode(out_, "Material", [&] {
            out_.Line("ambientColor {}", ColorText(material.ambientColor));
            WriteMaterialFields(out_, color_, material, true);
        });
    }
};

}  // namespace
}  // namespace scene

void TRwiv::Read(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Reading Open Inventor files", MessageIcon::None);
}

void TRwiv::Write(const std::string& path) {
    scene::SceneWriter::WriteFile<scene::InventorWriter>(
        state(), path, {.caption = "Writing Open Inventor 2.0 File", .hierarchy = true});
}

}  // namespace tsrn
