/*
 * Turns the parser's calls into a flat list of nodes in tree order, while `current_` holds the
 * properties in force at this point of the text. A node is pushed on `open_` at its start and
 * finished at its end, when its fields are known; only then is it settled what a group confines or
 * hides. Geometry becomes a source that can be shared, and a piece once its appearance is
 * complete. A DEF remembers its source or its range of nodes, and a USE offers that source again
 * or copies the range. Starts and ends must pair up, for nodes and definitions alike.
 */
#include "formats/vrml/read/vrml_scene_builder.h"

#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/vrml/read/vrml_staging.h"

namespace tsrn::vrml {
namespace {

using Role = tag_VRML_NODE::Role;
using Confines = tag_VRML_NODE::Confines;

constexpr int kMaxSceneNodes = 4'000'000;

// Names are cut alike at DEF and at USE, so two that differ only beyond this length are one name.
std::string DefName(std::string_view name) {
    return std::string(name.substr(0, kMaxComparedNameLength));
}

LayerName NamedAfter(std::string_view defName) {
    return {CutName(defName)};
}

// Answers for the children as a whole: 0 and 2 both show them, and picking one is not done here.
// With neither field given both count as -1, and the children are hidden.
bool ShowsChildren(const NodeFields& switchFields) {
    constexpr int kNoChild = -1;
    constexpr int kAllChildren = -3;  // Only in VRML 1.0.
    const int whichChild = switchFields.Integer("whichChild", kNoChild);
    return whichChild >= 0 || whichChild == kAllChildren || switchFields.Integer("whichChoice", kNoChild) >= 0;
}

/// Whether geometry gets the same texture coordinates under both.
bool MapsAlike(const tag_VRML_APPEARANCE& a, const tag_VRML_APPEARANCE& b) {
    const auto mapping = [](const tag_VRML_APPEARANCE& appearance) {
        const auto& [center, rotation, scale, translation] = appearance.textureTransform;
        return std::tuple(appearance.textureName.empty(), center, rotation, scale, translation);
    };
    return mapping(a) == mapping(b);
}

// Counts numbers and characters: 1000 reals and 200 integers make 1200 / 16 = 75. Fewer than 16 in
// all cost nothing.
std::uint64_t CostOfReadingAgain(const NodeFields& fields) {
    constexpr std::size_t kValuesPerUnit = 16;
    std::size_t count = 0;
    for (const FieldValue& value : fields.all()) {
        count += value.reals.size() + value.integers.size();
        for (const std::string& word : value.words) count += word.size();
    }
    return count / kValuesPerUnit;
}

// A full `matrix` field outweighs all others; one with fewer than 16 values is ignored.
Matrix4 TransformMatrixOf(const NodeFields& fields) {
    constexpr int kOrder = 4;
    if (const auto values = fields.Reals("matrix"); values.size() >= kOrder * kOrder) {
        // The file's matrix acts on row vectors.
        Matrix4 matrix;
        // Transposes: row 0, column 3 takes value 12, the x translation of a row-vector matrix.
        // The last row keeps its identity values.
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < kOrder; ++column) matrix[row][column] = values[kOrder * column + row];
        }
        return matrix;
    }
    const Vec3 center = fields.Vector("center");
    const Vec3 scale = fields.Vector("scale", fields.Vector("scaleFactor", {1, 1, 1}));
    // Acts on a point from right to left: the centre goes to the origin, the scale works along its
    // own axes, then come the rotation and the way back. With centre (1,0,0) and scale 2 the point
    // (2,0,0) becomes (1,0,0), (2,0,0) and at last (3,0,0).
    return Mat4Translate(fields.Vector("translation") + center) * fields.Rotation("rotation") *
           fields.Rotation("scaleOrientation") * Mat4Scale(scale) * fields.Rotation("scaleOrientation", -1) *
           Mat4Translate(-center);
}

// Compares each element by itself, so a shift of less than a millionth counts as none. A NaN makes
// the matrix differ.
bool IsNearIdentity(const Matrix4& matrix) {
    constexpr double kTolerance = 1e-6;
    return std::ranges::equal(matrix.rows, Matrix4{}.rows, [](const auto& a, const auto& b) {
        return std::ranges::equal(a, b, [](double p, double q) { return std::abs(p - q) <= kTolerance; });
    });
}

}  // namespace

void SceneBuilder::StartNode(NodeKind kind, std::string_view defName) {
    OpenNode& node = open_.emplace_back(OpenNode{.kind = kind, .name = DefName(defName)});
    // Comes before any node is added, so that the range of the definition begins with this node.
    node.definition = StartDefinition(node.name);
    if (IsGroup(kind) || kind == NodeKind::Shape) {
        node.node = AddNode(Role::Group);
        // Saved before the defaults of a Shape go in, so that the end of the group takes them back
        // too.
        node.before = current_;
    }
    if (kind == NodeKind::Shape) {
        // Put in force inside the Shape's group, so that a repeated Shape also begins with a
        // white, untextured surface.
        PutInForce([](InForce& now) { now.appearance = {.surface = {.diffuseColor = {1, 1, 1}}}; });
    } else if (IsGeometry(kind) && !IsVersionOne()) {
        // From version 2.0 on a geometry node has its own lists, and those of an earlier one must
        // not reach it. In 1.0 they carry over from the nodes before.
        current_.lists = {};
    }
}

void SceneBuilder::EndNode(NodeFields fields, bool closed) {
    const NodeKind kind = open_.back().kind;
    // Built while the Shape is still open, because the layer name is sought among the open nodes,
    // and before its group ends, because that takes the appearance away.
    if (closed && open_.back().geometryChild) BuildGeometry(*open_.back().geometryChild);
    // Popped before the geometry is offered, so that the top of the stack is then its parent.
    OpenNode node = std::move(open_.back());
    open_.pop_back();

    if (IsGroup(kind) || kind == NodeKind::Shape) {
        EndGroup(node, fields);
    } else if (closed && IsGeometry(kind)) {
        const auto source = std::make_shared<GeometrySource>(GeometrySource{kind, std::move(fields), current_.lists});
        // In 2.0 a USE shares the source. In 1.0 it repeats the nodes instead, and so takes the
        // piece as built.
        if (node.definition && !IsVersionOne()) node.definition->geometry = source;
        OfferGeometry({source, node.name});
    } else if (closed) {
        EndProperty(kind, fields);
    }
    // Comes last, so that the nodes added just above fall into the range.
    if (node.definition) EndDefinition(*node.definition);
}

int SceneBuilder::AddNode(Role role, std::size_t item) {
    // The node is added even after the failure, since callers index it at once.
    if (nodeCount() >= kMaxSceneNodes) reading_.FailForMemory();
    scene_.nodes.push_back({.role = role, .item = static_cast<int>(item)});
    return nodeCount() - 1;
}

// No node is added in here, so the reference to the group stays good throughout.
void SceneBuilder::EndGroup(const OpenNode& group, const NodeFields& fields) {
    CloseNode(group.node);
    tag_VRML_NODE& node = scene_.nodes[group.node];
    switch (group.kind) {
        using enum NodeKind;
        // What its children put in force goes on for the nodes after it.
        case Group: node.confines = Confines::Nothing; break;
        case Separator:
        case Shape: node.confines = Confines::Everything; break;
        case Switch:
            node.confines = ShowsChildren(fields) ? Confines::Nothing : Confines::Everything;
            if (!ShowsChildren(fields)) HideChildren(group.node, false);
            break;
        case Lod: HideChildren(group.node, true); break;
        case Transform:
            // A transform that does nothing stays a plain group and needs no matrix.
            if (const auto matrix = AddMatrix(fields)) {
                node.role = Role::Transform;
                node.item = static_cast<int>(*matrix);
            }
            break;
        default: break;
    }
    if (node.confines != Confines::Everything) return;

    // Its points stay where there were none before, for the sake of files that count on that.
    const SharedNumbers innerPoints = std::exchange(current_, group.before).lists.coordPoints;
    if (IsVersionOne() && current_.lists.coordPoints.values().empty()) current_.lists.coordPoints = innerPoints;
}

// Steps from child to child by their sizes, and runs to the end of the list, so it may be called
// only as the group ends. Properties are passed over and do not use up the place of the first: of
// a property, A and B, A is shown and B hidden.
void SceneBuilder::HideChildren(int group, bool keepsFirst) {
    for (int index = group + 1; index < nodeCount(); index += scene_.nodes[index].size) {
        tag_VRML_NODE& child = scene_.nodes[index];
        if (child.role != Role::Property) child.hidden = !std::exchange(keepsFirst, false);
    }
}

void SceneBuilder::EndProperty(NodeKind kind, NodeFields& fields) {
    switch (kind) {
        using enum NodeKind;
        case Coordinates: EndList(&GeometryLists::coordPoints, fields.Find("point")); break;
        case Colors: EndList(&GeometryLists::colorValues, fields.Find("color")); break;
        case Normals: EndList(&GeometryLists::normalVectors, fields.Find("vector")); break;
        case TexCoords: EndList(&GeometryLists::texCoordPoints, fields.Find("point")); break;
        case NormalBinding:
            PutInForce([binding = NormalBindingOf(fields)](InForce& now) { now.lists.normalBinding = binding; });
            break;
        case FontStyle: PutInForce([style = FontStyleOf(fields)](InForce& now) { now.lists.fontStyle = style; }); break;
        case ShapeHints: EndShapeHints(fields); break;
        case Material: EndMaterial(fields); break;
        case Texture: EndTexture(fields); break;
        case TextureTransform:
            PutInForce([fields](InForce& now) { ReadTextureTransform(fields, now.appearance.textureTransform); });
            break;
        case Placement:
            if (const auto matrix = AddMatrix(fields)) AddNode(Role::Placement, *matrix);
            break;
        case Background: EndBackground(fields); break;
        case Viewpoint:
            // The node is added first, because the present size is the place of the viewpoint that
            // follows. Lights and pieces do the same.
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

// A missing ordering leaves the direction as it was, and any word but CLOCKWISE means the other
// one. One-sidedness needs both a solid and a known ordering, so SOLID alone leaves the shape
// two-sided.
void SceneBuilder::EndShapeHints(const NodeFields& fields) {
    const std::string ordering(fields.Word("vertexOrdering"));
    const bool isSolid = fields.Word("shapeType") == "SOLID";
    PutInForce([=](InForce& now) {
        if (!ordering.empty()) now.lists.clockwise = ordering == "CLOCKWISE";
        now.lists.oneSided = isSolid && (ordering == "CLOCKWISE" || ordering == "COUNTERCLOCKWISE");
    });
}

// One that names no picture ends texturing.
void SceneBuilder::EndTexture(const NodeFields& fields) {
    std::string name;
    for (const FieldValue& value : fields.all()) {
        std::string given;
        if (value.name == "image") given = ReadInlineImage(reading_, value.integers, embeddedImageCount_);
        if (value.name == "url" || value.name == "filename") given = fields.Word(value.name).substr(0, kMaxPathLength);
        if (!given.empty()) name = given;
    }
    PutInForce([name](InForce& now) { now.appearance.textureName = name; });
}

void SceneBuilder::EndBackground(const NodeFields& fields) {
    constexpr std::array kSides{"frontUrl", "rightUrl", "backUrl", "leftUrl", "topUrl", "bottomUrl"};
    // Only the first background counts, even if it names no pictures. A side that the model
    // already has is kept.
    if (std::exchange(hasBackground_, true)) return;
    for (std::size_t side = 0; side < kSides.size(); ++side) {
        std::string& image = reading_.state.model().backgroundImages[side];
        if (image.empty()) image = fields.Word(kSides[side]).substr(0, kMaxPathLength);
    }
}

void SceneBuilder::EndMaterial(NodeFields& fields) {
    // The surface must be read first, as the next step moves the emissive numbers out of the
    // fields.
    PutInForce([surface = SurfaceOf(fields)](InForce& now) { now.appearance.surface = surface; });
    if (IsVersionOne()) EndList(&GeometryLists::colorValues, fields.Find("emissiveColor"));
}

void SceneBuilder::EndList(SharedNumbers GeometryLists::* list, FieldValue* value) {
    // Without the field the list in force stays; an empty field replaces it.
    if (!value) return;
    PutInForce([list, numbers = SharedNumbers(std::move(value->reals))](InForce& now) { now.lists.*list = numbers; });
}

// Acts at once, and is kept as a node only inside a DEF, since nothing else can be repeated by a
// USE. The function outlives the node it came from, so it has to capture by value.
void SceneBuilder::PutInForce(Property property) {
    property(current_);
    if (openDefinitionCount_ == 0) return;
    AddNode(Role::Property, properties_.size());
    properties_.push_back(std::move(property));
}

std::optional<std::size_t> SceneBuilder::AddMatrix(const NodeFields& fields) {
    const Matrix4 matrix = TransformMatrixOf(fields);
    if (IsNearIdentity(matrix)) return std::nullopt;
    scene_.matrices.push_back(matrix);
    return scene_.matrices.size() - 1;
}

// Outside a Shape the appearance is already settled, so the piece is made at once. Inside one it
// may still follow in the text, so the geometry waits for the end of the Shape; of several the
// first counts.
void SceneBuilder::OfferGeometry(PendingGeometry geometry) {
    if (open_.empty() || open_.back().kind != NodeKind::Shape) return BuildGeometry(geometry);
    if (!open_.back().geometryChild) open_.back().geometryChild = std::move(geometry);
}

void SceneBuilder::BuildGeometry(const PendingGeometry& geometry) {
    if (reading_.Failed()) return;
    GeometrySource& source = *geometry.source;
    UpdateSolid(source);
    // The emissive colours of a VRML 1.0 Material serve one face set.
    if (source.kind == NodeKind::FaceSet) current_.lists.colorValues = {};
    // Each use is paid for, even of a shared solid, as each may end in its own copy of the
    // records.
    if (!source.solid || !reading_.Spend(source.solid->cost)) return;

    AddNode(Role::Piece, scene_.pieces.size());
    // A USE is named after its own word and takes no layer number from the counter.
    if (geometry.isUse) return scene_.pieces.push_back({source.solid, current_.appearance, NamedAfter(geometry.name)});
    scene_.pieces.push_back({source.solid, current_.appearance, ExportName(geometry), scene_.recordCounter++});
}

// Builds on the first use, and again only when the texture mapping has changed. Pieces made before
// keep the former solid through their own pointer. Only a repeated build is charged here, and one
// that cannot be paid for leaves the source as it was.
void SceneBuilder::UpdateSolid(GeometrySource& source) {
    if (source.builtWith) {
        if (MapsAlike(*source.builtWith, current_.appearance)) return;
        if (!reading_.Spend(CostOfReadingAgain(source.fields))) return;
    }
    source.solid = solids_.Build({source.kind, source.fields, source.lists, current_.appearance});
    source.builtWith = current_.appearance;
}

LayerName SceneBuilder::ExportName(const PendingGeometry& geometry) {
    LayerName defaultName{reading_.state.options.defaultLayerName, NameOrigin::MadeUp};
    const NodeKind kind = geometry.source->kind;
    if (kind == NodeKind::Text) return defaultName;

    // A view of the open nodes, not a copy, so that the child count raised below lasts.
    std::span<OpenNode> ancestors(open_);
    std::string_view ownName = geometry.name;
    if ((kind == NodeKind::Extrusion || kind == NodeKind::ElevationGrid) && !ancestors.empty()) {
        // For these two kinds the Shape's name stands in for the geometry's own, and the search
        // for ancestors begins one level higher.
        ownName = ancestors.back().name;
        ancestors = ancestors.first(ancestors.size() - 1);
    }
    // The last open node is normally the Shape, so this is the group around it: under `DEF Arm
    // Transform` the layer is called Arm, whatever the geometry's own name.
    if (!IsVersionOne() && ancestors.size() > 1 && !ancestors.last(2).front().name.empty()) {
        return NamedAfter(ancestors.last(2).front().name);
    }
    if (!ownName.empty()) return NamedAfter(ownName);
    if (ancestors.empty() || ancestors.back().name.empty()) return defaultName;

    OpenNode& parent = ancestors.back();
    // The first child takes the bare name, later ones a number: Arm, Arm-1, Arm-2. The parent's
    // name is cut to leave room for the suffix.
    const std::string suffix = parent.childCount == 0 ? "" : fmt::format("-{}", parent.childCount);
    ++parent.childCount;
    return {parent.name.substr(0, kMaxLayerNameLength - suffix.size()) + suffix,
            suffix.empty() ? NameOrigin::Given : NameOrigin::MadeUp};
}

// Entered before its content is read. A later DEF of the same name takes its place in both maps,
// while the open node keeps its own pointer.
std::shared_ptr<Definition> SceneBuilder::StartDefinition(const std::string& name) {
    if (name.empty()) return nullptr;
    ++openDefinitionCount_;
    const auto definition = std::make_shared<Definition>(Definition{nodeCount()});
    anyDefinitions_.Replace(name, definition);
    return (*reading_.names)[name] = definition;
}

void SceneBuilder::EndDefinition(Definition& definition) {
    --openDefinitionCount_;
    definition.end = nodeCount();
}

// Names whatever `read` brings. If a geometry was already waiting in the open Shape, the one found
// afterwards is not the work of this call and must not be taken for it.
void SceneBuilder::Define(std::string_view name, const std::function<void()>& read) {
    const auto waitingGeometry = [&] {
        return !open_.empty() && open_.back().geometryChild ? open_.back().geometryChild->source : nullptr;
    };
    const bool hadGeometry = waitingGeometry() != nullptr;
    const std::shared_ptr<Definition> definition = StartDefinition(DefName(name));
    read();
    if (!definition) return;
    if (!hadGeometry) definition->geometry = waitingGeometry();
    EndDefinition(*definition);
}

// The names of the present text come first; failing that, a DEF from elsewhere in this read will
// do.
const Definition* SceneBuilder::FindDefinition(const std::string& name) const {
    if (const auto own = reading_.names->find(name); own != reading_.names->end()) return own->second.get();
    return anyDefinitions_.FindOrNull(name).get();
}

void SceneBuilder::Use(std::string_view name) {
    const std::string useName = DefName(name);
    const Definition* definition = FindDefinition(useName);
    if (!definition) return;
    if (definition->geometry) return OfferGeometry({.source = definition->geometry, .name = useName, .isUse = true});
    RepeatNodes(definition->first, definition->end, useName);
}

// The properties among the nodes act again, each until the group that confines it ends. So a copy has the material
// that it would have if its text stood in the place of the USE.
void SceneBuilder::RepeatNodes(int first, int end, const std::string& useName) {
    struct Confinement {
        int end = 0;
        InForce before;
    };
    // The whole copy is checked beforehand, so the loop cannot pass the limit halfway.
    if (nodeCount() + end - first > kMaxSceneNodes) return reading_.FailForMemory();
    std::vector<Confinement> open;
    for (int index = first; index < end; ++index) {
        // Taken by value, because adding the copy can move the list.
        tag_VRML_NODE node = scene_.nodes[index];
        // It was hidden by its place, which the copy does not share.
        if (index == first) node.hidden = false;
        // Saved before the node acts and given back after its last descendant: a group at 10 of
        // size 3 ends at 13, so its state returns once 12 is done.
        if (node.confines == Confines::Everything) open.push_back({index + node.size, current_});
        RepeatNode(node, useName);
        for (; !open.empty() && open.back().end == index + 1; open.pop_back()) current_ = std::move(open.back().before);
    }
}

// Adds exactly one node for each it is given, as the copied sizes are right only then. That is why
// a light, which is not to shine twice, turns into an empty group instead of being left out.
void SceneBuilder::RepeatNode(tag_VRML_NODE node, const std::string& useName) {
    if (node.role == Role::Property) properties_[node.item](current_);
    if (node.role == Role::Light) node.role = Role::Group;
    if (node.role == Role::Viewpoint) reading_.Spend(ExpansionBudget::kLayerCost);
    if (node.role == Role::Piece && reading_.Spend(scene_.pieces[node.item].solid->cost)) {
        // The copy shares the solid but wears the appearance in force at the USE.
        scene_.pieces.push_back({scene_.pieces[node.item].solid, current_.appearance, NamedAfter(useName)});
        node.item = static_cast<int>(scene_.pieces.size()) - 1;
    }
    scene_.nodes.push_back(node);
}

// The group confines placements only; properties set by `read` stay in force after it.
void SceneBuilder::Bundle(const std::function<void()>& read) {
    const int node = AddNode(Role::Group);
    read();
    CloseNode(node);
}

void SceneBuilder::Isolate(const std::function<void()>& read) {
    const ScopedValue saved(current_);
    // Kept as an index, since `read` adds nodes and may move the list.
    const int node = nodeCount();
    Bundle(read);
    scene_.nodes[node].confines = Confines::Everything;
}

// What is inside is still parsed, so its names can be used elsewhere, where the copy of the first
// node is shown again.
void SceneBuilder::Hide(const std::function<void()>& read) {
    const int node = nodeCount();
    Isolate(read);
    scene_.nodes[node].hidden = true;
}

}  // namespace tsrn::vrml
