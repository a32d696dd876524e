// Layers, and the list that owns them.
#pragma once

#include <tsl/robin_map.h>

#include <algorithm>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/box.h"
#include "core/chain.h"
#include "core/large_vector.h"
#include "core/material.h"
#include "core/pooled.h"
#include "core/vector.h"
#include "core/weak_layer.h"

namespace tsrn {

class LayerTreeNode;
class tag_DXF_DATA;
struct tag_BEVEL_SET;
struct tag_DXF_LTYPE;
struct tag_TEXTURE_DATA;
struct IndexedArrays;

inline constexpr std::size_t kMaxLayerNameLength = 79;

/// Where a layer's name comes from. Of layers that a read leaves with one name, the one that is listed first here
/// keeps it.
enum class NameOrigin : std::int8_t {
    Given,    ///< The file spells it so.
    Cleaned,  ///< It is what a layer can keep of the file's name.
    MadeUp,
};

/// How much geometry a layer, or a whole model, held when it was last counted.
struct GeometryCounts {
    int meshVertices = 0;
    int lineVertices = 0;
    int cloudPoints = 0;
    int meshEdges = 0;
    int lineEdges = 0;
    int faces = 0;
    int triangles = 0;
    int quads = 0;
};

/// Where a layer's texture lies on its faces.
struct UvTransform {
    Uv center;
    float rotation = 0;
    Uv scale{1, 1};
    Uv translation;
};

/// The numbers are those of the UV settings file.
enum class UvKind : std::int8_t { None = 0, Planar = 1, Cylindrical = 2, Spherical = 3 };

/// The bits of `tag_LAYER_DATA::uvProjections`.
enum UvProjection : std::uint32_t {
    kPlanarFront = 2,
    kPlanarBack = 4,
    kPlanarRight = 8,
    kPlanarLeft = 16,
    kPlanarTop = 32,
    kPlanarBottom = 64,
    kPlanarZero = 128,
    kPlanarAll = 254,
};

/// One layer's records, in the order of the main list. A loop over them may erase the record it stands on, or give it
/// another layer.
class LayerRecords {
    using Places = PooledSet<std::pair<std::int64_t, tag_DXF_DATA*>>;

public:
    class Iterator {
    public:
        using value_type = tag_DXF_DATA;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const Places& places) : following_(places.begin()), end_(places.end()) { ++*this; }

        tag_DXF_DATA& operator*() const {
            assert(record_);
            return *record_;
        }
        tag_DXF_DATA* operator->() const { return record_; }
        Iterator& operator++() {
            record_ = following_ == end_ ? nullptr : (following_++)->second;
            return *this;
        }
        Iterator operator++(int) { return std::exchange(*this, ++Iterator(*this)); }
        bool operator==(const Iterator& other) const { return record_ == other.record_; }

    private:
        tag_DXF_DATA* record_ = nullptr;
        Places::const_iterator following_;
        Places::const_iterator end_;
    };

    int size() const { return static_cast<int>(places_.size()); }
    bool empty() const { return places_.empty(); }
    Iterator begin() const { return Iterator(places_); }
    Iterator end() const { return {}; }

private:
    friend class tag_LAYER_DATA;
    Places places_;
};

/// A layer: a name, a material, and the geometry records that say they belong to it. Its parent and children are in
/// the model's layer tree.
class tag_LAYER_DATA final : public ChainLink<tag_LAYER_DATA>, public Pooled<tag_LAYER_DATA> {
public:
    tag_LAYER_DATA();
    ~tag_LAYER_DATA();

    /// Compared without regard to case, and changed through `LayerList::Rename`.
    const std::string& name() const { return name_; }

    /// Stands for the layer outside the library. It is above 0, and a later layer does not get it again.
    int id() const { return id_; }

    /// Rises along the layer list, so it orders any two layers.
    std::int64_t sequence() const { return sequence_; }

    /// The layer's records in the model's main list, always up to date.
    const LayerRecords& records() const { return records_; }
    /// Those in any other list, in no order.
    const LayerRecords& sideRecords() const { return sideRecords_; }
    tag_DXF_DATA* firstRecord() const { return records_.begin().operator->(); }

    /// For whoever adds geometry: the first switches the layer on, and more leaves it as it is.
    void NoteGeometry() { output |= !std::exchange(hasData, true); }
    /// The same for a part that is split off `whole`, and begins hidden if that is.
    void NoteGeometryFrom(const tag_LAYER_DATA& whole) {
        if (std::exchange(hasData, true)) return;
        output |= whole.output;
        extruded = whole.extruded;
        sourceFile = whole.sourceFile;
    }

    // Calls on single layers need little more than what follows, up to the material. It shares a few cache lines.
    NameOrigin nameOrigin = NameOrigin::Given;
    bool output = false;   ///< It is shown and written.
    bool hasData = false;  ///< It has been given geometry.
    bool hidden = false;   ///< The file had it switched off or frozen.
    bool changed = false;  ///< An edit has changed its records since it was last drawn.
    bool hasUV = false;    ///< Its faces' texture coordinates are drawn and written.
    bool hasVertexColors = false;
    bool extruded = false;  ///< Its geometry was made from kept outlines, and the next extrusion replaces it.

private:
    friend class LayerList;
    friend class LayerTree;
    friend class LayerTreeNode;
    friend class tag_DXF_DATA;

    LayerRecords::Places& ChainFor(std::int64_t sequence) { return (sequence ? records_ : sideRecords_).places_; }

    std::string name_;
    LayerRecords records_;
    int id_;
    std::int64_t sequence_ = 0;  ///< Rises along the layer list.
    std::string nameKey_;        ///< What its list knows it by. It is kept so that deleting a layer asks for no memory.
    std::vector<LayerTreeNode*> treeNodes_;
    LayerRecords sideRecords_;  ///< Those outside the main list, kept so that none outlives the layer it points to.

public:
    GeometryCounts counts;
    std::string exportName;  ///< The name that writers give it.
    int layerNumber = 0;     ///< Orders layers of equal export name.
    int sourceFile = 0;      ///< The one of the model's source files that it came from, counted from 1; 0 for none.
    tag_MATERIAL material;

    Box bounds;  ///< Around its vertices, as last measured.
    Vec3 center;
    Vec3 pivot;
    Matrix4 transform;  ///< Applied to the positions that the host sets.

    tag_TEXTURE_DATA* textureData = nullptr;  ///< Its entry in the model's texture list, as of the last rebuild.
    bool maskColor = false;  ///< The "MaskColor" setting: how the view joins its mask with its texture.
    UvTransform uvTransform;
    std::uint32_t uvProjections = kPlanarAll;
    UvKind uvKind = UvKind::None;  ///< The projection that the Create-UV window last made.

    std::unique_ptr<tag_BEVEL_SET> bevelSet;  ///< Shapes its extruded outlines; null for the model's default set.

    WeakLayer savedParent;  ///< The parent that a file named; the layer tree is rebuilt from it.

    tag_DXF_LTYPE* lineType = nullptr;  ///< Null for a continuous line.
    int dxfFlags = 0;

    std::shared_ptr<const IndexedArrays> indexedArrays;  ///< Its mesh as the host is reading it out; otherwise null.
};

struct WritePreparation;

/// A model's layers in order, indexed by name and id. A loop over it may erase the layer it stands on.
class LayerList : private Chain<tag_LAYER_DATA> {
public:
    using Chain::begin;
    using Chain::empty;
    using Chain::end;
    using Chain::first;
    using Chain::last;
    using Chain::size;

    /// Appends a new layer, whether or not the name is taken. Names are cut to `kMaxLayerNameLength`.
    tag_LAYER_DATA& Add(std::string_view name);
    void Rename(tag_LAYER_DATA& layer, std::string_view name);

    /// The first layer of that name, in any letter case; null when there is none.
    tag_LAYER_DATA* Find(std::string_view name) const;
    tag_LAYER_DATA* FindById(int id) const;

    /// The layers whose `output` is set, in order.
    std::vector<std::reference_wrapper<tag_LAYER_DATA>> Outputs() const;

    /// Sets `output` for this layer and clears it for all others, to write a file for each layer in turn. Until
    /// `EndOutputAlone`, or any change to the list, neither this nor `Outputs` looks at the other layers again.
    void OutputAlone(tag_LAYER_DATA& layer);
    void EndOutputAlone();
    /// Null unless a layer is output alone.
    const tag_LAYER_DATA* soleOutput() const { return soleOutput_; }

    /// While layers are output alone, the one that their writes share; otherwise a new one.
    std::shared_ptr<WritePreparation> Preparation() const;

    /// Moves all of `other`'s layers to the end of this list.
    void Append(LayerList& other);

    /// Relinks the layers in the order of `less`; equal ones keep their order.
    template <class Less>
    void Sort(Less less) {
        EndOutputAlone();
        if (std::ranges::is_sorted(*this, less)) return;
        Chain::Sort(less);
        Reindex();
    }

    /// Frees the layer alone. `Layers::DeleteLayer` also takes it out of everything else that points to it.
    void Erase(tag_LAYER_DATA& layer) { Extract(layer); }
    void Clear() { *this = {}; }

private:
    /// By place in the list.
    struct Namesakes : PooledMap<std::int64_t, tag_LAYER_DATA*>, Pooled<Namesakes> {};
    using NameEntry = std::pair<std::string, std::unique_ptr<Namesakes>>;

    tag_LAYER_DATA& PushBack(std::unique_ptr<tag_LAYER_DATA> layer);
    std::unique_ptr<tag_LAYER_DATA> Extract(tag_LAYER_DATA& layer);
    void IndexName(tag_LAYER_DATA& layer, const std::string& key);
    void ForgetName(const tag_LAYER_DATA& layer);
    void Reindex();

    /// By lower-case name.
    tsl::robin_map<std::string, std::unique_ptr<Namesakes>, std::hash<std::string>, std::equal_to<std::string>,
                   LargeAllocator<NameEntry>, true>
        byName_;
    PooledHashMap<int, tag_LAYER_DATA*> byId_;
    std::int64_t lastSequence_ = 0;
    mutable tag_LAYER_DATA* lastFound_ = nullptr;  ///< By `Find`, or the one after it if it is gone.
    tag_LAYER_DATA* soleOutput_ = nullptr;
    std::shared_ptr<WritePreparation> sharedPreparation_;
};

}  // namespace tsrn
