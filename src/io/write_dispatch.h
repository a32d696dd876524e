#pragma once

#include <string>

#include "core/state_facet.h"

namespace tsrn {

/// Hands the model to a format's writer.
class WriteDispatch : public StateFacet<WriteDispatch> {
public:
    /// Writes the model in the selected format. When the error counter is set afterwards, no file was made or changed.
    void WriteByType(const std::string& path);
};

}  // namespace tsrn
