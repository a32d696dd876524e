// The small value types that positions, normals, texture coordinates and colours are made of.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>

namespace tsrn {

/// A point or direction. The model's frame has Z up.
template <class T>
struct Vector3 {
    T x = 0, y = 0, z = 0;

    constexpr T& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr T operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }

    constexpr Vector3& operator+=(const Vector3& other) { return *this = *this + other; }
    constexpr Vector3& operator-=(const Vector3& other) { return *this = *this - other; }
    constexpr Vector3& operator*=(T factor) { return *this = *this * factor; }
    constexpr Vector3& operator/=(T divisor) { return *this = *this / divisor; }

    friend constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3 operator*(const Vector3& a, T factor) {
        return {a.x * factor, a.y * factor, a.z * factor};
    }
    friend constexpr Vector3 operator*(T factor, const Vector3& a) { return a * factor; }
    friend constexpr Vector3 operator/(const Vector3& a, T divisor) {
        return {a.x / divisor, a.y / divisor, a.z / divisor};
    }
    friend constexpr bool operator==(const Vector3&, const Vector3&) = default;
};

using Vec3 = Vector3<double>;  ///< Positions, and everything computed from them.
using Vec3f = Vector3<float>;  ///< Stored normals.

constexpr Vec3 ToVec3(const Vec3f& v) {
    return {v.x, v.y, v.z};
}
constexpr Vec3f ToVec3f(const Vec3& v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

template <class T>
constexpr T DotProduct(const Vector3<T>& a, const Vector3<T>& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

template <class T>
constexpr Vector3<T> CrossProduct(const Vector3<T>& a, const Vector3<T>& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <class T>
T VectorLength(const Vector3<T>& v) {
    return std::sqrt(DotProduct(v, v));
}

/// Texture coordinates.
struct Uv {
    float u = 0, v = 0;
    friend constexpr bool operator==(const Uv&, const Uv&) = default;
};

/// A colour with components in 0..1.
struct Rgb {
    float r = 0, g = 0, b = 0;
    friend constexpr Rgb operator*(const Rgb& c, float factor) { return {c.r * factor, c.g * factor, c.b * factor}; }
    friend constexpr bool operator==(const Rgb&, const Rgb&) = default;
};

/// A colour and its opacity, all in 0..1.
struct Rgba {
    float r = 0, g = 0, b = 0, a = 0;
    friend constexpr bool operator==(const Rgba&, const Rgba&) = default;
};

/// A colour with components in 0..255.
struct Rgb8 {
    std::uint8_t r = 0, g = 0, b = 0;
    friend constexpr bool operator==(const Rgb8&, const Rgb8&) = default;
};

/// A transform that acts on column vectors, `m[row][column]`, with the translation in the last column. It starts as
/// the identity.
struct Matrix4 {
    using Row = std::array<double, 4>;
    std::array<Row, 4> rows{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

    constexpr Row& operator[](int row) { return rows[row]; }
    constexpr const Row& operator[](int row) const { return rows[row]; }
    friend constexpr bool operator==(const Matrix4&, const Matrix4&) = default;
};

}  // namespace tsrn
