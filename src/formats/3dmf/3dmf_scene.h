// What the two parsers find in a file. A shape counts only as the first object of a Container, whose later objects
// qualify it:
//
//     Container ( Cone ( ) Caps ( Bottom ) Container ( AttributeSet ( ) DiffuseColor ( 1 0 0 ) ) )
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/large_vector.h"
#include "core/state_facet.h"
#include "core/vector.h"
#include "formats/3dmf/3dmf_objects.h"
#include "io/input_file.h"

namespace tsrn::metafile {

/// Shapes whose attributes are the same to the bit share a layer.
struct tag_3DMF_ATTRIBUTES {
    int group = 0;  ///< How many display groups began before the shape.
    float ambientCoefficient = 0;
    Rgb diffuse{1, 1, 1};
    Rgb specular;
    float specularControl = 0;
    Rgb transparency{1, 1, 1};  ///< 1 is opaque.
    std::uint32_t highlightState = 0;
};

/// A shape. Its points and indices are those of the scene's lists from its own first up to the next shape's.
///
/// The points of a primitive are its axes and then its origin. A Mesh's indices give each face's corner count before
/// its corners; a TriMesh's are three to a triangle.
struct tag_3DMF_OBJECT {
    Object type;
    bool topCap = false;
    bool bottomCap = false;
    tag_3DMF_ATTRIBUTES attributes;
    std::size_t firstPoint = 0;
    std::size_t firstIndex = 0;
};

/// The points that an object has when the file gives none; empty for lines, polygons and meshes.
std::span<const Vec3f> DefaultPoints(Object type);

class Scene {
public:
    LargeVector<tag_3DMF_OBJECT> shapes;
    LargeVector<Vec3f> points;  ///< With Y up, as in the file.
    LargeVector<int> indices;

    std::span<const Vec3f> PointsOf(const tag_3DMF_OBJECT& shape) const;
    std::span<const int> IndicesOf(const tag_3DMF_OBJECT& shape) const;

    /// Between these two a parser appends the object's points and indices; they are kept if it is a shape.
    void BeginObject(Object type);
    void EndObject();
    std::size_t depth() const { return open_.size(); }

    /// The points that the open object has so far, at first its `DefaultPoints`.
    std::span<Vec3f> OpenPoints() { return std::span(points).subspan(open_.back().firstPoint); }

    /// The attributes that the open colour or coefficient belongs in; null when it is a face's, a vertex's or nobody's.
    tag_3DMF_ATTRIBUTES* OpenAttributes();

    /// The shape that the open Caps belong to, or null.
    tag_3DMF_OBJECT* CappedShape();

private:
    static constexpr int kNoShape = -1;

    struct OpenObject {
        Object type;
        Object firstChild = Object::Unknown;
        int shape = kNoShape;  ///< Of a Container.
        bool isShape = false;
        std::size_t firstPoint = 0;
        std::size_t firstIndex = 0;
    };

    /// The open object's parent for 1, its grandparent for 2; null unless there is one and it is a Container.
    const OpenObject* ContainerAbove(std::size_t levels) const;
    tag_3DMF_OBJECT* ShapeAbove(std::size_t levels);

    std::vector<OpenObject> open_;
    int group_ = 0;
};

/// The colour or the number that an object sets; null for an object of another kind.
Rgb* ColorSetBy(Object type, tag_3DMF_ATTRIBUTES& attributes);
float* NumberSetBy(Object type, tag_3DMF_ATTRIBUTES& attributes);

inline constexpr std::size_t kMaxObjectDepth = 256;

/// Each raises the error counter for a file that breaks the format's rules.
void ParseText(TTsrnBase& state, const InputFile& file, Scene& scene);
void ParseBinary(TTsrnBase& state, const InputFile& file, ByteOrder order, Scene& scene);

/// Adds a layer for each distinct set of attributes, with the geometry of its shapes.
void BuildLayers(TTsrnBase& state, const Scene& scene, std::size_t fileSize);

}  // namespace tsrn::metafile
