/*
 * Builds, multiplies and inverts 4 x 4 matrices. The builders write only the entries in which
 * their result differs from a default `Matrix4`, so they rely on that being the identity. The
 * three rotations share one helper. The determinant and the inverse share one sum of signed terms,
 * from which the inverse also judges whether it can divide.
 */
#include "core/matrix.h"

#include <array>
#include <cmath>

#include "core/angles.h"

namespace tsrn {
namespace {

enum Axis { kX, kY, kZ };
constexpr int kAxes = 3;
constexpr int kTranslationColumn = 3;

/// The turn that carries axis `from` towards axis `to`.
Matrix4 Turn(Axis from, Axis to, double degrees) {
    const double cosine = std::cos(ToRadians(degrees));
    const double sine = std::sin(ToRadians(degrees));
    Matrix4 result;
    result[from][from] = result[to][to] = cosine;
    // With X towards Y at 90 degrees, the X column becomes (0, 1, 0), so X lands on Y.
    result[from][to] = -sine;
    result[to][from] = sine;
    return result;
}

struct DeterminantTerms {
    double positive = 0;
    double negative = 0;
};

/// The signs are summed apart so that cancellation can be told from a matrix that is merely small.
DeterminantTerms SumDeterminantTerms(const Matrix4& matrix) {
    const auto& m = matrix.rows;
    DeterminantTerms sums;
    for (const double term :
         {m[0][0] * m[1][1] * m[2][2], m[0][1] * m[1][2] * m[2][0], m[0][2] * m[1][0] * m[2][1],
          -m[0][2] * m[1][1] * m[2][0], -m[0][1] * m[1][0] * m[2][2], -m[0][0] * m[1][2] * m[2][1]}) {
        (term >= 0 ? sums.positive : sums.negative) += term;
    }
    return sums;
}

// Taking the next two rows and columns cyclically builds the sign in: row 0, column 1 gives m12 *
// m20 - m10 * m22, with no separate factor of -1.
double Cofactor(const Matrix4& matrix, int row, int column) {
    const int row1 = (row + 1) % kAxes, row2 = (row + 2) % kAxes;
    const int column1 = (column + 1) % kAxes, column2 = (column + 2) % kAxes;
    return matrix[row1][column1] * matrix[row2][column2] - matrix[row1][column2] * matrix[row2][column1];
}

}  // namespace

Matrix4 Mat4Multiply(const Matrix4& a, const Matrix4& b) {
    Matrix4 product;
    for (int row = 0; row < std::ssize(product.rows); ++row) {
        for (int column = 0; column < std::ssize(product.rows); ++column) {
            product[row][column] = a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column] +
                                   a[row][3] * b[3][column];
        }
    }
    return product;
}

Matrix4 Mat4Translate(const Vec3& offset) {
    Matrix4 result;
    result[kX][kTranslationColumn] = offset.x;
    result[kY][kTranslationColumn] = offset.y;
    result[kZ][kTranslationColumn] = offset.z;
    return result;
}

Matrix4 Mat4Scale(const Vec3& factors) {
    Matrix4 result;
    result[kX][kX] = factors.x;
    result[kY][kY] = factors.y;
    result[kZ][kZ] = factors.z;
    return result;
}

Matrix4 Mat4RotateX(double degrees) {
    return Turn(kY, kZ, degrees);
}

Matrix4 Mat4RotateY(double degrees) {
    // Z comes first here: the cyclic order keeps the turn right-handed.
    return Turn(kZ, kX, degrees);
}

Matrix4 Mat4RotateZ(double degrees) {
    return Turn(kX, kY, degrees);
}

double Mat4Determinant(const Matrix4& matrix) {
    const auto [positive, negative] = SumDeterminantTerms(matrix);
    return positive + negative;
}

std::optional<Matrix4> Mat4InvertAffine(const Matrix4& matrix) {
    constexpr double kPrecisionLimit = 1e-15;
    const auto [positive, negative] = SumDeterminantTerms(matrix);
    const double determinant = positive + negative;
    // The divisor is the sum of the terms' magnitudes, so the ratio ignores scale: a uniform scale
    // of 1e-6 has determinant 1e-18 but ratio 1, and is inverted. The negated test also turns away
    // NaN.
    if (determinant == 0 || !(std::abs(determinant / (positive - negative)) >= kPrecisionLimit)) return std::nullopt;

    Matrix4 inverse;
    for (int row = 0; row < kAxes; ++row) {
        for (int column = 0; column < kAxes; ++column) {
            // Row and column are swapped because the inverse needs the transposed cofactors.
            inverse[row][column] = Cofactor(matrix, column, row) / determinant;
            // Accumulates minus the inverted block times the offset, from 0: scale 2 with offset 6
            // gives -0.5 * 6 = -3.
            inverse[row][kTranslationColumn] -= inverse[row][column] * matrix[column][kTranslationColumn];
        }
    }
    return inverse;
}

}  // namespace tsrn
