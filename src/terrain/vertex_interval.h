#pragma once

#include "core/landscape.h"

namespace tsrn {

/// Every how many rows and columns a landscape is drawn and written.
struct VertexInterval {
    enum class Choice { Step1, Step2, Step4, Step8, Pick };
    static constexpr int kDefaultPick = 10;

    Choice choice = Choice::Step4;
    int pickValue = kDefaultPick;

    int Step() const { return choice == Choice::Pick ? pickValue : 1 << static_cast<int>(choice); }

    /// Chooses the interval that leaves about 600 points along the longer side of a grid that has just been read.
    void SetDemStep(const tag_LANDSCAPE& landscape);

    /// When the pick value is in use and below 1, or over a third of a side of the window, it becomes the default.
    void KeepPickWithin(GridWindow clip);
};

}  // namespace tsrn
