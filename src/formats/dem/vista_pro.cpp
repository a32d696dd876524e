// VistaPro landscapes: a big-endian header, then rows of run-length encoded height differences.
#include <algorithm>

#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/height_output.h"
#include "io/byte_reader.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "io/read_progress.h"

namespace tsrn {
namespace {

constexpr std::string_view kVistaSignature = "Vista DEM File";
// WriteVistaHeader pads the signature up to here, and the two integers it puts next fill the eight
// bytes before kVistaSizeOffset.
constexpr std::size_t kVistaFlagsOffset = 128;
constexpr std::size_t kVistaSizeOffset = 136;
constexpr std::size_t kVistaColorsOffset = 1116;
constexpr std::size_t kVistaRowsOffset = 2048;

/// The side of a file that states no width.
constexpr int kClassicVistaSide = 258;
/// A run of two bytes gives up to 129 heights.
constexpr std::int64_t kMostVistaHeightsPerByte = 65;
// The data size less one must fit a control byte that is not negative, so at most 127. A first
// block of 100 steps and a two-byte height gives 101.
constexpr std::size_t kStepsPerVistaBlock = 100;

/// A row is its byte count and blocks, each a control byte and its data.
class VistaRowDecoder {
public:
    VistaRowDecoder(ByteReader& in, std::span<float> row) : in_(in), row_(row) {}

    // The byte count fixes where the row ends, so bytes left after the row is full are skipped and
    // the reader stands at the next row. A count of 0 leaves the row as it was.
    void Decode() {
        const std::size_t size = in_.U16();
        const std::size_t end = in_.position() + size;
        if (size > 0) DecodeFirstBlock();
        while (in_.position() < end && column_ < row_.size() && !in_.overran()) DecodeBlock();
        if (in_.position() < end) in_.Skip(end - in_.position());
    }

private:
    // A control of 0 is followed by just the high byte of a starting height, and nothing is
    // emitted: a byte of 3 sets 768, and a step of 5 in the next block then gives 773. Otherwise a
    // whole height comes first. It takes two of the control + 1 data bytes, which leaves control -
    // 1 for steps.
    void DecodeFirstBlock() {
        constexpr int kHighByte = 256;
        const int control = in_.I8();
        if (control == 0) {
            height_ = static_cast<std::int16_t>(in_.I8() * kHighByte);
            return;
        }
        Emit(in_.I16());
        DecodeSteps(control - 1);
    }

    // A control of 0 or more announces control + 1 bytes of single steps. A negative one repeats
    // one step 1 - control times: -1 gives 2 heights and -128 gives 129. The step is added anew
    // for each height, so a run is an even slope, and level ground only where the step is 0.
    void DecodeBlock() {
        const int control = in_.I8();
        if (control >= 0) return DecodeSteps(control + 1);
        const int step = in_.I8();
        for (int left = 1 - control; left > 0; --left) Emit(height_ + step);
    }

    // Counts bytes, not heights. The marker kAbsoluteHeight is followed by a height of two bytes,
    // so that one height uses up three: one in the loop's own count and two taken off here.
    void DecodeSteps(int byteCount) {
        for (; byteCount > 0; --byteCount) {
            const std::int8_t step = in_.I8();
            if (step == kAbsoluteHeight) byteCount -= sizeof(std::int16_t);
            Emit(step == kAbsoluteHeight ? in_.I16() : height_ + step);
        }
    }

    // The height is kept even when the row is full, because the next step builds on it. It wraps
    // to 16 bits. Nothing is stored once the reader has overrun, so cells beyond the data keep
    // their earlier value.
    void Emit(int height) {
        height_ = static_cast<std::int16_t>(height);
        if (column_ < row_.size() && !in_.overran()) row_[column_++] = height_;
    }

    ByteReader& in_;
    std::span<float> row_;
    std::size_t column_ = 0;
    std::int16_t height_ = 0;
};

// A width of 0 stands for the classic square, and a height of 1 for a square of the stated width:
// 514 and 1 give 514 by 514.
GridTopology ReadVistaSize(ByteReader& in) {
    in.Seek(kVistaSizeOffset);
    const auto [width, height] = in.Read<std::int32_t, 2>();
    if (width == 0) return {kClassicVistaSide, kClassicVistaSide};
    return {width, height == 1 ? width : height};
}

// The gaps are measured from the current position, so the parts must be written in rising order of
// offset into a file that starts here. Columns and rows land at kVistaSizeOffset, where
// ReadVistaSize looks for them.
void WriteVistaHeader(OutputFile& out, const SceneryTables& tables, const SteppedHeights& stepped) {
    out.WritePadded(kVistaSignature, kVistaFlagsOffset);
    out.Be<std::int32_t>(1, 1, stepped.columns(), stepped.rows(), 1, 0);
    out.WriteZeros(kVistaColorsOffset - out.position());
    for (const std::uint32_t color : tables.vistaProColors) out.Be<std::uint32_t>(color);
    out.WriteZeros(kVistaRowsOffset - out.position());
}

// Needs at least one height, since the step count is one less than the row's length. A row of 258
// heights has 257 steps in blocks of 100, 100 and 57. Its size is 3 control bytes + 2 for the
// first height + 257 = 262, and the controls are 101, 99 and 56. A single height still gets a
// block, of size 3.
void WriteVistaRow(OutputFile& out, std::span<const std::int16_t> row) {
    const std::size_t stepCount = row.size() - 1;
    const std::size_t blockCount =
        std::max<std::size_t>((stepCount + kStepsPerVistaBlock - 1) / kStepsPerVistaBlock, 1);
    const std::size_t size = blockCount + sizeof(std::int16_t) + stepCount;
    // The row's size is stored in 16 bits, so a longer row fails the output instead of being cut
    // to a wrong count.
    if (size > std::numeric_limits<std::uint16_t>::max()) return out.Fail();
    out.Be<std::uint16_t>(size);
    for (std::size_t block = 0; block < blockCount; ++block) {
        const std::size_t start = block * kStepsPerVistaBlock;
        const std::size_t steps = std::min(stepCount - start, kStepsPerVistaBlock);
        const std::size_t dataSize = steps + (block == 0 ? sizeof(std::int16_t) : 0);
        out.Be<std::int8_t>(dataSize - 1);
        if (block == 0) out.Be<std::int16_t>(row.front());
        // A step lies between two heights, so a block needs one height more than it has steps, and
        // it begins with the last height of the block before.
        WriteHeightSteps(out, row.subspan(start, steps + 1));
    }
}

}  // namespace

// Compares the first line without regard to case, and cut at a zero byte, so padding behind the
// signature does not matter.
bool TRwdem::IdentifyVistaPro(const InputFile& file) {
    std::string_view text = file.text();
    return EqualsNoCase(TextBeforeZero(NextToken(text, "\r\n")), kVistaSignature);
}

void TRwdem::ReadVistaPro(const InputFile& file) {
    state().ShowStatusText("Reading VistaPro File");
    if (file.size() <= kVistaRowsOffset) return state().RaiseError();
    ByteReader in(file.bytes(), ByteOrder::big);
    const auto [columns, rows] = ReadVistaSize(in);
    // The first argument is an upper bound of the heights that the file could hold: 129 from two
    // bytes is 64.5 a byte, rounded up to 65.
    tag_LANDSCAPE* landscape = state().BeginClaimedLandscape(file.size() * kMostVistaHeightsPerByte, columns, rows,
                                                             kUsualDemSpacing, kUsualDemSpacing);
    if (!landscape) return;
    in.Seek(kVistaColorsOffset);
    for (std::uint32_t& color : landscape->scenery.vistaProColors) color = in.U32();

    in.Seek(kVistaRowsOffset);
    ReadProgress progress(state(), file.bytes());
    for (int row = 0; row < rows && !in.atEnd() && progress.Continue(in.position()); ++row) {
        // A new decoder for each row starts again at column 0 and height 0, so no height carries
        // over from the row before.
        VistaRowDecoder(in, landscape->Row(row)).Decode();
    }
    state().FinishLandscape();
}

void TRwdem::WriteVistaPro(const std::string& path) {
    WriteDem(state(), path, DemOutputMode::Interval, "Writing VistaPro File",
             [](OutputFile& out, const LandscapeOutput& grid) {
                 // The header takes its size from the same stepped grid as the rows, so both
                 // agree.
                 const SteppedHeights stepped(grid, SteppedHeights::Negatives::Keep);
                 WriteVistaHeader(out, grid.landscape().scenery, stepped);
                 for (int row = 0; row < stepped.rows(); ++row) WriteVistaRow(out, stepped.Row(row));
             });
}

}  // namespace tsrn
