// In the text form an object is its name and, in parentheses, its data or further objects. Labels ("name:") and
// references ("name>") may stand between objects; '#' starts a comment.
#include "core/state.h"
#include "core/text.h"
#include "formats/3dmf/3dmf_scene.h"
#include "io/read_progress.h"
#include "io/word_scanner.h"

namespace tsrn::metafile {
namespace {

// Splits the text into words, quoted strings and single parentheses, always holding one token
// ready. Tokens are views into the text, so a copy of this object is a cheap way to look further
// ahead.
class Tokens {
public:
    explicit Tokens(std::string_view text) : text_(text) { Advance(); }

    /// Empty at the end of the text.
    std::string_view Peek() const { return token_; }
    // At the end of the text this keeps returning an empty token, so callers need no separate end
    // test before taking one.
    std::string_view NextToken() {
        const std::string_view token = token_;
        Advance();
        return token;
    }

    /// Whether the next token is data: neither a parenthesis nor the end.
    bool AtValue() const { return !token_.empty() && token_[0] != '(' && token_[0] != ')'; }

    // Where the token held ready ends, not where the last taken one did.
    std::size_t position() const { return position_; }

private:
    static constexpr CharSet kBlanks{" \t\r\n,"};
    static constexpr CharSet kWordEnds{" \t\r\n()#"};
    static constexpr CharSet kLineEnds{"\r\n"};
    static constexpr CharSet kStringEnds{"\r\n\""};

    bool At(char c) const { return position_ < text_.size() && text_[position_] == c; }
    void SkipUpTo(const CharSet& ends) {
        while (position_ < text_.size() && !ends.Contains(text_[position_])) ++position_;
    }

    void Advance() {
        // Each further round starts by skipping the rest of a comment's line, then blanks again,
        // until something other than a comment follows.
        for (;; SkipUpTo(kLineEnds)) {
            while (position_ < text_.size() && kBlanks.Contains(text_[position_])) ++position_;
            if (!At('#')) break;
        }
        const std::size_t start = position_;
        if (At('(') || At(')')) {
            ++position_;
        } else {
            // The string stops at its closing quote or at the end of the line, so a missing quote
            // cannot swallow the rest of the file. The quote itself ends no word, so the next step
            // takes it into the token.
            if (At('"')) ++position_, SkipUpTo(kStringEnds);
            SkipUpTo(kWordEnds);
        }
        token_ = text_.substr(start, position_ - start);
    }

    std::string_view text_;
    std::size_t position_ = 0;
    std::string_view token_;
};

// Feeds the scene from the tokens without recursion. Objects that hold others stay open on the
// scene's stack until the main loop meets their closing parenthesis; the rest are read to their
// end in `ParseObject`.
class TextParser {
public:
    TextParser(TTsrnBase& state, const InputFile& file, Scene& scene)
        : state_(state), scene_(scene), tokens_(file.text()), progress_(state, file.bytes()) {}

    void Parse() {
        // A copy, so that the main loop still meets the header and reads it like another object. A
        // text that does not start with one leaves the scene empty and raises no error.
        Tokens header = tokens_;
        if (ObjectNamed(header.NextToken()) != Object::Header || header.NextToken() != "(") return;

        while (!tokens_.Peek().empty() && Running()) {
            const std::string_view token = tokens_.NextToken();
            // A closing parenthesis with nothing open falls through to the error below, since
            // `EndObject` needs an open object. Words that name no object match no branch, which
            // is how labels and references are passed over.
            if (token == ")" && scene_.depth() > 0) {
                scene_.EndObject();
            } else if (token == "(" || token == ")") {
                state_.RaiseError();
            } else if (const Object type = ObjectNamed(token); type != Object::Unknown) {
                ParseObject(type);
            }
        }
    }

private:
    // Asked by the main loop and by the loops over faces, points and indices, so that a huge count
    // in a damaged file does not keep them going after a failure.
    bool Running() { return progress_.Continue(tokens_.position()) && !state_.Failed(); }

    static bool HoldsObjects(Object type) {
        return type == Object::Container || type == Object::BeginGroup || type == Object::GeometryAttributeSetList ||
               type == Object::FaceAttributeSetList;
    }

    void ParseObject(Object type) {
        // Leaves a parenthesis or the end of the text as the next token. A name at the very end is
        // ignored; one followed by ")" is an error.
        SkipValues();
        if (tokens_.Peek().empty()) return;
        if (tokens_.NextToken() != "(" || scene_.depth() == kMaxObjectDepth) return state_.RaiseError();
        scene_.BeginObject(type);
        // Left open on purpose: `Parse` reads the children and closes it.
        if (HoldsObjects(type)) return;

        if (tokens_.AtValue()) ParseData(type);
        SkipValues();
        // After the values just ")", "(" or the end can follow, and "(" would be an object where
        // none is allowed. The object is closed in each case, which keeps the stack balanced.
        if (tokens_.NextToken() == "(") state_.RaiseError();
        scene_.EndObject();
    }

    void ParseData(Object type) {
        switch (type) {
            case Object::Line: return ReadPoints(2);
            case Object::Triangle: return ReadPoints(3);
            case Object::PolyLine: return ReadPoints(Count(2));
            case Object::Polygon: return ReadPoints(Count(3));
            case Object::Mesh: return ParseMesh();
            case Object::TriMesh: return ParseTriMesh();
            case Object::Caps: return ParseCaps();
            case Object::PixmapTexture: return ReadPixmapTexture();
            default: break;
        }
        // `Box ( 2 0 0 )` replaces the first axis and keeps the other two and the origin. Objects
        // without default points skip the loop and may set an attribute instead.
        for (Vec3f& point : scene_.OpenPoints()) ReadOver(point.x, point.y, point.z);
        if (tag_3DMF_ATTRIBUTES* attributes = scene_.OpenAttributes()) ParseAttribute(type, *attributes);
    }

    void ParseAttribute(Object type, tag_3DMF_ATTRIBUTES& attributes) {
        // Both lookups give null for a type they do not know, so at most one of them reads values.
        if (Rgb* color = ColorSetBy(type, attributes)) ReadOver(color->r, color->g, color->b);
        if (float* number = NumberSetBy(type, attributes)) ReadOver(*number);
        if (type == Object::HighlightState) {
            attributes.highlightState = tokens_.Peek() == "1" || EqualsNoCase(tokens_.Peek(), "True");
        }
    }

    void ParseMesh() {
        ReadPoints(Count(2));
        if (!tokens_.AtValue()) return;
        // Two counts follow the points, and their sum limits the faces. It is kept in 64 bits
        // because two large 32-bit counts could overflow.
        std::int64_t slotsLeft = Int();
        slotsLeft += Int();
        while (tokens_.AtValue() && Running()) {
            // A negative count starts the contour of a hole, which is passed over.
            const std::int64_t count = Int();
            if (count < 3) {
                Skip(std::abs(count));
            } else if (slotsLeft-- > 0) {
                // The count goes in front of its corners, so a triangle 0 1 2 is stored as 3 0 1
                // 2. Entries with fewer than three corners use up no slot.
                scene_.indices.push_back(static_cast<int>(count));
                ReadIndices(count);
            } else {
                state_.RaiseError();
            }
        }
    }

    void ParseTriMesh() {
        constexpr int kValuesPerEdge = 4;
        // The three counts come first, each followed by a number that is passed over; then come
        // the triangles, the edges and the points. The 64-bit type keeps `3 * triangleCount` from
        // overflowing.
        const std::int64_t triangleCount = Count(0);
        Skip(1);
        const std::int64_t edgeCount = Count(0);
        Skip(1);
        const int pointCount = Count(3);
        Skip(1);
        ReadIndices(3 * triangleCount);
        Skip(kValuesPerEdge * edgeCount);
        ReadPoints(pointCount);
    }

    void ParseCaps() {
        tag_3DMF_OBJECT* shape = scene_.CappedShape();
        // Words add up, so "Top | Bottom" sets both caps; the bar matches nothing and is ignored.
        // Caps outside a shape's Container are left to the caller to skip.
        while (shape && tokens_.AtValue()) {
            const std::string_view word = tokens_.NextToken();
            if (EqualsNoCase(word, "None")) shape->topCap = shape->bottomCap = false;
            if (EqualsNoCase(word, "Top")) shape->topCap = true;
            if (EqualsNoCase(word, "Bottom")) shape->bottomCap = true;
        }
    }

    /// The model gets an image of the texture's size; the pixels are not decoded.
    void ReadPixmapTexture() {
        constexpr std::size_t kFields = 7;
        std::array<std::string, kFields> fields;
        // A missing field becomes empty text, which fails the test for known formats below.
        for (std::string& field : fields) field = tokens_.AtValue() ? ToLower(tokens_.NextToken()) : "";
        const auto& [widthText, heightText, rowBytes, depth, pixelType, bitOrder, byteOrder] = fields;
        const std::int64_t width = TextToInt(widthText);
        const std::int64_t height = TextToInt(heightText);

        const bool known = (depth == "16" || depth == "24" || depth == "32") &&
                           (pixelType == "rgb16" || pixelType == "rgb24" || pixelType == "rgb32") &&
                           (bitOrder == "bigendian" || bitOrder == "littleendian") && byteOrder == bitOrder;
        // The position lies past the token held ready, so its length is taken off to get the start
        // of the pixel data.
        const std::size_t start = tokens_.position() - tokens_.Peek().size();
        SkipValues();
        // Demands at least one character of data per pixel, 64 for 8 by 8, so that a false size
        // cannot ask for a vast bitmap.
        if (!known || width < 1 || height < 1 || std::cmp_greater(width * height, tokens_.position() - start)) return;
        state_.model().embeddedImages.NewEmbeddedImage(fmt::format("uv_image_{}.png", ++textureCount_)).bitmap =
            NewEmbeddedImageBitmap(width, height, pixelType == "rgb32");
    }

    /// The next value, which must be there.
    std::string_view Value() {
        if (tokens_.AtValue()) return tokens_.NextToken();
        state_.RaiseError();
        return {};
    }
    int Int() { return TextToInt(Value()); }

    int Count(int least) {
        const int count = Int();
        // The count is returned even when it is too small; the loops that use it do nothing for
        // zero or less.
        if (count < least) state_.RaiseError();
        return count;
    }

    void ReadPoints(int count) {
        for (; count > 0 && Running(); --count) {
            // The braces guarantee that the three values are read from left to right, which plain
            // function arguments would not.
            scene_.points.push_back({TextToFloat(Value()), TextToFloat(Value()), TextToFloat(Value())});
        }
    }

    void ReadIndices(std::int64_t count) {
        for (; count > 0 && Running(); --count) scene_.indices.push_back(Int());
    }

    /// Replaces as many of the defaults as the object has values.
    template <class... Floats>
    void ReadOver(Floats&... defaults) {
        ((defaults = tokens_.AtValue() ? TextToFloat(tokens_.NextToken()) : defaults), ...);
    }

    void Skip(std::int64_t count) {
        // Stops at a parenthesis or the end, so a count that is too large does no harm, and the
        // largest one means all remaining values.
        for (; count > 0 && tokens_.AtValue(); --count) tokens_.NextToken();
    }
    void SkipValues() { Skip(std::numeric_limits<std::int64_t>::max()); }

    TTsrnBase& state_;
    Scene& scene_;
    Tokens tokens_;
    ReadProgress progress_;
    int textureCount_ = 0;
};

}  // namespace

void ParseText(TTsrnBase& state, const InputFile& file, Scene& scene) {
    TextParser(state, file, scene).Parse();
}

}  // namespace tsrn::metafile
