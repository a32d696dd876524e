/*
 * Reads the binary form of a trueSpace file into the same Scene that the text parser fills.
 * ParseBinary skips the file header, then reads chunk heads one after another and gives each
 * chunk's data its own bounded reader, so a misread inside one chunk cannot shift the next head.
 * The helpers read fields strictly in file order, and where a check is made for data that ran out,
 * it comes after the reads, through overran().
 */
#include "formats/truespace/truespace_scene.h"
#include "io/byte_reader.h"
#include "io/read_progress.h"

namespace tsrn::truespace {
namespace {

Vec3 ReadPoint(ByteReader& in) {
    return {in.F32(), in.F32(), in.F32()};
}

Uv ReadUv(ByteReader& in) {
    return {in.F32(), in.F32()};
}

std::string_view ReadName(ByteReader& in) {
    return in.PaddedText(std::max<int>(in.I16(), 0));
}

// The order of the reads is the format: it matches what ChunkOutput::WriteObjectHead puts out,
// apart from the matrix, which ReadMesh reads.
Object ReadObjectHead(ByteReader& in, const tag_TS_CHUNK_HEADER& header, bool isGroup) {
    Object object{.id = header.id, .parentId = header.parentId, .isGroup = isGroup};
    object.duplicateCount = in.I16();
    object.name = ReadName(in);
    object.axes.center = ReadPoint(in);
    for (Vec3& axis : object.axes.axes) axis = ReadPoint(in);
    return object;
}

/// Reads a count and that many items, or as many as there are.
template <class ReadItem>
void ReadList(ByteReader& in, ReadItem readItem) {
    // A negative count reads nothing, and one that is too high stops once the data has run out.
    for (int left = in.I32(); left > 0 && !in.overran(); --left) readItem();
}

void ReadPolygon(ByteReader& in, Object& mesh) {
    Polygon polygon{.hole = (in.U8() & kHoleFlag) != 0};
    polygon.cornerCount = std::max<int>(in.I16(), 0);
    // A hole stores no material number. Reading one anyway would take two bytes from its first
    // corner: a triangle takes 1 + 2 + 2 + 24 = 29 bytes, a hole with three corners 27.
    if (!polygon.hole) polygon.material = in.U16();
    for (int k = 0; k < polygon.cornerCount && !in.overran(); ++k) mesh.corners.push_back({in.I32(), in.I32()});
    // Unlike in the text form, holes are kept along with their corners, marked by their flag.
    mesh.polygons.push_back(polygon);
}

void ReadMesh(ByteReader& in, const tag_TS_CHUNK_HEADER& header, Scene& scene) {
    Object mesh = ReadObjectHead(in, header, false);
    // The file holds three rows of four floats, 48 bytes; the last row keeps the value that
    // Matrix4 starts with.
    for (int row = 0; row < 3; ++row) {
        for (double& value : mesh.placement[row]) value = in.F32();
    }
    ReadList(in, [&] { mesh.vertices.push_back(ReadPoint(in)); });
    ReadList(in, [&] { mesh.uvs.push_back(ReadUv(in)); });
    ReadList(in, [&] { ReadPolygon(in, mesh); });
    if (!in.overran()) scene.objects.push_back(std::move(mesh));
}

// Takes the reader by value, so the look ahead does not move the caller's reader.
bool StartsWithMap(ByteReader in) {
    const std::string_view code = in.Text(2);
    return code == "e:" || code == "t:" || code == "b:";
}

void ReadMaps(ByteReader& in, tag_TS_MATERIAL& material) {
    constexpr std::size_t kBumpSettingsSize = 20;
    while (!in.atEnd()) {
        const std::string_view code = in.Text(2);
        const std::uint8_t flags = in.U8();
        const std::string_view path = ReadName(in);
        // A "t:" map without room for its offset and repeats fails this test and the two below, so
        // reading ends there and the material keeps no texture from it.
        if (code == "t:" && in.Holds(2, sizeof(Uv))) {
            material.textureFlags = flags;
            material.texture = path;
            material.offset = ReadUv(in);
            material.repeats = ReadUv(in);
        } else if (code == "b:") {
            in.Skip(kBumpSettingsSize);
        } else if (code != "e:") {
            // The length of an unknown map cannot be told, so nothing after it can be found.
            return;
        }
    }
}

void ReadMaterial(ByteReader& in, const tag_TS_CHUNK_HEADER& header, int groupId, Scene& scene) {
    constexpr int kVersionWithExtraValue = 8;
    tag_TS_MATERIAL material{.ownerId = header.parentId, .groupId = groupId};
    material.number = in.U16();
    material.shading = in.Read<std::int8_t, 3>();
    material.color = {in.F32(), in.F32(), in.F32()};
    // Listed in file order, which must not change.
    for (float* value :
         {&material.alpha, &material.ambient, &material.specular, &material.exponent, &material.refraction}) {
        *value = in.F32();
    }
    if (in.overran()) return;
    // Not every program writes that value.
    if (header.minor == kVersionWithExtraValue && !StartsWithMap(in)) in.Skip(sizeof(float));
    ReadMaps(in, material);
    scene.materials.push_back(std::move(material));
}

}  // namespace

Scene ParseBinary(TTsrnBase& state, const InputFile& file) {
    constexpr std::size_t kTypeSize = 4;
    Scene scene;
    ReadProgress progress(state, file.bytes());
    ByteReader in(file.bytes(), ByteOrder::little);
    in.Skip(kFileHeaderSize);
    int groupId = 0;
    while (progress.Continue(in.position())) {
        // A head takes 20 bytes. Trimming turns "END " into "END", the form in which the text
        // parser passes types to KindOf.
        const tag_TS_CHUNK_HEADER header{
            TrimRight(in.Text(kTypeSize)), in.U16(), in.U16(), in.I32(), in.I32(), in.I32()};
        if (in.overran()) break;
        ByteReader data = in.Sub(std::max(header.size, 0));
        switch (KindOf(header)) {
            case ChunkKind::Group: scene.objects.push_back(ReadObjectHead(data, header, true)); break;
            case ChunkKind::Mesh:
                // Set before the materials that follow this mesh are read, since they take their
                // group from it.
                groupId = header.parentId;
                ReadMesh(data, header, scene);
                break;
            case ChunkKind::Material: ReadMaterial(data, header, groupId, scene); break;
            case ChunkKind::Hidden:
                if (data.U16() & kHiddenFlag) scene.hiddenIds.insert(header.parentId);
                break;
            case ChunkKind::End: return scene;
            case ChunkKind::Other: break;
        }
    }
    return scene;
}

}  // namespace tsrn::truespace
