/*
 * Recomputes size and checksum fields inside the caller's buffer, whose length never changes.
 * RepairChecks picks one repairer by the leading signature, and that repairer walks the container
 * by offsets taken from the input itself. Such offsets can point anywhere, so each is compared
 * with the file's size before it is followed, and a bad one ends the work on that chunk list or
 * member. What was put right before that stays.
 */
#include "fuzz/repair.h"

#include "fuzz/targets.h"
#include "io/bytes.h"

namespace tsrn::fuzz {
namespace {

using File = std::span<std::uint8_t>;

constexpr std::size_t kFieldSize = sizeof(std::uint32_t);

// Nothing is checked here: the caller must have made sure that four bytes from `offset` lie within
// the file. The value is cut to 32 bits.
void Put(File file, std::size_t offset, std::size_t value, ByteOrder order) {
    std::ranges::copy(EncodeNumber(static_cast<std::uint32_t>(value), order), &file[offset]);
}

// The size leaves out the name and the size field itself, so a file of 100 bytes gets 92.
void RepairIff(File file) {
    constexpr std::size_t kHeaderSize = 2 * kFieldSize;
    if (file.size() >= kHeaderSize) Put(file, kFieldSize, file.size() - kHeaderSize, ByteOrder::big);
}

/// A chunk is its length, its name, its data, and the checksum of the last two.
void RepairPng(File file) {
    constexpr std::size_t kSignatureSize = 8;
    for (std::size_t chunk = kSignatureSize; chunk + kFieldSize <= file.size();) {
        const std::size_t name = chunk + kFieldSize;
        // A first chunk of 13 bytes has its length at 8, its name at 12 and its checksum at 29,
        // and the next chunk starts at 33.
        const std::size_t end = name + kFieldSize + DecodeNumber<std::uint32_t>(&file[chunk], ByteOrder::big);
        if (end + kFieldSize > file.size()) return;
        Put(file, end, ChecksumOf(AsText(file.subspan(name, end - name))), ByteOrder::big);
        chunk = end + kFieldSize;
    }
}

/// A member's checksum stands both in the directory and in the header before its data.
void RepairZipMember(File file, std::size_t entry) {
    constexpr std::size_t kEntryMethod = 10, kEntryChecksum = 16, kEntrySize = 20, kEntryHeader = 42, kEntryEnd = 46;
    constexpr std::size_t kHeaderChecksum = 14, kHeaderNameSize = 26, kHeaderExtraSize = 28, kHeaderEnd = 30;
    constexpr std::size_t kStored = 0;
    const auto word = [&](std::size_t at) { return DecodeNumber<std::uint16_t>(&file[at], ByteOrder::little); };
    const auto field = [&](std::size_t at) { return DecodeNumber<std::uint32_t>(&file[at], ByteOrder::little); };

    // The checksum is that of the unpacked data, so a compressed member would have to be inflated
    // first.
    if (entry + kEntryEnd > file.size() || word(entry + kEntryMethod) != kStored) return;
    const std::size_t header = field(entry + kEntryHeader);
    if (header + kHeaderEnd > file.size()) return;
    // The name and extra sizes come from the member's own header, as the directory's copy may have
    // others.
    const std::size_t data = header + kHeaderEnd + word(header + kHeaderNameSize) + word(header + kHeaderExtraSize);
    const std::size_t size = field(entry + kEntrySize);
    if (data + size > file.size()) return;
    const unsigned checksum = ChecksumOf(AsText(file.subspan(data, size)));
    Put(file, entry + kEntryChecksum, checksum, ByteOrder::little);
    Put(file, header + kHeaderChecksum, checksum, ByteOrder::little);
}

void RepairZip(File file) {
    constexpr std::string_view kDirectoryEntry = "PK\1\2";
    const std::string_view text = AsText(file);
    // Entries are found by their signature, not through the record at the archive's end, so a
    // damaged record hides none. A chance match within data is tried too.
    for (std::size_t at = 0; (at = text.find(kDirectoryEntry, at)) != text.npos; ++at) RepairZipMember(file, at);
}

}  // namespace

void RepairChecks(File file) {
    if (HasSignature(file, "FORM")) return RepairIff(file);
    if (HasSignature(file, "\x89PNG")) return RepairPng(file);
    if (HasSignature(file, "PK")) RepairZip(file);
}

}  // namespace tsrn::fuzz
