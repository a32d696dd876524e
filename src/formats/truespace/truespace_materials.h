#pragma once

#include <map>

#include "core/geometry.h"
#include "core/material.h"
#include "formats/truespace/truespace_scene.h"

namespace tsrn::truespace {

/// Finds the material that a mesh means by a number. The materials must outlive it.
class MaterialIndex {
public:
    explicit MaterialIndex(const std::vector<tag_TS_MATERIAL>& materials);

    /// From now on one material stands for all of its group that are equal to it. Textures lie below `folder`.
    void MergeDuplicateMaterials(std::string_view folder);

    /// Null when there is none.
    const tag_TS_MATERIAL* Find(int meshId, std::uint16_t number) const;

private:
    std::map<std::pair<int, std::uint16_t>, const tag_TS_MATERIAL*> byNumber_;
};

void ApplyMaterial(const tag_TS_MATERIAL& source, tag_MATERIAL& material);

/// Works the texture's offsets and repeats into the texture coordinates.
void ApplyTexturePlacement(const tag_TS_MATERIAL& material, Geometry& mesh);

}  // namespace tsrn::truespace
