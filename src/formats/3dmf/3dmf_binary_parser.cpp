// In the binary form an object is a 32-bit code, a 32-bit size and that many bytes, unpadded and in either byte order.
#include "core/state.h"
#include "formats/3dmf/3dmf_scene.h"
#include "io/byte_reader.h"
#include "io/read_progress.h"

namespace tsrn::metafile {
namespace {

constexpr std::size_t kWordSize = 4;
constexpr std::size_t kPointSize = 3 * kWordSize;

struct Chunk {
    Object type;
    ByteReader data;
};

// Moves `in` past the whole object, so a caller may ignore `data` and still find the next one.
// Empty when fewer than eight bytes are left.
std::optional<Chunk> ReadObjectHeader(ByteReader& in) {
    if (!in.Holds(2, kWordSize)) return std::nullopt;
    const Object type = ObjectWithCode(in.U32());
    return Chunk{type, in.Sub(in.U32())};
}

Vec3f ReadPoint(ByteReader& in) {
    // Braces evaluate their items from left to right, which keeps x, y and z in file order;
    // function arguments would not promise that.
    return {in.F32(), in.F32(), in.F32()};
}

/// The limits of u and v that follow a primitive's points. Every primitive is built whole.
std::size_t ParameterLimitCount(Object type) {
    constexpr std::size_t kLimitsOfU = 2, kLimitsOfUAndV = 4;
    switch (type) {
        case Object::Ellipse: return kLimitsOfU;
        case Object::Cone:
        case Object::Cylinder:
        case Object::Disk:
        case Object::Ellipsoid: return kLimitsOfUAndV;
        default: return 0;
    }
}

// Walks the tree of objects and fills the scene. Each one is opened with `BeginObject`, its data
// goes to whatever the scene then has open, and `EndObject` closes it.
class BinaryParser {
public:
    BinaryParser(TTsrnBase& state, const InputFile& file, Scene& scene)
        : state_(state), scene_(scene), progress_(state, file.bytes()) {}

    // The reader is a copy limited to one container's bytes, so a nested call cannot read into the
    // container's neighbours.
    void ParseObjects(ByteReader in) {
        while (!state_.Failed() && progress_.Continue(in.bytes().subspan(in.position()))) {
            const auto chunk = ReadObjectHeader(in);
            if (!chunk) return;
            // Skipped before `BeginObject`, so that no `EndObject` is owed.
            if (chunk->type == Object::Unknown) continue;
            // Each level of containers is a further call of `ParseObjects`, so this limit also
            // bounds the stack.
            if (scene_.depth() == kMaxObjectDepth) return state_.RaiseError();
            scene_.BeginObject(chunk->type);
            // The header's eight bytes were checked, so only a size that reaches beyond the
            // container can overrun. That is an error for geometry and attributes; other objects
            // go on with what there is.
            if (in.overran() && (IsGeometry(chunk->type) || scene_.OpenAttributes())) return state_.RaiseError();
            if (chunk->type == Object::Container || chunk->type == Object::BeginGroup) {
                ParseObjects(chunk->data);
            } else if (scene_.depth() > 1 && !ParseData(chunk->type, chunk->data)) {
                state_.RaiseError();
            }
            // Runs after a failure too, which keeps begin and end paired; the loop's condition
            // then stops every level.
            scene_.EndObject();
        }
    }

private:
    /// An object of fixed layout and the wrong size keeps its defaults; one whose counts do not fit is an error.
    bool ParseData(Object type, ByteReader in) {
        switch (type) {
            // A wrong size makes the left side true, which skips the reading and still counts as
            // success.
            case Object::Line: return in.size() != 2 * kPointSize || ReadPoints(in, 2);
            case Object::Triangle: return in.size() != 3 * kPointSize || ReadPoints(in, 3);
            case Object::PolyLine:
            // A count and whole points leave a remainder of 4: three points take 4 + 36 = 40
            // bytes, and 40 % 12 is 4. With another remainder nothing is read.
            case Object::Polygon: return in.size() % kPointSize != kWordSize || ReadPoints(in, in.U32());
            case Object::Mesh: return in.size() <= kWordSize || ParseMesh(in);
            case Object::TriMesh: return ParseTriMesh(in);
            case Object::Caps: ParseCaps(in); return true;
            default: break;
        }
        const std::span<Vec3f> points = scene_.OpenPoints();
        // The limits count towards the size but are not read. A cone with four open points would
        // need 48 + 16 = 64 bytes.
        if (in.size() == points.size() * kPointSize + ParameterLimitCount(type) * kWordSize) {
            for (Vec3f& point : points) point = ReadPoint(in);
        }
        if (tag_3DMF_ATTRIBUTES* attributes = scene_.OpenAttributes()) ParseAttribute(type, in, *attributes);
        return true;
    }

    // The size decides what the data can be: 12 bytes are a colour, 4 a number or state. With
    // another size the attributes stay as they are.
    static void ParseAttribute(Object type, ByteReader in, tag_3DMF_ATTRIBUTES& attributes) {
        if (in.size() == kPointSize) {
            if (Rgb* color = ColorSetBy(type, attributes)) *color = {in.F32(), in.F32(), in.F32()};
        } else if (in.size() == kWordSize) {
            if (float* number = NumberSetBy(type, attributes)) *number = in.F32();
            // The single word can be read only once, so this relies on `NumberSetBy` giving no
            // field for `HighlightState`.
            if (type == Object::HighlightState) attributes.highlightState = in.U32();
        }
    }

    void ParseCaps(ByteReader in) {
        constexpr std::uint32_t kTop = 1, kBottom = 2;
        tag_3DMF_OBJECT* shape = scene_.CappedShape();
        if (!shape || in.size() != kWordSize) return;
        const std::uint32_t caps = in.U32();
        // Compares whole values, not bits: 3 sets both caps, while 0 or 5 clears both.
        shape->topCap = caps == kTop || caps == (kTop | kBottom);
        shape->bottomCap = caps == kBottom || caps == (kTop | kBottom);
    }

    bool ParseMesh(ByteReader in) {
        if (!ReadPoints(in, in.U32())) return false;
        const auto [faceCount, contourCount] = in.Read<std::uint32_t, 2>();
        // The sum of two 32-bit counts may need 33 bits. Stopping at an overrun keeps a huge count
        // from looping on after the data has ended.
        for (std::uint64_t left = std::uint64_t{faceCount} + contourCount; left > 0 && !in.overran(); --left) {
            // A negative count starts the contour of a hole, which is passed over.
            const std::int64_t count = in.I32();
            // Contours of fewer than three corners are passed over as well. A count of -4 skips 16
            // bytes; 64 bits let `abs` take the lowest 32-bit value too.
            if (count < 3) {
                in.Skip(std::abs(count) * kWordSize);
            } else {
                // Each face goes into the list as its corner count followed by its indices, so a
                // triangle adds four numbers.
                scene_.indices.push_back(static_cast<int>(count));
                if (!ReadIndices(in, count, kWordSize)) return false;
            }
        }
        return !in.overran();
    }

    bool ParseTriMesh(ByteReader in) {
        constexpr std::size_t kBoundingBoxSize = 2 * kPointSize + kWordSize;
        const auto [triangles, triangleAttributes, edges, edgeAttributes, points, pointAttributes] =
            in.Read<std::uint32_t, 6>();
        // Six counts with nothing after them are accepted, and no geometry is added.
        if (in.atEnd()) return true;
        // The width of an index depends on the number of points. The product is taken in 64 bits,
        // since three times a 32-bit count may not fit in 32.
        if (!ReadIndices(in, std::int64_t{3} * triangles, TriMeshIndexSize(points))) return false;

        // The points are found from the end: eight of them and the bounding box take 96 + 28 = 124
        // bytes.
        const std::size_t tail = points * kPointSize + kBoundingBoxSize;
        // Without edges the points must follow the triangles directly. With edges there must be
        // something in between, which is skipped unread.
        if (edges == 0 ? in.remaining() != tail : in.remaining() <= tail) return false;
        in.Skip(in.remaining() - tail);
        return ReadPoints(in, points);
    }

    bool ReadPoints(ByteReader& in, std::int64_t count) {
        // Checked before the loop, so a false count from the file cannot make the list grow.
        if (!in.Holds(count, kPointSize)) return false;
        while (count-- > 0) scene_.points.push_back(ReadPoint(in));
        return true;
    }

    bool ReadIndices(ByteReader& in, std::int64_t count, std::size_t size) {
        if (!in.Holds(count, size)) return false;
        while (count-- > 0) scene_.indices.push_back(size == 1 ? in.U8() : size == 2 ? in.U16() : in.I32());
        return true;
    }

    TTsrnBase& state_;
    Scene& scene_;
    ReadProgress progress_;
};

}  // namespace

void ParseBinary(TTsrnBase& state, const InputFile& file, ByteOrder order, Scene& scene) {
    constexpr std::size_t kHeaderSize = 16;
    ByteReader in(file.bytes(), order);
    const auto header = ReadObjectHeader(in);
    // A file that does not start with a 16-byte header leaves the scene untouched and raises no
    // error here.
    if (!header || header->type != Object::Header || header->data.size() != kHeaderSize) return;
    // `in` already stands behind the header, so the walk starts at the first object after it.
    BinaryParser(state, file, scene).ParseObjects(in);
}

}  // namespace tsrn::metafile
