/*
 * Writes the model as one "LWOB" file, or as one for each layer if it exceeds the limits and the
 * user or the options agree. All layers of a file share one list of points and one of polygons,
 * and a polygon names its layer by a surface number. Points and polygons are therefore walked in
 * the same order, by element first and then by layer. The size is tested before a file is opened,
 * and the functions that write it rely on that.
 */
#include "core/path.h"
#include "core/state.h"
#include "core/writer_limits.h"
#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/lwo/lwob.h"
#include "formats/lightwave/surface.h"
#include "io/source_files.h"
#include "processing/vertex_normals.h"

namespace tsrn::lightwave {
namespace {

// Counting, points and polygons all use this order. If one of them left it, corners would refer to
// the wrong points.
constexpr std::array kLwobElements{Element::Face, Element::Line, Element::Loop, Element::Point};

using LwobLayers = std::span<const ListedLayer>;

// The points of all layers are added up, because the file has a single list of them and corners
// are plain words.
bool FitsOneFile(const ObjectLists& lists, LwobLayers layers) {
    constexpr std::array kCountedPolygons{Element::Face, Element::Line, Element::Point};
    std::int64_t points = 0;
    std::int64_t polygons = 0;
    for (const ListedLayer& layer : layers) {
        points += lists.PointCount(layer, kLwobElements);
        polygons += lists.PolygonCount(layer, kCountedPolygons);
    }
    // A surface number is a signed word.
    return points <= kLightWave1Limit.vertices && polygons <= kLightWave1Limit.faces && layers.size() <= INT16_MAX;
}

void WriteLwobSurface(OutputFile& out, const tag_LAYER_DATA& layer) {
    constexpr double kRefractionTolerance = 1e-6;
    const tag_MATERIAL& material = layer.material;
    const auto fraction = [&](std::string_view id, float value) {
        // Fractions outside 0 to 1 are clamped first, so the word lies between 0 and 256, and 0.5
        // gives 128.
        WriteSubChunk<std::uint16_t>(out, id, ClampUnit(value) * kLwobUnit);
    };

    const IffChunkScope chunk(out, "SURF");
    WritePaddedString(out, layer.exportName);
    const Rgb8 color = ToRgb8(material.baseColor);
    WriteSubChunk<std::uint8_t>(out, "COLR", color.r, color.g, color.b, 0);
    // The kept bits come from the file that was read, without smoothing and double-sidedness,
    // which are added here from the material.
    WriteSubChunk<std::uint16_t>(out, "FLAG",
                                 material.lightWave.surfaceFlags | (material.smoothing ? kSmoothing : 0) |
                                     (material.doubleSided ? kDoubleSided : 0));
    fraction("DIFF", material.diffuseFraction);
    if (material.specularFraction > 0) {
        fraction("SPEC", material.specularFraction);
        // Glossiness is written only along with a highlight. A shininess of 0.5 falls to the level
        // of 0.6 and gives the word 256.
        WriteSubChunk<std::uint16_t>(out, "GLOS", FindGlossLevel(&GlossLevel::shininess, material.shininess).word);
    }
    if (material.reflectFraction > 0) fraction("REFL", material.reflectFraction);
    if (material.transparency > 0) fraction("TRAN", material.transparency);
    // An index of 1 bends no light and is left out, with a tolerance for rounding.
    if (std::abs(material.refraction - 1) > kRefractionTolerance)
        WriteSubChunk<float>(out, "RIND", material.refraction);
    const float smoothingAngle = CreaseAngle(layer, kUsualSmoothingAngle);
    if (material.smoothing && smoothingAngle < kUsualSmoothingAngle) WriteSubChunk<float>(out, "SMAN", smoothingAngle);
}

void WriteLwobSurfaces(OutputFile& out, LwobLayers layers) {
    for (const ListedLayer& layer : layers) WriteLwobSurface(out, layer.layer);
}

void WriteLwobPoints(OutputFile& out, const ObjectLists& lists, LwobLayers layers) {
    const IffChunkScope chunk(out, "PNTS");
    // If two layers have 4 face points each and the first also has a line of 2, the faces take
    // points 0 to 3 and 4 to 7, and the line takes 8 and 9.
    for (const Element element : kLwobElements) {
        for (const ListedLayer& layer : layers) {
            lists.WritePoints(layer, element, [&](const Vec3& point) { WriteVec12(out, point); });
        }
    }
}

void WriteLwobSurfaceNames(OutputFile& out, LwobLayers layers) {
    const IffChunkScope chunk(out, "SRFS");
    for (const ListedLayer& layer : layers) WritePaddedString(out, layer.layer.exportName);
}

void WriteLwobPolygons(OutputFile& out, const ObjectLists& lists, LwobLayers layers) {
    const IffChunkScope chunk(out, "POLS");
    int base = 0;
    for (const Element element : kLwobElements) {
        // Counts from 1, as surface numbers do in the file, in the order of the "SRFS" names. The
        // base runs on through layers and elements alike.
        for (std::size_t surface = 1; surface <= layers.size(); ++surface) {
            base = lists.WritePolygons(layers[surface - 1], element, base, [&](std::span<const int> corners, int) {
                out.Be<std::uint16_t>(corners.size());
                for (const int corner : corners) out.Be<std::uint16_t>(corner);
                out.Be<std::uint16_t>(surface);
            });
        }
    }
}

void WriteLwobFile(TTsrnBase& state, const std::string& path, const ObjectLists& lists, LwobLayers layers) {
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing LightWave File");
    {
        const IffChunkScope form(*out, "FORM");
        out->Put("LWOB");
        WriteLwobPoints(*out, lists, layers);
        WriteLwobSurfaceNames(*out, layers);
        WriteLwobPolygons(*out, lists, layers);
        WriteLwobSurfaces(*out, layers);
    }
    out->Close();
}

constexpr std::string_view kTooLargeForLwob = "Too Many Vertices or Faces";

// Options are looked at before anyone is asked, and a quiet run counts as a no, without a message
// box.
bool WantsFilePerLayer(TTsrnBase& state) {
    // A host that asks for a file per layer has got them already, and a buffer holds only one.
    if (state.options.filePerLayer || state.memoryTarget) return false;
    if (state.options.lwSkipLimitQuestion) return true;
    return !state.quiet &&
           state.ShowMessageBox(fmt::format("{}\n\nSave one layer per file?", kTooLargeForLwob), "Write File",
                                MessageIcon::Question, MessageButtons::YesNo) == Answer::Yes;
}

/// A layer that is too large by itself fails the write, which then keeps none of its files.
void WriteFilePerLayer(TTsrnBase& state, const std::string& path, const ObjectLists& lists) {
    std::vector<SourceFiles::LayerFile> wanted;
    // The base name "car" and the layer "Wheel" give "car-Wheel". The list follows the order of
    // the layers, since the loop below pairs paths and layers by position.
    for (const ListedLayer& layer : lists.layers())
        wanted.push_back({fmt::format("{}-{}", PathBaseName(path), layer.layer.exportName), &layer.layer});
    const std::vector<std::string> paths = SourceFiles(state).LayerFilePaths(path, std::move(wanted));
    bool allFit = true;
    for (std::size_t i = 0; i < paths.size(); ++i) {
        if (state.Failed()) return;
        // A span of one layer makes it surface 1 of its own file, with points counted from 0.
        const LwobLayers layer = lists.layers().subspan(i, 1);
        if (FitsOneFile(lists, layer)) {
            WriteLwobFile(state, paths[i], lists, layer);
        } else {
            // The other layers are still tried, and the failure is reported once after the loop.
            allFit = false;
        }
    }
    if (!allFit) state.ReportFailure(kTooLargeForLwob, "Write File", MessageIcon::Information);
}

}  // namespace

void WriteLwob(TTsrnBase& state, const std::string& path, const ObjectLists& lists) {
    if (FitsOneFile(lists, lists.layers())) {
        WriteLwobFile(state, path, lists, lists.layers());
    } else if (WantsFilePerLayer(state)) {
        WriteFilePerLayer(state, path, lists);
    } else if (state.options.filePerLayer) {
        state.ReportFailure(kTooLargeForLwob, "Write File", MessageIcon::Information);
    } else {
        // Reached when the output goes to memory, the run is quiet or the user declined.
        state.RaiseError();
    }
}

}  // namespace tsrn::lightwave
