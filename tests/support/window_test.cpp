/*
 * Runs window tests on a private X server with its own window manager, which the first test starts
 * and later ones share. A second connection, apart from the library's, watches the screen from
 * outside: window lists, focus, properties and pixels. Input comes from xdotool, as if from a real
 * mouse and keyboard. Since server, window manager and library work at their own pace, results are
 * awaited by polling and not assumed.
 */
#include "support/window_test.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/prctl.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <climits>
#include <csignal>
#include <cstdlib>
#include <thread>

#include "platform/bitmap.h"
#include "platform/timer.h"
#include "platform/x11_connection.h"

/// What these libraries keep for the life of the process is no leak of ours.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:_dri.so\nleak:libEGL\nleak:libLLVM\nleak:libdbus\n";
}

/// The sanitizer guesses the extent of a loaded library's thread-local storage from its address. For the OpenGL driver
/// it sometimes guesses wrong, and the leak check then crashes. Leaks are found without the guess as well.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

namespace tsrn::test {
namespace {

using namespace std::chrono_literals;

// xcb hands out replies allocated with malloc, so they are released with free. A null reply is
// allowed and must be tested for where it can occur.
template <class Reply>
auto Own(Reply* reply) {
    return std::unique_ptr<Reply, void (*)(void*)>(reply, std::free);
}

/// Starts a program that says nothing and ends with this one.
void StartHelper(std::vector<const char*> command) {
    command.push_back(nullptr);
    // The parent returns here at once, also when the fork fails; callers find out by waiting for a
    // sign of life. The rest runs in the child.
    if (fork() != 0) return;
    // This setting survives the exec below, so the helper gets SIGTERM when its parent ends, even
    // by a crash.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    for (const int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(open("/dev/null", O_WRONLY), stream);
    execvp(command[0], const_cast<char* const*>(command.data()));
    // Reached when the program cannot be started. Unlike exit, it neither runs the test program's
    // exit handlers nor flushes its copied buffers a second time.
    _exit(EXIT_FAILURE);
}

/// Starts Xvfb on a free display, which it names through a pipe once it is ready.
std::string StartServer(PixelSize screen) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("cannot make a pipe");
    const std::string descriptor = std::to_string(ends[1]);
    const std::string geometry = fmt::format("{}x{}x24", screen.width, screen.height);
    StartHelper({"Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", geometry.c_str(), "-noreset"});
    // The parent must give up its writing end, or the read below would wait forever if Xvfb ended
    // without a word.
    close(ends[1]);
    std::string display = ":";
    // Reads up to the line's end: "99" and a newline give ":99". A bare ":" means that nothing
    // came.
    for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';) display += digit;
    close(ends[0]);
    if (display == ":") throw std::runtime_error("cannot start Xvfb");
    return display;
}

// Set up by the first `WindowTest` and kept for the life of the process.
xcb_connection_t* g_server = nullptr;

xcb_window_t Root() {
    return xcb_setup_roots_iterator(xcb_get_setup(g_server)).data->root;
}

bool WaitUntil(const std::function<bool()>& condition) {
    // Tests the condition before the first rest, then about every 5 ms, and gives up after 20
    // seconds.
    for (const auto end = Timer::Clock::now() + 20s; Timer::Clock::now() < end; std::this_thread::sleep_for(5ms)) {
        if (condition()) return true;
    }
    return false;
}

xcb_atom_t Atom(std::string_view name) {
    const auto request = xcb_intern_atom(g_server, false, name.size(), name.data());
    return Own(xcb_intern_atom_reply(g_server, request, nullptr))->atom;
}

/// The numbers in a window's property.
std::vector<std::uint32_t> Property(WindowHandle window, std::string_view name) {
    constexpr std::uint32_t kMostNumbers = 1024;
    const auto request = xcb_get_property(g_server, false, window, Atom(name), XCB_ATOM_ANY, 0, kMostNumbers);
    const auto property = Own(xcb_get_property_reply(g_server, request, nullptr));
    // A window that has gone by now yields no reply and counts as having no such property.
    if (!property) return {};
    const auto* numbers = static_cast<const std::uint32_t*>(xcb_get_property_value(property.get()));
    // The length counts items in the property's own format, so this suits properties of 32-bit
    // items.
    return {numbers, numbers + property->value_len};
}

/// What the window manager holds, the oldest first.
std::vector<std::uint32_t> ManagedWindows() {
    return Property(Root(), "_NET_CLIENT_LIST");
}

/// The newest that is on the screen, or 0.
WindowHandle TopWindow() {
    const std::vector<std::uint32_t> windows = ManagedWindows();
    const auto isShown = [](WindowHandle window) { return X11Connection::Get()->IsShown(window); };
    // The list runs from oldest to newest, hence the search from its end.
    const auto newest = std::find_if(windows.rbegin(), windows.rend(), isShown);
    return newest == windows.rend() ? 0 : *newest;
}

void StartWindowManager() {
    // With its own settings, not the developer's.
    StartHelper({"env", "XDG_CONFIG_HOME=/dev/null", "XDG_CACHE_HOME=/dev/null", "openbox", "--sm-disable"});
    // The window manager publishes the work area on the root window, which shows that it is
    // running.
    const auto isReady = [] { return !Property(Root(), "_NET_WORKAREA").empty(); };
    if (!WaitUntil(isReady)) throw std::runtime_error("cannot start openbox");
}

/// Has the window manager build its frame around a window, instead of moving it.
void AskToStayInPlace(xcb_window_t window) {
    constexpr std::uint32_t kUsersPosition = 1, kHasGravity = 512;
    // The property is 18 numbers: the flags come first, here 1 | 512 = 513, and the gravity last.
    std::array<std::uint32_t, 18> hints{kUsersPosition | kHasGravity};
    hints.back() = XCB_GRAVITY_STATIC;
    xcb_change_property(g_server, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS,
                        sizeof(hints[0]) * CHAR_BIT, hints.size(), hints.data());
}

TMy_Bitmap Capture(PixelRect area) {
    const auto image = Own(xcb_get_image_reply(g_server,
                                               xcb_get_image(g_server, XCB_IMAGE_FORMAT_Z_PIXMAP, Root(), area.left,
                                                             area.top, area.width(), area.height(), ~0U),
                                               nullptr));
    TMy_Bitmap bitmap(area.width(), area.height(), BitmapFormat::pf32bit);
    // The bytes are copied as they come, which needs four bytes a pixel on the server's side too.
    // Without an image the bitmap stays as it was made.
    if (image) std::copy_n(xcb_get_image_data(image.get()), bitmap.pixels().size(), bitmap.pixels().data());
    return bitmap;
}

}  // namespace

WindowTest::WindowTest() {
    if (!g_server) {
        // DISPLAY must be set before connecting, since a null name makes xcb read it from there.
        // The window manager comes last, as waiting for it uses the connection.
        setenv("DISPLAY", StartServer(kScreen).c_str(), true);
        g_server = xcb_connect(nullptr, nullptr);
        StartWindowManager();
    }
    AllowWindows(true);
    // Parks the pointer in the far corner, where it is unlikely to hover over a window under test.
    Xdotool(fmt::format("mousemove {} {}", kScreen.width - 1, kScreen.height - 1));
}

WindowTest::~WindowTest() {
    Tsrn_Stop();
    for (const WindowHandle window : hostWindows_) xcb_destroy_window(g_server, window);
    // Asking for the list also sends the queued requests to destroy windows. The wait keeps
    // leftovers from becoming the top window of the next test.
    EXPECT_TRUE(WaitUntil([] { return ManagedWindows().empty(); }));
}

WindowHandle WindowTest::MakeHostWindow(PixelRect area) {
    const xcb_window_t window = xcb_generate_id(g_server);
    const std::uint32_t background = PixelColor{kHostColor.blue, kHostColor.green, kHostColor.red}.Packed();
    xcb_create_window(g_server, XCB_COPY_FROM_PARENT, window, Root(), area.left, area.top, area.width(), area.height(),
                      0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL, &background);
    AskToStayInPlace(window);
    EXPECT_TRUE(WaitUntil([&] {
        // Asked again and again: a window manager that has only just started can overlook a request.
        xcb_map_window(g_server, window);
        // Being shown is not enough: keys typed next go to the window with the focus.
        return FocusWindow() == window && TopWindow() == window;
    }));
    // Remembered for the destructor, which destroys it.
    return hostWindows_.emplace_back(window);
}

void WindowTest::Xdotool(const std::string& commands) {
    EXPECT_EQ(std::system(("xdotool " + commands).c_str()), 0) << commands;
}

bool WindowTest::PumpUntil(const std::function<bool()>& condition) {
    return WaitUntil([&] {
        // The library handles its events in this thread, so a plain wait would keep it from ever
        // reaching the condition.
        TsrnHost_PumpEvents();
        return condition();
    });
}

void WindowTest::WhileModal(const std::function<void()>& open, const std::function<void()>& operate) {
    // A timer of GLib, which Qt has loaded, as a GTK host would have it: the library's own rest meanwhile.
    using AddTimer = unsigned(unsigned milliseconds, int (*tick)(void*), void* context);
    const auto addTimer = reinterpret_cast<AddTimer*>(dlsym(RTLD_DEFAULT, "g_timeout_add"));
    const auto removeTimer = reinterpret_cast<int (*)(unsigned)>(dlsym(RTLD_DEFAULT, "g_source_remove"));
    ASSERT_TRUE(addTimer && removeTimer);

    // Counting the loop's turns rather than time lets the window be painted even on a busy machine.
    constexpr int kTicksToAppear = 10;
    constexpr unsigned kTickMilliseconds = 20;
    int ticks = 0;
    // Windows that were there already must not count as the one being opened.
    const std::vector<std::uint32_t> before = ManagedWindows();
    auto tick = [&] {
        const WindowHandle top = TopWindow();
        // The equality makes this run once, although the timer goes on: at the tenth tick with a
        // new window on top, some 200 ms after it appears.
        if (top != 0 && std::ranges::count(before, top) == 0 && ++ticks == kTicksToAppear) operate();
        // A nonzero result keeps a GLib timer going.
        return 1;
    };
    // GLib takes a plain function, so this one captures nothing and gets `tick` through the
    // context pointer.
    const auto callTick = [](void* context) { return (*static_cast<decltype(tick)*>(context))(); };
    const unsigned timer = addTimer(kTickMilliseconds, callTick, &tick);
    // Blocks in the modal loop, which runs the timer, so `operate` has to close the window. The
    // timer is removed before `tick` goes out of scope.
    open();
    removeTimer(timer);
}

WindowHandle WindowTest::FocusWindow() {
    return Own(xcb_get_input_focus_reply(g_server, xcb_get_input_focus(g_server), nullptr))->focus;
}

void WindowTest::MarkAsModal(WindowHandle window) {
    const xcb_atom_t modal = Atom("_NET_WM_STATE_MODAL");
    // Appending keeps the states that the window already has.
    const auto request = xcb_change_property_checked(g_server, XCB_PROP_MODE_APPEND, window, Atom("_NET_WM_STATE"),
                                                     XCB_ATOM_ATOM, CHAR_BIT * sizeof modal, 1, &modal);
    // Waits until the server has handled the change, so that it is in place on return.
    Own(xcb_request_check(g_server, request));
}

void WindowTest::Activate(WindowHandle window) {
    Xdotool(fmt::format("windowactivate {}", window));
    // The focus may go to a child of the window, so lying within it is enough.
    EXPECT_TRUE(WaitUntil([&] { return X11Connection::Get()->LiesIn(FocusWindow(), window); }));
}

void WindowTest::TypeIntoTopWindow(const std::string& commands) {
    // Until the focus has moved to a new window, keys would still reach the old one.
    EXPECT_TRUE(WaitUntil([] { return FocusWindow() == TopWindow(); }));
    Xdotool(commands);
}

void WindowTest::ResizeTopWindow(PixelSize size) {
    // Returns without waiting for the new size to take effect.
    Xdotool(fmt::format("windowsize {} {} {}", TopWindow(), size.width, size.height));
}

PixelColor WindowTest::ScreenPixel(int x, int y) {
    return Capture({x, y, x + 1, y + 1}).GetPixel(0, 0);
}

PixelRect WindowTest::TopWindowRect() {
    return X11Connection::Get()->ScreenRectOf(TopWindow()).value_or(PixelRect());
}

PixelRect WindowTest::TopFrameRect() {
    std::vector<std::uint32_t> borders = Property(TopWindow(), "_NET_FRAME_EXTENTS");
    // A window without a frame may lack the property; the missing borders become 0 and the frame
    // equals the inside.
    borders.resize(4);
    const auto border = [&](int side) { return static_cast<int>(borders[side]); };
    const PixelRect inside = TopWindowRect();
    // The property lists left, right, top, bottom. Borders 1, 1, 20, 5 around (100, 100) to (300,
    // 200) give (99, 80) to (301, 205).
    return {inside.left - border(0), inside.top - border(2), inside.right + border(1), inside.bottom + border(3)};
}

void WindowTest::Screenshot(const std::string& name) {
    // Pictures are taken just when this variable names a folder, which must exist.
    const char* folder = std::getenv("TSRN_SCREENSHOTS");
    if (!folder) return;
    EXPECT_EQ(std::system(fmt::format("xwd -root -silent -out '{}/{}.xwd'", folder, name).c_str()), 0);
}

}  // namespace tsrn::test
