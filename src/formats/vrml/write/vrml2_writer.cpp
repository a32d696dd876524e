/*
 * Writes a scene as VRML 2.0. The head puts out the signature, the optional information nodes and
 * the viewpoints, then opens a root Transform that the tail closes; layers and shapes go between
 * the two. A Shape holds its own appearance and geometry, so nothing carries over from one shape
 * to the next as it would in VRML 1.0. Faces become an IndexedFaceSet or an ElevationGrid, and
 * lines and points share a simpler frame.
 */
#include "core/path.h"
#include "core/state.h"
#include "formats/vrml/write/vrml_writer.h"
#include "io/escape.h"
#include "io/scene/brace_syntax.h"
#include "io/scene/scene_writer.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace scene {
namespace {

class Vrml2Writer final : public SceneWriter {
public:
    using SceneWriter::SceneWriter;

private:
    void WriteHead() override {
        // The mask's bits choose the optional parts of the head. The signature goes out whatever
        // the mask holds, because a reader knows the format by its first line.
        const int mask = options_.vrml.version2Header;
        out_.Line("#VRML V2.0 utf8");
        out_.EndLine();
        if (WritesInfo(mask)) WriteWorldInfo();
        if (mask & kNavigationPart) {
            WriteNode(out_, "NavigationInfo", [&] {
                out_.Line(R"(type  [ "EXAMINE", "ANY" ])");
                if (const std::string size = AvatarSizeText(); !size.empty()) out_.Line("avatarSize [ {} ]", size);
            });
        }
        // Viewpoints stand ahead of the root Transform, outside any node that could move them.
        // Their order matters too, as a viewer starts from the first one it finds.
        for (const Viewpoint& viewpoint : ChooseViewpoints(Frame(), mask, kFrontViewpointPart))
            WriteViewpoint(viewpoint);
        // An empty node has no layer, so this opens the unnamed Transform without a translation
        // that holds the whole scene. WriteTail closes it.
        OpenNode({});
    }

    void WriteTail() override { CloseNode(); }

    void WriteWorldInfo() {
        WriteNode(out_, "WorldInfo", [&] {
            out_.Line(R"(title "{}")", EscapeQuoted(PathBaseName(path_)));
            out_.Line(R"(info  [ "File produced by {}" ])", EscapeQuoted(options_.producedBy));
        });
    }

    void WriteViewpoint(const Viewpoint& viewpoint) {
        WriteNode(out_, fmt::format("DEF VP{} Viewpoint", viewpoint.number), [&] {
            out_.Line("position {}", PointText(viewpoint.position));
            out_.Line("orientation {}", viewpoint.orientation);
            out_.Line("fieldOfView {}", FieldOfViewText());
            out_.Line(R"(description "{}")", viewpoint.name);
        });
    }

    // Leaves two blocks open, the node's brace and the bracket of its children, so that what is
    // written next becomes a child. Each call needs a matching CloseNode.
    void OpenNode(const SceneNode& node) override {
        if (node.layer) {
            out_.OpenBlock("DEF {} Transform {{", UnlikeKeywords(NodeName(*node.layer)));
            out_.Line("translation {}", PointText(node.translation));
        } else {
            out_.OpenBlock("Transform {{");
        }
        out_.OpenBlock("children [");
    }

    void CloseNode() override {
        // The bracket closes before the brace, the reverse of OpenNode. Both forms of Transform
        // end alike, so the layer is not needed here.
        out_.CloseBlock("]");
        out_.CloseBlock("}}");
    }

    void WriteFaceShape(const FaceShape& shape, bool inNode) override {
        // A shape within a node gets no DEF of its own; one that stands alone is named after its
        // layer.
        WriteNode(out_, inNode ? "Shape" : NamedShape(shape.layer.exportName), [&] {
            WriteNode(out_, "appearance Appearance", [&] {
                WriteMaterial(shape.layer.material, true);
                if (shape.IsTextured()) WriteTexture(shape.layer);
            });
            if (IsElevationGrid(shape)) {
                WriteNode(out_, "geometry ElevationGrid", [&] { WriteElevationGrid(shape); });
            } else {
                WriteNode(out_, "geometry IndexedFaceSet", [&] { WriteFaceSet(shape); });
            }
        });
    }

    void WriteLineShape(const std::string& name, const OutputLayer& layer) override {
        WritePlainShape(name, layer.layer.material, "geometry IndexedLineSet", [&] {
            WriteListNode(out_, "coord Coordinate", "point", [&] { lists().WritePoints(layer.outlines); });
            WriteList(out_, "coordIndex", [&] { lists().WriteEdges(layer); });
            // Lines carry no colours of their own here, so the index list is empty and the
            // material colours them.
            out_.Line("colorIndex [ ]");
        });
    }

    void WritePointShape(const std::string& name, const OutputLayer& layer) override {
        WritePlainShape(name, layer.layer.material, "geometry PointSet", [&] {
            WriteListNode(out_, "coord Coordinate", "point", [&] { lists().WritePoints(layer.clouds); });
            // A PointSet has no index lists: colours and points are paired by position, so both
            // lists must run through the clouds in the same order.
            if (HasPointColors(layer))
                WriteListNode(out_, "color Color", "color", [&] { lists().WritePointColors(layer); });
        });
    }

    static std::string NamedShape(std::string_view name) { return fmt::format("DEF {} Shape", UnlikeKeywords(name)); }

    // The frame that lines and points share: a named Shape with a material and no texture. The
    // fields callback fills the geometry node.
    template <class Fields>
    void WritePlainShape(std::string_view name, const tag_MATERIAL& material, std::string_view geometry,
                         Fields fields) {
        WriteNode(out_, NamedShape(name), [&] {
            WriteNode(out_, "appearance Appearance", [&] { WriteMaterial(material, false); });
            WriteNode(out_, geometry, fields);
        });
    }

    void WriteMaterial(const tag_MATERIAL& material, bool ofFaces) {
        WriteNode(out_, "material Material", [&] {
            // VRML 2.0 takes ambient light as a single fraction of the diffuse colour, so it is
            // written here and not among the fields shared with VRML 1.0.
            out_.Line("ambientIntensity {}", color_(material.ambientFraction));
            WriteMaterialFields(out_, color_, material, ofFaces);
        });
    }

    void WriteTexture(const tag_LAYER_DATA& layer) {
        WriteNode(out_, "texture ImageTexture",
                  [&] { out_.Line(R"(url "{}")", EscapeQuoted(PathToForwardSlashes(TexturePath(layer)))); });
        WriteNode(out_, "textureTransform TextureTransform", [&] {
            // These values change nothing: no shift, no turn and a scale of 1, so the UVs apply as
            // written.
            for (const char* field : {"center 0 0", "rotation 0", "scale 1 1", "translation 0 0"}) out_.PutLine(field);
        });
    }

    void WriteFaceSet(const FaceShape& shape) {
        if (shape.hasColors) WriteListNode(out_, "color Color", "color", [&] { lists().WriteColors(shape); });
        WriteListNode(out_, "coord Coordinate", "point", [&] { lists().WritePoints(shape); });
        if (shape.hasNormals) WriteListNode(out_, "normal Normal", "vector", [&] { lists().WriteNormals(shape); });
        if (shape.hasUvs) WriteListNode(out_, "texCoord TextureCoordinate", "point", [&] { lists().WriteUvs(shape); });
        // colorPerVertex TRUE makes the indices count by face corner, so one vertex may have
        // different colours in two faces.
        if (shape.hasColors) {
            WriteList(out_, "colorIndex", [&] { lists().WriteColorIndices(shape); });
            out_.Line("colorPerVertex TRUE");
        } else {
            out_.Line("colorIndex [ ]");
        }
        // The colour, normal and UV indices are matched with coordIndex entry by entry, so all of
        // these lists must visit faces and corners in the same order.
        WriteList(out_, "coordIndex", [&] { lists().WriteFaces(shape); });
        WriteShading(shape);
        if (shape.hasNormals) {
            WriteList(out_, "normalIndex", [&] { lists().WriteNormalIndices(shape); });
            out_.Line("normalPerVertex TRUE");
        }
        if (shape.hasUvs) WriteList(out_, "texCoordIndex", [&] { lists().WriteUvIndices(shape); });
    }

    void WriteElevationGrid(const FaceShape& shape) {
        // The grid is dereferenced at once, so a caller must first have had a yes from
        // IsElevationGrid, as WriteFaceShape does.
        const LandscapeOutput& grid = *shape.grid;
        if (shape.hasUvs) {
            // UVs belong to the heights by position alone, so a change of row order here needs the
            // same change in WriteHeights.
            WriteListNode(out_, "texCoord TextureCoordinate", "point",
                          [&] { lists().WriteGridUvs(grid, RowOrder::NorthFirst); });
        }
        WriteList(out_, "height", [&] { lists().WriteHeights(grid); });
        WriteShading(shape);
        const auto [xSpacing, zSpacing] = GridSpacing(grid);
        // The dimensions count points, not cells: 5 columns spaced 2 apart span 8 units. The
        // height list must hold columns times rows values, so 5 columns and 3 rows need 15.
        out_.Line("xDimension {}", grid.columns);
        out_.Line("xSpacing {}", xSpacing);
        out_.Line("zDimension {}", grid.rows);
        out_.Line("zSpacing {}", zSpacing);
    }

    void WriteShading(const FaceShape& shape) {
        out_.Line("creaseAngle {}", color_(CreaseAngle(shape.layer, shape.layer.material.smoothingAngle)));
        // With solid TRUE a viewer may leave out the back faces, so a surface meant to be seen
        // from both sides needs FALSE.
        out_.Line("solid {}", IsSolid(shape) ? "TRUE" : "FALSE");
    }
};

}  // namespace
}  // namespace scene

void WriteVrml2(TTsrnBase& state, const std::string& path) {
    // Unlike the VRML 1.0 call, this one asks for a hierarchy and for corner colours, which
    // Transform nodes and colorIndex can express. The elevation grid is left to the user's option.
    scene::SceneWriter::WriteFile<scene::Vrml2Writer>(state, path,
                                                      {.caption = "Writing VRML 2.0 File",
                                                       .hierarchy = true,
                                                       .cornerColors = true,
                                                       .elevationGrid = state.options.vrml.elevationGrid});
}

}  // namespace tsrn
