#include "tsrn/lifecycle.h"

#include <utility>

#include "api/call.h"

using namespace tsrn;

int Tsrn_Start() {
    try {
        if (!g_TsrnBase) g_TsrnBase = new TTsrnBase;
        return 1;
    } catch (...) {
        return 0;
    }
}

int Tsrn_Stop() {
    return api::Call(0, [](TTsrnBase&) {
        delete std::exchange(g_TsrnBase, nullptr);
        return 1;
    });
}
