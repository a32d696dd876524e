#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dialog.h"
#include "platform/user.h"

namespace tsrn::test {

/// Works a dialog as a person would. A control is found by its name, or else its caption, among those that are visible
/// on the active page; the test fails when there is none, or when the one acted on is disabled.
class DialogDriver {
public:
    explicit DialogDriver(Dialog& dialog) : dialog_(dialog) {}

    /// A button, check box or radio button: `Click("OK")`.
    void Click(std::string_view name);
    void Type(std::string_view name, std::string text);
    /// Types, then presses Enter.
    void Enter(std::string_view name, std::string text);
    void Choose(std::string_view combo, std::string_view item);
    void OpenPage(std::string_view caption);
    void Drag(std::string_view name, int pixels);

    /// What an edit, label or combo box shows.
    std::string Text(std::string_view name) const;
    bool IsChecked(std::string_view name) const;
    bool IsVisible(std::string_view name) const;
    bool IsEnabled(std::string_view name) const;
    const ui::Control& Find(std::string_view name) const;

    bool IsOpen() const { return dialog_.IsOpen(); }
    const std::string& caption() const { return dialog_.caption(); }

private:
    const ui::Control& FindEnabled(std::string_view name) const;

    Dialog& dialog_;
};

/// Answers in place of a person while it exists, and notes what was asked. What is not scripted is answered as with no
/// display, but silently.
///
///     ScriptedUser user;
///     user.answers = {Answer::Yes};
///     user.dialogs = {[](DialogDriver dialog) { dialog.Type("Columns", "3"); dialog.Click("OK"); }};
class ScriptedUser final : public User {
public:
    ScriptedUser() { SetStandInUser(this); }
    ~ScriptedUser() override { SetStandInUser(nullptr); }

    // Each list is used up from the front.
    std::deque<Answer> answers;
    std::deque<std::function<void(DialogDriver)>> dialogs;
    std::deque<FileChoice> files;
    std::deque<PixelColor> colors;
    /// Ticks "Do NOT display this message again" wherever it is offered.
    bool ticksNoDisplay = false;
    /// Presses Escape, once, at this abort check from now; 0 for never.
    int escapeAtCheck = 0;

    std::vector<std::string> messages;  ///< Each as "caption: text".
    std::vector<std::string> dialogCaptions;
    std::vector<FileRequest> fileRequests;

    Answer Reply(const Message& message) override;
    void Operate(Dialog& dialog) override;
    std::optional<FileChoice> ChooseFile(FileUse use, const FileRequest& request) override;
    PixelColor ChooseColor(PixelColor color, CustomColors& customColors) override;
    bool PressedEscape() override { return escapeAtCheck > 0 && --escapeAtCheck == 0; }
};

}  // namespace tsrn::test
