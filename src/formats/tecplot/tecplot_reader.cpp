// The files that are read look like this:
//
//     TITLE = "Plate"
//     VARIABLES = "X" "Y"
//     "Z"
//     ZONE T="Top"
//      Nodes=4, Elements=1, ZONETYPE=FEQuadrilateral
//      DATAPACKING=POINT
//
// followed by the values of each node, then the nodes of each element, and then further zones. Each node and element
// has a line of its own, or else line ends mean nothing. A line that begins with '#' is a comment.
#include "formats/tecplot/tecplot_reader.h"

#include "core/large_vector.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "io/word_scanner.h"
#include "processing/quad_counts.h"

namespace tsrn {
namespace {

constexpr CharSet kValueSeparators(" \t,");
constexpr CharSet kKeySeparators(" \t,=");

/// The names on a line of variables. Of a quoted name only the first word counts.
void AddVariableNames(std::string_view line, std::vector<std::string_view>& names) {
    for (WordScanner words(line, kKeySeparators); !words.atEnd();) {
        const std::string_view rest = words.rest();
        if (rest[0] != '"') {
            names.push_back(words.Word());
            continue;
        }
        const std::size_t end = std::min(rest.find('"', 1), rest.size());
        names.push_back(WordScanner(rest.substr(1, end - 1), kKeySeparators).Word());
        words = WordScanner(rest.substr(std::min(end + 1, rest.size())), kKeySeparators);
    }
}

/// The places on a node line of three variables that belong together; `kNone` for one that the file lacks.
struct Columns {
    static constexpr std::size_t kNone = std::numeric_limits<std::size_t>::max();
    std::array<std::size_t, 3> places{kNone, kNone, kNone};

    Columns() = default;
    Columns(std::span<const std::string_view> names, std::array<std::string_view, 3> wanted) {
        for (std::size_t column = names.size(); column-- > 0;) {
            for (int i = 0; i < 3; ++i) places[i] = EqualsNoCase(names[column], wanted[i]) ? column : places[i];
        }
    }

    int found() const { return static_cast<int>(places.size() - std::ranges::count(places, kNone)); }

    /// Whether those that the file has are among the first `count` variables.
    bool LieWithin(std::size_t count) const {
        return std::ranges::all_of(places, [&](std::size_t place) { return place == kNone || place < count; });
    }

    Vec3 Pick(std::span<const std::string_view> values) const {
        Vec3 picked;
        for (int i = 0; i < 3; ++i) picked[i] = places[i] < values.size() ? TextToDouble(values[places[i]]) : 0;
        return picked;
    }
};

struct Zone {
    enum class Type { None, Ordered, Quadrilaterals, Triangles };

    std::optional<std::string_view> title;
    bool pointPacked = false;
    Type type = Type::None;
    std::array<int, 3> counts{0, 0, 1};         ///< I, J and K, or nodes and elements.
    std::size_t ownVariables = Columns::kNone;  ///< So many first ones have their values here.

    int elementCount() const { return type == Type::Ordered ? 0 : counts[1]; }
    std::size_t cornerCount() const { return type == Type::Quadrilaterals ? 4 : 3; }

    /// An ordered zone has nodes along each of its axes.
    std::int64_t nodeCount() const {
        std::int64_t count = counts[0];
        for (const int more : std::span(counts).subspan(1)) {
            if (type == Type::Ordered) count = std::min<std::int64_t>(count * std::max(more, 1), INT_MAX);
        }
        return count;
    }

    bool IsReadable() const {
        return title && pointPacked && counts[0] > 0 &&
               (type == Type::Ordered || (type != Type::None && elementCount() > 0));
    }

    void ReadHeaderLine(std::string_view line) {
        const std::optional<std::string_view> given = AfterPhrase(line, "ZONE T = ");
        if (given) *this = {};  // A zone that shares everything is nothing but a header.
        for (const char* key : {"VARSHARELIST =", "PASSIVEVARLIST ="}) {
            if (const auto list = FindPhrase(line, key)) LeaveOut(*list);
        }
        if (FindPhrase(line, "CONNECTIVITYSHAREZONE =")) ownVariables = 0;
        if (given) {
            line = *given;
            if (line.starts_with('"')) line.remove_prefix(1);
            if (line.ends_with('"')) line.remove_suffix(1);
            title = line.substr(0, kMaxLayerNameLength);
        } else if (StartsWithPhrase(line, "Nodes =") || StartsWithPhrase(line, "I =")) {
            ReadCounts(line);
        } else if (StartsWithPhrase(line, "DATAPACKING = POINT")) {
            pointPacked = true;
        }
    }

    /// Takes a list of variables such as "([4-6,11]=3, [13])". It may begin on the next line: then it may name any.
    void LeaveOut(std::string_view list) {
        list = list.substr(0, list.find(')'));
        std::size_t set = list.find('[');
        if (set == list.npos) ownVariables = 0;
        for (; set != list.npos; set = list.find('[', set + 1)) {
            const int first = std::max(TextToInt(list.substr(set + 1)), 1);
            ownVariables = std::min(ownVariables, static_cast<std::size_t>(first - 1));
        }
    }

    void ReadCounts(std::string_view line) {
        for (WordScanner words(line, kKeySeparators); !words.atEnd();) {
            const std::string_view key = words.Word();
            if (EqualsNoCase(key, "Nodes") || EqualsNoCase(key, "I")) counts[0] = words.Int();
            if (EqualsNoCase(key, "Elements") || EqualsNoCase(key, "J")) counts[1] = words.Int();
            if (EqualsNoCase(key, "K")) counts[2] = words.Int();
            if (!EqualsNoCase(key, "ZONETYPE")) continue;
            const std::string_view name = words.Word();
            if (EqualsNoCase(name, "Ordered")) type = Type::Ordered;
            if (EqualsNoCase(name, "FEQuadrilateral")) type = Type::Quadrilaterals;
            if (EqualsNoCase(name, "FETriangle")) type = Type::Triangles;
        }
    }
};

class TecplotReader {
public:
    TecplotReader(TTsrnBase& state, const InputFile& file) : state_(state), lines_(file.text(), state) {
        ReadNextLine();
    }

    void Read() {
        if (!ReadFileHeader()) return;
        while (!line_.empty()) {
            Zone zone;
            // A list of variables may go on with a number.
            for (; !line_.empty() && (!AtNumbers() || line_.find(']') != line_.npos); ReadNextLine())
                zone.ReadHeaderLine(line_);
            const bool isWhole =
                position_.LieWithin(zone.ownVariables) && (!color_ || color_->LieWithin(zone.ownVariables));
            if (zone.IsReadable() && isWhole && AtNumbers()) ReadZone(zone);
            while (AtNumbers()) ReadNextLine();
        }
        if (color_) BringColorsIntoRange();
    }

private:
    void ReadNextLine() { line_ = lines_.ReadStatement("#").value_or(""); }
    static bool IsNumbers(std::string_view line) { return line.find_first_of("+-.0123456789") == 0; }
    bool AtNumbers() const { return IsNumbers(line_); }

    bool ReadFileHeader() {
        if (!StartsWithPhrase(line_, "TITLE =")) return false;
        ReadNextLine();
        const std::optional<std::string_view> variables = AfterPhrase(line_, "VARIABLES =");
        if (!variables) return false;

        std::vector<std::string_view> names;
        AddVariableNames(*variables, names);
        for (ReadNextLine(); line_.starts_with('"'); ReadNextLine()) AddVariableNames(line_, names);

        position_ = Columns(names, {"X", "Y", "Z"});
        if (const Columns numbered(names, {"V1", "V2", "V3"}); position_.found() == 0 && numbered.found() == 3) {
            position_ = numbered;
        }
        if (const Columns color(names, {"R", "G", "B"}); color.found() == 3) color_ = color;
        variableCount_ = names.size();
        return position_.found() > 0;
    }

    std::string LayerName(const Zone& zone) {
        if (!zone.title->empty()) return std::string(*zone.title);
        const std::string& base = state_.options.defaultLayerName;
        const int number = untitledCount_++;
        return number == 0 ? base : NumberedLayerName(base, number);
    }

    /// The stated counts only limit the lists, which also end where the numbers do.
    void ReadZone(const Zone& zone) {
        tag_LAYER_DATA& layer = state_.AddLayer(LayerName(zone), OriginOf(*zone.title));
        layer.hasData = layer.output = true;
        layer.hasVertexColors = color_.has_value();
        Geometry& mesh =
            state_.AddGeometryRecord(&layer, zone.type == Zone::Type::Ordered ? RecordKind::Cloud : RecordKind::Mesh);

        LargeVector<Vec3> colors;
        const std::size_t variableCount = std::min(variableCount_, zone.ownVariables);
        const bool runsOn = RunsOn(zone, variableCount);
        for (std::int64_t left = zone.nodeCount(); left > 0 && AtNumbers(); --left) {
            TakeValues(variableCount, runsOn);
            mesh.AddVertex(position_.Pick(values_));
            if (color_) colors.push_back(color_->Pick(values_));
        }
        for (int element = 0; element < zone.elementCount() && AtNumbers(); ++element) {
            TakeValues(zone.cornerCount(), runsOn);
            AddElement(mesh, zone.cornerCount());
        }
        if (color_) ColorCorners(mesh, colors);
    }

    /// Whether line ends mean nothing: the first node is not just one line, and yet there are as many numbers as it
    /// takes. Otherwise a line lacks values or has some to spare.
    bool RunsOn(const Zone& zone, std::size_t variableCount) const {
        const auto wordCount = [](std::string_view line) {
            std::int64_t count = 0;
            for (WordScanner words(line, kValueSeparators); !words.atEnd(); words.Word()) ++count;
            return count;
        };
        const auto variables = static_cast<std::int64_t>(variableCount);
        std::int64_t left = wordCount(line_);
        if (left == variables) return false;
        left -= zone.nodeCount() * variables + zone.elementCount() * static_cast<std::int64_t>(zone.cornerCount());
        LineReader ahead(lines_.rest());
        for (auto line = ahead.ReadStatement("#"); left <= 0 && line && IsNumbers(*line);
             line = ahead.ReadStatement("#")) {
            left += wordCount(*line);
        }
        return left == 0;
    }

    /// The next values, from one line or, when they run on, from as many as it takes.
    void TakeValues(std::size_t count, bool runsOn) {
        values_.clear();
        do {
            WordScanner words(line_, kValueSeparators);
            while (!words.atEnd() && values_.size() < count) values_.push_back(words.Word());
            line_ = words.rest();
            if (!runsOn || words.atEnd()) ReadNextLine();
        } while (runsOn && values_.size() < count && AtNumbers());
    }

    /// Its nodes count from 1 and run anticlockwise.
    void AddElement(Geometry& mesh, std::size_t cornerCount) const {
        if (values_.size() < cornerCount) return;
        std::array<int, 4> corners{};
        for (std::size_t i = 0; i < cornerCount; ++i) {
            corners[i] = std::max(TextToInt(values_[i]), 0) - 1;
            if (!mesh.vertices.Contains(corners[i])) return;
        }
        const auto [a, b, c, d] = corners;
        if (cornerCount == corners.size()) {
            AddQuad(mesh, c, b, a, d);
        } else {
            mesh.AddTriangle(a, c, b);
        }
    }

    void ColorCorners(Geometry& mesh, std::span<const Vec3> colors) {
        for (tag_CONNECT& face : mesh.faces) {
            face.hasColors = true;
            for (int corner = 0; corner < 3; ++corner) {
                const auto [red, green, blue] = colors[face.c[corner]];
                brightest_ = std::max({brightest_, red, green, blue});
                face.color[corner] = {DoubleToFloat(red), DoubleToFloat(green), DoubleToFloat(blue), 0};
            }
        }
    }

    /// The variables may count to 1 or to 255.
    void BringColorsIntoRange() {
        constexpr double kLeastByteColor = 2;
        const float full = brightest_ >= kLeastByteColor ? UINT8_MAX : 1;
        for (Geometry& mesh : state_.model().dxfDataList) {
            for (tag_CONNECT& face : mesh.faces) {
                for (Rgba& color : face.color) {
                    for (float* channel : {&color.r, &color.g, &color.b}) *channel = ClampUnit(*channel / full);
                }
            }
        }
    }

    TTsrnBase& state_;
    LineReader lines_;
    std::string_view line_;  ///< What is left of it; empty at the end of the file.
    std::size_t variableCount_ = 0;
    std::vector<std::string_view> values_;  ///< Of a node or an element.
    Columns position_;
    std::optional<Columns> color_;
    double brightest_ = 0;
    int untitledCount_ = 0;
};

}  // namespace

void TRwtecplot::Read(const InputFile& file) {
    state().ShowStatusText("Reading Tecplot File");
    TecplotReader(state(), file).Read();
    state().ClearStatusText();
}

}  // namespace tsrn
