// The sections of a Lightscape file that are read: the tables of attributes, layers and blocks, and the entities.
#include "core/path.h"
#include "core/state.h"
#include "formats/lightscape/lightscape_engine.h"
#include "formats/lightscape/lightscape_entity_reader.h"
#include "io/phrases.h"

#include <ranges>

namespace tsrn {
namespace {

// Walks the file once, with lines_ as the shared cursor. A reading method starts on the line that
// opens its part and leaves the cursor on the first line it has not used, so that the next method
// can go on from there. Attributes and layers collect in layers_; entities are read either for the
// drawing or for a block.
class LightscapeReader {
public:
    LightscapeReader(TTsrnBase& state, const InputFile& file)
        : state_(state), lines_(file.text(), state), layers_(state), entities_(state, lines_, layers_, file.size()) {}

    void Read() {
        // The loop has no step of its own, so every branch of ReadSection has to move the cursor.
        // One that left it in place would be repeated without end.
        for (lines_.NextLine(); !lines_.atEnd() && !state_.Failed();) ReadSection();
        if (!state_.Failed()) entities_.InsertBlocks();
        if (state_.Failed()) return;
        if (model_.dxfDataList.empty()) PromoteBlocks();
        state_.MergeLayerRecordsByKind(model_.dxfDataList);
    }

private:
    void ReadSection() {
        if (lines_.Is(lines_.kEntity)) {
            entities_.ReadEntity(nullptr);
        } else if (lines_.Is("Lightscape Attribute Table (V7)") || lines_.Is("Lightscape Attribute Table (V8)")) {
            // An attribute table without entries fails the read, while an empty layer or block
            // table is passed over.
            if (!ReadTable("Attr:", &LightscapeReader::ReadAttribute)) state_.RaiseError();
        } else if (lines_.Is("Lightscape Layer Table (V1)")) {
            ReadTable("Layer:", &LightscapeReader::ReadLayer);
        } else if (lines_.Is("Lightscape Block Table (V5)")) {
            ReadTable("Block:", &LightscapeReader::ReadBlock);
        } else {
            lines_.NextLine();
        }
    }

    /// False for a table without entries.
    bool ReadTable(std::string_view entryKeyword, void (LightscapeReader::*readEntry)()) {
        // Has to be set first, as InEntry compares against it. The loop below then skips the head
        // of the table, up to its first entry or its end.
        entryKeyword_ = entryKeyword;
        while (InEntry()) lines_.NextLine();
        const bool hasEntries = lines_.Begins(entryKeyword);
        while (lines_.Begins(entryKeyword) && !state_.Failed()) (this->*readEntry)();
        return hasEntries;
    }

    bool InEntry() const { return !lines_.atEnd() && !lines_.Is(lines_.kTableEnd) && !lines_.Begins(entryKeyword_); }

    void ReadAttribute() {
        const std::string name =
            lines_.Name().empty() ? fmt::format("Attr_{}", unnamedCount_++) : std::string(lines_.Name());
        tag_LP_ATTRIBUTE attribute;
        Rgb& diffuse = attribute.diffuse;
        Rgb glow;
        for (lines_.NextLine(); InEntry(); lines_.NextLine()) {
            if (lines_.Begins("Diffuse:")) lines_.ReadNumbers(diffuse.r, diffuse.g, diffuse.b);
            // The colour is read only to reach the fourth number, the luminosity; glow itself is
            // then dropped.
            if (lines_.Begins("Glow:")) lines_.ReadNumbers(glow.r, glow.g, glow.b, attribute.settings.luminosity);
            if (lines_.Begins("K_sr:")) lines_.ReadNumbers(attribute.settings.specularReflection);
            if (lines_.Begins("K_st:")) lines_.ReadNumbers(attribute.transparency);
            if (!lines_.Begins("Texture:")) continue;
            const std::string_view path = Trim(lines_.Value().substr(0, lines_.Value().find(',')));
            if (!EqualsNoCase(path, "_NIL")) attribute.texture = path.substr(0, kMaxPathLength);
        }
        layers_.AddAttribute(name, std::move(attribute));
    }

    void ReadLayer() {
        const std::string_view name = lines_.Name();
        if (name.empty()) return state_.RaiseError();
        std::optional<int> attribute;
        for (lines_.NextLine(); InEntry(); lines_.NextLine()) {
            if (!lines_.Begins("Attr:")) continue;
            // A name that is not found leaves the earlier result alone, so a layer may end up with
            // no attribute at all.
            if (const std::optional<int> named = layers_.FindAttribute(lines_.Name())) attribute = named;
        }
        layers_.AddTableLayer(name, attribute);
    }

    void ReadBlock() {
        constexpr int kLampLines = 4;
        tag_DXF_BLOCK& block = model_.dxfBlocks.emplace_back();
        block.name = lines_.Name();
        for (lines_.NextLine(); InEntry();) {
            if (lines_.Is(lines_.kEntity)) {
                entities_.ReadEntity(&block);
                continue;
            }
            Vec3& base = block.basePoint;
            if (lines_.Begins("Base Point:")) lines_.ReadNumbers(base.x, base.y, base.z);
            // A lamp instance takes up four lines, its own and the three after it. They are
            // skipped without a look at what they hold, so none of them is taken for a part of the
            // block.
            for (int left = lines_.Is("Lamp Instance:") ? kLampLines : 1; left > 0; --left) lines_.NextLine();
        }
    }

    /// A block library reads as the geometry of all its blocks.
    void PromoteBlocks() {
        // Blocks A, B and C give the records of C, then of B, then of A. Base points are not
        // applied here.
        for (tag_DXF_BLOCK& block : std::views::reverse(model_.dxfBlocks)) model_.dxfDataList.Append(block.records);
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_ = state_.model();
    LightscapeLines lines_;
    LightscapeLayers layers_;
    // Takes lines_ and layers_ in the constructor, so it has to be declared after both.
    LightscapeEntityReader entities_;
    std::string_view entryKeyword_;  ///< Opens each entry of the table being read.
    int unnamedCount_ = 0;
};

}  // namespace

bool TRwlp::Identify(const InputFile& file) {
    LineReader lines(file.text());
    const std::string_view first = lines.ReadFilledLine().value_or("");
    if (StartsWithPhrase(first, "Lightscape Prep (V5)") || StartsWithPhrase(first, "Lightscape Prep (V6)")) return true;
    // The second line is read only if the first one matches, since && stops early. This pair opens
    // the block libraries that LightscapeWriter writes.
    return StartsWithPhrase(first, "Block Table:") &&
           StartsWithPhrase(lines.ReadFilledLine().value_or(""), "Lightscape Texture Table");
}

void TRwlp::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading Lightscape File");
    state().options.inert.setByReaders = InertOptions{}.setByReaders;
    LightscapeReader(state(), file).Read();
}

}  // namespace tsrn
