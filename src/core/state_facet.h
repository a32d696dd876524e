#pragma once

namespace tsrn {

class TTsrnBase;
struct tag_OBJECT_DATA;

/// The base of each of the small classes that `TTsrnBase` is made of. A facet holds one subject and reaches the
/// others through `state()`; its source file includes "core/state.h", where these functions are defined.
template <class Self>
class StateFacet {
public:
    StateFacet(const StateFacet&) = delete;
    StateFacet& operator=(const StateFacet&) = delete;

protected:
    StateFacet() = default;
    ~StateFacet() = default;

    TTsrnBase& state();
    const TTsrnBase& state() const;

    /// The current model.
    tag_OBJECT_DATA& model();
    const tag_OBJECT_DATA& model() const;
};

}  // namespace tsrn
