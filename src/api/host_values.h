// Texts, positions, normals and colours as the host passes them.
#pragma once

#include "core/axes.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/options.h"
#include "core/text.h"
#include "core/vector_maths.h"

namespace tsrn::api {

/// Whether a text that the host passes stands for none: null, empty, or the word "null" in any letter case.
inline bool IsEmptyOrNull(const char* text) {
    return TextOrEmpty(text).empty() || EqualsNoCase(text, "null");
}

template <class Real>
Vec3 LoadTriple(const Real* values) {
    return {values[0], values[1], values[2]};
}

/// A position that the host sets on a layer, as the model stores it.
template <class Real>
Vec3 LoadPosition(const Real* values, const Matrix4& layerTransform, AxisOrder order) {
    return ToModelAxes(SanitizeVector(layerTransform * SanitizeVector(LoadTriple(values))), order);
}

/// Whether none of the host's pointers is null.
template <class... Pointers>
bool AllGiven(Pointers... pointers) {
    return (... && (pointers != nullptr));
}

/// A point or an offset in the host's axis order, as the model stores it.
inline Vec3 LoadPoint(const double* values, AxisOrder order) {
    return ToModelAxes(SanitizeVector(LoadTriple(values)), order);
}

inline void StoreTriple(const Vec3& v, double* values) {
    for (int axis = 0; axis < 3; ++axis) values[axis] = v[axis];
}

inline void StoreTriple(const Vec3& v, float* values) {
    for (int axis = 0; axis < 3; ++axis) values[axis] = DoubleToFloat(v[axis]);
}

inline void StorePoint(const Vec3& point, AxisOrder order, double* values) {
    StoreTriple(FromModelAxes(point, order), values);
}

inline void StoreNormal(const Vec3f& normal, bool flip, AxisOrder order, float* values) {
    StoreTriple(FromModelAxes(ToVec3(flip ? -normal : normal), order), values);
}

/// A host's colour, held within 0 to 1.
inline Rgb LoadColor(const float* values) {
    return {ClampUnit(values[0]), ClampUnit(values[1]), ClampUnit(values[2])};
}

inline void StoreColor(const Rgb& color, float* values) {
    values[0] = color.r;
    values[1] = color.g;
    values[2] = color.b;
}

inline void StoreColor(const Rgba& color, float* values) {
    StoreColor(Rgb{color.r, color.g, color.b}, values);
    values[3] = color.a;
}

inline void StoreUv(const Uv& uv, float* values) {
    values[0] = uv.u;
    values[1] = uv.v;
}

}  // namespace tsrn::api
