#pragma once

#include "core/layer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::imagine {

/// While it lives, the model's layers are set aside and each record is on a layer "Object_NNN" of its pen's colour.
class PenLayers {
public:
    explicit PenLayers(TTsrnBase& state);
    PenLayers(const PenLayers&) = delete;
    PenLayers& operator=(const PenLayers&) = delete;
    ~PenLayers();

    void MakePenLayers();

private:
    void RestorePenLayers();

    TTsrnBase& state_;
    LayerList ownLayers_;
    int recordCount_;
};

}  // namespace tsrn::imagine
