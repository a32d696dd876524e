// The arrays of a mesh node. A long one is written as several statements, each for a range of its indices.
#pragma once

#include <span>

#include "io/output_file.h"

namespace tsrn::maya {

/// Texture coordinates, vertices, edges or normals. Making it declares the count; that many entries must follow.
class RangedArray {
public:
    struct Syntax {
        std::string_view attribute;
        std::string_view afterRange;
        int entriesPerLine;
    };
    static constexpr Syntax kUvs{".uvst[0].uvsp", " -type \"float2\" ", 2};
    static constexpr Syntax kVertices{".vt", "  ", 2};
    static constexpr Syntax kEdges{".ed", "  ", 4};
    static constexpr Syntax kNormals{".n", " -type \"float3\" ", 2};

    RangedArray(OutputFile& out, const Syntax& syntax, int count);

    /// One entry, in pieces as `OutputFile::Put` takes them.
    template <class... Pieces>
    void Add(const Pieces&... pieces) {
        BeginEntry();
        out_.Put(pieces...);
        EndEntry();
    }

private:
    static constexpr int kPerStatement = 166;

    void BeginEntry();
    void EndEntry();

    OutputFile& out_;
    Syntax syntax_;
    int count_;
    int written_ = 0;
};

/// The faces, each a loop of edges.
class FaceArray {
public:
    /// How a loop names an edge that it runs against.
    static constexpr int Backward(int edge) { return -edge - 1; }

    FaceArray(OutputFile& out, int count);

    /// `uvs` is empty for a face without texture coordinates.
    void WriteFaceEntry(std::span<const int> edges, std::span<const int> uvs);

private:
    static constexpr int kPerStatement = 500;

    void PutList(std::string_view head, std::span<const int> indices);

    OutputFile& out_;
    int count_;
    int written_ = 0;
};

}  // namespace tsrn::maya
