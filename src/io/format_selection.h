#pragma once

#include "core/state_facet.h"
#include "io/formats.h"

namespace tsrn {

/// The formats of the running, or else the last, read and write.
class FormatSelection : public StateFacet<FormatSelection> {
public:
    InputFormat inputFormat = InputFormat::Dxf;
    ReaderKind readerKind = ReaderKind::Dxf;
    /// A picture is read as a landscape, not as outlines.
    bool imageAsTerrain = false;
    OutputFormat outputFormat = OutputFormat::Dxf;
    /// The picture to write is a landscape's contour map, not the view.
    bool writeContourMap = false;

    WriterKind writerKind() const { return WriterKindOf(outputFormat).value_or(WriterKind::Dxf); }

    /// Chooses an input format with its reader kind and the flags that go with it.
    void SetReaderKind(InputFormat format);

    /// Choose by a number of the interface; false for a number that names no format.
    bool SelectReadFormat(int readNumber);
    bool SelectWriteFormat(int writeNumber);
};

}  // namespace tsrn
