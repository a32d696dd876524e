/*
 * Turns flat outlines and their bevel profiles into solids in the model's main record list.
 * `PrepareExtrusion` has to run first: it moves the profiles into the default bevel set and keeps
 * the remaining records as outlines. `ExtrudeOutlines` can then run repeatedly, because it reads
 * the kept outlines and first deletes the solids of the last run, which it knows by their layer's
 * `extruded` flag. Each outline passes through `AddSolid`, which builds, cleans and, if its bevel
 * set asks for it, divides one solid over several layers. `FreeOutlineData` ends the cycle.
 */
#include "tools/extrusion/extrude.h"

#include "core/layer_names.h"
#include "core/name_index.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "processing/drawing/object_axes.h"
#include "processing/geometry_append.h"
#include "processing/vertex_set_index.h"
#include "processing/vertex_weld.h"
#include "tools/extrusion/solid.h"

namespace tsrn {
namespace {

/// By `SolidPart`.
constexpr std::array<std::string_view, 6> kPartSuffixes{"", "-up1", "-up2", "-low1", "-low2", "-bottom"};

bool IsNamed(const tag_LAYER_DATA* layer, std::string_view name) {
    return layer && EqualsNoCase(layer->name(), name);
}

/// Deletes the records on the layers of that name, and gives the steps of the first; none when there is no profile.
std::vector<BevelStep> TakeProfile(RecordList& records, std::string_view layerName) {
    std::vector<BevelStep> steps;
    for (tag_DXF_DATA& record : records) {
        if (!IsNamed(record.layer(), layerName)) continue;
        // The first record with at least two vertices supplies the steps. It yields at least one,
        // so an empty `steps` still means that none has been found.
        if (steps.empty() && record.vertexCount() > 1) steps = StepsOfProfile(record);
        record.layer()->hasData = record.layer()->output = false;
        records.Erase(record);
    }
    return steps;
}

// A half without a profile is switched off but still gets one step of nothing, so its list is not
// left empty.
void SetHalf(std::vector<BevelStep>& half, bool& on, std::vector<BevelStep> steps) {
    on = !steps.empty();
    half = on ? std::move(steps) : std::vector{BevelStep{}};
}

/// A boundary that is walked twice, as the bridge to a hole is, bounds nothing.
void DropDoubledEdges(Geometry& outline) {
    VertexSetIndex<2> known(outline.vertexCount(), outline.edgeCount());
    std::vector<int> walks(outline.edgeCount());
    for (tag_EDGE& edge : outline.edges) {
        // Ordering the ends makes the direction irrelevant: edges 3-7 and 7-3 get the same number,
        // its count reaches 2, and both are dropped.
        edge.work = known.Insert({std::min(edge.vertex0, edge.vertex1), std::max(edge.vertex0, edge.vertex1)}).number;
        ++walks[edge.work];
    }
    outline.edges.EraseIf([&](const tag_EDGE& edge) { return walks[edge.work] > 1; });
}

void AbsorbNewestMesh(RecordList& records, tag_DXF_DATA& previous) {
    tag_DXF_DATA& newest = *records.first();
    // The front record is still `previous` when the last outline left no solid behind, and then
    // there is nothing to join.
    if (&newest == &previous || newest.layer() != previous.layer() || !newest.IsMesh() || !previous.IsMesh()) return;
    AppendGeometry(previous, newest);
    records.Erase(newest);
}

/// An earlier extrusion's layer serves again, but not one that the file or the host has named so.
tag_LAYER_DATA& PartLayer(TTsrnBase& state, const std::string& wanted) {
    const LayerList& layers = state.model().layers;
    const auto isTaken = [&](const std::string& name) { return !MayClaimName(layers, name, NameOrigin::Cleaned); };
    int lastNumber = 0;
    const std::string name =
        isTaken(CutName(wanted)) ? NextNumberedName(wanted, lastNumber, 1, isTaken) : CutName(wanted);
    tag_LAYER_DATA* earlier = layers.Find(name);
    return earlier ? *earlier : state.AddLayer(name, NameOrigin::MadeUp);
}

}  // namespace

bool IsBevelLayer(const tag_LAYER_DATA* layer) {
    return IsNamed(layer, kUpperBevelLayer) || IsNamed(layer, kLowerBevelLayer);
}

std::vector<BevelStep> StepsOfProfile(const Geometry& profile) {
    std::vector<BevelStep> steps(std::max(profile.vertexCount() - 1, 1));
    for (int i = 1; i < profile.vertexCount(); ++i) {
        // Only differences count, so a profile may be drawn anywhere: the vertices (3, 1), (5, 6)
        // and (5, 10) give the steps (2, 5) and (0, 4).
        const Vec3 step = profile.vertices[i].position - profile.vertices[i - 1].position;
        steps[i - 1] = {.offset = step.x, .height = step.y};
    }
    return steps;
}

void TExtrude::AddHeightProfile(double height) {
    tag_LAYER_DATA& layer = state().AddLayer(kUpperBevelLayer, LayerReuse::ReuseExisting);
    layer.hasData = layer.output = true;
    tag_DXF_DATA& profile = state().AddGeometryRecord(&layer, RecordKind::Outline);
    // One step of offset 0 and the full height gives upright walls once `PrepareExtrusion` has
    // taken the profile.
    profile.AddVertex({});
    profile.AddVertex({0, height, 0});
    profile.AddEdge(0, 1);
}

void TExtrude::PrepareExtrusion() {
    RecordList& records = model().dxfDataList;
    for (tag_DXF_DATA& record : records) {
        if (state().Failed()) return;
        // Welding comes before the count, since it can leave an outline with fewer than two
        // vertices.
        if (record.entityCode == kClosedOutlineCode) WeldOutlineRecord(record);
        if (record.vertexCount() < 2) records.Erase(record);
    }
    if (state().Failed()) return;

    std::vector<BevelStep> upper = TakeProfile(records, kUpperBevelLayer);
    std::vector<BevelStep> lower = TakeProfile(records, kLowerBevelLayer);
    // The profiles have left the list by now, so they do not become outlines themselves.
    model().outlineDataList.Clear();
    model().outlineDataList.Append(records);
    // Without a profile the default set stays as it was. With only one, the other half is switched
    // off below.
    if (upper.empty() && lower.empty()) return;

    tag_BEVEL_SET& set = model().defaultBevelSet;
    SetHalf(set.upper, set.upperOn, std::move(upper));
    SetHalf(set.lower, set.lowerOn, std::move(lower));
    set.topCap = set.bottomCap = true;
    state().RemoveUnusedLayers();
}

void TExtrude::WeldOutlineRecord(tag_DXF_DATA& record) {
    constexpr double kSamePlace = 1e-12;
    // Edges are compared by vertex number, so the two walks along a bridge match only after their
    // coincident ends have become one vertex.
    WeldVertices(record, {kSamePlace, kSamePlace, kSamePlace});
    DropDoubledEdges(record);
    record.entityCode = 0;
    state().CleanGeometryRecord(record);
}

void TExtrude::ExtrudeOutlines(Solids solids) {
    const ScopedHourglass hourglass(state());
    for (tag_DXF_DATA& record : model().dxfDataList) {
        // The parts of a divided solid go as well, because `DivideSolid` marks their layers too.
        if (!record.layer() || record.layer()->extruded) model().dxfDataList.Erase(record);
    }

    const RecordList& outlines = model().outlineDataList;
    for (int number = 1; const tag_DXF_DATA& outline : outlines) {
        state().ShowStatusText(fmt::format("Extruding {:4} of {}", number++, outlines.size()),
                               StatusMode::OncePerSecond);
        if (state().Failed()) break;
        // Has to be read before `AddSolid`, which puts a newer record at the front. It is null
        // while the list is empty.
        tag_DXF_DATA* const previous = model().dxfDataList.first();
        if (outline.layer()) AddSolid(outline);
        if (solids == Solids::Joined && previous) AbsorbNewestMesh(model().dxfDataList, *previous);
    }
    // After a failure the model goes unmeasured, but the layers are still counted and the status
    // text is cleared.
    if (!state().Failed()) MeasureSolids();
    state().CountLayerData();
    state().ClearStatusText();
}

void TExtrude::AddSolid(const tag_DXF_DATA& outline) {
    const tag_BEVEL_SET& set = outline.layer()->bevelSet ? *outline.layer()->bevelSet : model().defaultBevelSet;
    Geometry geometry = BuildSolid(outline, set);
    tag_DXF_DATA& solid =
        state().AddGeometryRecord(outline.layer(), geometry.faces.empty() ? RecordKind::Outline : RecordKind::Mesh);
    solid.geometry() = std::move(geometry);
    outline.layer()->extruded = true;
    if (outline.extrusion) ApplyExtrusion(solid, *outline.extrusion);
    solid.pen = outline.pen;
    solid.entityCode = outline.entityCode;

    // Rings and points of a solid may coincide, so the clean-up has to merge them whatever the
    // options say. Both options get their old values back on return.
    const ScopedValue removeFaces(state().options.cleanup.removeDuplicateFaces, true);
    const ScopedValue mergeVertices(state().options.cleanup.mergeVertices, true);
    state().CleanGeometryRecord(solid);
    // Dividing after the clean-up means that a part whose faces have all vanished claims no layer.
    if (set.divide) DivideSolid(solid);
    if (solid.edges.empty()) model().dxfDataList.Erase(solid);
}

void TExtrude::DivideSolid(tag_DXF_DATA& solid) {
    std::array<bool, kPartSuffixes.size()> present{};
    for (const tag_CONNECT& face : solid.faces) present[face.part] = true;
    if (std::ranges::count(present, true) < 2) return;

    const tag_LAYER_DATA& source = *solid.layer();
    std::array<tag_LAYER_DATA*, kPartSuffixes.size()> layers{};
    for (std::size_t part = 0; part < layers.size(); ++part) {
        // The top cap has no suffix, so its entry stays null and it gets no layer of its own. A
        // solid with parts 0, 1 and 5 asks for just two layers, ending in `-up1` and `-bottom`.
        if (!present[part] || kPartSuffixes[part].empty()) continue;
        tag_LAYER_DATA& layer = PartLayer(state(), source.name() + std::string(kPartSuffixes[part]));
        layer.NoteGeometryFrom(source);
        layer.extruded = true;
        layer.material = source.material;
        layers[part] = &layer;
    }
    for (tag_CONNECT& face : solid.faces) face.faceLayer = layers[face.part];
    state().SplitRecordByFaceLayer(solid);
}

void TExtrude::MeasureSolids() {
    state().CalculateExtents();
    state().CalculateCenter();
    state().UpdateViewCentre();
    state().UpdateHasQuadsFlag();
    state().DeleteEmptyLayers();
    state().SortLayerNames();
    state().RefreshLayerList();
}

std::unique_ptr<tag_BEVEL_SET> TExtrude::NewBevelSet() const {
    auto set = std::make_unique<tag_BEVEL_SET>(model().defaultBevelSet);
    set->divide = false;
    set->ghostOutline = {};
    return set;
}

void TExtrude::FreeOutlineData() {
    model().outlineDataList.Clear();
    for (tag_LAYER_DATA& layer : model().layers) {
        layer.bevelSet.reset();
        // Solids already in the main list no longer count as earlier results, so a later
        // `ExtrudeOutlines` leaves them there.
        layer.extruded = false;
    }
    model().defaultBevelSet.ghostOutline = {};
}

}  // namespace tsrn
