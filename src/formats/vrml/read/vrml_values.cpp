/*
 * Reads the value of one field from the tokens and answers questions about the values a node has
 * given. ReadFieldValue picks a reader by the element type of the field and fills one of three
 * lists: reals, integers or words. NodeFields keeps one such value for each name, and its getters
 * look the name up and fall back to a default. They do not convert between the lists, so asking
 * for a Real of an integer field gives the default.
 */
#include "formats/vrml/read/vrml_values.h"

#include "core/numbers.h"
#include "core/text.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::vrml {
namespace {

/// Open Inventor's mark for "ignore this field".
constexpr std::string_view kIgnoreMark = "~";

// For these fields the mark stores no number, so a getter later returns its default. For other
// real fields the mark is read as a number like any token.
bool KeepsValueWhenIgnored(const tag_VRML_FIELD_DEF& field) {
    constexpr std::string_view kFields[] = {"ambientIntensity", "shininess", "transparency", "creaseAngle",
                                            "fieldOfView"};
    return field.type->name.ends_with("Color") || std::ranges::count(kFields, field.name) != 0;
}

/// Visits the tokens of a list in brackets, or of the one value that stands in its place.
template <class Visit>
void ForEachElement(Lexer& lexer, const VrmlFieldType& type, Visit visit) {
    std::string_view token = lexer.NextToken();
    if (token == "[") {
        while (token = lexer.NextToken(), !token.empty() && token != "]") visit(token);
        return;
    }
    // The mark stands for a whole colour, so it is taken as one token; taking three would swallow
    // the two that follow it. If the text ends early, fewer numbers are stored and the getters for
    // pairs, vectors and colours give their default.
    const int count = token == kIgnoreMark && type.name.ends_with("Color") ? 1 : type.width;
    for (int taken = 1; !token.empty(); token = lexer.NextToken(), ++taken) {
        visit(token);
        if (taken == count) return;
    }
}

// Takes one bare keyword or a set in parentheses. Splitting at the bar also handles a token such
// as SIDES|BOTTOM, written without spaces.
void ReadBitMask(Lexer& lexer, std::vector<std::string>& words) {
    std::string_view token = lexer.NextToken();
    if (token != "(") return words.push_back(std::string(token));
    while (token = lexer.NextToken(), !token.empty() && token != ")") {
        for (const std::string_view word : SplitTokens(token, "|")) words.emplace_back(word);
    }
}

/// The lowest 32 bits of a hexadecimal or decimal number.
int PixelOfToken(std::string_view token) {
    constexpr int kBitsPerDigit = 4;
    if (!StartsWithNoCase(token, "0x")) {
        // Read in 64 bits so that an unsigned value fits: 4294967295 becomes -1, with all 32 bits
        // set. Text that is no number leaves 0.
        std::int64_t decimal = 0;
        std::from_chars(token.data(), token.data() + token.size(), decimal);
        return static_cast<int>(decimal);
    }
    std::uint32_t pixel = 0;
    for (const char& c : token.substr(2)) {
        std::uint32_t digit = 0;
        std::from_chars(&c, &c + 1, digit, 1 << kBitsPerDigit);
        // Each digit moves the earlier ones up by four bits, so 0x1A gives 1 * 16 + 10 = 26.
        // Beyond eight digits the highest drop out, and a character that is no hexadecimal digit
        // counts as 0.
        pixel = pixel << kBitsPerDigit | digit;
    }
    return static_cast<int>(pixel);
}

int IntegerOfToken(std::string_view token) {
    return StartsWithNoCase(token, "0x") ? PixelOfToken(token) : TextToInt(token);
}

// Expects an empty list, since it reads width and height back from the first two places. The
// product is taken in 64 bits because two large sides would overflow an int.
void ReadImage(Lexer& lexer, LargeVector<int>& integers) {
    for (int i = 0; i < 3; ++i) integers.push_back(std::max(TextToInt(lexer.NextToken()), 0));
    for (std::int64_t left = std::int64_t{integers[0]} * integers[1]; left > 0; --left) {
        const std::string_view token = lexer.NextToken();
        // The image has fewer pixels than its size promises. The brace goes back to the lexer, as
        // it ends the node and not the image.
        if (token.empty() || token == "}") return lexer.PutBack(token);
        integers.push_back(PixelOfToken(token));
    }
}

}  // namespace

FieldValue ReadFieldValue(Lexer& lexer, const tag_VRML_FIELD_DEF& field, Precision precision) {
    // The name is only a view, so the text behind the field's name must outlive the value.
    FieldValue value{.name = field.name};
    const auto forEach = [&](auto visit) { ForEachElement(lexer, *field.type, visit); };
    switch (field.type->element) {
        using enum VrmlFieldType::Element;
        case Bool:
            forEach([&](auto token) { value.integers.push_back(token == "TRUE" || TextToInt(token) == 1); });
            break;
        case Integer: forEach([&](auto token) { value.integers.push_back(IntegerOfToken(token)); }); break;
        case Real:
            forEach([&](auto token) {
                if (token == kIgnoreMark && KeepsValueWhenIgnored(field)) return;
                value.reals.push_back(precision == Precision::Float ? TextToFloat(token) : TextToDouble(token));
            });
            break;
        case String:
            forEach([&](auto token) {
                if (std::string text = StringOfToken(token); !text.empty()) value.words.push_back(std::move(text));
            });
            break;
        case Word: forEach([&](auto token) { value.words.emplace_back(token); }); break;
        case BitMask: ReadBitMask(lexer, value.words); break;
        case Image: ReadImage(lexer, value.integers); break;
        // Takes no token: the node itself is still to be read by the caller.
        case Node: break;
    }
    return value;
}

// Dropping the earlier value keeps names unique, so the first match in Find is the only one.
// Pointers, spans and views got from this object before the call may no longer be valid after it.
void NodeFields::Add(FieldValue value) {
    std::erase_if(values_, [&](const FieldValue& earlier) { return earlier.name == value.name; });
    values_.push_back(std::move(value));
}

FieldValue* NodeFields::Find(std::string_view name) {
    const auto found = std::ranges::find(values_, name, &FieldValue::name);
    return found == values_.end() ? nullptr : &*found;
}

std::span<const double> NodeFields::Reals(std::string_view name) const {
    const FieldValue* value = Find(name);
    return value ? value->reals : std::span<const double>();
}

std::span<const int> NodeFields::Integers(std::string_view name) const {
    const FieldValue* value = Find(name);
    return value ? value->integers : std::span<const int>();
}

std::span<const std::string> NodeFields::Words(std::string_view name) const {
    const FieldValue* value = Find(name);
    return value ? value->words : std::span<const std::string>();
}

double NodeFields::Real(std::string_view name, double absent) const {
    const auto reals = Reals(name);
    return reals.empty() ? absent : reals.back();
}

int NodeFields::Integer(std::string_view name, int absent) const {
    const auto integers = Integers(name);
    return integers.empty() ? absent : integers.back();
}

std::string_view NodeFields::Word(std::string_view name) const {
    const auto words = Words(name);
    return words.empty() ? std::string_view() : words.front();
}

Uv NodeFields::Pair(std::string_view name, Uv absent) const {
    return PairAt(Reals(name), 0).value_or(absent);
}

// A list that is too short gives the whole default: two numbers do not fill x and y alone.
Vec3 NodeFields::Vector(std::string_view name, const Vec3& absent) const {
    return TripleAt(Reals(name), 0).value_or(absent);
}

Rgb NodeFields::Color(std::string_view name, const Rgb& absent) const {
    return ColorAt(Reals(name), 0).value_or(absent);
}

Matrix4 NodeFields::Rotation(std::string_view name, double sense) const {
    constexpr std::size_t kAngle = 3;
    const auto reals = Reals(name);
    // More than three numbers also means that the triple for the axis exists, so it can be
    // dereferenced without a check.
    return reals.size() > kAngle ? AxisAngleMatrix(*TripleAt(reals, 0), sense * reals[kAngle]) : Matrix4{};
}

}  // namespace tsrn::vrml
