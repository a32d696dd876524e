#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/geometry.h"
#include "core/layer.h"
#include "core/material.h"

namespace tsrn {

class TTsrnBase;

/// A PolygonMesh, the only kind of primitive that gives geometry.
struct tag_MDL_PRIMITIVE {
    int place = 0;  ///< Among the component's primitives of all kinds, from 0.
    Matrix4 matrix;
    tag_MATERIAL material;
    bool smoothShading = false;
    Geometry mesh;
};

struct tag_MDL_REFER {
    std::string_view componentName;
    Matrix4 matrix;
};

struct tag_MDL_COMPONENT {
    std::string name;
    NameOrigin nameOrigin = NameOrigin::Given;
    bool isRoot = false;
    int primitiveCount = 0;  ///< Of all kinds.
    std::vector<tag_MDL_PRIMITIVE> meshes = {};
    std::vector<tag_MDL_REFER> refers = {};
};

/// The components in file order. They hold views of `text`.
std::vector<tag_MDL_COMPONENT> ParseStkComponents(TTsrnBase& state, std::string_view text);

}  // namespace tsrn
