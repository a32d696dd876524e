/*
 * Lets the user pick one entry of the view's colour map by its caption, edit it, or put it back to
 * the built-in colour. The combo box stores a position in kOtherColorList, which ChosenEntry()
 * turns into an index of state_.colorMap. Showing, editing and resetting all go through that
 * index, so a single set of colour editors serves the whole list.
 */
#include "view_gl/lights_dialog/other_page.h"

#include "core/state.h"

namespace tsrn {
namespace {

struct NamedColor {
    int entry;  ///< In the colour map.
    const char* caption;
};

// The order here is the order in the combo box, and the entry numbers need not follow it: position
// 0 is entry 272 and position 1 is entry 267. A row can be moved freely as long as its number and
// caption stay together, but a changed number makes the caption edit another colour.
constexpr NamedColor kOtherColorList[] = {
    {272, "Background"},
    {267, "Bounding box"},
    {268, "Wireframe (one color) edge"},
    {269, "Hidden wireframe (one color) fill"},
    {270, "Hidden wireframe (multi color) fill"},
    {271, "Edge for flat shading"},
    {258, "Avatar: Selected layer"},
    {259, "Avatar: Other layers"},
    {260, "Avatar: Edge"},
    {291, "Past Ghost Avatar: Edge"},
    {292, "Future Ghost Avatar: Edge"},
    {261, "Avatar: Joint"},
    {262, "Avatar: Background 1"},
    {263, "Avatar: Background 2"},
    {273, "Align: Front face"},
    {274, "Align: Back face"},
    {275, "Align: Other layers"},
    {306, "Align: Lasso"},
    {276, "Align: Edge"},
    {277, "Edit: Lines"},
    {303, "Edit: Picked Lines"},
    {278, "Edit: Vertices"},
    {279, "Edit: Pick Vertex"},
    {280, "Edit: Multi Pick Vertices"},
    {281, "Edit: Other layer lines"},
    {304, "Edit: Fill"},
    {282, "Edit: Ghost"},
    {283, "Edit: Grid"},
    {284, "Edit: Drag Box"},
    {305, "Edit: Lasso"},
    {285, "Join: Red polygon"},
    {286, "Join: Blue polygon"},
    {287, "Join: Other polygons"},
    {288, "Layer: Target"},
    {289, "Layer: Move"},
    {290, "Layer: Other"},
    {293, "Arrow: X Axis"},
    {294, "Arrow: Y Axis"},
    {295, "Arrow: Z Axis"},
    {296, "Triangle Operations: Stay face"},
    {297, "Triangle Operations: Move face"},
    {298, "Triangle Operations: Target layer"},
    {299, "Triangle Operations: Other layers"},
    {300, "Triangle Operations: Edge"},
    {301, "Triangle Operations: Stay undo face"},
    {302, "Triangle Operations: Move undo face"},
    {307, "Modify Quads: Planar quad"},
    {308, "Modify Quads: non planar quad"},
    {309, "Modify Quads: Triangle"},
    {310, "Modify Quads: Picked triangle"},
    {311, "Modify Quads: Picked planar quad"},
    {312, "Modify Quads: Picked non planar quad"},
    {313, "Modify Quads: Other fill"},
    {314, "Modify Quads: Lines"},
    {315, "Modify Quads: Picked lines"},
    {316, "Modify Quads: Other lines"},
    {317, "Modify Quads: Vertices"},
    {318, "Modify Quads: Picked vertex"},
    {264, "Stage: Wireframe"},
    {265, "Stage: Square 1"},
    {266, "Stage: Square 2"},
    {319, "Vertex Colors: First Pick Vertex"},
    {320, "Vertex Colors: Multi Pick Vertices"},
    {321, "Vertex Colors: Not Picked Vertices"},
    {322, "Vertex Colors: Fill"},
    {323, "Vertex Colors: Picked triangle"},
    {324, "Vertex Colors: Lines"},
    {325, "Vertex Colors: Picked Lines"},
    {326, "Vertex Colors: Other layer lines"},
    {327, "Vertex Colors: Stay undo vertices"},
    {328, "Vertex Colors: Move undo vertices"},
    {329, "Vertex Colors: Drag Box"},
    {330, "Vertex Colors: Lasso"},
    {331, "Vertex Colors: Color 1"},
    {332, "Vertex Colors: Color 2"},
    {333, "Vertex Colors: Color 3"},
    {334, "Vertex Colors: Color 4"},
};

}  // namespace

// A negative position, as when nothing is chosen, counts as the first row, so -1 gives entry 272
// just as 0 does. There is no upper check: the position must come from a combo box filled from
// this same list.
int OtherPage::ChosenEntry() const {
    return kOtherColorList[std::max(otherColorIndex_, 0)].entry;
}

ui::Control OtherPage::Layout() {
    using namespace ui;
    std::vector<std::string> captions;
    for (const NamedColor& color : kOtherColorList) captions.emplace_back(color.caption);

    // The map holds byte colours while the editors work in floats, hence a conversion each way.
    // The entry is looked up inside the functions, so they follow a later choice in the combo box.
    const Access<Rgb> color{[this] { return ToRgb(state_.colorMap[ChosenEntry()]); },
                            [this](Rgb value) { state_.colorMap[ChosenEntry()] = ToRgb8(value); }};
    // Restores the chosen entry alone. It writes to the map past the editors, so it must call
    // Changed() itself for the edits and the view to follow.
    const auto reset = [this] {
        state_.colorMap[ChosenEntry()] = BuiltInColorMap()[ChosenEntry()];
        editors_.Changed();
    };
    return Group(
        "Other",
        {Combo(otherColorIndex_, captions).Name("View color").Hint("Select the color to adjust").OnChange([this] {
             editors_.ShowValues();
         }),
         Group("Color", {editors_.ColorEditor(color)}),
         Row({Stretch(), Button("Default", reset).Hint("Reset selected color to its default color")}), Stretch()});
}

}  // namespace tsrn
