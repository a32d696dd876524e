#pragma once

#include <exception>

#include "core/model.h"

namespace tsrn {

/// Marks a scope in which the model is neither as it was nor as it should become. When an exception leaves it, as when
/// memory runs out, the guard around the export empties the model: a fragment would later be written as if whole.
/// A tool begins it as late as it can, so that a failure in its preparations costs the host nothing.
class [[nodiscard]] ModelChange {
public:
    explicit ModelChange(tag_OBJECT_DATA& model) : model_(model) {}
    ModelChange(const ModelChange&) = delete;
    ModelChange& operator=(const ModelChange&) = delete;
    ~ModelChange() { model_.damaged |= std::uncaught_exceptions() > exceptionsBefore_; }

private:
    tag_OBJECT_DATA& model_;
    const int exceptionsBefore_ = std::uncaught_exceptions();
};

}  // namespace tsrn
