// The parent and child relations of a model's layers.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/layer.h"
#include "core/pooled.h"

namespace tsrn {

/// Stands for a layer, or is a mere group. A node whose layer is deleted becomes a group.
class LayerTreeNode {
public:
    LayerTreeNode() = default;
    LayerTreeNode(const LayerTreeNode&) = delete;
    LayerTreeNode& operator=(const LayerTreeNode&) = delete;
    ~LayerTreeNode() { SetLayer(nullptr); }

    /// The group's name, or the layer's when the node last took it.
    const std::string& text() const { return text_; }

    /// Null for a group.
    tag_LAYER_DATA* layer() const { return layer_; }
    void SetLayer(tag_LAYER_DATA* layer);

    LayerTreeNode* parent() const { return parent_; }
    LayerTreeNode* firstChild() const { return children_.first; }
    LayerTreeNode* nextSibling() const { return nextSibling_; }
    bool HasChildren() const { return children_.first != nullptr; }

    /// The layer of the parent node; null at the top level and below a group.
    tag_LAYER_DATA* ParentLayer() const { return parent_ ? parent_->layer_ : nullptr; }

    /// The node that follows in tree order: a node, then its children, then its next sibling.
    LayerTreeNode* GetNextTreeNode() const;

private:
    friend class LayerTree;

    struct Siblings {
        LayerTreeNode* first = nullptr;
        LayerTreeNode* last = nullptr;
    };

    std::string text_;
    tag_LAYER_DATA* layer_ = nullptr;
    LayerTreeNode* parent_ = nullptr;
    LayerTreeNode* previousSibling_ = nullptr;
    LayerTreeNode* nextSibling_ = nullptr;
    Siblings children_;
    std::int64_t sequence_ = 0;  ///< Rises along siblings.
    PooledList<LayerTreeNode>::iterator storage_;
};

/// An ordered forest of nodes. Wherever a parent is asked for, null means the top level. No operation recurses, so
/// the depth is not limited.
class LayerTree {
public:
    /// From this many layers on, no tree is made from the layer list.
    static constexpr int kTooManyLayers = 3000;

    int size() const { return static_cast<int>(nodes_.size()); }
    bool empty() const { return nodes_.empty(); }
    LayerTreeNode* first() const { return top_.first; }

    /// Calls `enter(node, depth)` before and `leave(node, depth)` after each node's children; the top level has
    /// depth 0. `leave` may delete the node that it is given.
    template <class Enter, class Leave>
    void Walk(Enter enter, Leave leave) const;

    /// The same for a writer that has no use for a branch without an output layer. Such a branch may be left out.
    template <class Enter, class Leave>
    void WalkOutputs(const LayerList& layers, Enter enter, Leave leave) const;

    /// Adds a group, or a node named after `layer`, as the last child of `parent`.
    LayerTreeNode& AddLayerTreeChildNode(LayerTreeNode* parent, std::string_view text);
    LayerTreeNode& AddChildLayerNode(LayerTreeNode* parent, tag_LAYER_DATA& layer);

    /// The first node in tree order that stands for the layer; null when there is none.
    LayerTreeNode* FindLayerTreeNode(const tag_LAYER_DATA& layer) const;
    static bool HasSeveralNodes(const tag_LAYER_DATA& layer) { return layer.treeNodes_.size() > 1; }

    /// Makes the node, with all below it, the last child of `parent`. False when `parent` is the node or below it.
    bool MoveTreeNode(LayerTreeNode& node, LayerTreeNode* parent);

    /// Gives a layer that the tree lacks a top-level node of its name.
    void AttachLayerByName(tag_LAYER_DATA& layer);
    /// The layer's nodes take its present name.
    void RenameLayerNode(const tag_LAYER_DATA& layer);
    /// The layer's nodes become groups; with `deleteNode`, those without children go.
    void RemoveLayerNode(tag_LAYER_DATA& layer, bool deleteNode);

    /// Gives an empty tree one top-level node for each layer.
    void BuildLayerTree(const LayerList& layers);
    /// Sets every layer's `savedParent` from the tree.
    void SaveLayerParents(const LayerList& layers) const;
    /// Adds a node for each layer, below that of its `savedParent`. A link that would close a cycle is left out.
    void RestoreLayerParents(const LayerList& layers);

    /// Layer nodes take their layers' names, and the groups that the RenderWare reader named get the file's number.
    void RefreshLayerTreeTexts(int fileNumber);
    /// In an avatar, names each layer that is no body part after its parent node: "Arm_1", "Arm_2".
    void NameLayersAfterGroups(LayerList& layers);
    /// Drops the nodes of layers without geometry, lets each group's first leaf take its place, and removes the
    /// groups that remain.
    void CleanUpLayerTree();
    /// Removes every group; its children move to the end of its own siblings.
    void RemoveLayerGroups();

private:
    LayerTreeNode::Siblings& ChildrenOf(LayerTreeNode* parent) { return parent ? parent->children_ : top_; }
    void Link(LayerTreeNode& node, LayerTreeNode* parent);
    void Unlink(LayerTreeNode& node);
    void DeleteLeaf(LayerTreeNode& node);
    void PruneEmptyBranches();
    /// The nodes from the top level down to `node`.
    static std::vector<const LayerTreeNode*> Ancestry(const LayerTreeNode* node);
    static bool Precedes(const LayerTreeNode* a, const LayerTreeNode* b);

    PooledList<LayerTreeNode> nodes_;
    LayerTreeNode::Siblings top_;
    std::int64_t lastSequence_ = 0;
};

template <class Enter, class Leave>
void LayerTree::Walk(Enter enter, Leave leave) const {
    int depth = 0;
    for (LayerTreeNode* node = first(); node;) {
        enter(*node, depth);
        if (node->HasChildren()) {
            node = node->firstChild();
            ++depth;
            continue;
        }
        for (;; --depth) {
            LayerTreeNode* const sibling = node->nextSibling();
            LayerTreeNode* const parent = node->parent();
            leave(*node, depth);
            node = sibling ? sibling : parent;
            if (sibling || !parent) break;
        }
    }
}

template <class Enter, class Leave>
void LayerTree::WalkOutputs(const LayerList& layers, Enter enter, Leave leave) const {
    const tag_LAYER_DATA* sole = layers.soleOutput();
    if (!sole || HasSeveralNodes(*sole)) return Walk(enter, leave);
    const std::vector<const LayerTreeNode*> path = Ancestry(FindLayerTreeNode(*sole));
    int depth = 0;
    for (; depth < std::ssize(path); ++depth) enter(*path[depth], depth);
    while (--depth >= 0) leave(*path[depth], depth);
}

}  // namespace tsrn
