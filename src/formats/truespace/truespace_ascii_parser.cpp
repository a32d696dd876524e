/*
 * Turns the text form of a trueSpace file into a Scene. The parser keeps one line of lookahead:
 * the constructor loads it, PeekLine looks at it, and TakeLine or Advance moves on. Parse tests
 * that line for a chunk header and hands it to ReadChunk, whose readers consume lines until one
 * does not fit and leave that one for Parse. The placement and the group id outlive a single
 * chunk, so the order of chunks in the file matters.
 */
#include "core/text.h"
#include "formats/truespace/truespace_scene.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"

namespace tsrn::truespace {
namespace {

// Commas and angle brackets count as blanks, so "<3,4> <5,6>" scans as 3, 4, 5, 6 and "rgb 1,0,0"
// needs no handling of its own.
constexpr CharSet kValueSeparators(" \t,<>");
constexpr std::size_t kLongestHeader = 80;

/// Such as "PolH V0.02 Id 1 Parent 0 Size 345". Nothing for a line without a version.
std::optional<tag_TS_CHUNK_HEADER> ParseChunkHeader(std::string_view line) {
    WordScanner words(line);
    tag_TS_CHUNK_HEADER header{.type = words.Word()};
    bool hasVersion = false;
    while (!words.atEnd()) {
        std::string_view word = words.Word();
        if (word.starts_with("Id")) header.id = words.Int();
        if (word.starts_with("Parent")) header.parentId = words.Int();
        if (word.starts_with("Size")) header.size = words.Int();
        // The dot is required because "Vertices" in "World Vertices 8" also starts with V, and
        // that line must not pass for a header.
        if (word.starts_with('V') && word.find('.') != word.npos) {
            hasVersion = true;
            // The first call has to come first, as it takes the major number off the front of the
            // word: "V0.02" gives major 0 and then minor 2.
            header.major = TextToInt(NextToken(word, "V."));
            header.minor = TextToInt(word);
        }
    }
    return hasVersion ? std::optional(header) : std::nullopt;
}

Vec3 ScanPoint(WordScanner& words) {
    // The braces matter: they fix left-to-right evaluation, which the arguments of an ordinary
    // call would not.
    return {words.Float(), words.Float(), words.Float()};
}

Uv ScanUv(WordScanner& words) {
    return {words.Float(), words.Float()};
}

/// Takes in one line of a material. False when it is none, or belongs to the bump map, which comes last.
bool ScanMaterialLine(WordScanner words, tag_TS_MATERIAL& material) {
    if (words.PeekWord() == "environment:") return true;
    if (words.PeekWord() == "texture:") {
        constexpr std::size_t kKeywordLength = std::string_view("texture:").size();
        // The path comes from the raw rest of the line, since scanning it word by word would break
        // it at blanks and commas.
        material.texture = Trim(words.rest().substr(kKeywordLength));
        return true;
    }
    // These words are looked for at the start of a line; the loop below then picks up further keys
    // on it, such as "ka" and "ks" after "alpha". Words it does not know are passed over, so a
    // "shader:" line is accepted but changes nothing.
    constexpr std::string_view kOpeners[] = {"mat#", "shader:", "rgb", "alpha", "offset"};
    if (std::ranges::count(kOpeners, words.PeekWord()) == 0) return false;
    while (!words.atEnd()) {
        const std::string_view key = words.Word();
        if (key == "mat#") material.number = static_cast<std::uint16_t>(words.Int());
        if (key == "rgb") material.color = {words.Float(), words.Float(), words.Float()};
        if (key == "alpha") material.alpha = words.Float();
        if (key == "ka") material.ambient = words.Float();
        if (key == "ks") material.specular = words.Float();
        if (key == "exp") material.exponent = words.Float();
        if (key == "ior") material.refraction = words.Float();
        if (key == "offset") material.offset = ScanUv(words);
        if (key == "repeats") material.repeats = ScanUv(words);
        if (key == "flags") material.textureFlags = static_cast<std::uint8_t>(words.Int());
    }
    return true;
}

/// The chunks that it knows end at their first foreign line, so their stated sizes need not be right.
class AsciiParser {
public:
    AsciiParser(TTsrnBase& state, const InputFile& file) : lines_(file.text(), state) { Advance(); }

    Scene Parse() {
        while (line_) {
            const auto header = ParseChunkHeader(*line_);
            if (header && KindOf(*header) == ChunkKind::End) break;
            header ? ReadChunk(*header) : Advance();
        }
        return std::move(scene_);
    }

private:
    void Advance() { line_ = lines_.ReadFilledLine(); }

    WordScanner PeekLine() const { return WordScanner(line_.value_or(""), kValueSeparators); }

    WordScanner TakeLine() {
        const WordScanner words = PeekLine();
        // Noted before moving on, so taking the very last line does not count as a cut; asking for
        // one more does.
        cut_ = !line_;
        Advance();
        return words;
    }

    /// The size counts the line end of the header as well. It no longer holds once a file's line ends or blanks were
    /// changed, so it is followed only to the start of a line that heads a chunk.
    void SkipChunk(std::size_t size) {
        const std::string_view rest = lines_.rest();
        // The reader stands behind the header's line end, which the size includes, so the next
        // header starts at size - 1. With "abc" and a line feed as data the size is 5: rest[3] is
        // the line feed and rest[4] the next header's first letter. The bounds on size keep both
        // indexes inside the text.
        if (size < 2 || size > rest.size() || !(IsSpace(rest[size - 2]) || IsSpace(rest[size - 1]))) return;
        const std::string_view next = TrimLeft(rest.substr(size - 1, kLongestHeader));
        if (ParseChunkHeader(LineReader(next).ReadTextLine().value_or(""))) lines_.Seek(lines_.position() + size - 1);
    }

    void ReadChunk(const tag_TS_CHUNK_HEADER& header) {
        const ChunkKind kind = KindOf(header);
        const bool skipped = kind == ChunkKind::Other;
        // SkipChunk moves just the reader, while line_ still holds the old header until the
        // Advance below. Where the size is not followed, the chunk's lines go by one at a time in
        // Parse, as none of them is a header.
        if (skipped && header.size > 0) SkipChunk(header.size);
        Advance();
        if (skipped) return;

        if (kind == ChunkKind::Material) return ReadMaterial(header);
        if (kind != ChunkKind::Hidden) return ReadObject(header, kind == ChunkKind::Group);
        WordScanner words = PeekLine();
        // The flag belongs to the parent, not to this chunk. The line is merely peeked at, and
        // Parse then steps over it.
        if (words.Word() == "Hidden" && (words.Int() & kHiddenFlag)) scene_.hiddenIds.insert(header.parentId);
    }

    void ReadMaterial(const tag_TS_CHUNK_HEADER& header) {
        constexpr int kMostLines = 7;
        tag_TS_MATERIAL material{.ownerId = header.parentId, .groupId = groupId_};
        // The scanner is passed by value, so a refused line is still whole for Parse. The limit
        // leaves room for one line of each accepted kind: five openers, the environment and the
        // texture.
        for (int count = 0; count < kMostLines && ScanMaterialLine(PeekLine(), material); ++count) Advance();
        scene_.materials.push_back(std::move(material));
    }

    void ReadObject(const tag_TS_CHUNK_HEADER& header, bool isGroup) {
        Object object{.id = header.id, .parentId = header.parentId, .isGroup = isGroup};
        if (!isGroup) groupId_ = header.parentId;
        // Placement and list lines may come in mixed order. A group takes no lists, so the loop
        // ends at the first one.
        while (ReadPlacementLines(object) || (!isGroup && ReadListLines(object))) {
        }
        // An object whose lines ran out halfway is dropped whole, which spares later code
        // half-filled lists.
        if (!cut_) scene_.objects.push_back(std::move(object));
    }

    bool ReadPlacementLines(Object& object) {
        const std::string_view keyword = PeekLine().Word();
        if (keyword == "Name") {
            const std::string_view text = TrimLeft(*line_).substr(keyword.size());
            // The last comma splits off the count, so "Left,arm,2" gives the name "Left,arm" and
            // the count 2. Without a comma the whole text is the name.
            const std::size_t comma = text.rfind(',');
            object.name = Trim(text.substr(0, comma));
            if (comma != text.npos) object.duplicateCount = TextToInt(text.substr(comma + 1));
            Advance();
        } else if (keyword == "center") {
            WordScanner words = TakeLine();
            words.Word();
            object.axes.center = ScanPoint(words);
            for (int axis = 0; axis < 3; ++axis) {
                words = TakeLine();
                // The line is used up even when its label is wrong; that axis then keeps its
                // default.
                const bool named = words.Word() == std::string_view("xyz").substr(axis, 1) && words.Word() == "axis";
                if (named) object.axes.axes[axis] = ScanPoint(words);
            }
        } else if (keyword == "Transform") {
            Advance();
            for (int row = 0; row < 3; ++row) {
                WordScanner words = TakeLine();
                for (double& value : placement_[row]) value = words.Float();
            }
            // Passes the fourth row, which is not stored. As this is no TakeLine, a file that ends
            // before that row does not count as cut.
            Advance();
        } else {
            return false;
        }
        return true;
    }

    bool ReadListLines(Object& mesh) {
        WordScanner words = PeekLine();
        const std::string_view keyword = words.Word();
        if (keyword != "World" && keyword != "Texture" && keyword != "Faces") return false;
        if (keyword != "Faces") words.Word();
        // Copies the placement as it is now, so a Transform has to come before the vertices to
        // affect them.
        if (keyword == "World") mesh.placement = placement_;
        Advance();
        // The scanner still views the title line, although Advance has moved on, so the count can
        // be read here. Checking cut_ stops a count that is far too high at the end of the text.
        for (int left = words.Int(); left > 0 && !cut_; --left) {
            WordScanner item = TakeLine();
            if (keyword == "World") {
                mesh.vertices.push_back(ScanPoint(item));
            } else if (keyword == "Texture") {
                mesh.uvs.push_back(ScanUv(item));
            } else {
                // A face takes two lines, and the second is taken even if ScanPolygon rejects the
                // face, so the next item starts on the right line.
                ScanPolygon(item, TakeLine(), mesh);
            }
        }
        return true;
    }

    /// Holes are dropped, and so are polygons with fewer corners than they state.
    static void ScanPolygon(WordScanner head, WordScanner corners, Object& mesh) {
        if (head.Word() != "Face") return;
        Polygon polygon;
        while (!head.atEnd()) {
            const std::string_view key = head.Word();
            if (key == "verts") polygon.cornerCount = std::max(head.Int(), 0);
            if (key == "flags") polygon.hole = (head.Int() & kHoleFlag) != 0;
            if (key == "mat") polygon.material = static_cast<std::uint16_t>(head.Int());
        }
        if (polygon.hole) return;
        const std::size_t start = mesh.corners.size();
        for (int k = 0; k < polygon.cornerCount; ++k) {
            // Takes back the corners already added, so that mesh.corners holds none that no
            // polygon counts.
            if (corners.atEnd()) return mesh.corners.resize(start);
            mesh.corners.push_back({corners.Int(), corners.Int()});
        }
        mesh.polygons.push_back(polygon);
    }

    LineReader lines_;
    std::optional<std::string_view> line_;  ///< The line that is looked at next; nothing after the last.
    bool cut_ = false;                      ///< A line was needed after the last.
    Scene scene_;
    Matrix4 placement_;  ///< Stays for a mesh that has none of its own.
    // The parent of the latest mesh. Materials name their mesh as parent, so this is how they
    // learn the mesh's group.
    int groupId_ = 0;
};

}  // namespace

Scene ParseAscii(TTsrnBase& state, const InputFile& file) {
    return AsciiParser(state, file).Parse();
}

}  // namespace tsrn::truespace
