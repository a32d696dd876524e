// Rolling grids of about `size` triangles.
#pragma once

#include <string>

namespace tsrn::bench {

void WriteObjGrid(const std::string& path, int size);  ///< With texture coordinates and normals.
void WriteStlGrid(const std::string& path, int size);  ///< Binary.
void WriteDxfGrid(const std::string& path, int size);  ///< One 3DFACE to a triangle.
void WriteNastranGrid(const std::string& path, int size);
void WriteTecplotGrid(const std::string& path, int size);
void WriteRtgGrid(const std::string& path, int size);

/// `size` cubes, each of a material of its own.
void WriteObjCubes(const std::string& path, int size);
/// The same with texture coordinates. Each has a colour and a picture of its own, in files beside `path`.
void WriteObjTexturedCubes(const std::string& path, int size);

}  // namespace tsrn::bench
