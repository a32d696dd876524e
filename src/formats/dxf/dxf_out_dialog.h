#pragma once

namespace tsrn {

class TTsrnBase;

/// Asks for the options of DXF writes.
bool RunDxfOutDialog(TTsrnBase& state);

}  // namespace tsrn
