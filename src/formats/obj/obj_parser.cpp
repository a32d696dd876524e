#include "formats/obj/obj_parser.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/source_files.h"
#include "io/textures/folder_index.h"
#include "io/textures/texture_search.h"
#include "io/word_scanner.h"

namespace tsrn {
namespace {

constexpr char kComment = '#';
constexpr char kContinuation = '\\';
constexpr std::string_view kMtlExtension = ".mtl";

std::string_view TrimComment(std::string_view text) {
    return TrimRight(text.substr(0, text.find(kComment)));
}

/// The same for the name of a material. Programs number those that have none of their own: "Material #25".
std::string_view TrimNameComment(std::string_view text) {
    std::size_t mark = text.find(kComment);
    while (mark != text.npos && mark + 1 < text.size() && IsDigit(text[mark + 1])) mark = text.find(kComment, mark + 1);
    return TrimRight(text.substr(0, mark));
}

/// The names of an "mtllib" statement. They may hold blanks, so each runs up to a word that ends in ".mtl".
std::vector<std::string> LibraryNames(std::string_view statement) {
    std::string text = ' ' + std::string(statement);
    std::ranges::replace(text, '\t', ' ');
    const bool isQuoted = text.find(" \"") != text.npos;  // Other marks stand for inches.
    if (isQuoted) std::ranges::replace(text, '"', ' ');
    std::vector<std::string> names;
    for (WordScanner words(text); !words.atEnd();) {
        const char* const start = words.rest().data();
        std::string_view last = words.Word();
        while (!EndsWithNoCase(last, kMtlExtension) && !words.atEnd()) last = words.Word();
        names.emplace_back(start, last.data() + last.size());
    }
    return names;
}

/// Takes one index of a corner, and the '/' after it; false when it is left out. The file counts from 1, or back from
/// the latest entry of the list. This is the reader's innermost loop, and a good deal faster than `TakeInt`.
inline bool TakeIndex(std::string_view& corner, std::size_t listSize, int& index) {
    constexpr std::int64_t kLargest = std::numeric_limits<int>::max();
    const char* next = corner.data();
    const char* const end = next + corner.size();
    const bool given = next != end && *next != '/';
    const bool backwards = given && *next == '-';
    if (backwards || (given && *next == '+')) ++next;
    std::int64_t number = 0;
    for (; next != end && IsDigit(*next); ++next) number = std::min(number * 10 + (*next - '0'), kLargest);
    while (next != end && *next++ != '/') continue;
    corner = {next, end};
    if (number > 0) index = static_cast<int>(backwards ? static_cast<std::int64_t>(listSize) - number : number - 1);
    return given;
}

class ObjParser {
public:
    ObjParser(TTsrnBase& state, const InputFile& file)
        : state_(state), folder_(PathFolder(file.path())), lines_(WithoutByteOrderMark(file.text()), state) {
        currentGroup_ = FindOrAddMaterialId({});
    }

    ObjContents Parse() && {
        while (auto rest = lines_.ReadTextLine()) {
            const std::string_view keyword = NextToken(*rest);
            ReadStatement(keyword, *rest);
        }
        return std::move(contents_);
    }

private:
    void ReadStatement(std::string_view keyword, std::string_view rest) {
        if (EqualsNoCase(keyword, "f") || EqualsNoCase(keyword, "fo")) {
            ReadFace(Operands(rest));
        } else if (EqualsNoCase(keyword, "v")) {
            const auto [x, y, z] = Operands(rest).Doubles<3>();
            contents_.positions.push_back({x, y, z});
        } else if (EqualsNoCase(keyword, "vt")) {
            WordScanner words = Operands(rest);
            contents_.uvs.push_back({words.Float(), words.Float()});
        } else if (EqualsNoCase(keyword, "vn")) {
            WordScanner words = Operands(rest);
            contents_.normals.push_back({words.Float(), words.Float(), words.Float()});
        } else if (EqualsNoCase(keyword, "usemtl")) {
            UseMaterial(TrimRight(rest));
        } else if (EqualsNoCase(keyword, "mtllib")) {
            UseLibraries(rest);
        }
    }

    /// Some programs repeat the statement for every object.
    void UseLibraries(std::string_view statement) {
        if (!libraryStatements_.emplace(statement).second) return;
        const std::size_t known = contents_.materials.size();
        ReadMaterialFiles(TrimComment(statement));
        // What looks like a comment may be part of a file's name.
        if (contents_.materials.size() == known) ReadMaterialFiles(statement);
        IndexMaterials(known);
    }

    /// Those after the first `known`. A material is also found without the remark after its name, unless another has
    /// that name.
    void IndexMaterials(std::size_t known) {
        auto& index = contents_.materialsByName;
        const auto added = std::ranges::subrange(contents_.materials.begin() + known, contents_.materials.end());
        for (const tag_WFT_MTL_MATERIAL& material : added) index.Add(material.name, &material);
        for (const tag_WFT_MTL_MATERIAL& material : added) {
            const std::string_view name = WithoutRemark(material.name);
            if (!index.Find(name)) index.Add(name, &material);
        }
    }

    /// The words of a statement, with the lines it goes on in. They last until the next call.
    WordScanner Operands(std::string_view line) {
        if (line.find(kContinuation) == std::string_view::npos) return WordScanner(line);
        joined_.clear();
        for (;;) {
            line = TrimComment(line);
            const std::size_t mark = line.find(kContinuation);
            joined_.append(line.substr(0, mark)).push_back(' ');
            if (mark == std::string_view::npos) return WordScanner(joined_);
            line = lines_.ReadTextLine().value_or("");
        }
    }

    void ReadFace(WordScanner words) {
        corners_.clear();
        bool hasUvs = false;
        bool hasNormals = false;
        for (std::string_view word = words.Word(); !word.empty() && word.front() != kComment; word = words.Word()) {
            ObjCorner& corner = corners_.emplace_back();
            TakeIndex(word, contents_.positions.size(), corner.vertex);
            hasUvs |= TakeIndex(word, contents_.uvs.size(), corner.uv);
            hasNormals |= TakeIndex(word, contents_.normals.size(), corner.normal);
        }

        tag_WFT_MATERIAL_ID& group = contents_.groups[currentGroup_];
        if (CornersMakeLine()) {
            group.lines.push_back({corners_.front().vertex, corners_.back().vertex});
        } else if (corners_.size() >= 3) {
            group.faces.Append({static_cast<int>(corners_.size()), hasUvs, hasNormals});
            for (const ObjCorner& corner : corners_) group.corners.Append(corner);
        }
    }

    /// "f a b", or "f a a b b" as it is written for programs that want three corners at least.
    bool CornersMakeLine() const {
        const auto same = [&](int i, int j) { return corners_[i].vertex == corners_[j].vertex; };
        return corners_.size() == 2 || (corners_.size() == 4 && same(0, 1) && same(2, 3) && !same(1, 2));
    }

    /// A '#' starts a comment, unless the library has a material of the whole name. In a name that it does not know at
    /// all, a number may follow, as in "Material #25".
    void UseMaterial(std::string_view statement) {
        const auto& index = contents_.materialsByName;
        std::string_view name = index.Find(statement) ? statement : TrimComment(statement);
        if (!index.Find(name)) name = TrimNameComment(statement);
        if (!index.HasExactly(name) && index.HasExactly(TrimLeft(name))) name = TrimLeft(name);
        if (!name.empty()) currentGroup_ = FindOrAddMaterialId(name);
    }

    /// Names that differ only in letter case share a group where they mean one material of the library.
    std::size_t FindOrAddMaterialId(std::string_view name) {
        const tag_WFT_MTL_MATERIAL* material = contents_.materialsByName.FindOrNull(name);
        const std::string key(material && EqualsNoCase(material->name, name) ? material->name : name);
        const auto [place, isNew] = groupByName_.try_emplace(key, contents_.groups.size());
        if (isNew) contents_.groups.push_back({std::string(name)});
        return place->second;
    }

    /// Libraries are looked for beside the OBJ file, and only then in the folder that it names.
    void ReadMaterialFiles(std::string_view statement) {
        for (const std::string& name : LibraryNames(statement)) {
            const std::string fileName = SafeMakePath("", PathBaseName(name), kMtlExtension);
            auto path = files_->FindFile(folder_, fileName);
            const bool isElsewhere = !path;
            if (isElsewhere) path = files_->FindFile(AbsoluteFolder(PathFolder(name), folder_), fileName);
            if (!path || !librariesRead_.insert(*path).second) continue;
            const auto library = state_.OpenFile(*path);
            if (!library) continue;
            const std::size_t known = contents_.materials.size();
            ParseMtl(library->text(), contents_.materials);
            if (!isElsewhere) continue;
            // Other files may use it too, so it counts as one that was read for itself.
            RememberSourceFiles(state_, {{*path}});
            for (std::size_t i = known; i < contents_.materials.size(); ++i) {
                std::string& texture = contents_.materials[i].texturePath;
                auto image = FindTextureFrom(state_, std::string(PathFolder(*path)), texture);
                if (!image) image = FindTextureFrom(state_, std::string(PathFolder(*path)), PathOfUri(texture));
                if (image) texture = *image;
            }
        }
    }

    TTsrnBase& state_;
    std::string folder_;
    const std::shared_ptr<FolderIndex> files_ = FolderIndex::Current();
    LineReader lines_;
    ObjContents contents_;
    std::unordered_map<std::string, std::size_t> groupByName_;
    std::size_t currentGroup_ = 0;
    std::unordered_set<std::string> libraryStatements_;
    std::unordered_set<std::string> librariesRead_;  ///< By path.
    std::vector<ObjCorner> corners_;
    std::string joined_;
};

}  // namespace

ObjContents ParseObj(TTsrnBase& state, const InputFile& file) {
    return ObjParser(state, file).Parse();
}

}  // namespace tsrn
