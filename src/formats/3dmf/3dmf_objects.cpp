/*
 * Translates between the Object enumeration and the two ways a metafile spells an object, a name
 * in text and a four-character code in binary. One table holds both spellings, and an Object's
 * value is its row number there. Going from object to spelling is therefore plain indexing, while
 * the other direction uses a hash map built from the same table on first use. Keys that are not in
 * the table give Object::Unknown.
 */
#include "formats/3dmf/3dmf_objects.h"

#include <tsl/robin_map.h>

#include "io/bytes.h"

namespace tsrn::metafile {
namespace {

// One row of the table, in both spellings. An empty code marks a row that has none.
struct Spelling {
    std::string_view name;
    std::string_view code;
};

// clang-format off
constexpr Spelling kSpellings[] = {
    {"NoObject", ""},
    {"3DMetafile", "3DMF"}, {"TableOfContents", "toc "}, {"Reference", "rfrn"},
    {"ExternalReference", "rfex"}, {"Type", "type"}, {"Container", "cntr"},
    {"CString", "strc"}, {"Unicode", "uncd"}, {"Point", "pnt "},
    {"Line", "line"}, {"PolyLine", "plyl"}, {"Triangle", "trng"},
    {"Polygon", "plyg"}, {"GeneralPolygon", "gpgn"}, {"GeneralPolygonHint", "gplh"},
    {"Box", "box "}, {"TriGrid", "trig"}, {"Polyhedron", "plhd"},
    {"Mesh", "mesh"}, {"MeshCorners", "crnr"}, {"MeshEdges", "edge"},
    {"TriMesh", "tmsh"}, {"AttributeArray", "atar"}, {"Ellipse", "elps"},
    {"NURBCurve", "nrbc"}, {"NURBCurve2D", "nb2c"}, {"TrimLoop", "trml"},
    {"NURBPatch", "nrbp"}, {"Ellipsoid", "elpd"}, {"Caps", "caps"},
    {"Cylinder", "cyln"}, {"Disk", "disk"}, {"Cone", "cone"},
    {"Torus", "tors"}, {"Marker", "mrkr"}, {"DiffuseColor", "kdif"},
    {"SpecularColor", "kspc"}, {"SpecularControl", "cspc"}, {"TransparencyColor", "kxpr"},
    {"SurfaceUV", "sruv"}, {"ShadingUV", "shuv"}, {"SurfaceTangent", "srtn"},
    {"Normal", "nrml"}, {"AmbientCoefficient", "camb"}, {"HighlightState", "hlst"},
    {"AttributeSet", "attr"}, {"TopCapAttributeSet", "tcas"}, {"BottomCapAttributeSet", "bcas"},
    {"FaceCapAttributeSet", "fcas"}, {"GeometryAttributeSetList", "gasl"}, {"FaceAttributeSetList", "fasl"},
    {"VertexAttributeSetList", "vasl"}, {"BackfacingStyle", "bckf"}, {"InterpolationStyle", "intp"},
    {"FillStyle", "fist"}, {"HighlightStyle", "high"}, {"SubdivisionStyle", "sbdv"},
    {"OrientationStyle", "ornt"}, {"ReceiveShadowsStyle", "rcsh"}, {"PickIDStyle", "pkid"},
    {"PickPartsStyle", "pkpt"}, {"Translate", "trns"}, {"Scale", "scal"},
    {"Matrix", "mtrx"}, {"Rotate", "rott"}, {"RotateAboutPoint", "rtap"},
    {"RotateAboutAxis", "rtaa"}, {"Quaternion", "qtrn"}, {"ShaderTransform", "sdxf"},
    {"ShaderUVTransform", "sduv"}, {"LightData", "lght"}, {"AmbientLight", "ambn"},
    {"DirectionalLight", "drct"}, {"PointLight", "pntl"}, {"SpotLight", "spot"},
    {"CameraPlacement", "cmpl"}, {"CameraRange", "cmrg"}, {"CameraViewPort", "cmvp"},
    {"OrthographicCamera", "orth"}, {"ViewPlaneCamera", "vwpl"}, {"ViewAngleAspectCamera", "vana"},
    {"DisplayGroup", "dspg"}, {"OrderedDisplayGroup", "ordg"}, {"LightGroup", "lghg"},
    {"IOProxyDisplayGroup", "iopx"}, {"InfoGroup", "info"}, {"Group", "grup"},
    {"BeginGroup", "bgng"}, {"EndGroup", "endg"}, {"DisplayGroupState", "dgst"},
    {"WireFrame", "wrfr"}, {"InteractiveRenderer", "ctwn"}, {"GenericRenderer", "gnrr"},
    {"Shader", "shdr"}, {"TextureShader", "txsu"}, {"PixmapTexture", "txpm"},
    {"ViewHints", "vwhn"}, {"ImageMask", "immk"}, {"ImageDimensions", "imdm"},
    {"ImageClearColor", "imcc"}, {"UnknownText", "uktx"}, {"UnknownBinary", "ukbn"},
    {"Andro:Identity", ""},
};
// clang-format on

constexpr const Spelling& SpellingOf(Object object) {
    // The row order is the meaning of the enumeration, so a row inserted or removed shifts every
    // object after it.
    return kSpellings[static_cast<int>(object)];
}
// PixmapTexture has the highest value in the enumeration, so a row missing or added anywhere
// before it stops the build. Two earlier rows that change places would not be noticed.
static_assert(SpellingOf(Object::PixmapTexture).name == "PixmapTexture");

/// Finds the object for which `KeyOf` gives `key`.
template <auto KeyOf, class Key>
Object FindObject(Key key) {
    // Each pair of KeyOf and Key has its own static map, one for names and one for codes, filled
    // at the first call. The name keys are views into kSpellings, which lasts as long as the
    // program.
    static const auto index = [] {
        tsl::robin_map<Key, Object> objects;
        // Starts after row 0, so looking up "NoObject" gives Unknown through the miss below.
        for (std::size_t i = 1; i < std::size(kSpellings); ++i) objects[KeyOf(Object(i))] = Object(i);
        // Removes whatever was filed under the default key, so an empty name or a code of 0 finds
        // no object.
        objects.erase(Key());
        return objects;
    }();
    const auto found = index.find(key);
    return found == index.end() ? Object::Unknown : found->second;
}

}  // namespace

// The match is exact, including upper and lower case.
Object ObjectNamed(std::string_view name) {
    return FindObject<NameOf>(name);
}

// The code must be packed into the integer the way FourCc packs it, so a reader has to settle the
// byte order first.
Object ObjectWithCode(std::uint32_t code) {
    return FindObject<CodeOf>(code);
}

std::string_view NameOf(Object object) {
    return SpellingOf(object).name;
}

std::uint32_t CodeOf(Object object) {
    return FourCc(SpellingOf(object).code);
}

}  // namespace tsrn::metafile
