/*
 * Lets meshes look up materials by number, merges equal ones, and carries their values over to the
 * engine's own material and texture coordinates. The index stores pointers, so merging copies no
 * material: it redirects entries, and later calls of Find return the shared one. Merging therefore
 * has to come before the lookups that should profit from it.
 */
#include "formats/truespace/truespace_materials.h"

#include "core/merge_sort.h"
#include "core/path.h"
#include "core/text.h"
#include "io/textures/tex_coords.h"
#include "processing/image_identity.h"
#include "processing/material_setters.h"

namespace tsrn::truespace {
namespace {

/// Materials merge only with those of the same key, and not at all under key 0.
int MergeKey(const tag_TS_MATERIAL& material) {
    // Meshes 5 and 6 in group 2 both give key 2, so their materials can merge. Without a group the
    // keys are 5 and 6, and each mesh merges only within itself.
    return material.groupId != 0 ? material.groupId : material.ownerId;
}

// The material number is left out, so equal materials with different numbers can merge. Everything
// becomes float to fit one array.
auto ComparedValues(const tag_TS_MATERIAL& m) {
    const auto code = [&](int index) { return static_cast<float>(m.shading[index]); };
    return std::array{m.color.r,  m.color.g,  m.color.b,   code(0),    code(1),      code(2),
                      m.alpha,    m.ambient,  m.specular,  m.exponent, m.refraction, static_cast<float>(m.textureFlags),
                      m.offset.u, m.offset.v, m.repeats.u, m.repeats.v};
}

std::string PathFrom(std::string_view folder, std::string_view texture) {
    // The folder is joined without a separator, so it must bring its own trailing slash.
    return std::string(texture.starts_with('/') ? "" : folder) + PathToForwardSlashes(texture);
}

/// Negative, zero or positive. With its tolerance it is no strict order.
int CompareMaterials(const tag_TS_MATERIAL& a, const tag_TS_MATERIAL& b, std::string_view folder) {
    constexpr double kTolerance = 1e-6;
    if (const int order = SafeStrICompare(a.texture, b.texture)) return order;
    // Names that differ only in case may still be two files; then the exact spelling decides the
    // order.
    if (AreDifferentFiles(PathFrom(folder, a.texture), PathFrom(folder, b.texture)))
        return a.texture.compare(b.texture);
    const auto left = ComparedValues(a);
    const auto right = ComparedValues(b);
    for (std::size_t i = 0; i < left.size(); ++i) {
        if (std::abs(left[i] - right[i]) >= kTolerance) return left[i] < right[i] ? -1 : 1;
    }
    return 0;
}

int CompareMaterialKeys(const tag_TS_MATERIAL& a, const tag_TS_MATERIAL& b, std::string_view folder) {
    if (MergeKey(a) == MergeKey(b)) return CompareMaterials(a, b, folder);
    return MergeKey(a) < MergeKey(b) ? -1 : 1;
}

}  // namespace

MaterialIndex::MaterialIndex(const std::vector<tag_TS_MATERIAL>& materials) {
    // The first material with a given owner and number wins. The vector must not grow afterwards,
    // as that could move what the pointers refer to.
    for (const tag_TS_MATERIAL& material : materials)
        byNumber_.try_emplace({material.ownerId, material.number}, &material);
}

void MaterialIndex::MergeDuplicateMaterials(std::string_view folder) {
    using Entry = const tag_TS_MATERIAL**;
    std::vector<Entry> entries;
    for (auto& [key, material] : byNumber_) {
        if (MergeKey(*material) != 0) entries.push_back(&material);
    }
    // std::sort would need a strict weak order, which the tolerance breaks: 0 equals 6e-7 and 6e-7
    // equals 1.2e-6, yet 0 is less than 1.2e-6. The entries are addresses of map values, which
    // stay put while they are sorted.
    MergeSort(entries, [&](Entry a, Entry b) { return CompareMaterialKeys(**a, **b, folder) < 0; });
    for (std::size_t i = 1; i < entries.size(); ++i) {
        // The left neighbour may itself have been redirected, so a run is compared with its first
        // material and does not drift: in 0, 6e-7, 1.2e-6 the second joins the first and the third
        // stays apart.
        if (CompareMaterialKeys(**entries[i - 1], **entries[i], folder) == 0) *entries[i] = *entries[i - 1];
    }
}

const tag_TS_MATERIAL* MaterialIndex::Find(int meshId, std::uint16_t number) const {
    const auto found = byNumber_.find({meshId, number});
    return found != byNumber_.end() ? found->second : nullptr;
}

void ApplyMaterial(const tag_TS_MATERIAL& source, tag_MATERIAL& material) {
    constexpr std::size_t kLongestPath = 259;
    SetMaterialColor(material, source.color);
    SetMaterialAmbientFraction(material, source.ambient);
    SetMaterialSpecularFraction(material, source.specular);
    // Alpha is opacity: 0.25 becomes a transparency of 0.75.
    SetMaterialTransparency(material, 1 - source.alpha);
    material.trueSpaceTextureFlags = source.textureFlags;
    SetMaterialTextureFile(material, std::string_view(source.texture).substr(0, kLongestPath));
}

void ApplyTexturePlacement(const tag_TS_MATERIAL& material, Geometry& mesh) {
    const auto [u, v] = material.offset;
    // Offsets between -1 and 1 become shifts that are not negative, by adding a whole tile where
    // needed: u 0.25 gives 0.75 and -0.25 gives 0.25, while v -0.25 gives 0.75 and 0.25 stays. The
    // coordinates are changed in place, so a second call would shift them again.
    const Uv shift{u > 0 ? 1 - u : -u, v < 0 ? 1 + v : v};
    for (tag_CONNECT& face : mesh.faces) {
        if (!face.hasUV) continue;
        for (Uv& uv : face.uv) {
            uv = CleanTexCoord({uv.u * material.repeats.u + shift.u, uv.v * material.repeats.v + shift.v});
        }
    }
}

}  // namespace tsrn::truespace
