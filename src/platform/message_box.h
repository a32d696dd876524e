#pragma once

#include <string_view>

namespace tsrn {

enum class MessageIcon { None, Information, Question, Exclamation, Error };
enum class MessageButtons { Ok, OkCancel, YesNo, YesNoCancel };
enum class Answer { Ok, Cancel, Yes, No };

struct Message {
    std::string_view text;
    std::string_view caption;
    MessageIcon icon = MessageIcon::None;
    MessageButtons buttons = MessageButtons::Ok;
};

/// Shows a message and waits for the answer. With no display the text goes to standard error, and a question takes
/// the answer that changes nothing.
Answer ShowMessage(const Message& message);

}  // namespace tsrn
