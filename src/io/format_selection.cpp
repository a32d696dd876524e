#include "io/format_selection.h"

#include "core/state.h"

namespace tsrn {

void FormatSelection::SetReaderKind(InputFormat format) {
    using enum InputFormat;
    inputFormat = format;
    readerKind = ReaderKindOf(format).value_or(readerKind);
    imageAsTerrain = format == IffToDem || format == BmpToDem || format == BitmapToDem;
    model().dxfMode = format == DxfToDxf ? DxfMode::DxfToDxf : format == Xyz ? DxfMode::Xyz : DxfMode::None;
    model().readAsPointCloud = format == DxfPointCloud;
}

bool FormatSelection::SelectReadFormat(int readNumber) {
    const auto format = InputFormatOfNumber(readNumber);
    if (format) SetReaderKind(*format);
    return format.has_value();
}

bool FormatSelection::SelectWriteFormat(int writeNumber) {
    const auto format = OutputFormatOfNumber(writeNumber);
    if (format) outputFormat = *format;
    return format.has_value();
}

}  // namespace tsrn
