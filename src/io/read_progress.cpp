#include "io/read_progress.h"

#include "core/state.h"

namespace tsrn {

bool ReadProgress::Report(std::size_t offset) {
    reported_ = offset;
    state_->ShowReadProgressOf(offset, input_.size());
    state_->ReleaseReadPages(input_.first(std::min(offset, input_.size())));
    running_ = !state_->Failed();
    return running_;
}

}  // namespace tsrn
