#pragma once

#include <optional>
#include <string_view>

#include "platform/screen_types.h"

namespace tsrn {

enum class MessageIcon { None, Information, Question, Exclamation, Error };
enum class MessageButtons { Ok, OkCancel, YesNo, YesNoCancel };
enum class Answer { Ok, Cancel, Yes, No };

struct Message {
    std::string_view text;
    std::string_view caption;
    MessageIcon icon = MessageIcon::None;
    MessageButtons buttons = MessageButtons::Ok;
    /// When given, the box offers "Do NOT display this message again" and stores here whether that was ticked.
    bool* noDisplay = nullptr;
    /// When given, the box opens with its buttons under the pointer, as far as it then lies within this area.
    std::optional<PixelRect> atPointerWithin;
};

/// Shows a message and waits for the answer. With no display the text goes to standard error, and a question takes
/// the answer that changes nothing.
Answer ShowMessage(const Message& message);

/// The answer that changes nothing.
constexpr Answer HarmlessAnswer(MessageButtons buttons) {
    if (buttons == MessageButtons::Ok) return Answer::Ok;
    return buttons == MessageButtons::YesNo ? Answer::No : Answer::Cancel;
}

}  // namespace tsrn
