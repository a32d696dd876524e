#include "platform/user.h"

#include <fmt/format.h>

#include "platform/desktop.h"
#include "platform/dialog.h"
#include "platform/toolkit.h"

namespace tsrn {
namespace {

User* g_standIn = nullptr;

}  // namespace

Answer User::Reply(const Message& message) {
    std::fputs(fmt::format("{}: {}\n", message.caption, message.text).c_str(), stderr);
    return HarmlessAnswer(message.buttons);
}

void User::Operate(Dialog& dialog) {
    dialog.PressOk();
}

User& CurrentUser() {
    static User absent;
    if (g_standIn) return *g_standIn;
    return HasDisplay() ? toolkit::DesktopUser() : absent;
}

void SetStandInUser(User* user) {
    g_standIn = user;
}

bool EscapePressed() {
    if (g_standIn) return g_standIn->PressedEscape();
    // Until the toolkit runs, DesktopUser is not asked and the answer is no.
    return toolkit::IsRunning() && toolkit::DesktopUser().PressedEscape();
}

Answer ShowMessage(const Message& message) {
    return CurrentUser().Reply(message);
}

}  // namespace tsrn
