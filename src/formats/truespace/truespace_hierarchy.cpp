#include "formats/truespace/truespace_hierarchy.h"

#include <fmt/format.h>

#include <deque>
#include <map>

#include "core/avatar_tags.h"
#include "core/layer.h"

namespace tsrn::truespace {
namespace {

using Nodes = std::vector<tag_TS_NODE>;

/// Puts the meshes of each group below its lead: the first that is a body part, or else the first.
void GatherUnderLeads(Nodes& nodes) {
    std::map<int, std::vector<tag_TS_NODE*>> meshesOf;
    for (tag_TS_NODE& node : nodes) {
        if (node.layer && node.parentId != 0) meshesOf[node.parentId].push_back(&node);
    }
    for (const tag_TS_NODE& group : nodes) {
        if (group.layer) continue;
        const std::vector<tag_TS_NODE*> meshes = std::exchange(meshesOf[group.id], {});
        auto lead = std::ranges::find_if(
            meshes, [](const tag_TS_NODE* mesh) { return mesh->layer->material.avatarTag != kNoAvatarTag; });
        if (lead == meshes.end()) lead = meshes.begin();
        for (tag_TS_NODE* mesh : meshes) {
            if (mesh != *lead) mesh->parentId = (*lead)->id;
        }
    }
}

/// Removes, pass by pass, the groups that hold meshes and no groups. Their meshes go below the first mesh of the
/// parent group, if that held one when the pass began, and otherwise into the parent.
///
/// Looking at every node in every pass would take quadratic time on a deep tree. Where no two nodes share an id,
/// the same comes out because:
/// - siblings never part, so they are one `Family`, and moving them is one link, which `Resolve` follows at the end;
/// - only families without groups move, so a group's own `parentId` stays true, and a group can fall due only when the
///   last group in it goes, which is when `Dissolve` lists it for the next pass;
/// - the nodes lie in one vector in file order, so the lower address is the earlier node;
/// - all that a pass can change for a later group of the same pass is that its family gains a first mesh, and
///   `meshlessThroughPass` remembers that it had none when the pass began.
class GroupDissolver {
public:
    explicit GroupDissolver(Nodes& nodes) : nodes_(nodes), dissolved_(nodes.size()) {
        for (tag_TS_NODE& node : nodes) {
            lastOfId_[node.id] = &node;
            Family& family = FamilyOf(node.parentId);
            homes_.push_back(&family);
            if (node.layer) {
                if (!family.firstMesh) family.firstMesh = &node;
            } else {
                ++family.groupCount;
                if (node.id != 0) groupsOfId_[node.id].push_back(&node);
            }
        }
    }

    void Run() {
        std::vector<tag_TS_NODE*> due;
        for (const auto& [id, groups] : groupsOfId_) due.insert(due.end(), groups.begin(), groups.end());
        for (pass_ = 1; !due.empty(); ++pass_) {
            std::erase_if(due, [&](const tag_TS_NODE* group) {
                return FamilyOf(group->id).groupCount != 0 || !FamilyOf(group->id).firstMesh;
            });
            std::ranges::sort(due);
            for (const tag_TS_NODE* group : std::exchange(due, {})) Dissolve(*group, due);
        }

        Nodes kept;
        for (std::size_t i = 0; i < nodes_.size(); ++i) {
            if (!dissolved_[i]) kept.push_back({nodes_[i].id, Resolve(homes_[i])->parentId, nodes_[i].layer});
        }
        nodes_ = std::move(kept);
    }

private:
    /// The nodes of one parent id. They move together, by joining another family.
    struct Family {
        int parentId = 0;
        int groupCount = 0;
        const tag_TS_NODE* firstMesh = nullptr;
        int meshlessThroughPass = 0;  ///< The pass in which it got its first mesh; 0 when it had one from the start.
        Family* joined = nullptr;
    };

    Family& FamilyOf(int parentId) {
        Family*& family = familyOfId_[parentId];
        if (!family) family = &families_.emplace_back(Family{.parentId = parentId});
        return *family;
    }

    static Family* Resolve(Family* family) {
        for (; family->joined; family = family->joined) {
            if (family->joined->joined) family->joined = family->joined->joined;
        }
        return family;
    }

    void Dissolve(const tag_TS_NODE& group, std::vector<tag_TS_NODE*>& due) {
        dissolved_[&group - nodes_.data()] = true;
        Family& siblings = FamilyOf(group.parentId);
        const tag_TS_NODE* parent = group.parentId != 0 ? lastOfId_[group.parentId] : nullptr;
        const bool hasLead = parent && !parent->layer && siblings.firstMesh && siblings.meshlessThroughPass < pass_;
        MoveChildren(group.id, hasLead ? siblings.firstMesh->id : group.parentId);
        if (--siblings.groupCount > 0) return;
        const std::vector<tag_TS_NODE*> waiting = std::exchange(groupsOfId_[group.parentId], {});
        due.insert(due.end(), waiting.begin(), waiting.end());
    }

    void MoveChildren(int fromId, int toId) {
        Family& from = FamilyOf(fromId);
        Family& to = FamilyOf(toId);
        if (&from == &to || !from.firstMesh) return;
        if (!to.firstMesh) to.meshlessThroughPass = pass_;
        to.firstMesh = to.firstMesh ? std::min(to.firstMesh, from.firstMesh) : from.firstMesh;
        from.joined = &to;
        familyOfId_.erase(fromId);
    }

    Nodes& nodes_;
    std::vector<bool> dissolved_;
    std::deque<Family> families_;
    std::vector<Family*> homes_;  ///< Each node's first family.
    std::map<int, Family*> familyOfId_;
    std::map<int, const tag_TS_NODE*> lastOfId_;
    std::map<int, std::vector<tag_TS_NODE*>> groupsOfId_;
    int pass_ = 0;
};

/// A parent may come after its children. The first node of a cycle goes to the top level.
void AddTreeNodes(const Nodes& nodes, LayerTree& tree) {
    std::map<int, std::size_t> firstOfId;
    for (std::size_t i = 0; i < nodes.size(); ++i) firstOfId.try_emplace(nodes[i].id, i);

    std::vector<std::size_t> tops;
    std::vector<std::vector<std::size_t>> children(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const auto parent = firstOfId.find(nodes[i].parentId);
        const bool isTop = i == 0 || nodes[i].parentId == 0 || parent == firstOfId.end();
        (isTop ? tops : children[parent->second]).push_back(i);
    }

    std::vector<bool> added(nodes.size());
    const auto addBranch = [&](std::size_t top) {
        std::vector<std::pair<std::size_t, LayerTreeNode*>> queue{{top, nullptr}};
        for (std::size_t next = 0; next < queue.size(); ++next) {
            const auto [index, parent] = queue[next];
            if (added[index]) continue;
            added[index] = true;
            const tag_TS_NODE& node = nodes[index];
            LayerTreeNode& made = node.layer ? tree.AddChildLayerNode(parent, *node.layer)
                                             : tree.AddLayerTreeChildNode(parent, fmt::format("ID_{}", node.id));
            for (const std::size_t child : children[index]) queue.emplace_back(child, &made);
        }
    };
    std::ranges::for_each(tops, addBranch);
    for (std::size_t i = 0; i < nodes.size(); ++i) addBranch(i);
}

}  // namespace

void BuildLayerTree(Nodes nodes, LayerTree& tree) {
    for (tag_TS_NODE& node : nodes) {
        if (node.parentId == node.id) node.parentId = 0;
    }
    GatherUnderLeads(nodes);
    GroupDissolver(nodes).Run();
    AddTreeNodes(nodes, tree);
}

}  // namespace tsrn::truespace
