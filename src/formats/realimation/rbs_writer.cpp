/*
 * Writes the model's layers as a scene file that the record reader can take in again. A layer
 * yields a material, an instance and an object, and several layers also get a group object that
 * owns their instances; light, lighting, camera and view follow. Records refer to each other by
 * ids worked out from the layer count alone, so one can name another that is written later. Counts
 * stand before their data, which is why a layer's records are gathered and counted before they are
 * written.
 */
#include <algorithm>

#include "core/axes.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/realimation/rbs_engine.h"
#include "formats/realimation/rbs_layout.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/mesh/whole_model_steps.h"
#include "io/output_file.h"
#include "processing/face_normals.h"

namespace tsrn::realimation {
namespace {

struct FixedMaterial {
    std::string_view name;
    Rgb8 color;
};

/// Every file starts with these, whose ids count from 1.
constexpr FixedMaterial kFixedMaterials[] = {
    {"White", {255, 255, 255}}, {"Red", {255, 0, 0}}, {"Green", {0, 255, 0}}, {"Blue", {0, 0, 255}}};

constexpr Rgb8 kLandscapeColor{208, 192, 176};

/// The ids of one file. Each layer has a material, an instance and an object; several layers also have a group.
struct RecordIds {
    static constexpr int kFirstMaterial = 13;
    static constexpr int kView = 20;

    int layerCount;

    bool HasGroup() const { return layerCount > 1; }
    int Material(int layer) const { return kFirstMaterial + layer; }
    // With 2 layers, the materials are 13 and 14, the instances 15 and 16 below the top one 17,
    // the objects 18 and 19 below the top one 20, and light, lighting and camera 21 to 23. With 1
    // layer, the top instance and object are the layer's own, 14 and 15, and the light is 16.
    int Instance(int layer) const { return Material(layerCount) + layer; }
    int TopInstance() const { return Instance(HasGroup() ? layerCount : 0); }
    int Object(int layer) const { return TopInstance() + 1 + layer; }
    int TopObject() const { return Object(HasGroup() ? layerCount : 0); }
    int Light() const { return TopObject() + 1; }
    int Lighting() const { return Light() + 1; }
    int Camera() const { return Lighting() + 1; }
};

/// A layer's colour is kept apart from those of the fixed materials.
Rgb DistinctColor(const Rgb& color) {
    Rgb8 bytes = ToRgb8(color);
    if (std::ranges::count(kFixedMaterials, bytes, &FixedMaterial::color) != 0) {
        // White becomes 254, 254, 254 and red 254, 0, 0. A component of 0 is left alone, as it
        // would wrap round to 255.
        for (std::uint8_t* component : {&bytes.r, &bytes.g, &bytes.b}) {
            if (*component != 0) --*component;
        }
    }
    return ToRgb(bytes);
}

constexpr std::size_t kMaxNameLength = 78;
/// Leaves room for a prefix, so that the names of materials stay apart too.
constexpr ExportNameRules kNameRules{.maxLength = kMaxNameLength - std::string_view("MAT_").size()};

// An export name within the limit of 74 fits into the 78 characters along with its prefix of 4.
// The cut is for the scene name, to which that limit is not applied.
std::string NameWithPrefix(std::string_view prefix, std::string_view name) {
    return fmt::format("{}{}", prefix, name).substr(0, kMaxNameLength);
}

class SceneWriter {
public:
    /// `grid` is null unless the one layer is a landscape.
    SceneWriter(TTsrnBase& state, OutputFile& out, std::vector<const tag_LAYER_DATA*> layers,
                const LandscapeOutput* grid)
        : state_(state), out_(out), layers_(std::move(layers)), grid_(grid), ids_{static_cast<int>(layers_.size())} {}

    void Write(std::string_view sceneName) {
        out_.Put(kFileHeader);
        Integers(kVersion, kRevision);
        WriteName("File produced by " + state_.options.producedBy);

        // Materials have to precede the objects, because the reader resolves the material of a
        // polygon as soon as it meets it.
        WriteMaterials();
        for (int k = 0; k < ids_.layerCount; ++k)
            WriteInstance(ids_.Instance(k), layers_[k]->exportName, ids_.Object(k));
        if (ids_.HasGroup()) WriteInstance(ids_.TopInstance(), sceneName, ids_.TopObject());
        for (int k = 0; k < ids_.layerCount && !state_.Failed(); ++k) WriteObject(k);
        if (ids_.HasGroup()) WriteGroup(sceneName);

        WriteLight();
        WriteLighting();
        WriteCamera();
        WriteView();
    }

private:
    template <class... Values>
    void Integers(Values... values) {
        out_.Le<std::int32_t>(values...);
    }
    template <class... Values>
    void Floats(Values... values) {
        out_.Le<float>(values...);
    }
    void ZeroWords(std::size_t count) { out_.WriteZeros(count * kWordSize); }
    void WriteColor(const Rgb& color) { Floats(color.r, color.g, color.b); }
    // Expects model axes and converts them here, so callers must not do so themselves.
    void WriteVector(const Vec3& vector) {
        const auto [x, y, z] = FromModelAxes(vector, kAxes);
        Floats(x, y, z);
    }

    void WriteQuoted(std::string_view text) { out_.Put('"', text, '"'); }
    void WriteName(std::string_view name) {
        // The length is one more than the text: for ABC it is 4, and the reader then looks for the
        // closing quote from the fourth character on, exactly where it stands. An empty name thus
        // has length 1; a 0 would tell the reader that no quotes follow.
        Integers(name.size() + 1);
        WriteQuoted(name);
    }
    void WriteHead(std::string_view keyword, int id, std::string_view name) {
        WriteQuoted(keyword);
        Integers(id);
        WriteName(name);
    }

    void WriteMaterials() {
        tag_MATERIAL fixed;
        fixed.ambientFraction = fixed.diffuseFraction = 0.3f;
        fixed.shininess = 0.05f;
        int id = 0;
        for (const auto& [name, color] : kFixedMaterials) WriteMaterial(++id, name, ToRgb(color), fixed);

        for (int k = 0; k < ids_.layerCount; ++k) {
            // A copy, so that the landscape's colour and diffuse fraction do not change the layer
            // itself.
            tag_MATERIAL material = layers_[k]->material;
            if (grid_) {
                material.baseColor = ToRgb(kLandscapeColor);
                material.diffuseFraction = 1;
            }
            WriteMaterial(ids_.Material(k), NameWithPrefix("MAT_", layers_[k]->exportName),
                          DistinctColor(material.baseColor), material);
        }
    }

    void WriteMaterial(int id, std::string_view name, const Rgb& color, const tag_MATERIAL& material) {
        WriteQuoted("MATERIAL");
        Integers(id);
        WriteColor(color);
        WriteColor(material.secondColor);
        Floats(material.ambientFraction, material.diffuseFraction, material.specularFraction,
               material.shininess * kShininessScale, material.transparency);
        // The first zero is the count of an empty list and the second a word of its own; the
        // reader passes over both to reach the name.
        ZeroWords(2);
        WriteName(name);
    }

    void WriteInstance(int id, std::string_view name, int objectId) {
        constexpr float kAnyDistance = 1e20f;
        WriteHead("INSTANCE", id, NameWithPrefix("PLA_", name));
        // A single word, then a list of one object. The four floats after it are the 16 bytes that
        // the reader skips behind an object's id.
        Integers(1, 1, objectId);
        Floats(kAnyDistance, 0, kAnyDistance, 0);
        for (const Matrix4::Row& row : Matrix4().rows) Floats(row[0], row[1], row[2], row[3]);
        Integers(0, 0, 1, 0, 0);
    }

    void WriteObject(int k) {
        WriteHead("OBJECT", ids_.Object(k), layers_[k]->exportName);
        grid_ ? WriteGrid(ids_.Material(k)) : WriteRecords(*layers_[k], ids_.Material(k));
        // Two empty lists, which the reader expects after the polygons: one of 44-byte blocks and
        // one of child instances.
        ZeroWords(2);
        state_.CheckForUserAbort();
    }

    // A corner takes 24 bytes: its index, a normal and two zeros. With the two words before the
    // corners and the one after them, a triangle makes 84 bytes. `base` turns the index within a
    // record into one within the object.
    void WritePolygon(int material, std::span<const int> corners, const Vec3& normal = {}, int base = 0) {
        Integers(material, corners.size());
        for (const int corner : corners) {
            Integers(base + corner);
            WriteVector(normal);
            Floats(0, 0);
        }
        Integers(0);
    }

    void WriteRecords(const tag_LAYER_DATA& layer, int material) {
        std::vector<const Geometry*> records;
        int vertexCount = 0;
        int polygonCount = 0;
        // This pass alone decides which records are written. The passes below walk the same list,
        // so vertices, counts and bases agree.
        for (const tag_DXF_DATA& record : layer.records()) {
            if (!record.IsMesh() && !(record.IsOutline() && state_.options.writeLineRecords)) continue;
            records.push_back(&record);
            vertexCount += record.vertexCount();
            polygonCount += record.IsMesh() ? record.faceCount() : record.edgeCount();
        }

        Integers(vertexCount);
        for (const Geometry* record : records) {
            for (const tag_FVECTOR& vertex : record->vertices) WriteVector(state_.VertexToOutput(vertex.position));
        }
        Integers(polygonCount);
        // The records of a layer share one list of vertices. After a record of 8 vertices, corner
        // 2 of the next one is written as 10.
        int base = 0;
        for (const Geometry* record : records) {
            WritePolygons(*record, material, base);
            base += record->vertexCount();
        }
    }

    void WritePolygons(const Geometry& record, int material, int base) {
        for (const tag_CONNECT& face : record.faces) {
            WritePolygon(material, face.c, ToVec3(FaceNormalF(record, face)), base);
        }
        // The edges of a mesh are left out, as just its faces were counted. Those of an outline
        // become polygons of two corners with the default normal.
        if (record.IsMesh()) return;
        for (const tag_EDGE& edge : record.edges)
            WritePolygon(material, std::array{edge.vertex0, edge.vertex1}, {}, base);
    }

    void WriteGrid(int material) {
        Integers(grid_->vertexCount());
        grid_->WriteLandscapeVertices([&](const GridVertex& vertex) { WriteVector(vertex.position); });
        Integers(grid_->triangleCount());
        // The two triangles of a cell share the diagonal from nw to se and run round in the same
        // direction, so both face the same side.
        grid_->WriteLandscapeFaces([&](const GridCell& cell) {
            WritePolygon(material, std::array{cell.nw.number, cell.se.number, cell.sw.number});
            WritePolygon(material, std::array{cell.nw.number, cell.ne.number, cell.se.number});
        });
    }

    /// An object without vertices has its children in a second list.
    void WriteGroup(std::string_view name) {
        WriteHead("OBJECT", ids_.TopObject(), name);
        // No vertices, no blocks and an empty first list of children. The instances of the layers
        // then form the second list, which the reader prefers when it has entries.
        ZeroWords(3);
        Integers(ids_.layerCount);
        for (int k = 0; k < ids_.layerCount; ++k) Integers(ids_.Instance(k));
    }

    void WriteLight() {
        constexpr Vec3f kPosition{0.6f, 0.7f, -0.5f};
        // The unit vector from the position towards the origin: the position has length 1.0488,
        // and -0.6 / 1.0488 is -0.572.
        constexpr Vec3f kDirection{-0x1.24E6Fp-1f, -0x1.55B87Ep-1f, 0x1.E82D74p-2f};
        WriteHead("LIGHT", ids_.Light(), "Main View Light");
        Floats(1, 1, 1, 1, 0);
        for (const Vec3f& vector : {kPosition, kDirection}) Floats(vector.x, vector.y, vector.z);
        Floats(0, 1);
        // The first word completes the 56 bytes of settings after 13 floats, the second is the
        // count of an empty list, and the last two are the 8 bytes that end the record.
        ZeroWords(4);
    }

    void WriteLighting() {
        constexpr float kFogEnd = 10000;
        constexpr Rgb kAmbient{0.2f, 0.2f, 0.2f};
        WriteHead("LIGHTING", ids_.Lighting(), "Main View Atmospherics");
        Floats(0, 0, kFogEnd, 1);
        WriteColor(kAmbient);
        Floats(1, 1, 1, 1);
        Integers(1, ids_.Light());
    }

    void WriteCamera() {
        constexpr double kDistanceInSides = 1.5;
        constexpr float kFieldOfView = 0x1.7BC8Ap-1f;  // 42.5 degrees
        constexpr double kNearClip = 1;
        constexpr float kFarClip = 32767;
        const Vec3 size = state_.OutputSize();
        const double distance = kDistanceInSides * std::max({size.x, size.y, size.z});

        WriteHead("CAMERA", ids_.Camera(), "Main View Camera");
        // The camera stands off from the model's centre along the model's y axis, by 1.5 times the
        // longest side.
        WriteVector(state_.VertexToOutput(state_.model().center) - Vec3{0, distance, 0});
        // The near limit shrinks with small models so that it stays in front of them: a longest
        // side of 10 gives distance 15 and limit 1, a side of 1 gives 1.5 and 0.5.
        Floats(0, 0, 0, kFieldOfView, std::min(kNearClip, distance / 3), kFarClip);
        ZeroWords(10);
    }

    void WriteView() {
        constexpr int kWidth = 400, kHeight = 300, kLeft = 593, kTop = 44;
        WriteHead("VIEW", RecordIds::kView, "Main View");
        WriteColor(ToRgb(state_.colorMap[grid_ ? kColorShadedBackground : kColorSolidBackground]));
        Integers(kWidth, kHeight, 0, 0, kLeft, kTop, ids_.Lighting(), ids_.Camera());
        // With the colour and the eight integers, these words fill the 56 bytes that the reader
        // skips before the list of instances. That list holds the top instance alone, through
        // which the layers are reached.
        ZeroWords(3);
        Integers(1, ids_.TopInstance());
    }

    TTsrnBase& state_;
    OutputFile& out_;
    // Must stay declared before `ids_`, which takes the layer count from it: members are
    // initialised in the order of their declaration, and the constructor's parameter has been
    // moved from by then.
    const std::vector<const tag_LAYER_DATA*> layers_;
    const LandscapeOutput* grid_;
    const RecordIds ids_;
};

std::vector<const tag_LAYER_DATA*> FindWrittenLayers(TTsrnBase& state) {
    std::vector<const tag_LAYER_DATA*> layers;
    for (const OutputLayer& layer : CollectOutputLayers(state, state.model().dxfDataList)) {
        if (layer.HasFacesOrLines()) layers.push_back(&layer.layer);
    }
    return layers;
}

}  // namespace
}  // namespace tsrn::realimation

namespace tsrn {

void TRwrbs::Write(const std::string& path) {
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    if (state().Failed()) return;
    auto layers = grid ? std::vector<const tag_LAYER_DATA*>{&grid->layer()} : realimation::FindWrittenLayers(state());
    // An empty model ends here, silently or with a message, before the file is opened, so that no
    // output is begun without data.
    if (layers.empty() && !IsEmptyOutputAFailure(model())) return;
    if (layers.empty()) return state().ReportFailure("No data to write", "Write RBS File", MessageIcon::Information);

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing RealiMation 4.1 File");
    // Has to run before the writer, which builds the names of materials, instances and objects
    // from the export names.
    MakeUniqueExportNames(model().layers, realimation::kNameRules);
    realimation::SceneWriter(state(), *out, std::move(layers), grid ? &*grid : nullptr).Write(PathBaseName(path));
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
