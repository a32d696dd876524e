/*
 * Reads the chunks in one pass and builds the geometry at the end. The list of surface names makes
 * the layers, and a later "SURF" finds its layer by name and fills in the material. Polygons keep
 * their surface number until the pass is over, when it is turned into a layer. One-point polygons
 * then become clouds, and the loops are handed on to be made into faces.
 */
#include <map>

#include "core/layer_names.h"
#include "core/name_index.h"
#include "core/state.h"
#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/lwo/lwob.h"
#include "formats/lightwave/surface.h"
#include "io/read_progress.h"
#include "processing/material_setters.h"
#include "processing/triangulation/outline_faces.h"

namespace tsrn::lightwave {
namespace {

// Smoothing and double-sidedness go into fields of their own and are masked out of the kept bits,
// so that WriteLwob can set them from those fields alone. Of 261, which is 256 + 4 + 1, just the 1
// stays in surfaceFlags.
void SetSurfaceFlags(tag_MATERIAL& material, std::uint16_t flags) {
    SetMaterialSmoothing(material, flags & kSmoothing);
    material.doubleSided = flags & kDoubleSided;
    material.lightWave.surfaceFlags =
        flags & (kLuminous | kOutline | kColorHighlights | kColorFilter | kSharpTerminator);
}

void ReadLwobSurface(ByteReader in, tag_MATERIAL& material) {
    while (auto chunk = ReadIffChunk(in, IffSize::Short)) {
        ByteReader& data = chunk->data;
        switch (chunk->id) {
            case FourCc("COLR"): material.baseColor = ToRgb({data.U8(), data.U8(), data.U8()}); break;
            case FourCc("FLAG"): SetSurfaceFlags(material, data.U16()); break;
            // A word of 128 gives 0.5.
            case FourCc("DIFF"): material.diffuseFraction = data.U16() / kLwobUnit; break;
            case FourCc("SPEC"): material.specularFraction = data.U16() / kLwobUnit; break;
            case FourCc("REFL"): material.reflectFraction = data.U16() / kLwobUnit; break;
            case FourCc("TRAN"): SetMaterialTransparency(material, data.U16() / kLwobUnit); break;
            case FourCc("GLOS"):
                // A word of 100 exceeds 64 but not 256, which gives 0.6. One of 5000 exceeds them
                // all and gets the last, 0.8.
                material.shininess = FindGlossLevel<int>(&GlossLevel::word, data.U16()).shininess;
                break;
            case FourCc("RIND"): SetMaterialRefraction(material, data.F32()); break;
        }
    }
    // Waits for the end of the loop, as the settings may come in any order.
    MultiplyBaseColor(material);
}

class LwobReader {
public:
    LwobReader(TTsrnBase& state, const InputFile& file) : state_(state), progress_(state, file.bytes()) {}

    void Read(ByteReader chunks) {
        while (auto chunk = ReadIffChunk(chunks)) {
            if (state_.Failed() || !progress_.Continue(chunk->data.bytes())) return;
            switch (chunk->id) {
                case FourCc("PNTS"): points_ = ReadPoints(chunk->data, FileKind::Lwo1); break;
                case FourCc("SRFS"): ReadLwobSurfaceNames(chunk->data); break;
                // A "POLS" chunk starts the loops afresh, while "PCHS" adds to those already
                // there.
                case FourCc("POLS"): polygons_ = {}; [[fallthrough]];
                case FourCc("PCHS"): ReadLwobPolygons(chunk->data); break;  // Patches, as their cage.
                case FourCc("SURF"):
                    // Reading the name moves the reader on to the sub-chunks that follow it.
                    if (tag_LAYER_DATA* layer = TakeSurfaceLayer(ReadString(chunk->data))) {
                        ReadLwobSurface(chunk->data, layer->material);
                    }
                    break;
            }
        }
        // Build falls back on the first surface, so there has to be at least one.
        if (points_.empty() || surfaces_.empty()) state_.RaiseError();
        if (!state_.Failed()) Build();
    }

private:
    struct Namesakes {
        std::vector<tag_LAYER_DATA*> layers;
        std::size_t taken = 0;  ///< So many have had their "SURF".
    };

    void ReadLwobSurfaceNames(ByteReader in) {
        while (!in.atEnd()) {
            const std::string_view name = in.TerminatedText();
            // Also passes over padding. "Blue" with its end mark has 5 bytes, and the zero that
            // makes them even reads as an empty name.
            if (name.empty()) continue;
            const std::string cleaned = SanitizeName(CutName(name));
            tag_LAYER_DATA& layer = MayClaimName(state_.model().layers, cleaned, NameOrigin::Cleaned)
                                        ? state_.AddLayer(name, LayerReuse::AlwaysNew)
                                        : state_.AddLayer(FreeLayerName(cleaned), NameOrigin::MadeUp);
            layer.hasData = layer.output = true;
            surfaces_.push_back(&layer);
            // Filed under the name in the file and not the numbered one, because "SURF" chunks
            // repeat the former.
            byName_.Add(name, {}).layers.push_back(&layer);
        }
    }

    /// Beyond the last number, layers share a name until the end of the read tells them apart.
    std::string FreeLayerName(const std::string& base) const {
        constexpr int kLastNumber = 99;
        constexpr int kDigits = 3;
        std::string name = base;
        for (int number = 1; number <= kLastNumber && state_.model().layers.Find(name); ++number) {
            name = NumberedLayerName(base, number, kDigits);
        }
        return name;
    }

    /// Surfaces of one name take their layers in turn, and any further one goes to the first.
    tag_LAYER_DATA* TakeSurfaceLayer(std::string_view name) {
        Namesakes* namesakes = byName_.Find(name);
        if (!namesakes) return nullptr;
        // With two layers of one name, three such chunks go to the first, the second and the first
        // again.
        return namesakes->layers[namesakes->taken < namesakes->layers.size() ? namesakes->taken++ : 0];
    }

    /// A polygon that the end of the chunk cuts short is left out.
    void ReadLwobPolygons(ByteReader in) {
        // Ends when ReadLoop finds no whole loop left. A surface number of -3 means surface 3,
        // followed by a count and that many detail loops, which are stored right after their
        // parent.
        while (progress_.Continue(in.bytes().subspan(in.position()))) {
            const std::optional<int> surface = ReadLoop(in, LoopRole::Surface);
            if (!surface) return;
            // A negative surface number announces detail polygons.
            for (int left = *surface < 0 ? in.U16() : 0; left > 0; --left) {
                if (!ReadLoop(in, LoopRole::Detail)) return;
            }
        }
    }

    /// Adds a loop, and returns its surface number as the file gives it.
    std::optional<int> ReadLoop(ByteReader& in, LoopRole role) {
        const int count = in.U16();
        // A count of 0 in the data is an error, but past the end of the chunk it just means that
        // there is no more.
        if (count == 0 && !in.overran()) state_.RaiseError();
        ByteReader corners = in.Sub(count * sizeof(std::uint16_t));
        const int surface = in.I16();
        if (in.overran() || state_.Failed()) return std::nullopt;
        corners_.resize(count);
        for (int& corner : corners_) corner = corners.U16();
        // The number has been widened to int, so even -32768 has an absolute value.
        polygons_.Add(corners_, std::abs(surface), role);
        return surface;
    }

    void Build() {
        for (tag_LW_FACE_PARENT& loop : polygons_.all()) {
            // Surface numbers start at 1. Of three surfaces, number 3 is the last entry, while 0
            // and 4 both fall back to the first.
            const bool known = loop.colorWord >= 1 && loop.colorWord <= std::ssize(surfaces_);
            loop.layer = surfaces_[known ? loop.colorWord - 1 : 0];
        }
        state_.SortLayerNames();
        // Must come before the faces, for which the loops are moved away.
        BuildClouds();
        BuildFacesFromOutlines(state_, points_, std::move(polygons_));
    }

    void BuildClouds() {
        for (const tag_LW_FACE_PARENT& polygon : polygons_.all()) {
            const std::span<const int> corners = polygons_.CornersOf(polygon);
            if (polygon.role == LoopRole::Detail || corners.size() != 1 || !points_.Contains(corners[0])) continue;
            // No faces exist yet, so a first record can only be the cloud begun by an earlier
            // point of this layer.
            tag_DXF_DATA* cloud = polygon.layer->firstRecord();
            if (!cloud) cloud = &state_.AddGeometryRecord(polygon.layer, RecordKind::Cloud);
            cloud->AddVertex(points_[corners[0]].position);
        }
    }

    TTsrnBase& state_;
    ReadProgress progress_;
    tag_FVECTORS points_;
    OutlineLoops polygons_;
    std::vector<int> corners_;               ///< Of the loop in hand.
    std::vector<tag_LAYER_DATA*> surfaces_;  ///< In the order that polygons count them.
    NameIndex<Namesakes> byName_{CutAndCleanName};
};

}  // namespace

void ReadLwobChunks(TTsrnBase& state, const InputFile& file) {
    LwobReader(state, file).Read(ChunksOf(file));
}

}  // namespace tsrn::lightwave
