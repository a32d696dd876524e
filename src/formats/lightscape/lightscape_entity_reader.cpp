/*
 * Reads one entity at a time from the shared line cursor. ReadEntity settles the layer from the
 * "Layer:" and "Attr:" lines, then hands over to ReadPolygon, which adds faces to the one mesh
 * kept for that block and layer, or to ReadInstance, which only notes the insert. InsertBlocks
 * places the model's inserts afterwards. Each reader leaves the cursor on the first line it did
 * not use, and the next step goes on from there.
 */
#include "formats/lightscape/lightscape_entity_reader.h"

#include <algorithm>
#include <span>

#include "core/state.h"
#include "formats/lightscape/lightscape_entity.h"
#include "processing/quad_counts.h"

namespace tsrn {
namespace {

constexpr std::size_t kMaxPoints = 4;

/// Hexadecimal flags count only where there are three digits. Letters stand for no flag.
unsigned ParseFlags(std::string_view flags) {
    constexpr std::size_t kFewestDigits = 3;
    constexpr unsigned kRadix = 16;
    if (!flags.starts_with("0x") || flags.substr(2).size() < kFewestDigits) return 0;
    unsigned value = 0;
    // "0x1816" is read in full, "0x81a" as 0x810, and "0x12" is too short and was turned away
    // above.
    for (const char c : flags.substr(2)) value = value * kRadix + (IsDigit(c) ? c - '0' : 0);
    return value;
}

/// The place, from 0, that a line "Pnt1:" to "Pnt4:" fills.
std::optional<std::size_t> PointSlot(std::string_view line) {
    constexpr std::string_view kPoint = "Pnt";
    if (!StartsWithNoCase(line, kPoint) || line.find(':') != kPoint.size() + 1) return std::nullopt;
    // '0' wraps round to a huge number, so the one comparison below rejects it as well as '5'.
    const auto slot = static_cast<std::size_t>(line[kPoint.size()] - '1');
    return slot < kMaxPoints ? std::optional(slot) : std::nullopt;
}

/// A collapsed polygon that shared its corners would be taken for a line.
bool HasDistinctPoints(std::span<const EntityCorner> corners) {
    return std::ranges::all_of(corners, [&](const EntityCorner& corner) {
        return std::ranges::count(corners, corner.point, &EntityCorner::point) == 1;
    });
}

/// The corners run clockwise. With a table of `positions` they share the vertices that the mesh has there.
void AddEntityPolygon(Geometry& mesh, PositionTable* positions, std::span<const EntityCorner> corners, bool textured) {
    const int firstFace = mesh.faceCount();
    std::array<int, kMaxPoints> vertices{};
    for (std::size_t k = 0; k < corners.size(); ++k) {
        // The table gives back the index of a vertex already filed there, or files the point under
        // the next free index. Only that next index means that the vertex has still to be added.
        vertices[k] = positions ? positions->FindOrFile(corners[k].point, mesh.vertexCount()) : mesh.vertexCount();
        if (vertices[k] == mesh.vertexCount()) mesh.AddVertex(corners[k].point);
    }
    if (corners.size() == kMaxPoints) {
        AddQuad(mesh, vertices[0], vertices[1], vertices[2], vertices[3]);
        ++mesh.quadCount;
    } else {
        mesh.AddTriangle(vertices[0], vertices[1], vertices[2]).quadHead = QuadHead::First;
        ++mesh.triangleCount;
    }
    for (int index = firstFace; textured && index < mesh.faceCount(); ++index) {
        tag_CONNECT& face = mesh.faces[index];
        face.hasUV = true;
        // Looked up by vertex index, not by order, so it holds however the quad was split into
        // faces.
        for (int k = 0; k < 3; ++k) face.uv[k] = corners[std::ranges::find(vertices, face.c[k]) - vertices.begin()].uv;
    }
}

}  // namespace

// Expects the cursor on the "Entity:" title, which it skips. An attribute counts only after a
// layer, and an unknown one leaves the layer as it is.
void LightscapeEntityReader::ReadEntity(tag_DXF_BLOCK* block) {
    tag_LAYER_DATA* layer = nullptr;
    lines_.NextLine();
    while (!lines_.atEnd()) {
        if (lines_.Begins("Instance:")) {
            ReadInstance(block, layer);
            // ReadInstance has already moved on, and another NextLine would lose a line.
            continue;
        }
        if (lines_.Begins("Layer:")) {
            if (!lines_.Name().empty()) layer = &layers_.EntityLayer(lines_.Name());
        } else if (lines_.Begins("Attr:")) {
            const std::optional<int> attribute = layers_.FindAttribute(lines_.Name());
            if (attribute && layer) layer = &layers_.WithAttribute(*layer, *attribute);
        } else if (lines_.Begins("Polygon:")) {
            return ReadPolygon(block, layer);
        } else if (!lines_.Begins("Flags:")) {
            return;
        }
        lines_.NextLine();
    }
}

void LightscapeEntityReader::InsertBlocks() {
    // The blocks must be built before the model's inserts can draw on them.
    blocks_.BuildBlocks();
    RecordStore store(state_.model().dxfDataList, RecordStore::Order::NewestFirst);
    for (const BlockInsert& insert : modelInserts_) blocks_.InsertBlock(insert, store);
    store.MergeDxfMeshes();
}

/// The group holds the block's name, the four rows of the matrix, and two lines that are not used and may be missing.
void LightscapeEntityReader::ReadInstance(tag_DXF_BLOCK* block, tag_LAYER_DATA* layer) {
    constexpr int kUnusedLines = 2;
    int linesLeft = 7;
    BlockInsert insert{.blockName = {}, .layer = layer};
    lines_.NextLine();
    while (linesLeft-- > 0 && !lines_.Is(lines_.kEntity) && !lines_.Is(lines_.kTableEnd)) {
        if (lines_.Begins("Matrix:")) {
            insert.placement = ReadMatrix();
            // ReadMatrix took its four lines itself, so the count starts again with what may
            // follow them.
            linesLeft = kUnusedLines;
            continue;
        }
        if (lines_.Begins("Block:")) {
            // A second name belongs to something else and stays the current line.
            if (!insert.blockName.empty()) break;
            insert.blockName = lines_.Name();
        }
        lines_.NextLine();
    }
    block ? blocks_.SaveInsert(*block, std::move(insert)) : modelInserts_.push_back(std::move(insert));
}

/// The file's matrix acts on row vectors, so each of its lines is one of our columns.
Matrix4 LightscapeEntityReader::ReadMatrix() {
    Matrix4 matrix;
    for (int column = 0; column < std::ssize(matrix.rows); ++column, lines_.NextLine()) {
        // The first line of numbers shares its line with the keyword "Matrix:". The fourth, such
        // as "10 20 30 1", fills the last column, the translation.
        WordScanner words(column == 0 ? lines_.Value() : lines_.line());
        for (Matrix4::Row& row : matrix.rows) row[column] = words.Double();
    }
    return matrix;
}

void LightscapeEntityReader::ReadPolygon(tag_DXF_BLOCK* block, tag_LAYER_DATA* layer) {
    std::array<EntityCorner, kMaxPoints> points;
    std::size_t count = 0;
    unsigned flags = 0;
    bool inOrientation = false;
    for (lines_.NextLine(); !lines_.atEnd(); lines_.NextLine()) {
        if (const std::optional<std::size_t> slot = PointSlot(lines_.line())) {
            auto& [point, uv] = points[*slot];
            lines_.ReadNumbers(point.x, point.y, point.z, uv.u, uv.v);
            // Capped, so that repeated points cannot carry the count past the array.
            count = std::min(count + 1, kMaxPoints);
        } else if (lines_.Begins("Flags:")) {
            // The texture orientation has a "Flags:" line of its own, which must not be mixed into
            // the polygon's.
            if (!inOrientation) flags |= ParseFlags(WordScanner(lines_.Value()).Word());
        } else if (lines_.Begins("Texture Orientation:")) {
            inOrientation = true;
        } else if (lines_.Is(lines_.kEntity) || lines_.Is(lines_.kTableEnd) || lines_.Begins("Block:")) {
            break;
        }
    }
    // The record's lines are used up even when nothing comes of it.
    if (count < 3 || !layer) return;
    // Holds for the whole layer: one double-sided polygon is enough, and no later one takes it
    // back.
    if (flags & kLightscapeDoubleSided) layer->material.doubleSided = true;
    const std::span corners = std::span(points).first(count);
    // The file has the points anticlockwise, while AddEntityPolygon wants them clockwise. Each
    // point keeps its texture coordinates.
    std::ranges::reverse(corners);
    LayerMesh& mesh = FindLayerRecord(block, *layer);
    const CleanupOptions& cleanup = state_.options.cleanup;
    const bool share = cleanup.mergeVertices && !cleanup.skip && HasDistinctPoints(corners);
    AddEntityPolygon(mesh.record, share ? &mesh.positions : nullptr, corners, flags & kLightscapeTextured);
}

// A null block stands for the model. The entry refers to its record and the map hands out
// references to its entries, so neither may move while entities are being read; map entries stay
// put as others are added.
auto LightscapeEntityReader::FindLayerRecord(tag_DXF_BLOCK* block, tag_LAYER_DATA& layer) -> LayerMesh& {
    if (const auto known = meshes_.find({block, &layer}); known != meshes_.end()) return known->second;
    tag_DXF_DATA& record = block ? block->records.PushBack() : state_.model().dxfDataList.PushFront();
    record.SetLayer(&layer);
    record.kind = RecordKind::Mesh;
    layer.hasData = layer.output = true;
    return meshes_.emplace(std::pair(block, &layer), LayerMesh{record, {record.vertices, 0}}).first->second;
}

}  // namespace tsrn
