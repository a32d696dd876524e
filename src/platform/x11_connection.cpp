/*
 * Asks the X server about windows, focus and keys, and paints into windows, over one connection
 * that is opened on demand and then kept. A query waits for its reply, and a missing reply, as for
 * a window that has gone, turns into 0, false or nothing instead of an error. Questions of nesting
 * are answered by climbing from parent to parent, one round trip a step. Escape is found in two
 * ways that are combined: key presses queued for the watched view, and the state of the whole
 * keyboard compared with the last look.
 */
#include "platform/x11_connection.h"

#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <memory>
#include <span>
#include <string_view>
#include <thread>
#include <utility>

#include "platform/bitmap.h"

namespace tsrn {
namespace {

constexpr xcb_keysym_t kEscapeSymbol = 0xFF1B;
// The top bit only marks an event that a client sent with SendEvent, so it is masked off before
// types are compared.
constexpr std::uint8_t kEventTypeBits = 0x7F;
/// A longer pause between two looks at the keyboard means that another operation has begun.
constexpr std::chrono::milliseconds kLongestPause{500};

// The caller of xcb must release replies and errors with `free`. A null reply stays null and has
// to be tested for.
template <class Reply>
auto Own(Reply* reply) {
    return std::unique_ptr<Reply, void (*)(void*)>(reply, std::free);
}

xcb_window_t Id(WindowHandle window) {
    return static_cast<xcb_window_t>(window);
}

xcb_keycode_t FindEscapeKey(xcb_connection_t* connection) {
    const xcb_setup_t* setup = xcb_get_setup(connection);
    // Keycodes run from 8 to 255, so there are at most 248 and the count fits into a byte.
    const auto keyCount = static_cast<std::uint8_t>(setup->max_keycode - setup->min_keycode + 1);
    const auto mapping = Own(xcb_get_keyboard_mapping_reply(
        connection, xcb_get_keyboard_mapping(connection, setup->min_keycode, keyCount), nullptr));
    for (int key = 0; mapping && key < keyCount; ++key) {
        // The table has a row of symbols for each key, and only the first, the one without
        // modifiers, is compared. With 7 symbols a key, the row of key 2 starts at 14.
        if (xcb_get_keyboard_mapping_keysyms(mapping.get())[key * mapping->keysyms_per_keycode] == kEscapeSymbol) {
            return static_cast<xcb_keycode_t>(setup->min_keycode + key);
        }
    }
    // Keycodes start at 8, so 0 matches no real key.
    return 0;
}

xcb_atom_t FindAtom(xcb_connection_t* connection, std::string_view name) {
    // With `false` the server creates an atom that it does not know yet, so none comes back only
    // when the request itself fails.
    const auto request = xcb_intern_atom(connection, false, static_cast<std::uint16_t>(name.size()), name.data());
    const auto reply = Own(xcb_intern_atom_reply(connection, request, nullptr));
    return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

template <class Condition>
void Await(Condition condition) {
    using namespace std::chrono_literals;
    // The condition is tested before the first sleep, so one that already holds costs no delay.
    // Running out of time is not reported.
    const auto end = std::chrono::steady_clock::now() + 1s;
    while (!condition() && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(2ms);
}

}  // namespace

X11Connection* X11Connection::Get() {
    using Clock = std::chrono::steady_clock;
    constexpr int kRestPerAttempt = 10;
    constexpr std::chrono::milliseconds kSlowRefusal{50};
    static X11Connection* instance = nullptr;
    static Clock::time_point nextAttempt;
    if (instance || Clock::now() < nextAttempt) return instance;

    const Clock::time_point start = Clock::now();
    int screenNumber = 0;
    xcb_connection_t* connection = xcb_connect(nullptr, &screenNumber);
    // `xcb_connect` gives back an object even when it fails, so the error has to be asked for, and
    // the failed object still has to be disconnected.
    if (!xcb_connection_has_error(connection)) return instance = new X11Connection(connection, screenNumber);
    xcb_disconnect(connection);
    // The failure may pass, but a server that is slow to refuse must not hold up every call.
    const Clock::duration taken = Clock::now() - start;
    // A refusal that took 200 ms puts off the next attempt for 2 seconds, while one of 50 ms or
    // less allows another attempt at once.
    if (taken > kSlowRefusal) nextAttempt = Clock::now() + kRestPerAttempt * taken;
    return nullptr;
}

X11Connection::X11Connection(xcb_connection_t* connection, int screenNumber)
    : connection_(connection),
      processIdAtom_(FindAtom(connection, "_NET_WM_PID")),
      managedAtom_(FindAtom(connection, "WM_STATE")),
      escapeKey_(FindEscapeKey(connection)) {
    xcb_screen_iterator_t screen = xcb_setup_roots_iterator(xcb_get_setup(connection));
    // Screens are listed in the order of their numbers, so screen 1 is reached in one step.
    for (int i = 0; i < screenNumber; ++i) xcb_screen_next(&screen);
    root_ = screen.data->root;
    screenSize_ = {screen.data->width_in_pixels, screen.data->height_in_pixels};
}

std::optional<PixelRect> X11Connection::ScreenRectOf(WindowHandle window) const {
    const auto size = Own(xcb_get_geometry_reply(connection_, xcb_get_geometry(connection_, Id(window)), nullptr));
    // The geometry gives a position within the parent only, so the window's own corner is
    // translated to the root. A window of 300 by 200 whose corner lands on 50, 40 gives {50, 40,
    // 350, 240}.
    const auto corner = Own(xcb_translate_coordinates_reply(
        connection_, xcb_translate_coordinates(connection_, Id(window), Id(root_), 0, 0), nullptr));
    if (!size || !corner) return std::nullopt;
    return PixelRect{corner->dst_x, corner->dst_y, corner->dst_x + size->width, corner->dst_y + size->height};
}

bool X11Connection::IsShown(WindowHandle window) const {
    const auto request = xcb_get_window_attributes(connection_, Id(window));
    const auto attributes = Own(xcb_get_window_attributes_reply(connection_, request, nullptr));
    return attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE;
}

// The climb ends with 0 above a top-level window, so 0 on either side gives false.
bool X11Connection::LiesIn(WindowHandle window, WindowHandle holder) const {
    while (window != 0 && window != holder) window = ParentOf(window);
    return window != 0;
}

WindowHandle X11Connection::TopWindowOf(WindowHandle window) const {
    // The outermost, since a view that was once free may still carry the window manager's mark.
    WindowHandle outermost = 0, managed = 0;
    // The climb goes on after a marked window, so the last one found wins. If a frame holds a
    // marked host that holds a marked view, the answer is the host; with no marks at all it is the
    // frame.
    for (WindowHandle holder = window; holder != 0; holder = ParentOf(holder)) {
        outermost = holder;
        if (PropertyOf(holder, managedAtom_)) managed = holder;
    }
    return managed != 0 ? managed : outermost;
}

bool X11Connection::IsModal(WindowHandle window) const {
    constexpr int kMostStates = 32;
    const xcb_atom_t stateAtom = FindAtom(connection_, "_NET_WM_STATE");
    const auto request = xcb_get_property(connection_, false, Id(window), stateAtom, XCB_ATOM_ATOM, 0, kMostStates);
    const auto property = Own(xcb_get_property_reply(connection_, request, nullptr));
    if (!property) return false;
    // The length comes in bytes, while the request above counted in units of four.
    const std::span states(static_cast<const xcb_atom_t*>(xcb_get_property_value(property.get())),
                           xcb_get_property_value_length(property.get()) / sizeof(xcb_atom_t));
    return std::ranges::count(states, FindAtom(connection_, "_NET_WM_STATE_MODAL")) > 0;
}

bool X11Connection::IsFocusProxy(WindowHandle window) const {
    const std::optional<PixelRect> area = ScreenRectOf(window);
    return area && area->width() == 1 && area->height() == 1;
}

void X11Connection::KeepOnTop(WindowHandle window, bool onTop) const {
    xcb_client_message_event_t request{};
    request.response_type = XCB_CLIENT_MESSAGE;
    request.format = sizeof(std::uint32_t) * CHAR_BIT;
    request.window = Id(window);
    request.type = FindAtom(connection_, "_NET_WM_STATE");
    // The window manager reads 1 as adding the state and 0 as removing it.
    request.data.data32[0] = onTop;
    request.data.data32[1] = FindAtom(connection_, "_NET_WM_STATE_ABOVE");
    xcb_send_event(connection_, false, Id(root_),
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&request));
    // No reply is awaited, so without this the request could stay in xcb's buffer.
    xcb_flush(connection_);
}

void X11Connection::KeepContents(WindowHandle window) const {
    constexpr std::uint32_t kWhen = XCB_BACKING_STORE_WHEN_MAPPED;
    xcb_change_window_attributes(connection_, Id(window), XCB_CW_BACKING_STORE, &kWhen);
    xcb_flush(connection_);
}

void X11Connection::CopyToWindow(WindowHandle window, const TMy_Bitmap& bitmap) const {
    constexpr int kColorDepth = 24;
    const auto target = Own(xcb_get_geometry_reply(connection_, xcb_get_geometry(connection_, Id(window)), nullptr));
    if (!target || target->depth < kColorDepth) return;
    TMy_Bitmap visible(std::min<int>(bitmap.Width(), target->width), std::min<int>(bitmap.Height(), target->height),
                       BitmapFormat::pf32bit);
    visible.Draw(0, 0, bitmap);
    // In a window of depth 32 the fourth byte can act as alpha, and a compositor could let what
    // lies behind shine through.
    visible.SetBitmapAlpha(TMy_Bitmap::kOpaque);

    const xcb_gcontext_t context = xcb_generate_id(connection_);
    xcb_create_gc(connection_, context, Id(window), 0, nullptr);
    // A row always fits into one request; a whole picture may not.
    for (int y = 0; y < visible.Height(); ++y) {
        xcb_put_image(connection_, XCB_IMAGE_FORMAT_Z_PIXMAP, Id(window), context, visible.Width(), 1, 0, y, 0,
                      target->depth, visible.Stride(), visible.ScanLine(y));
    }
    // Waiting for this last request means that the server has dealt with all the rows before it.
    Own(xcb_request_check(connection_, xcb_free_gc_checked(connection_, context)));
}

void X11Connection::AwaitShown(WindowHandle window) const {
    Await([&] { return IsShown(window); });
}

void X11Connection::AwaitReleased(WindowHandle window) const {
    // A window that no longer exists also has no parent, so it ends the wait too.
    Await([&] { return ParentOf(window) == 0; });
}

void X11Connection::WatchView(WindowHandle window) {
    view_ = window;
    // Presses noted before the change must not count as Escape for the new view.
    TakeKeyPresses();
    if (window == 0) return;
    const std::uint32_t mask = XCB_EVENT_MASK_KEY_PRESS;
    // Each client has an event mask of its own on a window, so this leaves the toolkit's choice of
    // events as it is.
    xcb_change_window_attributes(connection_, Id(window), XCB_CW_EVENT_MASK, &mask);
    xcb_flush(connection_);
}

bool X11Connection::PressedEscape() {
    // A key that is already down when an operation begins was meant for something else.
    const auto now = std::chrono::steady_clock::now();
    // Each look moves the mark, so a long operation counts as one while its looks are close
    // together. A gap of 300 ms continues it; one of 700 ms begins another, and a key that went
    // down in that gap is ignored.
    const bool sameOperation = now - std::exchange(lastLook_, now) < kLongestPause;
    const bool isDown = IsEscapeDown();
    // The exchange stands first so that the key's state is recorded whatever the other conditions
    // say.
    const bool wentDown = !std::exchange(escapeWasDown_, isDown) && isDown && sameOperation;
    // The queue is emptied on each call, but the climb through the focus windows is paid for only
    // when the key has just gone down.
    return TakeKeyPresses() || (wentDown && OwnFocusWindow() != 0);
}

bool X11Connection::TakeKeyPresses() {
    bool escape = false;
    while (const auto event = Own(xcb_poll_for_event(connection_))) {
        // The loop does not stop at the first Escape, since one left in the queue would be
        // reported again by the next call. Events of other kinds are dropped.
        escape |= (event->response_type & kEventTypeBits) == XCB_KEY_PRESS &&
                  reinterpret_cast<const xcb_key_press_event_t*>(event.get())->detail == escapeKey_;
    }
    return escape;
}

bool X11Connection::IsEscapeDown() const {
    // The map has one bit for each keycode: key 9 is bit 1 of byte 1.
    const auto keymap = Own(xcb_query_keymap_reply(connection_, xcb_query_keymap(connection_), nullptr));
    return keymap && (keymap->keys[escapeKey_ / CHAR_BIT] >> escapeKey_ % CHAR_BIT & 1) != 0;
}

WindowHandle X11Connection::OwnFocusWindow() const {
    const auto reply = Own(xcb_get_input_focus_reply(connection_, xcb_get_input_focus(connection_), nullptr));
    // The values 0 and 1 stand for no focus and for focus that follows the pointer, so neither is
    // a window.
    if (!reply || reply->focus <= XCB_INPUT_FOCUS_POINTER_ROOT) return 0;
    // The process id is often only on the top window, so the holders are tried too, but the answer
    // is the focused window itself.
    for (WindowHandle window = reply->focus; window != 0; window = ParentOf(window)) {
        if (BelongsToThisProcess(window)) return reply->focus;
    }
    return 0;
}

void X11Connection::SetFocus(WindowHandle window) const {
    // Waited for, since what the toolkit asks next on its own line must come after it.
    const auto request = xcb_set_input_focus_checked(connection_, XCB_INPUT_FOCUS_PARENT, Id(window), XCB_CURRENT_TIME);
    Own(xcb_request_check(connection_, request));
}

X11Connection::FocusChange X11Connection::FocusChangeOf(const void* event) {
    // Focus-in and focus-out events share one layout, so the cast holds for both.
    const auto& change = *static_cast<const xcb_focus_in_event_t*>(event);
    const int type = change.response_type & kEventTypeBits;
    if (type == XCB_FOCUS_OUT) return FocusChange::Lost;
    const bool aroundPointer = type == XCB_FOCUS_IN && change.detail == XCB_NOTIFY_DETAIL_POINTER;
    return aroundPointer ? FocusChange::CameAroundPointer : FocusChange::None;
}

bool X11Connection::BelongsToThisProcess(WindowHandle window) const {
    // Not every host labels its windows with its process id, but one that holds the view is the host's.
    return LiesIn(view_, window) || PropertyOf(window, processIdAtom_) == static_cast<std::uint32_t>(getpid());
}

std::optional<std::uint32_t> X11Connection::PropertyOf(WindowHandle window, std::uint32_t atom) const {
    const auto request = xcb_get_property(connection_, false, Id(window), atom, XCB_ATOM_ANY, 0, 1);
    const auto property = Own(xcb_get_property_reply(connection_, request, nullptr));
    // A property that is not set has length 0 and gives nothing.
    if (!property || xcb_get_property_value_length(property.get()) != sizeof(std::uint32_t)) return std::nullopt;
    return *static_cast<const std::uint32_t*>(xcb_get_property_value(property.get()));
}

WindowHandle X11Connection::ParentOf(WindowHandle window) const {
    const auto tree = Own(xcb_query_tree_reply(connection_, xcb_query_tree(connection_, Id(window)), nullptr));
    // The root counts as no parent, which is what ends every climb at the top-level window or its
    // frame.
    return tree && tree->parent != tree->root ? tree->parent : 0;
}

}  // namespace tsrn
