/*
 * Matches the colours of cloud points to standard pens, and for a while swaps coloured clouds for
 * one layer per pen. The pens are expected to be in the cloud already when it is split, since
 * splitting only reads them. The split moves the original records to a private layer and copies
 * their points into new records; the destructor deletes those copies and hands the originals back
 * to their layers.
 */
#include "processing/writing/cloud_color_layers.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/model_change.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

/// Finds the nearest standard pen without trying all: each small cube of colours keeps the few that can be nearest.
class NearestPenIndex {
public:
    /// 0 for black, which is no pen.
    int Find(const Rgb8& color) {
        const Channels point = ChannelsOf(color);
        int cube = 0;
        // Reads the three cube coordinates as digits in base 32: the colour 200, 100, 50 lies in
        // cube 25, 12, 6, which has the index 25990.
        for (const int value : point) cube = cube * kCubesPerSide + value / kCubeSide;
        std::vector<int>& pens = candidates_[cube];
        // A cube's list is made when a colour first falls into it. A finished list holds at least
        // one pen, so an empty one means that it is still to be made.
        if (pens.empty()) pens = CandidatesAround(point);
        // Of equally near pens the lowest wins, as the candidates are in ascending order.
        return std::ranges::min(pens, {},
                                [&](int pen) { return Distance(pen, [&](int axis, int) { return point[axis]; }); });
    }

private:
    using Channels = std::array<int, 3>;

    static constexpr int kCubeSide = 8;
    static constexpr int kCubesPerSide = (kMaxColorByte + 1) / kCubeSide;

    static Channels ChannelsOf(const Rgb8& color) { return {color.r, color.g, color.b}; }

    /// The squared distance from a pen to the colour whose channels `other(axis, pen's value)` gives.
    template <class Other>
    int Distance(int pen, Other other) const {
        const Channels own = ChannelsOf(palette_[pen]);
        int sum = 0;
        for (int axis = 0; axis < std::ssize(own); ++axis) {
            const int difference = own[axis] - other(axis, own[axis]);
            sum += difference * difference;
        }
        return sum;
    }

    std::vector<int> CandidatesAround(const Channels& point) const {
        const auto low = [&](int axis) { return point[axis] / kCubeSide * kCubeSide; };
        const auto high = [&](int axis) { return low(axis) + kCubeSide - 1; };
        const auto nearest = [&](int axis, int value) { return std::clamp(value, low(axis), high(axis)); };
        const auto farthest = [&](int axis, int value) {
            return value < low(axis) + kCubeSide / 2 ? high(axis) : low(axis);
        };
        // The smallest distance within which some single pen reaches the whole cube. A pen whose
        // distance to even the nearest point of the cube exceeds it can't be nearest to any colour
        // inside, so it is left out below.
        int reach = Distance(0, farthest);
        for (int pen = 1; pen < kPenCount; ++pen) reach = std::min(reach, Distance(pen, farthest));
        std::vector<int> pens;
        for (int pen = 0; pen < kPenCount; ++pen) {
            if (Distance(pen, nearest) <= reach) pens.push_back(pen);
        }
        return pens;
    }

    const PenColorMap& palette_ = BuiltInColorMap();
    std::vector<std::vector<int>> candidates_{kCubesPerSide * kCubesPerSide * kCubesPerSide};
};

/// A name that no layer's name begins with.
std::string UnusedBaseName(const LayerList& layers) {
    std::string base = "Cloud_Color";
    const auto isTaken = [&](const tag_LAYER_DATA& layer) { return StartsWithNoCase(layer.name(), base); };
    // The test sees each new base, and ignores case. A layer "cloud_color_001" rules out
    // "Cloud_Color" but not "Cloud_Color_1", so the new layers would be named like
    // "Cloud_Color_1_007".
    for (int number = 1; std::any_of(layers.begin(), layers.end(), isTaken); ++number) {
        base = fmt::format("Cloud_Color_{}", number);
    }
    return base;
}

}  // namespace

tag_CLOUD_COLOR SetCloudColorPen(const TTsrnBase& state, const Rgb& color) {
    return {color, state.FindNearestPen(color, Palette::Standard)};
}

void FindCloudDxfPens(TTsrnBase& state, Geometry& cloud) {
    if (cloud.cloudColors.empty()) return;
    state.ShowStatusText("Finding DXF pens for point cloud.", StatusMode::OncePerSecond);

    NearestPenIndex index;
    const int penOfBlack = SetCloudColorPen(state, {}).pen;
    for (tag_CLOUD_COLOR& point : cloud.cloudColors) {
        const int pen = index.Find(ToRgb8(point.color));
        point.pen = pen != 0 ? pen : penOfBlack;
    }
    state.ClearStatusText();
}

// The records must leave shelter_ here, because it is destroyed as a member right after this body.
// An exception that escaped a destructor would end the program.
CloudColorLayers::~CloudColorLayers() {
    RunWithoutThrowing([&] { RestoreCloudColorLayers(); });
}

bool CloudColorLayers::SplitCloudsByColor() {
    tag_OBJECT_DATA& model = state_.model();
    if (model.hasLandscape || !state_.options.writePointRecords || !state_.options.splitCloudColors) return false;
    WithholdClouds();
    if (withheld_.empty()) return false;

    std::vector<Geometry> byPen(kPenCount);
    for (const auto& [record, layer] : withheld_) {
        for (int point = 0; point < record->vertexCount(); ++point) {
            const tag_CLOUD_COLOR* color = record->cloudColors.Get(point);
            // A point without a colour entry takes the pen of its layer. Clamping to at least 1
            // leaves the list of pen 0 empty.
            const int pen = std::clamp(color ? color->pen : layer->material.pen, 1, kPenCount - 1);
            byPen[pen].vertices.Append(record->vertices[point]);
        }
    }

    // With the room reserved, noting a layer below can't fail for lack of memory, so each one
    // added is known to the clean-up.
    colorLayers_.reserve(kPenCount);
    const std::string base = UnusedBaseName(model.layers);
    for (int pen = 0; pen < kPenCount; ++pen) {
        if (byPen[pen].vertices.empty()) continue;
        tag_LAYER_DATA& layer = state_.AddLayer(fmt::format("{}_{:03}", base, pen), LayerReuse::AlwaysNew);
        colorLayers_.push_back(&layer);
        layer.material.pen = pen;
        SetMaterialColor(layer.material, ToRgb(BuiltInColorMap()[pen]));
        layer.hasData = true;
        layer.output = true;
        auto record = std::make_unique<tag_DXF_DATA>();
        record->SetLayer(&layer);
        record->geometry() = std::move(byPen[pen]);
        model.dxfDataList.PushBack(std::move(record));
    }
    state_.CountLayerData();
    return true;
}

void CloudColorLayers::WithholdClouds() {
    for (tag_LAYER_DATA& layer : state_.model().layers.Outputs()) {
        if (layer.records().empty()) continue;
        for (tag_DXF_DATA& record : layer.records()) {
            if (!record.IsCloud() || record.cloudColors.empty()) continue;
            withheld_.emplace_back(&record, &layer);
            record.SetLayer(&shelter_);
        }
        // A layer that also has other records stays in the output with those. One that was empty
        // from the start was skipped above and keeps its flag.
        layer.output = !layer.records().empty();
    }
}

void CloudColorLayers::RestoreCloudColorLayers() {
    if (withheld_.empty()) return;
    const ModelChange change(state_.model());
    for (tag_LAYER_DATA* layer : colorLayers_) {
        state_.DeleteLayerRecords(*layer);
        state_.DeleteLayer(*layer);
    }
    for (const auto& [record, layer] : withheld_) {
        record->SetLayer(layer);
        // Only output layers were searched for clouds, so true is the value that each of these had
        // before.
        layer->output = true;
    }
    state_.CountLayerData();
}

}  // namespace tsrn
