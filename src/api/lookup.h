// Finding what the arguments of an export name: a layer, one of its records, some of that record's elements.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "api/call.h"

namespace tsrn::api {

/// Whether a layer could bear this name.
bool IsUsableName(const char* name);

tag_LAYER_DATA* ApiFindLayer(TTsrnBase& state, const char* name);

/// The layer's first record of a kind. One that has only vertices so far counts as a cloud too.
tag_DXF_DATA* ApiFindRecord(const tag_LAYER_DATA& layer, RecordKind kind);
tag_DXF_DATA* ApiFindRecord(TTsrnBase& state, const char* layerName, RecordKind kind);

/// Runs the body of an export on the state and a named layer. Gives 0 when there is no such layer.
template <class Body>
int CallOnLayer(const char* name, Body body) noexcept {
    return Call(0, [&](TTsrnBase& state) -> int {
        tag_LAYER_DATA* layer = ApiFindLayer(state, name);
        if (!layer) return 0;
        if constexpr (std::is_void_v<decltype(body(state, *layer))>) {
            body(state, *layer);
            return 1;
        } else {
            return body(state, *layer);
        }
    });
}

/// The same for a change that ends with `TidyModel`, and so can be one of a series. Gives 0 for a landscape.
template <class Body>
int ChangeLayerInSeries(const char* name, Tidying tidying, Body body) noexcept {
    return Call<Series::GoesOn>(0, [&](TTsrnBase& state) {
        JoinLayerSeries(state, tidying);
        tag_LAYER_DATA* layer = ApiFindLayer(state, name);
        return layer && !state.model().hasLandscape && body(state, *layer);
    });
}

/// Runs the body of an export on the state and a record of a named layer. Gives 0 when there is no such record.
template <Series kSeries = Series::Ends, class Body>
int CallOnRecord(const char* layerName, RecordKind kind, Body body) noexcept {
    return Call<kSeries>(0, [&](TTsrnBase& state) -> int {
        tag_DXF_DATA* record = ApiFindRecord(state, layerName, kind);
        return record ? body(state, *record) : 0;
    });
}

/// The same for a change. Gives 0 for a landscape too, which is shown and written from its grid alone.
template <class Body>
int ChangeRecord(const char* layerName, RecordKind kind, Body body) noexcept {
    return CallOnRecord(layerName, kind, [&](TTsrnBase& state, tag_DXF_DATA& record) -> int {
        return state.model().hasLandscape ? 0 : body(state, record);
    });
}

/// The elements that a call is about: one, by its index, or as many of the first as there are.
class Elements {
public:
    /// A negative index stands for its absolute value.
    static Elements One(int index) { return {std::abs(std::int64_t{index}), 1}; }
    static Elements First(int count) { return {0, count}; }

    /// Calls `visit(index, values)` for each of them below `size`, with its `width` values in the host's array. False
    /// when there is no such element or no array.
    template <class Value, class Visit>
    bool ForEach(int size, Value* values, std::size_t width, Visit visit) const {
        const std::int64_t end = std::min<std::int64_t>(first_ + count_, size);
        if (!values || first_ >= end) return false;
        for (auto index = static_cast<int>(first_); index < end; ++index, values += width) visit(index, values);
        return true;
    }

private:
    Elements(std::int64_t first, int count) : first_(first), count_(count) {}

    std::int64_t first_;
    int count_;
};

}  // namespace tsrn::api
