// A DXF file is a run of groups: a line with a code, then a line with the value.
#pragma once

namespace tsrn::dxf::group {

inline constexpr int kStart = 0;  ///< Of a section, a table entry or an entity.
inline constexpr int kText = 1;
inline constexpr int kName = 2;
inline constexpr int kSecondText = 3;
inline constexpr int kThirdText = 4;
inline constexpr int kLineType = 6;
inline constexpr int kTextStyle = 7;
inline constexpr int kLayer = 8;
inline constexpr int kVariable = 9;

/// Point n has the codes `kX + n`, `kY + n` and `kZ + n`.
inline constexpr int kX = 10;
inline constexpr int kY = 20;
inline constexpr int kZ = 30;
inline constexpr int kAxisStep = 10;

inline constexpr int kElevation = 38;
inline constexpr int kThickness = 39;

// The first code of each run whose meanings depend on the entity or the table.
inline constexpr int kReal = 40;
inline constexpr int kAngle = 50;
inline constexpr int kInteger = 70;

inline constexpr int kStartWidth = 40;
inline constexpr int kEndWidth = 41;
inline constexpr int kBulge = 42;
inline constexpr int kHeight = 40;
inline constexpr int kWidthFactor = 41;
inline constexpr int kLastHeight = 42;
inline constexpr int kPatternLength = 40;
inline constexpr int kDashLength = 49;
inline constexpr int kRadius = 40;
inline constexpr int kLeaderLength = 40;
inline constexpr int kScaleY = 42;  ///< The scale along x is the width factor.
inline constexpr int kScaleZ = 43;
inline constexpr int kColumnSpacing = 44;
inline constexpr int kRowSpacing = 45;

inline constexpr int kRotation = 50;
inline constexpr int kStartAngle = 50;
inline constexpr int kEndAngle = 51;
inline constexpr int kSlant = 51;
inline constexpr int kHorizontalDirection = 51;
inline constexpr int kExtensionLineAngle = 52;
inline constexpr int kTextRotation = 53;

inline constexpr int kInvisible = 60;
inline constexpr int kColor = 62;
inline constexpr int kEntitiesFollow = 66;
inline constexpr int kPaperSpace = 67;

inline constexpr int kFlags = 70;
inline constexpr int kFaceIndex = 71;  ///< The first of four.
inline constexpr int kGenerationFlags = 71;
inline constexpr int kMeshRows = 71;     ///< For a polyface mesh, its vertices.
inline constexpr int kMeshColumns = 72;  ///< For a polyface mesh, its faces.
inline constexpr int kAlignment = 72;
inline constexpr int kDashCount = 73;
inline constexpr int kColumnCount = 70;
inline constexpr int kRowCount = 71;
inline constexpr int kVerticalAlignment = 73;
inline constexpr int kFieldLength = 73;
inline constexpr int kSmoothRows = 73;
inline constexpr int kSmoothColumns = 74;
inline constexpr int kSmoothSurface = 75;
inline constexpr int kVertexCount = 90;

/// The groups after it belong to another object, which the entity carries along.
inline constexpr int kEmbeddedObject = 101;

inline constexpr int kExtrusionX = 210;
inline constexpr int kExtrusionY = 220;
inline constexpr int kExtrusionZ = 230;

inline constexpr int kComment = 999;

}  // namespace tsrn::dxf::group
