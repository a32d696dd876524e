#include <map>

#include "core/layer_names.h"
#include "core/state.h"
#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/lwo/lwob.h"
#include "formats/lightwave/surface.h"
#include "io/read_progress.h"
#include "processing/material_setters.h"
#include "processing/triangulation/outline_faces.h"

namespace tsrn::lightwave {
namespace {

std::string SurfaceLayerName(std::string_view surfaceName) {
    return SanitizeName(surfaceName.substr(0, kMaxLayerNameLength));
}

void SetSurfaceFlags(tag_MATERIAL& material, std::uint16_t flags) {
    material.smoothing = flags & kSmoothing;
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
            case FourCc("DIFF"): material.diffuseFraction = data.U16() / kLwobUnit; break;
            case FourCc("SPEC"): material.specularFraction = data.U16() / kLwobUnit; break;
            case FourCc("REFL"): material.reflectFraction = data.U16() / kLwobUnit; break;
            case FourCc("TRAN"): SetMaterialTransparency(material, data.U16() / kLwobUnit); break;
            case FourCc("GLOS"):
                material.shininess = FindGlossLevel<int>(&GlossLevel::word, data.U16()).shininess;
                break;
            case FourCc("RIND"): SetMaterialRefraction(material, data.F32()); break;
        }
    }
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
                case FourCc("POLS"): ReadLwobPolygons(chunk->data); break;
                case FourCc("SURF"):
                    if (tag_LAYER_DATA* layer = TakeSurfaceLayer(SurfaceLayerName(ReadString(chunk->data)))) {
                        ReadLwobSurface(chunk->data, layer->material);
                    }
                    break;
            }
        }
        if (points_.empty() || surfaces_.empty()) state_.RaiseError();
        if (!state_.Failed()) Build();
    }

private:
    void ReadLwobSurfaceNames(ByteReader in) {
        while (!in.atEnd()) {
            const std::string_view name = in.TerminatedText();
            if (name.empty()) continue;
            tag_LAYER_DATA& layer = state_.AddLayer(FreeLayerName(SurfaceLayerName(name)), LayerReuse::AlwaysNew);
            layer.hasData = layer.output = true;
            surfaces_.push_back(&layer);
            waiting_.emplace(layer.name(), &layer);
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

    /// Surfaces whose names became alike take their numbered layers in turn.
    tag_LAYER_DATA* TakeSurfaceLayer(const std::string& name) {
        const auto found = waiting_.lower_bound(name);
        if (found == waiting_.end() || !StartsWithNoCase(found->first, name)) return state_.model().layers.Find(name);
        return waiting_.extract(found).mapped();
    }

    /// A polygon that the end of the chunk cuts short is left out.
    void ReadLwobPolygons(ByteReader in) {
        polygons_ = {};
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
        if (count == 0 && !in.overran()) state_.RaiseError();
        ByteReader corners = in.Sub(count * sizeof(std::uint16_t));
        const int surface = in.I16();
        if (in.overran() || state_.Failed()) return std::nullopt;
        corners_.resize(count);
        for (int& corner : corners_) corner = corners.U16();
        polygons_.Add(corners_, std::abs(surface), role);
        return surface;
    }

    void Build() {
        for (tag_LW_FACE_PARENT& loop : polygons_.all()) {
            const bool known = loop.colorWord >= 1 && loop.colorWord <= std::ssize(surfaces_);
            loop.layer = surfaces_[known ? loop.colorWord - 1 : 0];
        }
        state_.SortLayerNames();
        BuildClouds();
        BuildFacesFromOutlines(state_, points_, std::move(polygons_));
    }

    void BuildClouds() {
        for (const tag_LW_FACE_PARENT& polygon : polygons_.all()) {
            const std::span<const int> corners = polygons_.CornersOf(polygon);
            if (polygon.role == LoopRole::Detail || corners.size() != 1 || !points_.Contains(corners[0])) continue;
            tag_DXF_DATA* cloud = polygon.layer->firstRecord();
            if (!cloud) cloud = &state_.AddGeometryRecord(polygon.layer, RecordKind::Cloud);
            cloud->AddVertex(points_[corners[0]].position);
        }
    }

    TTsrnBase& state_;
    ReadProgress progress_;
    tag_FVECTORS points_;
    OutlineLoops polygons_;
    std::vector<int> corners_;                                         ///< Of the loop in hand.
    std::vector<tag_LAYER_DATA*> surfaces_;                            ///< In the order that polygons count them.
    std::multimap<std::string, tag_LAYER_DATA*, NoCaseLess> waiting_;  ///< The layers without a "SURF" so far.
};

}  // namespace

void ReadLwobChunks(TTsrnBase& state, const InputFile& file) {
    LwobReader(state, file).Read(ChunksOf(file));
}

}  // namespace tsrn::lightwave
