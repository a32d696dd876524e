#pragma once

#include <QObject>
#include <functional>
#include <vector>

#include "platform/dialog.h"

class QAbstractButton;
class QBoxLayout;
class QKeyEvent;
class QPushButton;
class QWidget;

namespace tsrn::toolkit {

bool IsEnter(const QKeyEvent& event);

/// Makes the widgets for a dialog's controls, passes what is done to them on to the dialog, and shows its values.
class ControlWidgets final : public QObject {
public:
    /// `acted` is called after each action on the dialog.
    ControlWidgets(Dialog& dialog, std::function<void()> acted) : dialog_(dialog), acted_(std::move(acted)) {}

    /// The caller puts the widget into a window, which then owns it.
    QWidget* Build(const ui::Control& control);
    void ShowValues();
    /// Null before `Build`, and in a dialog without one.
    QPushButton* okButton() const { return okButton_; }

private:
    QWidget* MakeWidget(const ui::Control& control);
    QWidget* Fill(QWidget* holder, QBoxLayout* layout, const ui::Control& control);
    QWidget* MakeGrid(const ui::Control& control);
    QWidget* MakeGroup(const ui::Control& control);
    QWidget* MakePages(const ui::Control& control);
    QWidget* MakeLabel(const ui::Control& control);
    QWidget* MakeEdit(const ui::Control& control);
    QWidget* MakeCombo(const ui::Control& control);
    QWidget* MakeDragButton(const ui::Control& control);
    QWidget* WireButton(QAbstractButton* button, const ui::Control& control);
    void Act(const std::function<void()>& action);

    Dialog& dialog_;
    std::function<void()> acted_;
    std::vector<std::function<void()>> showSteps_;
    QPushButton* okButton_ = nullptr;
};

}  // namespace tsrn::toolkit
