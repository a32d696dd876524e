/*
 * Finds a layer that already has the look of a script's material, so that equal materials can
 * share one. Add files a layer under a key of exact settings and a weighted sum of seven numbers.
 * Find searches a narrow range of sums around the wanted one and compares the candidates value by
 * value, so the sum narrows the choice but does not decide it.
 */
#include "formats/rwx/read/rwx_clump_layers.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/path.h"
#include "core/text.h"
#include "processing/image_identity.h"
#include "processing/material_setters.h"

namespace tsrn::rwx {
namespace {

constexpr double kSameValue = 1e-6;
/// A script can give any number of different materials one key. At worst a material then gets a second layer.
constexpr int kMostMaterialsCompared = 64;
/// Unrelated, so that different materials rarely have the same sum; together less than 1.
constexpr double kValueWeights[] = {0.0414214, 0.0732051, 0.1236068, 0.1645751, 0.0316625, 0.2605551, 0.2123106};

// The folder is dropped and a missing extension filled in. A path without a file name gives an
// empty image.
ImageFile ImageNamed(std::string_view name) {
    const PathParts parts = SafeSplitPath(name);
    if (parts.name.empty()) return {};
    return {.dir = {},
            .name = std::string(parts.name),
            .ext = std::string(parts.extension.empty() ? kAssumedExtension : parts.extension)};
}

/// A name without an extension goes with any.
bool ExtensionFits(std::string_view name, const ImageFile& image) {
    return image.empty() || PathExtension(name).empty() || EqualsNoCase(PathExtension(name), image.ext);
}

/// Whether names that differ only in letter case mean two files below `folder`.
bool NameDifferentFiles(std::string_view folder, std::string_view name, std::string_view otherName) {
    // The parts are joined as they stand, so `folder` has to end in a separator.
    const auto pathOf = [&](std::string_view one) {
        return std::string(folder) + PathToForwardSlashes(PathFolder(one)) + ImageNamed(one).FileName();
    };
    // Equal names are settled first, without comparing any files.
    return name != otherName && AreDifferentFiles(pathOf(name), pathOf(otherName));
}

}  // namespace

tag_MATERIAL ToLayerMaterial(const tag_RWX_MATERIAL& material) {
    tag_MATERIAL result;
    result.baseColor = material.color;
    SetMaterialAmbientFraction(result, material.ambient);
    SetMaterialDiffuseFraction(result, material.diffuse);
    SetMaterialSpecularFraction(result, material.specular);
    // A script states opacity, a layer transparency: 0.25 becomes 0.75.
    SetMaterialTransparency(result, 1 - material.opacity);
    SetMaterialSmoothing(result, material.smooth);
    result.geometrySampling = material.geometrySampling;
    result.textureModes = material.textureModes;
    result.doubleSided = material.doubleSided;
    result.texture = ImageNamed(material.texture);
    result.mask = ImageNamed(material.mask);
    return result;
}

tag_LAYER_DATA* ClumpLayers::Find(const tag_RWX_MATERIAL& material, std::string_view folder) const {
    const auto [exact, sum] = KeyOf(material);
    const Values values = ValuesOf(material);
    const auto isNear = [](float a, float b) { return std::abs(a - b) < kSameValue; };
    tag_LAYER_DATA* oldest = nullptr;
    // The range misses no match: values that each differ by less than 1e-6 move the sum by less
    // than 0.907e-6, as the weights add up to 0.907.
    const auto end = entries_.upper_bound({exact, sum + kSameValue});
    auto entry = entries_.lower_bound({exact, sum - kSameValue});
    for (int left = kMostMaterialsCompared; entry != end && left > 0; ++entry, --left) {
        tag_LAYER_DATA* layer = entry->second.layer;
        const bool same = std::ranges::equal(values, entry->second.values, isNear) &&
                          ExtensionFits(material.texture, layer->material.texture) &&
                          ExtensionFits(material.mask, layer->material.mask) &&
                          !NameDifferentFiles(folder, material.texture, entry->second.texture) &&
                          !NameDifferentFiles(folder, material.mask, entry->second.mask);
        // Entries come in the order of their sums, not of age, so the search goes on after a match
        // to find the oldest layer.
        if (same && (!oldest || layer->sequence() < oldest->sequence())) oldest = layer;
    }
    return oldest;
}

void ClumpLayers::Add(const tag_RWX_MATERIAL& material, tag_LAYER_DATA& layer) {
    entries_.emplace(KeyOf(material), Entry{ValuesOf(material), material.texture, material.mask, &layer});
}

// The order is that of kValueWeights, which needs a weight for each value here.
ClumpLayers::Values ClumpLayers::ValuesOf(const tag_RWX_MATERIAL& m) {
    return {m.color.r, m.color.g, m.color.b, m.ambient, m.diffuse, m.specular, m.opacity};
}

// Letter case and extensions are kept out of the text, so that names differing only in these meet
// under one key and Find can judge them. The sum starts from 0.0 because an integer 0 would cut
// off the fractions.
ClumpLayers::Key ClumpLayers::KeyOf(const tag_RWX_MATERIAL& m) {
    const Values values = ValuesOf(m);
    return {ToLower(fmt::format("{} {} {:d} {} {}", ReplaceExtension(m.texture, ""), ReplaceExtension(m.mask, ""),
                                m.smooth, m.geometrySampling, m.textureModes)),
            std::inner_product(values.begin(), values.end(), kValueWeights, 0.0)};
}

}  // namespace tsrn::rwx
