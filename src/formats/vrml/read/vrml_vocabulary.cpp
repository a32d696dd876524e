/*
 * Recognises the version of a VRML text by its header and knows, for each version, the node names,
 * the kind of each node and the fields it may have. The nodes are written as compact tables of
 * text, which BuildVocabulary turns into one hash map per version when FindNodeType is first
 * called. From there a reader goes from node name to NodeType, and with FindField to a field whose
 * type points into the table of field types; that type decides how ReadFieldValue takes the
 * tokens. The maps do not change once built, so pointers into them stay good.
 */
#include "formats/vrml/read/vrml_vocabulary.h"

#include "core/text.h"
#include "io/phrases.h"

namespace tsrn::vrml {
namespace {

using Element = VrmlFieldType::Element;

// Each row gives the element, which selects the reader in ReadFieldValue, and where needed how
// many numbers make one value: 3 for a colour, 4 for a rotation with its axis and angle, 16 for a
// matrix. The SF and MF forms of a type have equal rows, because brackets are accepted for both,
// and without them both take one value. SFLong and SFInt32, from the two versions, read alike. The
// ending "Color" has an effect of its own: it makes a lone "~" stand for a whole value.
constexpr VrmlFieldType kFieldTypes[] = {
    {"SFBitMask", Element::BitMask},  {"SFBool", Element::Bool},        {"SFColor", Element::Real, 3},
    {"MFColor", Element::Real, 3},    {"SFEnum", Element::Word},        {"SFFloat", Element::Real},
    {"MFFloat", Element::Real},       {"SFImage", Element::Image},      {"SFInt32", Element::Integer},
    {"MFInt32", Element::Integer},    {"SFLong", Element::Integer},     {"MFLong", Element::Integer},
    {"SFMatrix", Element::Real, 16},  {"SFNode", Element::Node},        {"MFNode", Element::Node},
    {"SFRotation", Element::Real, 4}, {"MFRotation", Element::Real, 4}, {"SFString", Element::String},
    {"MFString", Element::String},    {"SFTime", Element::Real},        {"SFVec2f", Element::Real, 2},
    {"MFVec2f", Element::Real, 2},    {"SFVec3f", Element::Real, 3},    {"MFVec3f", Element::Real, 3}};

// One node as written in the tables. `fields` is a flat run of pairs, type before name, as in
// "SFFloat radius, SFFloat height". Each type must be spelled as in kFieldTypes, as a wrong one
// would put a null type into the field, and each needs its name, since BuildVocabulary reads the
// words two at a time. A row without `fields` makes a node that is known but has no known field.
struct NodeRow {
    std::string_view name;
    NodeKind kind;
    std::string_view fields{};
};

/// The whole name of this node goes on with its exporter's domain.
constexpr std::string_view kAimTarget = "AimTarget_";

// One name can mean different things in the two versions, which is why the tables are separate.
// Transform is a Placement here and a Transform in version 2; PointLight is Unsupported here and
// has a kind of its own there. Conversely, Cube here and Box there share the kind Box although
// their fields differ: width, height and depth against a single size. Code that handles a kind
// must therefore look at the version or at which fields are present. The order of the rows does
// not matter for the lookup.
constexpr NodeRow kVrmlV1Nodes[] = {
    {"Group", NodeKind::Group},
    {"AsciiText", NodeKind::Unsupported},
    {"Cone", NodeKind::Cone, "SFBitMask parts, SFFloat bottomRadius, SFFloat height"},
    {"Coordinate3", NodeKind::Coordinates, "MFVec3f point"},
    {"Cube", NodeKind::Box, "SFFloat width, SFFloat height, SFFloat depth"},
    {"Cylinder", NodeKind::Cylinder, "SFBitMask parts, SFFloat radius, SFFloat height"},
    {"DirectionalLight", NodeKind::Unsupported},
    {"FontStyle", NodeKind::Unsupported},
    {"IndexedFaceSet", NodeKind::FaceSet,
     "MFLong coordIndex, MFLong materialIndex, MFLong normalIndex, MFLong textureCoordIndex"},
    {"IndexedLineSet", NodeKind::LineSet,
     "MFLong coordIndex, MFLong materialIndex, MFLong normalIndex, MFLong textureCoordIndex"},
    {"Info", NodeKind::Skipped},
    {"LOD", NodeKind::Lod, "MFFloat range, SFVec3f center"},
    {"Material", NodeKind::Material,
     "MFColor ambientColor, MFColor diffuseColor, MFColor specularColor, MFColor emissiveColor, "
     "MFFloat shininess, MFFloat transparency"},
    {"MaterialBinding", NodeKind::Unsupported},
    {"MatrixTransform", NodeKind::Placement, "SFMatrix matrix"},
    {"Normal", NodeKind::Normals, "MFVec3f vector"},
    {"NormalBinding", NodeKind::NormalBinding, "SFEnum value"},
    {"OrthographicCamera", NodeKind::Unsupported},
    {"PerspectiveCamera", NodeKind::Unsupported},
    {"PointLight", NodeKind::Unsupported},
    {"PointSet", NodeKind::PointSet, "SFLong startIndex, SFLong numPoints"},
    {"Rotation", NodeKind::Placement, "SFRotation rotation"},
    {"Scale", NodeKind::Placement, "SFVec3f scaleFactor"},
    {"Separator", NodeKind::Separator, "SFEnum renderCaching, SFEnum renderCulling"},
    {"ShapeHints", NodeKind::ShapeHints,
     "SFEnum vertexOrdering, SFEnum shapeType, SFEnum faceType, SFFloat creaseAngle"},
    {"Sphere", NodeKind::Sphere, "SFFloat radius"},
    {"SpotLight", NodeKind::Unsupported},
    {"Switch", NodeKind::Switch, "SFLong whichChild"},
    {"Texture2", NodeKind::Texture,
     "SFString filename, SFImage image, SFEnum wrapS, SFEnum wrapT, SFEnum model, SFColor blendColor"},
    {"Texture2Transform", NodeKind::TextureTransform,
     "SFVec2f translation, SFFloat rotation, SFVec2f scaleFactor, SFVec2f center"},
    {"TextureCoordinate2", NodeKind::TexCoords, "MFVec2f point"},
    {"Transform", NodeKind::Placement,
     "SFVec3f translation, SFRotation rotation, SFVec3f scaleFactor, SFRotation scaleOrientation, SFVec3f center"},
    {"TransformSeparator", NodeKind::TransformSeparator},
    {"Translation", NodeKind::Placement, "SFVec3f translation"},
    {"WWWAnchor", NodeKind::Separator, "SFString name, SFString description, SFEnum map"},
    {"WWWInline", NodeKind::Inline, "SFString name, SFVec3f bboxSize, SFVec3f bboxCenter"},
    {"Text2", NodeKind::Inert, "SFString string"},
    {"Text3", NodeKind::Inert, "SFString string"},

    // What various exporters have added.
    {"Background", NodeKind::Skipped},
    {"CALIGARIVertexColors", NodeKind::Skipped},
    {"CALIGARISceneInfo", NodeKind::Skipped},
    {"Callback", NodeKind::Skipped},
    {"Complexity", NodeKind::Skipped},
    {"Header_Info", NodeKind::Skipped},
    {"Geom_Type", NodeKind::Skipped},
    {"LightModel", NodeKind::Skipped},
    {"Member_Info", NodeKind::Skipped},
    {"Model_Info", NodeKind::Skipped},
    {"Node_Info", NodeKind::Skipped},
    {kAimTarget, NodeKind::Skipped},
};

/// The lights' "global" is a field of X3D, which some converters write into VRML too.
constexpr NodeRow kVrmlV2Nodes[] = {
    {"Anchor", NodeKind::Group,
     "MFNode addChildren, MFNode removeChildren, MFNode children, SFString description, MFString parameter, "
     "MFString url, SFVec3f bboxCenter, SFVec3f bboxSize"},
    {"Appearance", NodeKind::Appearance, "SFNode material, SFNode texture, SFNode textureTransform"},
    {"AudioClip", NodeKind::Unsupported},
    {"Background", NodeKind::Background,
     "SFBool set_bind, MFFloat groundAngle, MFColor groundColor, MFString backUrl, MFString bottomUrl, "
     "MFString frontUrl, MFString leftUrl, MFString rightUrl, MFString topUrl, MFFloat skyAngle, "
     "MFColor skyColor, SFBool isBound"},
    {"Billboard", NodeKind::Unsupported},
    {"Box", NodeKind::Box, "SFVec3f size"},
    {"Collision", NodeKind::Group,
     "MFNode addChildren, MFNode removeChildren, MFNode children, SFBool collide, SFVec3f bboxCenter, "
     "SFVec3f bboxSize, SFNode proxy, SFTime collideTime"},
    {"Color", NodeKind::Colors, "MFColor color"},
    {"ColorInterpolator", NodeKind::Unsupported},
    {"Cone", NodeKind::Cone, "SFFloat bottomRadius, SFFloat height, SFBool side, SFBool bottom"},
    {"Coordinate", NodeKind::Coordinates, "MFVec3f point"},
    {"CoordinateInterpolator", NodeKind::Unsupported},
    {"Cylinder", NodeKind::Cylinder, "SFBool bottom, SFFloat height, SFFloat radius, SFBool side, SFBool top"},
    {"CylinderSensor", NodeKind::Unsupported},
    {"DirectionalLight", NodeKind::DirectionalLight,
     "SFFloat ambientIntensity, SFColor color, SFVec3f direction, SFFloat intensity, SFBool on, SFBool global"},
    {"ElevationGrid", NodeKind::ElevationGrid,
     "MFFloat set_height, SFNode color, SFNode normal, SFNode texCoord, MFFloat height, SFBool ccw, "
     "SFBool colorPerVertex, SFFloat creaseAngle, SFBool normalPerVertex, SFBool solid, SFInt32 xDimension, "
     "SFFloat xSpacing, SFInt32 zDimension, SFFloat zSpacing"},
    {"Extrusion", NodeKind::Extrusion,
     "MFVec2f set_crossSection, MFRotation set_orientation, MFVec2f set_scale, MFVec3f set_spine, "
     "SFBool beginCap, SFBool ccw, SFBool convex, SFFloat creaseAngle, MFVec2f crossSection, SFBool endCap, "
     "MFRotation orientation, MFVec2f scale, SFBool solid, MFVec3f spine"},
    {"Fog", NodeKind::Unsupported},
    {"FontStyle", NodeKind::FontStyle,
     "MFString family, SFBool horizontal, MFString justify, SFString language, SFBool leftToRight, SFFloat size, "
     "SFFloat spacing, SFString style, SFBool topToBottom"},
    {"Group", NodeKind::Group,
     "MFNode addChildren, MFNode removeChildren, MFNode children, SFVec3f bboxCenter, SFVec3f bboxSize"},
    {"ImageTexture", NodeKind::Texture, "MFString url, SFBool repeatS, SFBool repeatT"},
    {"IndexedFaceSet", NodeKind::FaceSet,
     "MFInt32 set_colorIndex, MFInt32 set_coordIndex, MFInt32 set_normalIndex, MFInt32 set_texCoordIndex, "
     "SFNode color, SFNode coord, SFNode normal, SFNode texCoord, SFBool ccw, MFInt32 colorIndex, "
     "SFBool colorPerVertex, SFBool convex, MFInt32 coordIndex, SFFloat creaseAngle, MFInt32 normalIndex, "
     "SFBool normalPerVertex, SFBool solid, MFInt32 texCoordIndex"},
    {"IndexedLineSet", NodeKind::LineSet,
     "MFInt32 set_colorIndex, MFInt32 set_coordIndex, SFNode color, SFNode coord, MFInt32 colorIndex, "
     "SFBool colorPerVertex, MFInt32 coordIndex"},
    {"Inline", NodeKind::Inline, "MFString url, SFVec3f bboxCenter, SFVec3f bboxSize"},
    {"LOD", NodeKind::Lod, "MFNode level, SFVec3f center, MFFloat range"},
    {"Material", NodeKind::Material,
     "SFFloat ambientIntensity, SFColor diffuseColor, SFColor emissiveColor, SFFloat shininess, "
     "SFColor specularColor, SFFloat transparency"},
    {"MovieTexture", NodeKind::Texture,
     "SFBool loop, SFFloat speed, SFTime startTime, SFTime stopTime, SFTime stoptime, MFString url, "
     "SFBool repeatS, SFBool repeatT, SFTime duration_changed, SFBool isActive"},
    {"NavigationInfo", NodeKind::Skipped},
    {"Normal", NodeKind::Normals, "MFVec3f vector"},
    {"NormalInterpolator", NodeKind::Unsupported},
    {"OrientationInterpolator", NodeKind::Unsupported},
    {"PixelTexture", NodeKind::Texture, "SFImage image, SFBool repeatS, SFBool repeatT"},
    {"PlaneSensor", NodeKind::Unsupported},
    {"PointLight", NodeKind::PointLight,
     "SFFloat ambientIntensity, SFVec3f attenuation, SFColor color, SFFloat intensity, SFVec3f location, "
     "SFBool on, SFFloat radius, SFBool global"},
    {"PointSet", NodeKind::PointSet, "SFNode color, SFNode coord"},
    {"PositionInterpolator", NodeKind::Unsupported},
    {"ProximitySensor", NodeKind::Unsupported},
    {"ScalarInterpolator", NodeKind::Unsupported},
    {"Script", NodeKind::Unsupported},
    {"Shape", NodeKind::Shape, "SFNode appearance, SFNode geometry"},
    {"Sound", NodeKind::Unsupported},
    {"Sphere", NodeKind::Sphere, "SFFloat radius"},
    {"SphereSensor", NodeKind::Unsupported},
    {"SpotLight", NodeKind::SpotLight,
     "SFFloat ambientIntensity, SFVec3f attenuation, SFFloat beamWidth, SFColor color, SFFloat cutOffAngle, "
     "SFVec3f direction, SFFloat intensity, SFVec3f location, SFBool on, SFFloat radius, SFBool global"},
    {"Switch", NodeKind::Switch, "MFNode choice, SFInt32 whichChoice"},
    {"Text", NodeKind::Text, "MFString string, SFNode fontStyle, MFFloat length, SFFloat maxExtent"},
    {"TextureCoordinate", NodeKind::TexCoords, "MFVec2f point"},
    {"TextureTransform", NodeKind::TextureTransform,
     "SFVec2f center, SFFloat rotation, SFVec2f scale, SFVec2f translation"},
    {"TimeSensor", NodeKind::Unsupported},
    {"TouchSensor", NodeKind::Unsupported},
    {"Transform", NodeKind::Transform,
     "MFNode addChildren, MFNode removeChildren, SFVec3f center, MFNode children, SFRotation rotation, "
     "SFVec3f scale, SFRotation scaleOrientation, SFVec3f translation, SFVec3f bboxCenter, SFVec3f bboxSize"},
    {"Viewpoint", NodeKind::Viewpoint,
     "SFBool set_bind, SFFloat fieldOfView, SFBool jump, SFRotation orientation, SFVec3f position, "
     "SFString description, SFTime bindTime, SFBool isBound"},
    {"VisibilitySensor", NodeKind::Unsupported},
    {"WorldInfo", NodeKind::Skipped},
};

using Vocabulary = std::unordered_map<std::string_view, NodeType>;

// The keys are views of the names in the rows, so the rows must live as long as the map; the
// constant tables do.
Vocabulary BuildVocabulary(std::span<const NodeRow> rows) {
    Vocabulary vocabulary;
    for (const NodeRow& row : rows) {
        // Assigning a fresh NodeType clears the whole entry. If a name stood in a table twice, the
        // later row would replace the earlier one, and their fields would not be mixed.
        NodeType& type = vocabulary[row.name] = {.name = row.name, .kind = row.kind};
        // Comma and space both separate, which leaves types and names in turn: "SFFloat radius,
        // SFFloat height" gives the four words SFFloat, radius, SFFloat, height, and the loop
        // makes two fields of them.
        const std::vector<std::string_view> words = SplitTokens(row.fields, ", ");
        for (std::size_t i = 0; i < words.size(); i += 2)
            type.fields.push_back({FindFieldType(words[i]), words[i + 1]});
    }
    return vocabulary;
}

}  // namespace

std::optional<Version> VersionOf(std::string_view text) {
    // Blanks are trimmed on both sides of the byte order mark, since they can come before it as
    // well as after. Without the second trim, a blank line between the mark and the header would
    // hide the header.
    text = TrimLeft(WithoutByteOrderMark(TrimLeft(text)));
    if (StartsWithPhrase(text, "#VRML V1.0 ascii")) return Version::One;
    if (StartsWithPhrase(text, "#VRML V2.0 utf8")) return Version::Two;
    // Any other beginning gives no version, even a VRML header that names a different encoding.
    return std::nullopt;
}

// A plain search through 24 rows is enough, as it runs for each field only while the vocabularies
// are being built. The result points into the constant table, so all fields of one type share one
// entry. An unknown name gives null.
const VrmlFieldType* FindFieldType(std::string_view name) {
    const auto found = std::ranges::find(kFieldTypes, name, &VrmlFieldType::name);
    return found == std::end(kFieldTypes) ? nullptr : found;
}

// Null means that this node has no such field in this version, and the caller has to allow for it.
// A Transform of version 1 knows scaleFactor but not scale or children; in version 2 it is the
// other way round. The name must match exactly, including its case.
const tag_VRML_FIELD_DEF* NodeType::FindField(std::string_view fieldName) const {
    const auto found = std::ranges::find(fields, fieldName, &tag_VRML_FIELD_DEF::name);
    return found == fields.end() ? nullptr : &*found;
}

const NodeType* FindNodeType(Version version, std::string_view name) {
    // Both maps are built on the first call, whichever version it asks for, and kept until the
    // program ends. The language guarantees that this happens once, even if several threads make
    // that first call together.
    static const Vocabulary kOne = BuildVocabulary(kVrmlV1Nodes);
    static const Vocabulary kTwo = BuildVocabulary(kVrmlV2Nodes);
    const Vocabulary& vocabulary = version == Version::One ? kOne : kTwo;
    // Any name that begins with this prefix is looked up as the bare prefix, whatever follows it.
    // The NodeType found then carries the prefix as its name and not the name from the file. Only
    // the version 1 table has such a row, so in version 2 these names give null like other unknown
    // ones.
    const auto found = vocabulary.find(name.starts_with(kAimTarget) ? kAimTarget : name);
    return found == vocabulary.end() ? nullptr : &found->second;
}

}  // namespace tsrn::vrml
