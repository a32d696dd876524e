// The benchmark's inputs. They are written without the library, so that a reader is not only given its own writer's
// files.
#pragma once

#include <string>

namespace tsrn::bench {

/// Each makes the file at `path`. Meshes are rolling grids of about `size` triangles.
void WriteObjGrid(const std::string& path, int size);  ///< With texture coordinates and normals.
void WriteStlGrid(const std::string& path, int size);  ///< Binary.
void WriteDxfGrid(const std::string& path, int size);  ///< One 3DFACE to a triangle.
void WriteNastranGrid(const std::string& path, int size);
void WriteTecplotGrid(const std::string& path, int size);
void WriteXyzScan(const std::string& path, int size);

/// `size` cubes, each of a material of its own.
void WriteObjCubes(const std::string& path, int size);

/// An SRTM tile of `size` samples, which must be a square.
void WriteSrtmTile(const std::string& path, int size);
void WriteSrtmHills(const std::string& path, int size);  ///< Low and smooth, so that it has few contour lines.

}  // namespace tsrn::bench
