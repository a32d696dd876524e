// The files that the probes of CNC machines write. Neither has a signature.
#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;

/// Lines such as "Y0.5Z1.2" and "X0.1Z1.3", each of which moves along one axis. One without a height takes no sample.
void ReadMaxNc(TTsrnBase& state, const InputFile& file);

/// A part file whose "M3, x, y, z" moves are the samples.
void ReadShopBot(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
