#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "formats/vrml/read/vrml_protos.h"
#include "formats/vrml/read/vrml_reading.h"
#include "formats/vrml/read/vrml_scene_builder.h"
#include "io/input_file.h"
#include "io/textures/folder_index.h"

namespace tsrn::vrml {

/// The grammar of both versions. It expands PROTO instances and Inline nodes, so that the scene builder sees only
/// standard nodes. A text that ends inside a node is no error: what was complete by then stays.
class Parser {
public:
    Parser(Reading& reading, SceneBuilder& builder) : reading_(reading), builder_(builder) {}

    /// Passes over a file that is not VRML.
    void ParseFile(const InputFile& file);

private:
    struct OpenFile {
        const InputFile& contents;
        const OpenFile* outer = nullptr;
        Protos protos{};
        DefNames names{};
        bool protoEnabled = true;  ///< Until the first node inside another.
    };

    std::string_view NextToken() { return reading_.Failed() ? std::string_view() : reading_.lexer->NextToken(); }
    bool IsWithinNestingLimit();

    void ReadStatements();
    /// False when the token starts no statement, but may be a field's name.
    bool ReadStatement(std::string_view token);
    void ReadStatementOrSkip(std::string_view token);
    bool OpenBody();
    /// Reads statements and fields up to the closing brace; false when none came.
    template <class ReadNamedField>
    bool ReadBody(ReadNamedField readField);

    void ReadNode(const NodeType& type);
    /// Reads a child of a VRML 1.0 Switch or LOD so that it puts nothing in force. False, with nothing read, when the
    /// token starts the chosen child or none.
    bool ReadUnchosenChild(std::string_view token, int chosen, int& childCount);
    void SkipNode(const NodeType* type);
    void ReadField(const tag_VRML_FIELD_DEF& field, const NodeType& owner, NodeFields& fields);
    void ReadNodeValue(const NodeType& owner);

    void ReplayProto(const tag_VRML_PROTO& proto);
    /// Lets the nodes in an instance's fields USE the points that stand in another of them.
    void DefineCoordinates(const ProtoInstance& instance);
    void ReadUnconnectedNodes(ProtoInstance& instance);
    /// Runs `read` with the tokens of a text that was put aside, in which IS refers to `instance`.
    template <class Read>
    void Replay(std::string_view text, ProtoInstance* instance, Read read);
    bool SpendReplay(std::size_t byteCount);

    void PutFoundUrlFirst(NodeFields& fields);
    /// The file that a url names from the folder of the world in which it stands.
    std::optional<std::string> FindFromWorld(std::string_view url);
    /// The images of other worlds than the outermost are to be found from there as well.
    void PlaceInlinedImage(NodeFields& fields);
    void ReadInline(const std::string& url);

    /// How much text instances and inline files may have parsed again, beyond what each file's size allows.
    static constexpr std::uint64_t kReplayForAnyFile = 32'000'000;

    Reading& reading_;
    SceneBuilder& builder_;
    OpenFile* file_ = nullptr;
    ProtoInstance* instance_ = nullptr;
    std::string_view defName_;  ///< Waits for the next node.
    int nesting_ = 0;
    std::uint64_t replayLeft_ = kReplayForAnyFile;
    std::string folder_;  ///< Of the outermost file.
    const std::shared_ptr<FolderIndex> files_ = FolderIndex::Current();
    std::set<std::size_t> filesSeen_;
    std::set<const NodeType*> reported_;
};

}  // namespace tsrn::vrml
