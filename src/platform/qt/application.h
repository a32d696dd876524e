// What the Qt files of the platform layer share.
#pragma once

#include <QColor>
#include <QCursor>
#include <QImage>
#include <QPoint>
#include <QRect>
#include <QString>
#include <functional>
#include <string_view>

#include "platform/bitmap.h"
#include "platform/desktop.h"

class QWidget;

namespace tsrn::toolkit {

/// Sets Qt up if the host has not; false with no display.
bool Start();

/// Whether the library's windows are X11 windows, which embedding and OpenGL panels need.
bool IsOnX11();

/// Waits until the X server has done all that Qt has asked of it.
void SyncWithServer();

/// Qt lets a host quit only when every window has agreed to close. This makes a window hide for that moment instead.
void StepAsideOnQuit(QWidget& window);

/// Calls `drop`, which is to destroy the window, should the host destroy its application object first.
void DropWithApplication(QWidget& window, std::function<void()> drop);

/// Notes that the library is working without returning to the event loop.
void NoteBusy();

/// Whether input that arrives now was given during a long operation, and is to be dropped.
bool IsInputStale();

/// Marks the time for which a modal window waits. An hourglass gives way to the usual cursor meanwhile.
class ModalScope {
public:
    ModalScope();
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
    ~ModalScope();

private:
    Cursor savedCursor_;
};

/// 8-bit text is taken as UTF-8 where it is valid as that, and as Latin-1 otherwise.
QString ToQt(std::string_view text);
QCursor ToQt(Cursor cursor);
/// Shares the bitmap's pixels.
QImage ToQt(const TMy_Bitmap& bitmap);
inline QColor ToQt(PixelColor color) {
    return {color.red, color.green, color.blue};
}

/// Between the screen's own pixels and Qt's, which are larger on a scaled display.
QPoint ToQt(PixelPoint point);
QRect ToQt(PixelRect rect);
PixelPoint ToPixels(QPointF point);

/// The nearest position, in Qt's pixels, at which a window of this size lies within the area.
QPoint FitWithin(QPoint position, QSize size, QRect area);

}  // namespace tsrn::toolkit
