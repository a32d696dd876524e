// A process that is short of memory or of file descriptors.
#pragma once

namespace tsrn::platform {

/// After a call of a C library has failed with `error`, an `errno`: a shortage must not be taken for a file that is
/// missing or damaged, which a read or a write would go on without. The lack of memory throws, and that of descriptors
/// fails the running `Task`.
void FailOnShortage(int error);

/// Whether there are descriptors and address space for the window toolkit or OpenGL to load their plug-ins. Neither
/// tries twice: the toolkit ends the process, and OpenGL stays without a driver.
bool HasRoomForPlugIns();

}  // namespace tsrn::platform
