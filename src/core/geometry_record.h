// Geometry records, and the lists that own them.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/chain.h"
#include "core/geometry.h"
#include "core/pooled.h"

namespace tsrn {

class PositionBackup;
class tag_LAYER_DATA;
struct PlaneRecord;
struct tag_POLY_REDUCE;
struct EditSelection;

enum class RecordKind { Cloud = 0, Outline = 1, Mesh = 2 };

/// The `entityCode` of a closed 2D outline that is to be filled and extruded.
inline constexpr int kClosedOutlineCode = 9019;

/// The text that a record stands for. It moves and turns with the geometry.
struct tag_DXF_TEXT {
    std::string text;
    Vec3 insertion;
    std::array<Vec3, 3> axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    double height = 1;
    double widthFactor = 1;  ///< How much wider its letters are than the font's.
    bool mirroredX = false;
    bool mirroredY = false;
    bool fromVrml = false;      ///< Its height is that of a whole line, not of a capital letter.
    std::vector<Vec3> letters;  ///< Where the vertices were after the read, in heights along the axes.
};

/// What a DXF entity says beyond its geometry. The DXF engine derives the type that holds it.
struct DxfEntityData {
    virtual ~DxfEntityData() = default;
};

/// A geometry record: one mesh, outline or point cloud of one layer. All geometry of a model lives in these.
class tag_DXF_DATA final : public Geometry, public ChainLink<tag_DXF_DATA>, public Pooled<tag_DXF_DATA> {
public:
    tag_DXF_DATA() = default;
    ~tag_DXF_DATA();

    /// Null while no layer has been given, and again once that layer is deleted.
    tag_LAYER_DATA* layer() const { return layer_; }
    void SetLayer(tag_LAYER_DATA* layer);

    /// The record's plain data, to assign, move or swap as a whole.
    Geometry& geometry() { return *this; }
    const Geometry& geometry() const { return *this; }

    RecordKind kind = RecordKind::Cloud;
    int pen = 0;
    int normalsMode = 0;  ///< Which normals the faces carry; 0 for none.

    tag_LAYER_DATA* savedLayer = nullptr;  ///< Its own layer, for as long as an operation has it on another.

    int entityCode = 0;  ///< The kind of DXF entity that the record came from or is written as.
    std::unique_ptr<DxfEntityData> entityData;
    std::unique_ptr<tag_DXF_TEXT> text;
    /// The direction of an outline that stays in its object coordinates until it has been extruded.
    std::optional<Vec3> extrusion;

    std::unique_ptr<tag_DXF_DATA> linked;      ///< The editing tools' undo copy.
    std::shared_ptr<EditSelection> selection;  ///< What they have picked in it, which so ends with the record.

    // What the tools that last for several calls know of it. Kept here, it cannot outlive the record.
    std::shared_ptr<const tag_POLY_REDUCE> reduction;
    std::shared_ptr<PositionBackup> unadjusted;  ///< From before the Create-UV window turned the model.
    std::shared_ptr<PlaneRecord> pseudo2d;

private:
    friend class RecordList;
    friend class tag_LAYER_DATA;

    void SetPlace(tag_LAYER_DATA* layer, std::int64_t sequence);

    tag_LAYER_DATA* layer_ = nullptr;
    std::int64_t sequence_ = 0;  ///< Rises along the main list; 0 in any other place.
};

/// A list that owns geometry records. A loop over it may erase the record it stands on.
class RecordList : private Chain<tag_DXF_DATA> {
public:
    /// Only the records of a model's main list appear in their layers' `records()`.
    enum class Role { Main, Side };

    explicit RecordList(Role role = Role::Side) : role_(role) {}

    using Chain::begin;
    using Chain::Clear;
    using Chain::empty;
    using Chain::end;
    using Chain::first;
    using Chain::last;
    using Chain::size;

    tag_DXF_DATA& PushFront(std::unique_ptr<tag_DXF_DATA> record = std::make_unique<tag_DXF_DATA>());
    tag_DXF_DATA& PushBack(std::unique_ptr<tag_DXF_DATA> record = std::make_unique<tag_DXF_DATA>());

    /// Moves all of `other`'s records to the end of this list.
    void Append(RecordList& other);

    std::unique_ptr<tag_DXF_DATA> Extract(tag_DXF_DATA& record);
    void Erase(tag_DXF_DATA& record) { Extract(record); }

private:
    Role role_;
    std::int64_t frontSequence_ = 0;
    std::int64_t backSequence_ = 0;
};

}  // namespace tsrn
