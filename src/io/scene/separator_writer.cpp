/*
 * Spells nodes in the brace syntax that Open Inventor and VRML 1.0 share. OpenNode leaves a
 * separator open and CloseNode ends it, so that the walk in SceneWriter can put shapes and child
 * nodes between them. The remaining shape methods write complete nodes, which a subclass calls in
 * its format's order, with coordinates, normals and texture ahead of the set that uses them.
 */
#include "io/scene/separator_writer.h"

#include "core/layer_names.h"
#include "io/escape.h"
#include "io/scene/brace_syntax.h"

namespace tsrn::scene {
namespace {

/// In these formats a backslash means something only before a quote, so those of a path stay single.
std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    // The opening quote is already in the string, so the search for the last other character stops
    // there at the latest.
    const auto doubleLastBackslashes = [&] { quoted += quoted.substr(quoted.find_last_not_of('\\') + 1); };
    for (const char c : OnOneLine(text)) {
        // In a\"b the backslash is doubled before the quote gets its own, which gives a\\\"b.
        if (c == '"') {
            doubleLastBackslashes();
            quoted += '\\';
        }
        quoted += c;
    }
    // The closing quote follows, so a path that ends in a backslash, such as C:\tex\, needs its
    // last one doubled too.
    doubleLastBackslashes();
    return quoted + '"';
}

}  // namespace

void SeparatorWriter::WriteSignature(std::string_view signature, int headerMask) {
    out_.PutLine(signature);
    out_.EndLine();
    if (!WritesInfo(headerMask)) return;
    WriteNode(out_, "Info", [&] { out_.Line("string {}", Quoted("File produced by " + options_.producedBy)); });
}

// Closes one block, which WriteHead must have left open.
void SeparatorWriter::WriteTail() {
    out_.CloseBlock("}}");
}

void SeparatorWriter::OpenNode(const SceneNode& node) {
    if (!node.layer) return out_.OpenBlock("Separator {{");
    // The prefix J_ keeps the node's name apart from that of the shape inside it.
    out_.OpenBlock("DEF J_{} Separator {{", SanitizeName(node.layer->name()));
    WriteNode(out_, "Translation", [&] { out_.Line("translation {}", PointText(node.translation)); });
}

void SeparatorWriter::CloseNode() {
    out_.CloseBlock("}}");
}

void SeparatorWriter::WriteTexture(std::string_view path) {
    WriteNode(out_, "Texture2", [&] { out_.Line("filename {}", Quoted(path)); });
    WriteNode(out_, "Texture2Transform", [&] {
        for (const char* field : {"translation 0 0", "rotation 0", "scaleFactor 1 1", "center 0 0"})
            out_.PutLine(field);
    });
}

void SeparatorWriter::WriteCoordinatesAndNormals(const FaceShape& shape) {
    WriteListNode(out_, "Coordinate3", "point", [&] { lists().WritePoints(shape); });
    if (!shape.hasNormals) return;
    WriteListNode(out_, "Normal", "vector", [&] { lists().WriteNormals(shape); });
    // This binding makes the normals go by normalIndex, which WriteFaceSet writes under the same
    // condition.
    WriteNode(out_, "NormalBinding", [&] { out_.Line("value PER_VERTEX_INDEXED"); });
}

void SeparatorWriter::WriteFaceSet(const FaceShape& shape) {
    WriteNode(out_, "IndexedFaceSet", [&] {
        WriteList(out_, "coordIndex", [&] { lists().WriteFaces(shape); });
        if (shape.hasNormals) WriteList(out_, "normalIndex", [&] { lists().WriteNormalIndices(shape); });
        if (shape.hasUvs) WriteList(out_, "textureCoordIndex", [&] { lists().WriteUvIndices(shape); });
    });
}

void SeparatorWriter::WriteCoordinates(std::span<const OutputRecord> records) {
    WriteNode(out_, "Coordinate3", [&] {
        out_.Line("point [");
        lists().WritePoints(records);
        out_.Line("]");
    });
}

void SeparatorWriter::WriteLineSet(const OutputLayer& layer) {
    WriteListNode(out_, "IndexedLineSet", "coordIndex", [&] { lists().WriteEdges(layer); });
}

void SeparatorWriter::WritePointSet() {
    WriteNode(out_, "PointSet", [&] {
        // A count of -1 takes all points from the start index on, so the coordinates must come
        // first and need no counting.
        out_.Line("startIndex 0");
        out_.Line("numPoints -1");
    });
}

}  // namespace tsrn::scene
