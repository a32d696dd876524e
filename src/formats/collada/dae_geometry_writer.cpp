/*
 * Writes geometry elements: first the sources of positions, normals and texture coordinates, then
 * the vertices element, then faces and lines as indices into them. Layers and combined records
 * share `WriteGeometry` and differ only in how a part number leads to a surface, while a landscape
 * brings its own values and indices to the same helpers. `OpenGeometry` sets the name from which
 * the ids and references are built, so it comes first. Items of a list go between `OpenList` and
 * `CloseList`, which share one flag for the gaps.
 */
#include "formats/collada/dae_geometry_writer.h"

#include "core/state.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

/// The stored corners of a triangle or quad in the order in which they are written.
constexpr std::array<int, WrittenPolygon::kMaxCorners> kWrittenCorners{2, 1, 0, 3};

// `weld` picks the member to count, normals or texture coordinates. The total is written ahead of
// the values, so it has to be known before the entries are gone through.
template <class Weld>
std::int64_t CountEntries(const OutputLayer& layer, Weld OutputRecord::* weld) {
    std::int64_t count = 0;
    for (const OutputRecord& mesh : layer.meshes) count += (mesh.*weld).size();
    return count;
}

}  // namespace

DaeGeometryWriter::DaeGeometryWriter(TTsrnBase& state, OutputFile& out, ColladaOptions::UpAxis upAxis)
    : state_(state),
      out_(out),
      upAxis_(upAxis),
      coord_(state.SetCoordFormat()),
      uv_(state.SetUvFormat()),
      withNormals_(state.options.writeVertexNormals) {}

void DaeGeometryWriter::WriteLayer(const MeshLists& lists, const OutputLayer& layer, const DaeSurface& surface) {
    // Every part number leads to the same surface. It is returned by reference because runs
    // compare the addresses of surfaces; a copy would start a new run for each face.
    WriteGeometry(surface.name(), lists, layer, surface.hasUvs, [&](int) -> const DaeSurface& { return surface; });
}

void DaeGeometryWriter::WriteCombined(const std::string& name, const MeshLists& lists, const OutputLayer& whole,
                                      std::span<const DaeSurface> parts) {
    // One textured part is enough for the geometry to get a source of texture coordinates. Runs of
    // the other parts still leave out that input and its index.
    WriteGeometry(name, lists, whole, std::ranges::any_of(parts, &DaeSurface::hasUvs),
                  [&](int part) -> const DaeSurface& { return parts[part]; });
}

void DaeGeometryWriter::WriteGeometry(const std::string& name, const MeshLists& lists, const OutputLayer& layer,
                                      bool withUvs, const SurfaceOfPart& surfaceOf) {
    // The order is that of the references: faces and lines name the vertices element, and that
    // names the positions.
    OpenGeometry(name);
    WriteSources(lists, layer, withUvs);
    WriteVertices();
    WriteFaceLists(lists, layer, surfaceOf);
    WriteLineLists(lists, layer, surfaceOf);
    CloseGeometry();
}

void DaeGeometryWriter::WriteLandscape(const LandscapeOutput& grid) {
    const DaeSurface surface{grid.layer(), grid.textured()};
    const NumberFormat normal = state_.SetNormalFormat();
    OpenGeometry(surface.name());
    WriteSource("positions", "XYZ", grid.vertexCount(), [&] {
        grid.WriteLandscapeVertices([&](const GridVertex& vertex) { PutVector(coord_, vertex.position); });
    });
    if (withNormals_) {
        WriteSource("normals", "XYZ", grid.cellCount(),
                    [&] { grid.WriteLandscapeFaces([&](const GridCell& cell) { PutVector(normal, cell.Normal()); }); });
    }
    if (surface.hasUvs) {
        WriteSource("uvs", "ST", grid.vertexCount(),
                    [&] { grid.WriteLandscapeVertices([&](const GridVertex& vertex) { PutUv(vertex.uv); }); });
    }
    WriteVertices();
    // The run supplies only the surface and one corner count for each cell, which a polylist has
    // to list. Its `corners` stay empty, since the polygons are put straight from the grid below.
    OpenFaces({&surface, std::vector<std::uint8_t>(grid.cellCount(), WrittenPolygon::kMaxCorners)}, true);
    grid.WriteLandscapeFaces([&](const GridCell& cell) {
        const auto corner = [&](const GridVertex& vertex) {
            // Positions and texture coordinates were both written by `WriteLandscapeVertices`, so
            // one number serves for both. Normals were written once for each cell and go by the
            // cell's number.
            return ListIndices{.vertex = vertex.number, .uv = vertex.number, .normal = cell.number};
        };
        // South-east, north-east, north-west, south-west runs counter-clockwise as seen from
        // above.
        PutPolygon(std::array{corner(cell.se), corner(cell.ne), corner(cell.nw), corner(cell.sw)}, surface.hasUvs, " ");
    });
    CloseIndices("polylist");
    CloseGeometry();
}

void DaeGeometryWriter::OpenGeometry(const std::string& name) {
    name_ = name;
    out_.OpenBlock(R"(<geometry id="{0}" name="{0}">)", name_);
    out_.OpenBlock("<mesh>");
}

void DaeGeometryWriter::CloseGeometry() {
    out_.CloseBlock("</mesh>");
    out_.CloseBlock("</geometry>");
}

void DaeGeometryWriter::WriteSources(const MeshLists& lists, const OutputLayer& layer, bool withUvs) {
    // Vertices of the meshes come first and those of the outlines after them. With 8 and 4 of them
    // the count is 12 and the outlines start at index 8, the same offset that `WriteLineLists`
    // passes on.
    WriteSource("positions", "XYZ", lists.VertexCount(layer.meshes) + lists.VertexCount(layer.outlines), [&] {
        const auto putVertex = [&](const ListedVertex& vertex) { PutVector(coord_, vertex.point); };
        lists.WriteVertexList(layer.meshes, putVertex);
        lists.WriteVertexList(layer.outlines, putVertex);
    });
    // A layer with outlines alone has no faces to refer to normals, and lines use positions only.
    if (withNormals_ && !layer.meshes.empty()) {
        WriteSource("normals", "XYZ", CountEntries(layer, &OutputRecord::normals), [&] {
            for (const OutputRecord& mesh : layer.meshes) {
                for (const Vec3f& normal : mesh.normals.entries) PutVector(coord_, ToVec3(normal));
            }
        });
    }
    if (withUvs) {
        WriteSource("uvs", "ST", CountEntries(layer, &OutputRecord::uvs), [&] {
            for (const OutputRecord& mesh : layer.meshes) {
                for (const tag_WELD_UV& entry : mesh.uvs.entries) PutUv(entry.uv);
            }
        });
    }
}

/// `params` has one letter for each number of an entry.
void DaeGeometryWriter::WriteSource(std::string_view role, std::string_view params, std::int64_t count,
                                    const std::function<void()>& writeValues) {
    out_.OpenBlock(R"(<source id="{}-{}">)", name_, role);
    // `count` is in entries, while the array counts single numbers: 8 positions with "XYZ" give an
    // array count of 24 and an accessor with count 8 and stride 3. `writeValues` must put exactly
    // `count` entries, or these numbers no longer fit the list.
    OpenList(fmt::format(R"(<float_array id="{}-{}-array" count="{}">)", name_, role, count * std::ssize(params)));
    writeValues();
    CloseList("</float_array>");
    out_.OpenBlock("<technique_common>");
    out_.OpenBlock(R"(<accessor source="#{}-{}-array" count="{}" stride="{}">)", name_, role, count, params.size());
    for (const char param : params) out_.Line(R"(<param name="{}" type="float" />)", param);
    out_.CloseBlock("</accessor>");
    out_.CloseBlock("</technique_common>");
    out_.CloseBlock("</source>");
    state_.CheckForUserAbort();
}

void DaeGeometryWriter::WriteVertices() {
    // Only the position goes in here. Normals and texture coordinates have indices of their own,
    // so they are inputs of the face lists instead.
    out_.OpenBlock(R"(<vertices id="{}-vertices">)", name_);
    out_.Line(R"(<input semantic="POSITION" source="#{}-positions"/>)", name_);
    out_.CloseBlock("</vertices>");
}

void DaeGeometryWriter::WriteFaceLists(const MeshLists& lists, const OutputLayer& layer,
                                       const SurfaceOfPart& surfaceOf) {
    // Faces are collected before any is written, because an element's kind and count stand ahead
    // of its indices. One quad anywhere in the layer makes each of its runs a polylist.
    std::vector<FaceRun> runs;
    bool hasQuads = false;
    lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        const DaeSurface* surface = &surfaceOf(face.polygon.face().part);
        // Only neighbours are joined: parts A, A, B, A give three runs, and the order of the faces
        // is kept.
        if (runs.empty() || runs.back().surface != surface) runs.push_back({surface});
        FaceRun& run = runs.back();
        run.cornerCounts.push_back(static_cast<std::uint8_t>(face.corners.size()));
        // A triangle's corners 0, 1, 2 are written as 2, 1, 0 and a quad's as 2, 1, 0, 3, which
        // goes round the other way in both cases.
        for (const int k : std::span(kWrittenCorners).first(face.corners.size()))
            run.corners.push_back(face.corners[k]);
        hasQuads = hasQuads || face.polygon.IsQuad();
    });

    for (const FaceRun& run : runs) {
        const bool withUvs = run.surface->hasUvs;
        OpenFaces(run, hasQuads);
        // The corners of a run lie end to end, and the counts cut them up again: with counts of 3
        // and 4, the first polygon takes entries 0 to 2 and the second 3 to 6.
        std::span<const ListIndices> rest = run.corners;
        for (const std::size_t count : run.cornerCounts) {
            // Corners of several numbers get a wider gap, so that each one can be told apart in
            // the text.
            PutPolygon(rest.first(count), withUvs, withUvs || withNormals_ ? "  " : " ");
            rest = rest.subspan(count);
        }
        CloseIndices(hasQuads ? "polylist" : "triangles");
    }
}

void DaeGeometryWriter::WriteLineLists(const MeshLists& lists, const OutputLayer& layer,
                                       const SurfaceOfPart& surfaceOf) {
    struct LineRun {
        const DaeSurface* surface;
        std::vector<std::pair<int, int>> lines = {};
    };
    std::vector<LineRun> runs;
    // Outline vertices follow those of the meshes in the positions, hence the offset.
    lists.WriteLineList(layer, lists.VertexCount(layer.meshes), [&](const ListedLine& line) {
        const DaeSurface* surface = &surfaceOf(line.edge.part);
        if (runs.empty() || runs.back().surface != surface) runs.push_back({surface});
        runs.back().lines.emplace_back(line.from, line.to);
    });
    // A line has a position index at each end and no other, which fits the single input from
    // `OpenPrimitives`.
    for (const LineRun& run : runs) {
        OpenPrimitives("lines", run.lines.size(), *run.surface);
        OpenList("<p>");
        for (const auto& [from, to] : run.lines) {
            StartItem("  ");
            out_.Put(from, ' ', to);
        }
        CloseIndices("lines");
    }
}

void DaeGeometryWriter::OpenPrimitives(std::string_view kind, std::size_t count, const DaeSurface& surface) {
    // `count` is the number of polygons or lines, not of indices. The material is a symbol, which
    // an instance of the geometry has to bind under this same spelling.
    out_.OpenBlock(R"(<{} count="{}" material="Material_{}">)", kind, count, surface.name());
    out_.Line(R"(<input offset="0" semantic="VERTEX" source="#{}-vertices"/>)", name_);
}

void DaeGeometryWriter::OpenFaces(const FaceRun& run, bool asPolylist) {
    OpenPrimitives(asPolylist ? "polylist" : "triangles", run.cornerCounts.size(), *run.surface);
    if (withNormals_) out_.Line(R"(<input offset="1" semantic="NORMAL" source="#{}-normals"/>)", name_);
    if (run.surface->hasUvs) {
        // The offsets have to match the order in `PutPolygon`. With normals, "5 2 7" is vertex 5,
        // normal 2 and texture coordinate 7; without them the coordinate moves up to offset 1 and
        // the corner is "5 7".
        out_.Line(R"(<input offset="{}" semantic="TEXCOORD" source="#{}-uvs"/>)", withNormals_ ? 2 : 1, name_);
    }
    if (asPolylist) {
        OpenList("<vcount>");
        // Widened to `int`, since `std::uint8_t` is a character type and `Put` should get a
        // number.
        for (const int count : run.cornerCounts) {
            StartItem(" ");
            out_.Put(count);
        }
        CloseList("</vcount>");
    }
    // The list is left open for the caller's polygons; `CloseIndices` ends it and the element.
    OpenList("<p>");
}

void DaeGeometryWriter::CloseIndices(std::string_view kind) {
    CloseList("</p>");
    out_.CloseBlock("</{}>", kind);
}

void DaeGeometryWriter::OpenList(std::string_view tag) {
    out_.Indent(out_.level);
    out_.Put(tag);
    // There is one flag for the whole writer, so a list must be closed before the next is opened.
    listStarted_ = false;
}

void DaeGeometryWriter::StartItem(std::string_view gap) {
    if (std::exchange(listStarted_, true)) out_.Put(gap);
}

void DaeGeometryWriter::CloseList(std::string_view tag) {
    out_.Put(tag);
    out_.EndLine();
}

void DaeGeometryWriter::PutVector(const NumberFormat& number, const Vec3& v) {
    // Positions and normals both pass through here, so they are turned alike. With Y up, (1, 2, 3)
    // becomes (1, 3, -2).
    const auto [x, y, z] = ToDaeAxes(v, upAxis_);
    StartItem(" ");
    out_.Put(number(x), ' ', number(y), ' ', number(z));
}

void DaeGeometryWriter::PutUv(const Uv& uv) {
    StartItem(" ");
    out_.Put(uv_(uv.u), ' ', uv_(uv.v));
}

void DaeGeometryWriter::PutPolygon(std::span<const ListIndices> corners, bool withUvs, std::string_view cornerGap) {
    StartItem("  ");
    for (const ListIndices& corner : corners) {
        // The gap ahead of the first corner already came from `StartItem`, so it is told apart by
        // its address.
        if (&corner != corners.data()) out_.Put(cornerGap);
        out_.Put(corner.vertex);
        if (withNormals_) out_.Put(' ', corner.normal);
        if (withUvs) out_.Put(' ', corner.uv);
    }
}

}  // namespace tsrn
