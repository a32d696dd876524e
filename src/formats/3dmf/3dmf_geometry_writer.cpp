/*
 * Turns one layer's geometry into 3DMF objects: a Mesh, a TriMesh, separate faces or separate
 * lines. Each shape gets a Container that holds the shape itself, then its vertex attributes where
 * that form writes them, and last the layer's material as an attribute set. An object from Open
 * stays open until its scope ends, so the inner braces decide what nests in what. Vertex rows,
 * corner numbers and attributes refer to each other by position, so the passes over a layer must
 * all run in the same order.
 */
#include "formats/3dmf/3dmf_geometry_writer.h"

#include "core/axes.h"
#include "core/box.h"
#include "core/state.h"
#include "core/text.h"
#include "core/vector_maths.h"
#include "formats/3dmf/3dmf_texture.h"

namespace tsrn::metafile {
namespace {

constexpr int kTriangleCorners = 3;

/// The export name, with '_' after it when it looks like a label that the file refers to. No export name ends so.
std::string LabelOf(const tag_LAYER_DATA& layer) {
    const std::string_view name = layer.exportName;
    // Cuts the trailing digits: "TextureShader12" gives the stem "TextureShader". A name of digits
    // alone gives an empty stem, because npos + 1 wraps to 0. A name without digits equals its
    // stem and is left as it is.
    const std::string_view stem = name.substr(0, name.find_last_not_of("0123456789") + 1);
    const bool isOwn = stem != name && (EqualsNoCase(stem, "textureshader") || EqualsNoCase(stem, "tableofcontents"));
    return isOwn ? layer.exportName + '_' : layer.exportName;
}

}  // namespace

// Keeps references to the state, the output and the layer, so all three must outlive the writer.
GeometryWriter::GeometryWriter(TTsrnBase& state, ObjectOutput& out, const tag_LAYER_DATA& layer,
                               VertexAttributes attributes)
    : state_(state),
      out_(out),
      layer_(layer),
      attributes_(attributes),
      coordFormat_(state.SetCoordFormat()),
      normalFormat_(state.SetNormalFormat()),
      colorFormat_(state.SetColorFormat()),
      uvFormat_(state.SetUvFormat()) {}

Triple GeometryWriter::Point(const Vec3& position) const {
    return {FromModelAxes(state_.VertexToOutput(position), AxisOrder::XzMinusY), coordFormat_};
}

// A direction gets the axis change only; VertexToOutput is for positions.
Triple GeometryWriter::Normal(const Vec3& direction) const {
    return {FromModelAxes(direction, AxisOrder::XzMinusY), normalFormat_};
}

void GeometryWriter::WriteMeshVertices(const OutputLayer& layer) {
    int number = 0;
    // Joined makes a new view at each call, but with the same attributes_.any() flag each time.
    // That keeps these row numbers in step with the counts and corner numbers that other passes
    // take from it.
    Joined(layer).ForEachVertex(
        [&](const tag_WELD_NORMAL_UV& vertex) { out_.NumberedRow(number++, Point(vertex.position)); });
}

// Writes nothing when the vertices have neither texture coordinates nor normals. Otherwise
// writeSets must write exactly `count` sets, in vertex order, since the list itself only announces
// them.
template <class WriteSets>
void GeometryWriter::WriteVertexAttributeList(int count, WriteSets writeSets) {
    constexpr Keyword kExclude{"exclude", 1};
    if (!attributes_.any()) return;
    const auto container = out_.Open(Object::Container);
    {
        const auto list = out_.Open(Object::VertexAttributeSetList);
        out_.Row(count, "         #nObjects");
        // An exclude list with no indices leaves nobody out, so each of the `count` objects has a
        // set.
        out_.Row(kExclude, "   #exclude");
        out_.Row(0, "         #nIndices");
    }
    out_.Remark("#begin list");
    writeSets();
    out_.Remark("#end list");
}

void GeometryWriter::WriteVertexAttributeSet(const Uv& uv, const Vec3f& normal) {
    const auto container = out_.Open(Object::Container);
    // The AttributeSet has no data of its own; the leaves that follow it in the container are its
    // members.
    out_.Leaf(Object::AttributeSet);
    if (attributes_.uvs) out_.Leaf(Object::SurfaceUV, uvFormat_(uv.u), uvFormat_(uv.v));
    if (attributes_.normals) out_.Leaf(Object::Normal, Normal(ToVec3(normal)));
}

void GeometryWriter::WriteAttributeSet(int textureNumber) {
    const tag_MATERIAL& material = layer_.material;
    const auto color = [&](const Rgb& c) { return Triple{{c.r, c.g, c.b}, colorFormat_}; };
    const Rgb& clear = material.transparencyColor;

    const auto container = out_.Open(Object::Container);
    out_.Leaf(Object::AttributeSet);
    out_.Leaf(Object::AmbientCoefficient, colorFormat_(material.ambientFraction));
    out_.Leaf(Object::DiffuseColor, color(material.diffuseColor));
    out_.Leaf(Object::SpecularColor, color(material.specularColor));
    // The file stores how much light is blocked, the model how much passes, so a model value of
    // 0.25 is written as 0.75. ApplyAttributes does the opposite on reading.
    out_.Leaf(Object::TransparencyColor, color({1 - clear.r, 1 - clear.g, 1 - clear.b}));
    // Number 0, the default, means no texture.
    if (textureNumber > 0) WriteTextureShader(state_, out_, material.texture, textureNumber);
}

void GeometryWriter::WriteMesh(const OutputLayer& layer) {
    out_.Remark(LabelOf(layer_), ':');
    const auto container = out_.Open(Object::Container);
    {
        const auto mesh = out_.Open(Object::Mesh);
        out_.Row(Joined(layer).vertexCount(), " # nVertices");
        WriteMeshVertices(layer);
        out_.Row(Joined(layer).triangleCount(), " # nFaces");
        out_.Row(0, " # nContours");
        int number = 0;
        Joined(layer).ForEachTriangle(
            [&](int a, int b, int c) { out_.NumberedRow(number++, kTriangleCorners, a, b, c); });
    }
    WriteVertexAttributeList(Joined(layer).vertexCount(), [&] {
        Joined(layer).ForEachVertex(
            [&](const tag_WELD_NORMAL_UV& vertex) { WriteVertexAttributeSet(vertex.uv, vertex.normal); });
    });
    WriteAttributeSet();
}

void GeometryWriter::WriteMesh(const LandscapeOutput& grid) {
    out_.Remark(LabelOf(layer_), ':');
    const auto container = out_.Open(Object::Container);
    {
        const auto mesh = out_.Open(Object::Mesh);
        out_.Row(grid.vertexCount(), " # nVertices");
        grid.WriteLandscapeVertices([&](const GridVertex& vertex) {
            // Grid positions change axes here without passing through Point, so neither
            // VertexToOutput nor coordFormat_ applies to them.
            const auto [x, y, z] = FromModelAxes(vertex.position, AxisOrder::XzMinusY);
            out_.NumberedRow(vertex.number, Fixed(x), Fixed(y), Fixed(z));
        });
        out_.Row(grid.triangleCount(), " # nFaces");
        out_.Row(0, " # nContours");
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            // Each cell is cut along its se-nw diagonal into two triangles that run the same way
            // round. Two face numbers per cell keep the numbering free of gaps: cell 3 gives faces
            // 6 and 7.
            out_.NumberedRow(2 * cell.number, kTriangleCorners, cell.sw.number, cell.se.number, cell.nw.number);
            out_.NumberedRow(2 * cell.number + 1, kTriangleCorners, cell.se.number, cell.ne.number, cell.nw.number);
        });
    }
    WriteVertexAttributeList(grid.vertexCount(), [&] {
        grid.WriteLandscapeVertices([&](const GridVertex& vertex) { WriteVertexAttributeSet(vertex.uv, {}); });
    });
    WriteAttributeSet();
}

void GeometryWriter::WriteFaceObjects(const OutputLayer& layer, QuadMode quads) {
    // `quads` is a copy, so the caller's mode is untouched. The tolerances come from the formats
    // the values are written with, and are set only for attributes that the file will carry.
    if (attributes_.uvs) quads.tolerance.uv = uvFormat_.Tolerance<float>();
    if (attributes_.normals) quads.tolerance.normal = normalFormat_.Tolerance<float>();
    out_.Remark(LabelOf(layer_), ':');
    for (const OutputRecord& mesh : layer.meshes) {
        // Each mesh is walked twice, quads first and then triangles, so a quad, a triangle and a
        // quad come out as quad, quad, triangle. Each polygon passes the test below in just one of
        // the walks.
        for (const bool quadsNow : {true, false}) {
            ForEachPolygon(mesh.record, quads, CornerOrder::Reversed, [&](const WrittenPolygon& polygon) {
                if (polygon.IsQuad() == quadsNow && !state_.Failed()) WriteFaceObject(polygon);
            });
        }
    }
}

void GeometryWriter::WriteFaceObject(const WrittenPolygon& polygon) {
    const auto container = out_.Open(Object::Container);
    {
        const auto face = out_.Open(polygon.IsQuad() ? Object::Polygon : Object::Triangle);
        // Only a Polygon states its number of corners; a Triangle always has three.
        if (polygon.IsQuad()) out_.Row(polygon.size());
        for (int k = 0; k < polygon.size(); ++k) out_.Row(Point(polygon.position(k)));
    }
    WriteVertexAttributeList(polygon.size(), [&] {
        for (int k = 0; k < polygon.size(); ++k) WriteVertexAttributeSet(polygon.uv(k), polygon.normal(k));
    });
    WriteAttributeSet();
}

void GeometryWriter::WriteTriMesh(const OutputLayer& layer, int textureNumber) {
    out_.Remark(LabelOf(layer_), ':');
    const auto container = out_.Open(Object::Container);
    WriteTriMeshObject(layer);
    WriteAttributeArrays(layer);
    WriteAttributeSet(attributes_.uvs ? textureNumber : 0);
}

void GeometryWriter::WriteTriMeshObject(const OutputLayer& layer) {
    constexpr int kTriangleAttributes = 1, kEdges = 0, kEdgeAttributes = 0;
    constexpr Keyword kBoxIsNotEmpty{"False", 0};
    const int points = Joined(layer).vertexCount();
    const int triangles = Joined(layer).triangleCount();
    // Up to 254 points take one byte per index, 255 to 65534 take two, and more take four. The
    // width is not written, so a reader has to derive it from the point count in the same way.
    const int indexSize = TriMeshIndexSize(points);

    const auto mesh = out_.Open(Object::TriMesh);
    // The attribute counts promise what WriteAttributeArrays writes afterwards: one array for the
    // triangles, and none, one or two for the vertices, as the two flags add up. Change both
    // together.
    out_.Row(triangles, kTriangleAttributes, kEdges, kEdgeAttributes, points, attributes_.uvs + attributes_.normals);
    out_.Remark("# ", triangles, " triangles");
    Joined(layer).ForEachTriangle([&](int a, int b, int c) {
        // The narrow widths exist only in the binary form; text rows show plain numbers whatever
        // indexSize is.
        if (out_.isText() || indexSize == sizeof(std::uint32_t)) return out_.Row(a, b, c);
        indexSize == 1 ? out_.file().Be<std::uint8_t>(a, b, c) : out_.file().Be<std::uint16_t>(a, b, c);
    });
    out_.Remark("# ", points, " vertices");
    WriteMeshVertices(layer);

    BoxBuilder bounds;
    // The box is taken from converted points. Converting the corners of a model box instead would
    // swap minimum and maximum on any axis that the conversion negates.
    Joined(layer).ForEachVertex([&](const tag_WELD_NORMAL_UV& vertex) { bounds.Add(Point(vertex.position).value); });
    out_.Remark("# bounding box");
    out_.Row(Triple{bounds.box().min, coordFormat_}, Triple{bounds.box().max, coordFormat_}, kBoxIsNotEmpty);
}

void GeometryWriter::WriteAttributeArrays(const OutputLayer& layer) {
    constexpr int kUvType = 1, kNormalType = 3;
    constexpr int kOfTriangles = 0, kOfVertices = 2;
    // `place` counts the arrays of one owner and one owner only, starting at 0.
    const auto writeArray = [&](int type, int owner, int place, const auto& writeRows) {
        constexpr int kReserved = 0, kNoUseFlags = 0;
        const auto array = out_.Open(Object::AttributeArray);
        out_.Row(type, kReserved, owner, place, kNoUseFlags);
        writeRows();
    };

    if (attributes_.uvs) {
        writeArray(kUvType, kOfVertices, 0, [&] {
            Joined(layer).ForEachVertex(
                [&](const auto& vertex) { out_.Row(uvFormat_(vertex.uv.u), uvFormat_(vertex.uv.v)); });
        });
    }
    if (attributes_.normals) {
        // Vertex normals are array 1 behind the texture coordinates, or array 0 when there are
        // none. The triangle normals below start again at 0 because their owner differs.
        writeArray(kNormalType, kOfVertices, attributes_.uvs ? 1 : 0, [&] {
            Joined(layer).ForEachVertex([&](const auto& vertex) { out_.Row(Normal(ToVec3(vertex.normal))); });
        });
    }
    // Written whatever attributes_ says, since the TriMesh row always announces one triangle
    // attribute. The normals have no numbers, so they must come in the order of the triangle rows;
    // asking for triangles only keeps it at one normal per row.
    writeArray(kNormalType, kOfTriangles, 0, [&] {
        for (const OutputRecord& mesh : layer.meshes) {
            ForEachPolygon(mesh.record, QuadMode::Triangles, CornerOrder::Stored, [&](const WrittenPolygon& face) {
                out_.Row(Normal(FaceNormal(face.position(0), face.position(1), face.position(2))));
            });
        }
    });
}

void GeometryWriter::WriteLines(const OutputLayer& layer) {
    for (const OutputRecord& outline : layer.outlines) {
        // Every edge becomes a Line of two points with its own container and attribute set; edges
        // that meet are not joined into a longer line.
        for (const tag_EDGE& edge : outline.record.edges) {
            const auto container = out_.Open(Object::Container);
            {
                const auto line = out_.Open(Object::Line);
                for (const int end : {edge.vertex0, edge.vertex1})
                    out_.Row(Point(outline.record.vertices[end].position));
            }
            WriteAttributeSet();
        }
    }
}

}  // namespace tsrn::metafile
