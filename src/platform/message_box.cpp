/*
 * Prints the message to standard error and returns without waiting, with an answer picked from the
 * button set alone.
 */
#include "platform/message_box.h"

#include <fmt/format.h>

namespace tsrn {

Answer ShowMessage(const Message& message) {
    // TODO(ShowMessageWindow)
    fmt::print(stderr, "{}: {}\n", message.caption, message.text);
    if (message.buttons == MessageButtons::Ok) return Answer::Ok;
    return message.buttons == MessageButtons::YesNo ? Answer::No : Answer::Cancel;
}

}  // namespace tsrn
