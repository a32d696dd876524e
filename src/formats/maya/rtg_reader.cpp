// An RTG file is a header of settings, a list of materials, a list of nodes, and then the objects.
#include <algorithm>

#include "core/angles.h"
#include "core/matrix.h"
#include "core/name_index.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/maya/maya_engine.h"
#include "formats/maya/rtg_object.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "io/word_scanner.h"

namespace tsrn::maya {
namespace {

// A comma separates words just as a blank does, so "0.1,0.2" is two values.
constexpr CharSet kRtgSeparators(" ,\t");

/// Values that the line lacks stay as they are.
template <class... Floats>
void TakeFractions(WordScanner& words, Floats&... values) {
    ((values = words.atEnd() ? values : ClampUnit(words.Float())), ...);
}

// Channels are taken from left to right and held between 0 and 1. "DIFFUSE 1.5 0.25" gives red 1
// and green 0.25, and blue keeps its default of 1.
void TakeColor(WordScanner& words, Rgb& color) {
    TakeFractions(words, color.r, color.g, color.b);
}

/// A path may hold blanks, and quotes round it are no part of it.
std::string_view TexturePath(std::string_view text) {
    // Trimmed first, as the quotes are recognised only at the very ends of the text.
    text = Trim(text);
    // The size test keeps a lone quote, which both starts and ends the text, from being taken for
    // a pair.
    if (text.size() > 1 && text.starts_with('"') && text.ends_with('"')) text = text.substr(1, text.size() - 2);
    return text.substr(0, kMaxPathLength);
}

// Handles one line of the current material. A keyword that matches nothing here, such as the
// MATERIAL line itself, changes nothing.
void ReadMaterialProperty(std::string_view keyword, WordScanner& words, tag_RTG_MATERIAL& material) {
    if (EqualsNoCase(keyword, "NAME")) material.name = words.Word();
    if (EqualsNoCase(keyword, "AMBIENT")) TakeColor(words, material.ambient);
    if (EqualsNoCase(keyword, "DIFFUSE")) TakeColor(words, material.diffuse);
    if (EqualsNoCase(keyword, "SPECULAR")) TakeColor(words, material.specular);
    if (EqualsNoCase(keyword, "EMMISION")) TakeColor(words, material.emission);  // The format's own spelling.
    if (EqualsNoCase(keyword, "SHININESS")) TakeFractions(words, material.shininess);
    if (EqualsNoCase(keyword, "TRANSPARENCY")) TakeFractions(words, material.transparency);
    // The rest of the line is taken rather than a word, since blanks and commas would split a
    // path.
    if (EqualsNoCase(keyword, "TEXTURE_NAME")) material.textureName = TexturePath(words.rest());
    if (EqualsNoCase(keyword, "TEXTURE_FILENAME")) material.textureFile = TexturePath(words.rest());
}

/// Where a node says that it stands below its parent.
class Placement {
public:
    explicit Placement(bool inDegrees) : inDegrees_(inDegrees) {}

    /// The matrix already holds what "tran:", "rot:" and "scal:" say.
    void ReadStatement(std::string_view keyword, WordScanner& words) {
        constexpr std::string_view kRows[] = {"ltm0:", "ltm1:", "ltm2:", "ltm3:"};
        for (int row = 0; row < std::ssize(kRows); ++row) {
            if (!EqualsNoCase(keyword, kRows[row])) continue;
            for (double& value : matrix_[row]) words.Fill(value);
            // From the first matrix row on, the three vectors are still read but no longer replace
            // the matrix. Rows that come after a vector overwrite what Combine made of it.
            hasMatrix_ = true;
        }
        for (const auto& [name, vector] : {std::pair{"tran:", &translation_}, {"rot:", &angles_}, {"scal:", &scale_}}) {
            if (!EqualsNoCase(keyword, name)) continue;
            for (int axis = 0; axis < 3; ++axis) words.Fill((*vector)[axis]);
            // Combined again after each vector, so the matrix is complete whichever of them comes
            // last or is missing.
            if (!hasMatrix_) matrix_ = Combine();
        }
    }

    const Matrix4& matrix() const { return matrix_; }

private:
    // The rotations take degrees, so angles in radians are converted first: 3.14159 becomes about
    // 180.
    Matrix4 Combine() const {
        const Vec3 degrees = inDegrees_ ? angles_ : angles_ * ToDegrees(1);
        return Mat4Translate(translation_) * Mat4RotateZ(degrees.z) * Mat4RotateY(degrees.y) * Mat4RotateX(degrees.x) *
               Mat4Scale(scale_);
    }

    bool inDegrees_;
    Vec3 translation_;
    Vec3 angles_;
    // Starts at 1, so a node without "scal:" keeps its size.
    Vec3 scale_{1, 1, 1};
    Matrix4 matrix_;
    bool hasMatrix_ = false;
};

/// The list of nodes. Each begins with a line such as "1 P name": its depth, and "P" if it has polygons.
class Hierarchy {
public:
    explicit Hierarchy(bool inDegrees = false) : inDegrees_(inDegrees) {}

    // A line that starts with a digit opens a node, and other lines belong to the node opened
    // last. Lines before the first node are ignored.
    void ReadStatement(std::string_view keyword, WordScanner& words) {
        if (IsDigit(keyword.front())) return BeginNode(TextToInt(keyword), words);
        if (open_.empty()) return;
        open_.back().local.ReadStatement(keyword, words);
        // No line marks the end of a node, so its stored matrix is brought up to date after each
        // of its lines.
        if (open_.back().node) open_.back().node->matrix = open_.back().World();
    }

    const tag_RTG_NODE* Find(std::string_view name) const { return byName_.Find(name); }

private:
    struct OpenNode {
        int depth = 0;
        Matrix4 above;
        Placement local;
        tag_RTG_NODE* node = nullptr;  ///< Null unless it is the first of its name with polygons.

        // The parent's matrix stands on the left, just as Combine puts the translation to the left
        // of the scale.
        Matrix4 World() const { return above * local.matrix(); }
    };

    // Closes the nodes that are not above the new one. After depths 1, 2, 3 a new node of depth 2
    // closes 3 and 2, which leaves 1 as its parent.
    void BeginNode(int depth, WordScanner& words) {
        while (!open_.empty() && open_.back().depth >= depth) open_.pop_back();
        // The parent's matrix is final by now, since later lines go to the new node. A node
        // without a parent starts from a default matrix.
        open_.push_back({depth, open_.empty() ? Matrix4{} : open_.back().World(), Placement(inDegrees_)});
        // A node without polygons is not indexed by name, but it stays open because its matrix
        // still counts for the nodes below it.
        if (!EqualsNoCase(words.Word(), "P") || words.atEnd()) return;
        const std::string_view name = words.Word();
        // The first node of a name wins. Until its own lines are read, it stands where its parent
        // does.
        if (!byName_.HasExactly(name)) open_.back().node = &byName_.Add(name, {open_.back().above});
    }

    bool inDegrees_;
    std::vector<OpenNode> open_;  ///< The last node and those above it.
    NameIndex<tag_RTG_NODE> byName_{CutName};
};

/// The counts look like "v8 n6 t4 p6".
void ReadObjectHead(WordScanner& words, RtgObject& object) {
    // A count is a letter with its number attached: "v8" sets vertexCount to 8. A letter that is
    // missing leaves 0, and then no lines are read for that block.
    object.name = words.Word();
    while (!words.atEnd()) {
        const std::string_view word = words.Word();
        const int count = TextToInt(word.substr(1));
        if (word[0] == 'v') object.vertexCount = count;
        if (word[0] == 'n') object.normalCount = count;
        if (word[0] == 't') object.uvCount = count;
        if (word[0] == 'p') object.polygonCount = count;
    }
}

/// A polygon looks like "v 0 1 2 n 0 0 0 t 5 6 7". Only the first section of each kind counts.
void ReadPolygon(WordScanner& words, RtgObject& object) {
    // The lists are shared by the whole object, so the lengths before and after give this
    // polygon's share. The line "v 0 1 2 n 0 0 0 t 5 6 7" adds three indices to each list and the
    // run 3, 3.
    const RtgObject::Runs start{object.vertexIndices.size(), object.uvIndices.size()};
    bool hadVertices = false;
    bool hadUvs = false;
    LargeVector<int>* section = nullptr;
    while (!words.atEnd()) {
        const std::string_view word = words.Word();
        // Only a single letter can open a section. A one-digit index such as "7" matches no case
        // and reaches the default with the longer numbers.
        switch (word.size() == 1 ? ToLower(word[0]) : '\0') {
            case 'v': section = std::exchange(hadVertices, true) ? nullptr : &object.vertexIndices; break;
            case 't': section = std::exchange(hadUvs, true) ? nullptr : &object.uvIndices; break;
            case 'n': section = nullptr; break;
            default:
                // Without a section the number is dropped: it stands before the first letter,
                // among normals or in a repeated section.
                if (section) section->push_back(TextToInt(word));
        }
    }
    // One polygon with a "t" section is enough to switch the whole object to separate indices.
    // Polygons without one then have a run of 0 and get no texture coordinates.
    object.hasUvSections = object.hasUvSections || hadUvs;
    object.polygons.push_back({object.vertexIndices.size() - start.vertices, object.uvIndices.size() - start.uvs});
}

/// As many materials as the file declares. Further ones are ignored.
class MaterialList {
public:
    explicit MaterialList(int count = 0) : count_(count) {}

    // Beyond the declared count the current entry is null, so the lines of a surplus material are
    // not applied to the one before it.
    void BeginEntry() { current_ = std::ssize(entries_) < count_ ? &entries_.emplace_back() : nullptr; }
    /// Null before the first entry and beyond the last.
    tag_RTG_MATERIAL* current() const { return current_; }

    // Call this once the list is complete: the index points into entries_, and another
    // emplace_back could move them. Entries without a name cannot be looked up.
    void IndexNames() {
        for (const tag_RTG_MATERIAL& entry : entries_) {
            if (!entry.name.empty()) byName_.Add(entry.name, &entry);
        }
    }
    const tag_RTG_MATERIAL* Find(std::string_view name) const { return byName_.FindOrNull(name); }

private:
    int count_;
    std::vector<tag_RTG_MATERIAL> entries_;
    tag_RTG_MATERIAL* current_ = nullptr;
    NameIndex<const tag_RTG_MATERIAL*> byName_{CutName};
};

// Reads the text in a single pass, so order matters. The settings must come before the lists and
// data they affect, and materials and nodes before the objects that look them up. Names are kept
// as views, so the text must stay alive until Read returns.
class RtgReader {
public:
    RtgReader(TTsrnBase& state, std::string_view text) : state_(state), lines_(text) {}

    // The nested readers take their lines from the same lines_, so this loop goes on after the end
    // marker of each block.
    void Read() {
        ForEachStatement({}, [&](std::string_view keyword, WordScanner& words) {
            // Peeks, because the handlers below still need that first word, for instance the
            // material count or the object's name.
            const bool isOn = EqualsNoCase(words.PeekWord(), "on");
            if (EqualsNoCase(keyword, "SHOW_INDEX_COUNTERS") && isOn) hasCounters_ = true;
            if (EqualsNoCase(keyword, "OUTPUT_DEGREES") && isOn) inDegrees_ = true;
            if (EqualsNoCase(keyword, "MATERIAL_LIST")) ReadMaterialList(words);
            if (EqualsNoCase(keyword, "HIERARCHY_LIST")) ReadHierarchyList();
            if (EqualsNoCase(keyword, "OBJECT_START")) ReadObject(words);
            if (EqualsNoCase(keyword, "ANIMATION_LIST")) SkipAnimationList();
        });
    }

private:
    /// Visits the first word and the rest of each line, up to the line that starts with `end`.
    template <class Visit>
    void ForEachStatement(std::string_view end, Visit visit) {
        // Stops on failure, at the end of the text or at the end marker. A block without its
        // marker therefore swallows the rest of the file.
        while (!state_.Failed()) {
            const auto line = lines_.ReadTextLine();
            if (!line) return;
            WordScanner words(*line, kRtgSeparators);
            if (words.atEnd()) continue;
            const std::string_view keyword = words.Word();
            if (EqualsNoCase(keyword, end)) return;
            visit(keyword, words);
        }
    }

    /// Visits the values of the next `count` lines that are not blank.
    template <class Visit>
    void ForEachDataLine(int count, Visit visit) {
        for (; count > 0; --count) {
            const auto line = lines_.ReadFilledLine();
            if (!line) break;
            WordScanner words(*line, kRtgSeparators);
            // A line of nothing but separators still counts as one of the expected lines.
            if (words.atEnd()) continue;
            // With counters on, "3 1.0 2.0 4.5" leaves 1.0 2.0 4.5 for the visitor. A line that
            // holds just its counter ends the block early.
            if (hasCounters_) words.Word();
            if (words.atEnd()) break;
            visit(words);
        }
    }

    void ReadMaterialList(WordScanner& head) {
        head.Fill(materialCount_);
        materials_ = MaterialList(materialCount_);
        ForEachStatement("END_MATERIAL_LIST", [&](std::string_view keyword, WordScanner& words) {
            if (EqualsNoCase(keyword, "MATERIAL")) materials_.BeginEntry();
            // Lines before the first MATERIAL have no entry to go to and are skipped.
            if (materials_.current()) ReadMaterialProperty(keyword, words, *materials_.current());
        });
        materials_.IndexNames();
    }

    void ReadHierarchyList() {
        // The angle unit is fixed here, so OUTPUT_DEGREES has an effect only when it comes before
        // the list.
        nodes_ = Hierarchy(inDegrees_);
        ForEachStatement("END_HIERARCHY_LIST",
                         [&](std::string_view keyword, WordScanner& words) { nodes_.ReadStatement(keyword, words); });
    }

    void SkipAnimationList() {
        // Read to its end so that nothing inside is taken for a keyword of the outer level.
        ForEachStatement("END_ANIMATION_LIST", [](std::string_view, WordScanner&) {});
    }

    void ReadObject(WordScanner& head) {
        RtgObject object;
        ReadObjectHead(head, object);
        ForEachStatement("OBJECT_END", [&](std::string_view keyword, WordScanner& words) {
            if (EqualsNoCase(keyword, "USES_MATERIAL")) {
                // The first word is passed over: "USES_MATERIAL 2 brick" keeps "brick".
                words.Word();
                object.materialName = words.Word();
            } else if (EqualsNoCase(keyword, "VERTEX")) {
                object.local = object.local || EqualsNoCase(words.Word(), "local");
                ReadVertices(object);
            } else if (EqualsNoCase(keyword, "COLOR") || EqualsNoCase(keyword, "NORMAL")) {
                // These values are not used, but their lines must be consumed or they would be
                // visited as statements.
                ForEachDataLine(object.normalCount, [](WordScanner&) {});
            } else if (EqualsNoCase(keyword, "TEXCOORD")) {
                // The braces guarantee that u is read before v; ordinary call arguments would
                // leave the order open.
                ForEachDataLine(object.uvCount,
                                [&](WordScanner& uv) { object.uvs.push_back({uv.Float(), uv.Float()}); });
            } else if (EqualsNoCase(keyword, "POLYGON")) {
                ForEachDataLine(object.polygonCount, [&](WordScanner& polygon) { ReadPolygon(polygon, object); });
            }
        });
        // Looked up after OBJECT_END, as the material may be named anywhere in the object, and
        // before the object is moved away.
        const tag_RTG_MATERIAL* material = materials_.Find(object.materialName);
        const tag_RTG_NODE* node = nodes_.Find(object.name);
        BuildRtgObject(state_, layers_, std::move(object), material, node);
    }

    void ReadVertices(RtgObject& object) {
        tag_FVECTORS& vertices = object.vertices;
        ForEachDataLine(object.vertexCount, [&](WordScanner& words) {
            const Vec3 position{words.Float(), words.Float(), words.Float()};
            // Vertices never exceed the declared count, so a second VERTEX block adds nothing once
            // the first has filled it.
            if (vertices.size() < object.vertexCount) vertices.Append({.position = position});
        });
    }

    TTsrnBase& state_;
    NamedLayers layers_{state_};
    LineReader lines_;
    int materialCount_ = 0;
    bool hasCounters_ = false;  ///< Every data line starts with its number.
    bool inDegrees_ = false;    ///< Angles are radians otherwise.
    MaterialList materials_;
    Hierarchy nodes_;
};

}  // namespace
}  // namespace tsrn::maya

namespace tsrn {

bool TRwmaya::Identify(const InputFile& file) const {
    const std::string_view text = TrimLeft(file.text());
    return StartsWithPhrase(text, "HEADER_TITLE Alias|Wavefront Rtg Output") ||
           StartsWithPhrase(text, "HEADER_TITLE Alias Rtg Output");
}

void TRwmaya::ReadRtg(const InputFile& file) {
    // Text without one of the two titles is left unread, and no failure is set.
    if (!Identify(file)) return;
    state().ShowStatusText("Reading Maya RTG File");
    maya::RtgReader(state(), file.text()).Read();
    // Pens are assigned last, when the objects have created their layers.
    if (!state().Failed()) state().AssignLayerDxfPens();
}

}  // namespace tsrn
