/*
 * Turns a tree of dialog controls into a tree of Qt widgets and keeps the two in step. `Build`
 * makes the widget for a control and, through `Fill` and the other makers, those of its children.
 * On the way, signals are wired so that what a person does reaches the dialog through `Act`, and
 * steps are collected that copy the dialog's state back into the widgets. `ShowValues` runs these
 * steps in the order they were added. Both the connections and the steps hold references to the
 * controls, so the controls must stay in place for as long as this object is used.
 */
#include "platform/qt/control_widgets.h"

#include <QtWidgets>

#include "platform/qt/application.h"
#include "platform/timer.h"
#include "platform/window_hooks.h"

namespace tsrn::toolkit {
namespace {

using ui::Control;
using ui::Kind;

constexpr int kUsualEditWidth = 10;
constexpr int kUsualSwatchWidth = 6;
constexpr int kLongestDropDown = 28;
constexpr int kSpacing = 4;

/// A caption in which '&' is only itself.
QString Literal(const std::string& caption) {
    // Qt reads a single '&' as the mark of a shortcut key and a double one as the character, so
    // "R&D" has to become "R&&D".
    return ToQt(caption).replace('&', "&&");
}

/// The room for so many digits and the frame around them.
int WidthOf(const QWidget& widget, int characters) {
    // Two more digits stand in for the frame: 10 characters give the width of 12 zeros.
    return widget.fontMetrics().horizontalAdvance('0') * (characters + 2);
}

QPushButton* MakePushButton(bool staysDown) {
    auto* button = new QPushButton;
    // Otherwise a focused button in a dialog would become its default and take the Enter key from
    // OK.
    button->setAutoDefault(false);
    button->setCheckable(staysDown);
    return button;
}

QWidget* MakePicture(const Control& control) {
    auto* label = new QLabel;
    label->setFrameStyle(QFrame::Panel | int{QFrame::Sunken});
    label->setAlignment(Qt::AlignCenter);
    label->setPixmap(QPixmap::fromImage(ToQt(*control.picture)));
    // The width of a picture is in pixels, unlike that of other controls, and the frame is added
    // on both sides.
    const int side = control.width + 2 * label->frameWidth();
    label->setFixedSize(side, side);
    return label;
}

/// An edit as wide as its numbers need, which is less than Qt's usual.
class SizedEdit final : public QLineEdit {
public:
    SizedEdit(int characters, bool keepsEnter) : characters_(characters), keepsEnter_(keepsEnter) {}

    QSize sizeHint() const override {
        // Only a read-only edit without a given width grows with its text: 3 characters leave it
        // at the usual 10, 15 make it 15, and 40 are held to 24.
        const int needed = isReadOnly() && characters_ == 0 ? std::min<int>(text().size(), kWidestOutput) : 0;
        return {WidthOf(*this, std::max(characters_ ? characters_ : kUsualEditWidth, needed)),
                QLineEdit::sizeHint().height()};
    }
    // Keeps a layout from squeezing the edit below the width its numbers need.
    QSize minimumSizeHint() const override { return sizeHint(); }

private:
    void keyPressEvent(QKeyEvent* event) override {
        // The base class comes first, as it emits `returnPressed` but leaves the key unaccepted,
        // free to travel on to the dialog.
        QLineEdit::keyPressEvent(event);
        if (keepsEnter_ && IsEnter(*event)) event->accept();
    }

    static constexpr int kWidestOutput = 24;
    int characters_;
    bool keepsEnter_;  ///< Or else it goes on to the dialog, where it stands for OK.
};

// Reports horizontal dragging as steps in pixels, each relative to the one before. A press and
// release without sideways movement counts as a step of 1. The pointer returns to where it was
// pressed, so a drag does not leave it far from the button.
class DragScrollButton final : public QToolButton {
public:
    explicit DragScrollButton(std::function<void(int)> step) : step_(std::move(step)) {
        // Pressing the button leaves the keyboard focus where it was.
        setFocusPolicy(Qt::NoFocus);
        setCursor(Qt::SizeHorCursor);
    }

private:
    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        anchor_ = event->globalPosition().toPoint();
        lastX_ = anchor_->x();
        moved_ = false;
        // The base class does not see these mouse events, so the pressed look is set and cleared
        // by hand.
        setDown(true);
        hooks::DragCaptureStartHook();
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        const int x = event->globalPosition().toPoint().x();
        if (!anchor_ || x == lastX_) return;
        moved_ = true;
        // `lastX_` is updated before the step runs, so movement handled inside the step is not
        // counted twice. From 100 to 103 the step is 3, and the next one starts at 103.
        step_(x - std::exchange(lastX_, x));
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton || !anchor_) return;
        // The anchor is emptied before the pointer jumps back, so the move event that the jump
        // causes is ignored.
        QCursor::setPos(*std::exchange(anchor_, std::nullopt));
        setDown(false);
        hooks::DragCaptureEndHook();
        if (!moved_) step_(1);
    }

    std::function<void(int)> step_;
    // Where the left button went down, in global coordinates; empty when no drag is under way.
    std::optional<QPoint> anchor_;
    int lastX_ = 0;
    bool moved_ = false;
};

}  // namespace

bool IsEnter(const QKeyEvent& event) {
    return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
}

void ControlWidgets::ShowValues() {
    for (const auto& step : showSteps_) step();
}

void ControlWidgets::Act(const std::function<void()>& action) {
    // A host may end its application, and this window with it, while an action waits in a dialog of its own.
    const QPointer<QObject> alive(this);
    // The lambdas passed in capture locals by reference, which relies on the action being finished
    // when this returns.
    RunHandler(action);
    if (alive) RunHandler(acted_);
}

QWidget* ControlWidgets::Build(const Control& control) {
    QWidget* widget = MakeWidget(control);
    widget->setAccessibleName(ToQt(control.name));
    widget->setObjectName(ToQt(control.name));
    widget->setToolTip(ToQt(control.hint));
    if (control.bold) {
        QFont font;
        font.setBold(true);
        widget->setFont(font);
    }
    // Added after `MakeWidget` has added its own, so the steps of the children run before this
    // one.
    showSteps_.emplace_back([widget, &control] {
        // `isHidden` tells only whether the widget itself was hidden, so a control on a tab page
        // that is not in front is not taken for hidden. One that is neither hidden nor due to be
        // is left alone.
        if (const bool hidden = !control.visible(); hidden || widget->isHidden()) widget->setHidden(hidden);
        widget->setEnabled(control.enabled());
        if (!control.color) return;
        const PixelColor color = (*control.color)();
        // A fresh palette each time, so no colour from an earlier call lingers.
        QPalette palette;
        if (control.kind == Kind::Swatch) {
            palette.setColor(QPalette::Window, ToQt(color));
        } else if (color != PixelColor{}) {
            palette.setColor(widget->foregroundRole(), ToQt(color));
        }
        widget->setPalette(palette);
    });
    return widget;
}

QWidget* ControlWidgets::MakeWidget(const Control& control) {
    switch (control.kind) {
        case Kind::Column:
        case Kind::Row: {
            auto* layout =
                new QBoxLayout(control.kind == Kind::Row ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
            layout->setContentsMargins({});
            return Fill(new QWidget, layout, control);
        }
        case Kind::Grid: return MakeGrid(control);
        case Kind::Group: return MakeGroup(control);
        case Kind::Pages: return MakePages(control);
        case Kind::Stretch: return new QWidget;
        case Kind::Label:
        case Kind::Swatch: return MakeLabel(control);
        case Kind::Picture: return MakePicture(control);
        case Kind::Edit: return MakeEdit(control);
        case Kind::Combo: return MakeCombo(control);
        case Kind::Check: return WireButton(new QCheckBox, control);
        case Kind::Radio: return WireButton(new QRadioButton, control);
        case Kind::Toggle:
        case Kind::ContextHelp: return WireButton(MakePushButton(true), control);
        case Kind::DragButton: return MakeDragButton(control);
        // Remembered for `okButton()`; with several of this kind the last one built would count.
        case Kind::Ok: return WireButton(okButton_ = MakePushButton(false), control);
        default: return WireButton(MakePushButton(false), control);
    }
}

QWidget* ControlWidgets::Fill(QWidget* holder, QBoxLayout* layout, const Control& control) {
    holder->setLayout(layout);
    layout->setSpacing(kSpacing);
    // Only a `Stretch` child takes a share of the spare room. Adding a widget to the layout also
    // makes it a child of the holder.
    for (const Control& child : control.children) layout->addWidget(Build(child), child.kind == Kind::Stretch ? 1 : 0);
    // Spare height goes below the controls, not between them.
    if (control.kind != Kind::Row) layout->addStretch();
    return holder;
}

QWidget* ControlWidgets::MakeGrid(const Control& control) {
    auto* holder = new QWidget;
    auto* grid = new QGridLayout(holder);
    grid->setContentsMargins({});
    grid->setSpacing(kSpacing);
    grid->setAlignment(Qt::AlignTop);
    constexpr int kToLastColumn = -1;
    // A child that is not a row spans all columns. A label followed by a row of three cells puts
    // the label across grid row 0 and the cells in columns 0 to 2 of row 1.
    for (int y = 0; const Control& row : control.children) {
        if (row.kind != Kind::Row) {
            grid->addWidget(Build(row), y++, 0, 1, kToLastColumn);
            continue;
        }
        for (int x = 0; const Control& cell : row.children) {
            // The row has no widget of its own here, so each cell gets a holder that answers for it.
            auto* cellHolder = new QWidget;
            (new QHBoxLayout(cellHolder))->addWidget(Build(cell));
            cellHolder->layout()->setContentsMargins({});
            cellHolder->setToolTip(ToQt(row.hint));
            grid->addWidget(cellHolder, y, x++);
            // Acts on the holder while the step from `Build` acts on the widget inside, so a cell
            // shows only when both its row and the cell itself are visible.
            showSteps_.emplace_back([cellHolder, &row] {
                cellHolder->setVisible(row.visible());
                cellHolder->setEnabled(row.enabled());
            });
        }
        ++y;
    }
    return holder;
}

QWidget* ControlWidgets::MakeGroup(const Control& control) {
    auto* box = new QGroupBox;
    showSteps_.emplace_back([box, &control] { box->setTitle(Literal(control.caption())); });
    auto* layout = new QVBoxLayout;
    layout->setContentsMargins(kSpacing, kSpacing, kSpacing, kSpacing);
    return Fill(box, layout, control);
}

QWidget* ControlWidgets::MakePages(const Control& control) {
    auto* tabs = new QTabWidget;
    for (const Control& page : control.children)
        tabs->addTab(Fill(new QWidget, new QVBoxLayout, page), Literal(page.caption()));
    // Connected after the tabs are added, because adding the first one changes the current index
    // and would reach the dialog as a choice.
    connect(tabs, &QTabWidget::currentChanged, this,
            [this, &control](int index) { Act([&] { dialog_.Select(control, index); }); });
    showSteps_.emplace_back([tabs, &control] {
        // Hiding tabs and setting the index would otherwise emit `currentChanged` and be passed to
        // the dialog as if a person had switched pages.
        const QSignalBlocker silence(tabs);
        for (int index = 0; const Control& page : control.children) {
            if (tabs->isTabVisible(index) != page.visible()) tabs->setTabVisible(index, page.visible());
            tabs->setTabEnabled(index++, page.enabled());
        }
        // Comes last, since hiding the current tab makes Qt move to another.
        tabs->setCurrentIndex(control.value.get());
    });
    return tabs;
}

QWidget* ControlWidgets::MakeLabel(const Control& control) {
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    if (control.kind == Kind::Swatch) {
        label->setFrameStyle(QFrame::Panel | int{QFrame::Sunken});
        // A label does not paint its background by default, and the colour of a swatch is set as
        // just that.
        label->setAutoFillBackground(true);
        label->setMinimumWidth(WidthOf(*label, control.width ? control.width : kUsualSwatchWidth));
    } else if (control.width) {
        label->setMinimumWidth(WidthOf(*label, control.width));
    }
    showSteps_.emplace_back([label, &control] { label->setText(ToQt(control.caption())); });
    return label;
}

QWidget* ControlWidgets::MakeEdit(const Control& control) {
    auto* edit = new SizedEdit(control.width, control.action != nullptr);
    // Without a text to write to, the edit only displays. It is skipped by Tab but can be clicked
    // to select and copy, and it takes the window's colour so as not to look like a field to fill
    // in.
    if (!control.text) {
        edit->setReadOnly(true);
        edit->setFocusPolicy(Qt::ClickFocus);
        QPalette palette;
        palette.setBrush(QPalette::Base, palette.window());
        edit->setPalette(palette);
    }
    // `textEdited` comes only from a person's typing, so the `setText` below does not come back as
    // input.
    connect(edit, &QLineEdit::textEdited, this,
            [this, &control](const QString& text) { Act([&] { dialog_.Type(control, text.toStdString()); }); });
    connect(edit, &QLineEdit::returnPressed, this, [this, &control] { Act([&] { dialog_.PressEnter(control); }); });
    showSteps_.emplace_back([edit, &control] {
        const QString text = ToQt(control.caption());
        // Setting the same text again would move the cursor and drop the selection while someone
        // is typing.
        if (text == edit->text()) return;
        edit->setText(text);
        // Shows the start of a text that is too long for the edit.
        edit->setCursorPosition(0);
        // The size hint can depend on the text, so the layout has to ask again.
        edit->updateGeometry();
    });
    return edit;
}

QWidget* ControlWidgets::MakeCombo(const Control& control) {
    auto* combo = new QComboBox;
    combo->setMaxVisibleItems(kLongestDropDown);
    if (control.width) {
        // The given width rules, however long the items are.
        combo->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        combo->setMinimumContentsLength(control.width);
    }
    // `activated` reports only choices made by a person, not the index set below.
    connect(combo, &QComboBox::activated, this,
            [this, &control](int index) { Act([&] { dialog_.Select(control, index); }); });
    // The step keeps its own copy of the items last shown and refills the list only when they
    // differ. Refilling loses the current index, so that is set afterwards in any case.
    showSteps_.emplace_back([combo, &control, shown = std::vector<std::string>()]() mutable {
        if (std::vector<std::string> items = control.items(); items != shown) {
            shown = std::move(items);
            QStringList texts;
            for (const std::string& item : shown) texts << ToQt(item);
            combo->clear();
            combo->addItems(texts);
        }
        combo->setCurrentIndex(control.value.get());
    });
    return combo;
}

QWidget* ControlWidgets::MakeDragButton(const Control& control) {
    auto* button = new DragScrollButton([this, &control](int pixels) { Act([&] { dialog_.Drag(control, pixels); }); });
    // The caption is read once, here; `ShowValues` does not refresh it.
    button->setText(Literal(control.caption()));
    return button;
}

QWidget* ControlWidgets::WireButton(QAbstractButton* button, const Control& control) {
    // The dialog's value decides which radio button is on, wherever the others lie.
    button->setAutoExclusive(false);
    if (control.width) button->setFixedWidth(WidthOf(*button, control.width));
    connect(button, &QAbstractButton::clicked, this, [this, &control] { Act([&] { dialog_.Press(control); }); });
    showSteps_.emplace_back([button, &control] {
        button->setText(Literal(control.caption()));
        // A click has already flipped a checkable button by itself; this puts it back to what the
        // dialog says. `setChecked` does not emit `clicked`, so nothing is sent back.
        if (button->isCheckable())
            button->setChecked(control.kind == Kind::ContextHelp ? InHelpMode() : control.IsOn());
    });
    return button;
}

}  // namespace tsrn::toolkit
