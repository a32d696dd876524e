/*
 * Reads the height samples of two kinds of CNC probe file and has them meshed as a point cloud.
 * Each reader goes through the text line by line, passes over what is no sample and collects
 * points. The mesh is built when there are at least kFewestScanSamples of them; with fewer, the
 * reader returns without a mesh and without a message.
 */
#include "formats/probes/probe_files.h"

#include "core/state.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"
#include "terrain/scans/scan_mesh.h"

namespace tsrn {
namespace {

constexpr CharSet kShopBotSeparators(";, \t");
constexpr std::string_view kGCodeCommentMarks = "(;";

struct MaxNcMove {
    bool alongY;
    double coordinate;
    std::optional<double> height;
};

// "Y0.5Z1.2" gives a move along y to 0.5 with height 1.2; "X0.1" gives one along x without a
// height.
std::optional<MaxNcMove> ParseMaxNcMove(std::string_view line) {
    const bool alongY = StartsWithNoCase(line, "Y");
    if (!alongY && !StartsWithNoCase(line, "X")) return std::nullopt;
    // Cut off first, so that a z within a comment is not taken for a height.
    line = line.substr(0, line.find_first_of(kGCodeCommentMarks));
    const std::size_t cut = line.find(line.find('Z') != line.npos ? 'Z' : 'z');
    return MaxNcMove{alongY, TextToDouble(line.substr(1)),
                     cut == line.npos ? std::nullopt : std::optional(TextToDouble(line.substr(cut + 1)))};
}

}  // namespace

void ReadMaxNc(TTsrnBase& state, const InputFile& file) {
    constexpr int kFewestRows = 2;
    state.ShowStatusText("Reading MaxNC File");
    ScanSamples samples;
    // Keeps the last x and y, because a line changes just one of them.
    Vec3 probe;
    int rows = 0;
    LineReader lines(WithoutByteOrderMark(file.text()), state);
    while (const auto line = lines.ReadTextLine()) {
        const std::string_view statement = TrimLeft(*line);
        // Must come before the parsing: a comment is no move and would otherwise end the scan.
        if (statement.find_first_of(kGCodeCommentMarks) == 0) continue;
        const std::optional<MaxNcMove> move = ParseMaxNcMove(statement);
        // An empty line ends the scan too: the moves after it only park the probe.
        if (!move && rows > 0) break;
        // Moves along x before the first one along y are passed over.
        if (!move || (rows == 0 && !move->alongY)) continue;
        (move->alongY ? probe.y : probe.x) = move->coordinate;
        // The first move along y only starts the scan.
        if (rows > 0 && move->height) samples.push_back({{probe.x, probe.y, *move->height}});
        rows += move->alongY;
    }
    if (rows >= kFewestRows && samples.size() >= kFewestScanSamples) PointCloudToMesh(state, std::move(samples));
}

void ReadShopBot(TTsrnBase& state, const InputFile& file) {
    state.ShowStatusText("Reading ShopBot File");
    ScanSamples samples;
    LineReader lines(WithoutByteOrderMark(file.text()), state);
    while (const auto line = lines.ReadTextLine()) {
        WordScanner words(*line, kShopBotSeparators);
        if (!EqualsNoCase(words.Word(), "M3")) continue;
        const auto [x, y] = words.Doubles<2>();
        // A move with fewer than three numbers has no height and is no sample.
        if (!words.atEnd()) samples.push_back({{x, y, words.Double()}});
    }
    if (samples.size() >= kFewestScanSamples) PointCloudToMesh(state, std::move(samples));
}

}  // namespace tsrn
