/*
 * Cuts paths and file URIs into pieces and joins them again. PathFolder decides where the folder
 * ends, and file name, extension and base name all follow from that cut, so the pieces of
 * SafeSplitPath add up to the input. Results of type string_view point into the caller's text,
 * which must outlive them; the std::string results own theirs.
 */
#include "core/path.h"

#include <algorithm>
#include <charconv>

#include "core/text.h"

namespace tsrn {
namespace {

constexpr std::size_t kDriveLength = 2;

std::string_view PathDrive(std::string_view path) {
    return path.substr(0, path.size() >= kDriveLength && path[1] == ':' ? kDriveLength : 0);
}

bool TakePrefix(std::string_view& text, std::string_view prefix) {
    const bool found = StartsWithNoCase(text, prefix);
    if (found) text.remove_prefix(prefix.size());
    return found;
}

}  // namespace

std::string_view PathFolder(std::string_view path) {
    const std::size_t lastSlash = path.find_last_of("/\\");
    const std::size_t length = lastSlash == std::string_view::npos ? 0 : lastSlash + 1;
    // The drive counts even without a slash: "c:a.txt" has the folder "c:", not an empty one.
    return path.substr(0, std::max(length, PathDrive(path).size()));
}

std::string_view PathFileName(std::string_view path) {
    return path.substr(PathFolder(path).size());
}

std::string_view PathExtension(std::string_view path) {
    const std::string_view fileName = PathFileName(path);
    if (fileName == "." || fileName == "..") return {};
    // Without a dot, rfind gives npos, which min turns into the length and so into an empty view.
    // A name such as ".cfg" is all extension.
    return fileName.substr(std::min(fileName.rfind('.'), fileName.size()));
}

std::string_view PathBaseName(std::string_view path) {
    std::string_view fileName = PathFileName(path);
    fileName.remove_suffix(PathExtension(path).size());
    return fileName;
}

PathParts SafeSplitPath(std::string_view path) {
    const std::string_view drive = PathDrive(path);
    return {drive, PathFolder(path).substr(drive.size()), PathBaseName(path), PathExtension(path)};
}

std::string SafeMakePath(std::string_view folder, std::string_view name, std::string_view extension) {
    std::string path(folder);
    // A bare "c:" gets no slash, since "c:a" and "c:/a" are different paths. The size test also
    // keeps back() away from an empty folder.
    if (folder.size() > PathDrive(folder).size() && !IsPathSeparator(folder.back())) path += '/';
    path += name;
    if (!extension.empty() && extension.front() != '.') path += '.';
    path += extension;
    return path;
}

std::string ReplaceExtension(std::string_view path, std::string_view extension) {
    return SafeMakePath(PathFolder(path), PathBaseName(path), extension);
}

std::string_view WithoutFileScheme(std::string_view uri) {
    if (TakePrefix(uri, "file:") && TakePrefix(uri, "//")) {
        TakePrefix(uri, "localhost");
        if (uri.starts_with('/') && !PathDrive(uri.substr(1)).empty()) uri.remove_prefix(1);
    }
    return uri;
}

std::string PathOfUri(std::string_view uri) {
    uri = WithoutFileScheme(uri);
    constexpr std::size_t kEscapeLength = 3;
    std::string path;
    while (!uri.empty()) {
        std::uint8_t escaped = 0;
        const char* const end = uri.data() + std::min(uri.size(), kEscapeLength);
        // Only two hex digits after the percent sign bring ptr to the third character, so "%4" and
        // "%zz" stay as they are.
        const bool isEscape =
            uri.front() == '%' && std::from_chars(uri.data() + 1, end, escaped, 16).ptr == uri.data() + kEscapeLength;
        // "%00" is copied as text, so no escape can put a terminator into the path.
        path += isEscape && escaped != 0 ? static_cast<char>(escaped) : uri.front();
        uri.remove_prefix(isEscape && escaped != 0 ? kEscapeLength : 1);
    }
    return path;
}

std::string PathToForwardSlashes(std::string_view path, DriveForm form) {
    std::string result(path);
    if (form == DriveForm::Device) {
        // Has to precede the replacement, as it searches for a backslash.
        if (const std::size_t colon = result.find(":\\"); colon != std::string::npos) result.erase(colon + 1, 1);
    }
    std::ranges::replace(result, '\\', '/');
    return result;
}

}  // namespace tsrn
