#pragma once

#include <concepts>

#include "core/vector.h"
#include "formats/3dmf/3dmf_objects.h"
#include "io/output_file.h"

namespace tsrn::metafile {

/// A value that the text form spells as a word and the binary form as a number.
struct Keyword {
    std::string_view word;
    int number;
};

/// Three numbers of one format.
struct Triple {
    Vec3 value;
    NumberFormat format;
};

/// Writes objects in either form, so that the writer says each thing once. Integers, `Decimal`s, `Triple`s and
/// `Keyword`s are values; a piece of text is a remark that the binary form leaves out.
class ObjectOutput {
public:
    /// Makes an object of what is written while it lives.
    class [[nodiscard]] Scope {
    public:
        Scope(ObjectOutput& output, Object type) : output_(output), start_(output.Begin(type)) {}
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;
        ~Scope() { output_.End(start_); }

    private:
        ObjectOutput& output_;
        std::uint64_t start_;
    };

    ObjectOutput(OutputFile& file, bool isText) : file_(file), isText_(isText) {}

    OutputFile& file() const { return file_; }
    bool isText() const { return isText_; }

    Scope Open(Object type) { return {*this, type}; }

    /// An object on one line.
    template <class... Values>
    void Leaf(Object type, const Values&... values) {
        if (!isText_) {
            file_.Be<std::uint32_t>(CodeOf(type), (SizeOf(values) + ... + 0));
            return (PutBinary(values), ...);
        }
        file_.Indent(file_.level);
        file_.Put(NameOf(type), " ( ");
        ((PutText(values), file_.Put(' ')), ...);
        file_.Put(')');
        file_.EndLine();
    }

    /// One line of an object's data. Values are set apart by blanks; a remark brings its own.
    template <class... Pieces>
    void Row(const Pieces&... pieces) {
        if (!isText_) return (PutBinary(pieces), ...);
        file_.Indent(file_.level);
        std::string_view gap;
        ((file_.Put(std::is_convertible_v<Pieces, std::string_view> ? "" : gap), PutText(pieces), gap = " "), ...);
        file_.EndLine();
    }

    /// A line of values that the text form numbers in a comment.
    template <class... Values>
    void NumberedRow(int number, const Values&... values) {
        if (!isText_) return Row(values...);
        file_.Indent(file_.level);
        ((PutText(values), file_.Put(' ')), ...);
        file_.Put('#', number);
        file_.EndLine();
    }

    /// A label or a comment, on a line of its own.
    template <class... Pieces>
    void Remark(const Pieces&... pieces) {
        if (isText_) file_.PutLine(pieces...);
    }

private:
    static constexpr int kValueSize = 4;

    std::uint64_t Begin(Object type) {
        if (isText_) {
            file_.PutLine(NameOf(type), " (");
            ++file_.level;
        } else {
            file_.Be<std::uint32_t>(CodeOf(type), 0);
        }
        return file_.position();
    }

    void End(std::uint64_t start) {
        if (!isText_) return file_.PatchBe<std::uint32_t>(start - kValueSize, file_.position() - start);
        --file_.level;
        file_.PutLine(')');
    }

    static int SizeOf(const auto&) { return kValueSize; }
    static int SizeOf(const Triple&) { return 3 * kValueSize; }

    void PutText(const auto& piece) { file_.Put(piece); }
    void PutText(const Keyword& keyword) { file_.Put(keyword.word); }
    void PutText(const Triple& t) {
        file_.Put(t.format(t.value.x), ' ', t.format(t.value.y), ' ', t.format(t.value.z));
    }

    void PutBinary(std::string_view) {}
    void PutBinary(int value) { file_.Be<std::int32_t>(value); }
    void PutBinary(const Decimal& number) { file_.Be<float>(number.value); }
    void PutBinary(const Keyword& keyword) { PutBinary(keyword.number); }
    void PutBinary(const Triple& t) { file_.Be<float>(t.value.x, t.value.y, t.value.z); }

    OutputFile& file_;
    bool isText_;
};

}  // namespace tsrn::metafile
