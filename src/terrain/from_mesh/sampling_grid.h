#pragma once

namespace tsrn {

/// The columns or the rows of a grid that is laid over a mesh.
struct SamplingAxis {
    int count = 0;
    double first = 0;  ///< The coordinate of the first line.
    double last = 0;   ///< That of the last, which a stretched axis moves out to the end of the mesh.
    double spacing = 0;

    double At(int line) const { return line == count - 1 ? last : line * spacing + first; }
    double Length() const { return last - first; }
    double LastStep() const { return Length() - (count - 2) * spacing; }
};

struct SamplingGrid {
    SamplingAxis x;
    SamplingAxis y;
    double floor = 0;  ///< The height of a point that no face covers.
};

}  // namespace tsrn
