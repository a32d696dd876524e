/*
 * Exits with 0 only if the library starts and stops with 1 and `_XyzDialog` is zero in between.
 */
#include "tsrn/tsrn.h"

int main(void) {
    return Tsrn_Start() == 1 && !_XyzDialog && Tsrn_Stop() == 1 ? 0 : 1;
}
