// The widgets of the view window.
#include <QtWidgets>

#include "platform/qt/application.h"
#include "platform/timer.h"
#include "platform/view_window.h"
#include "platform/x11_connection.h"

namespace tsrn::toolkit {
namespace {

Modifiers ModifiersOf(const QInputEvent& event) {
    const Qt::KeyboardModifiers held = event.modifiers();
    return {held.testFlag(Qt::ShiftModifier), held.testFlag(Qt::ControlModifier), held.testFlag(Qt::AltModifier)};
}

MouseEvent MouseEventOf(const QSinglePointEvent& event) {
    const MouseButton button = event.button() == Qt::RightButton    ? MouseButton::Right
                               : event.button() == Qt::MiddleButton ? MouseButton::Middle
                                                                    : MouseButton::Left;
    return {button, ToPixels(event.position()), ToPixels(event.globalPosition()), ModifiersOf(event)};
}

bool IsKnownButton(const QMouseEvent& event) {
    return (event.button() & (Qt::LeftButton | Qt::RightButton | Qt::MiddleButton)) != 0;
}

Key KeyOf(const QKeyEvent& event) {
    const bool onKeypad = event.modifiers().testFlag(Qt::KeypadModifier);
    if (onKeypad && event.key() >= Qt::Key_0 && event.key() <= Qt::Key_9) {
        return static_cast<Key>(static_cast<int>(Key::Keypad0) + event.key() - Qt::Key_0);
    }
    switch (event.key()) {
        case Qt::Key_Shift: return Key::Shift;
        case Qt::Key_Control: return Key::Control;
        case Qt::Key_Alt: return Key::Alt;
        case Qt::Key_Space: return Key::Space;
        case Qt::Key_Left: return Key::Left;
        case Qt::Key_Up: return Key::Up;
        case Qt::Key_Right: return Key::Right;
        case Qt::Key_Down: return Key::Down;
        case Qt::Key_Asterisk: return onKeypad ? Key::KeypadMultiply : Key::Other;
        case Qt::Key_Plus: return onKeypad ? Key::KeypadAdd : Key::Other;
        case Qt::Key_Minus: return onKeypad ? Key::KeypadSubtract : Key::Other;
        case Qt::Key_Period:
        case Qt::Key_Comma: return onKeypad ? Key::KeypadDecimal : Key::Other;
        case Qt::Key_Slash: return onKeypad ? Key::KeypadDivide : Key::Other;
        default: return Key::Other;
    }
}

template <class Handler, class... Arguments>
void Tell(ViewWindow& window, Handler handler, Arguments... arguments) {
    if (window.events) RunHandler([&] { (window.events->*handler)(arguments...); });
}

/// A native window that Qt never paints, for OpenGL to draw into. Its input passes on to the form.
class TMyOglPanel final : public QWidget {
public:
    TMyOglPanel(ViewWindow& window, QWidget* form) : QWidget(form), window_(window) {
        setAttribute(Qt::WA_NativeWindow);
        setAttribute(Qt::WA_PaintOnScreen);
        setAttribute(Qt::WA_NoSystemBackground);
        setMouseTracking(true);
        if (!IsOnX11()) return;
        // Nothing is painted while a modal dialog is open, which would leave its traces when it is moved.
        winId();
        SyncWithServer();
        X11Connection::Get()->KeepContents(winId());
    }

private:
    QPaintEngine* paintEngine() const override { return nullptr; }
    void paintEvent(QPaintEvent*) override { Tell(window_, &ViewEvents::FormPaint); }

    ViewWindow& window_;
};

class Form final : public QWidget, public ViewWidget {
public:
    explicit Form(ViewWindow& window) : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint), window_(window) {
        StepAsideOnQuit(*this);
        DropWithApplication(*this, [&window] { window.DropWidget(); });
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        create();
        // Native, so that it can lie over the OpenGL panel.
        statusBar_->setAttribute(Qt::WA_NativeWindow);
        statusBar_->setFrameStyle(QFrame::Panel | int{QFrame::Sunken});
        statusBar_->setTextFormat(Qt::PlainText);
        statusBar_->setAutoFillBackground(true);
        statusBar_->hide();
        SyncWithServer();
        if (IsOnX11()) X11Connection::Get()->WatchView(winId());
    }

    ~Form() override {
        if (IsOnX11()) X11Connection::Get()->WatchView(0);
        Embed(0);
        destroy();
        SyncWithServer();
    }

    void Update() override {
        const ViewWindow::Settings& settings = window_.settings();
        if (settings.parent != parentHandle_) Embed(settings.parent);
        setWindowTitle(ToQt(settings.caption));
        setCursor(ToQt(settings.cursor));
        const auto [x, y] = settings.position;
        const QRect bounds = ToQt(PixelRect{x, y, x + settings.size.width, y + settings.size.height});
        if (bounds != std::exchange(bounds_, bounds)) setGeometry(bounds);
        UpdatePanel(settings);
        const bool appears = settings.visible && !isVisible();
        setVisible(settings.visible);
        if (appears && IsFree()) AwaitShown();
        UpdateStatusBar(settings.statusBar, appears);
        if (appears) PaintNow(*this);
        SyncWithServer();
        // Changing Qt's own flag for this would replace the native windows, and take OpenGL's surface away.
        const bool styleChanged = std::exchange(onTop_, settings.stayOnTop) != settings.stayOnTop;
        if ((appears || styleChanged) && IsFree()) X11Connection::Get()->KeepOnTop(winId(), onTop_);
    }

    void RepaintImage() override { PaintNow(*this); }
    WindowHandle Handle() override { return IsOnX11() ? winId() : 0; }
    WindowHandle PanelHandle() override { return panel_ && IsOnX11() ? panel_->winId() : 0; }

private:
    /// Qt paints a window only once the event loop has told it that the window is on the screen. A host may show the
    /// view and start a long read without running the loop in between.
    static void PaintNow(QWidget& widget) {
        if (!widget.isVisible()) return;
        widget.window()->setAttribute(Qt::WA_Mapped);
        widget.setAttribute(Qt::WA_Mapped);
        widget.repaint();
    }

    /// Whether the window manager has a say in the window.
    bool IsFree() const { return !host_ && IsOnX11(); }

    void AwaitShown() {
        SyncWithServer();
        X11Connection::Get()->AwaitShown(winId());
    }

    void Embed(WindowHandle parent) {
        hide();
        SyncWithServer();
        // A window manager that lets go of the window only later would pull it out of the host again.
        if (parent && IsFree()) X11Connection::Get()->AwaitReleased(winId());
        std::unique_ptr<QWindow> host(parent && IsOnX11() ? QWindow::fromWinId(parent) : nullptr);
        windowHandle()->setParent(host.get());
        host_ = std::move(host);
        parentHandle_ = parent;
        bounds_ = {};
    }

    void UpdatePanel(const ViewWindow::Settings& settings) {
        if (!settings.hasOglPanel) return panel_.reset();
        if (!panel_) panel_ = std::make_unique<TMyOglPanel>(window_, this);
        panel_->setGeometry({{}, bounds_.size()});
        panel_->setVisible(settings.surface == ViewSurface::OglPanel);
        panel_->lower();
    }

    void UpdateStatusBar(const StatusBar& bar, bool formAppears) {
        if (bar == shownBar_ && !formAppears) return;
        if (!shownBar_ || bar.font != shownBar_->font) SetStatusFont(bar.font);
        shownBar_ = bar;
        statusBar_->setGeometry(ToQt(bar.bounds));
        statusBar_->setText(ToQt(bar.text));
        statusBar_->setVisible(bar.visible);
        PaintNow(*statusBar_);
    }

    void SetStatusFont(const TMy_Font& wanted) {
        QFont font(ToQt(InstalledFaceName(wanted.name)), wanted.size);
        // The bar is measured in the screen's own pixels, so a text that the desktop magnified would not fit.
        font.setPointSizeF(font.pointSizeF() / devicePixelRatio());
        font.setBold(wanted.bold);
        font.setItalic(wanted.italic);
        font.setUnderline(wanted.underline);
        font.setStrikeOut(wanted.strikeOut);
        statusBar_->setFont(font);
        // The text's colour is the host's to choose and starts black, so the bar stays light under a dark theme.
        constexpr QColor kBarColor(240, 240, 240);
        QPalette palette(kBarColor);
        palette.setColor(QPalette::WindowText, ToQt(wanted.color));
        statusBar_->setPalette(palette);
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::black);
        const TMy_Bitmap* image = nullptr;
        if (window_.events) RunHandler([&] { image = &window_.events->SoftImage(); });
        if (!image) return;
        // Not rounded to Qt's pixels, which would stretch the picture by one of the screen's.
        painter.drawImage(QRectF({}, QSizeF(image->Width(), image->Height()) / devicePixelRatio()), ToQt(*image));
    }

    /// Only the host closes the view.
    void closeEvent(QCloseEvent* event) override { event->setAccepted(!isVisible()); }

    /// Qt tells neither that the focus has gone to the host, nor always that the pointer is back after a dialog.
    bool nativeEvent(const QByteArray&, void* event, qintptr*) override {
        using enum X11Connection::FocusChange;
        if (!IsOnX11() || QApplication::activeModalWidget()) return false;
        switch (X11Connection::FocusChangeOf(event)) {
            case Lost: window_.KeepFocus(); break;
            case CameAroundPointer: Tell(window_, &ViewEvents::SoftImageMouseEnter); break;
            case None: break;
        }
        return false;
    }

    void mousePressEvent(QMouseEvent* event) override {
        window_.TakeFocus();
        if (IsKnownButton(*event) && !IsInputStale()) Tell(window_, &ViewEvents::FormMouseDown, MouseEventOf(*event));
    }

    void mouseDoubleClickEvent(QMouseEvent* event) override {
        if (!IsKnownButton(*event) || IsInputStale()) return;
        Tell(window_, &ViewEvents::FormMouseDoubleClick, MouseEventOf(*event));
        mousePressEvent(event);
    }

    /// A release is never dropped, or a drag would not end.
    void mouseReleaseEvent(QMouseEvent* event) override {
        if (IsKnownButton(*event)) Tell(window_, &ViewEvents::FormMouseUp, MouseEventOf(*event));
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        Tell(window_, &ViewEvents::FormMouseMove, MouseEventOf(*event));
    }

    void wheelEvent(QWheelEvent* event) override {
        if (!IsInputStale())
            Tell(window_, &ViewEvents::HandleMouseWheel, MouseEventOf(*event), event->angleDelta().y());
    }

    void enterEvent(QEnterEvent*) override { Tell(window_, &ViewEvents::SoftImageMouseEnter); }
    void leaveEvent(QEvent*) override { Tell(window_, &ViewEvents::SoftImageMouseLeave); }

    void keyPressEvent(QKeyEvent* event) override {
        // A key that the event loop has delivered must not also abort the next operation.
        if (IsOnX11()) X11Connection::Get()->TakeKeyPresses();
        if (!IsInputStale()) Tell(window_, &ViewEvents::FormKeyDown, KeyOf(*event), ModifiersOf(*event));
    }

    void keyReleaseEvent(QKeyEvent* event) override {
        if (!event->isAutoRepeat()) Tell(window_, &ViewEvents::FormKeyUp, KeyOf(*event), ModifiersOf(*event));
    }

    ViewWindow& window_;
    QLabel* statusBar_ = new QLabel(this);
    std::optional<StatusBar> shownBar_;
    std::unique_ptr<TMyOglPanel> panel_;
    std::unique_ptr<QWindow> host_;
    WindowHandle parentHandle_ = 0;
    QRect bounds_;
    bool onTop_ = false;
};

}  // namespace

std::unique_ptr<ViewWidget> MakeViewWidget(ViewWindow& window) {
    return Start() ? std::make_unique<Form>(window) : nullptr;
}

}  // namespace tsrn::toolkit
