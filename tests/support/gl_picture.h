// Looking at what the OpenGL view draws.
#pragma once

#include <string>
#include <vector>

#include "platform/bitmap.h"
#include "support/sample_models.h"

namespace tsrn {
void PrintTo(const PixelColor& color, std::ostream* out);
}

namespace tsrn::test {

inline constexpr PixelColor kGlBackground{51, 51, 102};

/// Starts OpenGL on `kGlBackground`, with no ambient light: what faces the viewer has exactly its diffuse colour.
void StartGlView();

/// A snapshot, top row first.
TMy_Bitmap GlPicture(int width = 120, int height = 120);

/// The pixel at these shares of the width and the height, from the top left corner.
PixelColor PixelAt(const TMy_Bitmap& picture, double right = 0.5, double down = 0.5);
int CountPixels(const TMy_Bitmap& picture, PixelColor color);

/// An upright square about the y axis that faces the front view, with texture coordinates from 0 to 1.
Mesh WallMesh(double y, double halfSide = 1);

/// A finished unit cube with one layer for each side: red in front, then green behind, blue right, yellow left, cyan on
/// top and magenta below.
void BuildColoredCube();

}  // namespace tsrn::test
