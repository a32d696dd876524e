/*
 * Writes the rolling grid in a number of mesh formats, and rows of cubes as OBJ with or without
 * textures. The grid's writers ask RollingGrid for vertices and triangles by number and send them
 * through a GeneratedFile, which closes the file at the end of the function. What differs is the
 * numbering, the up axis and whether vertices are shared or repeated. Both cube writers share
 * PrintCubes; the textured one also makes a material file and a picture for each cube.
 */
#include "inputs/meshes.h"

#include <cstdint>
#include <filesystem>

#include "inputs/generated_file.h"
#include "inputs/rolling_grid.h"
#include "inputs/terrain.h"

namespace tsrn::bench {
namespace {

/// `uvs` follow the four corners of each side.
void PrintCubes(GeneratedFile& file, int count, const std::array<std::string_view, 4>& uvs) {
    constexpr int kCorners = 8;
    // Corner numbers hold x, y and z in their bits, so {0, 2, 3, 1} is the side at z = 0. Each
    // side is listed so that it faces outwards; reordering one would turn it inside out.
    constexpr int kSides[][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    for (int cube = 0; cube < count; ++cube) {
        for (int corner = 0; corner < kCorners; ++corner) {
            file.Print("v {} {} {}\n", 2 * cube + corner % 2, corner / 2 % 2, corner / 4);
        }
        file.Print("usemtl cube{}\n", cube);
        for (const auto& side : kSides) {
            file.Print("f");
            // Gives -8 for corner 0 and -1 for corner 7, counted back from the latest vertex, so a
            // cube's sides must follow its own corners. An empty entry in `uvs` leaves the bare
            // vertex number.
            for (std::size_t k = 0; k < uvs.size(); ++k) file.Print(" {}{}", side[k] - kCorners, uvs[k]);
            file.Print("\n");
        }
    }
}

}  // namespace

void WriteObjGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    // Taking the method as an argument lets one loop print lists of two and of three numbers.
    const auto writeList = [&](const char* keyword, auto valuesAt) {
        for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
            file.Print("{} {:.6f}\n", keyword, fmt::join((grid.*valuesAt)(vertex), " "));
        }
    };
    writeList("v", &RollingGrid::Position);
    writeList("vt", &RollingGrid::Uv);
    writeList("vn", &RollingGrid::Normal);
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        file.Print("f {0}/{0}/{0} {1}/{1}/{1} {2}/{2}/{2}\n", a + 1, b + 1, c + 1);
    }
}

void WriteStlGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    file.Put(std::array<char, 80>{"grid"});
    file.Put(std::int32_t{grid.triangleCount()});
    for (int index = 0; index < grid.triangleCount(); ++index) {
        // One normal for the whole facet, borrowed from its first corner.
        file.Put(grid.Normal(grid.Triangle(index)[0]));
        for (const int vertex : grid.Triangle(index)) file.Put(grid.Position(vertex));
        // The attribute count that ends a facet: 12 bytes of normal, 36 of corners and these 2
        // make 50.
        file.Put(std::uint16_t{0});
    }
}

void WriteDxfGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    file.Print("0\nSECTION\n2\nENTITIES\n");
    for (int index = 0; index < grid.triangleCount(); ++index) {
        file.Print("0\n3DFACE\n8\nGRID\n");
        for (int corner = 0; corner < 4; ++corner) {
            // Corner 3 repeats corner 2, since the format wants four corners even for a triangle.
            const auto [x, y, z] = grid.Position(grid.Triangle(index)[std::min(corner, 2)]);
            // Turns Y up into Z up. The minus sign makes it a rotation rather than a mirroring, so
            // the triangles keep their facing.
            file.Print(" 1{0}\n{1:.6f}\n 2{0}\n{2:.6f}\n 3{0}\n{3:.6f}\n", corner, x, -z, y);
        }
    }
    file.Print("0\nENDSEC\n0\nEOF\n");
}

void WriteNastranGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        // The empty field leaves the coordinate system at its default.
        file.Print("GRID,{},,{:.4f}\n", vertex + 1, fmt::join(grid.Position(vertex), ","));
    }
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        // Elements and nodes count from 1; the constant 1 is the property that all elements share.
        file.Print("CTRIA3,{},1,{},{},{}\n", index + 1, a + 1, b + 1, c + 1);
    }
}

void WriteTecplotGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    // The zone's counts tell a reader where the nodes end and the triangles begin, so they must
    // match the two loops.
    file.Print(
        "TITLE     = \"Grid\"\nVARIABLES = \"X\",\"Y\",\"Z\"\nZONE T=\"Grid\"\n"
        " Nodes={}, Elements={}, ZONETYPE=FETriangle\n DATAPACKING=POINT\n",
        grid.vertexCount(), grid.triangleCount());
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        file.Print("{:.6f}\n", fmt::join(grid.Position(vertex), " "));
    }
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        file.Print("{} {} {}\n", a + 1, b + 1, c + 1);
    }
}

void WriteRtgGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    file.Print("HEADER_TITLE Alias|Wavefront Rtg Output\nNUMBER_OF_OBJECTS 1\nOBJECT_START Grid v{0} t{0} p{1}\n",
               grid.vertexCount(), grid.triangleCount());
    file.Print("VERTEX world\n");
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        // Numbered from 0 here, so the polygons below use the grid's indices unchanged.
        file.Print("{} {:.6f}\n", vertex, fmt::join(grid.Position(vertex), " "));
    }
    file.Print("TEXCOORD\n");
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        file.Print("{} {:.6f}\n", vertex, fmt::join(grid.Uv(vertex), " "));
    }
    file.Print("POLYGON\n");
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        file.Print("{0} v {1} {2} {3} t {1} {2} {3}\n", index, a, b, c);
    }
    file.Print("OBJECT_END\n");
}

void WriteObjCubes(const std::string& path, int size) {
    GeneratedFile file(path);
    PrintCubes(file, size, {});
}

void WriteObjTexturedCubes(const std::string& path, int size) {
    constexpr int kPixels = 4;
    const auto beside = [&](const std::string& name) { return std::filesystem::path(path).replace_filename(name); };
    // The names beside `path` are fixed, so a second call in the same directory overwrites the
    // materials and pictures of the first.
    GeneratedFile materials(beside("cubes.mtl"));
    for (int cube = 0; cube < size; ++cube) {
        // The red share makes each colour differ: with four cubes it is 0, 0.25, 0.5 and 0.75.
        materials.Print("newmtl cube{0}\nKd {1:.6f} 0.5 0.5\nmap_Kd cube{0}.bmp\n", cube, 1.0 * cube / size);
        WriteBmpHills(beside(fmt::format("cube{}.bmp", cube)), kPixels);
    }
    GeneratedFile file(path);
    // These four are written once for all cubes. They are referred to by absolute number, while
    // the vertices are counted backwards.
    file.Print("mtllib cubes.mtl\nvt 0 0\nvt 1 0\nvt 1 1\nvt 0 1\n");
    PrintCubes(file, size, {"/1", "/2", "/3", "/4"});
}

}  // namespace tsrn::bench
