/*
 * Turns the number options into formats and model positions into output positions, using the scale
 * held in `outputScale`. The option-based setters hand their option by reference to one helper,
 * which stores the corrected count back.
 */
#include "io/writer_numbers.h"

#include <algorithm>
#include <cstdlib>

#include "core/state.h"
#include "io/number_format.h"

namespace tsrn {
namespace {

/// The fewest decimals of a value between 0 and 1.
constexpr int kMinFractionDecimals = 2;

}  // namespace

NumberFormat WriterNumbers::MakeFormat(int& decimals, int fewest) const {
    // Clamping comes first so that `std::abs` never meets the lowest int, which has no positive
    // counterpart. With `fewest` 2, an option of -3 becomes 3 and one of 0 becomes 2.
    decimals = std::max(std::abs(std::clamp(decimals, -kMaxDecimals, kMaxDecimals)), fewest);
    return {decimals, state().options.numbers.compact};
}

NumberFormat WriterNumbers::SetCoordFormat() {
    return MakeFormat(state().options.numbers.coordinateDecimals, 0);
}

NumberFormat WriterNumbers::SetNormalFormat() {
    return MakeFormat(state().options.numbers.normalDecimals, kMinFractionDecimals);
}

NumberFormat WriterNumbers::SetColorFormat() {
    return MakeFormat(state().options.numbers.colorDecimals, kMinFractionDecimals);
}

NumberFormat WriterNumbers::SetUvFormat() {
    return MakeFormat(state().options.numbers.uvDecimals, kMinFractionDecimals);
}

NumberFormat WriterNumbers::SetSecondCoordFormat(int decimals) const {
    return MakeFormat(decimals, 0);
}

Vec3 WriterNumbers::VertexToOutput(const Vec3& position) const {
    return (position - model().outputOrigin) * outputScale;
}

Vec3 WriterNumbers::OutputSize() const {
    return (model().extentsMax - model().extentsMin) * std::abs(outputScale);
}

}  // namespace tsrn
