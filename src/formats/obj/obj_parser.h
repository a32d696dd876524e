// The text of an OBJ file as plain lists, still in the file's axes and corner order.
#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

#include "core/large_vector.h"
#include "core/name_index.h"
#include "core/paged_array.h"
#include "core/vector.h"
#include "formats/obj/mtl_library.h"

namespace tsrn {

class InputFile;
class TTsrnBase;

/// Indices from 0, as the file gave them: they may lie outside their lists.
struct ObjCorner {
    int vertex = 0;
    int uv = 0;
    int normal = 0;
};

struct tag_WFT_FACE {
    int cornerCount = 0;  ///< Three or more.
    bool hasUvs = false;
    bool hasNormals = false;
};

/// All that the file draws with one material.
struct tag_WFT_MATERIAL_ID {
    std::string name;  ///< As the file spells it; empty for what comes before the first "usemtl".
    PagedArray<tag_WFT_FACE, 4096> faces = {};
    PagedArray<ObjCorner, 4096> corners = {};  ///< Of all faces, one after the other.
    std::vector<std::array<int, 2>> lines = {};
};

struct ObjContents {
    LargeVector<Vec3> positions;
    LargeVector<Uv> uvs;
    LargeVector<Vec3f> normals;
    std::vector<tag_WFT_MATERIAL_ID> groups;  ///< In the order in which their materials were first named.
    std::deque<tag_WFT_MTL_MATERIAL> materials;
    NameIndex<const tag_WFT_MTL_MATERIAL*> materialsByName{LooseMaterialName};
};

/// Also reads the material libraries that the file names. Statements that it does not know are passed over.
ObjContents ParseObj(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
