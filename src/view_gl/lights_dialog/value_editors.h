// The rows through which the lights dialog changes a number: a drag button, and edits that take a value on Enter.
#pragma once

#include <deque>
#include <functional>
#include <string>

#include "core/state_facet.h"
#include "core/vector.h"
#include "platform/controls.h"

namespace tsrn {

/// How an editor reaches its value. It keeps no copy, so what it changes is always what it shows.
template <class T>
struct Access {
    std::function<T()> get;
    std::function<void(T)> set;
};

class ValueEditors {
public:
    explicit ValueEditors(TTsrnBase& state) : state_(state) {}

    /// A number in 0..1, shown also as a byte. The edits are named `name` and `name` + " 0..1".
    ui::Controls UnitEditor(const std::string& name, Access<float> value, const std::string& editHint,
                            const std::string& dragHint, const std::string& dragCaption = "<|>");

    /// A coordinate in -1..1, as a row of a grid.
    ui::Control PositionEditor(const std::string& name, Access<float> value);

    /// A row for each of red, green and blue, and one with a swatch that changes all three.
    ui::Control ColorEditor(const Access<Rgb>& color);

    /// Writes every value into its edits, after another has been chosen or one has changed.
    void ShowValues();

    /// The same, and redraws the view.
    void Changed();
    std::function<void()> OnChanged() {
        return [this] { Changed(); };
    }

private:
    struct Editor {
        Access<float> value;
        std::string byteText = {};
        std::string decimalText = {};
    };

    void Set(Editor& editor, float value);
    ui::Control DecimalEdit(Editor& editor, float lowest);

    TTsrnBase& state_;
    std::deque<Editor> editors_;
};

}  // namespace tsrn
