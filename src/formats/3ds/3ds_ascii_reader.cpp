// The ASCII export lists each object as
//
//     Named object: "Box"
//     Tri-mesh, Vertices: 8     Faces: 12
//     Vertex list:
//     Vertex 0:  X: 0.0 Y: 0.0 Z: 0.0 U: 0.0 V: 0.0
//     Face list:
//     Face 0:  A: 0 B: 1 C: 2 AB:1 BC:1 CA:1
//     Material:"RED"
//
// with page headings, lights and cameras in between.
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/3ds/3ds_reader.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "io/word_scanner.h"

namespace tsrn::studio3d {
namespace {

// With the colon among the separators, both "X: 0.0" and "AB:1" split into a label and a number.
constexpr CharSet kFieldSeparators(" \t:");

// An absent mark gives an empty view, so calls can be chained without a check in between.
std::string_view After(std::string_view line, char mark) {
    const std::size_t place = line.find(mark);
    return place == line.npos ? std::string_view() : line.substr(place + 1);
}

// Without a closing quote the name runs to the end of the line; without an opening one it is
// empty.
std::string_view QuotedName(std::string_view line) {
    const std::string_view rest = After(line, '"');
    return rest.substr(0, rest.find('"'));
}

/// Gathers the lines of one named object. The stated counts only limit the lists: nothing is allocated on their word.
class AsciiMesh {
public:
    AsciiMesh(tag_DXF_DATA& mesh, MaterialList& materials) : mesh_(mesh), materials_(materials) {}

    // Nothing resets inFaceList_, so once the face list has begun, lines go to ReadAsciiFaces
    // until ReadAscii makes a new AsciiMesh for the next object.
    void ReadLine(std::string_view line) { inFaceList_ ? ReadAsciiFaces(line) : ReadAsciiMesh(line); }

    // Call this after the object's last line. Texture coordinates are gathered per vertex, but the
    // faces that take them come later in the file.
    void Finish(TTsrnBase& state) {
        if (!uvs_.empty()) SetFaceUvs(mesh_, uvs_);
        materials_.SplitByMaterial(state, mesh_);
    }

private:
    void ReadAsciiMesh(std::string_view line) {
        // This test must precede the one for "Vertex", which would also match the list's heading.
        if (StartsWithPhrase(line, "Vertex list:")) {
            inVertexList_ = true;
        } else if (StartsWithNoCase(line, "Vertex")) {
            ReadVertex(line);
        } else if (StartsWithPhrase(line, "Face list:")) {
            inFaceList_ = true;
        } else if (StartsWithNoCase(line, "Tri-mesh")) {
            ReadCounts(line);
        }
    }

    void ReadAsciiFaces(std::string_view line) {
        if (StartsWithNoCase(line, "Face")) ReadFace(line);
        if (StartsWithNoCase(line, "Material:")) ReadMaterial(line);
    }

    // In "Tri-mesh, Vertices: 8     Faces: 12" the text after the first colon starts with 8, and
    // the text after the next colon with 12.
    void ReadCounts(std::string_view line) {
        if (!FindPhrase(line, "Vertices:")) return;
        const std::string_view counts = After(line, ':');
        verticesLeft_ = TextToInt(counts);
        facesLeft_ = TextToInt(After(counts, ':'));
    }

    void ReadVertex(std::string_view line) {
        // Lines beyond the stated count are dropped. Without a Tri-mesh line the count stays 0 and
        // no vertex is read.
        if (verticesLeft_ <= 0) return;
        --verticesLeft_;
        if (!inVertexList_) return;

        constexpr std::string_view kLabels[] = {"X", "Y", "Z", "U", "V"};
        constexpr std::size_t kPositionFields = 3;
        // Labels must come in the order of kLabels; the first that differs ends the loop and the
        // remaining values stay 0. A line with X, Y and Z alone leaves found at 3.
        std::array<double, std::size(kLabels)> values{};
        std::size_t found = 0;
        WordScanner words(After(line, ':'), kFieldSeparators);
        while (found < values.size() && EqualsNoCase(words.Word(), kLabels[found])) values[found++] = words.Double();

        const auto [x, y, z, u, v] = values;
        mesh_.AddVertex({x, y, z});
        // Growing the list to the vertex count keeps it indexed like the vertices, even if earlier
        // lines had no U or V.
        if (found > kPositionFields) {
            uvs_.resize(mesh_.vertexCount());
            uvs_.back() = {DoubleToFloat(u), DoubleToFloat(v)};
        }
    }

    void ReadFace(std::string_view line) {
        if (facesLeft_ <= 0) return;
        --facesLeft_;
        // From "A: 0 B: 1 C: 2 AB:1" the loop skips three labels and takes 0, 1 and 2. The edge
        // flags that follow are not read.
        WordScanner words(After(line, ':'), kFieldSeparators);
        for (int& corner : corners_) {
            words.Word();
            words.Fill(corner);
        }
        AddFace(mesh_, corners_[0], corners_[1], corners_[2]);
    }

    void ReadMaterial(std::string_view line) {
        const std::string_view name = QuotedName(line);
        if (name.empty()) return;
        // A material line follows the face it belongs to, hence the last face added.
        const int material = materials_.FindOrAddMaterial(name);
        if (!mesh_.faces.empty()) mesh_.faces.back().part = material;
    }

    // The record must stay in place until Finish has run.
    tag_DXF_DATA& mesh_;
    MaterialList& materials_;
    int verticesLeft_ = 0;
    int facesLeft_ = 0;
    bool inVertexList_ = false;
    bool inFaceList_ = false;
    std::vector<Uv> uvs_;
    std::array<int, 3> corners_{};  ///< A corner that a line leaves out is that of the line before.
};

}  // namespace

void ReadAscii(TTsrnBase& state, const InputFile& file, Scene& scene) {
    LineReader lines(file.text(), state);
    std::optional<AsciiMesh> mesh;
    std::string_view name;
    while (const auto line = lines.ReadFilledLine()) {
        if (StartsWithPhrase(*line, "Named object:")) {
            if (mesh) mesh->Finish(state);
            // A heading without a name reuses the name of the object before it.
            if (const std::string_view quoted = QuotedName(*line); !quoted.empty()) name = quoted;
            mesh.emplace(AddObject(state, scene, name.substr(0, kMaxComparedNameLength)), scene.materials);
        } else if (mesh) {
            mesh->ReadLine(*line);
        }
    }
    if (mesh && !state.Failed()) mesh->Finish(state);
}

}  // namespace tsrn::studio3d
