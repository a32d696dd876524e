/*
 * Writes a scene as VRML 1.0, where a property node acts on the nodes that follow it. The head
 * opens one outer Separator, and the faces, lines or points of a layer then go into a Separator of
 * their own, with material and coordinates ahead of the geometry that uses them. WriteVrml1 runs
 * the class through SceneWriter::WriteFile.
 */
#include "core/path.h"
#include "formats/vrml/write/vrml_writer.h"
#include "io/scene/brace_syntax.h"
#include "io/scene/separator_writer.h"

namespace tsrn {
namespace scene {
namespace {

class Vrml1Writer final : public SeparatorWriter {
public:
    using SeparatorWriter::SeparatorWriter;

private:
    void WriteHead() override {
        WriteSignature("#VRML V1.0 ascii", options_.vrml.version1Header);
        // Left open on return, so that the shapes written after the head land inside it.
        out_.OpenBlock("Separator {{");
    }

    void WriteFaceShape(const FaceShape& shape, bool) override {
        WriteSeparator(shape.layer.exportName, [&] {
            // Material, texture, points and UVs must precede WriteFaceSet, since a face set takes
            // what is in force where it stands.
            WriteMaterial(shape.layer.material, true);
            if (shape.IsTextured()) WriteTexture(PathToForwardSlashes(TexturePath(shape.layer)));
            WriteCoordinatesAndNormals(shape);
            if (shape.hasUvs) WriteListNode(out_, "TextureCoordinate2", "point", [&] { lists().WriteUvs(shape); });
            WriteFaceSet(shape);
        });
    }

    void WriteLineShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WriteMaterial(layer.layer.material, false);
            WriteCoordinates(layer.outlines);
            WriteLineSet(layer);
        });
    }

    void WritePointShape(const std::string& name, const OutputLayer& layer) override {
        WriteSeparator(name, [&] {
            WriteMaterial(layer.layer.material, false);
            WriteCoordinates(layer.clouds);
            WritePointSet();
        });
    }

    void WriteMaterial(const tag_MATERIAL& material, bool ofFaces) {
        WriteNode(out_, "Material", [&] { WriteMaterialFields(out_, color_, material, ofFaces); });
    }
};

}  // namespace
}  // namespace scene

void WriteVrml1(TTsrnBase& state, const std::string& path) {
    scene::SceneWriter::WriteFile<scene::Vrml1Writer>(state, path, {.caption = "Writing VRML 1.0 File"});
}

}  // namespace tsrn
