/*
 * Writes the model as Lightscape text in one of two forms. A drawing gets a head with units and a
 * view, then the tables, then its entities after the last table; a block library gets a single
 * line as its head and puts the entities inside the one entry of its block table. Attributes,
 * layers and entities are tied together by the layers' export names, so these are made unique
 * before anything is written. Geometry comes either from the landscape grid or from the model's
 * records, never from both.
 */
#include <algorithm>
#include <unordered_set>
#include <vector>

#include "core/angles.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/lightscape/lightscape_engine.h"
#include "formats/lightscape/lightscape_entity.h"
#include "formats/lightscape/lightscape_fixed_texts.h"
#include "io/escape.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"
#include "io/textures/texture_list.h"
#include "io/textures/texture_search.h"

namespace tsrn {
namespace {

struct LengthUnit {
    std::string_view name;
    double meters;
};

// The option's number is the index into this table, and likewise into kTimeUnits, so a change of
// order changes what stored options mean.
constexpr LengthUnit kLengthUnits[] = {{"Millimeters", 0.001}, {"Centimeters", 0.01}, {"Meters", 1},
                                       {"Kilometers", 1000},   {"Inches", 0.0254},    {"Feet", 0.3048},
                                       {"Miles", 1609.344}};
constexpr std::string_view kTimeUnits[] = {"Seconds", "Minutes", "Hours"};
constexpr std::string_view kDefaultAttributeName = ".Default Attr";
constexpr std::string_view kDefaultLayerName = "0";
constexpr NumberFormat kNumber{.decimals = kMaxDecimals, .bareIntegers = true};

enum AttributeFlag : unsigned { kNoRefraction = 0x1, kTransparent = 0x8, kGlowing = 0x10, kHasTexture = 0x40 };

/// A number that names no unit stands for the default one.
template <class Unit, std::size_t Count>
const Unit& UnitOf(const Unit (&units)[Count], const LightscapeOptions& options, int LightscapeOptions::* option) {
    // The cast turns a negative number into a huge one, so a single comparison covers both ends.
    // With the seven length units, -1 and 7 both give the default unit.
    return units[static_cast<std::size_t>(options.*option) < Count ? options.*option : LightscapeOptions{}.*option];
}

std::string Joined(std::initializer_list<double> values, std::string_view separator = " ") {
    std::string text;
    for (const double value : values) text.append(text.empty() ? "" : separator).append(NumberToText(kNumber, value));
    return text;
}

/// A perspective view from the front that shows all of the box.
void WriteView(OutputFile& out, const Box& box) {
    constexpr double kFieldOfView = 60;
    constexpr double kAspect = 2.020618556701031;
    constexpr Vec3 kWeightsOfSortedSides{0.25, 0.3, 0.45};
    constexpr double kHalfSpanWithMargin = 0.6;
    constexpr double kNearShare = 0.4;
    constexpr double kFarShare = 1.6;

    const Vec3 center = box.Center();
    const Vec3 size = box.Size();
    std::array sides{std::abs(size.x), std::abs(size.y), std::abs(size.z)};
    // The window is kAspect times as wide as it is high, so height counts that much more. A box of
    // 1 by 1 by 4 has a span of about 8.08, not 4.
    const double span = std::max({sides[0], sides[1], sides[2] * kAspect});
    // Comes after the span, which needs the height still in its place at sides[2].
    std::ranges::sort(sides);
    const double zoom = std::tan(ToRadians(90 - kFieldOfView / 2));
    const double slope = std::tan(ToRadians(kFieldOfView / 2));
    // At this distance half the view's width is 0.6 of the span, a fifth more than the half span
    // it has to show. For a span of 10 the slope is 0.577 and the gap 10.39, which makes halfWidth
    // 2.4 on the near plane, clip 4.16 to 26.63 and the distance 15.39.
    const double gap = kHalfSpanWithMargin * span / slope;
    const double halfWidth = slope * kNearShare * gap;

    out.Put("\r\nLightscape View (V1)\r\n", "projection: perspective\r\n");
    // Measured from the center, so half the span leads to the front of the box and the gap goes on
    // from there.
    out.Line("distance: {}", kNumber(span / 2 + gap));
    out.Line("pan offset: 0, 0, 0");
    out.Line("aspect zoom size: {}",
             Joined({kAspect, zoom, DotProduct(kWeightsOfSortedSides, {sides[0], sides[1], sides[2]}) * zoom}));
    out.Line("center: {}", Joined({center.x, center.y, center.z}, ", "));
    out.Line("a i t: 0, 90, 0");
    out.Line("window: -{0} {0} -{1} {1}", kNumber(halfWidth), kNumber(halfWidth / kAspect));
    out.Line("clip: {}", Joined({kNearShare * gap, kFarShare * gap + span}));
    out.Line("\r\nMinExtents: {}", Joined({box.min.x, box.min.y, box.min.z}));
    out.Line("MaxExtents: {}", Joined({box.max.x, box.max.y, box.max.z}));
}

class LightscapeWriter {
public:
    // Keeps references to all its arguments, the path and the grid included, so they have to
    // outlive the writer.
    LightscapeWriter(TTsrnBase& state, OutputFile& out, const std::string& path,
                     const std::optional<LandscapeOutput>& grid)
        : state_(state), out_(out), path_(path), grid_(grid) {}

    void Write() {
        // Both guards last until the end of Write, so the view and all entities are written under
        // the same scale and origin. With feet and a scale of 1, the scale is 0.3048 meanwhile.
        const ScopedValue scale(state_.outputScale, state_.outputScale * lengthUnit_.meters);
        const ScopedValue origin(model_.outputOrigin);
        // WriteBlock states a base point of 0 0 0, so a centered block needs its geometry moved
        // instead.
        if (isLibrary_ && options_.centerBlock)
            model_.outputOrigin = Box{model_.extentsMin, model_.extentsMax}.Center();

        // TRwlp::Identify knows a library by this line with the texture table as the next filled
        // one, so no other text may come between them.
        isLibrary_ ? out_.Line("\r\nBlock Table: {}", OnOneLine(path_)) : WriteModelHead();
        WriteTable("Texture", "V3", "", [&] { WriteTextures(); });
        WriteTable("Attribute", "V7", isLibrary_ ? " Temp Attr Table" : " Local Attr DB", [&] { WriteAttributes(); });
        WriteTable("Layer", "V1", "", [&] { WriteLayers(); });
        WriteTable("Source", "V5", isLibrary_ ? " Temp Lamp Table" : " Local Source DB",
                   [&] { out_.Put("Light Units: SI\r\n", isLibrary_ ? "" : lightscape::kDefaultSources); });
        // A drawing gets this table too, but without entries; its entities follow further down.
        WriteTable("Block", "V5", "", [&] {
            if (isLibrary_) WriteBlock();
        });
        out_.EndLine();
        if (!isLibrary_) WriteEntities();
        out_.EndLine();
    }

private:
    void WriteModelHead() {
        out_.Line("\r\nLightscape Prep (V5)");
        out_.Line("\r\nModel File: {}", OnOneLine(path_));
        out_.Put("\r\n#Lightscape LVS Defaults (Version 10)\r\n", "\r\n# units\r\n");
        out_.Line("unitsLength:\t{}", lengthUnit_.name);
        out_.Line("unitsLight:\t{}", options_.americanLightUnits ? "AS" : "SI");
        out_.Line("unitsTime:\t{}", UnitOf(kTimeUnits, options_, &LightscapeOptions::timeUnit));
        out_.Put(lightscape::kDefaultsAfterUnits);
        WriteView(out_, {state_.VertexToOutput(model_.extentsMin), state_.VertexToOutput(model_.extentsMax)});
        out_.Put(lightscape::kNaturalLight);
    }

    template <class WriteEntries>
    void WriteTable(std::string_view kind, std::string_view version, std::string_view name, WriteEntries writeEntries) {
        // The reader compares this line as a whole with texts such as "Lightscape Layer Table
        // (V1)". A version it does not know would make it pass over the table.
        out_.Line("\r\nLightscape {} Table ({})", kind, version);
        out_.Line("\r\n{} Table:{}", kind, name);
        writeEntries();
        out_.Line("\r\nTable End");
    }

    bool IsTextured(const tag_LAYER_DATA& layer) const {
        // With a grid, only the grid's own layer can be textured, and it is told by its address.
        // Otherwise a layer needs texture coordinates besides the texture's name.
        return !layer.material.texture.empty() && (grid_ ? &layer == &grid_->layer() : layer.hasUV);
    }

    // Layer "0" is left out because a drawing writes that entry itself, bound to the default
    // attribute. A second one from the model would repeat the name.
    static bool HasTableEntries(const tag_LAYER_DATA& layer) { return layer.exportName != kDefaultLayerName; }

    void WriteTextures() {
        if (!state_.options.writeTextures) return;
        std::vector<std::string> wanted;
        for (const tag_LAYER_DATA& layer : model_.layers.Outputs()) {
            if (IsTextured(layer)) wanted.push_back(layer.material.texture.Path());
        }
        std::unordered_set<std::string> listed;
        for (const std::string& path : ListedTexturePaths(model_, wanted)) {
            const std::string name = state_.MakeTextureOutputPath(path_, ImageFileAt(path));
            // Different source images can end up under one output name, which is then listed only
            // once.
            if (!listed.insert(name).second) continue;
            out_.Line("\tTexture: {}", OnOneLine(name));
            out_.Put("\t\tFlags: 0x0\r\n", "\t\tFilters: 0 0\r\n");
        }
    }

    void WriteAttributes() {
        if (!isLibrary_) out_.Put(lightscape::kDefaultAttribute);
        for (const tag_LAYER_DATA& layer : model_.layers.Outputs()) {
            if (HasTableEntries(layer)) WriteAttribute(layer.exportName, layer.material, IsTextured(layer));
        }
    }

    void WriteAttribute(std::string_view name, const tag_MATERIAL& material, bool textured) {
        constexpr float kMaxRefraction = 2.5F;
        const auto [red, green, blue] = material.diffuseColor;
        const float luminosity = material.lightscape.luminosity;
        // The bits add up: a textured material with refraction 1, transparency 0.5 and no glow
        // gets 0x1 + 0x8 + 0x40 = 0x49.
        unsigned flags = 0;
        if (material.refraction <= 1) flags |= kNoRefraction;
        if (material.transparency > 0) flags |= kTransparent;
        if (luminosity > 0) flags |= kGlowing;
        if (textured) flags |= kHasTexture;

        out_.Line("\tAttr: {}", name);
        out_.Line("\t\tFlags: 0x{:x}", flags);
        out_.Line("\t\tDiffuse: {}", Joined({red, green, blue}));
        // The glow takes the diffuse colour, with the luminosity as the fourth number, where
        // ReadAttribute looks for it.
        out_.Line("\t\tGlow: {}", luminosity > 0 ? Joined({red, green, blue, luminosity}) : "0 0 0 0");
        out_.Line("\t\tK_dr: -1");
        out_.Line("\t\tK_sr: {}", kNumber(material.lightscape.specularReflection));
        out_.Line("\t\tK_dt: -1");
        out_.Line("\t\tK_st: {}", kNumber(material.transparency));
        // Only the upper end is limited: 3 is written as 2.5, and 1.5 stays.
        out_.Line("\t\tRefraction Index: {}", kNumber(std::min(material.refraction, kMaxRefraction)));
        out_.Line("\t\tBumpHeight: -0.75 BumpWidth: 40 BumpClamp: 1");
        out_.Line("\t\tNoiseMag: 0.4000000059604645 NoiseFreq: 1 NoiseLayers: 1");
        out_.Line("\t\tTexture: {}",
                  textured ? OnOneLine(state_.MakeTextureOutputPath(path_, material.texture)) : "_NIL");
        out_.Put("\t\tTexture Scale: 1\r\n", "\t\tTemplate Name: _NIL\r\n");
    }

    void WriteLayers() {
        if (!isLibrary_) WriteLayer(kDefaultLayerName, kDefaultAttributeName);
        for (const tag_LAYER_DATA& layer : model_.layers.Outputs()) {
            if (!HasTableEntries(layer)) continue;
            WriteLayer(layer.exportName, options_.defaultAttributes ? kDefaultAttributeName : layer.exportName);
        }
    }

    void WriteLayer(std::string_view name, std::string_view attribute) {
        out_.Line("\tLayer: {}", name);
        out_.Line("\t\tFlags: 0x2300");
        out_.Line("\t\tAttr: {}", attribute);
        out_.Line("\t\tFocus Point: 0 0 0");
    }

    void WriteBlock() {
        out_.Line("\tBlock: {}", OnOneLine(PathBaseName(path_)));
        out_.Put("\t\tFlags: 0x0\r\n", "\t\tBase Point: 0 0 0\r\n", "\t\tFocus Point: 0 0 0\r\n");
        WriteEntities();
    }

    void WriteEntities() {
        // The grid replaces the record lists altogether, so the code below runs only for a model
        // without landscape output.
        if (grid_) return grid_->WriteLandscapeFaces([&](const GridCell& cell) { WriteCell(cell); });
        const MeshLists lists(state_, model_.dxfDataList,
                              {.quads = QuadMode::Quads,
                               .cornerValues = {.uvs = true},
                               .textured = [&](const tag_DXF_DATA& record) { return IsTextured(*record.layer()); }});
        lists.WriteLayerFaceLists({}, [&](const ListedFace& face) { WritePolygon(face.polygon, face.layer); });
    }

    void WriteCell(const GridCell& cell) {
        const auto corner = [](const GridVertex& vertex) { return EntityCorner{vertex.position, vertex.uv}; };
        // The corners go round the cell; in another order the quad could cross itself. Their
        // positions are used as they are, while WritePolygon converts its own with VertexToOutput.
        const std::array corners{corner(cell.nw), corner(cell.ne), corner(cell.se), corner(cell.sw)};
        WriteLightscapeEntity(out_, corners, grid_->layer(), {kNumber, grid_->textured(), isLibrary_});
    }

    void WritePolygon(const WrittenPolygon& polygon, const tag_LAYER_DATA& layer) {
        // Has room for the largest polygon, but only the first polygon.size() corners are filled,
        // so only those may be passed on.
        std::array<EntityCorner, WrittenPolygon::kMaxCorners> corners;
        for (int k = 0; k < polygon.size(); ++k)
            corners[k] = {state_.VertexToOutput(polygon.position(k)), polygon.uv(k)};
        const bool textured = state_.options.writeTextures && IsTextured(layer);
        WriteLightscapeEntity(out_, std::span(corners).first(polygon.size()), layer, {kNumber, textured, isLibrary_});
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    const std::optional<LandscapeOutput>& grid_;
    // The members from here on are initialised from the ones above them: model_ and options_ from
    // state_, then isLibrary_ and lengthUnit_ from options_. Their order has to stay.
    tag_OBJECT_DATA& model_ = state_.model();
    const LightscapeOptions& options_ = state_.options.lightscape;
    const bool isLibrary_ = options_.blockLibrary;
    const LengthUnit& lengthUnit_ = UnitOf(kLengthUnits, options_, &LightscapeOptions::lengthUnit);
};

}  // namespace

void TRwlp::Write(const std::string& path) {
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    out->layout = {};
    state().ShowStatusText("Writing Lightscape File");
    // Has to come before the writer runs, as the tables use these names and HasTableEntries tests
    // them.
    MakeUniqueExportNames(model().layers, {.letterCase = NameCase::Upper});
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    LightscapeWriter(state(), *out, path, grid).Write();
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
