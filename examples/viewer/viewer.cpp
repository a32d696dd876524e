// A Qt program that embeds the view and shows the model named on its command line: tsrn_viewer FILE
#include <QApplication>
#include <QComboBox>
#include <QMainWindow>
#include <QToolBar>
#include <cstdio>
#include <cstdlib>

#include "tsrn/tsrn.h"

namespace {

/// The library's window is a child of this widget, and follows its size.
class ModelView final : public QWidget {
public:
    // Needs a started library. winId() makes Qt create the native window at once, so that there is
    // a parent before the view is shown.
    ModelView() {
        Tsrn_SetParent(winId());
        Tsrn_Show();
    }
    ~ModelView() override {
        // Detaches the view while the native window still exists; the base class destroys it after
        // this body.
        Tsrn_Hide();
        Tsrn_SetParent(0);
    }

private:
    void resizeEvent(QResizeEvent*) override {
        // Qt counts in units that do not depend on the screen, the library in pixels: at a ratio
        // of 2, a width of 800 becomes 1,600.
        const QSize pixels = size() * devicePixelRatio();
        Tsrn_Size(pixels.width(), pixels.height());
    }
};

void AddViewCommands(QToolBar& bar) {
    auto* modes = new QComboBox;
    // The place in the list is the number of the render mode, from 0 for "Points" to 9, so the
    // order must not change.
    modes->addItems({"Points", "Boxes", "White wires", "White hidden wires", "Wires", "Hidden wires", "Flat with edges",
                     "Flat", "Smooth", "Smooth with edges"});
    modes->setCurrentIndex(Tsrn_ReadFlag(TSRN_OPTION_VIEW_RENDER_MODE));
    QObject::connect(modes, &QComboBox::activated,
                     [](int mode) { Tsrn_WriteFlag(TSRN_OPTION_VIEW_RENDER_MODE, mode); });
    bar.addWidget(modes);
    bar.addAction("Front", Tsrn_ViewFront);
    bar.addAction("Right", Tsrn_ViewRight);
    bar.addAction("Top", Tsrn_ViewTop);
    bar.addAction("Zoom in", Tsrn_ZoomIn);
    bar.addAction("Zoom out", Tsrn_ZoomOut);
    bar.addAction("Revolve", [] { Tsrn_Revolve_Camera_Start(0, 0, 1, 0.02); });
    bar.addAction("Stop", Tsrn_Revolve_Camera_Stop);
}

int Show(const char* path) {
    QMainWindow window;
    window.setWindowTitle(path);
    window.resize(800, 560);
    // The window owns the view and is local, so both are gone before main() stops the library.
    window.setCentralWidget(new ModelView);
    AddViewCommands(*window.addToolBar("View"));

    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 1);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_VIEW_AXES, 1);
    // The library recognises most files by itself, whatever format is named.
    if (!Tsrn_Read(TSRN_READ_WAVEFRONT, path, 1.0)) {
        std::fprintf(stderr, "viewer: could not read a model from %s\n", path);
        return EXIT_FAILURE;
    }
    double distance = 0;
    Tsrn_GetCameraDistance(&distance);
    // Moves the camera back by 30 percent, from 10 to 13 for instance.
    Tsrn_SetCameraDistance(1.3 * distance);
    Tsrn_RotateCamera(0, 20, 0, -35);

    window.show();
    return QApplication::exec();
}

}  // namespace

int main(int argc, char** argv) {
    // Must precede the application, which chooses its platform when it is constructed. With xcb,
    // winId() is an X11 window.
    qputenv("QT_QPA_PLATFORM", "xcb");
    const QApplication application(argc, argv);
    // Counted after QApplication has removed the arguments that Qt itself understands.
    if (argc != 2) {
        std::fputs("usage: viewer FILE\n", stderr);
        return EXIT_FAILURE;
    }
    if (!Tsrn_Start()) return EXIT_FAILURE;
    const int status = Show(argv[1]);
    Tsrn_Stop();
    return status;
}
