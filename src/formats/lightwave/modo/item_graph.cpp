/*
 * Collects scene items under temporary handles, then groups them by type and turns the handles in
 * their links into positions in the result. Types are told apart by the address of their template,
 * not by name. Taking the items empties the list, so older handles are void afterwards.
 */
#include "formats/lightwave/modo/item_graph.h"

namespace tsrn::lightwave {
namespace {

// An item whose template is not listed here would be lost when the items are taken.
constexpr const ItemTemplate* kFileOrder[] = {
    &kMeshTemplate,         &kCameraTemplate,        &kTxtrLocatorTemplate,      &kEnvironmentTemplate,
    &kGroupLocatorTemplate, &kTranslationTemplate,   &kRotationTemplate,         &kScaleTemplate,
    &kSceneTemplate,        &kVideoStillTemplate,    &kAdvancedMaterialTemplate, &kMaskTemplate,
    &kImageMapTemplate,     &kVmapTextureTemplate,   &kDefaultShaderTemplate,    &kRenderOutputTemplate,
    &kPolyRenderTemplate,   &kLightMaterialTemplate, &kEnvMaterialTemplate,      &kSunLightTemplate};

}  // namespace

int ItemGraph::Add(SceneItem item) {
    ++counts_[item.type];
    items_.push_back(std::move(item));
    return static_cast<int>(items_.size()) - 1;
}

int ItemGraph::AddNumbered(SceneItem item) {
    // The count is read before `Add` raises it, so the first mask becomes "mask001".
    item.uniqueName = UniqueItemName(*item.type, CountOf(*item.type) + 1);
    return Add(std::move(item));
}

std::vector<SceneItem> ItemGraph::TakeInFileOrder() {
    std::vector<SceneItem> ordered;
    ordered.reserve(items_.size());
    std::vector<int> references(items_.size());
    for (const ItemTemplate* type : kFileOrder) {
        for (std::size_t handle = 0; handle < items_.size(); ++handle) {
            if (items_[handle].type != type) continue;
            references[handle] = static_cast<int>(ordered.size());
            ordered.push_back(std::move(items_[handle]));
        }
    }
    // Links need a second pass, since a target may be of a type placed later.
    for (SceneItem& item : ordered) {
        for (SceneItem::Link& link : item.links) {
            if (link.target >= 0) link.target = references[link.target];
        }
    }
    items_.clear();
    return ordered;
}

std::string UniqueItemName(const ItemTemplate& type, int number) {
    return fmt::format("{}{:03}", type.type, number);
}

}  // namespace tsrn::lightwave
