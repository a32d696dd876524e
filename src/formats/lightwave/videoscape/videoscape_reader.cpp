/*
 * Reads a VideoScape text into points and polygon loops, sorts the loops onto layers by colour and
 * has faces built from them. The vertices are read line by line, and the remaining text as a
 * stream of words, because polygons may run across lines. Problems are recorded in the shared
 * state, which stops the stream and is checked before any layer is added.
 */
#include "core/axes.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/lightwave/videoscape/videoscape.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"
#include "processing/material_setters.h"
#include "processing/triangulation/outline_faces.h"

namespace tsrn::lightwave {
namespace {

// The count is a line of its own. If the text ends early, the points read so far are returned.
tag_FVECTORS ReadVertexLines(LineReader& lines) {
    const int count = TextToInt(lines.ReadFilledLine().value_or(""));
    tag_FVECTORS points;
    while (points.size() < count) {
        const auto line = lines.ReadFilledLine();
        if (!line) break;
        const auto [x, y, z] = WordScanner(*line).Doubles<3>();
        points.Append({.position = ToModelAxes(Vec3{x, y, z}, AxisOrder::Xzy)});
    }
    return points;
}

/// The numbers after the vertices, which run on from line to line.
class PolygonStream {
public:
    PolygonStream(TTsrnBase& state, const InputFile& file, std::string_view text)
        : state_(state), progress_(state, file.bytes()), words_(text) {}

    /// A polygon that the end of the file cuts short is left out.
    OutlineLoops ReadPolygons() {
        while (progress_.Continue(AsBytes(words_.rest()))) {
            const std::optional<int> color = ReadLoop(LoopRole::Surface);
            if (!color) break;
            // A negative colour code announces detail polygons.
            if (*color < 0) ReadDetails();
        }
        // Moves the loops out, so this can be called only once per stream.
        return std::move(polygons_);
    }

private:
    // No value means that the text has ended, an error is set or a word was too long; callers
    // treat these alike and stop.
    std::optional<int> Next() {
        constexpr std::size_t kTooLong = 32'758;
        if (words_.atEnd() || state_.Failed()) return std::nullopt;
        const std::string_view word = words_.Word();
        if (word.size() < kTooLong) return TextToInt(word);
        if (!state_.quiet) state_.ShowMessageBox("Line is too long for buffer", "Read ASCII");
        // Leaves the scanner at the end of the text, so that later calls stop too instead of
        // resuming after the long word.
        words_ = WordScanner(words_.rest().substr(words_.rest().size()));
        return std::nullopt;
    }

    // A count below 1 is an error, but the end of the text is not: it gives 0, and `ReadLoop` then
    // finds no colour and ends the reading normally.
    int NextCount() {
        const std::optional<int> count = Next();
        if (count && *count < 1) state_.RaiseError();
        return count.value_or(0);
    }

    /// Adds a loop, and returns its colour code as the file gives it.
    std::optional<int> ReadLoop(LoopRole role) {
        corners_.clear();
        for (int left = NextCount(); left > 0; --left) {
            const std::optional<int> corner = Next();
            if (!corner) return std::nullopt;
            corners_.push_back(*corner);
        }
        const std::optional<int> color = Next();
        // The loop is added only once its colour has been read. The remainder is taken before
        // `abs`, so even the lowest `int` does not overflow; with 64 colours, -70 becomes 6. The
        // caller gets the unreduced value, as it needs the sign.
        if (color) polygons_.Add(corners_, std::abs(*color % kVideoScapeColorCount), role);
        return color;
    }

    // A count comes first, then that many loops. In "3 0 1 2 -5 1 3 3 4 5 7" the surface 0 1 2 of
    // colour 5 has one detail, 3 4 5 of colour 7. A negative colour on a detail announces nothing
    // further.
    void ReadDetails() {
        for (int left = NextCount(); left > 0; --left) {
            if (!ReadLoop(LoopRole::Detail)) return;
        }
    }

    TTsrnBase& state_;
    ReadProgress progress_;
    WordScanner words_;
    OutlineLoops polygons_;
    std::vector<int> corners_;  ///< Of the loop in hand.
};

// The code is part of the layer name, so an existing layer of that name is reused and takes the
// colour of the code.
tag_LAYER_DATA& AddColorCodeLayer(TTsrnBase& state, int code) {
    constexpr int kCodeDigits = 2;
    tag_LAYER_DATA& layer =
        state.AddLayer(NumberedLayerName(state.options.defaultLayerName, code, kCodeDigits), LayerReuse::ReuseExisting);
    layer.hasData = layer.output = true;
    layer.material.lightWave.videoScapeColor = static_cast<std::int16_t>(code);
    SetMaterialColor(layer.material, ToRgb(VideoScapeColor(code)));
    return layer;
}

void PutOnColorCodeLayers(TTsrnBase& state, OutlineLoops& polygons) {
    std::array<tag_LAYER_DATA*, kVideoScapeColorCount> layers{};
    for (tag_LW_FACE_PARENT& loop : polygons.all()) {
        // The index is in range because `ReadLoop` has reduced the colour. Being a reference to
        // the slot, `layer` also fills the table, so each colour adds its layer once, on first
        // use.
        tag_LAYER_DATA*& layer = layers[loop.colorWord];
        if (!layer) layer = &AddColorCodeLayer(state, loop.colorWord);
        loop.layer = layer;
    }
    state.SortLayerNames();
}

}  // namespace

void ReadVideoScapeFile(TTsrnBase& state, const InputFile& file) {
    state.ShowStatusText("Reading VideoScape File");
    LineReader lines(file.text(), state);
    // Skips the signature line, which is not checked here.
    lines.ReadFilledLine();
    tag_FVECTORS points = ReadVertexLines(lines);
    if (points.empty()) state.RaiseError();
    // Must follow the vertices, as `rest` begins where the line reader stopped.
    OutlineLoops polygons = PolygonStream(state, file, lines.rest()).ReadPolygons();
    if (state.Failed()) return;

    PutOnColorCodeLayers(state, polygons);
    BuildFacesFromOutlines(state, points, std::move(polygons));
}

}  // namespace tsrn::lightwave
