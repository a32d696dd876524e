/*
 * Writes a model as an X3D 3.0 document in XML. The writer class supplies the document's head and
 * tail and the markup of layers, shapes and materials, while the base class drives the order and
 * its lists supply the numbers. The head leaves a Transform open that the tail closes, so layers
 * and nodes written between them become its children. DEF names go through one register of ids,
 * which viewpoints, nodes and shapes share. Reading reports a failure.
 */
#include "formats/x3d/x3d_engine.h"

#include <algorithm>
#include <unordered_map>

#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "io/escape.h"
#include "io/scene/scene_writer.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace scene {
namespace {

/// One of the quoted strings in an attribute that holds several.
std::string ListedString(std::string_view text) {
    // The order matters: an XML parser undoes its own escapes first and the string list is split
    // after that, so the list escape is applied innermost. The outer double quotes stay raw, which
    // is why the attribute around the result must be delimited by single quotes.
    return '"' + EscapeXml(EscapeQuoted(text)) + '"';
}

class X3dWriter final : public SceneWriter {
public:
    using SceneWriter::SceneWriter;

private:
    // The mask chooses the optional parts: world info, navigation and viewpoints. Viewpoints come
    // before the model's Transform and so stay outside it.
    void WriteHead() override {
        const int mask = options_.x3dHeader;
        out_.Line(R"(<?xml version="1.0" encoding="UTF-8"?>)");
        out_.Line(
            R"(<!DOCTYPE X3D PUBLIC "ISO//Web3D//DTD X3D 3.0//EN" "http://www.web3d.org/specifications/x3d-3.0.dtd">)");
        out_.EndLine();
        out_.OpenBlock("<X3D profile='Immersive' version='3.0'>");
        out_.OpenBlock("<Scene>");
        if (WritesInfo(mask)) WriteWorldInfo();
        if (mask & kNavigationPart) {
            out_.Enclose("<NavigationInfo", "/>", [&] {
                // This attribute is a list of strings, so the double quotes belong to the value
                // and single quotes delimit it.
                out_.Line(R"(type='"EXAMINE" "ANY"')");
                // An empty size text means that the attribute is left out, and the viewer falls
                // back on its default.
                if (const std::string size = AvatarSizeText(); !size.empty()) out_.Line("avatarSize='{}'", size);
            });
        }
        if (mask & kFrontViewpointPart) {
            for (const Viewpoint& viewpoint : ChooseViewpoints(Frame(), mask, kFrontViewpointPart))
                WriteViewpoint(viewpoint);
        }
        // An empty node has no layer and so gives a Transform without DEF or translation.
        // WriteTail closes it before the Scene.
        OpenNode({});
    }

    void WriteTail() override {
        CloseNode();
        out_.CloseBlock("</Scene>");
        out_.CloseBlock("</X3D>");
    }

    void WriteWorldInfo() {
        out_.Enclose("<WorldInfo", "/>", [&] {
            // The title is a single string and needs no inner quotes, unlike the info list below
            // it.
            out_.Line(R"(title="{}")", EscapeXml(PathBaseName(path_)));
            out_.Line("info='{}'", ListedString("File produced by " + options_.producedBy));
        });
    }

    void WriteViewpoint(const Viewpoint& viewpoint) {
        // The viewpoint takes its id from the same register as the layers. Viewpoint 1 asks for
        // VP1, so a layer of that name written later gets a numbered one.
        out_.Enclose(fmt::format("<Viewpoint DEF='{}'", TakeId(fmt::format("VP{}", viewpoint.number))), "/>", [&] {
            out_.Line("position='{}'", PointText(viewpoint.position));
            out_.Line("orientation='{}'", viewpoint.orientation);
            out_.Line("fieldOfView='{}'", FieldOfViewText());
            out_.Line(R"(description="{}")", viewpoint.name);
        });
    }

    // Every call must be matched by one CloseNode, whichever of the two opening tags was written.
    void OpenNode(const SceneNode& node) override {
        if (!node.layer) return out_.OpenBlock("<Transform>");
        out_.OpenBlock("<Transform DEF='{}' translation='{}'>", TakeId(NodeName(*node.layer)),
                       PointText(node.translation));
    }

    void CloseNode() override { out_.CloseBlock("</Transform>"); }

    void WriteLayer(const tag_LAYER_DATA& layer) override {
        // The wrapper is the plain Transform of an empty node. The same constant flag guards both
        // the opening and the closing, so the two stay balanced.
        if (wrapsLayers_) OpenNode({});
        SceneWriter::WriteLayer(layer);
        if (wrapsLayers_) CloseNode();
    }

    void WriteFaceShape(const FaceShape& shape, bool inNode) override {
        // Inside a node the Transform already carries the layer's DEF, so the Shape goes without
        // one. Naming it too would use up a second, numbered id for the same layer.
        out_.Enclose(inNode ? "<Shape>" : NamedShape(shape.layer.exportName), "</Shape>", [&] {
            out_.Enclose("<Appearance>", "</Appearance>", [&] {
                WriteMaterial(shape.layer.material, true);
                if (shape.IsTextured()) WriteTexture(shape.layer);
            });
            if (IsElevationGrid(shape)) {
                out_.Enclose("<ElevationGrid", "</ElevationGrid>", [&] { WriteElevationGrid(shape); });
            } else {
                out_.Enclose("<IndexedFaceSet", "</IndexedFaceSet>", [&] { WriteFaceSet(shape); });
            }
        });
    }

    void WriteLineShape(const std::string& name, const OutputLayer& layer) override {
        // The opening tag is passed without its closing bracket because coordIndex is an attribute
        // of it. The end of that attribute also ends the tag, so coordIndex must stay the last
        // attribute and the Coordinate child must follow it.
        WritePlainShape(name, layer.layer.material, "<IndexedLineSet", "</IndexedLineSet>", [&] {
            out_.Enclose("coordIndex='", "'>", [&] { lists().WriteEdges(layer); });
            out_.Enclose("<Coordinate point='", "'/>", [&] { lists().WritePoints(layer.outlines); });
        });
    }

    void WritePointShape(const std::string& name, const OutputLayer& layer) override {
        WritePlainShape(name, layer.layer.material, "<PointSet>", "</PointSet>", [&] {
            out_.Enclose("<Coordinate point='", "'/>", [&] { lists().WritePoints(layer.clouds); });
            // X3D pairs colours with points by their position in the lists, so both lists have to
            // run through the layer's clouds in the same order.
            if (HasPointColors(layer)) out_.Enclose("<Color color='", "'/>", [&] { lists().WritePointColors(layer); });
        });
    }

    std::string NamedShape(std::string_view name) { return fmt::format("<Shape DEF='{}'>", TakeId(name)); }

    /// A DEF is an XML id, which no two nodes may share.
    std::string TakeId(std::string_view name) {
        // Tests and claims in one step: try_emplace inserts the id when it is new and reports that
        // it was free, and leaves an existing entry as it was.
        const auto isTakenElseTake = [&](const std::string& id) { return !lastNumbers_.try_emplace(id).second; };
        const std::string id = UnlikeKeywords(name);
        // The first Box is claimed and returned unchanged. A second Box is found taken, so a
        // numbered name is sought, and the one accepted is claimed by the same lambda. That lambda
        // may add ids while the counter of the first is in use, because an unordered_map keeps
        // references to its elements valid as it grows.
        return isTakenElseTake(id) ? NextNumberedName(id, lastNumbers_[id], 1, isTakenElseTake) : id;
    }

    template <class Fields>
    void WritePlainShape(std::string_view name, const tag_MATERIAL& material, std::string_view opening,
                         std::string_view closing, Fields fields) {
        // The opening text may be a whole tag or one still open for attributes; in the latter case
        // the fields callback has to finish it.
        out_.Enclose(NamedShape(name), "</Shape>", [&] {
            out_.Enclose("<Appearance>", "</Appearance>", [&] { WriteMaterial(material, false); });
            out_.Enclose(opening, closing, fields);
        });
    }

    void WriteMaterial(const tag_MATERIAL& material, bool ofFaces) {
        out_.Enclose("<Material", "/>", [&] {
            out_.Line("ambientIntensity='{}'", color_(material.ambientFraction));
            out_.Line("diffuseColor='{}'", ColorText(material.diffuseColor));
            // Lines and points are not lit, and show only this colour.
            out_.Line("emissiveColor='{}'", ColorText(ofFaces ? material.secondColor : material.diffuseColor));
            // This leaves the lambda alone, so Enclose still ends the Material tag for lines and
            // points.
            if (!ofFaces) return;
            out_.Line("shininess='{}'", color_(material.shininess));
            out_.Line("specularColor='{}'", ColorText(material.specularColor));
            out_.Line("transparency='{}'", color_(material.transparency));
        });
    }

    void WriteTexture(const tag_LAYER_DATA& layer) {
        // The url is a list of strings, hence the quoted entry inside single quotes.
        out_.Line("<ImageTexture url='{}'/>", ListedString(TexturePath(layer)));
        out_.Enclose("<TextureTransform ", "/>", [&] {
            // These values make up the identity, so texture coordinates reach the image unchanged.
            for (const char* field : {"center='0 0'", "rotation='0'", "scale='1 1'", "translation='0 0'"})
                out_.PutLine(field);
        });
    }

    // Index lists and flags are attributes and must precede the line with the closing bracket; the
    // Color, Coordinate, Normal and TextureCoordinate nodes are children and must follow it. Each
    // optional index list is guarded by the same flag as its node, because indices without their
    // values would point at nothing.
    void WriteFaceSet(const FaceShape& shape) {
        if (shape.hasColors) {
            out_.Enclose("colorIndex='", "'", [&] { lists().WriteColorIndices(shape); });
            out_.Line("colorPerVertex='true'");
        }
        out_.Enclose("coordIndex='", "'", [&] { lists().WriteFaces(shape); });
        // The crease angle is written even when normals are given; X3D uses it just for normals
        // that the viewer has to work out.
        out_.Line("creaseAngle='{}'", color_(CreaseAngle(shape.layer, shape.layer.material.smoothingAngle)));
        if (shape.hasNormals) {
            out_.Enclose("normalIndex='", "'", [&] { lists().WriteNormalIndices(shape); });
            out_.Line("normalPerVertex='true'");
        }
        out_.Line("solid='{}'", IsSolid(shape));
        if (shape.hasUvs) out_.Enclose("texCoordIndex='", "'", [&] { lists().WriteUvIndices(shape); });
        out_.Line(">");
        if (shape.hasColors) out_.Enclose("<Color color='", "'/>", [&] { lists().WriteColors(shape); });
        out_.Enclose("<Coordinate point='", "'/>", [&] { lists().WritePoints(shape); });
        if (shape.hasNormals) out_.Enclose("<Normal vector='", "'/>", [&] { lists().WriteNormals(shape); });
        if (shape.hasUvs) out_.Enclose("<TextureCoordinate point='", "'/>", [&] { lists().WriteUvs(shape); });
    }

    // The grid pointer is dereferenced without a test, so this may be called just for a shape that
    // IsElevationGrid has accepted. The grid needs no coordinates or indices: X3D derives each
    // point from its place in the height list, the dimensions and the spacings.
    void WriteElevationGrid(const FaceShape& shape) {
        const LandscapeOutput& grid = *shape.grid;
        out_.Line("creaseAngle='{}'", color_(CreaseAngle(shape.layer, shape.layer.material.smoothingAngle)));
        out_.Line("solid='{}'", IsSolid(shape));
        out_.Enclose("height='", "'", [&] { lists().WriteHeights(grid); });
        const auto [xSpacing, zSpacing] = GridSpacing(grid);
        // X3D counts points here, not the cells between them, and lets x run fastest through the
        // heights. Columns therefore belong to x and rows to z.
        out_.Line("xDimension='{}'", grid.columns);
        out_.Line("xSpacing='{}'", xSpacing);
        out_.Line("zDimension='{}'", grid.rows);
        out_.Line("zSpacing='{}'", zSpacing);
        out_.Line(">");
        if (shape.hasUvs)
            out_.Enclose("<TextureCoordinate point='", "'/>",
                         [&] { lists().WriteGridUvs(grid, RowOrder::NorthFirst); });
    }

    std::unordered_map<std::string, int> lastNumbers_;  ///< For each id so far, the last number given to a namesake.
    // Set once at construction from the model, which the base class must already hold. A single
    // layer needs no wrapper, and neither does a landscape; with two or more output layers each
    // WriteLayer call gets its own Transform.
    const bool wrapsLayers_ = !state_.model().hasLandscape && state_.model().layers.Outputs().size() > 1;
};

}  // namespace
}  // namespace scene

void TRwx3d::Read(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Reading X3D files", MessageIcon::None);
}

// The options ask the shared writer for a node hierarchy, colours at corners and names fit for
// XML. The elevation grid is requested just when the user's option is on; otherwise the landscape
// cannot rely on that form.
void TRwx3d::Write(const std::string& path) {
    scene::SceneWriter::WriteFile<scene::X3dWriter>(state(), path,
                                                    {.caption = "Writing X3D File",
                                                     .hierarchy = true,
                                                     .cornerColors = true,
                                                     .elevationGrid = state().options.x3dElevationGrid,
                                                     .xmlNames = true,
                                                     .childIndent = 1});
}

}  // namespace tsrn
