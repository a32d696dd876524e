/*
 * Recognises an IFF form of the Sculpt type and turns its chunks into one geometry record on a new
 * layer. Chunks are taken in file order: vertices have to come first because each edge is checked
 * against them, and the edges then give the face sides their numbers. Face colours are gathered
 * beside the faces and become materials only after the last chunk. An error ends the walk before
 * those closing steps.
 */
#include <map>

#include "core/state.h"
#include "formats/sculpt/sculpt_engine.h"
#include "formats/sculpt/sculpt_layout.h"
#include "io/iff_chunk.h"
#include "io/mesh/face_colors.h"
#include "io/mesh/face_fronts.h"
#include "io/read_progress.h"
#include "processing/material_setters.h"

namespace tsrn::sculpt {
namespace {

constexpr std::size_t kVertexSize = 12;
constexpr std::size_t kEdgeSize = 8;
// Three 4-byte corner numbers and the four bytes of a FaceKey: 3 * 4 + 4 = 16.
constexpr std::size_t kFaceSize = 16;

/// Red, green, blue, and the byte of flag and code.
using FaceKey = std::array<std::uint8_t, 4>;

void Dress(tag_MATERIAL& material, const FaceKey& key) {
    const auto [r, g, b, surface] = key;
    SetMaterialColor(material, ToRgb({r, g, b}));
    // The top bit is the switch and the other seven are the code, so 0x85 gives a set switch and
    // code 5.
    material.imagine.tdddSwitch6 = (surface & kFaceFlag) != 0;
    material.imagine.faceCode = surface & kFaceCodeMask;
}

/// Reads all chunks into one record. A further chunk of a kind adds to the list of the first.
class SceneReader {
public:
    SceneReader(TTsrnBase& state, const InputFile& file, tag_DXF_DATA& record)
        : state_(state), progress_(state, file.bytes()), record_(record) {}

    void Read(ByteReader form) {
        while (auto chunk = ReadIffChunk(form)) {
            switch (chunk->id) {
                case FourCc("VERT"): ReadItems(*chunk, kVertexSize, &SceneReader::ReadVertex); break;
                case FourCc("EDGE"): ReadItems(*chunk, kEdgeSize, &SceneReader::ReadEdge); break;
                case FourCc("FACE"): ReadItems(*chunk, kFaceSize, &SceneReader::ReadFace); break;
                default: break;
            }
            // A refused face is already in the record at this point, so the steps after the loop
            // must not run on it.
            if (state_.Failed()) return;
        }
        ChooseFaceFronts(record_);
        // Runs once for the whole record because a file may hold several FACE chunks. faceKeys_
        // has one key for each face read, in the order of the faces.
        SplitFaceColorLayers(state_, record_, faceKeys_, Dress);
    }

private:
    void ReadItems(IffChunk& chunk, std::size_t itemSize, bool (SceneReader::*readItem)(ByteReader&)) {
        if (chunk.cut()) return state_.RaiseError();
        ByteReader& in = chunk.data;
        // Stops when less than a whole item is left, so a short tail is ignored: 30 bytes of
        // vertices give two vertices.
        while (in.Holds(1, itemSize) && progress_.Continue(in.bytes().subspan(in.position()))) {
            if (!(this->*readItem)(in)) return state_.RaiseError();
        }
    }

    bool ReadVertex(ByteReader& in) {
        Vec3 position;
        for (int axis = 0; axis < 3; ++axis) position[axis] = in.I32();
        record_.AddVertex(position);
        return true;
    }

    bool ReadEdge(ByteReader& in) {
        const auto [from, to] = in.Read<std::int32_t, 2>();
        if (!record_.vertices.Contains(from) || !record_.vertices.Contains(to)) return false;
        // AddEdge is called even for a pair that is already in the map, but the map keeps the
        // first number, and faces name that one.
        edges_.try_emplace(EdgeKey(from, to), record_.AddEdge(from, to));
        return true;
    }

    /// A side that is not among the edges names edge 0.
    bool ReadFace(ByteReader& in) {
        tag_CONNECT& face = record_.faces.Append({.c = in.Read<std::int32_t, 3>()});
        faceKeys_.push_back(in.Read<std::uint8_t, 4>());
        for (int side = 0; side < 3; ++side) {
            // The sides run 0-1, 1-2 and 2-0. Only edges read so far can be found, so EDGE has to
            // precede FACE in the file.
            const auto edge = edges_.find(EdgeKey(face.c[side], face.c[(side + 1) % 3]));
            if (edge != edges_.end()) face.e[side] = edge->second;
        }
        return record_.HasCorners(face);
    }

    using VertexPair = std::pair<int, int>;
    // Orders the pair so that 7-3 and 3-7 share one key. minmax returns references to the
    // parameters, and the return type copies them in time.
    static VertexPair EdgeKey(int a, int b) { return std::minmax(a, b); }

    TTsrnBase& state_;
    ReadProgress progress_;
    tag_DXF_DATA& record_;
    std::map<VertexPair, int> edges_;
    std::vector<FaceKey> faceKeys_;
};

}  // namespace
}  // namespace tsrn::sculpt

namespace tsrn {

bool TRwsc::Identify(const InputFile& file) const {
    return OpenIffForm(file.bytes(), sculpt::kFormType).has_value();
}

void TRwsc::Read(const InputFile& file) {
    const std::optional<ByteReader> form = OpenIffForm(file.bytes(), sculpt::kFormType);
    if (!form) return;
    state().ShowStatusText("Reading Sculpt File");

    tag_LAYER_DATA& layer = state().AddLayer(state().options.defaultLayerName, LayerReuse::AlwaysNew);
    layer.hasData = layer.output = true;
    sculpt::SceneReader(state(), file, state().AddGeometryRecord(&layer)).Read(*form);
    state().AssignLayerDxfPens();
}

}  // namespace tsrn
