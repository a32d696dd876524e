/*
 * Collects shapes, points and indices in three flat lists while a parser opens and closes objects.
 * A stack of the open objects decides what each new one means: geometry that comes first in a
 * Container becomes a shape, and the Container remembers its index so that later objects inside
 * can find it. When an object closes, geometry that did not become a shape is cut off the lists
 * again. Calls to `BeginObject` and `EndObject` must therefore pair up.
 */
#include "formats/3dmf/3dmf_scene.h"

namespace tsrn::metafile {

std::span<const Vec3f> DefaultPoints(Object type) {
    static constexpr Vec3f kSolid[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}};
    static constexpr Vec3f kDisk[] = {{1, 0, 0}, {0, 1, 0}, {}};
    static constexpr Vec3f kEllipse[] = {{2, 0, 0}, {0, 1, 0}, {}};
    static constexpr Vec3f kOrigin[1] = {};
    switch (type) {
        case Object::Box:
        case Object::Cone:
        case Object::Cylinder:
        case Object::Ellipsoid: return kSolid;
        case Object::Disk: return kDisk;
        case Object::Ellipse: return kEllipse;
        case Object::Point: return kOrigin;
        default: return {};
    }
}

Rgb* ColorSetBy(Object type, tag_3DMF_ATTRIBUTES& attributes) {
    if (type == Object::DiffuseColor) return &attributes.diffuse;
    if (type == Object::SpecularColor) return &attributes.specular;
    return type == Object::TransparencyColor ? &attributes.transparency : nullptr;
}

float* NumberSetBy(Object type, tag_3DMF_ATTRIBUTES& attributes) {
    if (type == Object::AmbientCoefficient) return &attributes.ambientCoefficient;
    return type == Object::SpecularControl ? &attributes.specularControl : nullptr;
}

// The end is read from the next element in memory, so `shape` must be an element of `shapes`, not
// a copy. With first points 0 and 4 and ten points in all, the first shape has points 0 to 3 and
// the last 4 to 9.
std::span<const Vec3f> Scene::PointsOf(const tag_3DMF_OBJECT& shape) const {
    const std::size_t end = &shape == &shapes.back() ? points.size() : std::next(&shape)->firstPoint;
    return std::span(points).subspan(shape.firstPoint, end - shape.firstPoint);
}

std::span<const int> Scene::IndicesOf(const tag_3DMF_OBJECT& shape) const {
    const std::size_t end = &shape == &shapes.back() ? indices.size() : std::next(&shape)->firstIndex;
    return std::span(indices).subspan(shape.firstIndex, end - shape.firstIndex);
}

void Scene::BeginObject(Object type) {
    OpenObject object{.type = type, .firstPoint = points.size(), .firstIndex = indices.size()};
    if (!open_.empty()) {
        OpenObject& parent = open_.back();
        if (type == Object::DisplayGroup && parent.type == Object::BeginGroup) ++group_;
        // `firstChild` is set once, so a second Cone in the same Container is no shape.
        if (parent.type == Object::Container && parent.firstChild == Object::Unknown) {
            parent.firstChild = type;
            object.isShape = IsGeometry(type);
        }
        if (object.isShape) {
            // The index is taken before the push, when the size is still the new shape's place.
            parent.shape = static_cast<int>(shapes.size());
            shapes.push_back({.type = type,
                              .attributes = {.group = group_},
                              .firstPoint = points.size(),
                              .firstIndex = indices.size()});
        }
    }
    open_.push_back(object);
    // Added after the start was recorded, so the defaults lie inside the object's own range and
    // the parser can overwrite them.
    for (const Vec3f& point : DefaultPoints(type)) points.push_back(point);
}

void Scene::EndObject() {
    const OpenObject& object = open_.back();
    // Leftover points would otherwise fall into the range of the shape before, which runs up to
    // the next shape's first point.
    if (IsGeometry(object.type) && !object.isShape) {
        points.resize(object.firstPoint);
        indices.resize(object.firstIndex);
    }
    open_.pop_back();
}

const Scene::OpenObject* Scene::ContainerAbove(std::size_t levels) const {
    // Level 0 is the open object itself. The size is tested first because the unsigned subtraction
    // would wrap.
    const OpenObject* object = levels < open_.size() ? &open_[open_.size() - 1 - levels] : nullptr;
    return object && object->type == Object::Container ? object : nullptr;
}

tag_3DMF_OBJECT* Scene::ShapeAbove(std::size_t levels) {
    const OpenObject* container = ContainerAbove(levels);
    return container && container->shape != kNoShape ? &shapes[container->shape] : nullptr;
}

// In the usual nesting the colour's parent starts with AttributeSet and its grandparent holds the
// shape. For a cap one more Container lies between, starting with FaceCapAttributeSet, so the
// shape is three levels up and the cap's colour goes to the whole shape.
tag_3DMF_ATTRIBUTES* Scene::OpenAttributes() {
    const OpenObject* parent = ContainerAbove(1);
    const OpenObject* grandparent = ContainerAbove(2);
    if (!parent || !grandparent) return nullptr;
    tag_3DMF_OBJECT* shape = nullptr;
    if (parent->firstChild == Object::AttributeSet) shape = ShapeAbove(2);
    if (grandparent->firstChild == Object::FaceCapAttributeSet) shape = ShapeAbove(3);
    return shape ? &shape->attributes : nullptr;
}

tag_3DMF_OBJECT* Scene::CappedShape() {
    return ShapeAbove(1);
}

}  // namespace tsrn::metafile
