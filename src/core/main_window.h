#pragma once

#include <memory>

#include "core/state_facet.h"
#include "platform/desktop.h"

namespace tsrn {

class HostNotifier;
class ViewWindow;

/// The window that the views draw in, and the cursors. No cursor changes while `batch` is set.
class MainWindow : public StateFacet<MainWindow> {
public:
    MainWindow();
    ~MainWindow();

    ViewWindow& form() const { return *form_; }
    HostNotifier& hostNotifier() const { return *hostNotifier_; }

    void SetScreenCursor(Cursor cursor);
    void ShowHourglassCursor() { SetScreenCursor(Cursor::Hourglass); }
    void RestoreDefaultCursor() { SetScreenCursor(Cursor::Default); }

    void SetViewCursor(Cursor cursor);
    /// Gives the view the cursor of the active edit tool.
    void UpdateEditModeCursor();

private:
    std::unique_ptr<ViewWindow> form_;
    std::unique_ptr<HostNotifier> hostNotifier_;
};

/// Shows the hourglass for the length of a scope.
class [[nodiscard]] ScopedHourglass {
public:
    explicit ScopedHourglass(MainWindow& window) : window_(window) { window_.ShowHourglassCursor(); }
    ScopedHourglass(const ScopedHourglass&) = delete;
    ScopedHourglass& operator=(const ScopedHourglass&) = delete;
    ~ScopedHourglass() { window_.RestoreDefaultCursor(); }

private:
    MainWindow& window_;
};

}  // namespace tsrn
