/*
 * Turns the chunk tree of a binary file into meshes, materials and keyframer nodes in the Scene.
 * ReadBinary unwraps the root chunk, and BinaryReader descends from there through editor, object
 * and mesh chunks, skipping ids it does not handle. Its main loops fetch chunks through NextChunk,
 * which returns nothing once the state has failed or progress says to stop, so all levels unwind
 * together.
 */
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/3ds/3ds_chunks.h"
#include "formats/3ds/3ds_reader.h"
#include "io/read_progress.h"
#include "io/textures/tex_coords.h"

namespace tsrn::studio3d {
namespace {

constexpr std::size_t kVectorSize = 3 * sizeof(float);

/// A list's stated count, or as many items as a cut file still holds.
int ReadCount(ByteReader& in, std::size_t itemSize) {
    // The count is read first, so remaining() no longer includes it: 100 stated vertices with 50
    // bytes left give 50 / 12 = 4.
    const std::size_t stated = in.U16();
    return static_cast<int>(std::min(stated, in.remaining() / itemSize));
}

void ReadVertices(ByteReader in, Geometry& mesh) {
    mesh.vertices.Resize(ReadCount(in, kVectorSize));
    for (tag_FVECTOR& vertex : mesh.vertices) vertex.position = ReadVector(in);
}

/// The whole number of tiles that brings a negative coordinate up to about 0.
float TilesBelowZero(float lowest) {
    // A lowest value of -0.25 gives floor(1.2499) = 1 and moves to 0.75; -1 also gives 1 and moves
    // to 0. A tiny -0.00005 gives 0 and stays, rather than jumping a whole tile.
    constexpr double kAlmostOne = 0.9999;
    return lowest < 0 ? static_cast<float>(std::floor(kAlmostOne - lowest)) : 0;
}

std::vector<Uv> ReadTexCoords(ByteReader in) {
    std::vector<Uv> uvs(ReadCount(in, 2 * sizeof(float)));
    Uv lowest;
    for (Uv& uv : uvs) {
        // The braces guarantee that u is read before v.
        uv = CleanTexCoord({in.F32(), in.F32()});
        lowest = {std::min(lowest.u, uv.u), std::min(lowest.v, uv.v)};
    }
    // One shift serves the whole mesh, so the coordinates keep their distances from one another
    // and the texture is not distorted.
    const Uv shift{TilesBelowZero(lowest.u), TilesBelowZero(lowest.v)};
    for (Uv& uv : uvs) uv = CleanTexCoord({uv.u + shift.u, uv.v + shift.v});
    return uvs;
}

/// The chunk holds the three axes and the origin.
std::optional<Matrix4> ReadMeshMatrix(ByteReader in) {
    // A chunk of any size but 48 bytes is ignored, and the object then has no local matrix.
    if (in.size() != 4 * kVectorSize) return std::nullopt;
    Matrix4 matrix;
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 3; ++row) matrix[row][column] = in.F32();
    }
    return matrix;
}

class BinaryReader {
public:
    BinaryReader(TTsrnBase& state, const InputFile& file, Scene& scene)
        : state_(state), scene_(scene), progress_(state, file.bytes()) {}

    void ReadRoot(ByteReader in) {
        while (const auto chunk = NextChunk(in)) {
            if (chunk->id == Chunk::Editor) ReadEditor(chunk->data);
            // Objects may also lie directly under the root, as they do when the root itself is an
            // Editor chunk.
            if (chunk->id == Chunk::NamedObject) ReadObjectChunk(chunk->data);
            if (chunk->id == Chunk::Keyframer) scene_.nodes = ReadKeyframer(chunk->data);
        }
    }

private:
    std::optional<InputChunk> NextChunk(ByteReader& in) {
        if (state_.Failed() || !progress_.Continue(in.bytes().subspan(in.position()))) return std::nullopt;
        return ReadChunk(in);
    }

    /// Materials may come after the meshes that name them.
    void ReadEditor(ByteReader in) {
        // The copy leaves `in` at the start for the second loop. Using ReadChunk here instead of
        // NextChunk keeps this first pass out of the progress.
        for (ByteReader ahead = in; const auto chunk = ReadChunk(ahead);) {
            if (chunk->id == Chunk::OldMeshVersion) scene_.countsFromMiddles = true;
            if (chunk->id != Chunk::Material) continue;
            scene_.hasMaterialChunks = true;
            scene_.materials.ReadMaterialChunk(chunk->data);
        }
        while (const auto chunk = NextChunk(in)) {
            if (chunk->id == Chunk::NamedObject) ReadObjectChunk(chunk->data);
        }
    }

    void ReadObjectChunk(ByteReader in) {
        const std::string_view name = in.TerminatedText().substr(0, kMaxComparedNameLength);
        while (const auto chunk = NextChunk(in)) {
            // The object is added on meeting a mesh, so a named chunk that holds none adds nothing
            // to the scene.
            if (chunk->id == Chunk::TriangleMesh) ReadMeshChunk(chunk->data, AddObject(state_, scene_, name));
        }
    }

    void ReadMeshChunk(ByteReader in, tag_DXF_DATA& mesh) {
        std::vector<Uv> uvs;
        while (const auto chunk = NextChunk(in)) {
            switch (chunk->id) {
                case Chunk::Vertices: ReadVertices(chunk->data, mesh); break;
                case Chunk::TexCoords: uvs = ReadTexCoords(chunk->data); break;
                case Chunk::MeshMatrix:
                    if (const auto matrix = ReadMeshMatrix(chunk->data)) scene_.localMatrix[mesh.layer()] = *matrix;
                    break;
                case Chunk::Faces: ReadFaces(chunk->data, mesh); break;
                default: break;
            }
        }
        // Texture coordinates may come before the faces, so they are held back until all chunks of
        // the mesh have been read.
        if (!uvs.empty() && !mesh.faces.empty()) SetFaceUvs(mesh, uvs);
        if (!state_.Failed()) scene_.materials.SplitByMaterial(state_, mesh);
    }

    void ReadFaces(ByteReader in, Geometry& mesh) {
        const int count = in.U16();
        // Unlike the other lists, a cut face list is an error and is not shortened. A face takes 8
        // bytes: three corners and the edge flags.
        if (!in.Holds(count, 4 * sizeof(std::uint16_t))) return state_.RaiseError();
        // A later face list in the same mesh replaces the earlier one.
        mesh.edges.Clear();
        mesh.faces.Clear();
        for (int i = 0; i < count; ++i) {
            const auto [a, b, c, edgeVisibility] = in.Read<std::uint16_t, 4>();
            AddFace(mesh, a, b, c);
        }
        if (count == 0) return;
        // Nested chunks follow directly after the last face, where `in` now stands.
        while (const auto chunk = NextChunk(in)) {
            if (chunk->id == Chunk::MaterialGroup) ReadMaterialGroup(chunk->data, mesh);
        }
    }

    void ReadMaterialGroup(ByteReader in, Geometry& mesh) {
        const int material = scene_.materials.FindOrAddMaterial(in.TerminatedText());
        for (int left = ReadCount(in, sizeof(std::uint16_t)); left > 0; --left) {
            // Indices for which the mesh has no face are skipped.
            if (tag_CONNECT* face = mesh.faces.Get(in.U16())) face->part = material;
        }
    }

    TTsrnBase& state_;
    Scene& scene_;
    ReadProgress progress_;
};

}  // namespace

void ReadBinary(TTsrnBase& state, const InputFile& file, Scene& scene) {
    ByteReader in(file.bytes(), ByteOrder::little);
    // A file too short for a chunk header leaves the scene empty without raising an error here.
    if (const auto root = ReadChunk(in)) BinaryReader(state, file, scene).ReadRoot(root->data);
}

}  // namespace tsrn::studio3d
