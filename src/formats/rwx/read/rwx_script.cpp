/*
 * Runs an RWX script line by line and builds a Scene from it. RunScript finds the first line to
 * obey and feeds the lines to the Interpreter, which looks the first word up among its handlers
 * and then among the material commands. The handlers share a current clump, a current layer and
 * stacks of saved state; block commands push and pop these, and vertex, face and solid commands
 * use the current values. Trouble stops the run, and what was built so far stays in the scene.
 */
#include "formats/rwx/read/rwx_script.h"

#include <algorithm>
#include <unordered_map>

#include "core/angles.h"
#include "core/matrix.h"
#include "core/state.h"
#include "formats/rwx/read/rwx_faces.h"
#include "formats/rwx/read/rwx_material_commands.h"
#include "formats/rwx/read/rwx_operands.h"
#include "formats/rwx/read/rwx_primitives.h"
#include "io/line_reader.h"
#include "processing/geometry_append.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::rwx {
namespace {

/// A part of the script's state that blocks save and restore.
template <class T>
class Saved {
public:
    explicit Saved(T initial = {}) : current(std::move(initial)) {}

    void Push(T next) { stack_.push_back(std::exchange(current, std::move(next))); }
    void Push() { Push(current); }
    /// The end of a block that was never begun changes nothing.
    void Pop() {
        if (stack_.empty()) return;
        current = std::move(stack_.back());
        stack_.pop_back();
    }
    /// Leaves all blocks.
    void Unwind() {
        while (!stack_.empty()) Pop();
    }

    T current;

private:
    std::vector<T> stack_;
};

enum class FaceCommand { None, Triangle, Polygon };

class Interpreter {
public:
    enum class Status { Running, Ended, Trouble };

    Interpreter(TTsrnBase& state, Scene& scene) : state_(state), scene_(scene) {}

    Status Run(std::string_view line) {
        operands_ = WordScanner(line, kOperandSeparators);
        std::string_view word = operands_.Word();
        // The collision command may be written as "#! Collision", which arrives as two words;
        // "#!Collision" in one word has an entry of its own among the handlers.
        if (word == "#!" && EqualsNoCase(operands_.PeekWord(), "Collision")) word = operands_.Word();
        if (const Handler handler = FindHandler(word)) {
            // A handler finds here the face command that came before it, or None if another
            // command stood in between. Lines whose word is unknown, such as comments, leave this
            // alone and do not part two faces.
            lastCommand_ = std::exchange(faceCommand_, FaceCommand::None);
            (this->*handler)();
        } else if (const MaterialCommand command = FindMaterialCommand(word)) {
            command(material_.current, operands_);
            // The cached layer was chosen for the old material.
            layer_ = nullptr;
            faceCommand_ = FaceCommand::None;
        }
        return status_;
    }

private:
    using Handler = void (Interpreter::*)();
    using MatrixState = Saved<Matrix4> Interpreter::*;

    static Handler FindHandler(std::string_view word);

    void ModelEnd() { status_ = Status::Ended; }

    void ClumpBegin() {
        // What the script sets up before its first ClumpBegin outside a clump applies to the
        // model. A ClumpBegin inside a prototype finds a clump and leaves the flag for later.
        if (!clump_ && std::exchange(firstClumpPending_, false)) scene_.modelMatrix = transform_.current;
        // The clump's matrix is composed from the enclosing block's transform and joint, so it
        // must be made before those are pushed and start again as identity.
        PushClump(NameInComment());
        transform_.Push({});
        joint_.Push({});
        material_.Push();
        collision_.Push();
        // Vertex numbers start again in a clump; its mesh is made when the first vertex comes.
        mesh_.Push(nullptr);
    }

    // "ClumpBegin #Layer: Wall" gives Wall. Other comments give a name only from "#pelvis" on,
    // which itself gives pelvis; before it, "#left" gives an empty name.
    std::string_view NameInComment() {
        const std::string_view comment = operands_.Word();
        if (EqualsNoCase(comment, "#Layer:")) return operands_.Word();
        if (EqualsNoCase(comment, "#pelvis")) scene_.avatarComments = true;
        return scene_.avatarComments && comment.starts_with('#') ? comment.substr(1) : std::string_view();
    }

    void ClumpEnd() {
        PopClump();
        transform_.Pop();
        joint_.Pop();
        material_.Pop();
        collision_.Pop();
        mesh_.Pop();
        // A transform block outside the clumps leaves its mesh in `mesh_`, and the Pop brings that
        // back. Without this line a later transform block could add to it.
        if (!clump_) mesh_.current = nullptr;
    }

    /// The block is a clump of its own, but its vertices are numbered on from those of the enclosing one.
    void TransformBegin() {
        PushClump({});
        transform_.Push({});
        collision_.Push();
    }

    void TransformEnd() {
        PopClump();
        transform_.Pop();
        collision_.Pop();
    }

    void PushClump(std::string_view name) {
        clump_ = &scene_.AddClump(clump_, name, clump_ ? ComposeMatrix() * joint_.current : Matrix4{});
        layer_ = nullptr;
    }

    void PopClump() {
        if (clump_) clump_ = clump_->parent;
        layer_ = nullptr;
    }

    void JointTransformBegin() { joint_.Push(); }
    void JointTransformEnd() { joint_.Pop(); }

    void MaterialBegin() { material_.Push(); }

    void MaterialEnd() {
        material_.Pop();
        layer_ = nullptr;
    }

    // The tag is held to the 16-bit range: 40000 becomes 32767. The pivot set along with it is
    // kept by ProtoInstance, which moves the pivot of a clump whose tag is 0.
    void Tag() {
        if (!clump_ || operands_.atEnd()) return;
        clump_->tag =
            static_cast<int>(std::min<std::int64_t>(TakeCount(operands_), std::numeric_limits<std::int16_t>::max()));
        clump_->pivot = TranslationOf(clump_->matrix);
    }

    void Collision() {
        if (!operands_.atEnd()) collision_.current = EqualsNoCase(operands_.Word(), "On");
        const Geometry* mesh = mesh_.current;
        if (mesh && !mesh->faces.empty()) mesh->faces[0].faceLayer->material.collision = collision_.current;
    }

    template <MatrixState Which>
    void Identity() {
        (this->*Which).current = {};
    }

    template <Matrix4 (*MakeStep)(const Vec3&)>
    void ApplyVector() {
        const auto v = TakeNumbers<3>(operands_);
        // The step is multiplied on from the right and so acts on points before the earlier ones:
        // after Translate 1 0 0 and Scale 2 2 2, x = 1 goes to 2 and then to 3.
        if (v) transform_.current = transform_.current * MakeStep({(*v)[0], (*v)[1], (*v)[2]});
    }

    template <MatrixState Which>
    void Rotate() {
        const auto numbers = TakeNumbers<4>(operands_);
        if (!numbers) return;
        const auto [x, y, z, degrees] = *numbers;
        Matrix4& matrix = (this->*Which).current;
        matrix = matrix * AxisAngleMatrix({x, y, z}, ToRadians(degrees));
    }

    /// The script gives the matrix column by column.
    template <MatrixState Which>
    void Transform() {
        constexpr int kSide = 4;
        const auto numbers = TakeNumbers<kSide * kSide>(operands_);
        if (!numbers) return;
        // Index 12 goes to row 0 of column 3, the translation. The fourth number of a column, such
        // as index 3, belongs to the last row and is passed over.
        for (int row = 0; row < kSide - 1; ++row) {
            for (int column = 0; column < kSide; ++column)
                (this->*Which).current[row][column] = (*numbers)[column * kSide + row];
        }
    }

    void Vertex() {
        if (!clump_) return;
        // In a transform block the enclosing clump's mesh is still current, so the vertex goes
        // there, though placed by the block's own matrix. This clump gets a mesh when none is
        // current.
        if (!mesh_.current) mesh_.current = &Provide(clump_->mesh);
        AddVertex(*mesh_.current, operands_, ComposeMatrix(), scene_.prelights);
    }

    void Triangle() { ReadFace(FaceCommand::Triangle, 3); }
    void Quad() { ReadFace(FaceCommand::Polygon, 4); }
    void Polygon() { ReadFace(FaceCommand::Polygon, TakeCount(operands_)); }

    void ReadFace(FaceCommand command, std::int64_t cornerCount) {
        faceCommand_ = command;
        std::swap(face_, previousFace_);
        if (!face_.Read(operands_, cornerCount) || !clump_ || !mesh_.current) return;
        tag_LAYER_DATA& layer = Layer();
        // The back of a face may go when duplicates are removed, so the layer is shown from both
        // sides. The face itself is still added here.
        if (state_.options.cleanup.removeDuplicateFaces && IsBackOfPreviousFace()) layer.material.doubleSided = true;
        const auto intake = intakes_.try_emplace(mesh_.current, state_, *mesh_.current).first;
        AddPolygon(intake->second, *mesh_.current, face_, layer);
    }

    // A polygon must list the corners exactly backwards: 4 3 2 1 after 1 2 3 4 counts, 3 2 1 4
    // does not. For a triangle the order is ignored, so 2 1 3 after 1 2 3 counts. Quad and Polygon
    // are the same command here and may follow each other.
    bool IsBackOfPreviousFace() const {
        const std::vector<int>& corners = face_.corners;
        const std::vector<int>& before = previousFace_.corners;
        if (faceCommand_ != lastCommand_ || corners.size() < 3) return false;
        if (faceCommand_ == FaceCommand::Polygon)
            return std::equal(corners.begin(), corners.end(), before.rbegin(), before.rend());
        return std::ranges::all_of(corners, [&](int corner) { return std::ranges::count(before, corner) > 0; });
    }

    template <PrimitiveKind Kind>
    void Solid() {
        const std::optional<Primitive> primitive = ReadPrimitive(Kind, operands_);
        if (!primitive || !clump_) return;
        // Paid before anything is built, so a solid beyond the budget costs no memory.
        if (!scene_.budget.Spend(primitive->FaceCount())) return GiveUp();
        Geometry solid = BuildPrimitive(*primitive);
        TransformGeometry(solid, ComposeMatrix());
        for (tag_CONNECT& face : solid.faces) face.faceLayer = &Layer();
        // Kept apart from the mesh, since these vertices would shift the numbers by which faces
        // name theirs.
        AppendGeometry(Provide(clump_->primitives), solid);
    }

    // Prototypes stand outside the clumps. Open blocks are closed first, and BeginPrototype comes
    // before PushClump, because clumps added after it belong to the prototype.
    void ProtoBegin() {
        if (clump_) return GiveUp();
        LeaveAllBlocks();
        scene_.BeginPrototype(operands_.Word());
        PushClump({});
        transform_.Push({});
        joint_.Push({});
        material_.Push();
    }

    void ProtoEnd() {
        scene_.EndPrototype();
        LeaveAllBlocks();
    }

    // Unwind brings back the values from outside the blocks, so the transforms and materials of
    // unclosed blocks do not leak into what follows. The mesh is reset to null instead, whatever
    // the outer value was.
    void LeaveAllBlocks() {
        transform_.Unwind();
        joint_.Unwind();
        material_.Unwind();
        mesh_ = Saved<ClumpMesh*>();
        clump_ = nullptr;
        layer_ = nullptr;
    }

    void ProtoInstance() {
        if (!clump_ || operands_.atEnd()) return;
        if (clump_->tag == 0) clump_->pivot = TranslationOf(ComposeMatrix());
        if (!scene_.InstancePrototype(operands_.Word(), *clump_, ComposeMatrix() * joint_.current, Layer())) GiveUp();
    }

    void GiveUp() { status_ = Status::Trouble; }

    Matrix4 ComposeMatrix() const { return clump_->matrix * transform_.current; }

    // The caller must have checked that there is a clump. The layer is looked up once and kept
    // until the clump or the material changes.
    tag_LAYER_DATA& Layer() {
        if (!layer_) layer_ = &scene_.GetMaterialLayer(*clump_, material_.current, collision_.current);
        return *layer_;
    }

    static ClumpMesh& Provide(std::unique_ptr<ClumpMesh>& mesh) {
        if (!mesh) mesh = std::make_unique<ClumpMesh>();
        return *mesh;
    }

    TTsrnBase& state_;
    Scene& scene_;
    Status status_ = Status::Running;
    WordScanner operands_{""};

    tag_RWX_CLUMP* clump_ = nullptr;   ///< Null outside every clump.
    tag_LAYER_DATA* layer_ = nullptr;  ///< That of the clump and the material, once a face has needed it.
    Saved<ClumpMesh*> mesh_;           ///< Whose vertices the faces name.
    std::unordered_map<const ClumpMesh*, PolygonIntake> intakes_;
    Saved<Matrix4> transform_;
    Saved<Matrix4> joint_;
    Saved<tag_RWX_MATERIAL> material_;
    Saved<bool> collision_{true};
    bool firstClumpPending_ = true;

    Face face_;
    Face previousFace_;
    FaceCommand faceCommand_ = FaceCommand::None;
    FaceCommand lastCommand_ = FaceCommand::None;
};

Interpreter::Handler Interpreter::FindHandler(std::string_view word) {
    using I = Interpreter;
    // The most frequent come first.
    static constexpr std::pair<std::string_view, Handler> kHandlers[] = {
        {"Vertex", &I::Vertex},
        {"Triangle", &I::Triangle},
        {"Quad", &I::Quad},
        {"Polygon", &I::Polygon},
        {"VertexExt", &I::Vertex},
        {"TriangleExt", &I::Triangle},
        {"QuadExt", &I::Quad},
        {"PolygonExt", &I::Polygon},
        {"Block", &I::Solid<PrimitiveKind::Block>},
        {"Cone", &I::Solid<PrimitiveKind::Cone>},
        {"Cylinder", &I::Solid<PrimitiveKind::Cylinder>},
        {"Disc", &I::Solid<PrimitiveKind::Disc>},
        {"Hemisphere", &I::Solid<PrimitiveKind::Hemisphere>},
        {"Sphere", &I::Solid<PrimitiveKind::Sphere>},
        {"ClumpBegin", &I::ClumpBegin},
        {"ClumpEnd", &I::ClumpEnd},
        {"TransformBegin", &I::TransformBegin},
        {"TransformEnd", &I::TransformEnd},
        {"JointTransformBegin", &I::JointTransformBegin},
        {"JointTransformEnd", &I::JointTransformEnd},
        {"MaterialBegin", &I::MaterialBegin},
        {"MaterialEnd", &I::MaterialEnd},
        {"ProtoBegin", &I::ProtoBegin},
        {"ProtoEnd", &I::ProtoEnd},
        {"ProtoInstance", &I::ProtoInstance},
        {"ProtoInstanceGeometry", &I::ProtoInstance},
        {"Identity", &I::Identity<&I::transform_>},
        {"IdentityJoint", &I::Identity<&I::joint_>},
        {"Translate", &I::ApplyVector<Mat4Translate>},
        {"Scale", &I::ApplyVector<Mat4Scale>},
        {"Rotate", &I::Rotate<&I::transform_>},
        {"RotateJoint", &I::Rotate<&I::joint_>},
        {"Transform", &I::Transform<&I::transform_>},
        {"TransformJoint", &I::Transform<&I::joint_>},
        {"Tag", &I::Tag},
        {"Collision", &I::Collision},
        {"#!Collision", &I::Collision},
        {"ModelEnd", &I::ModelEnd},
    };
    for (const auto& [name, handler] : kHandlers) {
        if (EqualsNoCase(word, name)) return handler;
    }
    return nullptr;
}

/// Passes over what precedes "ModelBegin". A script that begins a clump before that is run from its first line.
void FindStart(LineReader& lines) {
    // The search runs on a copy, so returning at ClumpBegin leaves `lines` at the very start.
    for (LineReader ahead = lines; const auto line = ahead.ReadFilledLine();) {
        if (StartsWithNoCase(*line, "ClumpBegin")) return;
        if (StartsWithNoCase(*line, "ModelBegin")) {
            lines = ahead;
            return;
        }
    }
    // With neither word there is no script to run, so the reader goes to the end.
    lines.Seek(std::string_view::npos);
}

}  // namespace

std::optional<int> RunScript(TTsrnBase& state, std::string_view text, Scene& scene) {
    LineReader lines(text, state);
    FindStart(lines);
    Interpreter interpreter(state, scene);
    while (const auto line = lines.ReadTextLine()) {
        const Interpreter::Status status = interpreter.Run(*line);
        if (status == Interpreter::Status::Trouble) return lines.lineNumber();
        if (status == Interpreter::Status::Ended) break;
    }
    return std::nullopt;
}

}  // namespace tsrn::rwx
