// A .x file is a tree of templates that hold lists of numbers. The writer describes that tree once, and an encoding
// spells it as lines of text or as binary tokens.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "core/vector.h"
#include "io/output_file.h"

namespace tsrn::directx {

class XEncoding {
public:
    virtual ~XEncoding() = default;

    virtual void WriteFileHeader() = 0;
    /// Only text has blank lines.
    virtual void WriteBlankLine() {}

    /// In text, an empty name still takes its blank.
    virtual void Open(std::string_view type, std::optional<std::string_view> name = std::nullopt) = 0;
    virtual void Close() = 0;

    /// Members that are single integers.
    virtual void WriteIntegerList(std::span<const int> values) = 0;
    /// The matrix that only translates, row by row.
    virtual void WriteTranslation(const Vec3& offset, const NumberFormat& format) = 0;
    virtual void WriteMaterialValues(const Rgba& face, float power, const Rgb& specular, const Rgb& emissive,
                                     const NumberFormat& format) = 0;
    virtual void WriteString(std::string_view text) = 0;

    /// Each of these starts a list, whose `count` items must follow.
    virtual void BeginVectors(int count, int components) = 0;
    virtual void BeginFaces(int count, int cornerTotal) = 0;
    virtual void BeginMaterialIndices(int count, int materialCount) = 0;

    virtual void WriteVector(std::initializer_list<double> components, const NumberFormat& format) = 0;
    virtual void WriteFace(std::span<const int> corners) = 0;
    virtual void WriteMaterialIndex(int index) = 0;
};

std::unique_ptr<XEncoding> MakeTextEncoding(OutputFile& out);
std::unique_ptr<XEncoding> MakeBinaryEncoding(OutputFile& out);

}  // namespace tsrn::directx
