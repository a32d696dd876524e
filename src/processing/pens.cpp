/*
 * Matches colours with palette entries by their squared RGB distance and writes the result to
 * materials. AssignLayerDxfPens also stores colours in the working palette, which the other
 * methods read, so later matches depend on what it stored.
 */
#include "processing/pens.h"

#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

/// The pens that keep their colours when a model's own are stored in the palette.
constexpr int kReservedPens = 101;

}  // namespace

int Pens::FindNearestPen(const Rgb& color, Palette palette) const {
    const PenColorMap& colors = palette == Palette::Working ? state().colorMap : BuiltInColorMap();
    const Rgb8 wanted = ToRgb8(color);
    int nearest = 0;
    int nearestDistance = SquaredDistance(colors[0], wanted);
    for (int pen = 1; pen < kPenCount && nearestDistance != 0; ++pen) {
        const int distance = SquaredDistance(colors[pen], wanted);
        // An equal distance does not replace the earlier entry. A colour as near to entry 0 as to
        // a pen therefore ends with the default pen.
        if (distance >= nearestDistance) continue;
        nearest = pen;
        nearestDistance = distance;
    }
    return nearest != 0 ? nearest : ValidatePen(state().options.defaultPen);
}

void Pens::SetMaterialPen(tag_MATERIAL& material, int pen) const {
    // The number is validated before it serves as an index into the palette.
    material.pen = ValidatePen(pen);
    SetMaterialColor(material, ToRgb(state().colorMap[material.pen]));
}

void Pens::SetMaterialPenFromColor(tag_LAYER_DATA& layer) const {
    layer.material.pen = FindNearestPen(layer.material.diffuseColor);
}

void Pens::AssignLayerDxfPens() {
    PenColorMap& colors = state().colorMap;
    int firstFree = state().options.exactPenMatch ? kReservedPens : kPenCount;
    std::unordered_set<const tag_LAYER_DATA*> done;
    for (const tag_DXF_DATA& record : model().dxfDataList) {
        tag_LAYER_DATA* layer = record.layer();
        if (!layer || !done.insert(layer).second) continue;
        const Rgb8 color = ToRgb8(layer->material.diffuseColor);
        const auto takenEnd = colors.begin() + firstFree;
        // The search takes in the colours stored during this call, so two layers of one new colour
        // share a pen. The first new colour gets pen 101, the next 102; after 255 the nearest pen
        // has to do.
        if (firstFree < kPenCount && std::find(colors.begin(), takenEnd, color) == takenEnd) {
            colors[firstFree] = color;
            layer->material.pen = firstFree++;
        } else {
            SetMaterialPenFromColor(*layer);
        }
    }
}

}  // namespace tsrn
