/*
 * Runs scripts of library calls for the fuzzer, and makes new scripts out of old ones. A line
 * holds a function's name and its arguments, parted by spaces. RunCalls looks the name up and lets
 * the entry's `make` turn the words into typed arguments; MutateCalls uses the same entry's
 * `invent` to make words up. Describe derives both from the function's signature, so they agree on
 * the number and kinds of words. Unknown names are skipped and unreadable numbers become 0, so
 * that a damaged script still runs. The calls reach their shared state through g_session, which is
 * set while RunCalls runs.
 */
#include "fuzz/calls.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>
#include <list>
#include <random>
#include <tuple>

#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "fuzz/targets.h"
#include "io/formats.h"
#include "platform/user.h"
#include "tsrn/tsrn.h"

namespace tsrn::fuzz {
namespace {

namespace fs = std::filesystem;

/// No count or size is larger, so that every array can be large enough: at most it holds a square of RGBA pixels.
constexpr int kLargestInt = 64;
// 16,384 bytes, which is 64 x 64 pixels of four bytes or 2,048 doubles. Each array gets this size,
// since nothing here knows how much a call will use.
constexpr int kArrayBytes = kLargestInt * kLargestInt * 4;
constexpr int kOptionCount = 320;
/// A model that has grown beyond this only takes longer.
constexpr int kMostElements = 2000;

struct SampleFile {
    std::string_view path;  ///< Under fuzz/corpus.
    int format;

    // "obj/house.obj" gives "house.obj". Scripts use this as a word and Next looks it up, so it
    // must be unique among the samples and have no space.
    std::string_view name() const { return path.substr(path.find('/') + 1); }
};

constexpr SampleFile kSamples[] = {
    {"truespace/nested_groups.cob", TSRN_READ_TRUESPACE},
    {"kmz/textured.kmz", TSRN_READ_KMZ},
    {"3ds/hierarchy.3ds", TSRN_READ_3D_STUDIO},
    {"obj/house.obj", TSRN_READ_WAVEFRONT},
    {"rwx/avatar.rwx", TSRN_READ_RENDERWARE},
    {"imagine/objects.iob", TSRN_READ_IMAGINE},
    {"lwo/lines_and_points.lwo", TSRN_READ_LIGHTWAVE},
    {"vrml/scene_v2.wrl", TSRN_READ_VRML},
    {"dxf/entities.dxf", TSRN_READ_DXF},
    {"dxf_text/texts.dxf", TSRN_READ_DXF},
    {"las/colors.las", TSRN_READ_LAS},
    {"arcinfo/voids.asc", TSRN_READ_ARCINFO_GRID},
    {"bmp_to_3d/mono.bmp", TSRN_READ_BMP_TO_3D},
};

/// The options that lead most writers along other paths.
constexpr int kWriteSwitches[] = {TSRN_OPTION_COMBINE_LAYERS, TSRN_OPTION_FILE_PER_LAYER,
                                  TSRN_OPTION_WRITE_POINT_RECORDS, TSRN_OPTION_WRITE_TEXTURES};

/// Agrees to the first question of each call, so that tools which ask do their work and none asks for ever.
struct WillingUser final : User {
    // The library is given this address, so the object must stay where it was constructed.
    WillingUser() { SetStandInUser(this); }
    ~WillingUser() override { SetStandInUser(nullptr); }

    Answer Reply(const Message& message) override {
        // The order of the tests matters: a message with nothing but an OK button does not use up
        // the one willing answer, because `asked` is then left alone.
        if (message.buttons == MessageButtons::Ok || std::exchange(asked, true)) return HarmlessAnswer(message.buttons);
        return message.buttons == MessageButtons::OkCancel ? Answer::Ok : Answer::Yes;
    }
    // With 3, the first two checks give false and the third gives true; the count then stays at 0
    // and no further check is answered with true until it is set again.
    bool PressedEscape() override { return escapeAtCheck > 0 && --escapeAtCheck == 0; }

    // RunCalls clears it before each line.
    bool asked = false;
    int escapeAtCheck = 0;
};

/// What the calls of one script share.
struct Session {
    fs::path folder;
    WillingUser user;
    // The layers as they were after the latest Sample. Some may have been deleted or renamed
    // since, which lets a script name layers that are gone.
    std::vector<std::string> formerNames;
};

// The entries of the call tables are plain function pointers and cannot carry a session along.
// TextOf and Sample use this without a test, so they must run within RunCalls.
Session* g_session;

// Returns copies, and none while the library has no model to ask.
std::vector<std::string> LayerNames() {
    std::vector<std::string> names;
    if (!g_TsrnBase) return names;
    for (const tag_LAYER_DATA& layer : g_TsrnBase->model().layers) names.push_back(layer.name());
    return names;
}

// Text that is no number, or one out of range, leaves the 0 in place. Trailing characters are
// ignored: "12abc" gives 12.
double NumberOf(std::string_view word) {
    double number = 0;
    std::from_chars(word.data(), word.data() + word.size(), number);
    return number;
}

int IntegerOf(double number, int low, int high) {
    // Converting NaN or a number that does not fit to `int` is undefined, so NaN is caught first
    // and the rest is clamped before the cast: with a limit of 64, 1e9 gives 64.
    return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, low, high));
}

/// The word as a name or a path, which cannot lead out of the session's folder.
std::string TextOf(std::string_view word) {
    std::string text(word);
    if (word.starts_with('#') || word.starts_with('?')) {
        const std::vector<std::string> names = word.front() == '#' ? LayerNames() : g_session->formerNames;
        // The last character picks the name, modulo their number: "#2" is the third of three
        // layers but the first of two. The cast keeps the index from being negative for characters
        // below '0'. Without layers the word stays as it is.
        if (!names.empty()) text = names[static_cast<unsigned char>(word.back() - '0') % names.size()];
    }
    // Comes after the lookup, so that separators in layer names are replaced too. "/a/b" turns
    // into "_a_b" and ends as "a_b" in the session's folder.
    std::ranges::replace_if(text, IsPathSeparator, '_');
    return word.starts_with('/') ? (g_session->folder / text.substr(1)).string() : text;
}

// The kinds of parameter that no C type tells from an `int`.

struct OptionNumber {
    // A type of its own lets Next and Word choose another range for it than for an `int`.
    int value;
};
struct WriteNumber {
    int value;
};
struct SampleName {
    // Refers to an entry of kSamples, which outlives each call.
    const SampleFile& file;
};

/// Turns the words of a line into arguments, and owns what those point to.
class Arguments {
public:
    explicit Arguments(std::string_view words) : words_(words) {}

    template <class T>
    T Next() {
        // Each parameter uses up one word, even where the value is then ignored, so the later
        // words stay with their parameters.
        const std::string_view word = NextToken(words_, " ");
        // Numbers a little below zero get through as well, to try what a call does with them: "-5"
        // gives -2.
        const auto within = [&](int high) { return IntegerOf(NumberOf(word), -2, high); };
        if constexpr (std::is_same_v<T, OptionNumber> || std::is_same_v<T, WriteNumber>) {
            return {within(kOptionCount)};
        } else if constexpr (std::is_same_v<T, SampleName>) {
            const SampleFile* file = std::ranges::find(kSamples, word, &SampleFile::name);
            // A name that is not listed gives the first sample.
            return {file == std::end(kSamples) ? kSamples[0] : *file};
        } else if constexpr (std::is_same_v<T, std::uintptr_t> || std::is_same_v<T, TsrnNotify>) {
            // A script must not make up a window or a function's address, so these are zero. The
            // test has to precede the one for integers, since std::uintptr_t is one.
            return {};
        } else if constexpr (std::is_integral_v<T>) {
            return within(kLargestInt);
        } else if constexpr (std::is_floating_point_v<T>) {
            return static_cast<T>(NumberOf(word));
        } else if constexpr (std::is_same_v<T, const char*>) {
            // The text must last until the call is over. A list does not move its strings when it
            // grows; a vector would, and a short string's characters can lie within the string
            // itself.
            return word == "null" ? nullptr : texts_.emplace_back(TextOf(word)).c_str();
        } else {
            // For an array the word is the unit of its items, not their number.
            return word == "null" ? nullptr : Array<std::remove_pointer_t<T>>(NumberOf(word));
        }
    }

private:
    /// What a call reads holds small multiples of `unit`, which are good indices too; what it writes, zeros.
    template <class Item>
    Item* Array(double unit) {
        constexpr unsigned kMultiples = 5;
        // The vector sets its bytes to zero, which is all that an array for output needs.
        void* memory = arrays_.emplace_back(kArrayBytes).data();
        if constexpr (std::is_const_v<Item> && std::is_arithmetic_v<Item>) {
            // A unit of 1 gives the integers 0 to 4, and the largest, 5, gives 0 to 20. Unsigned
            // items take no negative unit, since converting a negative product to them would be
            // undefined.
            if (std::is_integral_v<Item>) unit = IntegerOf(unit, std::is_signed_v<Item> ? -1 : 0, kMultiples);
            // The last item is left out and stays zero, so that a list which ends with a zero has
            // an end.
            const std::span items(static_cast<std::remove_const_t<Item>*>(memory), kArrayBytes / sizeof(Item) - 1);
            // Starts from the same seed each time, so that a script gives the same arrays whenever
            // it is repeated.
            std::minstd_rand random;
            for (auto& item : items) item = static_cast<Item>(unit * static_cast<double>(random() % kMultiples));
        }
        return static_cast<Item*>(memory);
    }

    std::string_view words_;
    std::list<std::string> texts_;
    std::list<std::vector<std::byte>> arrays_;
};

/// Makes up the words of a line.
class Inventor {
public:
    explicit Inventor(unsigned seed) : random_(seed) {}

    // `count` must not be 0. A plain remainder gives the same results with each standard library,
    // while the standard's distributions may differ between them.
    int Below(std::size_t count) { return static_cast<int>(random_() % count); }

    template <class T>
    std::string Word() {
        constexpr int kTurnsPerOddity = 8;
        // Repeated entries are weights: "1" comes up three times in nine, "-1" once.
        constexpr std::string_view kInts[] = {"0", "0", "1", "1", "1", "2", "3", "4", "-1"};
        constexpr std::string_view kReals[] = {"0",  "1",    "1",    "1",   "-1",   "0.5",    "3",
                                               "90", "1e-9", "1e-9", "1e9", "1e38", "-1e300", "nan"};
        constexpr std::string_view kTexts[] = {"#0", "#0", "#0", "#1", "#1", "#2", "#3", "?0", "?1", "?2", "New"};
        constexpr std::string_view kOddTexts[] = {"null", "/", "/texture.png", "out.obj", "Blocks", "AB"};
        const bool odd = Below(kTurnsPerOddity) == 0;
        if constexpr (std::is_same_v<T, OptionNumber>) {
            // Half of the time one of the four switches for writing is chosen, which would seldom
            // come up among 320 numbers.
            return std::to_string(Below(2) == 0 ? Below(kOptionCount) : OneOf(kWriteSwitches));
        }
        // The one extra number lies just past the last format, to try a format that does not
        // exist.
        if constexpr (std::is_same_v<T, WriteNumber>) return std::to_string(Below(WriteNumberCount() + 1));
        if constexpr (std::is_same_v<T, SampleName>) return std::string(OneOf(kSamples).name());
        if constexpr (std::is_integral_v<T>)
            return odd ? std::to_string(Below(kLargestInt)) : std::string(OneOf(kInts));
        if constexpr (std::is_same_v<T, const char*>) return std::string(odd ? OneOf(kOddTexts) : OneOf(kTexts));
        // Serves numbers with a fraction and pointers. For an array the word is the unit that Next
        // hands to Array.
        return std::string(odd && std::is_pointer_v<T> ? "null" : OneOf(kReals));
    }

    template <class Item, std::size_t kCount>
    const Item& OneOf(const Item (&items)[kCount]) {
        return items[Below(kCount)];
    }

private:
    std::mt19937 random_;
};

struct Call {
    std::string_view name;
    void (*make)(Arguments&);
    std::string (*invent)(Inventor&);
};

// The function comes twice: as a template argument, so that the lambda can call it without a
// capture and become a plain pointer, and as a parameter, from which the types of its arguments
// are deduced.
template <auto kFunction, class Result, class... Parameters>
constexpr Call Describe(std::string_view name, Result (*)(Parameters...)) {
    const auto make = []([[maybe_unused]] Arguments& arguments) {
        // The braces matter: they evaluate the calls of Next from left to right, so that the first
        // word goes to the first parameter. The arguments of an ordinary function call have no
        // such order.
        std::apply(kFunction, std::tuple<Parameters...>{arguments.Next<Parameters>()...});
    };
    const auto invent = []([[maybe_unused]] Inventor& inventor) {
        // Each word brings a space in front, so the result can be appended straight to the name.
        std::string words;
        (words.append(" ").append(inventor.Word<Parameters>()), ...);
        return words;
    };
    return {name, make, invent};
}

// Calls that make a model, and those whose arguments depend on one another.

std::string CorpusPath(std::string_view name) {
    return fs::path(TSRN_CORPUS_DIR) / name;
}

/// Reads a copy, since some options have a read write beside its file.
void Sample(SampleName sample, double scale) {
    const fs::path copy = g_session->folder / sample.file.name();
    // Overwrites, because a script may read the same sample repeatedly.
    fs::copy_file(CorpusPath(sample.file.path), copy, fs::copy_options::overwrite_existing);
    Tsrn_Read(sample.file.format, copy.c_str(), scale);
    g_session->formerNames = LayerNames();
}

void Escape(int atCheck) {
    // Zero or less turns it off, since PressedEscape answers when the count reaches 0 from above.
    g_session->user.escapeAtCheck = atCheck;
}

void Text(double height) {
    Tsrn_TTF_SetFontPath(CorpusPath("ttf/").c_str());
    Tsrn_TTF_SetFaceName("Blocks");
    Tsrn_TTF_SetHeight(height);
    Tsrn_TTF_To3D("ABC");
}

void Mesh(const char* layer, const double* vertices, const int* corners) {
    // Matches the multiples in Array: with a unit of 1 the corners are 0 to 4, which are the
    // indices of five vertices.
    constexpr int kCount = 5;
    Tsrn_CreateLayer(layer);
    Tsrn_AllocVertexs(layer, kCount);
    Tsrn_SetAllVertices(layer, kCount, vertices);
    Tsrn_AllocFaces(layer, kCount);
    Tsrn_SetAllFaces(layer, kCount, corners);
}

void Outline(const char* layer, int count, const double* points, double height) {
    Tsrn_CreateLayer(layer);
    Tsrn_Set_2D_Outline(layer, count, points, 1);
    Tsrn_Transfer_2D_Outline_Done(height);
}

void WriteFlag(OptionNumber option, int value) {
    Tsrn_WriteFlag(option.value, value);
}

void ReadFlag(OptionNumber option) {
    Tsrn_ReadFlag(option.value);
}

void Write(WriteNumber format, const char* path, double scale) {
    // WriteAll comes through here too, so neither writes a landscape with long contours or a model
    // that is not there.
    if (g_TsrnBase && !HasLongContours(g_TsrnBase->model().landscape)) Tsrn_Write(format.value, path, scale);
}

void WriteAll(double scale) {
    for (int format = 0; format < WriteNumberCount(); ++format) {
        // A picture of the view takes longer than all the others.
        if (format != TSRN_WRITE_BMP) Write({format}, "all", scale);
    }
}

void Multi_Read(SampleName first, SampleName second, double scale) {
    // The two calls put the copies into the session's folder, which is the current one; the bare
    // names below depend on that.
    Sample(first, 1);
    Sample(second, 1);
    std::string paths[] = {std::string(first.file.name()), std::string(second.file.name())};
    // The function wants writable characters, so the names point into `paths`, which must outlive
    // the call.
    char* names[] = {paths[0].data(), paths[1].data()};
    Tsrn_Multi_Read(first.file.format, std::size(names), TSRN_PATH_SIZE, names, scale);
}

void Read_DoStuff_Write(SampleName sample, int mergeMode, int makeQuads, int placement, int clear, WriteNumber format) {
    Sample(sample, 1);
    // Keeps the characters alive for `conversion`, which holds just a pointer to them.
    const std::string path(sample.file.name());
    const TsrnConversion conversion{sizeof conversion,
                                    sample.file.format,
                                    path.c_str(),
                                    1,
                                    0,
                                    mergeMode,
                                    makeQuads,
                                    placement,
                                    clear,
                                    format.value,
                                    "converted",
                                    1};
    Tsrn_Read_DoStuff_Write(&conversion);
}

/// The library keeps this buffer.
void SetMtlBuffer(int size) {
    // Static, because it must outlive the call. Next limits `size` to kLargestInt, so a script
    // cannot claim more than there is.
    static char buffer[kLargestInt];
    Tsrn_SetMtlBuffer(buffer, size);
}

void Calculate_Mesh_To_Landscape(double spacingX, double spacingY) {
    constexpr int kVertexCount = 2;
    int counts[5];
    double sizes[4];
    Tsrn_Calculate_Mesh_To_Landscape(spacingX, spacingY, counts, sizes);
    // A tiny spacing such as 1e-9 can ask for a huge landscape. The second call replaces it with
    // zeros if the first one counts more than 2,000 vertices.
    if (counts[kVertexCount] > kMostElements) Tsrn_Calculate_Mesh_To_Landscape(0, 0, counts, sizes);
}

// The name serves as the function and, as text, as the word that scripts use.
#define OWN(name) Describe<name>(#name, name)
#define EXPORT(name, function) Describe<function>(name, function),

/// Each stands in for the export of its name, if there is one.
constexpr Call kOwnCalls[] = {OWN(Sample),
                              OWN(Escape),
                              OWN(Text),
                              OWN(Mesh),
                              OWN(Outline),
                              OWN(WriteFlag),
                              OWN(ReadFlag),
                              OWN(Write),
                              OWN(WriteAll),
                              OWN(Multi_Read),
                              OWN(SetMtlBuffer),
                              OWN(Read_DoStuff_Write),
                              OWN(Calculate_Mesh_To_Landscape)};

/// The build lists them from the public headers.
constexpr Call kExports[] = {
#include "exports.inc"
};

/// Most exports only store or fetch a value, so those that do the most are chosen more often.
constexpr std::string_view kFavourites[] = {"Sample",
                                            "Sample",
                                            "WriteAll",
                                            "Write",
                                            "Write",
                                            "WriteFlag",
                                            "WriteFlag",
                                            "WriteFlag",
                                            "Mesh",
                                            "Outline",
                                            "Text",
                                            "Escape",
                                            "TransferDone",
                                            "DeleteLayer",
                                            "MergeObjects",
                                            "MergeVertices",
                                            "DivideTriangles",
                                            "SetLayerParent",
                                            "SetLayerOutputFlag",
                                            "ScaleObject",
                                            "MakeQuads",
                                            "Multi_Read",
                                            "Start",
                                            "Edit_Select_Layer",
                                            "Start_Edit_Vertices"};

// The order of the two tables lets an own call hide the export of its name. Returns null for an
// unknown name; otherwise the pointer is into a constant table and stays valid.
const Call* FindCall(std::string_view name) {
    for (const std::span<const Call> calls : {std::span<const Call>(kOwnCalls), std::span<const Call>(kExports)}) {
        if (const auto call = std::ranges::find(calls, name, &Call::name); call != calls.end()) return &*call;
    }
    return nullptr;
}

// An unknown name gives an empty line, which RunCalls passes over.
std::string InventLine(Inventor& inventor, std::string_view name) {
    const Call* call = FindCall(name);
    return call ? std::string(name) + call->invent(inventor) : std::string();
}

// Adds the heights of the landscape to the vertices and faces of all layers: a landscape of 45 x
// 45 has 2,025 heights and is too large by itself.
bool IsModelTooLarge() {
    if (!g_TsrnBase) return false;
    const tag_OBJECT_DATA& model = g_TsrnBase->model();
    std::size_t count = model.landscape.heights.size();
    for (const tag_DXF_DATA& record : model.dxfDataList) count += record.vertexCount() + record.faceCount();
    return count > kMostElements;
}

}  // namespace

void RunCalls(std::string_view script, const fs::path& folder) {
    // Constructing the session also makes its user the one that the library asks.
    Session session{.folder = folder / "calls"};
    const ScopedValue running(g_session, &session);
    const fs::path before = fs::current_path();
    fs::create_directory(session.folder);
    // Gives the word "/texture.png" an image to find. The copy throws if the file exists, so the
    // folder must not be left over from an earlier run.
    fs::copy_file(CorpusPath("png/alpha.png"), session.folder / "texture.png");
    fs::current_path(session.folder);

    while (!script.empty()) {
        std::string_view line = NextToken(script, "\n");
        const Call* call = FindCall(NextToken(line, " "));
        // Made anew for each line, so that its texts and arrays last just beyond the call that
        // uses them.
        Arguments arguments(line);
        session.user.asked = false;
        if (call) call->make(arguments);
        // Checked after each line, so that the next call does not start from a model that has
        // grown too large.
        if (IsModelTooLarge()) Tsrn_Clear();
    }
    // A script may have left the library without a base, so it is started again while the session
    // and its folder still exist.
    Tsrn_Start();
    // Must come before the removal: some systems refuse to delete the current folder, and later
    // relative paths would lead nowhere.
    fs::current_path(before);
    fs::remove_all(session.folder);
}

// Makes one change for each call, and the same one for the same script and seed, so that a result
// can be repeated.
std::string MutateCalls(std::string_view script, unsigned seed) {
    // ChangeCount must stay last, since it is the number of choices.
    enum Change { AddExport, AddFavourite, NewArguments, Repeat, Drop, ChangeCount };
    Inventor inventor(seed);
    std::vector<std::string> lines;
    while (!script.empty()) lines.emplace_back(NextToken(script, "\n"));
    // Also makes sure that there is a line to choose, as Below cannot take 0.
    if (lines.empty()) lines.push_back(InventLine(inventor, "Sample"));

    const auto line = lines.begin() + inventor.Below(lines.size());
    std::string_view words = *line;
    switch (inventor.Below(ChangeCount)) {
        // The insertion can invalidate `line` and `words`, so nothing uses them after the switch.
        case AddExport: lines.insert(line + 1, InventLine(inventor, inventor.OneOf(kExports).name)); break;
        case AddFavourite: lines.insert(line + 1, InventLine(inventor, inventor.OneOf(kFavourites))); break;
        // Cuts the name off `words` and keeps it. The new line is complete before it replaces the
        // text that the name points into.
        case NewArguments: *line = InventLine(inventor, NextToken(words, " ")); break;
        // Goes to the end and not beside the original, so that the call meets the state that the
        // later lines leave. The copy is made before the vector can move its strings.
        case Repeat: lines.push_back(std::string(words)); break;
        default: lines.erase(line);
    }
    // If the one line of a script was dropped, a bare newline remains, which makes no call.
    return fmt::format("{}\n", fmt::join(lines, "\n"));
}

}  // namespace tsrn::fuzz
