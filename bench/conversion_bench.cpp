// Times readers and writers on a large model. Each conversion runs in a process of its own, whose peak memory is shown.
#include <fmt/format.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>
#include <span>

#include "core/numbers.h"
#include "core/scope_guard.h"
#include "core/text.h"
#include "inputs/meshes.h"
#include "io/formats.h"
#include "tsrn/tsrn.h"

namespace tsrn {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kUsage = R"(usage: tsrn_bench TRIANGLES WRITE...
       tsrn_bench FILE READ WRITE

The first form makes an OBJ file of that many triangles, with texture coordinates and normals, converts it to each
format, and converts the result back to OBJ where it can be read. The second converts a file of your own.
READ and WRITE are the numbers of tsrn/formats.h.
)";

constexpr double kMebibyte = 1024 * 1024;
constexpr double kKibibytesPerMebibyte = 1024;

// Processor time of this process alone, so waiting for the disk is not counted. A forked child
// starts again at zero, which leaves out the parent's work of making the grid.
double CpuSeconds() {
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

// Runs in the child. Both numbers must be known to the library, because their lookups are
// dereferenced unchecked; `Run` and `ReaderFor` see to that.
bool ConvertAndReport(const fs::path& in, int readFormat, const fs::path& out, int writeFormat) {
    Tsrn_Start();
    const bool loaded = Tsrn_Read(readFormat, in.c_str(), 1);
    // Counted from the start of the child, so it includes starting the library.
    const double readEnd = CpuSeconds();
    Tsrn_Write(writeFormat, out.c_str(), 1);
    const double writeEnd = CpuSeconds();
    Tsrn_Stop();

    fmt::print("{:<26} -> {:<27}", InputFormatName(*InputFormatOfNumber(readFormat)),
               OutputFormatName(*OutputFormatOfNumber(writeFormat)));
    if (!loaded || !fs::exists(out)) {
        fmt::print("nothing was {}\n", loaded ? "written" : "read");
        return false;
    }
    // `ru_maxrss` is a high-water mark, so asking after the library has stopped still gives the
    // peak. Linux counts it in KiB.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    fmt::print("CPU: read {:.2f} s, write {:.2f} s, all {:.2f} s; peak {:.0f} MiB; files {:.0f} -> {:.0f} MiB\n",
               readEnd, writeEnd - readEnd, CpuSeconds(), usage.ru_maxrss / kKibibytesPerMebibyte,
               fs::file_size(in) / kMebibyte, fs::file_size(out) / kMebibyte);
    return true;
}

bool Measure(const fs::path& in, int readFormat, const fs::path& out, int writeFormat) {
    // A file left by an earlier conversion would pass for this one's output: `back.obj` is used
    // again for each format that is read back.
    fs::remove(out);
    // `std::exit` does not unwind the stack, so the guard in `Run` does not delete the folder that
    // the parent still needs. It does flush what the child printed. If the fork fails there is no
    // child, and `wait` reports the error.
    if (fork() == 0) std::exit(ConvertAndReport(in, readFormat, out, writeFormat) ? EXIT_SUCCESS : EXIT_FAILURE);
    int status = 0;
    if (wait(&status) < 0) return false;
    if (WIFSIGNALED(status))
        fmt::print(stderr, "the conversion of {} ended with signal {}\n", in.string(), WTERMSIG(status));
    // Zero means a normal exit with `EXIT_SUCCESS`; a signal or another exit code gives something
    // else.
    return status == 0;
}

fs::path OutputPath(const fs::path& folder, int writeFormat) {
    const OutputFormat format = *OutputFormatOfNumber(writeFormat);
    // `+=` appends to the file name, where `/=` would begin a new path component. ZGL is named
    // here instead of taking the extension of its writer kind.
    return (folder / "written") += format == OutputFormat::Zgl ? ".zgl" : WriteExtension(*WriterKindOf(format));
}

// Finds the lowest read number whose reader is of the same kind as the writer, or nothing when the
// format cannot be read back.
std::optional<int> ReaderFor(int writeFormat) {
    const auto kind = WriterKindOf(*OutputFormatOfNumber(writeFormat));
    for (int number = 0; number < ReadNumberCount(); ++number) {
        const auto format = InputFormatOfNumber(number);
        if (format && ReaderKindOf(*format) == kind) return number;
    }
    return std::nullopt;
}

bool MeasureFormats(const fs::path& folder, int triangles, std::span<const int> writeFormats) {
    const fs::path sheet = folder / "sheet.obj";
    bench::WriteObjGrid(sheet, triangles);
    bool allWritten = true;
    for (const int format : writeFormats) {
        const fs::path written = OutputPath(folder, format);
        if (!Measure(sheet, TSRN_READ_WAVEFRONT, written, format)) {
            allWritten = false;
        } else if (const auto reader = ReaderFor(format)) {
            // The result is left out on purpose of `allWritten`, which speaks only for the
            // writers.
            Measure(written, *reader, folder / "back.obj", TSRN_WRITE_WAVEFRONT);
        }
    }
    return allWritten;
}

bool Run(std::span<char*> arguments) {
    std::vector<int> numbers;
    // An argument that does not begin with a digit, such as a path, becomes -1. The positions stay
    // those of `arguments`.
    for (const char* argument : arguments) numbers.push_back(IsDigit(*argument) ? TextToInt(argument) : -1);
    const auto isWriter = [](int number) { return OutputFormatOfNumber(number).has_value(); };

    const fs::path folder = fs::temp_directory_path() / fmt::format("tsrn-bench-{}", getpid());
    fs::create_directories(folder);
    const ScopeExit removeFolder([&] { fs::remove_all(folder); });

    // This form is tried first, so three arguments mean a file when the first one names an
    // existing file, even if that name is a number.
    if (numbers.size() == 3 && fs::exists(arguments[0]) && InputFormatOfNumber(numbers[1]) && isWriter(numbers[2])) {
        return Measure(arguments[0], numbers[1], OutputPath(folder, numbers[2]), numbers[2]);
    }
    if (numbers.size() > 1 && numbers[0] > 0 && std::all_of(numbers.begin() + 1, numbers.end(), isWriter)) {
        return MeasureFormats(folder, numbers[0], std::span(numbers).subspan(1));
    }
    fmt::print(stderr, "{}", kUsage);
    return false;
}

}  // namespace
}  // namespace tsrn

int main(int argc, char** argv) {
    return tsrn::Run({argv + 1, argv + argc}) ? EXIT_SUCCESS : EXIT_FAILURE;
}
