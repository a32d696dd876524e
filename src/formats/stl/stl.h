#pragma once

#include <cstddef>
#include <string>

#include "core/engine.h"
#include "core/options.h"

namespace tsrn {

class InputFile;

/// StereoLithography files, text and binary. A solid of the file is a layer of the model. Only the extension tells such
/// a file, so there is no `Identify`.
class TRwstl final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Stl;
    using Engine::Engine;

    void Read(const InputFile& file);
    void Write(const std::string& path);
};

/// The format does not say which way is up; it is taken as Y.
inline constexpr AxisOrder kStlAxes = AxisOrder::XzMinusY;

/// A binary solid is a header with its name, a 32-bit count and the facets. A facet is its normal and three corners,
/// all as little-endian floats, and a 16-bit attribute.
inline constexpr std::size_t kStlHeaderSize = 80;

}  // namespace tsrn
