#pragma once

#include <string>

#include "io/formats.h"

namespace tsrn {

class InputFile;
class TTsrnBase;

/// The ways into the engine of one kind of file; null where it has none. An engine offers them as members:
///
///     bool Identify(const InputFile& file);  // by content; silent, and changes nothing
///     void Read(const InputFile& file);      // into the model; a failure raises the error counter
///     void Write(const std::string& path);   // the model, through `OpenFileForWrite`
struct FormatEngine {
    FormatKind kind;
    bool (*identify)(TTsrnBase&, const InputFile&) = nullptr;
    void (*read)(TTsrnBase&, const InputFile&) = nullptr;
    void (*write)(TTsrnBase&, const std::string&) = nullptr;
};

/// Defined in api/format_engines.cpp, which knows the engines.
const FormatEngine& EngineOf(FormatKind kind);

}  // namespace tsrn
