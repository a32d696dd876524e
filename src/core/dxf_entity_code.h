#pragma once

namespace tsrn::dxf {

/// The kinds of entity in a drawing. The numbers are those of a record's `entityCode`.
enum class EntityCode {
    Unknown = -1,
    EndSection,
    Line,
    Point,
    Circle,
    Arc,
    Trace,
    Solid,
    Text,
    Shape,
    Block,
    EndBlock,
    Insert,
    AttributeDefinition,
    Attribute,
    Polyline,
    Vertex,
    EndSequence,
    Line3d,
    Face3d,
    Viewport,
    Dimension,
    MText,
    LwPolyline,
    Solid3d,
    Ellipse,
    Region,
    Body,
    Spline,
};

}  // namespace tsrn::dxf
