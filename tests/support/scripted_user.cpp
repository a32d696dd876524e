/*
 * Plays the user's part in tests. A request from the library reaches `ScriptedUser`, which notes
 * it and takes the next scripted reply, or falls back to a default when the list is empty. A
 * dialog's script gets a `DialogDriver`, which looks the control up in the tree afresh at every
 * call, since visibility and the active page can change between two steps. Failed lookups are
 * recorded with the test and then thrown.
 */
#include "support/scripted_user.h"

#include <stdexcept>

namespace tsrn::test {
namespace {

using ui::Control;
using ui::Kind;

// A search result. `enabled` also takes in the groups and pages around the control, which the
// control's own flag need not.
struct Found {
    const Control* control = nullptr;
    bool enabled = false;
};

// Depth first, a parent before its children, and the first match wins. A hidden control hides its
// whole subtree from the search.
Found Search(const Control& control, const std::function<bool(const Control&)>& matches) {
    if (!control.visible()) return {};
    if (matches(control)) return {&control, control.enabled()};
    for (int index = 0; const Control& child : control.children) {
        // Skips the pages that are not active. With the value 1, child 0 is passed over, child 1
        // searched and child 2 passed over; the index counts for this kind of control alone.
        if (control.kind == Kind::Pages && index++ != control.value.get()) continue;
        if (const Found found = Search(child, matches); found.control) {
            return {found.control, found.enabled && control.enabled()};
        }
    }
    return {};
}

Found Search(const Control& root, std::string_view name) {
    Found found = Search(root, [&](const Control& control) { return control.name == name; });
    // A label or a group may bear the caption of the control that is meant.
    for (const bool passive : {false, true}) {
        if (found.control) break;
        // An edit is left out because its caption is the text it shows, which could happen to
        // equal the name sought.
        found = Search(root, [&](const Control& control) {
            return (control.kind == Kind::Label || control.kind == Kind::Group) == passive &&
                   control.kind != Kind::Edit && control.caption() == name;
        });
    }
    return found;
}

// Empties the list from the front; an empty list gives nullopt, which lets callers supply their
// default.
template <class T>
std::optional<T> TakeFront(std::deque<T>& list) {
    if (list.empty()) return std::nullopt;
    std::optional<T> front = std::move(list.front());
    list.pop_front();
    return front;
}

/// The library's guard would swallow the exception, so the failure is recorded first.
[[noreturn]] void Fail(const std::string& text) {
    ADD_FAILURE() << text;
    throw std::logic_error(text);
}

}  // namespace

const Control& DialogDriver::Find(std::string_view name) const {
    const Found found = Search(dialog_.controls(), name);
    if (!found.control) Fail(fmt::format("'{}' shows no control '{}'", caption(), name));
    return *found.control;
}

const Control& DialogDriver::FindEnabled(std::string_view name) const {
    const Control& control = Find(name);
    // Asks through the search rather than the control itself, so that a control in a disabled
    // group counts as disabled too.
    if (!IsEnabled(name)) Fail(fmt::format("'{}' is disabled", name));
    return control;
}

void DialogDriver::Click(std::string_view name) {
    dialog_.Press(FindEnabled(name));
}

void DialogDriver::Type(std::string_view name, std::string text) {
    const Control& edit = FindEnabled(name);
    if (!edit.text) Fail(fmt::format("'{}' cannot be typed into", name));
    dialog_.Type(edit, std::move(text));
}

void DialogDriver::Enter(std::string_view name, std::string text) {
    Type(name, std::move(text));
    // Looked up again without the check for being enabled, so Enter still works if typing has
    // disabled the control.
    dialog_.PressEnter(Find(name));
}

void DialogDriver::Choose(std::string_view combo, std::string_view item) {
    const Control& control = FindEnabled(combo);
    const std::vector<std::string> items = control.items();
    const auto match = std::ranges::find(items, item);
    if (match == items.end()) Fail(fmt::format("'{}' has no item '{}'", combo, item));
    dialog_.Select(control, static_cast<int>(match - items.begin()));
}

void DialogDriver::OpenPage(std::string_view caption) {
    const Control* pages =
        Search(dialog_.controls(), [](const Control& control) { return control.kind == Kind::Pages; }).control;
    for (int index = 0; pages && index < std::ssize(pages->children); ++index) {
        if (pages->children[index].caption() == caption) return dialog_.Select(*pages, index);
    }
    Fail(fmt::format("there is no page '{}'", caption));
}

void DialogDriver::Drag(std::string_view name, int pixels) {
    dialog_.Drag(FindEnabled(name), pixels);
}

std::string DialogDriver::Text(std::string_view name) const {
    const Control& control = Find(name);
    if (control.kind != Kind::Combo) return control.caption();
    const std::vector<std::string> items = control.items();
    const int index = control.value.get();
    // A combo box with nothing selected, such as index -1, reads as empty.
    return index >= 0 && index < std::ssize(items) ? items[index] : std::string();
}

bool DialogDriver::IsChecked(std::string_view name) const {
    return Find(name).IsOn();
}

bool DialogDriver::IsVisible(std::string_view name) const {
    return Search(dialog_.controls(), name).control != nullptr;
}

bool DialogDriver::IsEnabled(std::string_view name) const {
    // A control that is not found gives false here, where `IsChecked` would fail the test.
    return Search(dialog_.controls(), name).enabled;
}

Answer ScriptedUser::Reply(const Message& message) {
    messages.push_back(fmt::format("{}: {}", message.caption, message.text));
    if (message.noDisplay) *message.noDisplay = ticksNoDisplay;
    // A message with just an OK button uses up no scripted answer: with {Yes} listed, an OK
    // message followed by a question leaves Yes for the question.
    if (message.buttons == MessageButtons::Ok) return Answer::Ok;
    return TakeFront(answers).value_or(HarmlessAnswer(message.buttons));
}

void ScriptedUser::Operate(Dialog& dialog) {
    dialogCaptions.push_back(dialog.caption());
    // The script leaves the list before it runs, so a dialog opened from within it gets the next
    // one.
    if (const auto script = TakeFront(dialogs)) return (*script)(DialogDriver(dialog));
    User::Operate(dialog);
}

std::optional<FileChoice> ScriptedUser::ChooseFile(FileUse, const FileRequest& request) {
    fileRequests.push_back(request);
    return TakeFront(files);
}

PixelColor ScriptedUser::ChooseColor(PixelColor color, CustomColors&) {
    return TakeFront(colors).value_or(color);
}

}  // namespace tsrn::test
