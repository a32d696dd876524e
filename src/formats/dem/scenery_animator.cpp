// Scenery Animator landscapes: big-endian chunks after a "SANM" header that encloses nothing.
#include <algorithm>

#include "core/state.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/height_output.h"
#include "io/iff_chunk.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "io/read_progress.h"

namespace tsrn {
namespace {

constexpr std::string_view kScenerySignature = "SANM";
constexpr std::uint32_t kSignatureChunkSize = 7;
constexpr std::size_t kSceneryHeaderSize = 100;
constexpr std::size_t kMaxSceneryName = 65;

/// A negative height is the number of a lake, in these bits. The lake chunk begins with a word that is no level.
constexpr int kLakeMask = 0x7F00;
constexpr int kLakeShift = 8;
using LakeChunk = std::array<std::int16_t, 1 + (kLakeMask >> kLakeShift) + 1>;

/// Leaves the table as it is unless the chunk has exactly its size.
template <class T, std::size_t N>
void ReadSceneryTable(ByteReader chunk, std::array<T, N>& table) {
    if (chunk.size() == sizeof(table)) table = chunk.Read<T, N>();
}

template <class T, std::size_t N>
void WriteSceneryTable(OutputFile& out, std::string_view id, const std::array<T, N>& table) {
    WriteIffChunkHeader(out, id, sizeof(table));
    for (const T value : table) out.Be<T>(value);
}

void DecodeSceneryRow(ByteReader& in, std::span<float> row) {
    std::int16_t height = 0;
    bool inLake = false;
    for (std::size_t column = 0; column < row.size(); ++column) {
        const std::int8_t step = column == 0 ? kAbsoluteHeight : in.I8();
        if (step == kAbsoluteHeight) {
            height = in.I16();
            inLake = height < 0;
        } else if (!inLake) {
            height = static_cast<std::int16_t>(height + step);
        }
        row[column] = height;
    }
}

class SceneryReader {
public:
    SceneryReader(TTsrnBase& state, const InputFile& file) : state_(state), file_(file) {}

    void Read() {
        ByteReader in(file_.bytes(), ByteOrder::big);
        in.Skip(kIffHeaderSize);
        while (const std::optional<IffChunk> chunk = ReadIffChunk(in)) ReadChunk(*chunk);
        if (!landscape_) return state_.RaiseError();
        FillLakes();
        landscape_->scenery = tables_;
        landscape_->name = name_;
        landscape_->utmX = utmX_;
        landscape_->utmY = utmY_;
        state_.FinishLandscape();
    }

private:
    void ReadChunk(const IffChunk& chunk) {
        switch (chunk.id) {
            case FourCc("COLR"): return ReadSceneryTable(chunk.data, tables_.colors);
            case FourCc("CB16"): return ReadSceneryTable(chunk.data, tables_.cb16);
            case FourCc("CB32"): return ReadSceneryTable(chunk.data, tables_.cb32);
            case FourCc("CMAP"):
                ReadSceneryTable(chunk.data, tables_.colorMap16);
                return ReadSceneryTable(chunk.data, tables_.colorMap32);
            case FourCc("LAKE"): return ReadSceneryTable(chunk.data, lakes_);
            case FourCc("DEMH"): return ReadHeader(chunk.data);
            case FourCc("DEM "): return ReadHeights(chunk.data);
        }
    }

    void ReadHeader(ByteReader in) {
        if (landscape_ || in.size() != kSceneryHeaderSize) return;
        tables_.firstValue = in.I32();
        rows_ = in.I32();
        columns_ = in.I32();
        in.Skip(2 * sizeof(std::int32_t));  // The lowest and the highest height.
        tables_.firstWord = in.U16();
        spacing_ = in.U16();
        tables_.thirdWord = in.U16();
        utmX_ = in.I32();
        utmY_ = in.I32();
        name_ = in.PaddedText(kMaxSceneryName);
    }

    void ReadHeights(ByteReader in) {
        if (landscape_) return;
        if (!in.Holds(std::int64_t{rows_} * columns_)) return state_.RaiseError();
        landscape_ = state_.BeginLandscape(columns_, rows_, spacing_, spacing_);
        if (!landscape_) return;
        ReadProgress progress(state_, file_.bytes());
        for (int row = 0; row < rows_ && progress.Continue(in.bytes().subspan(in.position())); ++row) {
            DecodeSceneryRow(in, landscape_->Row(row));
        }
        if (in.overran()) state_.RaiseError();
    }

    void FillLakes() {
        for (float& height : landscape_->heights) {
            if (height >= 0) continue;
            const int lake = (static_cast<int>(height) & kLakeMask) >> kLakeShift;
            height = std::max<std::int16_t>(lakes_[1 + lake], 0);
        }
    }

    TTsrnBase& state_;
    const InputFile& file_;
    tag_LANDSCAPE* landscape_ = nullptr;
    SceneryTables tables_;
    LakeChunk lakes_{};
    std::string_view name_;
    int columns_ = 0;
    int rows_ = 0;
    int spacing_ = 0;
    int utmX_ = 0;
    int utmY_ = 0;
};

void WriteSceneryHeader(OutputFile& out, const LandscapeOutput& grid, const SteppedHeights& stepped) {
    const tag_LANDSCAPE& landscape = grid.landscape();
    const SceneryTables& tables = landscape.scenery;
    WriteIffChunkHeader(out, kScenerySignature, kSignatureChunkSize);
    WriteSceneryTable(out, "COLR", tables.colors);
    WriteSceneryTable(out, "CB16", tables.cb16);
    WriteSceneryTable(out, "CB32", tables.cb32);
    WriteSceneryTable(out, "CMAP", tables.colorMap16);
    WriteSceneryTable(out, "CMAP", tables.colorMap32);

    const auto [lowest, highest] = std::ranges::minmax(stepped.heights());
    WriteIffChunkHeader(out, "DEMH", kSceneryHeaderSize);
    out.Be<std::int32_t>(tables.firstValue, stepped.rows(), stepped.columns(), lowest, highest);
    out.Be<std::uint16_t>(tables.firstWord, kUsualDemSpacing, tables.thirdWord);
    out.Be<std::int32_t>(landscape.utmX, landscape.utmY);
    out.WritePadded(grid.layer().name(), kMaxSceneryName);
    out.WriteZeros(1);
}

}  // namespace

bool TRwdem::IdentifySceneryAnimator(const InputFile& file) {
    return HasSignature(file.bytes(), kScenerySignature);
}

void TRwdem::ReadSceneryAnimator(const InputFile& file) {
    state().ShowStatusText("Reading Scenery Animator File");
    SceneryReader(state(), file).Read();
}

void TRwdem::WriteSceneryAnimator(const std::string& path) {
    WriteDem(state(), path, DemOutputMode::Interval, "Writing Scenery Animator File",
             [](OutputFile& out, const LandscapeOutput& grid) {
                 const SteppedHeights stepped(grid, SteppedHeights::Negatives::Lift);
                 WriteSceneryHeader(out, grid, stepped);
                 WriteIffChunkHeader(out, "DEM ", stepped.heights().size() + stepped.rows());
                 for (int row = 0; row < stepped.rows(); ++row) {
                     out.Be<std::int16_t>(stepped.Row(row).front());
                     WriteHeightSteps(out, stepped.Row(row));
                 }
             });
}

}  // namespace tsrn
