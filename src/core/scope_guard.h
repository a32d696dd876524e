// Undoing something on every path out of a scope.
#pragma once

#include <type_traits>
#include <utility>

#include "platform/task.h"

namespace tsrn {

/// Gives a variable a value for the length of a scope: `ScopedValue quiet(state.quiet, true);`
template <class T>
class [[nodiscard]] ScopedValue {
public:
    explicit ScopedValue(T& variable) : variable_(variable), saved_(variable) {}
    ScopedValue(T& variable, std::type_identity_t<T> value)
        : variable_(variable), saved_(std::exchange(variable, std::move(value))) {}
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;
    ~ScopedValue() { variable_ = std::move(saved_); }

private:
    T& variable_;
    T saved_;
};

/// Runs a step from a destructor, where an exception would end the host's process. When it throws, which it does when
/// memory runs out, the running task fails.
template <class Step>
void RunWithoutThrowing(Step&& step) noexcept {
    try {
        step();
    } catch (...) {
        ++Task::status.errorCounter;
    }
}

/// Runs an action when the scope ends.
template <class Action>
class [[nodiscard]] ScopeExit {
public:
    explicit ScopeExit(Action action) : action_(std::move(action)) {}
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;
    ~ScopeExit() { RunWithoutThrowing(action_); }

private:
    Action action_;
};

}  // namespace tsrn
