#pragma once

#include "core/color_maps.h"
#include "core/material.h"
#include "core/state_facet.h"

namespace tsrn {

class tag_LAYER_DATA;

/// The pen, or `kDefaultPen` for a number outside 1..255.
[[nodiscard]] constexpr int ValidatePen(int pen) {
    return pen >= 1 && pen < kPenCount ? pen : kDefaultPen;
}

enum class Palette {
    Working,   ///< As the host and the readers have changed it.
    Standard,  ///< The built-in pen colours.
};

/// Matches colours with DXF pens.
class Pens : public StateFacet<Pens> {
public:
    /// The lowest of the pens nearest to a colour. Black, which is no pen, gives the default pen of the options.
    int FindNearestPen(const Rgb& color, Palette palette = Palette::Working) const;

    /// Sets the pen, and the colour to that pen's.
    void SetMaterialPen(tag_MATERIAL& material, int pen) const;

    /// Gives a layer the pen nearest to its diffuse colour.
    void SetMaterialPenFromColor(tag_LAYER_DATA& layer) const;

    /// The same for every layer that has a record. With the exact-match option, a colour that none of the first 101
    /// pens has is stored in the working palette as the next pen above them, while there are any.
    void AssignLayerDxfPens();
};

}  // namespace tsrn
