#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace tsrn {

/// Bounds what a file may make beyond what it spells out: instances, block inserts, tessellated primitives. A few
/// kilobytes of nested references can ask for more geometry than any machine holds, so a reader spends from this
/// before it copies, and fails the read when it is refused.
///
/// The unit is about the memory of one face. The allowance grows with the file, since a real scene's does.
class ExpansionBudget {
public:
    /// What a further layer with its record costs, beside its geometry.
    static constexpr std::uint64_t kLayerCost = 16;

    explicit ExpansionBudget(std::size_t fileSize) : left_(std::min(kForAnyFile + kPerByte * fileSize, kAtMost)) {}

    /// Adds the allowance of a further file that the first one names.
    void AddFile(std::size_t fileSize) { left_ = std::min(left_ + kPerByte * fileSize, kAtMost); }

    /// False, from then on, once more was asked for than is left.
    [[nodiscard]] bool Spend(std::uint64_t cost) {
        exceeded_ = exceeded_ || cost > left_;
        if (!exceeded_) left_ -= cost;
        return !exceeded_;
    }

    std::uint64_t left() const { return exceeded_ ? 0 : left_; }

private:
    static constexpr std::uint64_t kForAnyFile = 2'000'000;
    static constexpr std::uint64_t kPerByte = 32;
    static constexpr std::uint64_t kAtMost = 50'000'000;

    std::uint64_t left_;
    bool exceeded_ = false;
};

}  // namespace tsrn
