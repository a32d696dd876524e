/*
 * Reads and writes ZIP archives through minizip, with memory or an output file in place of a file
 * on disk. Both classes give minizip a table of functions that work on a stream with a position of
 * its own. The reader steps from member to member and unpacks the current one, within a total
 * allowance that all members share. The writer opens a member, lets the caller fill it through an
 * ordinary output file, and closes it before the next. A failure in a member is passed on to the
 * output file of the archive.
 */
#include "formats/kmz/zip_archive.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include <chrono>
#include <limits>

#include "io/compression.h"
#include "io/escape.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

constexpr std::size_t kZipChunkSize = 64 * 1024;
constexpr std::uint64_t kUsualDeflateRatio = 16;

/// The functions through which minizip works on a `Stream` that has `position` and `size()`, in place of a file.
template <class Stream>
zlib_filefunc64_def StreamFunctions(Stream& stream) {
    // The caller still has to set the function that reads or writes.
    zlib_filefunc64_def functions{};
    // The stream's address is kept here and returned as the open file, so the stream must not move
    // while the archive is open. That is why both classes hold it by pointer.
    functions.opaque = &stream;
    functions.zopen64_file = [](voidpf opaque, const void*, int) { return opaque; };
    functions.zclose_file = [](voidpf, voidpf) { return 0; };
    functions.zerror_file = [](voidpf, voidpf) { return 0; };
    functions.ztell64_file = [](voidpf, voidpf self) -> ZPOS64_T { return static_cast<Stream*>(self)->position; };
    functions.zseek64_file = [](voidpf, voidpf self, ZPOS64_T offset, int origin) -> long {
        Stream& sought = *static_cast<Stream*>(self);
        if (origin == ZLIB_FILEFUNC_SEEK_CUR) offset += sought.position;
        if (origin == ZLIB_FILEFUNC_SEEK_END) offset += sought.size();
        // Refusing to go past the end keeps the position within the size, on which the subtraction
        // in the reader's Read relies.
        if (offset > sought.size()) return -1;
        sought.position = offset;
        return 0;
    };
    return functions;
}

tm_zip ZipTimeNow() {
    using namespace std::chrono;
    // The clock is read once, so date and time belong together even at midnight. The result is in
    // UTC.
    const auto now = floor<seconds>(system_clock::now());
    const year_month_day date(floor<days>(now));
    const hh_mm_ss time(now - floor<days>(now));
    tm_zip stamp{};
    stamp.tm_sec = static_cast<int>(time.seconds().count());
    stamp.tm_min = static_cast<int>(time.minutes().count());
    stamp.tm_hour = static_cast<int>(time.hours().count());
    stamp.tm_mday = static_cast<int>(unsigned(date.day()));
    // Months count from 0 here, so January, which is 1 in the calendar type, becomes 0. The year
    // is given in full.
    stamp.tm_mon = static_cast<int>(unsigned(date.month())) - 1;
    stamp.tm_year = int(date.year());
    return stamp;
}

/// The name is stored as the XML members spell it, in UTF-8, and marked as such: readers take any other for a DOS name.
bool OpenMember(zipFile archive, const std::string& name, bool deflate) {
    constexpr uLong kUtf8Flag = 0x800;
    zip_fileinfo info{};
    info.tmz_date = ZipTimeNow();
    const std::string storedName = UnescapeXml(EscapeXml(name));
    // minizip fills the member's header before it tests that it got one, so there must be room for that.
    void* volatile room = ::operator new(kZipChunkSize);
    ::operator delete(room);
    // Negative window bits leave out the zlib header, as ZIP members hold raw deflate data. Method
    // 0 stores the bytes unchanged.
    return zipOpenNewFileInZip4(archive, storedName.c_str(), &info, nullptr, 0, nullptr, 0, nullptr,
                                deflate ? Z_DEFLATED : 0, deflate ? Z_BEST_SPEED : 0, 0, -MAX_WBITS,
                                kDeflateMemoryLevel, Z_DEFAULT_STRATEGY, nullptr, 0, 0, kUtf8Flag) == ZIP_OK;
}

/// Feeds the member that is open in an archive.
class MemberSink final : public OutputSink {
public:
    explicit MemberSink(zipFile archive) : archive_(archive) {}

    // The offset goes unused because minizip can only append to the open member, so the bytes have
    // to arrive in order.
    bool Store(std::uint64_t, ByteSpan bytes) override {
        return zipWriteInFileInZip(archive_, bytes.data(), static_cast<unsigned>(bytes.size())) == ZIP_OK;
    }
    bool Finish() override { return zipCloseFileInZip(archive_) == ZIP_OK; }

private:
    zipFile archive_;
};

}  // namespace

// Only views the archive's bytes, which must outlive the reader.
struct ZipReader::Stream {
    ByteSpan bytes;
    std::uint64_t position = 0;

    std::uint64_t size() const { return bytes.size(); }

    static uLong Read(voidpf, voidpf self, void* target, uLong count) {
        Stream& stream = *static_cast<Stream*>(self);
        // Near the end fewer bytes are given than asked for: at position 90 of 100, a request for
        // 64 gets 10.
        count = std::min<uLong>(count, stream.size() - stream.position);
        std::copy_n(stream.bytes.begin() + stream.position, count, static_cast<std::uint8_t*>(target));
        stream.position += count;
        return count;
    }
};

ZipReader::ZipReader(ByteSpan archive)
    : stream_(std::make_unique<Stream>(Stream{archive})), allowance_(MostInflated(archive.size())) {
    zlib_filefunc64_def functions = StreamFunctions(*stream_);
    functions.zread_file = Stream::Read;
    // Gives null when the bytes are no ZIP archive, and NextMember then reports no members.
    archive_ = unzOpen2_64("", &functions);
}

ZipReader::~ZipReader() {
    if (archive_) unzClose(archive_);
}

std::optional<std::string> ZipReader::NextMember() {
    if (!archive_) return std::nullopt;
    // The first call goes to the first member and later calls go on from there. Extract works on
    // the member where this stopped.
    while ((std::exchange(started_, true) ? unzGoToNextFile(archive_) : unzGoToFirstFile(archive_)) == UNZ_OK) {
        unz_file_info64 info{};
        // Asked twice: first for the length of the name, then for the name itself in a string of
        // just that length.
        if (unzGetCurrentFileInfo64(archive_, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) break;
        std::string name(info.size_filename, '\0');
        if (unzGetCurrentFileInfo64(archive_, nullptr, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK)
            break;
        memberSize_ = info.uncompressed_size;
        // Passes over folders and empty files, which have no bytes to unpack.
        if (memberSize_ > 0 && !name.empty()) return name;
    }
    return std::nullopt;
}

std::optional<ZipMemberData> ZipReader::Extract() {
    // The size that the member declares is tested before anything is unpacked.
    if (memberSize_ > allowance_ || unzOpenCurrentFile(archive_) != UNZ_OK) return std::nullopt;
    ZipMemberData data;
    // The declared size may be wrong, so the memory set aside at first is at most 16 times the
    // archive: 16 MB for an archive of 1 MB. Larger data still fits, as the buffer grows.
    data.reserve(std::min(memberSize_, stream_->size() * kUsualDeflateRatio));
    std::array<std::uint8_t, kZipChunkSize> chunk;
    int count = 0;
    while ((count = unzReadCurrentFile(archive_, chunk.data(), chunk.size())) > 0) {
        data.resize(data.size() + count);
        std::copy_n(chunk.begin(), count, data.end() - count);
    }
    // What was unpacked counts against the allowance even if the member turns out damaged.
    allowance_ -= std::min<std::uint64_t>(allowance_, data.size());
    // Closing stands first so that it happens after a failed read too, and it is also where
    // minizip reports a wrong checksum. A negative count is a read error.
    const bool intact = unzCloseCurrentFile(archive_) == UNZ_OK && count == 0 && data.size() == memberSize_;
    return intact ? std::optional(std::move(data)) : std::nullopt;
}

struct ZipWriter::Stream {
    OutputFile& out;
    std::uint64_t position = 0;

    std::uint64_t size() const { return out.position(); }

    /// minizip goes back to fill in a member's header.
    static uLong Write(voidpf, voidpf self, const void* source, uLong count) {
        Stream& stream = *static_cast<Stream*>(self);
        const ByteSpan bytes(static_cast<const std::uint8_t*>(source), count);
        // Bytes at the end are appended, and others replace what is already there. The output must
        // be empty when the archive starts, as the position begins at 0.
        stream.position == stream.size() ? stream.out.WriteBytes(bytes) : stream.out.Patch(stream.position, bytes);
        stream.position += count;
        // A count of 0 tells minizip that the write failed.
        return stream.out.failed() ? 0 : count;
    }
};

ZipWriter::ZipWriter(OutputFile& out, Method method)
    : out_(out), method_(method), stream_(std::make_unique<Stream>(Stream{out})) {
    zlib_filefunc64_def functions = StreamFunctions(*stream_);
    functions.zwrite_file = Stream::Write;
    archive_ = zipOpen2_64("", APPEND_STATUS_CREATE, nullptr, &functions);
}

ZipWriter::~ZipWriter() {
    // Closing writes the archive's directory, so the output file has to stay open until the writer
    // is gone. A destructor cannot return an error, so it marks the file as failed.
    if (zipClose(archive_, nullptr) != ZIP_OK) out_.Fail();
}

void ZipWriter::Add(const std::string& name, const std::function<void(OutputFile&)>& write) {
    if (out_.failed() || !OpenMember(archive_, name, method_ == Method::Deflate)) return out_.Fail();
    OutputFile member(std::make_unique<MemberSink>(archive_), [this] { out_.Fail(); });
    member.layout = out_.layout;
    write(member);
    // The member was opened with 32-bit sizes, so 4294967295 bytes is the most it can record.
    if (member.position() > std::numeric_limits<std::uint32_t>::max()) member.Fail();
    member.Close();
}

}  // namespace tsrn
