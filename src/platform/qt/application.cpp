/*
 * Connects the library to a Qt application, either the host's or one made here. `Start` creates a
 * single-shot timer that drives `Timer::RunDue`, and the life of that timer marks how long Qt may
 * be used: when the application object goes, the timer goes and `IsRunning` turns false. Most
 * functions here check that first and otherwise do nothing or answer from the variables below. The
 * rest keeps track of modal windows, the override cursor and long operations, and converts between
 * the library's types and Qt's.
 */
#include "platform/qt/application.h"

#include <xcb/xcb.h>

#include <QtWidgets>
#include <clocale>

#include "platform/placement.h"
#include "platform/shortage.h"
#include "platform/timer.h"
#include "platform/toolkit.h"
#include "platform/x11_connection.h"

namespace tsrn {
namespace {

using namespace std::chrono_literals;
using Clock = Timer::Clock;

constexpr PixelSize kImaginedScreen{8192, 8192};
/// Input is dropped only after an operation that kept a person waiting.
constexpr auto kLongOperation = 250ms;
/// How long after the event loop resumes the input that piled up is still arriving.
constexpr auto kBacklogTime = 30ms;

bool g_windowsAllowed = true;
bool g_startedUp = false;
PixelPoint g_pointer;
// Mirrors the single entry this code keeps on Qt's stack of override cursors; `Default` means that
// it has pushed none.
Cursor g_overrideCursor = Cursor::Default;
int g_modalDepth = 0;
// Set by the first `NoteBusy` after the event loop last ran, and empty again once the loop
// resumes.
std::optional<Clock::time_point> g_busySince;
Clock::time_point g_lastBusy;
Clock::time_point g_staleUntil;

/// Lives as long as the application object is usable, which a host may end.
QPointer<QTimer>& WakeUpTimer() {
    // The `QPointer` itself is never freed, so it can still be asked during static destruction. It
    // turns null when the timer is deleted.
    static auto& timer = *new QPointer<QTimer>;
    return timer;
}

/// The application object is never destroyed: Qt cannot be set up twice in a process.
void MakeApplication() {
    // `QApplication` keeps referring to the argument count and array, so all of them must be
    // static.
    static char program[] = "Tsrn", option[] = "-platform", platform[] = "xcb";
    static char* arguments[] = {program, option, platform, nullptr};
    static int argumentCount = std::size(arguments) - 1;
    // Copied because later calls to `setlocale` may overwrite the returned string. Qt sets the
    // process locale from the environment, and the host's is put back below.
    const std::string hostLocale = std::setlocale(LC_ALL, nullptr);
    new QApplication(argumentCount, arguments);
    QApplication::setQuitOnLastWindowClosed(false);
    std::setlocale(LC_ALL, hostLocale.c_str());
}

QNativeInterface::QX11Application* X11Application() {
    return toolkit::IsRunning() ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
}

// Measures from the first note to the last, not to the present, so a single note never counts as
// long.
bool WasBusyForLong() {
    return g_busySince && g_lastBusy - *g_busySince > kLongOperation;
}

class QuitWatcher final : public QObject {
public:
    explicit QuitWatcher(QWidget& window) : QObject(&window), window_(window) { qApp->installEventFilter(this); }

private:
    // A hidden window is not asked to close, so it cannot hold up the quit. Returning false lets
    // the event go on to the application.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::Quit && watched == qApp && window_.isVisible()) {
            window_.hide();
            // The loop gets this far only when one of the host's own windows has refused.
            QTimer::singleShot(0, &window_, &QWidget::show);
        }
        return false;
    }

    QWidget& window_;
};

}  // namespace

bool HasDisplay() {
    if (!g_windowsAllowed) return false;
    // Qt ends the process when it cannot reach the display, so the server is tried first.
    if (!QCoreApplication::instance()) return X11Connection::Get() && platform::HasRoomForPlugIns();
    // Widgets need a full `QApplication` and may be used only on its thread; a host with a plainer
    // application object counts as having no display.
    return qobject_cast<QApplication*>(QCoreApplication::instance()) && QThread::currentThread() == qApp->thread();
}

void AllowWindows(bool allowed) {
    g_windowsAllowed = allowed;
}

PixelSize ScreenSize() {
    const X11Connection* server = HasDisplay() ? X11Connection::Get() : nullptr;
    return server ? server->screenSize() : kImaginedScreen;
}

bool HasOpenedWindows() {
    return toolkit::IsRunning();
}

PixelPoint PointerPosition() {
    return toolkit::IsRunning() ? toolkit::ToPixels(QCursor::pos()) : g_pointer;
}

void SetPointerPosition(PixelPoint position) {
    g_pointer = position;
    if (toolkit::IsRunning()) QCursor::setPos(toolkit::ToQt(position));
}

void OverrideCursor(Cursor cursor) {
    // Setting the same cursor twice must not push a second entry, since only one is ever taken
    // off.
    if (!toolkit::IsRunning() || cursor == g_overrideCursor) return;
    if (g_overrideCursor != Cursor::Default) QApplication::restoreOverrideCursor();
    if (cursor != Cursor::Default) QApplication::setOverrideCursor(toolkit::ToQt(cursor));
    g_overrideCursor = cursor;
}

bool IsModalWindowOpen() {
    return g_modalDepth > 0;
}

void PumpEvents() {
    if (toolkit::IsRunning()) {
        QCoreApplication::processEvents();
        // `processEvents` leaves deferred deletions alone, so objects given to `deleteLater` would
        // pile up without this.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    Timer::RunDue();
}

namespace toolkit {

// May be called again at any time. If the host has destroyed its application and made another, the
// old timer is gone and a new one is made for the new application.
bool Start() {
    if (!HasDisplay()) return false;
    if (IsRunning()) return true;
    if (!QCoreApplication::instance()) MakeApplication();
    WakeUpTimer() = new QTimer;
    // Runs while the application object is being destroyed, which ends `IsRunning` and triggers
    // whatever `DropWithApplication` has connected.
    qAddPostRoutine([] { delete WakeUpTimer(); });
    WakeUpTimer()->setSingleShot(true);
    WakeUpTimer()->setTimerType(Qt::PreciseTimer);
    WakeUpTimer()->callOnTimeout(&Timer::RunDue);
    // With no interval set it fires as soon as the event loop runs, which picks up timers that
    // were set before Qt was there.
    WakeUpTimer()->start();
    g_startedUp = true;
    return true;
}

bool IsRunning() {
    return g_startedUp && g_windowsAllowed && WakeUpTimer();
}

bool IsOnX11() {
    return X11Application() && X11Connection::Get();
}

void* NativeDisplay() {
    return IsOnX11() ? X11Application()->display() : nullptr;
}

void SyncWithServer() {
    if (!IsOnX11()) return;
    xcb_connection_t* connection = X11Application()->connection();
    // The server answers requests in order, so the reply arrives only after everything sent
    // earlier on this connection is done. The answer itself is of no interest.
    std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
}

void WakeAfter(std::optional<std::chrono::milliseconds> delay) {
    if (!IsRunning()) return;
    // No delay means that nothing is pending, so the timer stops.
    delay ? WakeUpTimer()->start(*delay) : WakeUpTimer()->stop();
}

void StepAsideOnQuit(QWidget& window) {
    window.setAttribute(Qt::WA_QuitOnClose, false);
    new QuitWatcher(window);
}

void DropWithApplication(QWidget& window, std::function<void()> drop) {
    // The timer must exist, so `Start` has to come first. With the window as context, the
    // connection ends if the window dies earlier.
    QObject::connect(WakeUpTimer(), &QObject::destroyed, &window, std::move(drop));
}

void NoteBusy() {
    g_lastBusy = Clock::now();
    if (g_busySince) return;
    g_busySince = g_lastBusy;
    // A zero timer fires only when control is back in the event loop. With notes at 0, 100 and 300
    // ms and the loop resuming at 400 ms, the span of 300 ms exceeds 250 ms, and input is stale
    // until 430 ms.
    QTimer::singleShot(0, qApp, [] {
        if (WasBusyForLong()) g_staleUntil = Clock::now() + kBacklogTime;
        g_busySince.reset();
    });
}

bool IsInputStale() {
    return WasBusyForLong() || Clock::now() < g_staleUntil;
}

ModalScope::ModalScope() : savedCursor_(g_overrideCursor) {
    ++g_modalDepth;
    if (savedCursor_ == Cursor::Hourglass) OverrideCursor(Cursor::Default);
}

ModalScope::~ModalScope() {
    --g_modalDepth;
    // For the timers that fell due meanwhile.
    WakeAfter(0ms);
    if (savedCursor_ == Cursor::Hourglass) OverrideCursor(savedCursor_);
    // An Escape that was meant for the modal window must not abort what follows it.
    if (IsOnX11()) X11Connection::Get()->TakeKeyPresses();
    // The event loop may not run again for a long time, and the window must be gone before then.
    SyncWithServer();
}

QString ToQt(std::string_view text) {
    const QByteArrayView bytes(text.data(), static_cast<qsizetype>(text.size()));
    return bytes.isValidUtf8() ? QString::fromUtf8(bytes) : QString::fromLatin1(bytes);
}

QImage ToQt(const TMy_Bitmap& bitmap) {
    const QImage::Format format = bitmap.PixelFormat() == BitmapFormat::pf8bit    ? QImage::Format_Indexed8
                                  : bitmap.PixelFormat() == BitmapFormat::pf24bit ? QImage::Format_BGR888
                                                                                  : QImage::Format_RGB32;
    // The stride is passed because Qt would otherwise assume rows aligned to four bytes. The
    // pixels are not copied, so the bitmap must outlast the image.
    QImage image(bitmap.ScanLine(0), bitmap.Width(), bitmap.Height(), static_cast<qsizetype>(bitmap.Stride()), format);
    if (format == QImage::Format_Indexed8) {
        QList<QRgb> table;
        for (const PixelColor color : bitmap.colorTable()) table << qRgb(color.red, color.green, color.blue);
        image.setColorTable(table);
    }
    return image;
}

QCursor ToQt(Cursor cursor) {
    // Relies on the order of the enumeration: every cursor between these two gets the open hand.
    if (cursor >= Cursor::DragFirst && cursor <= Cursor::DragSwitchFirst) return Qt::OpenHandCursor;
    switch (cursor) {
        case Cursor::Default: return Qt::ArrowCursor;
        case Cursor::Hourglass: return Qt::WaitCursor;
        case Cursor::Help: return Qt::WhatsThisCursor;
        case Cursor::VertexRotate: return Qt::SizeHorCursor;
        case Cursor::VertexScale: return Qt::SizeFDiagCursor;
        case Cursor::VertexSlide:
        case Cursor::VertexSnap: return Qt::SizeAllCursor;
        case Cursor::AddEdge: return Qt::UpArrowCursor;
        case Cursor::PickEdge: return Qt::PointingHandCursor;
        default: return Qt::CrossCursor;
    }
}

QPoint ToQt(PixelPoint point) {
    // Division rounds to whole pixels. At a ratio of 2, x = 101 becomes 51, and `ToPixels` turns
    // that into 102, so a round trip can be off by one.
    return QPoint(point.x, point.y) / qApp->devicePixelRatio();
}

QRect ToQt(PixelRect rect) {
    return {ToQt(PixelPoint{rect.left, rect.top}), QSize(rect.width(), rect.height()) / qApp->devicePixelRatio()};
}

PixelPoint ToPixels(QPointF point) {
    const QPoint pixels = (point * qApp->devicePixelRatio()).toPoint();
    return {pixels.x(), pixels.y()};
}

QPoint FitWithin(QPoint position, QSize size, QRect area) {
    const PixelPoint fitted =
        FitFormPositionToMonitor({position.x(), position.y()}, {size.width(), size.height()},
                                 {area.x(), area.y(), area.x() + area.width(), area.y() + area.height()});
    return {fitted.x, fitted.y};
}

}  // namespace toolkit
}  // namespace tsrn
