#pragma once

#include <fmt/format.h>

#include <charconv>
#include <concepts>
#include <functional>
#include <memory>

#include "core/numbers.h"
#include "io/number_format.h"
#include "io/output_sink.h"

namespace tsrn {

/// A writer's output: text lines and binary values, gathered and passed to a file, the host's buffer or a byte count.
/// No write needs a test: a failure is remembered, raises the error counter and makes `Close` keep nothing.
///
///     auto out = state.OpenFileForWrite(path);
///     if (!out) return;
///     out->Line("solid {}", name);
///     out->Close();
class OutputFile {
public:
    /// How lines are laid out. `indent` is a few of one character; an empty one switches indentation off.
    struct Layout {
        std::string_view lineEnd = "\r\n";
        std::string_view indent = "  ";
    };

    /// `onFailure` is called at the first failure.
    explicit OutputFile(std::unique_ptr<OutputSink> sink, std::function<void()> onFailure = {});

    Layout layout;

    /// The indent level of `Line`.
    int level = 0;

    /// Formatted text, as `fmt::format` makes it.
    template <class... Args>
    void Print(fmt::format_string<Args...> format, Args&&... args) {
        PrintArguments(format, fmt::make_format_args(args...));
    }

    /// A formatted line at the current level.
    template <class... Args>
    void Line(fmt::format_string<Args...> format, Args&&... args) {
        LineArguments(level, format, fmt::make_format_args(args...));
    }

    /// A formatted line at the given level.
    template <class... Args>
    void LineAt(int indentLevel, fmt::format_string<Args...> format, Args&&... args) {
        LineArguments(indentLevel, format, fmt::make_format_args(args...));
    }

    /// A line that opens a block: what follows is one level deeper.
    template <class... Args>
    void OpenBlock(fmt::format_string<Args...> format, Args&&... args) {
        LineArguments(level++, format, fmt::make_format_args(args...));
    }

    /// The line that closes a block, one level further out.
    template <class... Args>
    void CloseBlock(fmt::format_string<Args...> format, Args&&... args) {
        LineArguments(--level, format, fmt::make_format_args(args...));
    }

    /// A block between two lines that are written as they stand.
    template <class Body>
    void Enclose(std::string_view opening, std::string_view closing, Body&& body) {
        OpenBlock("{}", opening);
        body();
        CloseBlock("{}", closing);
    }

    /// Texts, characters, integers and `Decimal`s one after the other. No format is parsed: use it in long lists.
    template <class... Pieces>
    void Put(const Pieces&... pieces) {
        (PutPiece(pieces), ...);
    }

    /// `Put` as a line at the current level.
    template <class... Pieces>
    void PutLine(const Pieces&... pieces) {
        Indent(level);
        Put(pieces..., layout.lineEnd);
    }

    /// The start and the end of a line that is written in parts. `EndLine` alone gives an empty line.
    void Indent(int indentLevel);
    void EndLine() { Put(layout.lineEnd); }

    void WriteBytes(ByteSpan bytes) { Put(AsText(bytes)); }
    void WriteZeros(std::size_t count);

    /// A text field of exactly `size` bytes: cut, or filled up with `fill`.
    void WritePadded(std::string_view text, std::size_t size, char fill = '\0');

    /// Binary values, each converted to T: `out.Le<float>(x, y, z)`. A double becomes a float by `DoubleToFloat`.
    template <class T, class... Values>
    void Binary(ByteOrder order, Values... values) {
        (WriteBytes(EncodeNumber(Convert<T>(values), order)), ...);
    }
    template <class T, class... Values>
    void Le(Values... values) {
        Binary<T>(ByteOrder::little, values...);
    }
    template <class T, class... Values>
    void Be(Values... values) {
        Binary<T>(ByteOrder::big, values...);
    }

    /// The number of bytes written so far.
    std::uint64_t position() const { return passedOn_ + used_; }

    /// Overwrites earlier output, such as a size that was not yet known. Compressed output cannot be patched.
    void Patch(std::uint64_t offset, ByteSpan bytes);
    template <class T, class Value>
    void PatchLe(std::uint64_t offset, Value value) {
        Patch(offset, EncodeNumber(Convert<T>(value), ByteOrder::little));
    }
    template <class T, class Value>
    void PatchBe(std::uint64_t offset, Value value) {
        Patch(offset, EncodeNumber(Convert<T>(value), ByteOrder::big));
    }

    /// Makes the whole output one zlib stream. Call it before the first write.
    void BeginDeflate();

    void Fail();
    bool failed() const { return failed_; }

    /// Completes the output; false when any of it failed. Output that is never closed is discarded.
    bool Close();

private:
    static constexpr std::size_t kCapacity = 64 * 1024;
    static constexpr std::size_t kMaxIntegerLength = 20;

    template <class T, class Value>
    static T Convert(Value value) {
        if constexpr (std::same_as<T, float> && std::same_as<Value, double>) return DoubleToFloat(value);
        return static_cast<T>(value);
    }

    /// The place for the next `count` bytes, at most `kCapacity`.
    char* Room(std::size_t count) {
        if (count > kCapacity - used_) Flush();
        return pending_.get() + used_;
    }
    void FilledUpTo(const char* end) { used_ = static_cast<std::size_t>(end - pending_.get()); }

    void PutPiece(std::string_view text) {
        if (text.size() > kCapacity) return PassOnDirectly(text);
        FilledUpTo(std::copy(text.begin(), text.end(), Room(text.size())));
    }
    void PutPiece(const Decimal& number) { FilledUpTo(number.WriteTo(Room(Decimal::kMaxLength))); }
    template <std::integral Integer>
    void PutPiece(Integer value) {
        char* place = Room(kMaxIntegerLength);
        if constexpr (std::same_as<Integer, char>) {
            *place = value;
            ++used_;
        } else {
            FilledUpTo(std::to_chars(place, place + kMaxIntegerLength, value).ptr);
        }
    }

    void PrintArguments(fmt::string_view format, fmt::format_args args);
    void LineArguments(int indentLevel, fmt::string_view format, fmt::format_args args);
    void Flush();
    void PassOnDirectly(std::string_view text);
    void PassOn(std::string_view text);
    void Store(std::uint64_t offset, ByteSpan bytes);

    std::unique_ptr<OutputSink> sink_;
    std::function<void()> onFailure_;
    std::unique_ptr<char[]> pending_;
    std::size_t used_ = 0;
    std::uint64_t passedOn_ = 0;
    bool failed_ = false;
};

}  // namespace tsrn
