// The DXF tables that a model keeps beside its layers. The numbers are DXF group codes.
#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "core/geometry_record.h"

namespace tsrn {

/// What a model holds that only the DXF writer can write. In any mode but `None`, every write makes a DXF file.
enum class DxfMode { None = 0, DxfToDxf = 1, Xyz = 2, Outlines = 3, Contours = 6 };

/// The points that a write in `DxfMode::Xyz` saves as one polygon mesh, row by row.
struct XyzGridView {
    int rows = 0;
    int columns = 0;
    std::span<const Vec3> points;
};

/// The value of a HEADER variable; its kind says which field counts.
struct DxfHeaderValue {
    std::string text;
    Vec3 point;
    double real = 0;
    int integer = 0;
};

/// The HEADER variables that a drawing has named.
using tag_DXF_HEADER = std::map<std::string, DxfHeaderValue, std::less<>>;

/// A line type.
struct tag_DXF_LTYPE {
    std::string name;                 ///< 2
    std::string description;          ///< 3
    double patternLength = 0;         ///< 40
    std::vector<double> dashLengths;  ///< 49, as many as 73 says.
    int flags = 0;                    ///< 70
    int alignment = 0;                ///< 72
    bool used = false;                ///< A layer with data, or an entity, refers to it.
};

/// A text style.
struct tag_DXF_STYLE {
    std::string name;         ///< 2
    std::string fontFile;     ///< 3
    std::string bigFontFile;  ///< 4
    double height = 0;        ///< 40
    double widthFactor = 0;   ///< 41
    double lastHeight = 0;    ///< 42
    double obliqueAngle = 0;  ///< 50
    int flags = 0;            ///< 70
    int generationFlags = 0;  ///< 71
    bool used = false;        ///< A text refers to it.
};

/// A block definition: geometry that inserts copy into the layers.
struct tag_DXF_BLOCK {
    std::string name;                 ///< 2
    tag_LAYER_DATA* layer = nullptr;  ///< 8
    Vec3 basePoint;                   ///< 10, 20, 30
    int flags = 0;                    ///< 70
    RecordList records;
};

}  // namespace tsrn
