/*
 * Turns text into model records or into single letters for a text in another file. Both ways load
 * a font, get flat shapes from it and release the font file when nothing refers to it any more.
 * The first adds a layer for each group of shapes and may extrude the result; the second leaves
 * the model alone and returns a table with a function that builds a letter from its code. That
 * function shares ownership of the font, as it can run after the call has ended.
 */
#include "tools/text/ttf_engine.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "processing/geometry_append.h"
#include "tools/extrusion/extrude.h"
#include "tools/extrusion/solid.h"
#include "tools/outlines/outline_fill.h"
#include "tools/text/font_search.h"
#include "tools/text/text_layout.h"
#include "tools/text/ttf_font.h"

namespace tsrn {
namespace {

/// A font with the file that it is a view of.
struct LoadedFont {
    // The font points into these octets and is opened before the file is moved here, so a move of
    // the file must leave them at the same address.
    platform::FileContents file;
    TrueTypeFont font;
};

/// Null when there is no font as the options name it.
std::shared_ptr<const LoadedFont> LoadFont(TTsrnBase& state, const TextOptions& options) {
    auto file = FindFontFile(state, options);
    const auto font = file ? TrueTypeFont::Open(file->octets()) : std::nullopt;
    if (!font) return nullptr;
    state.ShowStatusText("Reading TrueType font");
    return std::make_shared<LoadedFont>(LoadedFont{std::move(*file), *font});
}

void AddTextLayer(TTsrnBase& state, TextLayer& text) {
    tag_LAYER_DATA& layer = state.AddLayer(text.name, LayerReuse::ReuseExisting);
    layer.hasData = layer.output = true;
    state.SetMaterialPen(layer.material, text.pen);
    // The faces decide between mesh and outline, so they are looked at before the geometry is
    // moved into the record.
    for (Geometry& shape : text.shapes) {
        tag_DXF_DATA& record = state.model().dxfDataList.PushBack();
        record.SetLayer(&layer);
        record.kind = shape.faces.empty() ? RecordKind::Outline : RecordKind::Mesh;
        record.entityCode = shape.faces.empty() ? kClosedOutlineCode : 0;
        record.geometry() = std::move(shape);
    }
}

// Starts from default options, so that of the user's text settings only the font folder has an
// effect. An empty face name leaves the default face in place.
TextOptions LetterOptions(const LetterStyle& style, const TextOptions& hostOptions) {
    TextOptions options{.bold = style.bold, .italic = style.italic, .simplifyOutlines = false};
    if (!style.faceName.empty()) options.faceName = style.faceName;
    options.fontFolder = hostOptions.fontFolder;
    return options;
}

Box BoxAroundLetters(TTsrnBase& state, const TrueTypeFont& font, TextOptions options) {
    constexpr char16_t kLastWestern = 0xFF;
    options.pairHoles = false;  // Filling, which is the costly part, adds nothing to the box.
    BoxBuilder bounds;
    for (char16_t code = 1; code <= kLastWestern; ++code) {
        const TextShapes shapes = ShapeCharacter(state, font, code, options).value_or(TextShapes{});
        for (const Geometry& shape : shapes) AddVertices(bounds, shape);
    }
    return bounds.box();
}

// The depth is an absolute length, so the shapes must have their final scale before they come
// here. Shapes without faces are left out.
Geometry MergeGlyphRecords(TextShapes& shapes, bool extruded) {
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
    const auto loaded = LoadFont(state(), state().options.text);
    if (!loaded) return;
    BuildTextLayers(loaded->font, text);
    state().ClearStatusText();
}

void TRttf::BuildTextLayers(const TrueTypeFont& font, std::u16string_view text) {
    const TextOptions& options = state().options.text;
    std::vector<TextLayer> layers = LayOutText(state(), font, text, options);
    // Leaves before the first layer is added, so a damaged glyph does not put half a text into the
    // model.
    if (state().Failed()) return;
    for (TextLayer& layer : layers) {
        if (!layer.shapes.empty()) AddTextLayer(state(), layer);
    }

    RecordList& records = model().dxfDataList;
    if (records.empty()) return;
    model().noFill = true;
    // A single record that is not a mesh keeps the whole text flat. The outline chains are dropped
    // on this path only; the extruder receives the records with them.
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
    const auto loaded = LoadFont(state(), options);
    if (!loaded) return {};
    const Box box = BoxAroundLetters(state(), loaded->font, options);
    // Measured from the baseline up: if the tallest letter reaches 1000 units, the cell is 1100
    // units high and that letter fills about 0.91 of it.
    const double scale = options.height / UsableHeight(box.max.y * kCellPerTallestLetter);
    state().ClearStatusText();
    // Captures copies, among them the shared pointer that keeps the font file loaded. The engine
    // itself is captured by pointer and must outlive the table.
    return LetterTable([=, this, extruded = style.extruded](char16_t code) {
        TextShapes shapes = ShapeCharacter(state(), loaded->font, code, options).value_or(TextShapes{});
        // Every letter moves by the same distance, so their bearings relative to each other are
        // kept.
        ShiftAndScale(shapes, -box.min.x, scale);
        return tag_TTF_LETTER{.geometry = MergeGlyphRecords(shapes, extruded),
                              .cellHeight = options.height,
                              .advance = AdvanceOf(loaded->font, code) * scale};
    });
}

}  // namespace tsrn
