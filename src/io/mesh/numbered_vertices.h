#pragma once

#include <span>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

/// For a format that gives its vertices numbers of its own, in any order and with any gaps.
class NumberedVertices {
public:
    void Add(int number, const Vec3& position) { entries_.push_back({number, position}); }

    /// Makes them the vertices of an empty mesh, by ascending number. Of two with one number the later holds.
    void AddTo(Geometry& mesh);

    /// After `AddTo`, turns numbers into indices of the mesh. False when one names no vertex.
    bool ToIndices(std::span<int> numbers) const;

private:
    struct Entry {
        int number;
        Vec3 position;
    };

    LargeVector<Entry> entries_;
    LargeVector<int> numbers_;  ///< By index.
};

}  // namespace tsrn
