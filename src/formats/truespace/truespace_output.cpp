/*
 * Writes trueSpace chunks in binary or text form, laid out as the two parsers read them. The file
 * header comes first and WriteEnd last; the chunks between go through WriteChunk, which writes a
 * header with an empty size, lets a callback write the data and then patches the size in. Ids are
 * handed out in rising order and returned, so a parent has to be written before whatever names it.
 * Whether the current mesh has texture coordinates is remembered from WritePolH for WriteFace.
 */
#include "formats/truespace/truespace_output.h"

#include "io/escape.h"

namespace tsrn::truespace {

// In the ASCII form a line feed starts each line rather than ending it.

void ChunkOutput::WriteFileHeader() {
    out_.WritePadded(binary_ ? kBinaryMagic : kAsciiMagic, kFileHeaderSize - 1, ' ');
    // Fills the header up to the kFileHeaderSize bytes that ParseBinary skips. In the text form
    // the first chunk's own line feed does this.
    if (binary_) out_.Put('\n');
}

void ChunkOutput::WriteEnd() {
    // The type is padded to four characters because the binary form writes it as it is. This
    // bypasses WriteChunk, so the end takes no id and its size stays 0.
    WriteChunkHeader({.type = "END ", .major = 1}, kSizeDigits);
    if (!binary_) out_.Put('\n');
}

int ChunkOutput::WriteGrou(const ObjectHead& head) {
    constexpr int kVersion = 1;
    return WriteChunk("Grou", kVersion, head.parentId, [&] { WriteObjectHead(head); });
}

int ChunkOutput::WritePolH(const ObjectHead& head, const MeshItems& items) {
    constexpr int kVersion = 2;
    // The text of more items than these may need a wider size field.
    constexpr int kItemsForUsualField = 1'000'000;
    // The width has to be chosen before the data is written. Ten digits hold the largest 32-bit
    // size, 2147483647, above which WriteChunk fails anyway.
    constexpr int kWideSizeDigits = 10;
    // Widening the first operand makes the whole sum 64-bit, so three large counts cannot overflow
    // it.
    const bool large = std::int64_t{items.vertexCount} + items.uvCount + items.faceCount > kItemsForUsualField;
    // Must be set before the data is written, because WriteFace reads it.
    hasUvs_ = items.uvCount > 0;
    const auto writeData = [&] {
        WriteObjectHead(head);
        WriteList("World Vertices", items.vertexCount, items.vertices);
        hasUvs_ ? WriteList("Texture Vertices", items.uvCount, items.uvs)
                : WriteList("Texture Vertices", 1, [&] { WriteUv({}); });
        WriteList("Faces", items.faceCount, items.faces);
    };
    return WriteChunk("PolH", kVersion, head.parentId, writeData, large ? kWideSizeDigits : kSizeDigits);
}

void ChunkOutput::WriteVertex(const Vec3& point) {
    WritePoint("", point);
}

void ChunkOutput::WriteUv(const Uv& uv) {
    binary_ ? out_.Le<float>(uv.u, uv.v) : out_.Put('\n', Fixed(uv.u), ' ', Fixed(uv.v));
}

void ChunkOutput::WriteFace(std::array<Corner, 3> corners, int material) {
    auto& [a, b, c] = corners;
    // The corners came by value, so this leaves the caller's indexes alone.
    if (!hasUvs_) a.uv = b.uv = c.uv = 0;
    if (!binary_) {
        return out_.Put("\nFace verts 3 flags 0 mat ", material, "\n<", a.vertex, ',', a.uv, "> <", b.vertex, ',', b.uv,
                        "> <", c.vertex, ',', c.uv, '>');
    }
    constexpr int kNoFlags = 0;
    out_.Le<std::uint8_t>(kNoFlags);
    // Corner count, then material, both 16-bit: the order in which ReadPolygon takes them after
    // the flags.
    out_.Le<std::uint16_t>(corners.size(), material);
    out_.Le<std::int32_t>(a.vertex, a.uv, b.vertex, b.uv, c.vertex, c.uv);
}

void ChunkOutput::WriteMat1(int meshId, int number, const tag_MATERIAL& material, std::string_view texturePath) {
    constexpr int kVersion = 5;
    // The angle is a char so that Put writes one byte; an int would come out as the text "90".
    constexpr char kPhong = 'p', kAutoFacet = 'a', kFacetAngle = 90;
    // An offset of 0 and a repeat of 1 leave the coordinates as they are, so any placement must
    // already be worked into them, as ApplyTexturePlacement does.
    constexpr float kExponent = 0, kOffset = 0, kRepeats = 1;
    const Rgb& color = material.diffuseColor;
    const float alpha = 1 - material.transparency;

    const auto writeBinary = [&] {
        out_.Le<std::uint16_t>(number);
        out_.Put(kPhong, kAutoFacet, kFacetAngle);
        out_.Le<float>(color.r, color.g, color.b, alpha, material.ambientFraction, material.specularFraction, kExponent,
                       material.refraction);
        // Without a texture the data simply ends here, which ReadMaps takes as no maps.
        if (texturePath.empty()) return;
        out_.Put("t:");
        out_.Le<std::uint8_t>(material.trueSpaceTextureFlags);
        WriteCountedText(texturePath);
        out_.Le<float>(kOffset, kOffset, kRepeats, kRepeats);
    };
    const auto writeAscii = [&] {
        out_.Print("\nmat# {}\nshader: phong  facet: auto90", number);
        out_.Print("\nrgb {},{},{}", Fixed(color.r), Fixed(color.g), Fixed(color.b));
        out_.Print("\nalpha {}  ka {}  ks {}  exp {}  ior {}", Fixed(alpha), Fixed(material.ambientFraction),
                   Fixed(material.specularFraction), Fixed(kExponent), Fixed(material.refraction));
        if (texturePath.empty()) return;
        // The path fills the rest of its line when read back, so a line break inside it would cut
        // it short.
        out_.Print("\ntexture: {}", OnOneLine(texturePath));
        out_.Print("\noffset {0},{0}  repeats {1},{1}  flags {2}", Fixed(kOffset), Fixed(kRepeats),
                   int{material.trueSpaceTextureFlags});
    };
    WriteChunk("Mat1", kVersion, meshId, [&] { binary_ ? writeBinary() : writeAscii(); });
}

void ChunkOutput::WriteHidn(int meshId) {
    constexpr int kVersion = 1;
    WriteChunk("Hidn", kVersion, meshId, [&] { out_.Le<std::uint16_t>(kHiddenFlag); });
}

int ChunkOutput::WriteChunk(std::string_view type, int minor, int parentId, const std::function<void()>& writeData,
                            int sizeDigits) {
    // The size is still 0 here and merely reserves the field.
    WriteChunkHeader({.type = type, .minor = minor, .id = ++lastId_, .parentId = parentId}, sizeDigits);
    const std::uint64_t start = out_.position();
    writeData();

    // The text size also counts one line feed beyond the data, in step with SkipChunk: data of a
    // line feed and "abc" is 4 bytes, and the size says 5.
    const std::uint64_t size = out_.position() - start + (binary_ ? 0 : 1);
    const std::string text = fmt::format("{:{}}", size, sizeDigits);
    // The patch overwrites in place, so a number wider than its field would run into the text
    // before it.
    if (size > std::numeric_limits<std::int32_t>::max() || (!binary_ && std::ssize(text) > sizeDigits)) {
        out_.Fail();
    } else if (binary_) {
        // Both patches rely on the size being the last field of the header, right before the data.
        // A field added after it in WriteChunkHeader would be overwritten instead.
        out_.PatchLe<std::int32_t>(start - sizeof(std::int32_t), size);
    } else {
        out_.Patch(start - text.size(), AsBytes(text));
    }
    // This is the chunk's own id only as long as writeData writes no chunk itself.
    return lastId_;
}

void ChunkOutput::WriteChunkHeader(const tag_TS_CHUNK_HEADER& header, int sizeDigits) {
    if (!binary_) {
        // Gives lines such as "PolH V0.02 Id 1 Parent 0 Size", with the size padded on the left to
        // its full width so that there is room for the patch.
        return out_.Print("\n{} V{}.{:02} Id {} Parent {} Size {:{}}", header.type, header.major, header.minor,
                          header.id, header.parentId, header.size, sizeDigits);
    }
    out_.Put(header.type);
    out_.Le<std::uint16_t>(header.major, header.minor);
    out_.Le<std::int32_t>(header.id, header.parentId, header.size);
}

void ChunkOutput::WriteObjectHead(const ObjectHead& head) {
    if (binary_) {
        out_.Le<std::uint16_t>(head.duplicateCount);
        WriteCountedText(head.name);
    } else {
        out_.Put("\nName ", head.name);
        // The count follows the last comma, where ReadPlacementLines looks for it; a count of 0 is
        // left out.
        if (head.duplicateCount != 0) out_.Put(", ", head.duplicateCount);
    }
    WritePoint("center ", head.axes.center);
    WritePoint("x axis ", head.axes.axes[0]);
    WritePoint("y axis ", head.axes.axes[1]);
    WritePoint("z axis ", head.axes.axes[2]);

    // A default Matrix4 is the identity. As no other placement is written, the vertices must
    // already be in their final position.
    const Matrix4 identity;
    if (binary_) {
        // The binary form leaves out the fourth row, which the text form below does write.
        for (const auto& [a, b, c, d] : std::span(identity.rows).first<3>()) out_.Le<float>(a, b, c, d);
        return;
    }
    out_.Put("\nTransform");
    for (const auto& [a, b, c, d] : identity.rows)
        out_.Put('\n', Fixed(a), ' ', Fixed(b), ' ', Fixed(c), ' ', Fixed(d));
}

void ChunkOutput::WriteList(std::string_view title, int count, const std::function<void()>& writeItems) {
    binary_ ? out_.Le<std::int32_t>(count) : out_.Put('\n', title, ' ', count);
    // The callback must write exactly as many items as the count says, for nothing here checks it.
    if (count > 0) writeItems();
}

void ChunkOutput::WriteCountedText(std::string_view text) {
    // ReadName takes the length as a signed 16-bit number, so 32767 bytes is the limit.
    if (text.size() > std::numeric_limits<std::int16_t>::max()) out_.Fail();
    out_.Le<std::int16_t>(text.size());
    out_.Put(text);
}

void ChunkOutput::WritePoint(std::string_view label, const Vec3& p) {
    // The label appears in the text form alone; the binary form tells points apart by their order.
    binary_ ? out_.Le<float>(p.x, p.y, p.z) : out_.Put('\n', label, Fixed(p.x), ' ', Fixed(p.y), ' ', Fixed(p.z));
}

}  // namespace tsrn::truespace
