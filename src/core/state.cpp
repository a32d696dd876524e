#include "core/state.h"

namespace tsrn {

TTsrnBase* g_TsrnBase = nullptr;

TTsrnBase::TTsrnBase() {
    CreateModuleObjects();
}

TTsrnBase::~TTsrnBase() {
    DestroyModuleObjects();
}

}  // namespace tsrn
