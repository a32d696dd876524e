// The text encoding. A ';' ends each member and each list, and a ',' stands between the items of a list.
#include "core/text.h"
#include "formats/directx/x_encoding.h"
#include "io/escape.h"

namespace tsrn::directx {
namespace {

// Identifier compares names with these words without regard to case, so a frame called Array
// clashes just as array does.
constexpr std::string_view kKeywords[] = {"array", "binary",    "binary_resource", "char",   "cstring", "double",
                                          "dword", "float",     "sdword",          "string", "sword",   "template",
                                          "uchar", "ulonglong", "unicode",         "word"};

/// `name` as the text form can hold it: letters, digits, '_' and '-', starting with a letter or '_', and no keyword.
std::string Identifier(std::string_view name) {
    std::string result(name);
    std::ranges::replace_if(result, [](char c) { return !IsLetter(c) && !IsDigit(c) && c != '-'; }, '_');
    const bool isKeyword =
        std::ranges::any_of(kKeywords, [&](std::string_view word) { return EqualsNoCase(word, name); });
    // A '_' at the end is enough to part the name from the keyword: Float comes out as Float_.
    if (isKeyword) return result + '_';
    // An empty name stays empty, and a name that starts with a digit or '-' gets a '_' in front:
    // "my box" gives my_box, and "2nd" gives _2nd.
    return result.empty() || IsLetter(result[0]) || result[0] == '_' ? result : '_' + result;
}

class TextEncoding final : public XEncoding {
public:
    // The line end is set on the caller's file itself, where EndItem reads it back for the lines
    // that it ends by hand.
    explicit TextEncoding(OutputFile& out) : out_(out) { out_.layout.lineEnd = "\r\n"; }

    void WriteFileHeader() override { out_.PutLine("xof 0303txt 0032"); }
    void WriteBlankLine() override { out_.EndLine(); }

    void Open(std::string_view type, std::optional<std::string_view> name) override {
        name ? out_.OpenBlock("{} {} {{", type, Identifier(*name)) : out_.OpenBlock("{} {{", type);
    }
    void Close() override { out_.CloseBlock("}}"); }

    void WriteIntegerList(std::span<const int> values) override {
        for (const int value : values) out_.PutLine(value, ';');
    }

    // Writes a 4 by 4 matrix row by row: the identity, with the offset in the last row. The rows
    // are items of one list, so only the last of them ends with ';;'.
    void WriteTranslation(const Vec3& offset, const NumberFormat& format) override {
        const auto writeRow = [&](const Vec3& v, double w, std::string_view end) {
            out_.Line("{}, {}, {}, {}{}", format(v.x), format(v.y), format(v.z), format(w), end);
        };
        writeRow({1, 0, 0}, 0, ",");
        writeRow({0, 1, 0}, 0, ",");
        writeRow({0, 0, 1}, 0, ",");
        writeRow(offset, 1, ";;");
    }

    void WriteMaterialValues(const Rgba& face, float power, const Rgb& specular, const Rgb& emissive,
                             const NumberFormat& format) override {
        out_.Line("{};{};{};{};;", format(face.r), format(face.g), format(face.b), format(face.a));
        out_.Line("{};", format(power));
        for (const Rgb& rgb : {specular, emissive})
            out_.Line("{};{};{};;", format(rgb.r), format(rgb.g), format(rgb.b));
    }

    // Quotes around the text must go before the escaping, or they would be escaped as part of it.
    void WriteString(std::string_view text) override { out_.Line("\"{}\";", EscapeQuoted(WithoutQuotes(text))); }

    void BeginVectors(int count, int) override { BeginList(count); }
    void BeginFaces(int count, int) override { BeginList(count); }
    // The material count is a member of its own in front of the list, so it does not enter
    // itemsLeft_.
    void BeginMaterialIndices(int count, int materialCount) override {
        out_.PutLine(materialCount, ';');
        BeginList(count);
    }

    void WriteVector(std::initializer_list<double> components, const NumberFormat& format) override {
        // The exchange yields nothing for the first component and a space for each later one, so
        // 1, 2, 3 becomes "1; 2; 3;" before EndItem adds its mark.
        out_.Indent(out_.level);
        std::string_view gap;
        for (const double component : components) out_.Put(std::exchange(gap, " "), format(component), ';');
        EndItem();
    }

    void WriteFace(std::span<const int> corners) override {
        out_.Indent(out_.level);
        out_.Put(corners.size());
        // The first corner follows the ';' that ends the corner count, the others a ','. The
        // triangle 0, 1, 2 gives "3;0,1,2;" and then the mark of EndItem.
        char before = ';';
        for (const int corner : corners) out_.Put(std::exchange(before, ','), corner);
        out_.Put(';');
        EndItem();
    }

    void WriteMaterialIndex(int index) override {
        out_.Indent(out_.level);
        out_.Put(index);
        EndItem();
    }

private:
    // Exactly `count` items must follow before the next list begins, since EndItem finds the last
    // one by counting down from here.
    void BeginList(int count) {
        out_.PutLine(count, ';');
        itemsLeft_ = count;
    }
    void EndItem() { out_.Put(--itemsLeft_ == 0 ? ';' : ',', out_.layout.lineEnd); }

    OutputFile& out_;
    int itemsLeft_ = 0;
};

}  // namespace

std::unique_ptr<XEncoding> MakeTextEncoding(OutputFile& out) {
    return std::make_unique<TextEncoding>(out);
}

}  // namespace tsrn::directx
