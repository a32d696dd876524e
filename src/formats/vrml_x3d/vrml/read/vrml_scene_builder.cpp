/*
 * Turns the nodes of a VRML file, as they are opened and closed, into a flat list of scene nodes,
 * with pieces, matrices, lights and viewpoints in lists beside it. The stack open_ holds the nodes
 * not yet ended, and current_ the appearance and lists in force, which property nodes change and
 * geometry takes up. A group stands ahead of its content and its size spans all of it, so Use can
 * repeat a definition by copying a range. Each EndNode needs an earlier StartNode, whose entry it
 * takes off the stack.
 */
#include "formats/vrml_x3d/vrml/read/vrml_scene_builder.h"

#include "core/matrix.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/vrml_x3d/vrml/read/vrml_staging.h"

namespace tsrn::vrml {
namespace {

using Role = tag_VRML_NODE::Role;

// AddNode and CopyNodes both hold to this limit. A short file can reach it by nesting: if each
// definition uses the one before it twice, 22 steps already make over 4 million nodes.
constexpr int kMaxSceneNodes = 4'000'000;

// Definitions are stored, looked up and erased by this cut name, so two long names that differ
// only past the limit count as one.
std::string DefName(std::string_view name) {
    return std::string(name.substr(0, kMaxLayerNameLength));
}

// An absent field keeps the numbers passed in, while a field that is present but empty replaces
// them with none. The values are moved out, so a field can be taken only once.
SharedNumbers TakeNumbers(NodeFields& fields, std::string_view name, const SharedNumbers& absent) {
    FieldValue* value = fields.Find(name);
    return value ? SharedNumbers(std::move(value->reals)) : absent;
}

Matrix4 TransformMatrixOf(const NodeFields& fields) {
    constexpr int kOrder = 4;
    if (const auto values = fields.Reals("matrix"); values.size() >= kOrder * kOrder) {
        // The file's matrix acts on row vectors.
        Matrix4 matrix;
        for (int row = 0; row < 3; ++row) {
            // Transposes, since Matrix4 acts on column vectors: the file's translation, values 12
            // to 14, lands in column 3. The last row keeps its identity values.
            for (int column = 0; column < kOrder; ++column) matrix[row][column] = values[kOrder * column + row];
        }
        return matrix;
    }
    const Vec3 center = fields.Vector("center");
    const Vec3 scale = fields.Vector("scale", fields.Vector("scaleFactor", {1, 1, 1}));
    // The product acts from right to left: move the centre to the origin, scale along the turned
    // axes, rotate, then move back and translate. With centre 1 and scale 2 along x, a point at 3
    // goes to 2, then 4, then 5, while the centre stays at 1.
    return Mat4Translate(fields.Vector("translation") + center) * fields.Rotation("rotation") *
           fields.Rotation("scaleOrientation") * Mat4Scale(scale) * fields.Rotation("scaleOrientation", -1) *
           Mat4Translate(-center);
}

bool IsNearIdentity(const Matrix4& matrix) {
    constexpr double kTolerance = 1e-6;
    return std::ranges::equal(matrix.rows, Matrix4{}.rows, [](const auto& a, const auto& b) {
        return std::ranges::equal(a, b, [](double p, double q) { return std::abs(p - q) <= kTolerance; });
    });
}

}  // namespace

void SceneBuilder::StartNode(NodeKind kind, std::string_view defName) {
    OpenNode& node = open_.emplace_back(OpenNode{.kind = kind, .name = DefName(defName)});
    // Registered before its content is read but not yet complete, so a USE of the name inside its
    // own node finds it and does nothing. A repeated name replaces the earlier definition.
    if (!defName.empty()) definitions_[node.name] = node.definition = std::make_shared<Definition>(Definition{kind});
    if (IsGroup(kind) || kind == NodeKind::Shape) {
        node.node = AddNode(Role::Group);
        // Saved before the resets below, so that EndGroup can bring back the state from outside
        // the node.
        node.before = current_;
    }
    if (kind == NodeKind::Separator) {
        if (!current_.textureNameSet) current_.appearance.textureName.clear();
        current_.appearance.textureTransform = {};
        current_.lists.texCoordPoints = {};
    } else if (kind == NodeKind::Shape) {
        // Set after the Shape's own node was added, these defaults count as set inside it, and a
        // copy of the Shape keeps them.
        current_.appearance = {};
        SetSurface({.diffuseColor = {1, 1, 1}});
        SetTextureName({});
    } else if (IsGeometry(kind) && !IsVersionOne()) {
        current_.lists = {};
    }
}

void SceneBuilder::EndNode(NodeFields fields, bool closed) {
    const NodeKind kind = open_.back().kind;
    // Built while the Shape is still on the stack, so that the piece lands inside its group and
    // ExportName can see its name.
    if (closed && open_.back().geometryChild) BuildGeometry(*open_.back().geometryChild);
    OpenNode node = std::move(open_.back());
    open_.pop_back();

    // Groups are ended even when the file breaks off inside them, because their size must be set.
    // Other unclosed nodes are dropped.
    if (IsGroup(kind) || kind == NodeKind::Shape) {
        EndGroup(node, fields);
    } else if (!closed) {
        return;
    } else if (IsGeometry(kind)) {
        OfferGeometry({.kind = kind,
                       .name = node.name,
                       .definition = node.definition,
                       .fields = std::move(fields),
                       .lists = current_.lists});
    } else {
        EndProperty(kind, fields);
    }
    if (!node.definition) return;
    node.definition->complete = true;
    // Keeps the state just after a property node, from which Use later takes the part that fits
    // the node's kind.
    if (!IsGroup(kind) && !IsGeometry(kind) && kind != NodeKind::Shape) node.definition->left = current_;
}

int SceneBuilder::AddNode(Role role, std::size_t item) {
    if (nodeCount() >= kMaxSceneNodes) reading_.FailForMemory();
    scene_.nodes.push_back({.role = role, .item = static_cast<int>(item)});
    return nodeCount() - 1;
}

void SceneBuilder::EndGroup(const OpenNode& group, const NodeFields& fields) {
    CloseNode(group.node);
    // CloseNode comes first, as the size must be final before the node is used. Adding a node
    // while this reference is held could leave it dangling.
    tag_VRML_NODE& node = scene_.nodes[group.node];
    if (group.definition) group.definition->node = group.node;
    current_.lists.clockwise = group.before.lists.clockwise;

    if (group.kind == NodeKind::Shape) {
        current_ = group.before;
    } else if (group.kind == NodeKind::Separator) {
        // Its points stay where there were none before, for the sake of files that count on that.
        const SharedNumbers innerPoints = std::exchange(current_, group.before).lists.coordPoints;
        if (current_.lists.coordPoints.values().empty()) current_.lists.coordPoints = innerPoints;
    } else if (group.kind == NodeKind::Switch) {
        node.hidden = fields.Integer(IsVersionOne() ? "whichChild" : "whichChoice", -1) < 0;
    } else if (group.kind == NodeKind::Lod) {
        const int finest = group.node + 1;
        // Steps from level to level by size. With the Lod at 10 and levels at 11 (size 3) and 14
        // (size 2), 11 stays visible, 14 is hidden and the loop ends at 16.
        for (int level = finest; level < nodeCount(); level += scene_.nodes[level].size) {
            if (level != finest) scene_.nodes[level].hidden = true;
        }
    } else if (const auto matrix = group.kind == NodeKind::Transform ? AddMatrix(fields) : std::nullopt) {
        node.role = Role::Transform;
        node.item = static_cast<int>(*matrix);
    }
}

void SceneBuilder::EndProperty(NodeKind kind, NodeFields& fields) {
    GeometryLists& lists = current_.lists;
    switch (kind) {
        using enum NodeKind;
        case Coordinates: lists.coordPoints = TakeNumbers(fields, "point", lists.coordPoints); break;
        case Colors: lists.colorValues = TakeNumbers(fields, "color", lists.colorValues); break;
        case Normals: lists.normalVectors = TakeNumbers(fields, "vector", lists.normalVectors); break;
        case TexCoords: lists.texCoordPoints = TakeNumbers(fields, "point", lists.texCoordPoints); break;
        case FontStyle: lists.fontStyle = FontStyleOf(fields); break;
        case ShapeHints:
            if (fields.Find("vertexOrdering")) lists.clockwise = fields.Word("vertexOrdering") == "CLOCKWISE";
            break;
        case Material:
            SetSurface(SurfaceOf(fields));
            if (!IsVersionOne()) break;
            // A VRML 1.0 Material can list many emissive colours; they wait here as colour values
            // for the next face set.
            lists.colorValues = TakeNumbers(fields, "emissiveColor", lists.colorValues);
            if (!current_.textureNameSet) current_.appearance.textureName.clear();
            break;
        case Texture: EndTexture(fields); break;
        case TextureTransform: ReadTextureTransform(fields, current_.appearance.textureTransform); break;
        case Placement:
            if (const auto matrix = AddMatrix(fields)) AddNode(Role::Placement, *matrix);
            break;
        case Background: EndBackground(fields); break;
        case Viewpoint:
            // The size is read before the push, so it is the index that the new viewpoint is about
            // to get. Lights and pieces follow the same order.
            AddNode(Role::Viewpoint, scene_.viewpoints.size());
            scene_.viewpoints.push_back(ViewpointOf(fields));
            break;
        case DirectionalLight:
        case PointLight:
        case SpotLight:
            AddNode(Role::Light, scene_.lights.size());
            scene_.lights.push_back(LightOf(kind, fields, reading_.state.options.vrml));
            break;
        default: break;
    }
}

void SceneBuilder::EndTexture(const NodeFields& fields) {
    for (const FieldValue& value : fields.all()) {
        if (value.name == "image") {
            const std::string name = ReadInlineImage(reading_, value.integers, embeddedImageCount_);
            if (!name.empty()) SetTextureName(name);
        } else if (value.name == "url" || value.name == "filename") {
            // A field without any name only drops the mark. The old name stays in force until the
            // next Separator or VRML 1.0 Material clears it.
            current_.textureNameSet = false;
            if (!value.words.empty()) SetTextureName(value.words.front());
        }
    }
}

void SceneBuilder::EndBackground(const NodeFields& fields) {
    constexpr std::array kSides{"frontUrl", "rightUrl", "backUrl", "leftUrl", "topUrl", "bottomUrl"};
    // Only the first Background counts, even if it names no image. Images already present in the
    // model are kept.
    if (std::exchange(hasBackground_, true)) return;
    for (std::size_t side = 0; side < kSides.size(); ++side) {
        std::string& image = reading_.state.model().backgroundImages[side];
        if (image.empty()) image = fields.Word(kSides[side]).substr(0, kMaxPathLength);
    }
}

void SceneBuilder::SetSurface(const Surface& surface) {
    current_.appearance.surface = surface;
    // The node count serves as a time stamp, which CopyOfPiece compares with a group's index to
    // tell whether the surface was set inside that group.
    current_.appearance.surfaceSetAt = nodeCount();
}

void SceneBuilder::SetTextureName(std::string_view name) {
    current_.appearance.textureName = name.substr(0, kMaxPathLength);
    current_.appearance.textureSetAt = nodeCount();
    current_.textureNameSet = true;
}

std::optional<std::size_t> SceneBuilder::AddMatrix(const NodeFields& fields) {
    const Matrix4 matrix = TransformMatrixOf(fields);
    if (IsNearIdentity(matrix)) return std::nullopt;
    scene_.matrices.push_back(matrix);
    return scene_.matrices.size() - 1;
}

void SceneBuilder::OfferGeometry(PendingGeometry geometry) {
    if (open_.empty() || open_.back().kind != NodeKind::Shape) return BuildGeometry(geometry);
    // Within a Shape the geometry waits until the end, since the appearance may follow it in the
    // file. The first geometry wins and later ones are dropped.
    if (!open_.back().geometryChild) open_.back().geometryChild = std::move(geometry);
}

void SceneBuilder::BuildGeometry(const PendingGeometry& geometry) {
    if (geometry.isUse) return CopyNodes(*geometry.definition->node, geometry.name);
    if (reading_.Failed()) return;
    auto solid = solids_.Build({geometry.kind, geometry.fields, geometry.lists, current_.appearance});
    // The emissive colours of a VRML 1.0 Material serve one face set.
    if (geometry.kind == NodeKind::FaceSet) current_.lists.colorValues = {};
    if (!solid || !reading_.Spend(solid->cost)) return;

    const int node = AddNode(Role::Piece, scene_.pieces.size());
    scene_.pieces.push_back({std::move(solid), current_.appearance, ExportName(geometry), scene_.recordCounter++});
    // Without a piece the definition keeps no node, and Use then passes over it.
    if (geometry.definition) geometry.definition->node = node;
}

std::string SceneBuilder::ExportName(const PendingGeometry& geometry) {
    const std::string& defaultName = reading_.state.options.defaultLayerName;
    if (geometry.kind == NodeKind::Text) return defaultName;

    std::span<OpenNode> ancestors(open_);
    std::string_view ownName = geometry.name;
    // For these two kinds the innermost open node lends its name as the geometry's own, and the
    // search for a parent starts one level further out.
    if ((geometry.kind == NodeKind::Extrusion || geometry.kind == NodeKind::ElevationGrid) && !ancestors.empty()) {
        ownName = ancestors.back().name;
        ancestors = ancestors.first(ancestors.size() - 1);
    }
    // For a Shape directly inside a Transform named Car, the last two entries are the Transform
    // and the Shape, so the piece is called Car.
    if (!IsVersionOne() && ancestors.size() > 1 && !ancestors.last(2).front().name.empty()) {
        return ancestors.last(2).front().name;
    }
    if (!ownName.empty()) return std::string(ownName);
    if (ancestors.empty() || ancestors.back().name.empty()) return defaultName;

    OpenNode& parent = ancestors.back();
    // The first unnamed child takes the parent's name as it is, the next ones get numbers: Wheel,
    // Wheel-1, Wheel-2. The name is cut to leave room for the suffix.
    const std::string suffix = parent.childCount == 0 ? "" : fmt::format("-{}", parent.childCount);
    ++parent.childCount;
    return parent.name.substr(0, kMaxLayerNameLength - suffix.size()) + suffix;
}

void SceneBuilder::Use(std::string_view name) {
    const auto found = definitions_.find(DefName(name));
    if (found == definitions_.end() || !found->second->complete) return;
    const Definition& definition = *found->second;
    const InForce& left = definition.left;
    switch (definition.kind) {
        using enum NodeKind;
        case Group:
        case Separator:
        case Transform:
        case Shape: CopyNodes(*definition.node, DefName(name)); break;
        case LineSet:
            if (IsVersionOne()) break;
            [[fallthrough]];
        case Box:
        case Cone:
        case Cylinder:
        case Sphere:
        case FaceSet:
        case Text:
            // The shared definition goes along, so the pending geometry stays valid if the name is
            // redefined before the Shape ends.
            if (definition.node) OfferGeometry({.name = DefName(name), .definition = found->second, .isUse = true});
            break;
        case Appearance:
            SetTextureName(left.appearance.textureName);
            current_.appearance.textureTransform = left.appearance.textureTransform;
            [[fallthrough]];
        case Material: SetSurface(left.appearance.surface); break;
        case Coordinates: current_.lists.coordPoints = left.lists.coordPoints; break;
        case Colors: current_.lists.colorValues = left.lists.colorValues; break;
        case Normals: current_.lists.normalVectors = left.lists.normalVectors; break;
        case TexCoords: current_.lists.texCoordPoints = left.lists.texCoordPoints; break;
        case FontStyle: current_.lists.fontStyle = left.lists.fontStyle; break;
        default: break;
    }
}

void SceneBuilder::Undefine(std::string_view name) {
    definitions_.erase(DefName(name));
}

// Appends a copy of the node and its content. With first 5, size 3 and 20 nodes present, shift is
// 15 and nodes 5 to 7 become 20 to 22. The end is fixed beforehand, so the loop does not run into
// its own copies.
void SceneBuilder::CopyNodes(int first, const std::string& useName) {
    const int end = first + scene_.nodes[first].size;
    const int shift = nodeCount() - first;
    if (end + shift > kMaxSceneNodes) return reading_.FailForMemory();
    for (int index = first; index < end; ++index) {
        // Copied by value, because the push at the end of the loop may move the list's storage.
        tag_VRML_NODE node = scene_.nodes[index];
        // The flag came from where the original stood, such as a coarse Lod level, and does not
        // hold for the place of the USE.
        if (index == first) node.hidden = false;
        // The light is not repeated, but its node stays as an empty group, so that the copied
        // sizes still fit.
        if (node.role == Role::Light) node.role = Role::Group;
        if (node.role == Role::Viewpoint) reading_.Spend(ExpansionBudget::kLayerCost);
        if (node.role == Role::Piece && reading_.Spend(scene_.pieces[node.item].solid->cost)) {
            Piece copy = CopyOfPiece(scene_.pieces[node.item], first, shift);
            copy.exportName = useName;
            node.item = static_cast<int>(scene_.pieces.size());
            scene_.pieces.push_back(std::move(copy));
        }
        scene_.nodes.push_back(node);
    }
}

// What was set inside the copied nodes goes with them; the rest comes from the place of the USE.
Piece SceneBuilder::CopyOfPiece(const Piece& source, int first, int shift) const {
    Piece copy{.solid = source.solid, .appearance = current_.appearance};
    const tag_VRML_APPEARANCE& own = source.appearance;
    // For a group at 7, a surface set before it is stamped 7 or less, and one set inside 8 or
    // more. The stamp moves with the shift so that the test also works for a copy of the copy.
    if (own.surfaceSetAt > first) {
        copy.appearance.surface = own.surface;
        copy.appearance.surfaceSetAt = own.surfaceSetAt + shift;
    }
    // The source's texture also serves when the place of the USE has none, but then it does not
    // count as set inside the copy.
    if (own.textureSetAt > first || copy.appearance.textureName.empty()) {
        copy.appearance.textureName = own.textureName;
        if (own.textureSetAt > first) copy.appearance.textureSetAt = own.textureSetAt + shift;
    }
    return copy;
}

void SceneBuilder::Bundle(const std::function<void()>& read) {
    const int node = AddNode(Role::Group);
    read();
    CloseNode(node);
}

void SceneBuilder::Isolate(const std::function<void()>& read) {
    // The state in force is put back afterwards, so settings made by read do not reach later
    // nodes; with Bundle alone they do.
    const ScopedValue saved(current_);
    Bundle(read);
}

}  // namespace tsrn::vrml
