#include "support/window_test.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/prctl.h>
#include <unistd.h>
#include <xcb/xcb.h>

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

template <class Reply>
auto Own(Reply* reply) {
    return std::unique_ptr<Reply, void (*)(void*)>(reply, std::free);
}

/// Starts Xvfb on a free display, which it names through a pipe once it is ready.
std::string StartServer(PixelSize screen) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("cannot make a pipe");
    const std::string descriptor = std::to_string(ends[1]);
    const std::string geometry = fmt::format("{}x{}x24", screen.width, screen.height);
    if (fork() == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        for (const int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(open("/dev/null", O_WRONLY), stream);
        execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", geometry.c_str(), "-noreset", nullptr);
        _exit(EXIT_FAILURE);
    }
    close(ends[1]);
    std::string display = ":";
    for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';) display += digit;
    close(ends[0]);
    if (display == ":") throw std::runtime_error("cannot start Xvfb");
    return display;
}

xcb_connection_t* g_server = nullptr;

xcb_window_t Root() {
    return xcb_setup_roots_iterator(xcb_get_setup(g_server)).data->root;
}

TMy_Bitmap Capture(PixelRect area) {
    const auto image = Own(xcb_get_image_reply(g_server,
                                               xcb_get_image(g_server, XCB_IMAGE_FORMAT_Z_PIXMAP, Root(), area.left,
                                                             area.top, area.width(), area.height(), ~0U),
                                               nullptr));
    TMy_Bitmap bitmap(area.width(), area.height(), BitmapFormat::pf32bit);
    if (image) std::copy_n(xcb_get_image_data(image.get()), bitmap.pixels().size(), bitmap.pixels().data());
    return bitmap;
}

}  // namespace

WindowTest::WindowTest() {
    if (!g_server) {
        setenv("DISPLAY", StartServer(kScreen).c_str(), true);
        g_server = xcb_connect(nullptr, nullptr);
    }
    AllowWindows(true);
    Xdotool(fmt::format("mousemove {} {}", kScreen.width - 1, kScreen.height - 1));
}

WindowTest::~WindowTest() {
    Tsrn_Stop();
    for (const WindowHandle window : hostWindows_) xcb_destroy_window(g_server, window);
    const auto reset = xcb_set_input_focus_checked(g_server, XCB_INPUT_FOCUS_POINTER_ROOT, XCB_INPUT_FOCUS_POINTER_ROOT,
                                                   XCB_CURRENT_TIME);
    Own(xcb_request_check(g_server, reset));
}

WindowHandle WindowTest::MakeHostWindow(PixelRect area) {
    const xcb_window_t window = xcb_generate_id(g_server);
    const std::uint32_t background = PixelColor{kHostColor.blue, kHostColor.green, kHostColor.red}.Packed();
    xcb_create_window(g_server, XCB_COPY_FROM_PARENT, window, Root(), area.left, area.top, area.width(), area.height(),
                      0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL, &background);
    Own(xcb_request_check(g_server, xcb_map_window_checked(g_server, window)));
    return hostWindows_.emplace_back(window);
}

void WindowTest::Xdotool(const std::string& commands) {
    EXPECT_EQ(std::system(("xdotool " + commands).c_str()), 0) << commands;
}

bool WindowTest::PumpUntil(const std::function<bool()>& condition) {
    for (const auto end = Timer::Clock::now() + 20s; Timer::Clock::now() < end; std::this_thread::sleep_for(5ms)) {
        TsrnHost_PumpEvents();
        if (condition()) return true;
    }
    return false;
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
    auto tick = [&] {
        if (++ticks == kTicksToAppear) operate();
        return 1;
    };
    const auto callTick = [](void* context) { return (*static_cast<decltype(tick)*>(context))(); };
    const unsigned timer = addTimer(kTickMilliseconds, callTick, &tick);
    open();
    removeTimer(timer);
}

void WindowTest::TypeIntoTopWindow(const std::string& commands) {
    const PixelRect window = TopWindowRect();
    Xdotool(fmt::format("mousemove {} {} ", window.left + 3, window.top + 3));
    Xdotool("getmouselocation --shell | sed -n 's/WINDOW=//p' | xargs xdotool windowfocus --sync");
    Xdotool(commands);
}

PixelColor WindowTest::ScreenPixel(int x, int y) {
    return Capture({x, y, x + 1, y + 1}).GetPixel(0, 0);
}

PixelRect WindowTest::TopWindowRect() {
    const auto tree = Own(xcb_query_tree_reply(g_server, xcb_query_tree(g_server, Root()), nullptr));
    for (int i = tree->children_len - 1; i >= 0; --i) {
        const xcb_window_t window = xcb_query_tree_children(tree.get())[i];
        const auto state =
            Own(xcb_get_window_attributes_reply(g_server, xcb_get_window_attributes(g_server, window), nullptr));
        if (!state || state->map_state != XCB_MAP_STATE_VIEWABLE) continue;
        return X11Connection::Get()->ScreenRectOf(window).value_or(PixelRect());
    }
    return {};
}

void WindowTest::Screenshot(const std::string& name) {
    const char* folder = std::getenv("TSRN_SCREENSHOTS");
    if (!folder) return;
    EXPECT_EQ(std::system(fmt::format("xwd -root -silent -out '{}/{}.xwd'", folder, name).c_str()), 0);
}

}  // namespace tsrn::test
