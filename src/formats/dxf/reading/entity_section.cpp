/*
 * Decides what becomes of each entity and files it in the block being read or in the model.
 * ForEachEntity parses, and TakeEntity then saves the entity whole, places it as an insert, keeps
 * it as a sample or converts it to geometry, depending on the mode and the entity's code. The
 * member block_ steers this: while it is set, store() is that block's store and inserts are only
 * saved; otherwise both go to the model. Blocks must be finished before the entities that insert
 * them are read.
 */
#include "formats/dxf/reading/entity_section.h"

#include "core/matrix.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "core/vector_maths.h"
#include "formats/dxf/entities/curves.h"
#include "formats/dxf/entities/mesh_entities.h"
#include "formats/dxf/entities/plain_entities.h"
#include "formats/dxf/entities/polylines.h"
#include "formats/dxf/reading/entity_parser.h"
#include "formats/dxf/table_lookup.h"
#include "processing/drawing/object_axes.h"
#include "processing/mesh_edges.h"

namespace tsrn::dxf {
namespace {

constexpr int kAnonymousBlockFlag = 1;

// Goes by the name rather than the block's flags; null, which stands for the model itself, is not
// anonymous.
bool IsAnonymous(const tag_DXF_BLOCK* block) {
    return block && block->name.starts_with('*');
}

/// 0 for the layer's. What an anonymous block holds keeps to that, since its faces are joined by layer.
int PenOf(const Entity& entity, const tag_DXF_BLOCK* block) {
    if (entity.color == kColorByLayer) return 0;
    // In a named block the colour stays open until an insert supplies it; outside a block there is
    // no insert to ask, so the layer's pen is used.
    if (entity.color == kColorByBlock) return block && !IsAnonymous(block) ? kPenOfInsert : 0;
    // Out-of-range colours are brought to the nearest end: -5 gives pen 1, and anything too high
    // gives kPenCount - 1. The two special colours had to be sorted out first.
    return entity.color < 0 ? 1 : std::min(entity.color, kPenCount - 1);
}

/// In a block, a definition only says where the attributes of an insert begin, unless all inserts show the same text.
bool IsUnseenAttribute(const Entity& entity, const tag_DXF_BLOCK* block) {
    const bool isDefinition = entity.code == EntityCode::AttributeDefinition;
    if (!isDefinition && entity.code != EntityCode::Attribute) return false;
    return (entity.flags() & kHiddenAttribute) || (isDefinition && block && !(entity.flags() & kConstantAttribute));
}

BlockInsert InsertOf(const Entity& entity, const PieceKey& key) {
    const Matrix4 axes = ArbitraryAxes(entity.extrusion.value_or(Vec3{}));
    // The scale is kept out of the frame because the steps between columns and rows turn with the
    // insert but do not grow with it: a spacing of 5 at scale 2 remains a step of 5.
    const Matrix4 frame = axes * Mat4Translate(entity.points[0]) * Mat4RotateZ(entity.rotation());
    return {.blockName = entity.name,
            .layer = key.layer,
            .pen = key.pen,
            .placement = frame * Mat4Scale(entity.scale()),
            .columns = entity.columnCount(),
            .rows = entity.rowCount(),
            .columnStep = TransformDirection(frame, {entity.columnSpacing(), 0, 0}),
            .rowStep = TransformDirection(frame, {0, entity.rowSpacing(), 0})};
}

/// A dimension is drawn by a block of its own.
BlockInsert ConvertDimension(const Entity& dimension, const PieceKey& key) {
    Entity insert(EntityCode::Insert);
    insert.name = dimension.name;
    // Codes 12, 22 and 32 fill points[2], where the block is placed. Scale, rotation and counts
    // stay as a new Entity has them.
    insert.points[0] = dimension.points[2];
    insert.extrusion = dimension.extrusion;
    return InsertOf(insert, key);
}

}  // namespace

// The budget depends on the size of the file and is shared by the inserter and the text converter.
// Members are initialised in the order of their declaration, so budget_ must stay declared before
// both, and model_ before modelStore_.
EntitySections::EntitySections(TTsrnBase& state, const InputFile& file, GroupReader& groups)
    : state_(state),
      model_(state.model()),
      groups_(groups),
      budget_(file.size()),
      inserter_(state, budget_),
      texts_(state, budget_),
      modelStore_(model_.dxfDataList, RecordStore::Order::NewestFirst),
      layers_(state, NamedLayers::Case::Ignored) {}

void EntitySections::ReadBlocksSection() {
    ForEachEntity([this](Entity& entity) {
        // A block is closed by the next BLOCK or by the end of the section, not by its ENDBLK.
        // Entities met while no block is open are dropped.
        if (entity.code == EntityCode::Block) {
            BeginBlock(entity);
        } else if (block_) {
            TakeEntity(entity);
        }
    });
    EndBlock();
    if (model_.dxfMode == DxfMode::None) FinishBlocks();
}

void EntitySections::ReadEntitiesSection() {
    // This copy marks the start of the section for a possible second pass, so it must be taken
    // before the first.
    const GroupReader start = groups_;
    const auto take = [this](Entity& entity) { TakeEntity(entity); };
    ForEachEntity(take);
    // A drawing whose model space shows nothing is read again for its paper space. Records on
    // hidden layers do not count as shown, but they stay in the store beside what the second pass
    // adds.
    if (model_.dxfMode == DxfMode::None && !ShowsAnything() && !state_.Failed()) {
        const ScopedValue readsSheet(readsSheet_, true);
        groups_ = start;
        ForEachEntity(take);
    }
    if (!state_.Failed()) modelStore_.MergeDxfMeshes();
}

bool EntitySections::ShowsAnything() const {
    const auto isShown = [&](const tag_DXF_DATA& record) {
        return state_.options.dxf.keepHiddenLayers || !record.layer() || !record.layer()->hidden;
    };
    return !samples_.empty() || std::ranges::any_of(model_.dxfDataList, isShown);
}

std::unordered_set<const tag_DXF_DATA*> EntitySections::AnonymousBlockMeshes() const {
    std::unordered_set<const tag_DXF_DATA*> meshes;
    // Entities of the model itself are filed without an owner, so an anonymous owner marks a
    // record as the copy of a block.
    modelStore_.ForEachRecord([&](const PieceKey& key, const tag_DXF_DATA& record) {
        if (IsAnonymous(key.owner) && !record.faces.empty()) meshes.insert(&record);
    });
    return meshes;
}

template <class Handle>
void EntitySections::ForEachEntity(Handle handle) {
    Entity entity;
    // Moves from the group with the section's name to the first entity.
    groups_.SkipFields();
    while (!groups_.AtEndOfSection() && !state_.Failed()) {
        // An entity that is cut off is not handed on, and neither is one during which the read
        // failed.
        if (ReadEntity(groups_, entity) && !state_.Failed()) handle(entity);
    }
}

/// Of the blocks with one name, the first is kept.
void EntitySections::BeginBlock(const Entity& header) {
    EndBlock();
    // With a repeated name, compared without regard to case, block_ stays null, and
    // ReadBlocksSection then drops everything the second block holds.
    if (!blockNames_.insert(header.name).second) return;
    // Pointers to the new block are kept while later ones are added, so the container must not
    // move its elements.
    block_ = &model_.dxfBlocks.emplace_back();
    newBlocks_.push_back(block_);
    block_->name = header.name;
    // block_ is already set here, so a header that names no layer gets the unknown layer and not
    // null.
    block_->layer = LayerOf(header);
    block_->basePoint = header.points[0];
    // The name decides the anonymous flag whatever the file says: "*U1" gets it even if it was not
    // written, and "WALL" loses it. The other flags are kept.
    block_->flags = (header.flags() & ~kAnonymousBlockFlag) | (IsAnonymous(block_) ? kAnonymousBlockFlag : 0);
    blockStore_.emplace(block_->records, RecordStore::Order::OldestFirst);
}

void EntitySections::EndBlock() {
    if (!block_) return;
    blockStore_->MergeDxfMeshes();
    std::vector<RegionPiece> outlines = std::exchange(blockOutlines_, {});
    // A region is sought only where outlines are all the block has: a single record and no
    // inserts. The comparison below also rules out blocks with any flag besides the anonymous one.
    const bool onlyOutlines = !outlines.empty() && block_->records.size() == 1 && !inserter_.HoldsInserts(*block_);
    if (onlyOutlines && block_->flags == kAnonymousBlockFlag) {
        // The first outline keeps its place and the rest are turned round, so A, B, C, D becomes
        // A, D, C, B.
        std::reverse(outlines.begin() + 1, outlines.end());
        regions_.push_back({block_->records.first(), std::move(outlines)});
    }
    block_ = nullptr;
}

void EntitySections::FinishBlocks() {
    if (state_.Failed()) return;
    state_.ShowStatusText("Building Regions", StatusMode::OncePerSecond);
    // Regions come before the inserts are carried out, so that copies of a block already hold its
    // filled surface. Cleaning comes last, when the geometry is complete.
    BuildRegions(state_, std::exchange(regions_, {}));
    state_.ShowStatusText("Building Blocks", StatusMode::OncePerSecond);
    inserter_.BuildBlocks();
    // The exchange empties the list, so a further BLOCKS section finishes only its own blocks.
    for (tag_DXF_BLOCK* block : std::exchange(newBlocks_, {})) {
        for (tag_DXF_DATA& record : block->records) {
            if (!state_.Failed()) state_.CleanGeometryRecord(record);
        }
    }
}

/// What lies in paper space is measured on the paper. It is read only where the model shows nothing.
bool EntitySections::IsPassedOver(const Entity& entity) {
    // An attribute lies where its insert does.
    if (entity.code != EntityCode::Attribute) isOnSheet_ = entity.paperSpace != 0;
    // Contents of blocks are never passed over, and a mode that saves entities keeps both spaces.
    // Otherwise the entity's space must match the pass: paper space 1 is skipped in the first and
    // taken in the second.
    return !block_ && model_.dxfMode == DxfMode::None && isOnSheet_ != readsSheet_;
}

void EntitySections::TakeEntity(Entity& entity) {
    using enum EntityCode;
    const EntityCode code = entity.code;
    if (code == Solid3d || code == Region || code == Body) {
        // Only remembered here; ReadDrawing tells the user once, after all sections.
        metAcisEntity_ = true;
        return;
    }
    if (code == Unknown || code == Block || code == EndBlock || code == Vertex || code == EndSequence) return;
    if (IsPassedOver(entity)) return;

    const PieceKey key{.layer = LayerOf(entity), .pen = PenOf(entity, block_)};
    // Saving comes before the tests for visibility, so invisible entities and hidden attributes
    // are saved as well.
    if (model_.dxfMode != DxfMode::None) return SaveEntity(entity, key);
    if (entity.invisible || IsUnseenAttribute(entity, block_)) return;

    if (code == Insert) {
        PlaceInsert(InsertOf(entity, key));
    } else if (code == Dimension) {
        if (texts_.enabled()) PlaceInsert(ConvertDimension(entity, key));
    } else if (code == Point && model_.readAsPointCloud && !entity.IsThick()) {
        // A point with thickness is converted like other entities, and the record it leaves makes
        // FinishPointCloud refuse the file.
        samples_.push_back({.position = entity.points[0]});
    } else if (code == Face3d) {
        // Large drawings consist of these, so they go straight into their record.
        const PieceKind kind = IsTriangle(entity) ? PieceKind::Triangles : PieceKind::Quads;
        Convert3dFace(entity, store().OpenPiece({key.layer, nullptr, key.pen, kind}, static_cast<int>(code)));
    } else {
        tag_DXF_DATA work;
        work.entityCode = static_cast<int>(code);
        Convert(entity, key, work);
        Store(entity, key, work);
    }
}

void EntitySections::SaveEntity(Entity& entity, const PieceKey& key) {
    // The entity is moved into its record at the end, so its line type and text style have to be
    // marked as used before that.
    if (tag_DXF_LTYPE* lineType = FindByName(model_.dxfLtypes, entity.lineType)) lineType->used = true;
    if (!entity.textStyle.empty()) {
        for (tag_DXF_STYLE& style : model_.dxfStyles)
            style.used = style.used || EqualsNoCase(style.name, entity.textStyle);
    }
    tag_DXF_DATA work;
    work.entityCode = static_cast<int>(entity.code);
    // The record has no geometry, only the code and the saved entity. The moved-from object is
    // replaced by the next ReadEntity.
    store().StoreApart(work, key).entityData = std::make_unique<SavedEntity>(std::move(entity));
}

void EntitySections::PlaceInsert(BlockInsert insert) {
    if (insert.pen == 0) insert.pen = kPenOfInsertLayer;
    // The pen of this layer is not settled inside a block: it is left to the insert that will
    // place the block.
    if (block_ && insert.layer && insert.layer->name() == kFloatingLayer) {
        insert.layerPen = kPenOfInsertLayer;
    } else if (insert.layer) {
        insert.layerPen = insert.layer->material.pen;
        // A frozen layer also hides what its inserts show on other layers.
        insert.layerTakesAll = (insert.layer->dxfFlags & kFrozenLayer) && !state_.options.dxf.keepHiddenLayers;
    }
    // An insert within a block may name a block that comes later in the file, so it is saved until
    // BuildBlocks has them all.
    if (block_) {
        inserter_.SaveInsert(*block_, std::move(insert));
    } else {
        inserter_.InsertBlock(insert, modelStore_);
    }
}

void EntitySections::Convert(Entity& entity, const PieceKey& key, tag_DXF_DATA& work) {
    using enum EntityCode;
    switch (entity.code) {
        case Line:
        case Line3d: return ConvertLine(entity, work);
        case Point: return ConvertPoint(entity, work);
        case Trace:
        case Solid: return ConvertSolid(entity, work);
        case Circle:
        case Arc: return ConvertCircleArc(entity, work);
        case Ellipse: return ConvertEllipse(entity, work);
        case Text:
        case AttributeDefinition:
        case Attribute: return texts_.ConvertText(entity, work);
        case MText: return texts_.ConvertMText(entity, work);
        case Polyline:
            // Meshes and polyfaces share the POLYLINE code and must be told apart first; only true
            // polylines fall through.
            if (entity.IsPolygonMesh()) return ConvertPolygonMesh(state_, budget_, entity, work);
            if (entity.IsPolyface()) return ConvertPolyfaceMesh(state_, entity, work);
            [[fallthrough]];
        case LwPolyline: return ConvertPolyline(state_, entity, {key.layer, IsAnonymous(block_)}, work);
        default: return;
    }
}

void EntitySections::Store(const Entity& entity, const PieceKey& key, tag_DXF_DATA& work) {
    // Entities that Convert does not handle leave no vertices and end here.
    if (work.vertices.empty()) return;
    for (tag_FVECTOR& vertex : work.vertices) vertex.position = SanitizeVector(vertex.position);
    if (model_.extrusionMode) {
        store().StoreApart(work, key);
        return;
    }
    // The outline is noted before the geometry is handed to the store, since EndBlock needs each
    // one separately.
    if (IsAnonymous(block_) && work.IsOutline()) blockOutlines_.push_back(RegionPieceOf(entity, work));

    // The stretches of a wide polyline that have no width are lines beside its faces.
    if (!work.faces.empty() && !entity.nodes.empty() && !(entity.flags() & (kPolygonMesh | kPolyface))) {
        // Bad edges and faces go first, so that their remains are not taken for line edges.
        RemoveBadEdgesAndFaces(work);
        tag_DXF_DATA lines;
        lines.entityCode = work.entityCode;
        lines.geometry() = TakeLineEdges(work);
        store().StoreEntityRecord(lines, key);
    }
    store().StoreEntityRecord(work, key);
}

/// Null for an entity of the model that names none; it is given one after the read.
tag_LAYER_DATA* EntitySections::LayerOf(const Entity& entity) {
    if (!entity.layerName) {
        // The unknown layer is requested only when first needed, then reused.
        if (block_ && !unknownLayer_) unknownLayer_ = &state_.UnknownLayer();
        return block_ ? unknownLayer_ : nullptr;
    }
    // Runs of entities on one layer skip the lookup. The comparison heeds case, but a name that
    // differs only in case still finds the same layer through layers_.
    if (!lastLayer_ || *entity.layerName != lastLayerName_) {
        lastLayerName_ = *entity.layerName;
        lastLayer_ = &layers_.FindOrAdd(lastLayerName_);
        lastLayer_->hasData = lastLayer_->output = true;
    }
    return lastLayer_;
}

}  // namespace tsrn::dxf
