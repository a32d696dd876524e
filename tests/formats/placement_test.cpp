// A unit cube, written by each format's own rules, under the scales that the format can give it.
#include <fmt/format.h>

#include "formats/kmz/zip_archive.h"
#include "io/output_file.h"
#include "lightwave/lightwave_files.h"
#include "support/dae_text.h"
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/string_sink.h"

namespace tsrn::test {
namespace {

using fmt::format;
using std::string;
using Scale = std::array<float, 3>;

// Each packs its list of values into a byte string, low byte first.
constexpr auto Words = LittleEndian<std::uint16_t>;
constexpr auto Ints = LittleEndian<int>;
constexpr auto Floats = LittleEndian<float>;

/// A placement within another.
struct Scales {
    Scale outer;
    Scale inner;

    // For formats where one matrix has to hold both. Scales along the same axes multiply axis by
    // axis, so {-1, -2, 1} around {3, 1, -1} is {-3, -2, -1}.
    Scale both() const { return {outer[0] * inner[0], outer[1] * inner[1], outer[2] * inner[2]}; }
};

string Text(const Scale& s, std::string_view separator = " ") {
    return format("{}", fmt::join(s, separator));
}

/// Calls `write` with the number and the coordinates of each corner.
template <class Write>
string ForCorners(Write write) {
    string text;
    // Bit 0 of the number is x, bit 1 is y and bit 2 is z, so corner 6 is 0 1 1.
    for (int i = 0; i < 8; ++i) text += write(i, float(i & 1), float(i >> 1 & 1), float(i >> 2));
    return text;
}

/// Seen from outside they run anticlockwise in right-handed axes, and clockwise in left-handed ones.
constexpr int kSides[][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};

// Joins what `write` gives for the four corners of each side, in the order of kSides. A format
// that wants the other direction reverses the corners in its own pattern.
template <class Write>
string ForSides(Write write) {
    string text;
    for (const auto& [a, b, c, d] : kSides) text += write(a, b, c, d);
    return text;
}

// Cuts each side from its first corner to its third. Both halves keep the side's direction: 0 2 3
// 1 gives 0 2 3 and 0 3 1.
template <class Write>
string ForTriangles(Write write) {
    return ForSides([&](int a, int b, int c, int d) { return write(a, b, c) + write(a, c, d); });
}

/// Patterns take a corner's number from `first`, then x, y, z; or a side's four corners.
string Corners(const string& pattern, int first = 0) {
    // Arguments that a pattern does not name are ignored, so {1} {2} {3} writes a corner without
    // its number. The pattern is no compile-time constant, hence fmt::runtime.
    return ForCorners(
        [&](int i, float x, float y, float z) { return format(fmt::runtime(pattern), i + first, x, y, z); });
}
// The normals point from the cube's centre through its corners: 0 and 1 become -1 and 1, so corner
// 6 gets -1 1 1. They are not of unit length.
string Normals(const string& pattern) {
    return ForCorners([&](int i, float x, float y, float z) {
        return format(fmt::runtime(pattern), i, 2 * x - 1, 2 * y - 1, 2 * z - 1);
    });
}
string Sides(const string& pattern, int first = 0) {
    return ForSides([&](int a, int b, int c, int d) {
        return format(fmt::runtime(pattern), a + first, b + first, c + first, d + first);
    });
}
string Triangles(const string& pattern) {
    return ForTriangles([&](int a, int b, int c) { return format(fmt::runtime(pattern), a, b, c); });
}
// For formats that repeat the coordinates in each face instead of numbering the corners.
string Position(int corner) {
    return format("{} {} {}", corner & 1, corner >> 1 & 1, corner >> 2);
}

// Puts the cube in block C, C in block D under the inner scale, and D in the drawing under the
// outer one. The text in `more` follows that last insert directly, so its groups belong to it.
string DxfFile(const string& cube, const Scales& s, const string& more = "") {
    const auto insert = [](const char* block, const Scale& v) {
        return format("0 INSERT 8 A 2 {} 41 {} 42 {} 43 {} ", block, v[0], v[1], v[2]);
    };
    // Block C has its base point at x = 7, so the cube ends up away from the origin.
    string file = "0 SECTION 2 BLOCKS 0 BLOCK 2 C 10 7 " + cube + "0 ENDBLK 0 BLOCK 2 D " + insert("C", s.inner) +
                  "0 ENDBLK 0 ENDSEC 0 SECTION 2 ENTITIES " + insert("D", s.outer) + more + "0 ENDSEC 0 EOF ";
    // DXF wants each group code and each value on a line of its own, so no value here may contain
    // a blank.
    std::ranges::replace(file, ' ', '\n');
    return file;
}
// Flag 64 makes the polyline a polyface mesh: vertices flagged 192 are positions, and those
// flagged 128 are faces that name positions counted from 1.
string DxfPolyface(const Scales& s) {
    return DxfFile("0 POLYLINE 8 A 66 1 70 64 " + Corners("0 VERTEX 8 A 70 192 10 {1} 20 {2} 30 {3} ") +
                       Sides("0 VERTEX 8 A 70 128 71 {} 72 {} 73 {} 74 {} ", 1) + "0 SEQEND ",
                   s);
}
/// Its lid is two triangles, and it is inserted from below.
string DxfFaces(const Scales& s) {
    const auto face = [](std::array<int, 4> corners) {
        string groups = "0 3DFACE 8 A ";
        // Corner k has its x, y and z in groups 10 + k, 20 + k and 30 + k.
        for (int k = 0; k < 4; ++k)
            groups += format("1{0} {1} 2{0} {2} 3{0} {3} ", k, corners[k] & 1, corners[k] >> 1 & 1, corners[k] >> 2);
        return groups;
    };
    const auto side = [&](int a, int b, int c, int d) {
        // Only the side at z = 1 begins with corner 4. A 3DFACE has four corners, so each triangle
        // repeats its last one.
        return a == 4 ? face({a, b, c, c}) + face({a, c, d, d}) : face({a, b, c, d});
    };
    // An extrusion direction of 0 0 -1 gives the insert a half turn about the y axis: x and z both
    // change sign, which is no mirroring.
    return DxfFile(ForSides(side), s, "210 0 220 0 230 -1 ");
}

// The length includes the six bytes of the id and of the length itself, so a chunk without data
// states 6. Nested chunks must therefore be built from the inside out.
string Chunk(std::uint16_t id, const string& data) {
    return Words({id}) + Ints({static_cast<int>(data.size() + 6)}) + data;
}
// `frameX` is the x axis of the frame stored with the mesh, and -1 makes that frame left-handed.
// Such a frame is tried with the faces stored in either direction, and both must come out facing
// outward.
string Studio(const Scales& s, float frameX, bool storedInsideOut) {
    const string points = ForCorners([](int, float x, float y, float z) { return Floats({x, y, z}); });
    const string faces = ForTriangles([&](std::uint16_t a, std::uint16_t b, std::uint16_t c) {
        return storedInsideOut ? Words({c, b, a, 0}) : Words({a, b, c, 0});
    });
    const string mesh = Chunk(0x4110, Words({8}) + points) +
                        Chunk(0x4160, Floats({frameX, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0})) +
                        Chunk(0x4120, Words({12}) + faces);
    // Parent 0xFFFF marks a root, and other values are the number of a node. The scale track has a
    // single key at frame 0.
    const auto node = [](const string& name, std::uint16_t parent, const Scale& v) {
        return Chunk(0xB002, Chunk(0xB010, name + '\0' + Words({0, 0, parent})) +
                                 Chunk(0xB022, Words({0, 0, 0, 0, 0, 1, 0, 0, 0, 0}) + Floats({v[0], v[1], v[2]})));
    };
    // The dummy only carries the outer scale down to C. It has to come first, because C names its
    // parent as node 0.
    return Chunk(0x4D4D, Chunk(0x3D3D, Chunk(0x4000, string("C") + '\0' + Chunk(0x4100, mesh))) +
                             Chunk(0xB000, node("$$$DUMMY", 0xFFFF, s.outer) + node("C", 0, s.inner)));
}

/// Its polygons run clockwise.
string TrueSpaceText(const Scales& s) {
    // The object has one matrix, so it takes the product of both scales. Each corner is a pair of
    // vertex and texture vertex, and the pattern lists the corners from last to first.
    const auto [x, y, z] = s.both();
    return format(
        "Caligari V00.01ALH             \nPolH V0.08 Id 1 Parent 0 Size 0\nName C\nTransform\n"
        "{} 0 0 0\n0 {} 0 0\n0 0 {} 0\n0 0 0 1\nWorld Vertices 8\n{}Texture Vertices 1\n0 0\nFaces 6\n{}",
        x, y, z, Corners("{1} {2} {3}\n"), Sides("Face verts 4 flags 0 mat 0\n<{3},0> <{2},0> <{1},0> <{0},0>\n"));
}
string TrueSpaceBinary(const Scales& s) {
    const auto [x, y, z] = s.both();
    // Built before the header, which states its size in bytes. The matrix has three rows where the
    // text form has four, and d, c, b, a reverses the sides here as well.
    const string mesh =
        Words({0, 1}) + "C" + Floats({0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1}) +
        Floats({x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0}) + Ints({8}) +
        ForCorners([](int, float u, float v, float w) { return Floats({u, v, w}); }) + Ints({1, 0, 0, 6}) +
        ForSides([](int a, int b, int c, int d) { return '\0' + Words({4, 0}) + Ints({d, 0, c, 0, b, 0, a, 0}); });
    return "Caligari V00.01BLH             \nPolH" + Words({0, 2}) + Ints({1, 0, static_cast<int>(mesh.size())}) + mesh;
}

string Rtg(const Scales& s) {
    const auto [x, y, z] = s.both();
    return format(
        "HEADER_TITLE Alias Rtg Output\nNUMBER_OF_OBJECTS 1\nHIERARCHY_LIST\n0 P C\nltm0: {} 0 0 0\n"
        "ltm1: 0 {} 0 0\nltm2: 0 0 {} 0\nltm3: 0 0 0 1\nEND_HIERARCHY_LIST\n"
        "OBJECT_START C v8 p6\nVERTEX local\n{}POLYGON\n{}OBJECT_END\n",
        x, y, z, Corners("{1} {2} {3}\n"), Sides("v {} {} {} {}\n"));
}

string RealiMation(const Scales& s) {
    const auto head = [](const string& keyword, int id) { return '"' + keyword + '"' + Ints({id, 0}); };
    const auto instance = [&](int id, int object, const Scale& v) {
        return head("INSTANCE", id) + Ints({1, 1, object, 0, 0, 0, 0}) +
               Floats({v[0], 0, 0, 0, 0, v[1], 0, 0, 0, 0, v[2], 0}) + string(36, '\0');
    };
    const string polygons = ForSides([](int a, int b, int c, int d) {
        string polygon = Ints({0, 4});
        for (const int corner : {a, b, c, d}) polygon += Ints({corner, 0, 0, 0, 0, 0});
        return polygon + Ints({0});
    });
    // Object 10 is the cube, and object 11 has no corners of its own. Instance 1 places object 11
    // under the outer scale, and instance 2 places object 10 under the inner one.
    return R"("Reality_Database""B"II)" + Ints({1812, 17, 2}) + R"("C")" + head("OBJECT", 10) + Ints({8}) +
           ForCorners([](int, float x, float y, float z) { return Floats({x, y, z}); }) + Ints({6}) + polygons +
           Ints({1}) + string(44, '\0') + Ints({0}) + head("OBJECT", 11) + Ints({0, 0, 0, 1, 2}) +
           instance(1, 11, s.outer) + instance(2, 10, s.inner) + head("VIEW", 1) + string(56, '\0') + Ints({1, 1});
}

string MetafileBox(const Scales& s) {
    // Three edge vectors and a corner give the box, with no transform, so a negative scale arrives
    // as an edge that points the other way.
    const auto [x, y, z] = s.both();
    return format("3DMetafile ( 1 0 Normal toc> )\nContainer ( Box ( {} 0 0  0 {} 0  0 0 {}  0 0 0 ) )", x, y, z);
}

string Xgl(const Scales& s) {
    // Points and normals are numbered alike, so both references of a face corner are the same
    // number.
    return format(
        "<WORLD><OBJECT><TRANSFORM><SCALE>{}</SCALE></TRANSFORM><OBJECT><TRANSFORM><SCALE>{}</SCALE>"
        "</TRANSFORM><MESH>{}{}{}</MESH></OBJECT></OBJECT></WORLD>",
        Text(s.outer, ","), Text(s.inner, ","), Corners("<P ID='{}'>{},{},{}</P>"), Normals("<N ID='{}'>{},{},{}</N>"),
        Triangles("<F><FV1><PREF>{0}</PREF><NREF>{0}</NREF></FV1><FV2><PREF>{1}</PREF><NREF>{1}</NREF></FV2>"
                  "<FV3><PREF>{2}</PREF><NREF>{2}</NREF></FV3></F>"));
}

string Lightscape(const Scales& s) {
    const auto instance = [](const char* block, const Scale& v) {
        return format(
            "Entity:\nLayer: A\nInstance:\nBlock: {}\nMatrix: {} 0 0 0\n0 {} 0 0\n0 0 {} 0\n0 0 0 1\n"
            "Flags: 0x0\nFlags: 0x0\n",
            block, v[0], v[1], v[2]);
    };
    const string polygons = ForSides([](int a, int b, int c, int d) {
        return format("Entity:\nLayer: A\nPolygon:\nPnt1: {}\nPnt2: {}\nPnt3: {}\nPnt4: {}\n", Position(a), Position(b),
                      Position(c), Position(d));
    });
    // Blocks nest as in DxfFile: D holds C under the inner scale, and the entity behind the
    // table's end places D under the outer one.
    return "Lightscape Prep (V6)\nLightscape Block Table (V5)\nBlock: C\n" + polygons + "Block: D\n" +
           instance("C", s.inner) + "Table End\n" + instance("D", s.outer);
}

string Collada(const Scales& s) {
    // The Triangles of this file hides the one that writes the element, hence test::. Each corner
    // number stands twice, once for the position and once for the normal.
    const string mesh = Source("p", 8, 3, Corners("{1} {2} {3} ")) + Source("n", 8, 3, Normals("{1} {2} {3} ")) +
                        R"(<vertices id="v"><input semantic="POSITION" source="#p"/></vertices>)" +
                        test::Triangles(12, Triangles("{0} {0} {1} {1} {2} {2} "), "", kVertexInput + kNormalInput);
    const string inner = Element("node", Element("scale", Text(s.inner)) + R"(<instance_geometry url="#g"/>)");
    return Document(Element("library_geometries", Element("geometry", Element("mesh", mesh), R"(id="g")")) +
                        Scene(Element("node", Element("scale", Text(s.outer)) + inner)),
                    "<up_axis>Y_UP</up_axis>");
}

// The outer scale goes into the KML and the inner one into the model. KML has z up and the model
// has y up, so the outer y and z change places.
string Kmz(const Scales& s) {
    const string kml = format(
        "<kml><Folder><Placemark><Model><Scale><x>{}</x><y>{}</y><z>{}</z></Scale></Model></Placemark></Folder></kml>",
        s.outer[0], s.outer[2], s.outer[1]);
    string archive;
    OutputFile out(std::make_unique<StringSink>(archive));
    {
        // The writer puts its entries into `out`, so this block ends it before `out` is closed.
        ZipWriter zip(out, ZipWriter::Method::Store);
        zip.Add("doc.kml", [&](OutputFile& to) { to.Put(kml); });
        // The outer scale is 1 here, as it would otherwise count twice.
        zip.Add("m.dae", [&](OutputFile& to) { to.Put(Collada({{1, 1, 1}, s.inner})); });
    }
    out.Close();
    return archive;
}

// Doubled braces are how fmt prints a single one. A Separator keeps its scale to what is inside
// it, and -1 ends a side.
string Vrml1(const Scales& s) {
    return format(
        "#VRML V1.0 ascii\nSeparator {{ Scale {{ scaleFactor {} }} Separator {{ Transform {{ scaleFactor {} }} "
        "Coordinate3 {{ point [ {} ] }} IndexedFaceSet {{ coordIndex [ {} ] }} }} }}",
        Text(s.outer), Text(s.inner), Corners("{1} {2} {3}, "), Sides("{}, {}, {}, {}, -1, "));
}
// With ccw FALSE and the corners listed backwards, the two reversals cancel, and the normals still
// point outward.
string Vrml2(const Scales& s) {
    return format(
        "#VRML V2.0 utf8\nTransform {{ scale {} children Transform {{ scale {} children Shape {{ geometry "
        "IndexedFaceSet {{ ccw FALSE coord Coordinate {{ point [ {} ] }} normal Normal {{ vector [ {} ] }} "
        "coordIndex [ {} ] }} }} }} }}",
        Text(s.outer), Text(s.inner), Corners("{1} {2} {3}, "), Normals("{1} {2} {3}, "), Sides("{3} {2} {1} {0} -1 "));
}
// The inner scale serves as the size of the box, so some sizes are negative, such as -1 1 1, and
// must still give a box that faces outward.
string VrmlBox(const Scales& s) {
    return format("#VRML V2.0 utf8\nTransform {{ scale {} children Shape {{ geometry Box {{ size {} }} }} }}",
                  Text(s.outer), Text(s.inner));
}
// The default cross-section is a square from -1 to 1, hence the halves, and the spine gives the
// height. An inner scale of 1 1 4 becomes a spine up to 1 and a scale of 0.5 2, a block of 1 by 1
// by 4.
string VrmlExtrusion(const Scales& s) {
    return format(
        "#VRML V2.0 utf8\nTransform {{ scale {} children Shape {{ geometry Extrusion {{ "
        "spine [ 0 0 0, 0 {} 0 ] scale {} {} }} }} }}",
        Text(s.outer), s.inner[1], s.inner[0] / 2, s.inner[2] / 2);
}

const string kRwxCube = Corners("Vertex {1} {2} {3}\n") + Sides("Quad {} {} {} {}\n", 1);

// The transform ends after the vertices and before the quads, so the inner scale has to be applied
// to each vertex where it stands.
string RwxVertices(const Scales& s) {
    return format("ModelBegin\nScale {}\nClumpBegin\nTransformBegin\nScale {}\n{}TransformEnd\n{}ClumpEnd\nModelEnd\n",
                  Text(s.outer), Text(s.inner), Corners("Vertex {1} {2} {3}\n"), Sides("Quad {} {} {} {}\n", 1));
}
string RwxBlock(const Scales& s) {
    return format("ModelBegin\nClumpBegin\nScale {}\nClumpBegin\nScale {}\nBlock 1 1 1\nClumpEnd\nClumpEnd\nModelEnd\n",
                  Text(s.outer), Text(s.inner));
}
// The inner scale belongs to the prototype and the outer one to the clump that uses it, so the two
// meet only at the instance.
string RwxPrototype(const Scales& s) {
    return format(
        "ModelBegin\nProtoBegin C\nScale {}\n{}ProtoEnd\nClumpBegin\nScale {}\nProtoInstance C\nClumpEnd\nModelEnd\n",
        Text(s.inner), kRwxCube, Text(s.outer));
}

// LightWave's axes are left-handed and its polygons run clockwise, so kSides serves as it is. A
// polygon is its number of corners followed by the corners.
string LightWaveMesh() {
    return Iff("PNTS", ForCorners([](int, float x, float y, float z) { return F4({x, y, z}); })) +
           Iff("POLS", "FACE" + ForSides([](std::uint16_t a, std::uint16_t b, std::uint16_t c, std::uint16_t d) {
                           return U2({4, a, b, c, d});
                       }));
}
string Modo(const Scales& s) {
    const auto item = [](const string& type, int id, const string& data) {
        return Iff("ITEM", S0(type) + S0("") + I4({id}) + data);
    };
    const auto link = [](const string& graph, int target) { return Sub("LINK", S0(graph) + I4({target, 0})); };
    // A scale is an item of its own, which names the item it acts on through its xfrmCore link.
    const auto scale = [&](int id, int owner, const Scale& v) {
        return item("scale", id,
                    link("xfrmCore", owner) + Sub("CHNS", S0("type") + S0("core")) +
                        Sub("CHNV", S0("scl") + U2({2, 3}) + S0("X") + F4({v[0]}) + S0("Y") + F4({v[1]}) + S0("Z") +
                                        F4({v[2]})));
    };
    // The z of the normals is turned round while the points keep theirs: corner 0 gets -1 -1 1.
    const string normals = ForCorners(
        [](std::uint16_t i, float x, float y, float z) { return U2({i}) + F4({2 * x - 1, 2 * y - 1, 1 - 2 * z}); });
    // Mesh 3 has locator 4 as its parent. Scale 5 acts on the mesh and scale 6 on the locator,
    // which makes them the inner and the outer one.
    return Iff("FORM", "LXOB" +
                           Iff("LAYR", string(16, '\0') + S0("C") + U2({0xFFFF}) + string(44, '\0') + I4({3, 0, 0})) +
                           LightWaveMesh() + Iff("VMAP", "NORM" + U2({3}) + S0("n") + normals) +
                           item("mesh", 3, link("parent", 4)) + item("groupLocator", 4, link("parent", 0)) +
                           scale(5, 3, s.inner) + scale(6, 4, s.outer));
}

// Tells whether a file brings a normal for each corner, which can then be checked exactly, or
// leaves the normals to the reader.
enum class Has { FlatFaces, CornerNormals };

const struct {
    const char* name;
    int format;
    // Takes both scales and returns the whole file. A lambda fits here only if it captures
    // nothing.
    string (*write)(const Scales&);
    Has has = Has::FlatFaces;
} kPlacingReaders[] = {
    {"polyface.dxf", TSRN_READ_DXF, DxfPolyface},
    {"faces.dxf", TSRN_READ_DXF, DxfFaces},
    {"plain.3ds", TSRN_READ_3D_STUDIO, [](const Scales& s) { return Studio(s, 1, false); }},
    {"mirrored_frame.3ds", TSRN_READ_3D_STUDIO, [](const Scales& s) { return Studio(s, -1, false); }},
    {"mirrored_faces.3ds", TSRN_READ_3D_STUDIO, [](const Scales& s) { return Studio(s, -1, true); }},
    {"text.cob", TSRN_READ_TRUESPACE, TrueSpaceText},
    {"binary.cob", TSRN_READ_TRUESPACE, TrueSpaceBinary},
    {"a.rtg", TSRN_READ_MAYA_RTG, Rtg},
    {"a.rbs", TSRN_READ_REALIMATION, RealiMation},
    {"a.3dmf", TSRN_READ_3D_METAFILE, MetafileBox},
    {"a.xgl", TSRN_READ_XGL, Xgl, Has::CornerNormals},
    {"a.lp", TSRN_READ_LIGHTSCAPE, Lightscape},
    {"a.dae", TSRN_READ_COLLADA, Collada, Has::CornerNormals},
    {"a.kmz", TSRN_READ_KMZ, Kmz, Has::CornerNormals},
    {"one.wrl", TSRN_READ_VRML, Vrml1},
    {"two.wrl", TSRN_READ_VRML, Vrml2, Has::CornerNormals},
    {"box.wrl", TSRN_READ_VRML, VrmlBox},
    {"extrusion.wrl", TSRN_READ_VRML, VrmlExtrusion},
    {"vertices.rwx", TSRN_READ_RENDERWARE, RwxVertices},
    {"block.rwx", TSRN_READ_RENDERWARE, RwxBlock},
    {"prototype.rwx", TSRN_READ_RENDERWARE, RwxPrototype},
    {"a.lxo", TSRN_READ_MODO, Modo, Has::CornerNormals},
};

/// A cube's diagonal stays square to the plane that cuts its corner off, so it shrinks where the cube grows.
Direction CornerNormal(const Point& corner, const Bounds& box) {
    // Each part is 1 divided by the length of the side, with the sign of the end at which the
    // corner lies. A box of 1 by 2 by 4 gives 1, 0.5, 0.25 at its high corner, or 0.873, 0.436,
    // 0.218 at unit length. Mirroring needs no case of its own, as the signs come from where the
    // corner ended up. No side may be 0.
    Point n{};
    for (int axis = 0; axis < 3; ++axis) {
        const double side = box.high[axis] - box.low[axis];
        n[axis] = (corner[axis] - box.low[axis] > side / 2 ? 1 : -1) / side;
    }
    const double length = std::hypot(n[0], n[1], n[2]);
    return {float(n[0] / length), float(n[1] / length), float(n[2] / length)};
}

class Placement : public LibraryTest {
protected:
    // The KMZ file holds its outer scale in the KML, so the volume is right only if the reader
    // applies that placement.
    Placement() { Tsrn_WriteFlag(TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT, 1); }

    // Reads the file and tests the box as a whole, then each triangle and each corner. A failed
    // assertion leaves only this function, so the test goes on with the next format, and the
    // traces tell which one failed.
    void ExpectOutwardBox(int reader, const string& name, const string& bytes, double volume,
                          Has has = Has::FlatFaces) {
        // The direction must be right whether or not normals are aligned on reading.
        for (const int align : {0, 1}) {
            SCOPED_TRACE(name + (align ? ", aligned" : ""));
            Tsrn_WriteFlag(TSRN_OPTION_ALIGN_NORMALS_ON_READ, align);
            ASSERT_TRUE(Tsrn_Read(reader, WriteFile(name, bytes).c_str(), 1));
            const ModelSnapshot model = Snapshot();
            ASSERT_NEAR(model.volume(), volume, kTolerance);
            // The area vectors of a closed surface cancel, and one side of a unit cube turned
            // inward would leave a length of 2. A cube that is wholly inside out gives 0 as well,
            // so this shows only that the sides agree with each other.
            ASSERT_TRUE(Near(model.facing(), {0, 0, 0}));
            for (const Triangle& triangle : model.triangles) {
                const Point front = Geometry{.triangles = {triangle}}.facing();
                for (const auto& [position, uv, normal, color] : triangle) {
                    // A corner normal leans away from the triangle's front, so the two need only
                    // be less than a right angle apart.
                    ASSERT_GT(front[0] * normal[0] + front[1] * normal[1] + front[2] * normal[2], 0);
                    if (has == Has::CornerNormals) {
                        // The bounds are those of the model just read, so the check holds wherever
                        // the reader puts the cube.
                        ASSERT_TRUE(Near(normal, CornerNormal(position, model.bounds())));
                    }
                }
            }
        }
    }
};

TEST_F(Placement, ACubeFacesOutwardHoweverItIsMirrored) {
    constexpr Scale kPlain{1, 1, 1};
    // A box is mirrored when the product of its factors is negative: -1 1 -1 is only a half turn,
    // and two mirrorings in x undo each other. The last pair multiplies to -3 -2 -1, a mirrored
    // box of volume 6. Unequal sides also show up normals that were scaled like points.
    constexpr Scales kScales[] = {{kPlain, kPlain},         {kPlain, {-1, 1, 1}},     {{1, -1, 1}, kPlain},
                                  {kPlain, {-1, 1, -1}},    {{-1, 1, 1}, {-1, 1, 1}}, {{1, 2, 1}, {1, 1, 4}},
                                  {{-1, -2, 1}, {3, 1, -1}}};
    for (const Scales& scales : kScales) {
        SCOPED_TRACE(Text(scales.inner) + " in " + Text(scales.outer));
        // The sign is dropped from the volume, because a mirrored box must face outward too.
        const auto [x, y, z] = scales.both();
        for (const auto& [name, reader, write, has] : kPlacingReaders)
            ExpectOutwardBox(reader, name, write(scales), std::abs(x * y * z), has);
    }
}

TEST_F(Placement, APlainCubeFacesOutward) {
    const string grids = Corners("GRID,{},,{},{},{}\n", 1);
    const string metafile = "3DMetafile ( 1 0 Normal toc> )\n";
    // ForTriangles hands over no number, so the faces of a.asc are counted here.
    int face = 0;
    // sides.wrl turns one square into the other five sides. materials.obj gives each side a
    // material and so a layer of its own, and the cube closes only across layers. The rotation in
    // a.mdl changes neither volume nor facing.
    const struct {
        const char* name;
        int reader;
        string bytes;
    } cases[] = {
        {"quads.bdf", TSRN_READ_NASTRAN, grids + Sides("CQUAD4,1,1,{},{},{},{}\n", 1)},
        {"triangles.bdf", TSRN_READ_NASTRAN, grids + Sides("CTRIA3,1,1,{0},{1},{2}\nCTRIA3,1,1,{0},{2},{3}\n", 1)},
        {"a.dat", TSRN_READ_TECPLOT,
         "TITLE     = \"C\"\nVARIABLES = \"X\" \"Y\" \"Z\"\nZONE T=\"C\"\n Nodes=8, Elements=6, "
         "ZONETYPE=FEQuadrilateral\n"
         " DATAPACKING=POINT\n" +
             Corners("{1} {2} {3}\n") + Sides("{} {} {} {}\n", 1)},
        {"sides.wrl", TSRN_READ_VRML,
         "#VRML V2.0 utf8\nDEF Side Shape { geometry IndexedFaceSet { coordIndex [ 0 1 2 3 ] "
         "coord Coordinate { point [ -.5 -.5 .5, .5 -.5 .5, .5 .5 .5, -.5 .5 .5 ] } } }\n"
         "Transform { rotation 1 0 0 3.1415927 children USE Side }\n"
         "Transform { rotation 1 0 0 1.5707963 children USE Side }\n"
         "Transform { rotation 1 0 0 -1.5708 children USE Side }\n"
         "Transform { rotation 0 1 0 1.5707963 children USE Side }\n"
         "Transform { rotation 0 1 0 -1.5708 children USE Side }\n"},
        {"a.obj", TSRN_READ_WAVEFRONT, Corners("v {1} {2} {3}\n") + Sides("f {} {} {} {}\n", 1)},
        {"materials.obj", TSRN_READ_WAVEFRONT,
         Corners("v {1} {2} {3}\n") + Sides("g {0}{1}\nusemtl {0}\nf {0} {1} {2} {3}\n", 1)},
        {"a.stl", TSRN_READ_STL,
         "solid C\n" + ForTriangles([](int a, int b, int c) {
             // The facet normal is 0 0 0, so the direction has to come from the order of the
             // corners.
             return format("facet normal 0 0 0\nouter loop\nvertex {}\nvertex {}\nvertex {}\nendloop\nendfacet\n",
                           Position(a), Position(b), Position(c));
         }) + "endsolid\n"},
        {"a.geo", TSRN_READ_VIDEOSCAPE, "3DG1\n8\n" + Corners("{1} {2} {3}\n") + Sides("4 {} {} {} {} 7\n")},
        {"a.lwo", TSRN_READ_LIGHTWAVE, Iff("FORM", "LWO2" + Iff("LAYR", string(16, '\0') + S0("C")) + LightWaveMesh())},
        {"a.asc", TSRN_READ_3D_STUDIO,
         "Ambient light color: Red=0 Green=0 Blue=0\nNamed object: \"C\"\nTri-mesh, Vertices: 8 Faces: 12\nVertex "
         "list:\n" +
             Corners("Vertex {}: X:{} Y:{} Z:{}\n") + "Face list:\n" + ForTriangles([&](int a, int b, int c) {
                 return format("Face {}: A:{} B:{} C:{} AB:1 BC:1 CA:1\n", face++, a, b, c);
             })},
        {"a.mdl", TSRN_READ_STK,
         "Component C\nRoot\nRotate 10 20 30\nPolygonMesh\nNumVerts 8\nData\n" + Corners("{1} {2} {3}\n") +
             "NumPolys 6\nPolys\n" + Sides("4 {} {} {} {}\n") + "EndPolygonMesh\nEndComponent\n"},
        {"mesh.3dmf", TSRN_READ_3D_METAFILE,
         metafile + "Container ( Mesh ( 8 " + Corners("{1} {2} {3} ") + "6 0 " + Sides("4 {} {} {} {} ") + ") )"},
        {"trimesh.3dmf", TSRN_READ_3D_METAFILE,
         metafile + "Container ( TriMesh ( 12 0 0 0 8 0 " + Triangles("{} {} {} ") + Corners("{1} {2} {3} ") +
             "0 0 0 1 1 1 False ) )"},
    };
    // The edges are 1 long and no file brings corner normals, so the volume is 1 and the default
    // for flat faces applies.
    for (const auto& [name, reader, bytes] : cases) ExpectOutwardBox(reader, name, bytes, 1);
}

TEST_F(Placement, AMetafileDiskLooksAlongTheCrossProductOfItsAxes) {
    // The cross product of 0 1 0 and 1 0 0 is 0 0 -1, which the change from y up to z up turns
    // into 0 1 0. The disk is a polygon inside a circle of radius 1, so its area stays a little
    // below pi.
    const string disk = "3DMetafile ( 1 0 Normal toc> )\nContainer ( Disk ( 0 1 0  1 0 0  0 0 0 ) )";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_3D_METAFILE, WriteFile("a.3dmf", disk).c_str(), 1));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 3.12, 0}, 0.01));
}

}  // namespace
}  // namespace tsrn::test
