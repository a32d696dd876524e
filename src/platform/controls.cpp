/*
 * Builds descriptions of dialog contents as trees of `Control` values. Factory functions make the
 * nodes, and chained calls on the temporary result fill in further properties and move it onward.
 * Values, captions and conditions can be functions that are bound to the caller's data, so such
 * data must outlive the controls. Handlers are spread over a finished subtree, which makes the
 * order of the calls matter.
 */
#include "platform/controls.h"

#include <utility>

#include "platform/bitmap.h"

namespace tsrn::ui {
namespace {

void GiveAction(Control& control, const std::function<void()>& handler) {
    // An action that is already set stays, so a handler given to an inner control wins over one
    // given later to its container.
    if (!control.action) control.action = handler;
    // A `Pages` control takes the handler itself but does not pass it on to the controls on its
    // pages.
    if (control.kind == Kind::Pages) return;
    for (Control& child : control.children) GiveAction(child, handler);
}

}  // namespace

// Ties an on/off value to one bit of `mask`, leaving the others alone: with mask 5, switching on
// bit 2 gives 7, and switching off bit 4 then gives 3. It holds a reference, so `mask` must
// outlive the value.
Value Bit(int& mask, int bit) {
    return {[&mask, bit] { return (mask & bit) != 0; }, [&mask, bit](int on) { mask = on ? mask | bit : mask & ~bit; }};
}

Control Control::Name(std::string newName) && {
    name = std::move(newName);
    return std::move(*this);
}

Control Control::Hint(std::string newHint) && {
    hint = std::move(newHint);
    return std::move(*this);
}

Control Control::VisibleIf(Live<bool> condition) && {
    visible = std::move(condition);
    return std::move(*this);
}

Control Control::EnabledIf(Live<bool> condition) && {
    enabled = std::move(condition);
    return std::move(*this);
}

// Reaches the children present at the time of the call; those added afterwards do not get the
// handler.
Control Control::OnChange(const std::function<void()>& handler) && {
    GiveAction(*this, handler);
    return std::move(*this);
}

Control Control::Width(int characters) && {
    width = characters;
    return std::move(*this);
}

Control Control::Bold() && {
    bold = true;
    return std::move(*this);
}

Control Control::Color(Live<PixelColor> newColor) && {
    color = std::move(newColor);
    return std::move(*this);
}

Control Column(Controls children) {
    return {.kind = Kind::Column, .children = std::move(children)};
}

Control Row(Controls children) {
    return {.kind = Kind::Row, .children = std::move(children)};
}

Control Grid(Controls rows) {
    return {.kind = Kind::Grid, .children = std::move(rows)};
}

Control Group(Text caption, Controls children) {
    return {.kind = Kind::Group, .caption = std::move(caption), .children = std::move(children)};
}

Control Pages(Value activePage, Controls groups) {
    return {.kind = Kind::Pages, .children = std::move(groups), .value = std::move(activePage)};
}

Control Stretch() {
    return {.kind = Kind::Stretch};
}

Control Label(Text caption) {
    return {.kind = Kind::Label, .caption = std::move(caption)};
}

Control Swatch(Live<PixelColor> color) {
    return {.kind = Kind::Swatch, .color = std::move(color)};
}

Control Picture(const TMy_Bitmap& bitmap, int side) {
    // Including `side` keeps small pictures at their own size. For a side of 50, 200 x 100 becomes
    // 50 x 25, while 20 x 10 stays as it is.
    const int longest = std::max({bitmap.Width(), bitmap.Height(), side});
    // At least 1, since a very flat picture would lose a side: 1000 x 5 at 50 would have a height
    // of 0.
    const auto fitted = [&](int length) { return std::max(length * side / longest, 1); };
    auto preview = std::make_shared<TMy_Bitmap>(fitted(bitmap.Width()), fitted(bitmap.Height()));
    // The preview is a scaled copy, so `bitmap` need not outlive the control.
    preview->StretchDraw(preview->Bounds(), bitmap);
    return {.kind = Kind::Picture, .name = "Picture", .picture = std::move(preview), .width = side};
}

Control Edit(std::string& text) {
    // The caption reads the string anew at each call, and the pointer gives access to the same
    // string, which must outlive the control.
    return {.kind = Kind::Edit, .caption = [&text] { return text; }, .text = &text};
}

// Has the same kind as `Edit` but no `text` pointer, so there is no string to write back to.
Control Output(Text text) {
    return {.kind = Kind::Edit, .caption = std::move(text)};
}

Control Field(std::string label, Control control) {
    // Must come before the next line, which moves `label` away. A name that was set earlier is
    // kept.
    if (control.name.empty()) control.name = label;
    // The result is the row, so a chained `Width` or `Hint` applies to the row and not to
    // `control`; `OnChange` does reach it through the children.
    return Row({Label(std::move(label)), std::move(control)});
}

Control Check(Text caption, Value checked) {
    return {.kind = Kind::Check, .caption = std::move(caption), .value = std::move(checked)};
}

Control Toggle(Text caption, Value down) {
    return {.kind = Kind::Toggle, .caption = std::move(caption), .value = std::move(down)};
}

Control Radio(Text caption, Value value, int choice) {
    return {.kind = Kind::Radio, .caption = std::move(caption), .value = std::move(value), .choice = choice};
}

Controls Radios(const Value& value, const std::vector<std::string>& captions) {
    Controls radios;
    for (const std::string& caption : captions)
        radios.push_back(Radio(caption, value, static_cast<int>(radios.size())));
    return radios;
}

Control Combo(Value index, Live<std::vector<std::string>> items) {
    return {.kind = Kind::Combo, .value = std::move(index), .items = std::move(items)};
}

Control Button(Text caption, std::function<void()> action) {
    return {.kind = Kind::Button, .caption = std::move(caption), .action = std::move(action)};
}

Control DragButton(Text caption, std::function<void(int)> step) {
    return {.kind = Kind::DragButton, .caption = std::move(caption), .drag = std::move(step), .bold = true};
}

// Sets no action of its own, so `OnChange` on a row that contains this button gives it the handler
// too.
Control OkButton() {
    return {.kind = Kind::Ok, .caption = "OK", .hint = "Accept all changes and close this dialog box"};
}

Control CancelButton() {
    return {.kind = Kind::Cancel, .caption = "Cancel", .hint = "Ignore changes and close this dialog box"};
}

Control ContextHelpButton() {
    return {.kind = Kind::ContextHelp, .caption = "?", .hint = "Context-sensitive help (multi try)"};
}

Control OkCancelRow() {
    return Row({Stretch(), OkButton(), CancelButton()});
}

Control OkRow() {
    return Row({Stretch(), OkButton()});
}

}  // namespace tsrn::ui
