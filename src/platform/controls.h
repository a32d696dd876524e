// The words in which a dialog describes its controls. A control holds no value of its own: it is bound to the
// dialog's plain data, and after every action all controls are shown afresh from that data.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/screen_types.h"

namespace tsrn {
class TMy_Bitmap;
}

namespace tsrn::ui {

/// Something a control shows: a copy of a value, or a function that is asked again after every action.
template <class T>
class Live {
public:
    Live() : Live(T()) {}
    template <std::convertible_to<T> Constant>
        requires(!std::invocable<Constant>)
    Live(Constant constant) : get_([value = T(std::move(constant))] { return value; }) {}
    template <std::invocable Function>
        requires(!std::same_as<Function, Live>)
    Live(Function get) : get_(std::move(get)) {}
    Live(std::initializer_list<const char*> items)
        requires std::same_as<T, std::vector<std::string>>
        : Live(T(items.begin(), items.end())) {}

    T operator()() const { return get_(); }

private:
    std::function<T()> get_;
};

using Text = Live<std::string>;

/// The number behind a check box, radio button, combo box or set of pages: a bool, switch, integer or enum that
/// outlives the dialog's window, or a getter and a setter.
struct Value {
    Value() = default;
    Value(std::function<int()> getter, std::function<void(int)> setter)
        : get(std::move(getter)), set(std::move(setter)) {}
    template <class T>
        requires(std::is_enum_v<T> || (std::convertible_to<T, int> && std::constructible_from<T, int>))
    Value(T& variable)
        : get([&variable] { return static_cast<int>(variable); }),
          set([&variable](int value) { variable = static_cast<T>(value); }) {}

    std::function<int()> get;
    std::function<void(int)> set;
};

/// One bit of a mask, for a check box.
Value Bit(int& mask, int bit);

enum class Kind {
    Column,
    Row,
    Grid,
    Group,
    Pages,
    Stretch,
    Label,
    Swatch,
    Picture,
    Edit,
    Check,
    Toggle,
    Radio,
    Combo,
    Button,
    DragButton,
    Ok,
    Cancel,
    ContextHelp,
};

struct Control {
    Kind kind = Kind::Column;
    Text caption;  ///< Also what a read-only edit shows.
    std::vector<Control> children;
    std::string name;
    std::string hint;
    Live<bool> visible = true;
    Live<bool> enabled = true;
    std::string* text = nullptr;  ///< Of an edit that can be typed into.
    Value value;
    int choice = 0;  ///< The value that a radio button stands for.
    Live<std::vector<std::string>> items;
    std::optional<Live<PixelColor>> color;
    std::shared_ptr<const TMy_Bitmap> picture;
    std::function<void()> action;
    std::function<void(int)> drag;
    int width = 0;  ///< In characters, but for a picture in pixels; 0 for the usual.
    bool bold = false;

    /// For a check box, toggle or radio button.
    bool IsOn() const { return kind == Kind::Radio ? value.get() == choice : value.get() != 0; }

    /// What tests and screen readers call it, where its caption does not tell it from the others.
    Control Name(std::string newName) &&;
    Control Hint(std::string newHint) &&;
    Control VisibleIf(Live<bool> condition) &&;
    Control EnabledIf(Live<bool> condition) &&;
    /// Runs after the value has changed, or when Enter is pressed in an edit. On a row, column or group it is given to
    /// each control inside that has no action yet.
    Control OnChange(const std::function<void()>& handler) &&;
    Control Width(int characters) &&;
    Control Bold() &&;
    /// Black stands for the theme's own colour of text.
    Control Color(Live<PixelColor> newColor) &&;
};

using Controls = std::vector<Control>;

Control Column(Controls children);
Control Row(Controls children);
/// Lines up the cells of its children, which are rows or fields.
Control Grid(Controls rows);
/// A column in a frame, whose caption may be empty. As a child of `Pages` it is one page.
Control Group(Text caption, Controls children);
Control Pages(Value activePage, Controls groups);
/// Takes up the spare room of a row or column; an empty cell in a grid.
Control Stretch();

Control Label(Text caption);
Control Swatch(Live<PixelColor> color);
/// A square frame with a copy of the bitmap, which keeps its shape and is made smaller only where it does not fit.
Control Picture(const TMy_Bitmap& bitmap, int side);
/// `text` follows every key typed; the dialog reads it when it needs the number.
Control Edit(std::string& text);
/// An edit that cannot be typed into.
Control Output(Text text);
/// A row of a label and a control, which takes the label as its name unless it has one.
Control Field(std::string label, Control control);

Control Check(Text caption, Value checked);
/// A button that stays down.
Control Toggle(Text caption, Value down);
Control Radio(Text caption, Value value, int choice);
/// Radio buttons that stand for 0, 1, 2 and so on, for a `Row`, `Column` or `Group`.
Controls Radios(const Value& value, const std::vector<std::string>& captions);
/// `index` is -1 while nothing is chosen.
Control Combo(Value index, Live<std::vector<std::string>> items);

Control Button(Text caption, std::function<void()> action);
/// Dragging it sideways calls `step` with the pixels moved since the last call, and a click calls it with 1. The
/// pointer then returns to where it was pressed.
Control DragButton(Text caption, std::function<void(int pixels)> step);

Control OkButton();
/// Without one, a dialog can be left only through OK.
Control CancelButton();
/// Enters and leaves help mode.
Control ContextHelpButton();
/// The usual last row of a dialog.
Control OkCancelRow();
Control OkRow();

}  // namespace tsrn::ui
