/*
 * Turns the bytes of a scene file into a Scene and then has its pieces placed in the model. Read
 * takes one quoted keyword after another and hands it to the method for that record, which must
 * consume the fields in exactly file order, since they all share one position in the bytes.
 * Materials become layers at once, and an object looks its materials up while it is read, so it
 * knows just those earlier in the file. Instances, objects and the view are merely collected;
 * PlaceInstances joins them by id once reading has ended without failure.
 */
#include <algorithm>
#include <map>
#include <unordered_map>

#include "core/state.h"
#include "core/text.h"
#include "formats/realimation/rbs_engine.h"
#include "formats/realimation/rbs_layout.h"
#include "formats/realimation/rbs_polygons.h"
#include "io/read_progress.h"
#include "processing/material_setters.h"

namespace tsrn::realimation {
namespace {

/// Reads records until the file ends, whole or not.
class RecordReader {
public:
    RecordReader(TTsrnBase& state, ByteSpan bytes) : state_(state), in_(bytes, ByteOrder::little) {}

    // Can be called once, as it moves the collected scene out. Another version or revision reports
    // a failure and gives an empty scene.
    Scene Read() {
        in_.Skip(kFileHeader.size());
        if (in_.Read<std::int32_t, 2>() != std::array{kVersion, kRevision}) {
            state_.ReportFailure("This version is not read", "Read RealiMation", MessageIcon::None);
            return {};
        }
        ReadQuotedString(in_.I32());

        // A keyword is read with length 0, so it ends at the very next quote. A failure raised
        // inside a record ends the loop before another keyword is read.
        ReadProgress progress(state_, in_.bytes());
        while (!in_.atEnd() && !state_.Failed() && progress.Continue(in_.position())) ReadRecord(ReadQuotedString(0));
        return std::move(scene_);
    }

private:
    /// An unknown record has no length to skip it by: the search for the next keyword passes over it.
    void ReadRecord(std::string_view keyword) {
        if (keyword == "MATERIAL") ReadMaterial();
        if (keyword == "INSTANCE") ReadInstance();
        if (keyword == "OBJECT") ReadObject();
        if (keyword == "VIEW") ReadView();
        // Nothing is kept of the records from here on, yet they are stepped over field by field: a
        // quote byte among their numbers, or a name such as "OBJECT", would otherwise be taken for
        // a keyword.
        if (keyword == "IMAGE") SkipImage();
        if (keyword == "PATH") SkipPath();
        if (keyword == "LIGHT") SkipLight();
        if (keyword == "LIGHTING") SkipLighting();
        if (keyword == "CAMERA") SkipCamera();
        if (keyword == "PROPERTIES") SkipProperties();
    }

    /// The text after the next quote. A quote among its first `length` - 1 characters belongs to it.
    std::string_view ReadQuotedString(int length) {
        const std::string_view rest = AsText(in_.bytes().subspan(in_.position()));
        const std::size_t start = std::min(rest.find('"'), rest.size()) + 1;
        // With length 5 and the text a"bc, the search starts 4 characters after the a and so finds
        // the closing quote, not the one inside. A length of 0 or less searches from the first
        // character. Without an opening quote, `start` lies past the end and the result is empty.
        const std::size_t end = std::min(rest.find('"', start + std::max(length, 1) - 1), rest.size());
        in_.Skip(end + 1);
        return start < end ? TextBeforeZero(rest.substr(start, end - start)) : std::string_view();
    }

    /// A length and, unless that is 0, a text.
    std::optional<std::string_view> ReadName() {
        const int length = in_.I32();
        return length != 0 ? std::optional(ReadQuotedString(length)) : std::nullopt;
    }

    /// Returns the id that most records begin with, before their name.
    int ReadHead() {
        const int id = in_.I32();
        ReadName();
        return id;
    }

    // A negative count becomes 0; converted as it is, it would turn into a huge unsigned one.
    std::size_t ReadCount() { return std::max(in_.I32(), 0); }
    void SkipList(std::size_t itemSize) { in_.Skip(ReadCount() * itemSize); }

    std::vector<int> ReadIds(std::size_t bytesAfterEach = 0) {
        std::vector<int> ids;
        // Stops where the file ends, so a false count cannot make the list longer than the bytes
        // allow.
        for (std::size_t left = ReadCount(); left > 0 && in_.Holds(1, kWordSize); --left) {
            ids.push_back(in_.I32());
            in_.Skip(bytesAfterEach);
        }
        return ids;
    }

    // The braces matter: they fix the order of the three reads from left to right, which the
    // arguments of a function call would not.
    Rgb ReadColor() { return {in_.F32(), in_.F32(), in_.F32()}; }

    /// Faces name their material by its id, so namesakes share a layer only if they look alike.
    tag_LAYER_DATA& NamedLayer(std::string_view name, ByteSpan look) {
        // Both parts of the key are views into the file's bytes, which must therefore outlive the
        // reader.
        tag_LAYER_DATA*& layer = namedLayers_[{name, AsText(look)}];
        if (!layer) layer = &state_.AddLayer(name, LayerReuse::AlwaysNew);
        return *layer;
    }

    // A repeated id gets the layer it had before. Id 7 gives the default layer name followed by
    // _007.
    tag_LAYER_DATA& UnnamedLayer(int id) {
        tag_LAYER_DATA*& layer = unnamedLayers_[id];
        if (!layer)
            layer = &state_.AddLayer(fmt::format("{}_{:03}", state_.options.defaultLayerName, id), NameOrigin::MadeUp);
        return *layer;
    }

    void ReadMaterial() {
        const int id = in_.I32();
        const std::size_t lookStart = in_.position();
        const Rgb color = ReadColor();
        const Rgb secondColor = ReadColor();
        const auto [ambient, diffuse, specular, shininess, transparency] = in_.Read<float, 5>();
        // The raw bytes of both colours and the five numbers, 11 floats or 44 bytes. The id is
        // left out, so that equal materials with different ids can share a layer.
        const ByteSpan look = in_.bytes().subspan(lookStart, in_.position() - lookStart);
        SkipList(kWordSize);
        in_.Skip(kWordSize);
        const std::optional<std::string_view> name = ReadName();

        tag_LAYER_DATA& layer = name ? NamedLayer(*name, look) : UnnamedLayer(id);
        // The place is the index that the push_back below fills. When an id comes twice, the first
        // material keeps it, though the later one still joins the list.
        materials_.placeOfId.try_emplace(id, static_cast<int>(materials_.layers.size()));
        materials_.layers.push_back(&layer);

        tag_MATERIAL& material = layer.material;
        SetMaterialColor(material, color);
        state_.SetMaterialPenFromColor(layer);
        SetMaterialSecondColor(material, secondColor);
        SetMaterialAmbientFraction(material, ambient);
        SetMaterialDiffuseFraction(material, diffuse);
        SetMaterialSpecularFraction(material, specular);
        material.shininess = shininess / kShininessScale;
        SetMaterialTransparency(material, transparency);
    }

    void ReadInstance() {
        constexpr std::size_t kReferenceDataSize = 16;
        constexpr std::size_t kTailSize = 36;
        Instance instance;
        instance.id = ReadHead();
        in_.Skip(kWordSize);
        instance.objects = ReadIds(kReferenceDataSize);
        for (int row = 0; row < 3; ++row) {
            for (double& value : instance.transform[row]) value = in_.F32();
        }
        // Tested before the tail is skipped: an instance whose transform is complete counts even
        // if the file ends within its last 36 bytes.
        if (!in_.overran()) scene_.instances.push_back(std::move(instance));
        in_.Skip(kTailSize);
    }

    void ReadObject() {
        constexpr std::size_t kBlockSize = 44;
        Object& object = scene_.objects.emplace_back();
        object.id = ReadHead();
        const int vertexCount = in_.I32();
        if (vertexCount < 0) return state_.RaiseError();
        if (vertexCount > 0) object.pieces = ReadPieces(state_, in_, vertexCount, materials_);
        SkipList(kBlockSize);
        object.childInstances = ReadIds();
        // Without vertices there are two lists of children. The second one wins unless it is
        // empty, in which case the first stays.
        if (vertexCount > 0) return;
        if (std::vector<int> second = ReadIds(); !second.empty()) object.childInstances = std::move(second);
    }

    void ReadView() {
        constexpr std::size_t kSettingsSize = 56;
        ReadHead();
        in_.Skip(kSettingsSize);
        std::vector<int> instances = ReadIds();
        // The ids of later views are read just to get past them; they do not replace a list that
        // has entries.
        if (scene_.viewInstances.empty()) scene_.viewInstances = std::move(instances);
    }

    void SkipImage() {
        constexpr std::size_t kPixelExtraSize = 16;
        constexpr std::size_t kTailSize = 76;
        ReadHead();
        // A name length of 0 means that the pixels follow in the file itself. Four sizes are then
        // read, of which the first and third give the bytes to skip: 64 and 48 make 3072, plus the
        // extra 16.
        const bool isEmbedded = !ReadName();
        if (isEmbedded) {
            const std::array sizes{ReadCount(), ReadCount(), ReadCount(), ReadCount()};
            in_.Skip(sizes[0] * sizes[2] + kPixelExtraSize);
        }
        in_.Skip(kTailSize);
    }

    void SkipPath() {
        constexpr std::size_t kKeySize = 64;
        ReadHead();
        in_.Skip(2 * kWordSize);
        const std::size_t keyCount = ReadCount();
        in_.Skip(kWordSize + keyCount * kKeySize);
    }

    void SkipLight() {
        constexpr std::size_t kSettingsSize = 56;
        constexpr std::size_t kBlockSize = 8;
        ReadHead();
        in_.Skip(kSettingsSize);
        SkipList(kBlockSize);
        in_.Skip(kBlockSize);
    }

    void SkipLighting() {
        constexpr std::size_t kSettingsSize = 44;
        ReadHead();
        in_.Skip(kSettingsSize);
        SkipList(kWordSize);
    }

    void SkipCamera() {
        constexpr std::size_t kSettingsSize = 76;
        ReadHead();
        in_.Skip(kSettingsSize);
    }

    // Each property is a pair of id and length. A text follows only for ids 1001 to 1003, and only
    // if the length is not 0.
    void SkipProperties() {
        constexpr int kFirstTextProperty = 1001;
        constexpr int kLastTextProperty = 1003;
        in_.Skip(kWordSize);
        for (std::size_t left = ReadCount(); left > 0 && !in_.atEnd(); --left) {
            const auto [id, length] = in_.Read<std::int32_t, 2>();
            if (id >= kFirstTextProperty && id <= kLastTextProperty && length != 0) ReadQuotedString(length);
        }
    }

    TTsrnBase& state_;
    std::map<std::pair<std::string_view, std::string_view>, tag_LAYER_DATA*> namedLayers_;  ///< By name and look.
    std::unordered_map<int, tag_LAYER_DATA*> unnamedLayers_;  ///< By the id of the material.
    ByteReader in_;
    Materials materials_;
    Scene scene_;
};

}  // namespace
}  // namespace tsrn::realimation

namespace tsrn {

bool TRwrbs::Identify(const InputFile& file) const {
    return StartsWithNoCase(TrimLeft(file.text()), realimation::kFileHeader);
}

void TRwrbs::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading RealiMation File");
    realimation::Scene scene = realimation::RecordReader(state(), file.bytes()).Read();
    if (!state().Failed()) realimation::PlaceInstances(state(), std::move(scene), ExpansionBudget(file.size()));
}

}  // namespace tsrn
