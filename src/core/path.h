#pragma once

// Paths as text; nothing here touches the disk. Names found inside models come from any system, so both kinds of
// slash separate folders and a leading "c:" is a drive.

#include <cstddef>
#include <string>
#include <string_view>

namespace tsrn {

/// The longest path that the interface hands to a caller, without its terminator.
inline constexpr std::size_t kMaxPathLength = 259;

constexpr bool IsPathSeparator(char c) {
    return c == '/' || c == '\\';
}

/// The pieces of a path, which together spell it again. They are views of the text that was split.
struct PathParts {
    std::string_view drive;      ///< "c:", or empty
    std::string_view directory;  ///< up to and including the last slash
    std::string_view name;
    std::string_view extension;  ///< from the last dot of the last component, dot included
};

PathParts SafeSplitPath(std::string_view path);

/// Drive and directory, with the closing slash; empty for a bare file name.
std::string_view PathFolder(std::string_view path);
/// Name and extension.
std::string_view PathFileName(std::string_view path);
/// The name without folder and extension.
std::string_view PathBaseName(std::string_view path);
/// The extension with its dot, or empty.
std::string_view PathExtension(std::string_view path);

/// Joins the pieces, adding the slash after the folder and the dot before the extension where they lack.
std::string SafeMakePath(std::string_view folder, std::string_view name, std::string_view extension = {});

/// The path with another extension, given with or without its dot; an empty one removes it.
std::string ReplaceExtension(std::string_view path, std::string_view extension);

/// Without "file:" and what stands between it and the path.
std::string_view WithoutFileScheme(std::string_view uri);

/// The path that a URI means, with "%20" as a blank. A file on disk may have the escape in its name.
std::string PathOfUri(std::string_view uri);

enum class DriveForm {
    Plain,   ///< c:\d\f becomes c:/d/f
    Device,  ///< c:\d\f becomes c:d/f, as LightWave names its images
};

std::string PathToForwardSlashes(std::string_view path, DriveForm form = DriveForm::Plain);

}  // namespace tsrn
