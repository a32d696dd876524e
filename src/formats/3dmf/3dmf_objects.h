// The objects that a 3D Metafile is made of. The text form calls each by a name, the binary form by a code.
#pragma once

#include <cstdint>
#include <string_view>

namespace tsrn::metafile {

/// An object's place in the table of all known ones. Those without a name here are recognised and passed over.
enum class Object : std::uint8_t {
    Unknown = 0,
    Header = 1,
    TableOfContents = 2,
    Container = 6,
    Point = 9,
    Line = 10,
    PolyLine = 11,
    Triangle = 12,
    Polygon = 13,
    Box = 16,
    Mesh = 19,
    TriMesh = 22,
    AttributeArray = 23,
    Ellipse = 24,
    Ellipsoid = 29,
    Caps = 30,
    Cylinder = 31,
    Disk = 32,
    Cone = 33,
    Marker = 35,
    DiffuseColor = 36,
    SpecularColor = 37,
    SpecularControl = 38,
    TransparencyColor = 39,
    SurfaceUV = 40,
    Normal = 43,
    AmbientCoefficient = 44,
    HighlightState = 45,
    AttributeSet = 46,
    FaceCapAttributeSet = 49,
    GeometryAttributeSetList = 50,
    FaceAttributeSetList = 51,
    VertexAttributeSetList = 52,
    BackfacingStyle = 53,
    DisplayGroup = 82,
    BeginGroup = 88,
    EndGroup = 89,
    TextureShader = 95,
    PixmapTexture = 96,
};

Object ObjectNamed(std::string_view name);
Object ObjectWithCode(std::uint32_t code);
std::string_view NameOf(Object object);
std::uint32_t CodeOf(Object object);

constexpr bool IsGeometry(Object object) {
    return object >= Object::Point && object <= Object::Marker;
}

/// The bytes of an index in a binary TriMesh.
constexpr int TriMeshIndexSize(std::int64_t pointCount) {
    return pointCount < 0xFF ? 1 : pointCount < 0xFFFF ? 2 : 4;
}

}  // namespace tsrn::metafile
