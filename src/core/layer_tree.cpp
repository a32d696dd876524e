/*
 * Keeps layers in an ordered forest of nodes, joined by doubly linked sibling lists that Link and
 * Unlink maintain, while nodes_ owns the nodes. SetLayer pairs node and layer on both sides, so a
 * layer can list its nodes. A linked node goes to the end of its siblings with a fresh sequence
 * number, from which Precedes tells tree order without a walk.
 */
#include "core/layer_tree.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_map>

#include "core/avatar_tags.h"
#include "core/layer_names.h"
#include "core/text.h"

namespace tsrn {

void LayerTreeNode::SetLayer(tag_LAYER_DATA* layer) {
    // Without this return, a node given its own layer again would be added to the list and then
    // erased with both entries.
    if (layer == layer_) return;
    if (layer) layer->treeNodes_.push_back(this);
    if (layer_) std::erase(layer_->treeNodes_, this);
    layer_ = layer;
}

LayerTreeNode* LayerTreeNode::GetNextTreeNode() const {
    if (HasChildren()) return firstChild();
    const LayerTreeNode* node = this;
    while (node && !node->nextSibling_) node = node->parent_;
    return node ? node->nextSibling_ : nullptr;
}

LayerTreeNode& LayerTree::AddLayerTreeChildNode(LayerTreeNode* parent, std::string_view text) {
    const auto storage = nodes_.emplace(nodes_.end());
    LayerTreeNode& node = *storage;
    node.storage_ = storage;
    Link(node, parent);
    node.text_ = text;
    return node;
}

LayerTreeNode& LayerTree::AddChildLayerNode(LayerTreeNode* parent, tag_LAYER_DATA& layer) {
    LayerTreeNode& node = AddLayerTreeChildNode(parent, layer.name());
    node.SetLayer(&layer);
    return node;
}

LayerTreeNode* LayerTree::FindLayerTreeNode(const tag_LAYER_DATA& layer) const {
    // treeNodes_ is in order of attachment, not of the tree, hence the search for the least.
    return layer.treeNodes_.empty() ? nullptr : std::ranges::min(layer.treeNodes_, Precedes);
}

bool LayerTree::MoveTreeNode(LayerTreeNode& node, LayerTreeNode* parent) {
    // Climbs from the new parent to catch a move below the node itself. A leaf has nothing below
    // it, so only the parent is compared.
    for (const LayerTreeNode* above = parent; above; above = node.HasChildren() ? above->parent_ : nullptr) {
        if (above == &node) return false;
    }
    Unlink(node);
    Link(node, parent);
    return true;
}

void LayerTree::AttachLayerByName(tag_LAYER_DATA& layer) {
    if (layer.treeNodes_.empty()) AddChildLayerNode(nullptr, layer);
}

void LayerTree::RenameLayerNode(const tag_LAYER_DATA& layer) {
    for (LayerTreeNode* node : layer.treeNodes_) node->text_ = layer.name();
}

void LayerTree::RemoveLayerNode(tag_LAYER_DATA& layer, bool deleteNode) {
    while (!layer.treeNodes_.empty()) {
        LayerTreeNode& node = *layer.treeNodes_.back();
        node.SetLayer(nullptr);
        if (deleteNode && !node.HasChildren()) DeleteLeaf(node);
    }
}

void LayerTree::BuildLayerTree(const LayerList& layers) {
    if (!empty() || layers.size() >= kTooManyLayers) return;
    for (tag_LAYER_DATA& layer : layers) AddChildLayerNode(nullptr, layer);
}

void LayerTree::SaveLayerParents(const LayerList& layers) const {
    // Clears first, since the walk reaches only layers with a node. Where a layer has several, the
    // last in tree order decides.
    for (tag_LAYER_DATA& layer : layers) layer.savedParent = nullptr;
    for (const LayerTreeNode* node = first(); node; node = node->GetNextTreeNode()) {
        if (node->layer()) node->layer()->savedParent = node->ParentLayer();
    }
}

void LayerTree::RestoreLayerParents(const LayerList& layers) {
    if (layers.size() >= kTooManyLayers) return;
    std::unordered_map<const tag_LAYER_DATA*, LayerTreeNode*> nodes;
    // All nodes are made before any is moved, as a parent may come later in the list than its
    // child.
    for (tag_LAYER_DATA& layer : layers) {
        AddChildLayerNode(nullptr, layer);
        nodes[&layer] = FindLayerTreeNode(layer);
    }
    for (const tag_LAYER_DATA& layer : layers) {
        const auto parent = nodes.find(layer.savedParent);
        // If A and B name each other, A goes below B, then the move of B below A is refused and B
        // stays put.
        if (parent != nodes.end()) MoveTreeNode(*nodes.at(&layer), parent->second);
    }
}

void LayerTree::RefreshLayerTreeTexts(int fileNumber) {
    for (LayerTreeNode& node : nodes_) {
        if (node.layer()) {
            node.text_ = node.layer()->name();
        } else if (StartsWithNoCase(node.text(), "RWX_")) {
            // With file number 2, "RWX_Arm" becomes "2_RWX_Arm", which no longer starts with the
            // prefix, so a second call leaves it alone.
            node.text_ = fmt::format("{}_{}", fileNumber, node.text());
        }
    }
}

void LayerTree::NameLayersAfterGroups(LayerList& layers) {
    const auto isRoot = [](const tag_LAYER_DATA& layer) { return layer.material.avatarTag == kAvatarRootTag; };
    if (std::none_of(layers.begin(), layers.end(), isRoot)) return;

    std::unordered_map<std::string, int> lastNumbers;
    // Tree order names a parent before its children, so theirs build on its new name.
    for (LayerTreeNode* node = first(); node; node = node->GetNextTreeNode()) {
        tag_LAYER_DATA* const layer = node->layer();
        if (!layer || layer->material.avatarTag != kNoAvatarTag || !node->parent()) continue;
        const std::string& base = node->parent()->text();
        const auto isOthers = [&](const std::string& name) { return layers.Find(name) && layers.Find(name) != layer; };
        const std::string name = NextNumberedName(base, lastNumbers[ToLower(base)], 1, isOthers);
        layers.Rename(*layer, name);
        node->text_ = name;
    }
}

// Nodes of layers without records become groups first, so that pruning can drop them and only
// leaves with geometry move up.
void LayerTree::CleanUpLayerTree() {
    for (LayerTreeNode& node : nodes_) {
        if (node.layer() && node.layer()->records().empty()) node.SetLayer(nullptr);
    }
    PruneEmptyBranches();
    for (LayerTreeNode* node = first(); node; node = node->GetNextTreeNode()) {
        LayerTreeNode* const parent = node->parent();
        // In a group with leaves a and b, the group's node takes over a. Having a layer now, it
        // keeps b as its child, and a's old node goes with the remaining groups.
        if (!node->layer() || node->HasChildren() || !parent || parent->layer()) continue;
        parent->SetLayer(node->layer());
        parent->text_ = node->text();
        node->SetLayer(nullptr);
    }
    RemoveLayerGroups();
}

void LayerTree::RemoveLayerGroups() {
    for (LayerTreeNode* node = first(); node;) {
        if (node->layer()) {
            node = node->GetNextTreeNode();
            continue;
        }
        // Children go behind the group's later siblings, where the walk still reaches them: a
        // group of a and b, followed by c, ends as c, a, b.
        while (LayerTreeNode* child = node->firstChild()) {
            Unlink(*child);
            Link(*child, node->parent());
        }
        DeleteLeaf(*std::exchange(node, node->GetNextTreeNode()));
    }
}

void LayerTree::Link(LayerTreeNode& node, LayerTreeNode* parent) {
    LayerTreeNode::Siblings& siblings = ChildrenOf(parent);
    node.parent_ = parent;
    node.previousSibling_ = siblings.last;
    node.nextSibling_ = nullptr;
    node.sequence_ = ++lastSequence_;
    (siblings.last ? siblings.last->nextSibling_ : siblings.first) = &node;
    siblings.last = &node;
}

// The node's own links stay stale until Link resets them or the node is erased.
void LayerTree::Unlink(LayerTreeNode& node) {
    LayerTreeNode::Siblings& siblings = ChildrenOf(node.parent_);
    (node.previousSibling_ ? node.previousSibling_->nextSibling_ : siblings.first) = node.nextSibling_;
    (node.nextSibling_ ? node.nextSibling_->previousSibling_ : siblings.last) = node.previousSibling_;
}

// The node must have no children, or they would point at a freed parent. Its destructor takes it
// off its layer's list.
void LayerTree::DeleteLeaf(LayerTreeNode& node) {
    Unlink(node);
    nodes_.erase(node.storage_);
}

void LayerTree::PruneEmptyBranches() {
    // Deleting on leave, after the children, lets a whole chain of empty groups fall in one pass.
    Walk([](LayerTreeNode&, int) {},
         [this](LayerTreeNode& node, int) {
             if (!node.layer() && !node.HasChildren()) DeleteLeaf(node);
         });
}

std::vector<const LayerTreeNode*> LayerTree::Ancestry(const LayerTreeNode* node) {
    std::vector<const LayerTreeNode*> path;
    for (; node; node = node->parent()) path.push_back(node);
    std::ranges::reverse(path);
    return path;
}

bool LayerTree::Precedes(const LayerTreeNode* a, const LayerTreeNode* b) {
    if (a->parent_ == b->parent_) return a->sequence_ < b->sequence_;
    // Compares sequence numbers from the top down: path 1, 5 comes before path 3, though 5 exceeds
    // 3. An ancestor's path is a prefix and so comes first.
    return std::ranges::lexicographical_compare(Ancestry(a), Ancestry(b), {}, &LayerTreeNode::sequence_,
                                                &LayerTreeNode::sequence_);
}

}  // namespace tsrn
