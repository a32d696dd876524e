/*
 * Applies a choice of format, made by enumerator or interface number, to the state together with
 * the flags that depend on it.
 */
#include "io/format_selection.h"

#include "core/state.h"
#include "tsrn/formats.h"

namespace tsrn {

void FormatSelection::SetReaderKind(InputFormat format) {
    using enum InputFormat;
    inputFormat = format;
    // A format without a reader, such as Viewpoint, leaves the kind as it was.
    readerKind = ReaderKindOf(format).value_or(readerKind);
    imageAsTerrain = format == IffToDem || format == BmpToDem || format == BitmapToDem;
    model().dxfMode = format == DxfToDxf ? DxfMode::DxfToDxf : DxfMode::None;
    model().readAsPointCloud = format == DxfPointCloud;
}

bool FormatSelection::SelectReadFormat(int readNumber) {
    const auto format = InputFormatOfNumber(readNumber);
    if (format) SetReaderKind(*format);
    return format.has_value();
}

bool FormatSelection::SelectWriteFormat(int writeNumber) {
    const auto format = OutputFormatOfNumber(writeNumber);
    if (!format) return false;
    outputFormat = *format;
    // Contour maps share OutputFormat::Bmp with views, so this flag tells them apart.
    writeContourMap = writeNumber == TSRN_WRITE_CONTOUR_MAP;
    return true;
}

}  // namespace tsrn
