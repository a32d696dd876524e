// The one seam through which the library asks anything of a person.
#pragma once

#include <array>
#include <optional>

#include "platform/file_request.h"
#include "platform/message_box.h"
#include "platform/screen_types.h"

namespace tsrn {

class Dialog;

/// The colours that a person keeps in the colour dialog.
using CustomColors = std::array<PixelColor, 16>;

/// Answers messages and works dialogs. This class itself is the user who is not there: nothing waits, nothing is
/// chosen, and a dialog gets OK on the values it proposes. The desktop derives a real one, and tests a scripted one.
class User {
public:
    virtual ~User() = default;

    virtual Answer Reply(const Message& message);
    /// Works a modal dialog. One that is still open afterwards counts as cancelled.
    virtual void Operate(Dialog& dialog);
    virtual std::optional<FileChoice> ChooseFile(FileUse, const FileRequest&) { return std::nullopt; }
    /// Gives `color` back when nothing is chosen.
    virtual PixelColor ChooseColor(PixelColor color, CustomColors&) { return color; }
    /// Whether Escape was pressed since the last call. Asked very often.
    virtual bool PressedEscape() { return false; }
};

/// The stand-in if there is one, else the person at the display, else the user who is not there.
User& CurrentUser();

/// Lets `user` answer in place of the person; null ends that.
void SetStandInUser(User* user);

/// Whether Escape was pressed during the running operation. Runs no event handler, opens no window, and is cheap enough
/// to call for every item. What else is typed or clicked into the view during a long operation is dropped.
bool EscapePressed();

}  // namespace tsrn
