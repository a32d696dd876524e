/*
 * Turns layers, combined layers and landscape grids into MESH elements. Each MESH gives its
 * materials, an optional SURFACE mark, numbered P and N entries, and then the faces, lines and
 * points that refer to these by number. No table of the numbers is kept: counters here must agree
 * with the numbering of the mesh lists or of the grid, so the order in which records are walked
 * may not change. What a primitive shows is held in a look, chosen by the part that it belongs to.
 */
#include "formats/xgl/xgl_mesh_writer.h"

#include "core/state.h"
#include "formats/xgl/xgl_engine.h"
#include "io/mesh/landscape_output.h"
#include "io/output_file.h"
#include "processing/image_identity.h"

namespace tsrn {

void WriteXglTriple(OutputFile& out, std::string_view element, const NumberFormat& number, const Vec3& values) {
    out.Line("<{0}>{1},{2},{3}</{0}>", element, number(values.x), number(values.y), number(values.z));
}

void WriteXglColor(OutputFile& out, std::string_view element, const NumberFormat& number, const Rgb& color) {
    WriteXglTriple(out, element, number, {color.r, color.g, color.b});
}

// State, file and lists are held by reference and must outlive the writer; the texture ids become
// its own.
XglMeshWriter::XglMeshWriter(TTsrnBase& state, OutputFile& out, const MeshLists& lists, XglTextureIds textureIds)
    : state_(state),
      out_(out),
      lists_(lists),
      textureIds_(std::move(textureIds)),
      coord_(state.SetCoordFormat()),
      normal_(state.SetNormalFormat()),
      color_(state.SetColorFormat()),
      uv_(state.SetUvFormat()) {}

// The only material has id 0, so each part gets the same look. A layer that the lists do not know
// gives a MESH with a material and no geometry.
void XglMeshWriter::WriteLayerMesh(const tag_LAYER_DATA& layer) {
    out_.Enclose("<MESH>", "</MESH>", [&] {
        WriteMaterial(layer.material, 0);
        WriteSurface(layer.material.doubleSided);
        const Look look = LookOf(layer, 0, layer.hasUV);
        if (const OutputLayer* listed = lists_.Find(layer)) WriteGeometry(*listed, [&](int) { return look; });
    });
}

// A source's place is both its material id and its part number: the size of `looks` is read before
// the new look goes in, so the first source gets 0 and the second 1. The parts of `combined` index
// `looks` directly, so `sources` must keep the order by which the parts were numbered.
void XglMeshWriter::WriteCombinedMesh(const OutputLayer& combined, std::span<const OutputLayer> sources) {
    out_.Enclose("<MESH>", "</MESH>", [&] {
        std::vector<Look> looks;
        for (const OutputLayer& source : sources) {
            looks.push_back(LookOf(source.layer, static_cast<int>(looks.size()), source.layer.hasUV));
            WriteMaterial(source.layer.material, looks.back().material);
        }
        // SURFACE holds for a whole MESH, not for one material, so a single double-sided source
        // would lose its back faces without it.
        WriteSurface(true);
        WriteGeometry(combined, [&](int part) { return looks[part]; });
    });
}

void XglMeshWriter::WriteLandscapeMesh(const LandscapeOutput& grid) {
    const Look look = LookOf(grid.layer(), 0, grid.textured());
    // V is turned over here: 0.25 is written as 0.75.
    const auto corner = [](const GridVertex& vertex) { return Corner{vertex.number, {vertex.uv.u, 1 - vertex.uv.v}}; };
    out_.Enclose("<MESH>", "</MESH>", [&] {
        WriteMaterial(grid.layer().material, 0);
        WriteSurface(grid.layer().material.doubleSided);
        grid.WriteLandscapeVertices([&](const GridVertex& vertex) {
            WriteVector('P', vertex.number, coord_, lists_.OutputPoint(vertex.point));
        });
        // Both triangles share the diagonal from se to nw and run the same way round. Swapping two
        // corners in one of them would turn its front to the other side.
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            WriteFace(look, {corner(cell.sw), corner(cell.se), corner(cell.nw)});
            WriteFace(look, {corner(cell.se), corner(cell.ne), corner(cell.nw)});
        });
    });
}

/// A model without any texture is written without texture coordinates.
XglMeshWriter::Look XglMeshWriter::LookOf(const tag_LAYER_DATA& layer, int material, bool hasUvs) const {
    Look look{material, hasUvs && !state_.model().textures.empty()};
    // Without a match the look has no texture id, and its faces may still carry texture
    // coordinates.
    if (const auto found = textureIds_.find(ImageKey(layer.material.texture.Path())); found != textureIds_.end()) {
        look.texture = found->second;
    }
    return look;
}

void XglMeshWriter::WriteMaterial(const tag_MATERIAL& material, int id) {
    out_.OpenBlock("<MAT ID=\"{}\">", id);
    WriteXglColor(out_, "AMB", color_, material.ambientColor);
    WriteXglColor(out_, "DIFF", color_, material.diffuseColor);
    WriteXglColor(out_, "SPEC", color_, material.specularColor);
    WriteXglColor(out_, "EMISS", color_, material.secondColor);
    // ALPHA is opacity: a transparency of 0.25 gives 0.75.
    out_.Line("<ALPHA>{}</ALPHA>", color_(1 - material.transparency));
    // A shininess of 0.5 gives 64. The reader divides by the same constant.
    out_.Line("<SHINE>{}</SHINE>", color_(material.shininess * TRwxgl::kFullShine));
    out_.CloseBlock("</MAT>");
}

void XglMeshWriter::WriteSurface(bool doubleSided) {
    if (doubleSided || state_.options.doubleSidedFaces) out_.Line("<SURFACE></SURFACE>");
}

void XglMeshWriter::WriteGeometry(const OutputLayer& layer, const LookOfPart& lookOf) {
    int id = 0;
    // P ids run on through all three lists. With 8 mesh, 4 outline and 2 cloud vertices they are 0
    // to 7, 8 to 11, and 12 to 13.
    for (const auto* records : {&layer.meshes, &layer.outlines, &layer.clouds}) {
        lists_.WriteVertexList(*records, [&](const ListedVertex& v) { WriteVector('P', id++, coord_, v.point); });
    }
    // Normals have a count of their own, which also runs on from one mesh record to the next.
    id = 0;
    for (const OutputRecord& mesh : layer.meshes) {
        for (const Vec3f& normal : mesh.normals.entries)
            WriteVector('N', id++, normal_, lists_.OutputDirection(normal));
    }
    WriteFaces(layer, lookOf);

    // Line vertices follow those of the meshes, so their numbers start at the mesh vertex count.
    // The result is the base for the cloud points, 12 in the example above.
    const int firstPoint = lists_.WriteLineList(layer, lists_.VertexCount(layer.meshes), [&](const ListedLine& line) {
        WritePrimitive("L", "LV", {lookOf(line.edge.part).material}, std::array{Corner{line.from}, Corner{line.to}});
    });
    lists_.WriteVertexList(layer.clouds, [&](const ListedVertex& point) {
        // A cloud point carries its part number in its mark.
        const int material = lookOf(static_cast<int>(point.source.mark)).material;
        WritePrimitive("PT", "PV", {material}, std::array{Corner{firstPoint + point.number}});
    });
}

void XglMeshWriter::WriteFaces(const OutputLayer& layer, const LookOfPart& lookOf) {
    int uvBase = 0;
    const OutputRecord* current = layer.meshes.data();
    lists_.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        // The UV numbers of corners run through the whole layer, but each record's entries start
        // at 0. After a record with 5 UVs, number 7 is entry 2 of the next. The loop also passes
        // records without faces, and it relies on faces coming in the order of the records.
        for (; current != &face.mesh; ++current) uvBase += current->uvs.size();
        Look look = lookOf(face.polygon.face().part);
        // A record without UVs may belong to a layer that has them; its entries must not be
        // indexed.
        look.hasUvs &= !face.mesh.uvs.empty();
        std::array<Corner, 3> corners;
        for (std::size_t k = 0; k < corners.size(); ++k) {
            corners[k].position = face.corners[k].vertex;
            if (look.hasUvs) corners[k].uv = face.mesh.uvs.entries[face.corners[k].uv - uvBase].uv;
            if (!face.mesh.normals.empty()) corners[k].normal = face.corners[k].normal;
        }
        WriteFace(look, corners);
    });
}

void XglMeshWriter::WriteVector(char element, int id, const NumberFormat& number, const Vec3& v) {
    out_.PutLine('<', element, " ID=\"", id, "\">", number(v.x), ',', number(v.y), ',', number(v.z), "</", element,
                 '>');
}

void XglMeshWriter::WriteFace(const Look& look, const std::array<Corner, 3>& corners) {
    WritePrimitive("F", "FV", look, corners);
}

void XglMeshWriter::WritePrimitive(std::string_view element, std::string_view cornerElement, const Look& look,
                                   std::span<const Corner> corners) {
    out_.PutLine('<', element, '>');
    ++out_.level;
    out_.PutLine("<MATREF>", look.material, "</MATREF>");
    // A texture is named only together with coordinates.
    if (look.hasUvs && look.texture) out_.PutLine("<TEXTUREREF>", *look.texture, "</TEXTUREREF>");
    // The digit is part of the tag, as in FV1, and goes up only after the end tag has used it. One
    // character allows for nine corners at most.
    for (char number = '1'; const Corner& corner : corners) {
        out_.PutLine('<', cornerElement, number, '>');
        ++out_.level;
        out_.PutLine("<PREF>", corner.position, "</PREF>");
        if (corner.normal) out_.PutLine("<NREF>", *corner.normal, "</NREF>");
        if (look.hasUvs) out_.PutLine("<TC>", uv_(corner.uv.u), ',', uv_(corner.uv.v), "</TC>");
        --out_.level;
        out_.PutLine("</", cornerElement, number++, '>');
    }
    --out_.level;
    out_.PutLine("</", element, '>');
}

}  // namespace tsrn
