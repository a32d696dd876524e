#pragma once

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

/// The pelvis of a model that is to be written as an avatar; otherwise null.
const tag_LAYER_DATA* FindPelvis(const TTsrnBase& state);

}  // namespace tsrn
