/*
 * Collects output in a fixed buffer and hands it to the sink when the next piece does not fit.
 * `passedOn_` counts the bytes handed over and `used_` those still waiting, so their sum is the
 * position. Whatever goes to the sink passes through `Store`, which turns a refusal or a lack of
 * memory into the lasting `failed_` flag. `Close` has to come last, because it gives the sink up.
 */
#include "io/output_file.h"

#include <algorithm>
#include <new>
#include <utility>

#include "io/compression.h"

namespace tsrn {

OutputFile::OutputFile(std::unique_ptr<OutputSink> sink, std::function<void()> onFailure)
    : sink_(std::move(sink)),
      onFailure_(std::move(onFailure)),
      pending_(std::make_unique_for_overwrite<char[]>(kCapacity)) {}

void OutputFile::Indent(int indentLevel) {
    // Without a limit, the size of a file would grow with the square of its hierarchy's depth.
    constexpr int kDeepestIndent = 200;
    const std::size_t length = std::clamp(indentLevel, 0, kDeepestIndent) * layout.indent.size();
    // A negative level or an empty indent gives length 0, and the test keeps `front()` from being
    // called on an empty text.
    if (length > 0) FilledUpTo(std::fill_n(Room(length), length, layout.indent.front()));
}

void OutputFile::WriteZeros(std::size_t count) {
    WritePadded({}, count);
}

void OutputFile::WritePadded(std::string_view text, std::size_t size, char fill) {
    Put(text.substr(0, size));
    for (std::size_t i = text.size(); i < size; ++i) Put(fill);
}

void OutputFile::Patch(std::uint64_t offset, ByteSpan bytes) {
    // Subtracting instead of adding `offset` and the size keeps a huge offset from wrapping round
    // and passing the test.
    if (offset > position() || bytes.size() > position() - offset) return Fail();
    if (offset >= passedOn_) {
        std::ranges::copy(AsText(bytes), pending_.get() + (offset - passedOn_));
        return;
    }
    // The range straddles the border. With 65536 bytes passed on, 4 bytes at 65534 lie half in the
    // sink and half in the buffer; without the flush, the old half would later be written over the
    // patch.
    if (offset + bytes.size() > passedOn_) Flush();
    Store(offset, bytes);
}

void OutputFile::BeginDeflate() {
    sink_ = MakeDeflateSink(std::move(sink_));
}

void OutputFile::Fail() {
    if (!std::exchange(failed_, true) && onFailure_) onFailure_();
}

bool OutputFile::Close() {
    Flush();
    if (!failed_ && !(sink_ && sink_->Finish())) Fail();
    sink_.reset();
    return !failed_;
}

void OutputFile::PrintArguments(fmt::string_view format, fmt::format_args args) {
    fmt::memory_buffer text;
    fmt::vformat_to(fmt::appender(text), format, args);
    Put(std::string_view(text.data(), text.size()));
}

void OutputFile::LineArguments(int indentLevel, fmt::string_view format, fmt::format_args args) {
    Indent(indentLevel);
    PrintArguments(format, args);
    EndLine();
}

void OutputFile::Flush() {
    PassOn({pending_.get(), std::exchange(used_, 0)});
}

void OutputFile::PassOnDirectly(std::string_view text) {
    Flush();
    // The waiting bytes must have gone out before this, or the long text would land ahead of them.
    PassOn(text);
}

void OutputFile::PassOn(std::string_view text) {
    if (!text.empty()) Store(passedOn_, AsBytes(text));
    // Counts on even after a failure, so `position()` stays consistent for writers that compute
    // offsets from it.
    passedOn_ += text.size();
}

void OutputFile::Store(std::uint64_t offset, ByteSpan bytes) {
    // Scope guards write from their destructors, so a sink that runs out of memory must not throw through here.
    try {
        if (!failed_ && !(sink_ && sink_->Store(offset, bytes))) Fail();
    } catch (const std::bad_alloc&) {
        Fail();
    }
}

}  // namespace tsrn
