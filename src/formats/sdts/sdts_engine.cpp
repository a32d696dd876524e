/*
 * Loads a raster elevation model that is spread over several ISO 8211 files, starting from its
 * catalog. The catalog gives the file name of each module. The describing modules are read next
 * and leave void values, number format, unit, spacing and grid size in the members of SdtsReader.
 * The cells come last, since their rows can be sized and converted only with those settings.
 * Fields of the catalog and the describing modules pass as ModuleRecord to a method that picks
 * values by label, while cell rows are decoded from raw bytes.
 */
#include "formats/sdts/sdts_engine.h"

#include <algorithm>
#include <map>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/sdts/iso8211.h"
#include "io/byte_reader.h"
#include "io/input_file.h"
#include "io/read_progress.h"
#include "io/textures/folder_index.h"
#include "terrain/landscapes.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

/// A catalog must name all of these.
constexpr std::string_view kRasterModules[] = {"CEL0", "DDOM", "DDSH", "IDEN", "IREF", "LDEF"};

/// The values of one record of a module, by label.
class ModuleRecord {
public:
    // Keeps pointers to the subfields and views of the text, so a record is meant for use within
    // the visit of its field.
    explicit ModuleRecord(const Iso8211Field& field) {
        field.ForEachValue(
            [this](const Iso8211Subfield& subfield, std::string_view text) { values_.push_back({&subfield, text}); });
    }

    /// Empty when there is no such value.
    std::string_view Text(std::string_view label) const {
        const Value* value = Find(label);
        return value ? value->text : std::string_view();
    }

    /// Leaves `number` as it is when there is no such value.
    template <class Number>
    void Get(std::string_view label, Number& number) const {
        const Value* value = Find(label);
        if (!value) return;
        // A whole-number member is read as an integer whatever the format says; for other members
        // the format of the subfield decides.
        if constexpr (std::is_integral_v<Number>) {
            number = TextToInt(value->text);
        } else {
            number = value->subfield->format == 'I' ? TextToInt(value->text) : TextToFloat(value->text);
        }
    }

private:
    struct Value {
        const Iso8211Subfield* subfield;
        std::string_view text;
    };

    // When a label occurs twice, the first value counts.
    const Value* Find(std::string_view label) const {
        const auto value = std::ranges::find(values_, label, [](const Value& each) { return each.subfield->label; });
        return value == values_.end() ? nullptr : &*value;
    }

    std::vector<Value> values_;
};

class SdtsReader {
public:
    SdtsReader(TTsrnBase& state, const InputFile& catalog) : state_(state), catalog_(catalog) {}

    void Read() {
        ReadRecords(catalog_, "CATD", &SdtsReader::ReadCatalog);
        const auto named = [this](std::string_view module) { return fileNames_.contains(module); };
        // IDEN has to be named too, although it is not opened below. This test also protects
        // OpenModule, whose at() throws for a name that is not in the map.
        if (!std::ranges::all_of(kRasterModules, named)) return state_.RaiseError();
        ReadModule("DDOM", &SdtsReader::ReadDataDomain);
        ReadModule("DDSH", &SdtsReader::ReadDataDictionarySchema);
        ReadModule("IREF", &SdtsReader::ReadInternalReference);
        ReadModule("LDEF", &SdtsReader::ReadLayerDefinition);
        const std::optional<InputFile> cells = OpenModule("CEL0");
        if (!cells) return state_.RaiseError();
        ReadCells(*cells);
        state_.FinishLandscape();
    }

private:
    using Interpreter = void (SdtsReader::*)(const ModuleRecord&);

    /// Looks only beside the catalog. Nothing for a module that is missing or not well-formed.
    std::optional<InputFile> OpenModule(std::string_view module) {
        const auto path = FolderIndex::Current()->FindFile(std::string(PathFolder(catalog_.path())),
                                                           std::string(PathFileName(fileNames_.at(module))));
        std::optional<InputFile> file = path ? state_.OpenFile(*path) : std::nullopt;
        // The whole file is walked once before it is used, so a later visit does not stop halfway
        // at a malformed record.
        return file && IsIso8211(file->text()) ? file : std::nullopt;
    }

    void ReadModule(std::string_view module, Interpreter interpret) {
        // A describing module that cannot be opened is passed over and its settings keep their
        // defaults. Only the cells are indispensable.
        if (const std::optional<InputFile> file = OpenModule(module)) ReadRecords(*file, module, interpret);
    }

    void ReadRecords(const InputFile& file, std::string_view module, Interpreter interpret) {
        ForEachIso8211Field(file.text(), [&](const Iso8211Field& field) {
            // Fields whose MODN value is not the module asked for are skipped, so other fields in
            // the same file do no harm.
            if (const ModuleRecord record(field); record.Text("MODN") == module) (this->*interpret)(record);
        });
    }

    void ReadCatalog(const ModuleRecord& record) {
        // Both strings are views into the text of the catalog, which has to outlive the reader. An
        // entry without a file counts as not named, and a repeated name takes the later file.
        if (!record.Text("FILE").empty()) fileNames_[record.Text("NAME")] = record.Text("FILE");
    }

    void ReadDataDomain(const ModuleRecord& record) {
        const std::string_view kind = record.Text("RAVA");
        if (kind == "MIN") record.Get("DVAL", minimum_);
        if (kind != "VALUE") return;
        // Both special values come in VALUE records and differ only in the start of their
        // description, compared without regard to case.
        if (StartsWithNoCase(record.Text("DVDF"), "Void area")) record.Get("DVAL", voidValue_);
        if (StartsWithNoCase(record.Text("DVDF"), "Fill Value")) record.Get("DVAL", fillValue_);
    }

    void ReadDataDictionarySchema(const ModuleRecord& record) {
        if (const std::string_view format = record.Text("FMT"); format == "BI16" || format == "BFP32") {
            floats_ = format == "BFP32";
        } else if (!format.empty()) {
            // StoreElevationRow can decode only the two formats above, so any other is an error. A
            // record without a format changes nothing.
            state_.RaiseError();
        }
        // Any other unit is ignored and the setting stays as it was, which is feet at the start.
        if (const std::string_view unit = record.Text("UNIT"); unit == "FEET" || unit == "METERS") {
            inMetres_ = unit == "METERS";
        }
    }

    void ReadInternalReference(const ModuleRecord& record) {
        record.Get("XHRS", spacingX_);
        record.Get("YHRS", spacingY_);
    }

    void ReadLayerDefinition(const ModuleRecord& record) {
        record.Get("NROW", rows_);
        record.Get("NCOL", columns_);
    }

    /// Each record is a row, from the north.
    void ReadCells(const InputFile& file) {
        tag_LANDSCAPE* landscape = state_.BeginClaimedLandscape(file.size(), columns_, rows_, spacingX_, spacingY_);
        if (!landscape) return;
        ReadProgress progress(state_, file.bytes());
        int rowsLeft = rows_;
        ForEachIso8211Field(file.text(), [&](const Iso8211Field& field) {
            // The order of the tests matters: progress moves on only for elevation rows that are
            // still wanted. Rows beyond the stated number are ignored.
            if (rowsLeft == 0 || !HoldsElevations(field) || !progress.Continue(AsBytes(field.data))) return;
            // The first row in the file goes to the highest index: of 100 rows it fills Row(99),
            // and the last one fills Row(0).
            StoreElevationRow({AsBytes(field.data), ByteOrder::big}, landscape->Row(--rowsLeft));
        });
        // Finding no row at all is an error, but a file with only some of its rows is accepted.
        if (rowsLeft == rows_) state_.RaiseError();
    }

    static bool HoldsElevations(const Iso8211Field& field) {
        return field.tag == "CVLS" && !field.subfields.empty() && field.subfields.front().label == "ELEVATION";
    }

    void StoreElevationRow(ByteReader in, std::span<float> row) const {
        const double unit = inMetres_ ? 1 : kMetresPerFoot;
        for (float& height : row) {
            const float value = floats_ ? in.F32() : in.I16();
            // A row that is shorter than the grid counts as missing from where its bytes end, so
            // the rest of it gets the minimum.
            const bool missing = in.overran() || IsVoidHeight(value, voidValue_) || IsVoidHeight(value, fillValue_);
            // Void values are compared in the unit of the file, so the scaling has to come last.
            // It applies to the minimum as well, which is in the same unit: 100 feet become about
            // 30.48 metres.
            height = static_cast<float>((missing ? minimum_ : value) * unit);
        }
    }

    TTsrnBase& state_;
    const InputFile& catalog_;
    std::map<std::string_view, std::string_view> fileNames_;
    // NaN marks a value that no DDOM record has given; 0 would not do, as it can be a real height.
    float voidValue_ = NAN;
    float fillValue_ = NAN;
    float minimum_ = 0;
    bool floats_ = false;
    bool inMetres_ = false;
    float spacingX_ = 0;
    float spacingY_ = 0;
    int columns_ = 0;
    int rows_ = 0;
};

}  // namespace

// Accepts any well-formed ISO 8211 file. Whether it is a catalog of raster modules turns out only
// in Read.
bool TRwddf::Identify(const InputFile& file) {
    return IsIso8211(file.text());
}

void TRwddf::Read(const InputFile& catalog) {
    state().ShowStatusText("Reading USGS SDTS File");
    SdtsReader(state(), catalog).Read();
}

}  // namespace tsrn
