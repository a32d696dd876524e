/*
 * Turns the text entities of a drawing into letter geometry. A text is built about the origin
 * first, and only when that succeeds is it turned and put in its place, so one that is skipped or
 * fails gets no placement. The order of the last steps differs by kind: a TEXT is moved before its
 * extrusion is applied, an MTEXT after it.
 */
#include "formats/dxf/entities/text_entities.h"

#include "core/angles.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/utf8.h"
#include "formats/dxf/text_encoding.h"
#include "processing/drawing/block_inserter.h"
#include "processing/drawing/object_axes.h"
#include "processing/primitives/record_placement.h"
#include "tools/text/ttf_engine.h"

namespace tsrn::dxf {
namespace {

// The axes turn with the vertices, so that the text data still describes the letters as drawn. It
// needs `record.text`, so callers come here only after BuildTextGeometry has returned true.
void RotateTextRecord(double degrees, tag_DXF_DATA& record) {
    if (degrees == 0) return;
    const Matrix4 rotation = Mat4RotateZ(degrees);
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = WithoutRoundingNoise(rotation * vertex.position);
    for (Vec3& axis : record.text->axes) axis = WithoutRoundingNoise(rotation * axis);
}

void PlaceTextRecord(const Vec3& insertion, tag_DXF_DATA& record) {
    for (tag_FVECTOR& vertex : record.vertices) vertex.position += insertion;
    record.text->insertion = insertion;
}

/// In degrees. The direction of an MTEXT counts before its angle.
double RotationOfMText(const Entity& text) {
    // ApplyExtrusion tilts the record later, so the angle is measured within the plane of the
    // text: along 0 and across 2 give 90. A direction that is missing or stands upright on that
    // plane gives nearly 0 for both, and the angle decides.
    const Matrix4 axes = ArbitraryAxes(text.extrusion.value_or(Vec3{}));
    const double along = DotProduct(text.points[1], axes * Vec3{1, 0, 0});
    const double across = DotProduct(text.points[1], axes * Vec3{0, 1, 0});
    if (std::hypot(along, across) > kNegligible) return ToDegrees(std::atan2(across, along));
    // The format's reference says radians, but most programs write degrees.
    const bool isInDegrees = std::abs(text.rotation()) > 2 * std::numbers::pi;
    // A 90 exceeds 2 pi and stays 90, while 1.5708 counts as radians and becomes 90 too.
    return isInDegrees ? text.rotation() : ToDegrees(text.rotation());
}

}  // namespace

bool TextConverter::enabled() const {
    return state_.options.dxf.textMode != DxfOptions::TextMode::Skip;
}

void TextConverter::ConvertText(const Entity& text, tag_DXF_DATA& record) {
    if (!BuildTextGeometry(text.text, text.height(), record)) return;
    record.text->mirroredX = text.generationFlags() & kBackwards;
    record.text->mirroredY = text.generationFlags() & kUpsideDown;
    const double width = text.widthFactor() == 0 ? 1 : text.widthFactor();
    record.text->widthFactor = width;
    // This comes before the turn and the move, while the insertion point is still the origin, so
    // the letters flip about that point and along their own axes. A backwards text with a factor
    // of 0.8 scales x by -0.8.
    TransformGeometry(record,
                      Mat4Scale({record.text->mirroredX ? -width : width, record.text->mirroredY ? -1.0 : 1.0, 1}));
    RotateTextRecord(text.rotation(), record);
    PlaceTextRecord(text.points[0], record);
    if (text.extrusion) ApplyExtrusion(record, *text.extrusion);
}

void TextConverter::ConvertMText(const Entity& text, tag_DXF_DATA& record) {
    constexpr std::string_view kCentered = "\\A1;";
    std::string_view words = text.text;
    if (words.starts_with(kCentered)) words.remove_prefix(kCentered.size());
    if (!BuildTextGeometry(words, text.height(), record)) return;
    RotateTextRecord(RotationOfMText(text), record);
    // Unlike that of other texts, its insertion point is not measured along its own axes.
    if (text.extrusion) ApplyExtrusion(record, *text.extrusion);
    PlaceTextRecord(text.points[0], record);
}

bool TextConverter::BuildTextGeometry(std::string_view written, double height, tag_DXF_DATA& record) {
    if (!enabled() || written.empty()) return false;
    const std::string text = DecodeText(written);
    // The copies are paid for before they are made, and a letter counts each time it occurs. The
    // first use of letters() loads the font, so the failure state is looked at after the sum.
    std::uint64_t cost = 0;
    for (const char32_t code : CharactersOf(text)) cost += ExpansionCostOf(letters()[code].geometry);
    if (state_.Failed() || !SpendOnCopies(state_, budget_, cost)) return false;
    if (height == 0) height = 1;
    BuildTtfText(letters(), text, record, height * CellPerCapital(), TextDirection::Across);
    if (record.vertices.empty()) return false;
    record.text->height = height;
    return true;
}

/// The height of a text is that of its capitals.
double TextConverter::CellPerCapital() {
    // With a cell of 10 and an H that reaches 7, a text height of 3.5 asks for a cell of 5. An H
    // without height leaves the two equal.
    const tag_TTF_LETTER& capital = letters()['H'];
    double top = 0;
    for (const tag_FVECTOR& vertex : capital.geometry.vertices) top = std::max(top, vertex.position.y);
    return top > 0 ? capital.cellHeight / top : 1;
}

const LetterTable& TextConverter::letters() {
    if (!letters_) {
        const DxfOptions& options = state_.options.dxf;
        const LetterStyle style{.faceName = options.fontName,
                                .extruded = options.textMode == DxfOptions::TextMode::Extruded};
        letters_ = std::make_unique<LetterTable>(state_.engine<TRttf>().LoadTtfLetters(style));
    }
    return *letters_;
}

}  // namespace tsrn::dxf
