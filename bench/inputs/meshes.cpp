#include "inputs/meshes.h"

#include <cstdint>

#include "inputs/generated_file.h"
#include "inputs/rolling_grid.h"

namespace tsrn::bench {

void WriteObjGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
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
        file.Put(grid.Normal(grid.Triangle(index)[0]));
        for (const int vertex : grid.Triangle(index)) file.Put(grid.Position(vertex));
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
            const auto [x, y, z] = grid.Position(grid.Triangle(index)[std::min(corner, 2)]);
            file.Print(" 1{0}\n{1:.6f}\n 2{0}\n{2:.6f}\n 3{0}\n{3:.6f}\n", corner, x, -z, y);
        }
    }
    file.Print("0\nENDSEC\n0\nEOF\n");
}

void WriteNastranGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        file.Print("GRID,{},,{:.4f}\n", vertex + 1, fmt::join(grid.Position(vertex), ","));
    }
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        file.Print("CTRIA3,{},1,{},{},{}\n", index + 1, a + 1, b + 1, c + 1);
    }
}

void WriteTecplotGrid(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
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
    for (int cube = 0; cube < size; ++cube) {
        for (int corner = 0; corner < 8; ++corner) {
            file.Print("v {} {} {}\n", 2 * cube + corner % 2, corner / 2 % 2, corner / 4);
        }
        file.Print(
            "usemtl cube{}\nf -8 -6 -5 -7\nf -4 -3 -1 -2\nf -8 -7 -3 -4\nf -6 -2 -1 -5\nf -8 -4 -2 -6\n"
            "f -7 -5 -1 -3\n",
            cube);
    }
}

}  // namespace tsrn::bench
