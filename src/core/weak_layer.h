#pragma once

namespace tsrn {

class tag_LAYER_DATA;

/// A pointer to a layer that may be deleted first, and is null from then on. It holds the layer's id, which unlike its
/// address is not given to a later one.
class WeakLayer {
public:
    WeakLayer() = default;
    WeakLayer& operator=(const tag_LAYER_DATA* layer);

    tag_LAYER_DATA* get() const { return id_ == 0 ? nullptr : FindLiving(id_); }
    operator tag_LAYER_DATA*() const { return get(); }
    tag_LAYER_DATA* operator->() const { return get(); }

private:
    static tag_LAYER_DATA* FindLiving(int id);

    int id_ = 0;
};

}  // namespace tsrn
