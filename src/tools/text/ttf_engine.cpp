#include "tools/text/ttf_engine.h"

#include "core/geometry_append.h"
#include "core/state.h"
#include "tools/extrusion/extrude.h"
#include "tools/extrusion/solid.h"
#include "tools/outlines/outline_fill.h"
#include "tools/text/font_search.h"
#include "tools/text/text_layout.h"
#include "tools/text/ttf_font.h"

namespace tsrn {
namespace {

/// Runs `use` on the font that the options name, if there is one.
template <class Use>
void WithFont(TTsrnBase& state, const TextOptions& options, Use use) {
    const auto file = FindFontFile(state, options);
    const auto font = file ? TrueTypeFont::Open(file->octets()) : std::nullopt;
    if (!font) return;
    state.ShowStatusText("Reading TrueType font");
    use(*font);
    state.ClearStatusText();
}

void AddTextLayer(TTsrnBase& state, TextLayer& text) {
    tag_LAYER_DATA& layer = state.AddLayer(text.name, LayerReuse::ReuseExisting);
    layer.hasData = layer.output = true;
    state.SetMaterialPen(layer.material, text.pen);
    for (Geometry& shape : text.shapes) {
        tag_DXF_DATA& record = state.model().dxfDataList.PushBack();
        record.SetLayer(&layer);
        record.kind = shape.faces.empty() ? RecordKind::Outline : RecordKind::Mesh;
        record.entityCode = shape.faces.empty() ? kClosedOutlineCode : 0;
        record.geometry() = std::move(shape);
    }
}

TextOptions LetterOptions(const LetterStyle& style, const TextOptions& hostOptions) {
    TextOptions options{.bold = style.bold, .italic = style.italic, .simplifyOutlines = false};
    if (!style.faceName.empty()) options.faceName = style.faceName;
    options.fontFolder = hostOptions.fontFolder;
    return options;
}

Geometry MergeGlyphShapes(TextShapes& shapes, bool extruded) {
    constexpr double kLetterDepth = 0.01;
    const tag_BEVEL_SET plain{.upper = {{.height = kLetterDepth}}, .upperOn = true};
    Geometry letter;
    for (Geometry& shape : shapes) {
        if (shape.faces.empty()) continue;
        DropOutlineChain(shape);
        AppendGeometry(letter, extruded ? BuildSolid(shape, plain) : shape);
    }
    return letter;
}

}  // namespace

void TRttf::ReadFontAndBuild(std::u16string_view text) {
    state().ResetErrors();
    WithFont(state(), state().options.text, [&](const TrueTypeFont& font) { BuildTextLayers(font, text); });
}

void TRttf::BuildTextLayers(const TrueTypeFont& font, std::u16string_view text) {
    const TextOptions& options = state().options.text;
    std::vector<TextLayer> layers = LayOutText(state(), font, text, options);
    if (state().Failed()) return;
    for (TextLayer& layer : layers) {
        if (!layer.shapes.empty()) AddTextLayer(state(), layer);
    }

    RecordList& records = model().dxfDataList;
    if (records.empty()) return;
    model().noFill = true;
    if (!options.extrude || !std::ranges::all_of(records, &Geometry::IsMesh)) {
        for (tag_DXF_DATA& record : records) DropOutlineChain(record);
        return;
    }
    state().ShowStatusText("Extruding Text", StatusMode::OncePerSecond);
    TExtrude& extruder = state().engine<TExtrude>();
    extruder.AddHeightProfile(options.depth);
    extruder.PrepareExtrusion();
    if (!state().Failed()) extruder.ExtrudeOutlines();
}

LetterTable TRttf::LoadTtfLetters(const LetterStyle& style) {
    constexpr double kCellPerTallestLetter = 1.1;
    const TextOptions options = LetterOptions(style, state().options.text);
    LetterTable letters;
    WithFont(state(), options, [&](const TrueTypeFont& font) {
        std::vector<TextLayer> glyphs(letters.size());
        for (char16_t code = 1; code < letters.size() && !state().Failed(); ++code) {
            glyphs[code].shapes = ShapeCharacter(state(), font, code, options).value_or(TextShapes{});
        }
        const Box box = BoxAround(glyphs);
        const double scale = options.height / UsableHeight(box.max.y * kCellPerTallestLetter);
        for (char16_t code = 1; code < letters.size(); ++code) {
            ShiftAndScale(glyphs[code].shapes, -box.min.x, scale);
            letters[code] = {.geometry = MergeGlyphShapes(glyphs[code].shapes, style.extruded),
                             .cellHeight = options.height,
                             .advance = AdvanceOf(font, code) * scale};
        }
    });
    return letters;
}

}  // namespace tsrn
