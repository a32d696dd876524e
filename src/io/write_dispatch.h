#pragma once

#include <string>

#include "core/state_facet.h"
#include "io/formats.h"

namespace tsrn {

/// Hands the model to a format's writer.
class WriteDispatch : public StateFacet<WriteDispatch> {
public:
    /// Writes the model in the selected format. When the error counter is set afterwards, no file was made or changed.
    void WriteByType(const std::string& path);

    /// The same in another format, for a writer or a reader that makes a file of a second kind. It
    /// leaves a pending error standing.
    void WriteAs(OutputFormat format, const std::string& path);
};

}  // namespace tsrn
