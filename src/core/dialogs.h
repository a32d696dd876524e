#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <string_view>

#include "core/state_facet.h"
#include "platform/user.h"

namespace tsrn {

/// The modeless dialogs.
enum class ToolWindow { Lights, CreateUv, Count };

/// The dialogs that many subjects share, and the keeping of the tool windows. None of them looks at `quiet`.
/// A modal dialog of one subject needs nothing from here: see platform/dialog.h.
class Dialogs : public StateFacet<Dialogs> {
public:
    Dialogs();
    ~Dialogs();

    /// The library's own message box, which opens under the pointer. True for OK or Yes. With `showAgain` it offers
    /// "Do NOT display this message again", and clears that flag when the box is ticked.
    bool RunMsgBoxDialog(std::string_view text, std::string_view caption, MessageButtons buttons,
                         bool* showAgain = nullptr);

    /// A Yes or No question that the user can switch off: true at once unless `ask` is set.
    bool Confirm(std::string_view text, std::string_view caption, bool& ask) {
        return !ask || RunMsgBoxDialog(text, caption, MessageButtons::YesNo, &ask);
    }

    /// Nothing when the dialog was cancelled or there is no display.
    std::optional<FileChoice> OpenFileDialog(const FileRequest& request);
    std::optional<FileChoice> SaveFileDialog(const FileRequest& request);

    /// Gives `color` back when the dialog was cancelled.
    PixelColor ChooseColor(PixelColor color);

    /// Shows the one tool window of class `D`, which names its `kToolWindow`, making it from the state if need be. Does
    /// nothing without a model, or for a landscape.
    template <class D>
    void ShowToolWindow() {
        ShowToolWindow(D::kToolWindow,
                       [](TTsrnBase& state) -> std::unique_ptr<Dialog> { return std::make_unique<D>(state); });
    }

    /// Null from when the window is closed until it is shown again. One that OK has hidden still exists.
    Dialog* toolWindow(ToolWindow which) const { return toolWindows_[static_cast<std::size_t>(which)].get(); }
    void CloseToolWindows();

private:
    void ShowToolWindow(ToolWindow which, std::unique_ptr<Dialog> (*make)(TTsrnBase&));

    CustomColors customColors_{};
    std::array<std::unique_ptr<Dialog>, static_cast<std::size_t>(ToolWindow::Count)> toolWindows_;
};

}  // namespace tsrn
