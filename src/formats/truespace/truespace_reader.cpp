/*
 * Turns a parsed trueSpace scene, binary or ASCII, into the model's layers, geometry records and
 * layer tree. Objects are taken in file order, since a group inside an avatar sets the pivot of
 * the mesh that follows it. A mesh becomes one record whose faces point to a layer for each
 * material. Only when all objects are in are the records split by those layers, textured and
 * turned, and after that the layers are named and hung into the tree.
 */
#include "core/axes.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/truespace/truespace_engine.h"
#include "formats/truespace/truespace_hierarchy.h"
#include "formats/truespace/truespace_materials.h"
#include "io/mesh/avatar_naming.h"
#include "io/phrases.h"
#include "io/textures/tex_coords.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::truespace {
namespace {

bool IsAvatarName(std::string_view name) {
    return StartsWithNoCase(name, "aw_") && FindNoCase(name, "avatar") != name.npos;
}

// Looks for x = (1, 0, 0), y = (0, 0, -1) and z = (0, 1, 0), by the one component of each that
// matters. These are the axes that the writer's HeadAt gives to an avatar's objects.
bool HasYUp(const LocalAxes& local) {
    constexpr double kTolerance = 0.001;
    const auto& [x, y, z] = local.axes;
    return std::abs(x.x - 1) < kTolerance && std::abs(y.z + 1) < kTolerance && std::abs(z.y - 1) < kTolerance;
}

/// Moves the texture coordinates by whole tiles until none is negative.
void NormalizeTexVerts(std::span<Uv> uvs) {
    // Below 1 so that a list without negative values is not moved: floor(0.9999 - 0) is 0. A value
    // a hair under zero, such as -0.00005, does not cost a whole tile either.
    constexpr double kNearlyOne = 0.9999;
    for (Uv& uv : uvs) uv = CleanTexCoord(uv);
    for (float Uv::* axis : {&Uv::u, &Uv::v}) {
        // Starting from 0 means that coordinates are moved up but never down, and that an empty
        // list is harmless.
        float lowest = 0;
        for (const Uv& uv : uvs) lowest = std::min(lowest, uv.*axis);
        // A lowest value of -0.25 gives floor(1.2499) = 1 and ends at 0.75; -1 gives floor(1.9999)
        // = 1 and ends at 0.
        const auto shift = static_cast<float>(std::floor(kNearlyOne - lowest));
        for (Uv& uv : uvs) uv.*axis += shift;
    }
}

// Serves for one scene and one call of Build, which moves the meshes out of the scene. The
// material pointers kept in materialOfLayer_ must stay valid until FinishRecords has used them.
class ModelBuilder {
public:
    ModelBuilder(TTsrnBase& state, Scene& scene)
        : state_(state), model_(state.model()), scene_(scene), materials_(scene.materials) {}

    void Build() {
        // Has to come before the meshes, because AddPolygons tells layers apart by the address of
        // the material that it finds.
        if (state_.options.mergeDuplicateMaterials && scene_.materials.size() > 1) {
            state_.ShowStatusText("Checking for Duplicate Materials", StatusMode::OncePerSecond);
            materials_.MergeDuplicateMaterials(PathFolder(state_.inputFileName));
        }
        for (Object& object : scene_.objects) {
            state_.ShowStatusText("Reading Meshes", StatusMode::OncePerSecond);
            if (state_.Failed()) return;
            // A mesh is moved, so its lists are freed as soon as its record is built.
            object.isGroup ? AddGroup(object) : AddMesh(std::move(object));
        }
        FinishRecords();
        if (!state_.Failed()) FinishLayers();
    }

private:
    using MaterialLayers = std::unordered_map<const tag_TS_MATERIAL*, tag_LAYER_DATA*>;

    // A group gets no layer, only a node for the tree. The first group with an avatar's name
    // decides on yUp_, and everything after it counts as part of the avatar, since inAvatar_ is
    // not reset.
    void AddGroup(const Object& group) {
        nodes_.push_back({group.id, group.parentId});
        if (!inAvatar_ && IsAvatarName(group.name)) {
            inAvatar_ = true;
            yUp_ = HasYUp(group.axes);
        }
        if (inAvatar_) joint_ = group.axes.center;
    }

    tag_LAYER_DATA& MakeMeshLayer(std::string_view name, NameOrigin origin) {
        tag_LAYER_DATA& layer = state_.AddLayer(name, origin);
        layer.hasData = layer.output = true;
        return layer;
    }

    void AddMesh(Object mesh) {
        constexpr int kDuplicateDigits = 3;
        // Hidden meshes are dropped only once an avatar's group has been met. The return leaves
        // joint_ as it is, so the group's centre goes to the next mesh that is kept, unless
        // another group replaces it.
        if (mesh.vertices.empty() || (inAvatar_ && scene_.hiddenIds.contains(mesh.id))) return;
        const std::string& name = mesh.name.empty() ? state_.options.defaultLayerName : mesh.name;
        const NameOrigin origin = OriginOf(mesh.name);
        tag_LAYER_DATA& layer = mesh.duplicateCount == 0
                                    ? MakeMeshLayer(name, origin)
                                    : MakeMeshLayer(NumberedLayerName(name, mesh.duplicateCount, kDuplicateDigits),
                                                    std::max(origin, NameOrigin::Cleaned));
        // The exchange empties joint_, so only the first mesh after a group takes the group's
        // centre, and a second one falls back on its own.
        layer.pivot = std::exchange(joint_, std::nullopt).value_or(mesh.axes.center);
        nodes_.push_back({mesh.id, mesh.parentId, &layer});

        tag_DXF_DATA& record = state_.AddGeometryRecord(&layer);
        for (const Vec3& position : mesh.vertices) record.AddVertex(position);
        // Polygons are cut in the shape that they finally have.
        TransformRecord(record, mesh.placement);
        // AddPolygons copies these values into the faces, so they must be final here.
        NormalizeTexVerts(mesh.uvs);
        AddPolygons(mesh, record);
        KeepFronts(record, mesh.placement);
        BuildEdgesFromFaces(record);
    }

    void AddPolygons(const Object& mesh, tag_DXF_DATA& record) {
        PolygonIntake intake(state_, record, IntakeEdges::None);
        MaterialLayers layers;
        tag_LAYER_DATA* faceLayer = nullptr;
        std::vector<int> vertices;
        std::vector<Uv> uvs;
        // The corners of all polygons lie in one list, so this pointer has to advance by
        // cornerCount for each polygon, holes included.
        const Corner* next = mesh.corners.data();
        for (const Polygon& polygon : mesh.polygons) {
            if (state_.Failed()) return;
            if (!polygon.hole)
                faceLayer = FindMaterialLayer(materials_.Find(mesh.id, polygon.material), record, layers);
            vertices.clear();
            uvs.clear();
            for (const Corner& corner : std::span(next, polygon.cornerCount)) {
                vertices.push_back(corner.vertex);
                // The cast makes a negative number huge, so one comparison turns away both ends of
                // the range. A mesh without texture coordinates hands on an empty list.
                if (static_cast<std::size_t>(corner.uv) < mesh.uvs.size()) uvs.push_back(mesh.uvs[corner.uv]);
            }
            next += polygon.cornerCount;
            intake.AddPolygonToWorkArrays({.corners = vertices, .uvs = uvs, .faceLayer = faceLayer});
        }
    }

    /// A mesh's first material takes the mesh's layer, and each further one gets a new layer.
    tag_LAYER_DATA* FindMaterialLayer(const tag_TS_MATERIAL* material, const tag_DXF_DATA& mesh,
                                      MaterialLayers& layers) {
        if (!material) return nullptr;
        // The lookup itself adds an empty entry, which is why the size is already 1 for the first
        // material. In a mesh "wall" with two materials, the first keeps "wall" and the second
        // gets "wall-1".
        tag_LAYER_DATA*& layer = layers[material];
        if (layer) return layer;
        layer = layers.size() == 1 ? mesh.layer() : &MakeMeshLayer(FreeName(mesh.layer()->name()), NameOrigin::MadeUp);
        ApplyMaterial(*material, layer->material);
        materialOfLayer_[layer] = material;
        return layer;
    }

    // Remembers the last number for each base name, whatever its case, so that a later call goes
    // on from there instead of trying all numbers again.
    std::string FreeName(const std::string& base) {
        int& number = lastSuffixes_[base];
        std::string name;
        do {
            name = fmt::format("{}-{}", base, ++number);
        } while (model_.layers.Find(name));
        return name;
    }

    void FinishRecords() {
        // The records that a split adds go to the front, so the loop does not meet them.
        const int count = model_.dxfDataList.size();
        int number = 0;
        for (tag_DXF_DATA& record : model_.dxfDataList) {
            state_.ShowStatusText(fmt::format("Checking Duplicates ({} of {})", ++number, count),
                                  StatusMode::OncePerSecond);
            if (state_.Failed()) return;
            state_.CleanGeometryRecord(record);
            state_.SplitRecordByFaceLayer(record);
        }
        state_.skipCleanup = true;

        // This pass also meets the records that the split added, so each can be matched with the
        // material of its own layer. A layer without one yields null and keeps its coordinates.
        for (tag_DXF_DATA& record : model_.dxfDataList) {
            if (!record.IsMesh()) {
                model_.dxfDataList.Erase(record);
                continue;
            }
            if (const tag_TS_MATERIAL* material = materialOfLayer_[record.layer()])
                ApplyTexturePlacement(*material, record);
            if (yUp_) ToModelAxes(record, kAvatarAxes);
            OrderFaceEdges(record);
        }
    }

    // Names must be final and unique before AttachLayerByName looks layers up by them, and the
    // tree must exist by then. The pivots are turned here just as FinishRecords turned the
    // vertices.
    void FinishLayers() {
        state_.AssignLayerDxfPens();
        NameAvatarParts(model_, AvatarNames::Prefixed);
        MakeLayerNamesUnique(model_.layers);
        BuildLayerTree(std::move(nodes_), model_.layerTree);
        for (tag_LAYER_DATA& layer : model_.layers) {
            if (yUp_) layer.pivot = ToModelAxes(layer.pivot, kAvatarAxes);
            model_.layerTree.AttachLayerByName(layer);
        }
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    Scene& scene_;
    MaterialIndex materials_;
    std::vector<tag_TS_NODE> nodes_;
    std::unordered_map<const tag_LAYER_DATA*, const tag_TS_MATERIAL*> materialOfLayer_;
    std::map<std::string, int, NoCaseLess> lastSuffixes_;
    bool inAvatar_ = false;
    bool yUp_ = false;
    std::optional<Vec3> joint_;  ///< In an avatar, a group's centre is the pivot of the mesh that follows it.
};

}  // namespace
}  // namespace tsrn::truespace

namespace tsrn {

bool TRwts::Identify(const InputFile& file) const {
    return StartsWithNoCase(file.text(), truespace::kBinaryMagic) ||
           StartsWithPhrase(file.text(), truespace::kAsciiMagic);
}

void TRwts::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading trueSpace File");
    const bool binary = StartsWithNoCase(file.text(), truespace::kBinaryMagic);
    truespace::Scene scene = binary ? truespace::ParseBinary(state(), file) : truespace::ParseAscii(state(), file);
    // The builder runs only on a scene that was parsed without failure, while the status text is
    // cleared either way.
    if (!state().Failed()) truespace::ModelBuilder(state(), scene).Build();
    state().ClearStatusText();
}

}  // namespace tsrn
