// The particle node of a layer's point clouds: the positions, and what else Maya wants for every particle.
#include "core/state.h"
#include "formats/maya/ma_scene.h"

namespace tsrn::maya {
namespace {

/// An array of one statement, whose lines end once they are long enough.
class WrappedArray {
public:
    /// `indent` starts every line but the first.
    WrappedArray(OutputFile& out, std::string_view attribute, std::string_view type, int count,
                 std::string_view indent = "\t\t")
        : out_(out), indent_(indent), left_(count), lineStart_(out.position()) {
        // `lineStart_` was taken before this text, which therefore counts towards the first line's
        // length. That is also why the first entry is preceded by a space and not by the indent.
        out_.Print("\tsetAttr \"{}\" -type \"{}\" {}", attribute, type, count);
    }

    template <class... Pieces>
    void Add(const Pieces&... pieces) {
        out_.Put(LineLength() == 0 ? indent_ : " ", pieces...);
        // The semicolon follows the entry that brings `left_` to zero, so `count` must be at least
        // one and match the calls.
        if (--left_ == 0) out_.Put(';');
        // The length is tested after the entry, so a line at 70 still takes one more and ends
        // beyond 71.
        if (left_ == 0 || LineLength() >= kFullLine) EndLine();
    }

    void EndLine() {
        // Does nothing at the start of a line, so that a call after `Add` has already broken the
        // line leaves no blank one.
        if (LineLength() != 0) out_.EndLine();
        lineStart_ = out_.position();
    }

private:
    static constexpr std::uint64_t kFullLine = 71;

    std::uint64_t LineLength() const { return out_.position() - lineStart_; }

    OutputFile& out_;
    std::string_view indent_;
    int left_;
    std::uint64_t lineStart_;
};

constexpr std::string_view kVectorArray = "vectorArray";
constexpr std::string_view kDoubleArray = "doubleArray";

void WriteParticleShape(OutputFile& out, std::string_view name) {
    out.Line("createNode particle -n \"{0}_particleShape\" -p \"{0}\";", name);
    out.LineAt(1, R"(addAttr -ci true -sn "lifespanPP" -ln "lifespanPP" -bt "life" -dt "doubleArray";)");
    out.LineAt(1, R"(addAttr -ci true -sn "lifespanPP0" -ln "lifespanPP0" -bt "life")");
    out.LineAt(2, R"(-dt "doubleArray";)");
    out.LineAt(1, R"(addAttr -ci true -sn "lifespan" -ln "lifespan" -bt "life" -at "double";)");
    out.LineAt(1, R"(setAttr -k off ".v";)");
}

void WritePositions(const MaScene& scene, const OutputLayer& layer, int count) {
    const NumberFormat coord = scene.state.SetCoordFormat();
    WrappedArray array(scene.out, ".pos0", kVectorArray, count, "\t\t ");
    scene.lists.WriteVertexList(layer.clouds, [&](const ListedVertex& vertex) {
        array.Add(coord(vertex.point.x), ' ', coord(vertex.point.y), ' ', coord(vertex.point.z));
        // The first point stays beside the attribute, and the rest begin on a line of their own.
        if (vertex.number == 0) array.EndLine();
    });
}

}  // namespace

void WriteParticleNode(const MaScene& scene, const OutputLayer& layer) {
    constexpr double kFirstFrameSeconds = 1.0 / 24;
    constexpr double kLargestFloatDigits = 3.4028234663852888;

    OutputFile& out = scene.out;
    const NumberFormat coord = scene.state.SetCoordFormat();
    // All the arrays below take this count, so that each particle has an entry in every one.
    const int count = scene.lists.VertexCount(layer.clouds);
    const auto writeConstant = [&](std::string_view attribute, std::string_view type, std::string_view value) {
        WrappedArray array(out, attribute, type, count);
        // The same value is repeated for each particle, as the attributes hold one per particle.
        for (int i = 0; i < count; ++i) array.Add(value);
    };

    WriteParticleShape(out, layer.layer.exportName);
    WritePositions(scene, layer, count);
    writeConstant(".vel0", kVectorArray, "0 0 0");
    writeConstant(".acc0", kVectorArray, "0 0 0");
    writeConstant(".mas0", kDoubleArray, "1");

    WrappedArray ids(out, ".id0", kDoubleArray, count);
    // Ids run from 0 to `count` - 1, which makes `count` the first unused one for the two lines
    // that follow.
    for (int id = 0; id < count; ++id) ids.Add(id);
    out.LineAt(1, "setAttr \".nid\" {};", count);
    out.LineAt(1, "setAttr \".nid0\" {};", count);

    writeConstant(".bt0", kDoubleArray, NumberToText(coord, kFirstFrameSeconds));
    writeConstant(".ag0", kDoubleArray, "0");
    out.LineAt(1, R"(setAttr ".icx" -type "string" "";)");
    out.LineAt(1, R"(setAttr ".chw" 500;)");
    // The digits go through the coordinate format and the exponent is added as text. Together they
    // come close to the largest float, so that the particles practically never expire.
    writeConstant(".lifespanPP0", kDoubleArray, NumberToText(coord, kLargestFloatDigits) + "e+38");
    out.LineAt(1, R"(setAttr -k on ".lifespan" 1;)");
}

}  // namespace tsrn::maya
