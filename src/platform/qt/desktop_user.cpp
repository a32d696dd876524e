// The person at the display: message boxes and the standard file and colour dialogs.
#include <QtWidgets>

#include "platform/qt/application.h"
#include "platform/qt/dialog_widget.h"
#include "platform/timer.h"
#include "platform/toolkit.h"
#include "platform/user.h"
#include "platform/x11_connection.h"

namespace tsrn::toolkit {
namespace {

// The least time between two questions to the X server about the Escape key.
constexpr std::chrono::milliseconds kKeyboardPollInterval{10};

QMessageBox::Icon ToQt(MessageIcon icon) {
    switch (icon) {
        case MessageIcon::Information: return QMessageBox::Information;
        case MessageIcon::Question: return QMessageBox::Question;
        case MessageIcon::Exclamation: return QMessageBox::Warning;
        case MessageIcon::Error: return QMessageBox::Critical;
        default: return QMessageBox::NoIcon;
    }
}

QMessageBox::StandardButtons ToQt(MessageButtons buttons) {
    switch (buttons) {
        case MessageButtons::OkCancel: return QMessageBox::Ok | QMessageBox::Cancel;
        case MessageButtons::YesNo: return QMessageBox::Yes | QMessageBox::No;
        case MessageButtons::YesNoCancel: return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
        default: return QMessageBox::Ok;
    }
}

using toolkit::ToQt;

// Holds a reference to the message, which must therefore outlive the box.
class TMsgBoxDialog final : public QMessageBox {
public:
    explicit TMsgBoxDialog(const Message& message)
        : QMessageBox(ToQt(message.icon), ToQt(message.caption), ToQt(message.text), ToQt(message.buttons)),
          message_(message) {
        // Texts quote names from files, which must not be taken for markup.
        setTextFormat(Qt::PlainText);
        setWindowFlag(Qt::WindowStaysOnTopHint);
        if (message.noDisplay != nullptr) setCheckBox(new QCheckBox("Do NOT display this message again"));
    }

    Answer Run() {
        const int pressed = exec();
        // Stored whichever button closed the box, even Cancel.
        if (message_.noDisplay) *message_.noDisplay = checkBox()->isChecked();
        switch (pressed) {
            case Ok: return Answer::Ok;
            case Yes: return Answer::Yes;
            case No: return Answer::No;
            // Also covers the Cancel button, for which the harmless answer is Cancel in both sets
            // that have one.
            default: return HarmlessAnswer(message_.buttons);
        }
    }

private:
    // Placement waits until the box is shown, and the layout is activated first, because the
    // buttons have no final positions before that.
    void showEvent(QShowEvent* event) override {
        QMessageBox::showEvent(event);
        if (!message_.atPointerWithin) return;
        layout()->activate();
        // Grows to enclose all buttons, in the box's own coordinates; uniting with the empty
        // rectangle yields the first button's.
        QRect buttonArea;
        for (const QAbstractButton* button : buttons())
            buttonArea |= QRect(button->mapTo(this, QPoint()), button->size());
        const QPoint pointer = QCursor::pos();
        // Puts the centre of the buttons under the pointer: with the pointer at (500, 400) and the
        // centre at (150, 90), the corner goes to (350, 310), and is then moved into the area.
        const QPoint corner = FitWithin(pointer - buttonArea.center(), size(), ToQt(*message_.atPointerWithin));
        // The area may reach beyond one monitor, so the box is fitted a second time, to the
        // monitor under its centre or, where there is none, to its own screen.
        const QScreen* monitor = QGuiApplication::screenAt(corner + rect().center());
        setGeometry({FitWithin(corner, size(), (monitor ? monitor : screen())->availableGeometry()), size()});
    }

    const Message& message_;
};

/// "Text|*.a;*.b|..." as Qt wants it: "Text (*.a *.b)". A text may end in its patterns already.
QStringList NameFilters(const std::string& filter) {
    const QStringList fields = ToQt(filter).split('|');
    QStringList filters;
    // Fields come in pairs, and a last one without a partner is left out. "Models (*.a)|*.a;*.b"
    // is cut at " (*" and becomes "Models (*.a *.b)". "*.*" turns into "*" so that names without a
    // dot match too. An empty filter gives an empty list.
    for (qsizetype i = 0; i + 1 < fields.size(); i += 2) {
        filters << fields[i].section(" (*", 0, 0) + " (" +
                       QString(fields[i + 1]).replace("*.*", "*").replace(';', ' ').trimmed() + ')';
    }
    return filters;
}

class Person final : public User {
public:
    Answer Reply(const Message& message) override {
        // Comes before the `ModalScope`, which can change the cursor and reach the server only
        // once Qt is running.
        Start();
        const ModalScope modal;
        return TMsgBoxDialog(message).Run();
    }

    void Operate(Dialog& dialog) override {
        Start();
        const ModalScope modal;
        RunModalWidget(dialog);
    }

    std::optional<FileChoice> ChooseFile(FileUse use, const FileRequest& request) override {
        Start();
        // Declared before the dialog and so destroyed after it: the scope's last wait for the
        // server then covers the removal of the window.
        const ModalScope modal;
        QFileDialog dialog(nullptr, ToQt(request.title), QFile::decodeName(request.folder.c_str()));
        dialog.setWindowFlag(Qt::WindowStaysOnTopHint);
        if (use == FileUse::Save) {
            dialog.setAcceptMode(QFileDialog::AcceptSave);
        } else {
            dialog.setFileMode(request.multiple ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
        }
        const QStringList filters = NameFilters(request.filter);
        if (!filters.empty()) dialog.setNameFilters(filters);
        // The filter index counts from 1. For 0 or one past the end, `value` gives an empty string
        // instead of reading outside the list.
        dialog.selectNameFilter(filters.value(request.filterIndex - 1));
        dialog.selectFile(QFile::decodeName(request.fileName.c_str()));
        if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().empty()) return std::nullopt;

        // Back to counting from 1; a filter that is not in the list gives -1 and so 0.
        FileChoice choice{.filterIndex = static_cast<int>(filters.indexOf(dialog.selectedNameFilter())) + 1};
        for (const QString& path : dialog.selectedFiles())
            choice.paths.push_back(QFile::encodeName(path).toStdString());
        return choice;
    }

    PixelColor ChooseColor(PixelColor color, CustomColors& customColors) override {
        Start();
        const ModalScope modal;
        const auto fromQt = [](const QColor& chosen) {
            return PixelColor{std::uint8_t(chosen.red()), std::uint8_t(chosen.green()), std::uint8_t(chosen.blue())};
        };
        // Qt keeps the custom colours for the whole process, not for each dialog, so they are
        // loaded before the dialog is made.
        for (int i = 0; i < std::ssize(customColors); ++i) QColorDialog::setCustomColor(i, ToQt(customColors[i]));
        QColorDialog dialog(ToQt(color));
        dialog.setWindowFlag(Qt::WindowStaysOnTopHint);
        const bool accepted = dialog.exec() == QDialog::Accepted;
        // Read back even after a cancel, so custom colours that were defined are kept although the
        // old colour is returned.
        for (int i = 0; i < std::ssize(customColors); ++i) customColors[i] = fromQt(QColorDialog::customColor(i));
        return accepted ? fromQt(dialog.selectedColor()) : color;
    }

    bool PressedEscape() override {
        // Between polls the answer is false without asking the server, so a caller can ask in a
        // tight loop at little cost.
        if (Timer::Clock::now() < nextPoll_ || !IsOnX11()) return false;
        // Each poll marks the library as busy, which is how `IsInputStale` can later tell that an
        // operation ran long.
        NoteBusy();
        const bool pressed = X11Connection::Get()->PressedEscape();
        // Counted from the answer, so that a distant server does not take all the time.
        nextPoll_ = Timer::Clock::now() + kKeyboardPollInterval;
        return pressed;
    }

private:
    Timer::Clock::time_point nextPoll_;
};

}  // namespace

User& DesktopUser() {
    static Person person;
    return person;
}

}  // namespace tsrn::toolkit
