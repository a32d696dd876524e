// Giving every layer that is read the same value for some properties of its material.
#pragma once

#include <functional>
#include <vector>

#include "core/material.h"

namespace tsrn {

struct tag_OBJECT_DATA;

struct MaterialOverrides {
    tag_MATERIAL material;  ///< Holds the values.
    /// For each property that is flagged, what copies it.
    std::vector<std::function<void(const tag_MATERIAL& from, tag_MATERIAL& to)>> flagged;

    /// Flags one property: `Flag(&tag_MATERIAL::pen)`, or `Flag(&tag_MATERIAL::studio, &StudioSettings::falloff)`.
    void Flag(auto... path) {
        flagged.push_back([=](const tag_MATERIAL& from, tag_MATERIAL& to) { (to.*....*path) = (from.*....*path); });
    }
};

void ApplyMaterialOverrides(const MaterialOverrides& overrides, tag_OBJECT_DATA& model);

}  // namespace tsrn
