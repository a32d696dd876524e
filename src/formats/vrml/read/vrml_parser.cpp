/*
 * Reads VRML statements recursively and passes nodes with their fields to the scene builder.
 * ParseFile sets up the state of one file, and ReadStatement sends each token to the handler for
 * its keyword, node type or PROTO. Arguments and bodies of PROTOs are kept as text and parsed
 * again through Replay, with the lexer, names and instance exchanged for that time; Inline files
 * come back through ParseFile. A shared nesting count and a replay allowance bound this expansion.
 * After a failure NextToken returns only empty tokens, which ends the loops that read through it.
 */
#include "formats/vrml/read/vrml_parser.h"

#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "platform/files.h"

namespace tsrn::vrml {
namespace {

// Nodes, instances, replays and inline files all count towards this one limit, since each of them
// deepens the recursion.
constexpr int kMaxNesting = 400;
/// The text of an instance's argument is passed over once for each instance around it.
constexpr std::uint64_t kReplayPerByte = 64;
/// What a replay costs beside its text, and what opening a file does.
constexpr std::size_t kReplayOverhead = 16;
// Charged for each Inline that is tried, even if its file is not found.
constexpr std::size_t kInlineOverhead = 1024;

/// Stands for the owner of nodes that are connected to none.
const NodeType kNoNode;

/// VRML 1.0 needs no quotes round a string without white space.
bool IsBareString(std::string_view token) {
    return !token.starts_with('"') && token != "[" && token != "~";
}

/// The one child whose properties count. Negative for a node that does not choose.
int ChosenChild(NodeKind kind, const NodeFields& fields) {
    constexpr int kNone = -1;
    // A LOD always takes its first child. For a Switch the answer comes from the fields read so
    // far, so whichChild counts only for the children after it.
    if (kind == NodeKind::Lod) return 0;
    return kind == NodeKind::Switch ? fields.Integer("whichChild", kNone) : kNone;
}

}  // namespace

void Parser::ParseFile(const InputFile& file) {
    const std::optional<Version> version = VersionOf(file.text());
    if (!version) return;
    // Only the outermost file sets the folder; inline files are parsed while file_ is set.
    if (!file_) folder_ = PathFolder(file.path());

    const std::string_view text = WithoutByteOrderMark(TrimLeft(file.text()));
    Lexer lexer(text, reading_.state);
    OpenFile open{.contents = file, .outer = file_};
    const ScopedValue savedFile(file_, &open);
    const ScopedValue savedVersion(reading_.version, *version);
    const ScopedValue savedText(reading_.text, file.text());
    const ScopedValue savedLexer(reading_.lexer, &lexer);
    const ScopedValue savedNames(reading_.names, &open.names);
    // An inline file starts without an instance or a waiting name, so an IS in it cannot reach the
    // PROTO around the Inline, and a DEF outside cannot name its first node.
    const ScopedValue savedInstance(instance_, nullptr);
    const ScopedValue savedName(defName_, {});
    // An inline file gets its allowance in ReadInline instead, once for each distinct text.
    if (!open.outer) replayLeft_ += kReplayPerByte * file.size();
    ReadStatements();
}

bool Parser::IsWithinNestingLimit() {
    if (nesting_ > kMaxNesting) reading_.FailForMemory();
    return !reading_.Failed();
}

void Parser::ReadStatements() {
    for (std::string_view token = NextToken(); !token.empty(); token = NextToken()) ReadStatementOrSkip(token);
}

// Keywords come first, then standard node types, then PROTOs, so a PROTO with the name of a
// standard node does not replace it.
bool Parser::ReadStatement(std::string_view token) {
    const bool hasProtos = reading_.version == Version::Two;
    if (token == "{" || token == "}") {
        reading_.Fail(fmt::format("unexpected {}", token));
    } else if (token == "DEF") {
        // The name waits in defName_ until the next node, instance or skipped node takes it.
        defName_ = NextToken();
    } else if (token == "USE") {
        builder_.Use(NextToken());
    } else if (token == "IS") {
        NextToken();
    } else if (token == "ROUTE") {
        reading_.lexer->SkipRoute();
    } else if (hasProtos && token == "PROTO" && (file_->protoEnabled || instance_)) {
        // A PROTO declared in the body of another also goes into the table of the file, where
        // later statements find it.
        ReadProto(*reading_.lexer, file_->protos);
    } else if (hasProtos && token == "EXTERNPROTO") {
        SkipExternProto(*reading_.lexer);
    } else if (const NodeType* type = FindNodeType(reading_.version, token)) {
        ReadNode(*type);
    } else if (const auto proto = file_->protos.find(token); proto != file_->protos.end()) {
        ReplayProto(proto->second);
    } else {
        return false;
    }
    return true;
}

void Parser::ReadStatementOrSkip(std::string_view token) {
    // An unknown node type is passed over silently, together with its block.
    if (token != "NULL" && !ReadStatement(token)) SkipNode(nullptr);
}

// Callers raise nesting_ beforehand, because the limit is checked here. The end of the text gives
// false without an error.
bool Parser::OpenBody() {
    const std::string_view token = NextToken();
    if (token == "}") {
        reading_.Fail("unexpected }");
    } else if (!token.empty() && token != "{") {
        reading_.Fail(fmt::format("Unknown Field: {}", token), "VRML");
    }
    return token == "{" && IsWithinNestingLimit();
}

// The fields of the node are tried before statements, so a token that could be both is taken as a
// field. The result is false at the end of the text and after a failure.
template <class ReadNamedField>
bool Parser::ReadBody(ReadNamedField readField) {
    for (std::string_view token = NextToken(); !token.empty(); token = NextToken()) {
        if (token == "}") return true;
        if (token == "~" || readField(token) || ReadStatement(token)) continue;
        if (token == "[" || token == "]") {
            reading_.Fail(fmt::format("unexpected {}", token));
        } else {
            reading_.Fail(fmt::format("Unknown Field: {}", token), "VRML");
        }
    }
    return false;
}

void Parser::ReadNode(const NodeType& type) {
    if (type.kind == NodeKind::Unsupported || type.kind == NodeKind::Skipped) return SkipNode(&type);
    const ScopedValue deeper(nesting_, nesting_ + 1);
    if (!OpenBody()) return;

    // Taken before the body is read; otherwise the first node inside would get the name.
    const std::string_view defName = std::exchange(defName_, {});
    builder_.StartNode(type.kind, defName);
    NodeFields fields;
    int childCount = 0;
    const bool closed = ReadBody([&](std::string_view name) {
        const tag_VRML_FIELD_DEF* field = type.FindField(name);
        if (field) ReadField(*field, type, fields);
        return field || ReadUnchosenChild(name, ChosenChild(type.kind, fields), childCount);
    });
    // The best url must be in front before PlaceInlinedImage looks at the first word.
    PutFoundUrlFirst(fields);
    if (type.kind == NodeKind::Texture) PlaceInlinedImage(fields);
    // Copied now, because the fields are moved away when the node ends.
    const std::string url(type.kind == NodeKind::Inline ? fields.Word(reading_.version == Version::One ? "name" : "url")
                                                        : "");
    builder_.EndNode(std::move(fields), closed);
    if (closed && !url.empty() && reading_.state.options.vrml.readInlines) {
        builder_.Define(defName, [&] { ReadInline(url); });
    }
}

bool Parser::ReadUnchosenChild(std::string_view token, int chosen, int& childCount) {
    if (chosen < 0 || (token != "USE" && !FindNodeType(reading_.version, token))) return false;
    // DEF is not counted, only the node type after its name. With whichChild 1, the counts 0 and 2
    // are isolated, while count 1 returns false and is read as an ordinary statement.
    if (childCount++ == chosen) return false;
    builder_.Isolate([&] { ReadStatement(token); });
    return true;
}

void Parser::SkipNode(const NodeType* type) {
    TTsrnBase& state = reading_.state;
    // Inserting into the set limits the message to one for each node type, and the user's answer
    // can turn off the rest.
    if (type && type->kind == NodeKind::Unsupported && reported_.insert(type).second &&
        state.options.vrml.reportUnsupported && !state.quiet) {
        bool showAgain = true;
        state.RunMsgBoxDialog(fmt::format("{} Node is NOT supported.", type->name), "", MessageButtons::Ok, &showAgain);
        if (!showAgain) state.options.vrml.reportUnsupported = false;
    }
    // Taking the waiting name here keeps it from passing to the next node.
    builder_.Define(std::exchange(defName_, {}), [&] { reading_.lexer->SkipBlock(); });
}

void Parser::ReadField(const tag_VRML_FIELD_DEF& field, const NodeType& owner, NodeFields& fields) {
    const std::string_view first = NextToken();
    if (first == "IS") {
        const std::string_view name = NextToken();
        // Outside an instance IS has nothing to refer to, and the field stays unset.
        if (!instance_) return;
        // Reads the same field once more, this time from the replayed text, which may itself begin
        // with IS.
        const auto read = [&] { ReadField(field, owner, fields); };
        if (const auto given = instance_->arguments.find(name); given != instance_->arguments.end()) {
            given->second.connected = true;
            // The argument was written where the instance stands, so an IS inside it refers to the
            // outer instance. The flag tells ReadUnconnectedNodes that the body has used it.
            Replay(given->second.text, instance_->outer, read);
        } else if (const auto declared = instance_->proto.fields.find(name);
                   declared != instance_->proto.fields.end()) {
            Replay(declared->second.defaultText, nullptr, read);
        }
        return;
    }
    if (first.empty()) return;
    if (reading_.version == Version::One && field.type->element == VrmlFieldType::Element::String &&
        IsBareString(first)) {
        return fields.Add({.name = field.name, .words = {std::string(first)}});
    }
    // The readers below expect to take the first token of the value themselves.
    reading_.lexer->PutBack(first);
    // A Collision node's proxy is never seen, but may define what is.
    if (field.name == "proxy" && owner.kind == NodeKind::Group) return builder_.Hide([&] { ReadNodeValue(owner); });
    if (field.type->element == VrmlFieldType::Element::Node) return ReadNodeValue(owner);
    const Precision precision = owner.kind == NodeKind::Extrusion ? Precision::Double : Precision::Float;
    FieldValue value = ReadFieldValue(*reading_.lexer, field, precision);
    // An empty string list does not wipe out an earlier value of the same field, and in a
    // Background the first value given stays.
    const bool keepsEarlier = field.type->element == VrmlFieldType::Element::String && fields.Find(field.name) &&
                              (value.words.empty() || owner.kind == NodeKind::Background);
    if (!keepsEarlier) fields.Add(std::move(value));
}

void Parser::ReadNodeValue(const NodeType& owner) {
    std::string_view token = NextToken();
    const bool isList = token == "[";
    if (isList) token = NextToken();
    for (; !token.empty() && !(isList && token == "]"); token = NextToken()) {
        // Some files forget to close a list.
        if (token == "}" || owner.FindField(token)) return reading_.lexer->PutBack(token);
        if (token == "[" || token == "]") return reading_.Fail(fmt::format("unexpected {}", token));
        // From the first such node on, this file's PROTO declarations are read only inside an
        // instance.
        if (token != "NULL" && token != "USE") file_->protoEnabled = false;
        // An argument without an owner needs no second copy of a node that is in the scene
        // already.
        if (token == "USE" && &owner == &kNoNode) {
            NextToken();
        } else {
            ReadStatementOrSkip(token);
        }
        // DEF only stores the name, so a single value needs another round for the node itself.
        if (!isList && token != "DEF") return;
    }
}

void Parser::ReplayProto(const tag_VRML_PROTO& proto) {
    const ScopedValue deeper(nesting_, nesting_ + 1);
    if (!OpenBody()) return;
    const std::string_view defName = std::exchange(defName_, {});

    ProtoInstance instance{.proto = proto, .outer = instance_};
    // Values are put aside as text and not parsed yet, since the body decides where they go. If a
    // field is given twice, the later text replaces the earlier.
    const bool closed = ReadBody([&](std::string_view name) {
        const auto field = proto.fields.find(name);
        if (field == proto.fields.end()) return false;
        instance.arguments[name] = {TakeValueText(*reading_.lexer, {field->second.type, name})};
        return true;
    });
    if (!closed) return;
    reading_.state.CheckForUserAbort();
    builder_.Define(defName, [&] {
        builder_.Bundle([&] {
            // The order counts: the points must be defined before the body can USE them, and only
            // the finished body shows which arguments were connected.
            DefineCoordinates(instance);
            Replay(proto.body, &instance, [&] { ReadStatements(); });
            ReadUnconnectedNodes(instance);
        });
    });
}

// A humanoid's segment can give the points of its shapes in a field of its own, which the body does not use.
void Parser::DefineCoordinates(const ProtoInstance& instance) {
    for (const auto& [name, argument] : instance.arguments) {
        const std::string_view text = argument.text;
        Lexer value(text);
        // The three calls take successive tokens, so only a text that begins with DEF, a name and
        // Coordinate gets past here.
        if (value.NextToken() != "DEF" || value.NextToken().empty() || value.NextToken() != "Coordinate") continue;
        builder_.Isolate([&] { Replay(text, instance.outer, [&] { ReadStatements(); }); });
    }
}

// Bodies often hand their nodes to a Script, which is not run: better shown beside the instance than lost. Those given
// by name are in the scene already, like the joints that a humanoid lists.
void Parser::ReadUnconnectedNodes(ProtoInstance& instance) {
    for (const auto& [name, argument] : instance.arguments) {
        const tag_VRML_FIELD_DEF field{instance.proto.fields.at(name).type, name};
        if (argument.connected || field.type->element != VrmlFieldType::Element::Node) continue;
        const std::string_view text = argument.text;
        // Receives what ReadField would store, and is then dropped.
        NodeFields none;
        builder_.Isolate([&] { Replay(text, instance.outer, [&] { ReadField(field, kNoNode, none); }); });
    }
}

// The instance decides both what IS means and which table DEF and USE work on; without one, that
// is the table of the file. The fixed overhead makes even empty texts use up the allowance: a body
// of 100 bytes costs 116.
template <class Read>
void Parser::Replay(std::string_view text, ProtoInstance* instance, Read read) {
    const ScopedValue deeper(nesting_, nesting_ + 1);
    if (!IsWithinNestingLimit() || !SpendReplay(text.size() + kReplayOverhead)) return;
    Lexer lexer(text);
    const ScopedValue savedLexer(reading_.lexer, &lexer);
    const ScopedValue savedNames(reading_.names, instance ? &instance->names : &file_->names);
    const ScopedValue savedInstance(instance_, instance);
    read();
}

bool Parser::SpendReplay(std::size_t byteCount) {
    // Tested before the subtraction, because the unsigned rest would wrap round to a huge number.
    if (byteCount > replayLeft_) reading_.FailForMemory();
    if (reading_.Failed()) return false;
    replayLeft_ -= byteCount;
    return true;
}

/// The files of a list are the same thing in the order of preference.
void Parser::PutFoundUrlFirst(NodeFields& fields) {
    constexpr std::ptrdiff_t kMostTried = 16;
    FieldValue* urls = fields.Find("url");
    if (!urls || urls->words.size() < 2 || reading_.state.memorySource) return;
    const auto first = urls->words.begin();
    const auto end = first + std::min(std::ssize(urls->words), kMostTried);
    const auto isThere = [&](std::string_view path) {
        // Looks in the subfolder that the path names below the outermost file's folder, then for
        // the bare file name in that folder itself.
        const std::string fileName(PathFileName(path));
        return files_->FindFile(folder_ + std::string(PathFolder(path)), fileName) ||
               files_->FindFile(folder_, fileName);
    };
    const auto found = std::find_if(first, end, [&](const std::string& url) {
        return FindFromWorld(url) || isThere(WithoutFileScheme(url)) || isThere(PathOfUri(url));
    });
    // The others keep their order: if only c is found, a, b, c becomes c, a, b.
    if (found != end) std::rotate(first, found, found + 1);
}

std::optional<std::string> Parser::FindFromWorld(std::string_view url) {
    return files_->FindNamedFrom(std::string(PathFolder(file_->contents.path())), url);
}

void Parser::PlaceInlinedImage(NodeFields& fields) {
    // Names in the outermost file need no change, as they are already relative to its folder.
    if (!file_->outer || reading_.state.memorySource) return;
    for (const char* name : {"url", "filename"}) {
        FieldValue* value = fields.Find(name);
        const auto path = value && !value->words.empty() ? FindFromWorld(value->words.front()) : std::nullopt;
        // A name that is not found stays as written.
        if (path) value->words.front() = platform::AbsolutePath(*path);
    }
}

void Parser::ReadInline(const std::string& url) {
    const ScopedValue deeper(nesting_, nesting_ + 1);
    TTsrnBase& state = reading_.state;
    if (!IsWithinNestingLimit() || !SpendReplay(kInlineOverhead)) return;
    // The folder of the current file comes first, then the url as a path of its own, then its bare
    // file name in the outermost folder.
    auto path = FindFromWorld(url);
    if (!path) path = state.FileExists(url) ? url : files_->FindFile(folder_, std::string(PathFileName(url)));
    if (!path) path = files_->FindFile(folder_, std::string(PathFileName(PathOfUri(url))));
    const auto file = path && state.FileExists(*path) ? state.OpenFile(*path) : std::nullopt;
    if (!file || !VersionOf(file->text())) return;

    // Files are told apart by their text, since one has any number of names.
    if (filesSeen_.insert(std::hash<std::string_view>()(file->text())).second) {
        reading_.budget.AddFile(file->size());
        replayLeft_ += kReplayPerByte * file->size();
    }
    if (!SpendReplay(file->size())) return;
    // A text that is already open further out would include itself without end, so it is left out,
    // whatever its file name.
    for (const OpenFile* open = file_; open; open = open->outer) {
        if (open->contents.text() == file->text()) return;
    }
    builder_.Isolate([&] { ParseFile(*file); });
}

}  // namespace tsrn::vrml
