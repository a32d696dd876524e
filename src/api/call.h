// The guard around every export.
#pragma once

#include <type_traits>

#include "api/layer_series.h"
#include "core/state.h"
#include "platform/desktop.h"

namespace tsrn::api {

/// Tells the user of the exception being handled, as far as `quiet` allows, and raises the error counter.
void ReportEscapedException(TTsrnBase& state) noexcept;

/// Tells the user, whether or not the library runs, that an export does nothing any more.
void ReportObsolete(std::string_view exportName) noexcept;

/// Whether an export may be part of a series of calls on single layers (see layer_series.h). One that may must neither
/// need the model tidy, nor leave anything to tidy without saying so.
enum class Series { Ends, GoesOn };

/// Runs the body of an export on the state. Gives `failure` when the library is not running or the body throws; no
/// exception reaches the host. It does so too while a modal window waits: the host's timers run then, but whatever
/// opened the window is still at work on the state.
template <Series kSeries = Series::Ends, class Result, class Body>
Result Call(Result failure, Body body) noexcept {
    if (!g_TsrnBase || IsModalWindowOpen()) return failure;
    try {
        if (kSeries == Series::Ends && g_TsrnBase->model().tidied != Tidying::None) EndLayerSeries(*g_TsrnBase);
        return static_cast<Result>(body(*g_TsrnBase));
    } catch (...) {
        if (g_TsrnBase) ReportEscapedException(*g_TsrnBase);
        return failure;
    }
}

/// The same for an export without a result.
template <class Body>
void Call(Body body) noexcept {
    Call(false, [&](TTsrnBase& state) {
        body(state);
        return true;
    });
}

}  // namespace tsrn::api
