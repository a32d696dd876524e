#pragma once

namespace tsrn {

class TTsrnBase;

/// Asks for the options of DXF writes. No call of the interface opens it: a host sets the same options by number.
bool RunDxfOutDialog(TTsrnBase& state);

}  // namespace tsrn
