// A file's materials, which its faces refer to by name.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/geometry_record.h"
#include "core/material.h"
#include "core/name_index.h"
#include "core/state_facet.h"
#include "io/byte_reader.h"

namespace tsrn::studio3d {

struct tag_3DS_MATERIAL {
    Rgb ambient;
    Rgb diffuse{1, 1, 1};
    Rgb specular;
    float shininess = 0;
    float shininessStrength = 1;
    float transparency = 0;
    bool twoSided = false;
    StudioSettings settings;
    std::string textureFile;
    std::string opacityFile;
};

class MaterialList {
public:
    /// The index of the first material of that name, which is added, black, when there is none.
    int FindOrAddMaterial(std::string_view name);

    void ReadMaterialChunk(ByteReader in);

    /// Gives the mesh's layer the lowest material among its faces' `part`, and moves the faces of every other to a
    /// child layer of their own.
    void SplitByMaterial(TTsrnBase& state, tag_DXF_DATA& mesh) const;

private:
    static std::string ShortName(std::string_view name);
    int Add();
    void ApplyMaterial(tag_MATERIAL& material, int index) const;

    std::vector<tag_3DS_MATERIAL> materials_;
    NameIndex<int> defined_{ShortName};
    std::unordered_map<std::string, int> undefined_;  ///< Those that faces named when no chunk had.
};

}  // namespace tsrn::studio3d
