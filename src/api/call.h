// The guard around every export.
#pragma once

#include <type_traits>

#include "api/layer_series.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "platform/desktop.h"

namespace tsrn::api {

/// Tells the user of the exception being handled, as far as `quiet` allows.
void ReportEscapedException(TTsrnBase& state) noexcept;

/// Empties the model when a `ModelChange` was cut short, unless a modal window waits that may still point into it.
void DropDamagedModel() noexcept;

/// Tells the user, whether or not the library runs, that an export does nothing any more.
void ReportObsolete(std::string_view exportName) noexcept;

/// Whether an export may be part of a series of calls on single layers (see layer_series.h). One that may must neither
/// need the model tidy, nor leave anything to tidy without saying so.
enum class Series { Ends, GoesOn };

/// Gives `failure` when the library is not running or the body throws; no exception reaches the host, and no
/// damaged model.
template <class Result, class Body>
Result Guard(Result failure, Body body) noexcept {
    if (!g_TsrnBase) return failure;
    // A tool that the user ran from a window may have been cut short since the last export.
    DropDamagedModel();
    const Task task;
    const ScopeExit wholeOrEmpty(DropDamagedModel);
    try {
        return static_cast<Result>(body(*g_TsrnBase));
    } catch (...) {
        if (g_TsrnBase) ReportEscapedException(*g_TsrnBase);
        return failure;
    }
}

/// Runs the body of an export on the state, guarded. It also gives `failure` while a modal window waits: the host's
/// timers run then, but whatever opened the window is still at work on the model.
template <Series kSeries = Series::Ends, class Result, class Body>
Result Call(Result failure, Body body) noexcept {
    if (IsModalWindowOpen()) return failure;
    return Guard(failure, [&](TTsrnBase& state) {
        if (kSeries == Series::Ends && state.model().layerSeries != Tidying::None) EndLayerSeries(state);
        return body(state);
    });
}

/// The same for an export without a result.
template <class Body>
void Call(Body body) noexcept {
    Call(false, [&](TTsrnBase& state) {
        body(state);
        return true;
    });
}

/// For an export that leaves the model alone, and that a host must be able to make while a modal window waits.
template <class Result, class Body>
Result CallAtAnyTime(Result failure, Body body) noexcept {
    return IsModalWindowOpen() ? Guard(failure, body) : Call(failure, body);
}

template <class Body>
void CallAtAnyTime(Body body) noexcept {
    CallAtAnyTime(false, [&](TTsrnBase& state) {
        body(state);
        return true;
    });
}

}  // namespace tsrn::api
