#pragma once

#include <functional>

#include "core/material.h"
#include "formats/truespace/truespace_scene.h"
#include "io/output_file.h"

namespace tsrn::truespace {

/// What groups and meshes start with.
struct ObjectHead {
    int parentId = 0;
    std::string name;
    int duplicateCount = 0;
    LocalAxes axes;
};

/// A mesh's three lists. Each function hands as many items to the `ChunkOutput` as its count says.
struct MeshItems {
    int vertexCount = 0;
    int uvCount = 0;
    int faceCount = 0;
    std::function<void()> vertices = {};
    std::function<void()> uvs = {};
    std::function<void()> faces = {};
};

/// Spells chunks in the binary or the ASCII form, and numbers them from 1.
class ChunkOutput {
public:
    ChunkOutput(OutputFile& out, bool binary) : out_(out), binary_(binary) {}

    void WriteFileHeader();
    void WriteEnd();

    /// These return the chunk's id.
    int WriteGrou(const ObjectHead& head);
    int WritePolH(const ObjectHead& head, const MeshItems& items);

    void WriteVertex(const Vec3& point);
    void WriteUv(const Uv& uv);
    /// In a mesh without texture coordinates, those of the corners do not count.
    void WriteFace(std::array<Corner, 3> corners, int material = 0);

    /// An empty path stands for no texture.
    void WriteMat1(int meshId, int number, const tag_MATERIAL& material, std::string_view texturePath);

    /// In the binary form only.
    void WriteHidn(int meshId);

private:
    static constexpr int kSizeDigits = 8;

    int WriteChunk(std::string_view type, int minor, int parentId, const std::function<void()>& writeData,
                   int sizeDigits = kSizeDigits);
    void WriteChunkHeader(const tag_TS_CHUNK_HEADER& header, int sizeDigits);
    void WriteObjectHead(const ObjectHead& head);
    void WriteList(std::string_view title, int count, const std::function<void()>& writeItems);
    void WriteCountedText(std::string_view text);
    void WritePoint(std::string_view label, const Vec3& point);

    OutputFile& out_;
    bool binary_;
    int lastId_ = 0;
    bool hasUvs_ = false;  ///< Of the mesh being written. Other readers need one texture vertex all the same.
};

}  // namespace tsrn::truespace
