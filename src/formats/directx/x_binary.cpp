// The binary encoding: little-endian tokens. Neighbouring numbers of one type share a list, whatever they mean.
#include "formats/directx/x_encoding.h"

namespace tsrn::directx {
namespace {

enum class Token : std::uint16_t {
    Name = 1,
    String = 2,
    IntegerList = 6,
    FloatList = 7,
    OpenBrace = 10,
    CloseBrace = 11,
    Semicolon = 20,
};

// The number formats are ignored throughout, because values are stored as raw 32-bit numbers.
class BinaryEncoding final : public XEncoding {
public:
    explicit BinaryEncoding(OutputFile& out) : out_(out) {}

    void WriteFileHeader() override { out_.Put("xof 0303bin 0032"); }

    // A missing name and an empty one come out alike: no name token at all.
    void Open(std::string_view type, std::optional<std::string_view> name) override {
        WriteNameToken(type);
        WriteNameToken(name.value_or(""));
        WriteToken(Token::OpenBrace);
    }
    void Close() override { WriteToken(Token::CloseBrace); }

    void WriteIntegerList(std::span<const int> values) override {
        BeginCounted(Token::IntegerList, values.size());
        for (const int value : values) out_.Le<std::int32_t>(value);
    }

    // Sixteen floats, four to a row. The offset stands in the last row, as Direct3D multiplies row
    // vectors from the left.
    void WriteTranslation(const Vec3& offset, const NumberFormat&) override {
        WriteFloatList(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, offset.x, offset.y, offset.z, 1);
    }

    // One list of 11 floats: four for the face colour, one for the power and three for each of the
    // other colours.
    void WriteMaterialValues(const Rgba& face, float power, const Rgb& specular, const Rgb& emissive,
                             const NumberFormat&) override {
        WriteFloatList(face.r, face.g, face.b, face.a, power, specular.r, specular.g, specular.b, emissive.r,
                       emissive.g, emissive.b);
    }

    void WriteString(std::string_view text) override {
        WriteText(Token::String, text);
        WriteToken(Token::Semicolon);
    }

    // The number of vectors goes into an integer list of its own, before the floats. Four points
    // of 3 components give a list holding 4, then a list of 12 floats.
    void BeginVectors(int count, int components) override {
        WriteIntegerList({&count, 1});
        BeginCounted(Token::FloatList, static_cast<std::size_t>(count) * components);
    }
    // The list holds the face count, then for each face its corner count and corners. Two quads
    // make 1 + 2 + 8 = 11 integers.
    void BeginFaces(int count, int cornerTotal) override {
        BeginCounted(Token::IntegerList, std::size_t{1} + count + cornerTotal);
        out_.Le<std::int32_t>(count);
    }
    // The material count comes before the face count, and both are part of the list, hence the 2.
    void BeginMaterialIndices(int count, int materialCount) override {
        BeginCounted(Token::IntegerList, std::size_t{2} + count);
        out_.Le<std::int32_t>(materialCount, count);
    }

    // Writes bare floats without a token. They belong to the list that BeginVectors opened, as
    // WriteFace and WriteMaterialIndex belong to theirs.
    void WriteVector(std::initializer_list<double> components, const NumberFormat&) override {
        for (const double component : components) out_.Le<float>(component);
    }
    void WriteFace(std::span<const int> corners) override {
        out_.Le<std::int32_t>(corners.size());
        for (const int corner : corners) out_.Le<std::int32_t>(corner);
    }
    void WriteMaterialIndex(int index) override { out_.Le<std::int32_t>(index); }

private:
    void WriteToken(Token token) { out_.Le<std::uint16_t>(token); }

    // The count is written ahead and not checked afterwards. If the items that follow are more or
    // fewer, a reader takes data for tokens from there on.
    void BeginCounted(Token token, std::size_t count) {
        WriteToken(token);
        out_.Le<std::uint32_t>(count);
    }

    // The count is in bytes and no terminating zero follows.
    void WriteText(Token token, std::string_view text) {
        BeginCounted(token, text.size());
        out_.Put(text);
    }

    void WriteNameToken(std::string_view name) {
        if (!name.empty()) WriteText(Token::Name, name);
    }

    template <class... Values>
    void WriteFloatList(Values... values) {
        BeginCounted(Token::FloatList, sizeof...(values));
        out_.Le<float>(values...);
    }

    OutputFile& out_;
};

}  // namespace

std::unique_ptr<XEncoding> MakeBinaryEncoding(OutputFile& out) {
    return std::make_unique<BinaryEncoding>(out);
}

}  // namespace tsrn::directx
