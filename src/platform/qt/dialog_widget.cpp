// The window around a dialog's controls.
#include "platform/qt/dialog_widget.h"

#include <QtWidgets>

#include "platform/dialog.h"
#include "platform/placement.h"
#include "platform/qt/application.h"
#include "platform/qt/control_widgets.h"

namespace tsrn::toolkit {
namespace {

bool HasCancel(const ui::Control& control) {
    return control.visible() && (control.kind == ui::Kind::Cancel || std::ranges::any_of(control.children, HasCancel));
}

class DialogWindow final : public QDialog, public DialogWidget {
public:
    DialogWindow(Dialog& dialog, bool onTop) : dialog_(dialog), controls_(dialog, [this] { Update(); }) {
        setWindowTitle(ToQt(dialog.caption()));
        setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
        setWindowFlag(Qt::WindowCloseButtonHint, HasCancel(dialog.controls()));
        setWindowFlag(Qt::WindowStaysOnTopHint, onTop);
        StepAsideOnQuit(*this);
        DropWithApplication(*this, [&dialog] { dialog.DropWidget(); });

        content_ = new QWidget;
        (new QVBoxLayout(content_))->addWidget(controls_.Build(dialog.controls()));
        auto* scroller = new QScrollArea;
        scroller->setFrameShape(QFrame::NoFrame);
        scroller->setFocusPolicy(Qt::NoFocus);
        scroller->setWidgetResizable(true);
        scroller->setWidget(content_);
        content_->installEventFilter(this);
        auto* frame = new QVBoxLayout(this);
        frame->setContentsMargins({});
        frame->addWidget(scroller);

        create();
        connect(windowHandle(), &QWindow::screenChanged, this, [this](const QScreen* monitor) {
            if (monitor && isVisible()) FitTo(*monitor, geometry().topLeft());
        });
    }

    void Update() override {
        if (!dialog_.IsOpen()) return hide();
        controls_.ShowValues();
        if (isVisible()) return;
        Place();
        show();
    }

    void Raise() override { raise(); }

    void RunModal() {
        // Not in a tool window, where Enter takes over what was typed.
        if (QPushButton* ok = controls_.okButton()) ok->setDefault(true);
        controls_.ShowValues();
        Place();
        exec();
    }

private:
    /// Escape and the close box.
    void reject() override {
        if (HasCancel(dialog_.controls())) dialog_.Press(ui::CancelButton());
        Update();
    }

    /// Many window managers draw a close box that was not asked for. In a tool window it stands for OK.
    void closeEvent(QCloseEvent* event) override {
        if (isModal() || HasCancel(dialog_.controls())) return QDialog::closeEvent(event);
        event->ignore();
        // As a click, which bears that OK fails, or that this window is gone once OK's message has been answered.
        if (QPushButton* ok = controls_.okButton()) ok->click();
    }

    /// Enter presses the button that has the focus, or else the default one.
    void keyPressEvent(QKeyEvent* event) override {
        auto* button = qobject_cast<QPushButton*>(focusWidget());
        IsEnter(*event) && button ? button->click() : QDialog::keyPressEvent(event);
    }

    void moveEvent(QMoveEvent*) override { dialog_.position = ToPixels(geometry().topLeft()); }

    /// How thick the window manager's frame is shows only once the window is on the screen.
    void paintEvent(QPaintEvent*) override {
        const QMargins frame = windowHandle()->frameMargins();
        if (frame.isNull() || std::exchange(frame_, frame) == frame) return;
        QTimer::singleShot(0, this, [this] { FitTo(*screen(), corner_); });
    }

    void Place() {
        // While the window is hidden, Qt does not pass changed texts on to the layouts' sizes.
        for (QWidget* widget : content_->findChildren<QWidget*>()) widget->updateGeometry();
        for (QLayout* layout : content_->findChildren<QLayout*>()) layout->invalidate();
        const QScreen* monitor = QGuiApplication::screenAt(dialog_.position ? ToQt(*dialog_.position) : QCursor::pos());
        if (!monitor) monitor = screen();
        const QPoint centered = monitor->availableGeometry().center() - QRect({}, content_->sizeHint()).center();
        FitTo(*monitor, dialog_.position ? ToQt(*dialog_.position) : centered);
    }

    /// A control that has appeared, or a text that has grown, must not be clipped.
    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool laidOut = watched == content_ && event->type() == QEvent::LayoutRequest && isVisible();
        if (laidOut && wanted_.expandedTo(content_->sizeHint()) != wanted_) FitTo(*screen(), geometry().topLeft());
        return QDialog::eventFilter(watched, event);
    }

    void FitTo(const QScreen& monitor, QPoint corner) {
        wanted_ = wanted_.expandedTo(content_->sizeHint());
        corner_ = corner;
        const QRect room = monitor.availableGeometry() - frame_;
        const PixelSize fitted =
            FitFormSizeToScreen({wanted_.width(), wanted_.height()}, {room.width(), room.height()});
        // The controls have no use for more room; in less they scroll.
        setMaximumSize(fitted.width, fitted.height);
        setGeometry({FitWithin(corner, maximumSize(), room), maximumSize()});
    }

    Dialog& dialog_;
    ControlWidgets controls_;
    QWidget* content_;
    QSize wanted_;
    QPoint corner_;  ///< Where the window was last asked to lie.
    QMargins frame_{0, style()->pixelMetric(QStyle::PM_TitleBarHeight), 0, 0};
};

}  // namespace

void RunModalWidget(Dialog& dialog) {
    DialogWindow(dialog, true).RunModal();
}

std::unique_ptr<DialogWidget> MakeToolWidget(Dialog& dialog) {
    return Start() ? std::make_unique<DialogWindow>(dialog, false) : nullptr;
}

}  // namespace tsrn::toolkit
