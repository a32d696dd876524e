/*
 * Reads the chunks of a form into geometry records, layers and materials in one pass, then
 * finishes the model. Within an object the chunks fill the current record, and its layer comes
 * from the name or from the first surface chunk that needs one. Indices are limited by the items
 * read so far, so points have to come before edges, edges before faces, and faces before their
 * colours. After the pass the faces get their points and fronts, records with face colours are
 * split, and the layer names are made unique.
 */
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/imagine/imagine_engine.h"
#include "formats/imagine/imagine_lists.h"
#include "formats/imagine/imagine_surface.h"
#include "io/iff_chunk.h"
#include "io/mesh/face_colors.h"
#include "io/mesh/face_fronts.h"
#include "io/read_progress.h"
#include "processing/material_setters.h"

namespace tsrn::imagine {
namespace {

// The numbers are signed with 16 bits of fraction, so 0x00018000 is 1.5.
Vec3 ReadVector(ByteReader& in) {
    const auto [x, y, z] = in.Read<std::int32_t, 3>();
    return {Fixed16ToDouble(x), Fixed16ToDouble(y), Fixed16ToDouble(z)};
}

/// A list chunk whose count has been read.
class List {
public:
    // Members are set in the order of their declaration, and the count has to come last because
    // reading it needs both the data and the width. The reader then stands at the first item.
    List(IffChunk& chunk, const ListId& id)
        : data(chunk.data), wide_(chunk.id == FourCc(id.wide)), count_(ReadNumber()) {}

    int count() const { return count_; }
    std::size_t indexSize() const { return wide_ ? sizeof(std::int32_t) : sizeof(std::uint16_t); }

    /// An index that is out of range becomes the nearest of the `itemCount` that are not.
    int ReadIndex(int itemCount) { return std::max(0, std::min(ReadNumber(), itemCount - 1)); }

    // A reference, so a copy of the list reads on from the same position in the chunk.
    ByteReader& data;

private:
    // A narrow number is unsigned and reaches 65535. A wide one is signed, so an index can be
    // negative, which ReadIndex raises to 0.
    int ReadNumber() { return wide_ ? data.I32() : data.U16(); }

    bool wide_;
    int count_;
};

/// Makes a record of every object. Their nesting is not kept, so the chunks are read as one flat run.
class ObjectReader {
public:
    ObjectReader(TTsrnBase& state, const InputFile& file) : state_(state), progress_(state, file.bytes()) {}

    // The first loop passes over what stands before the first "OBJ ". The second skips just the
    // headers of "OBJ " and "DESC", so that their contents follow as chunks of the same run, and
    // takes other chunks whole. The last object may lack its "TOBJ", hence the FinishObject at the
    // end.
    void Read(ByteReader form) {
        while (!form.atEnd() && !IsNext(form, "OBJ ")) {
            if (!ReadIffChunk(form)) return;
        }
        while (!state_.Failed() && progress_.Continue(form.position())) {
            if (IsNext(form, "OBJ ") && !record_) {
                form.Skip(kIffHeaderSize);
            } else if (IsNext(form, "DESC")) {
                form.Skip(kIffHeaderSize);
                BeginObject();
            } else if (auto chunk = ReadIffChunk(form)) {
                if (record_) ReadObjectChunk(*chunk);
            } else {
                break;
            }
        }
        FinishObject();
    }

private:
    static bool IsNext(const ByteReader& in, std::string_view id) {
        return HasSignature(in.bytes(), id, in.position());
    }

    /// A child starts with the placement of its parent.
    void BeginObject() {
        // This has to be asked before FinishObject, which sets record_ to null. A record that is
        // still open means that no "TOBJ" has come since the last "DESC", so the new object is a
        // child.
        if (!record_) placement_ = {};
        FinishObject();
        record_ = &state_.AddGeometryRecord(nullptr);
    }

    // Each finished object that has a layer sets the saved axis anew, so the last one decides: an
    // object without any geometry is kept as an axis, and one with geometry clears it. The
    // writer's Parent() uses the axis only if the option set here is on too.
    void FinishObject() {
        const tag_DXF_DATA* record = std::exchange(record_, nullptr);
        if (!record || !record->layer() || state_.Failed()) return;
        const bool axisOnly = record->vertices.empty() && record->edges.empty() && record->faces.empty();
        state_.options.imagine.useSavedParentAxis = axisOnly;
        std::optional<SavedParentAxis>& saved = state_.model().savedParentAxis;
        if (!axisOnly) return saved.reset();

        const tag_MATERIAL& material = record->layer()->material;
        // The placement holds what "POSI", "SIZE" and "AXIS" stated. The name and the colours are
        // taken from the layer.
        saved = placement_;
        saved->name = record->layer()->name();
        saved->color = ToRgb8(material.diffuseColor);
        saved->reflect = ToRgb8(material.reflectColor);
        saved->filter = ToRgb8(material.transparencyColor);
    }

    void ReadObjectChunk(IffChunk& chunk) {
        const auto is = [&](const ListId& id) { return chunk.id == FourCc(id.narrow) || chunk.id == FourCc(id.wide); };
        // The record leaves record_ before it is erased, so FinishObject does not meet a pointer
        // to it. A cut chunk of colours or material is dropped and the record stays.
        if (chunk.cut()) {
            // The objects before the cut stay, and this one if its shape is whole.
            if (is(kPoints) || is(kEdges) || is(kFaces))
                state_.model().dxfDataList.Erase(*std::exchange(record_, nullptr));
            return;
        }
        if (is(kPoints)) return ReadPoints({chunk, kPoints});
        if (is(kEdges)) return ReadEdges({chunk, kEdges});
        if (is(kFaces)) return ReadFaces({chunk, kFaces});
        if (is(kFaceColors)) return ReadFaceColors({chunk, kFaceColors}, record_->faceRGB);
        if (is(kFaceReflects)) return ReadFaceColors({chunk, kFaceReflects}, record_->faceReflect);
        if (is(kFaceFilters)) return ReadFaceColors({chunk, kFaceFilters}, record_->faceFilter);
        switch (chunk.id) {
            case FourCc("TOBJ"): return FinishObject();
            case FourCc("NAME"): return Name(chunk.data.PaddedText(chunk.size));
            case FourCc("POSI"): placement_.position = ReadVector(chunk.data); return;
            case FourCc("SIZE"): placement_.size = ReadVector(chunk.data); return;
            case FourCc("AXIS"):
                for (Vec3& axis : placement_.axes) axis = ReadVector(chunk.data);
                return;
            default: return ReadSurface(chunk);
        }
    }

    void Name(std::string_view name) {
        // The origin is judged from the name as the file states it, before the default takes the
        // place of an empty one.
        const NameOrigin origin = OriginOf(name);
        if (name.empty()) name = state_.options.defaultLayerName;
        if (tag_LAYER_DATA* named = record_->layer()) {
            named->nameOrigin = origin;
            return state_.model().layers.Rename(*named, SanitizeName(name));
        }
        tag_LAYER_DATA& layer = state_.AddLayer(name, origin);
        layer.hasData = layer.output = true;
        record_->SetLayer(&layer);
    }

    void ReadSurface(IffChunk& chunk) {
        // An id without a reader is passed over, which is how unknown chunks end.
        const SurfaceReader read = FindSurfaceReader(chunk.id);
        if (!read) return;
        // A refraction alone makes no layer.
        if (record_->layer() || chunk.id != FourCc("MTTR")) read(chunk.data, GetObjectMaterial());
    }

    tag_MATERIAL& GetObjectMaterial() {
        // A surface chunk can come before "NAME" or without one. The layer then gets the default
        // name, and a later "NAME" renames it.
        if (!record_->layer()) Name({});
        return record_->layer()->material;
    }

    /// 0, as a failure, for a count that the chunk has no room for.
    int CheckedCount(const List& list, std::size_t itemSize) {
        // Asked before the record's list is resized, so that a huge count in a short chunk takes
        // no memory. 100 narrow faces, for example, need 600 bytes.
        if (list.data.Holds(list.count(), itemSize)) return list.count();
        state_.RaiseError();
        return 0;
    }

    void ReadPoints(List list) {
        record_->vertices.Resize(CheckedCount(list, 3 * sizeof(std::int32_t)));
        for (tag_FVECTOR& vertex : record_->vertices) vertex.position = ReadVector(list.data);
    }

    void ReadEdges(List list) {
        record_->edges.Resize(CheckedCount(list, 2 * list.indexSize()));
        for (tag_EDGE& edge : record_->edges) {
            edge.vertex0 = list.ReadIndex(record_->vertexCount());
            edge.vertex1 = list.ReadIndex(record_->vertexCount());
        }
    }

    void ReadFaces(List list) {
        record_->faces.Resize(CheckedCount(list, 3 * list.indexSize()));
        // Colours of an earlier face list would not fit the new one, so they go.
        record_->faceRGB = record_->faceReflect = record_->faceFilter = {};
        for (tag_CONNECT& face : record_->faces) {
            // A face names its three edges. Its points are filled in later, by ChooseFronts.
            for (int& edge : face.e) edge = list.ReadIndex(record_->edgeCount());
        }
    }

    /// A list of the wrong length leaves the faces black.
    void ReadFaceColors(List list, std::vector<Rgb8>& colors) {
        // Resized before the check, so even a list that is refused marks the record as coloured
        // for SplitColoredObjects.
        colors.resize(record_->faceCount());
        if (list.count() != record_->faceCount() || !list.data.Holds(list.count(), sizeof(Rgb8))) return;
        // Calls within braces run from left to right, so the bytes are taken as red, green, blue.
        for (Rgb8& color : colors) color = {list.data.U8(), list.data.U8(), list.data.U8()};
    }

    TTsrnBase& state_;
    ReadProgress progress_;
    tag_DXF_DATA* record_ = nullptr;  ///< Null between objects.
    SavedParentAxis placement_;
};

/// A face's colour, reflect colour and filter colour.
using FaceKey = std::array<std::array<std::uint8_t, 3>, 3>;

// SplitFaceColorLayers gets this as its way to put a key on a material. The indices are those that
// TakeFaceKeys fills.
void Dress(tag_MATERIAL& material, const FaceKey& key) {
    const auto color = [&](int list) { return ToRgb({key[list][0], key[list][1], key[list][2]}); };
    SetMaterialColor(material, color(0));
    SetMaterialReflectColor(material, color(1));
    SetMaterialTransparencyColor(material, color(2));
}

/// Takes the record's colour lists. The layer's colour stands in for a list that it lacks.
std::vector<FaceKey> TakeFaceKeys(tag_DXF_DATA& record) {
    std::vector<FaceKey> keys(record.faceCount());
    const auto take = [&](int list, std::vector<Rgb8>& source, const Rgb& layerColor) {
        std::vector<Rgb8> colors = std::exchange(source, {});
        // The resize fills only what is missing: an empty list gets the layer's colour for every
        // face, and a full one stays as it is.
        colors.resize(keys.size(), ToRgb8(layerColor));
        for (std::size_t face = 0; face < keys.size(); ++face) {
            keys[face][list] = {colors[face].r, colors[face].g, colors[face].b};
        }
    };
    const tag_MATERIAL& material = record.layer()->material;
    take(0, record.faceRGB, material.diffuseColor);
    take(1, record.faceReflect, material.reflectColor);
    take(2, record.faceFilter, material.transparencyColor);
    return keys;
}

void ChooseFronts(TTsrnBase& state) {
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        // The faces were read as edges alone, so their points are set before the fronts are
        // chosen.
        state.SetPointsInFaces(record);
        ChooseFaceFronts(record);
    }
}

void SplitColoredObjects(TTsrnBase& state) {
    // The records that a split adds go to the front, so the loop does not meet them.
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        const bool plain = record.faceRGB.empty() && record.faceReflect.empty() && record.faceFilter.empty();
        if (state.Failed()) return;
        if (record.layer() && !plain) SplitFaceColorLayers(state, record, TakeFaceKeys(record), Dress);
    }
}

}  // namespace
}  // namespace tsrn::imagine

namespace tsrn {

bool TRwtddd::Identify(const InputFile& file) const {
    return OpenIffForm(file.bytes(), imagine::kFormType).has_value();
}

void TRwtddd::Read(const InputFile& file) {
    const std::optional<ByteReader> form = OpenIffForm(file.bytes(), imagine::kFormType);
    if (!form) return;
    state().ShowStatusText("Reading Imagine File");
    imagine::ObjectReader(state(), file).Read(*form);
    imagine::ChooseFronts(state());
    imagine::SplitColoredObjects(state());
    if (state().Failed()) return;
    // Every object made a layer of its own, so names can repeat. This comes after the split, so
    // that layers made there are covered too.
    MakeLayerNamesUnique(state().model().layers);
    state().AssignLayerDxfPens();
}

}  // namespace tsrn
