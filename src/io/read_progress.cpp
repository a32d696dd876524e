#include "io/read_progress.h"

#include "core/state.h"

namespace tsrn {

bool ReadProgress::Report(std::size_t offset) {
    // Giving pages back interrupts other processors, however few the pages are, so it is done in large steps.
    constexpr std::size_t kReleaseStep = std::size_t{8} << 20;
    const std::size_t wholeSteps = std::min(offset, input_.size()) / kReleaseStep * kReleaseStep;
    if (wholeSteps > reported_) state_->ReleaseReadPages(input_.first(wholeSteps));
    reported_ = offset;
    state_->ShowReadProgressOf(offset, input_.size());
    running_ = !state_->Failed();
    return running_;
}

}  // namespace tsrn
