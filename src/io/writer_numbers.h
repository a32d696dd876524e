#pragma once

#include "core/state_facet.h"
#include "core/vector.h"

namespace tsrn {

struct NumberFormat;

/// The numbers that writers write: their formats (io/number_format.h) as the options ask for them, and the positions.
/// Making a format brings its option into range.
class WriterNumbers : public StateFacet<WriterNumbers> {
public:
    /// The scale of the running write.
    double outputScale = 1;

    NumberFormat SetCoordFormat();
    NumberFormat SetNormalFormat();
    NumberFormat SetColorFormat();
    NumberFormat SetUvFormat();
    NumberFormat SetSecondCoordFormat(int decimals) const;

    /// A position as it is written: from the output origin, and scaled. Exchanging axes is left to the writer.
    Vec3 VertexToOutput(const Vec3& position) const;
    /// The model's sides as they are written; never negative, whatever the scale.
    Vec3 OutputSize() const;

private:
    NumberFormat MakeFormat(int& decimals, int fewest) const;
};

}  // namespace tsrn
