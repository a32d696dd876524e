#pragma once

#include "core/state.h"
#include "platform/timer.h"
#include "platform/view_events.h"
#include "view_input/view_mouse.h"

namespace tsrn {

/// Exists while the library runs: it owns the state, and passes what happens in the view window on to the views.
class TTsrnDllAppForm final : public ViewEvents {
public:
    TTsrnDllAppForm();
    ~TTsrnDllAppForm() override;

    /// Null while the library is not running. Never destroyed by the end of the process, so that a host that exits
    /// without stopping runs no teardown after Qt and OpenGL are gone.
    static inline TTsrnDllAppForm* instance = nullptr;

    void ResizeView(PixelSize size);

    void FormMouseDown(const MouseEvent& event) override;
    void FormMouseUp(const MouseEvent& event) override;
    void FormMouseMove(const MouseEvent& event) override;
    void FormMouseDoubleClick(const MouseEvent& event) override;
    void HandleMouseWheel(const MouseEvent& event, int delta) override;
    void SoftImageMouseEnter() override;
    void SoftImageMouseLeave() override;
    void FormKeyDown(Key key, Modifiers modifiers) override;
    void FormKeyUp(Key, Modifiers) override {}
    void FormPaint() override;
    const TMy_Bitmap& SoftImage() override { return state_.GetSoftViewBitmap(); }

private:
    void FilmstripTimerTimer();

    TTsrnBase state_;
    ViewMouse mouse_{state_};
    Timer filmstripTimer_;
    // Drawing reads a model that may be half read or half written while a modal window waits. These make up for it.
    Timer owedResize_;
    Timer owedPaint_;
};

}  // namespace tsrn
