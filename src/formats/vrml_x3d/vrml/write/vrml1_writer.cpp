/*
 * Writes a model as VRML 1.0 text, one Separator per face, line or point shape, inside an outer
 * Separator that the head opens. In VRML 1.0 a shape is drawn with the material, texture and
 * coordinates in force before it, so each method writes those nodes first and its set node last.
 * The Separator around them keeps one shape's properties from reaching the next.
 */
#include "core/path.h"
#include "formats/vrml_x3d/scene/brace_syntax.h"
#include "formats/vrml_x3d/scene/separator_writer.h"
#include "formats/vrml_x3d/vrml/write/vrml_writer.h"

namespace tsrn {
namespace scene {
namespace {

class Vrml1Writer final : public SeparatorWriter {
public:
    using SeparatorWriter::SeparatorWriter;

private:
    void WriteHead() override {
        WriteSignature("#VRML V1.0 ascii", options_.vrml.version1Header);
        // The doubled brace is the format library's escape for one literal brace. The block is
        // still open when this method returns, so what follows lands inside it.
        out_.OpenBlock("Separator {{");
    }

    void WriteFaceShape(const FaceShape& shape, bool) override {
        WriteSeparator(shape.layer.exportName, [&] {
            WriteFaceMaterial(shape.layer.material);
            // The texture has to come before the face set, since VRML 1.0 applies it to shapes
            // that follow.
            if (shape.IsTextured()) WriteTexture(PathToForwardSlashes(TexturePath(shape.layer)));
            WriteCoordinatesAndNormals(shape);
            if (shape.hasUvs) WriteListNode(out_, "TextureCoordinate2", "point", [&] { lists().WriteUvs(shape); });
            WriteFaceSet(shape);
        });
    }

    void WriteLineShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WritePlainMaterial(layer.layer.material);
            WriteCoordinates(layer.outlines);
            WriteLineSet(layer);
        });
    }

    void WritePointShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WritePlainMaterial(layer.layer.material);
            WriteCoordinates(layer.clouds);
            WritePointSet();
        });
    }

    void WriteFaceMaterial(const tag_MATERIAL& material) {
        WriteNode(out_, "Material", [&] {
            out_.Line("diffuseColor {}", ColorText(material.diffuseColor));
            out_.Line("specularColor {}", ColorText(material.specularColor));
            out_.Line("emissiveColor {}", ColorText(material.secondColor));
            out_.Line("shininess {}", color_(material.shininess));
            out_.Line("transparency {}", color_(material.transparency));
        });
    }

    // Lines and points get a shorter Material than faces, without specular colour, shininess or
    // transparency.
    void WritePlainMaterial(const tag_MATERIAL& material) {
        WriteNode(out_, "Material", [&] {
            out_.Line("diffuseColor {}", ColorText(material.diffuseColor));
            out_.Line("emissiveColor {}", ColorText(material.secondColor));
        });
    }
};

}  // namespace
}  // namespace scene

void WriteVrml1(TTsrnBase& state, const std::string& path) {
    scene::SceneWriter::WriteFile<scene::Vrml1Writer>(state, path, {.caption = "Writing VRML 1.0 File"});
}

}  // namespace tsrn
