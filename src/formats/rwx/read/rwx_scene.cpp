/*
 * Builds the clumps, layers and prototypes of a script and copies prototypes into place. While a
 * prototype is being defined, new clumps are also listed in it and marked, so that they can be
 * told from those of the model. Layers are made on demand, one for each distinct material of a
 * clump, and hang in the layer tree below the clump's node. An instance repeats the clumps of its
 * prototype with layers of its own, and pays for them from a budget shared by the whole scene.
 */
#include "formats/rwx/read/rwx_scene.h"

#include "core/avatar_tags.h"
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/path.h"
#include "core/state.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::rwx {
namespace {

std::uint64_t CostOf(const std::unique_ptr<ClumpMesh>& mesh) {
    // Faces or vertices, whichever are more, plus a fixed share for a layer, so that many tiny
    // meshes are not almost free.
    return mesh ? std::max(mesh->faceCount(), mesh->vertexCount()) + ExpansionBudget::kLayerCost : 0;
}

/// An image is known by its name alone, unless it really lies in the folder that the script gives.
void KeepFolderIfThere(TTsrnBase& state, ImageFile& image, std::string_view path) {
    const std::string folder = PathToForwardSlashes(PathFolder(path));
    if (folder.empty() || image.empty()) return;
    if (state.FileExists(std::string(PathFolder(state.inputFileName)) + folder + image.FileName())) image.dir = folder;
}

}  // namespace

tag_RWX_CLUMP& Scene::AddClump(tag_RWX_CLUMP* parent, std::string_view name, const Matrix4& matrix) {
    std::string given(name);
    // Within a prototype the script's name is replaced by a counted one; InstanceName builds the
    // visible name later.
    if (defining_) {
        given = fmt::format("PRWX{}", protoClumpCounter_++);
    } else if (given.empty()) {
        given = fmt::format("{}_{:03}", state_.options.defaultLayerName, clumpNameCounter_++);
    }
    tag_RWX_CLUMP& clump = AddNamedClump(parent, given);
    if (!defining_) clump.nameOrigin = OriginOf(name);
    clump.matrix = matrix;
    clump.pivot = TranslationOf(matrix);
    return clump;
}

tag_RWX_CLUMP& Scene::AddNamedClump(tag_RWX_CLUMP* parent, std::string_view name) {
    // Pointers to clumps are kept as parents and in prototypes, so a clump must stay where it is
    // while others are added.
    tag_RWX_CLUMP& clump = clumps.emplace_back();
    clump.name = SanitizeName(name.substr(0, kMaxLayerNameLength));
    clump.parent = parent;
    clump.treeNode = &state_.model().layerTree.AddLayerTreeChildNode(parent ? parent->treeNode : nullptr, clump.name);
    clump.inPrototype = defining_ != nullptr;
    if (defining_) defining_->clumps.push_back(&clump);
    return clump;
}

tag_LAYER_DATA& Scene::GetMaterialLayer(tag_RWX_CLUMP& clump, const tag_RWX_MATERIAL& material, bool collision) {
    if (tag_LAYER_DATA* known = clump.layers.Find(material, PathFolder(state_.inputFileName))) {
        // The search ignores this property, so one double-sided use makes the shared layer
        // double-sided for all its faces, and a later single-sided use does not take that back.
        if (material.doubleSided) known->material.doubleSided = true;
        return *known;
    }
    tag_LAYER_DATA& layer = AddLayer(NextLayerName(clump), ToLayerMaterial(material), clump.pivot);
    KeepFolderIfThere(state_, layer.material.texture, material.texture);
    KeepFolderIfThere(state_, layer.material.mask, material.mask);
    layer.material.collision = collision;
    // Only the first layer stands for the clump itself and takes its tag. This must be asked
    // before AttachLayer raises the count.
    if (clump.layerCount == 0) {
        layer.nameOrigin = clump.nameOrigin;
        layer.material.avatarTag = static_cast<std::int16_t>(clump.tag);
    }
    clump.layers.Add(material, layer);
    AttachLayer(clump, layer);
    return layer;
}

tag_LAYER_DATA& Scene::AddLayer(std::string_view name, const tag_MATERIAL& material, const Vec3& pivot) {
    tag_LAYER_DATA& layer = state_.AddLayer(name, NameOrigin::MadeUp);
    layer.hasData = layer.output = true;
    layer.material = material;
    layer.pivot = pivot;
    // This list is what the finishing step goes through; a layer missing from it would get no
    // pivot and no normals.
    layers.push_back(&layer);
    return layer;
}

std::string Scene::NextLayerName(const tag_RWX_CLUMP& clump) const {
    // The count is that of the layers already attached, so the first gets the plain name and the
    // second the number 1.
    return clump.layerCount == 0 ? clump.name : NumberedLayerName(clump.name, clump.layerCount);
}

/// The first layer of a clump takes its node, and the others become children of that.
void Scene::AttachLayer(tag_RWX_CLUMP& clump, tag_LAYER_DATA& layer) {
    if (clump.layerCount++ == 0) return clump.treeNode->SetLayer(&layer);
    state_.model().layerTree.AddChildLayerNode(clump.treeNode, layer);
}

void Scene::BeginPrototype(std::string_view name) {
    defining_ = &prototypes_.emplace_back();
    defining_->name = name.empty() ? fmt::format("RWXPROTO_{}", protoNameCounter_++) : SanitizeName(CutName(name));
    // Filed under the name as the script gives it, not the cut and sanitized one, so that a later
    // instance command finds it by the same spelling.
    prototypesByName_.Add(name.empty() ? defining_->name : name, defining_);
}

// False only when the budget runs out, and what was copied until then stays. An unknown name is no
// failure and adds nothing.
bool Scene::InstancePrototype(std::string_view name, tag_RWX_CLUMP& clump, const Matrix4& placement,
                              tag_LAYER_DATA& host) {
    const Prototype* found = prototypesByName_.FindOrNull(name);
    // A prototype within itself would add to the very list of clumps that the loop below walks
    // through.
    if (!found || found == defining_) return true;
    const Prototype& prototype = *found;

    // A clump without geometry is not copied: its children land where it would have.
    std::unordered_map<const tag_RWX_CLUMP*, tag_RWX_CLUMP*> places{{nullptr, &clump}};
    for (const tag_RWX_CLUMP* source : prototype.clumps) {
        // Paid before the copy is made, so that nested prototypes cannot use up memory first. The
        // new layers are paid for afterwards, when their number is known.
        if (!budget.Spend(1 + CostOf(source->mesh) + CostOf(source->primitives))) return false;
        // Parents must precede their children in the list, which holds because clumps are listed
        // as they are made.
        tag_RWX_CLUMP* place = places.at(source->parent);
        if (source->mesh || source->primitives) {
            place = &AddNamedClump(place, InstanceName(prototype, *source));
            // Shared by the mesh and the primitives, so that a layer used by both is copied once.
            LayerMap layerMap;
            if (source->mesh) place->mesh = CopyMesh(*source->mesh, *place, placement, layerMap, host);
            if (source->primitives)
                place->primitives = CopyMesh(*source->primitives, *place, placement, layerMap, host);
            if (!budget.Spend(layerMap.size() * ExpansionBudget::kLayerCost)) return false;
        }
        places[source] = place;
    }
    return true;
}

std::string Scene::InstanceName(const Prototype& prototype, const tag_RWX_CLUMP& source) const {
    if (defining_) return fmt::format("{}_{}", defining_->clumps.front()->name, prototype.name);
    const std::size_t suffix = source.name.rfind('_');
    // The ending after the last underscore is carried over: PRWX0_wheel in a prototype called car
    // becomes car_wheel, while PRWX0 gives just car.
    if (suffix == std::string::npos || source.name.ends_with('_')) return prototype.name;
    return prototype.name + source.name.substr(suffix);
}

std::unique_ptr<ClumpMesh> Scene::CopyMesh(const ClumpMesh& source, tag_RWX_CLUMP& instance, const Matrix4& placement,
                                           LayerMap& layerMap, tag_LAYER_DATA& host) {
    auto copy = std::make_unique<ClumpMesh>(source);
    TransformGeometry(*copy, placement);
    for (tag_CONNECT& face : copy->faces) face.faceLayer = &MapPrototypeLayer(*face.faceLayer, instance, layerMap);
    if (copy->faces.empty()) return copy;

    tag_LAYER_DATA& layer = *copy->faces[0].faceLayer;
    layer.material.collision = host.material.collision;
    if (layer.material.avatarTag == kNoAvatarTag) {
        // The tag is moved, not copied, so that only one copied layer becomes the body part and
        // the host gives it up. The pivot goes with it; a layer that has a tag of its own keeps
        // its own pivot.
        layer.material.avatarTag = std::exchange(host.material.avatarTag, kNoAvatarTag);
        layer.pivot = host.pivot;
    }
    return copy;
}

tag_LAYER_DATA& Scene::MapPrototypeLayer(const tag_LAYER_DATA& source, tag_RWX_CLUMP& instance, LayerMap& layerMap) {
    // A reference into the map: a null slot means not copied yet, and filling it makes later faces
    // find the same layer.
    tag_LAYER_DATA*& layer = layerMap[&source];
    if (layer) return *layer;
    const std::string name = NextLayerName(instance);
    layer = &AddLayer(defining_ ? name : FreeLayerName(name, std::max(instance.layerCount, 1)), source.material,
                      source.pivot);
    AttachLayer(instance, *layer);
    return *layer;
}

std::string Scene::FreeLayerName(const std::string& name, int firstNumber) {
    const LayerList& taken = state_.model().layers;
    if (!taken.Find(name)) return name;
    // Remembers where the last search ended, so that many instances of one prototype do not each
    // try all numbers from the start. The number itself is not passed over: if its layer was
    // added, the next search finds it taken and moves on.
    int& number = nextNumbers_.try_emplace({ToLower(name), firstNumber}, firstNumber).first->second;
    while (taken.Find(NumberedLayerName(name, number))) ++number;
    return NumberedLayerName(name, number);
}

}  // namespace tsrn::rwx
