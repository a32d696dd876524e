/*
 * Turns JPEG bytes into a 24-bit bitmap and back through libjpeg, entirely in memory. A decoder or
 * encoder object serves one picture: its error manager receives libjpeg's fatal errors, and a jump
 * lands in the step that was running, which then reports failure. The TRwpng methods own these
 * objects, so the destructors free the library's memory after such a jump, and the error text is
 * still there to be shown.
 */
#include <csetjmp>
#include <cstdio>
#include <cstdlib>

// jpeglib.h needs <cstdio> before it.
#include <jpeglib.h>

#include "core/state.h"
#include "io/images/image_codecs.h"
#include "io/images/image_decoding.h"

// libjpeg's error exit must not return, so it jumps. Every function that sets the jump's target holds nothing that has
// a destructor; what must be freed belongs to its caller.

namespace tsrn {
namespace {

constexpr int kQuality = 90;
constexpr int kGreyComponents = 1;
constexpr int kColorComponents = 3;
constexpr int kMaxJpegPixelsPerByte = 1024;
/// Each scan of a progressive file costs a pass over the whole picture, however few bytes it has.
constexpr int kMaxScans = 500;

struct JpegErrors : jpeg_error_mgr {
    JpegErrors() {
        // This fills in every handler, so the two replacements must come after it.
        jpeg_std_error(this);
        error_exit = JpegErrorExit;
        output_message = [](j_common_ptr) {};
    }

    [[noreturn]] static void JpegErrorExit(j_common_ptr codec) {
        auto& errors = *static_cast<JpegErrors*>(codec->err);
        errors.format_message(codec, errors.text);
        std::longjmp(errors.recovery, 1);
    }

    std::jmp_buf recovery;
    char text[JMSG_LENGTH_MAX] = "";
};

class JpegDecoder {
public:
    JpegDecoder() { codec_.err = &errors_; }
    JpegDecoder(const JpegDecoder&) = delete;
    JpegDecoder& operator=(const JpegDecoder&) = delete;
    // Works even when creation failed: `codec_` starts zeroed, and libjpeg skips a struct that has
    // no memory manager yet.
    ~JpegDecoder() { jpeg_destroy_decompress(&codec_); }

    std::optional<TMy_Bitmap> Decode(ByteSpan file) {
        if (!ReadHeader(file)) return std::nullopt;
        if (codec_.num_components != kGreyComponents && codec_.num_components != kColorComponents) return std::nullopt;
        // The header alone gives the size, so a limit drawn from the file's length applies before
        // the rows are read.
        auto bitmap = MakeImage(codec_.image_width, codec_.image_height, BitmapFormat::pf24bit,
                                BelievablePixels(file.size(), kMaxJpegPixelsPerByte));
        if (!bitmap || !ReadPixels(*bitmap)) return std::nullopt;
        return bitmap;
    }

    const char* ErrorText() const { return errors_.text; }

private:
    bool ReadHeader(ByteSpan file) {
        if (setjmp(errors_.recovery)) return false;
        jpeg_create_decompress(&codec_);
        jpeg_mem_src(&codec_, file.data(), file.size());
        jpeg_read_header(&codec_, TRUE);
        return true;
    }

    bool ReadPixels(TMy_Bitmap& bitmap) {
        // The target set in ReadHeader became void when that function returned, so a new one is
        // needed before any further call.
        if (setjmp(errors_.recovery)) return false;
        // jpeg_create_decompress clears the struct apart from `err` and `client_data`, so the
        // monitor can only be attached after it.
        progress_.progress_monitor = LimitScans;
        codec_.progress = &progress_;
        codec_.out_color_space = JCS_EXT_BGR;
        jpeg_start_decompress(&codec_);
        for (int y = 0; y < bitmap.Height(); ++y) {
            JSAMPROW row = bitmap.ScanLine(y);
            jpeg_read_scanlines(&codec_, &row, 1);
        }
        jpeg_finish_decompress(&codec_);
        return true;
    }

    // libjpeg calls this repeatedly while decoding. Scan 501 ends the attempt, and as this jump
    // leaves `text` empty, the picture is refused without a message.
    static void LimitScans(j_common_ptr codec) {
        if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > kMaxScans) {
            std::longjmp(static_cast<JpegErrors*>(codec->err)->recovery, 1);
        }
    }

    JpegErrors errors_;
    jpeg_progress_mgr progress_{};
    jpeg_decompress_struct codec_{};
};

class JpegEncoder {
public:
    JpegEncoder() { codec_.err = &errors_; }
    JpegEncoder(const JpegEncoder&) = delete;
    JpegEncoder& operator=(const JpegEncoder&) = delete;
    ~JpegEncoder() {
        // Only this call tells us where the buffer is after it has grown. Without a first one, it tells nonsense.
        if (file_) codec_.dest->term_destination(&codec_);
        jpeg_destroy_compress(&codec_);
        std::free(file_);
    }

    bool Encode(const TMy_Bitmap& bitmap) {
        if (setjmp(errors_.recovery)) return false;
        jpeg_create_compress(&codec_);
        // Given a null buffer, libjpeg allocates one with malloc and replaces it as the file
        // grows. Freeing it is left to us.
        jpeg_mem_dest(&codec_, &file_, &fileSize_);
        codec_.image_width = bitmap.Width();
        codec_.image_height = bitmap.Height();
        codec_.input_components = kColorComponents;
        codec_.in_color_space = JCS_EXT_BGR;
        // Reads the colour space set above, and sets a default quality, so the real quality must
        // follow it.
        jpeg_set_defaults(&codec_);
        jpeg_set_quality(&codec_, kQuality, /*force_baseline=*/TRUE);
        jpeg_start_compress(&codec_, /*write_all_tables=*/TRUE);
        for (int y = 0; y < bitmap.Height(); ++y) {
            auto row = const_cast<JSAMPROW>(bitmap.ScanLine(y));
            jpeg_write_scanlines(&codec_, &row, 1);
        }
        // Writes out the last bytes and updates `file_` and `fileSize_`, so File() is complete
        // only after this.
        jpeg_finish_compress(&codec_);
        return true;
    }

    ByteSpan File() const { return {file_, fileSize_}; }
    const char* ErrorText() const { return errors_.text; }

private:
    JpegErrors errors_;
    jpeg_compress_struct codec_{};
    unsigned char* file_ = nullptr;
    unsigned long fileSize_ = 0;
};

void ShowJpegError(TTsrnBase& state, std::string_view text) {
    // Empty text means success, or a refusal that did not come from libjpeg's error exit.
    if (!text.empty()) state.ShowMessageBox(text, "JPEG Library Error", MessageIcon::Error);
}

}  // namespace

std::optional<TMy_Bitmap> TRwpng::ReadJpeg(ByteSpan file) const {
    JpegDecoder decoder;
    auto bitmap = decoder.Decode(file);
    ShowJpegError(state(), decoder.ErrorText());
    return bitmap;
}

std::optional<std::string> TRwpng::WriteJpeg(const TMy_Bitmap& bitmap) const {
    // The encoder reads three bytes a pixel, so any other depth is converted first.
    if (bitmap.PixelFormat() != BitmapFormat::pf24bit) return WriteJpeg(ToTrueColor(bitmap));
    JpegEncoder encoder;
    if (encoder.Encode(bitmap)) return std::string(AsText(encoder.File()));
    ShowJpegError(state(), encoder.ErrorText());
    return std::nullopt;
}

}  // namespace tsrn
