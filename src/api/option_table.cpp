/*
 * Maps the option numbers of the public interface onto the fields of the options structure, for
 * reading and for writing. A number is first freed of aliases and then looked up in one large
 * switch, with a table of inert numbers as the last resort. The result is a small typeless handle
 * on the field, which also carries the rule that turns a written number into a storable one.
 * Reading and writing share this lookup, so an option is entered in one place only. After a write,
 * dependent text options are adjusted.
 */
#include "api/option_table.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <type_traits>

#include "core/options.h"
#include "tsrn/options.h"

namespace tsrn::api {
namespace {

/// Turns the number that a host writes into the one that is stored.
using Form = int (*)(int);

// The rule for options that name none. The range is then whatever the field's type can hold.
int Unchanged(int value) {
    return value;
}

// Any nonzero number counts as on, negative ones included: -3 is stored as 1.
int ZeroOrOne(int value) {
    return value != 0;
}

// Pulls a number to the nearer bound, so with 0 and 2 a written 9 becomes 2 and -1 becomes 0. The
// low bound must not exceed the high one, as std::clamp requires.
template <int kLow, int kHigh>
int Clamp(int value) {
    return std::clamp(value, kLow, kHigh);
}

template <int kHigh>
int MagnitudeUpTo(int value) {
    // The sign is dropped but the size still counts: with a limit of 2, -1 gives 1 and -7 gives 2.
    // Clamping has to come first, because the absolute value of INT_MIN doesn't fit an int. With a
    // limit of INT_MAX that number becomes -INT_MAX and then INT_MAX.
    return std::abs(Clamp<-kHigh, kHigh>(value));
}

// Out of range means a fixed substitute, not the nearest bound. With 1, 255 and 7, both 0 and 300
// give 7, where Clamp would give 1 and 255.
template <int kLow, int kHigh, int kOtherwise>
int InRangeOr(int value) {
    return value >= kLow && value <= kHigh ? value : kOtherwise;
}

/// An option's field, whatever its type, seen as a number.
class Field {
public:
    // Left implicit so that a line of the table can simply return a member and have a handle made
    // of it. The type is deduced once here and then lives on only in the two function pointers,
    // which is why address, getter and setter must be set together. The handle owns nothing and is
    // valid only as long as the field.
    template <class T>
    Field(T& field, Form form = Unchanged) : address_(&field), get_(Get<T>), set_(Set<T>), form_(form) {}

    int Read() const { return get_(address_); }
    // The rule is applied on writing and not on reading. A field that other code has set to a
    // number outside the range is therefore read as it stands.
    void Write(int value) const { set_(address_, form_(value)); }

private:
    template <class T>
    static int Get(const void* address) {
        // Casting back is valid because the constructor picked this instance with the type of the
        // very field whose address it stored.
        const T& field = *static_cast<const T*>(address);
        // A Switch converts through its own members. The branch not taken is dropped at compile
        // time, so the plain cast need not compile for a Switch, nor number() exist for other
        // types.
        if constexpr (std::is_same_v<T, Switch>) {
            return field.number();
        } else {
            return static_cast<int>(field);
        }
    }

    template <class T>
    static void Set(void* address, int value) {
        T& field = *static_cast<T*>(address);
        if constexpr (std::is_same_v<T, Switch>) {
            field.setNumber(value);
        } else {
            // A bool takes any nonzero number as true and reads back as 1. An enum takes the
            // number without a check, so one whose range matters needs a form in the table.
            field = static_cast<T>(value);
        }
    }

    void* address_;
    // Plain function pointers keep the handle small and free of allocation, which suits an object
    // built anew for each access.
    int (*get_)(const void*);
    void (*set_)(void*, int);
    Form form_;
};

// A second number for an existing option. It has no storage of its own, so what is written through
// one number is read through the other.
struct Alias {
    int number;
    TsrnOption option;
};

// Eight of these numbers lead to the coordinate decimals alone: after a write to 65, a read of 35
// gives the same value. An alias must lead to a final option, since its target is not looked up in
// this table again.
constexpr Alias kAliases[] = {
    {35, TSRN_OPTION_COORDINATE_DECIMALS},     {65, TSRN_OPTION_COORDINATE_DECIMALS},
    {89, TSRN_OPTION_VIEW_CULL_BACK_FACES},    {94, TSRN_OPTION_COORDINATE_DECIMALS},
    {97, TSRN_OPTION_COORDINATE_DECIMALS},     {102, TSRN_OPTION_COORDINATE_DECIMALS},
    {104, TSRN_OPTION_WRITE_HIERARCHY_GROUPS}, {105, TSRN_OPTION_COORDINATE_DECIMALS},
    {107, TSRN_OPTION_WRITE_HIERARCHY_GROUPS}, {126, TSRN_OPTION_COORDINATE_DECIMALS},
    {151, TSRN_OPTION_COORDINATE_DECIMALS},    {161, TSRN_OPTION_NO_INDENT},
    {187, TSRN_OPTION_WRITE_HIERARCHY_GROUPS}, {190, TSRN_OPTION_WRITE_HIERARCHY_GROUPS},
    {249, TSRN_OPTION_WRITE_HIERARCHY_GROUPS}, {259, TSRN_OPTION_WRITE_HIERARCHY_GROUPS},
    {260, TSRN_OPTION_ORIGIN_AT_MODEL_BASE},   {276, TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES},
};

/// A number without effect, which only remembers what was written.
struct InertOption {
    int number;
    // Applied to written numbers only. The initial value is taken as it is, so it should already
    // satisfy the rule.
    Form form;
    int initial;
};

// Being inert refers to the options structure: the numbers 136 and 137 still call extension points
// when written, in the export layer. No number here is also an alias, as that would be resolved
// first and its entry never reached. An example of the rules: 136 reads as 5 until it is written,
// and a written 0 then makes it 1.
constexpr InertOption kInertOptions[] = {
    {1, Unchanged, 0},           {2, Unchanged, 0},     {4, Unchanged, 0},   {7, Unchanged, 0},   {8, Unchanged, 0},
    {41, Unchanged, 2},          {47, Unchanged, 0},    {66, Unchanged, 0},  {81, ZeroOrOne, 1},  {95, Unchanged, 0},
    {98, Unchanged, 0},          {103, Unchanged, 0},   {106, Unchanged, 0}, {124, ZeroOrOne, 1}, {127, Unchanged, 0},
    {136, Clamp<1, INT_MAX>, 5}, {137, ZeroOrOne, 1},   {167, ZeroOrOne, 0}, {183, ZeroOrOne, 1}, {184, ZeroOrOne, 1},
    {185, ZeroOrOne, 1},         {213, Clamp<0, 2>, 2}, {257, ZeroOrOne, 0}, {279, ZeroOrOne, 0}, {280, ZeroOrOne, 0},
    {281, ZeroOrOne, 0},
};

std::optional<Field> FindInertField(Options& options, int number) {
    const InertOption* inert = std::ranges::find(kInertOptions, number, &InertOption::number);
    // The end of the array stands for not found. This is the last stop of a lookup, so an empty
    // result means that the number is unknown altogether.
    if (inert == std::end(kInertOptions)) return std::nullopt;
    // An entry is made on first use, by a read as well, and starts with the initial value. If
    // there is one already, try_emplace leaves it alone, so an earlier write survives: 41 reads as
    // 2 at first and as 6 once 6 was written. The handle points into the stored entry, which is
    // how a later write reaches it.
    return Field(options.inert.written.try_emplace(number, inert->initial).first->second, inert->form);
}

/// The table of options. Defaults are those of the fields. `xyz` is the set of XYZ import options that is meant.
// NOLINTNEXTLINE(readability-function-size): a line for each option.
std::optional<Field> FindField(Options& o, XyzImportOptions& xyz, int number) {
    // Each case returns a handle on the member, not a copy of its value. Where a case wraps the
    // member in Field itself, it does so to add a rule. Case labels have to differ, so an option
    // entered twice doesn't compile. Aliases are unknown here and must be resolved by the caller.
    switch (number) {
        case TSRN_OPTION_AXIS_ORDER: return o.axisOrder;
        case TSRN_OPTION_DEBUG_MESSAGES: return o.debugMessages;
        case TSRN_OPTION_EXACT_PEN_MATCH: return o.exactPenMatch;
        case TSRN_OPTION_ALIGN_NORMALS_ON_READ: return o.alignNormalsOnRead;
        case TSRN_OPTION_CHECK_PENS: return o.checkPens;
        case TSRN_OPTION_ASK_BEFORE_MERGE: return o.askBeforeMerge;
        // A pen outside 1 to 255 becomes 7, so a written 0 is a way back to that pen and not to
        // pen 1.
        case TSRN_OPTION_DEFAULT_PEN: return Field(o.defaultPen, InRangeOr<1, 255, 7>);
        case TSRN_OPTION_FIX_INVERTED_TRANSPARENCY: return o.fixInvertedTransparency;
        case TSRN_OPTION_CLEANUP_REMOVE_DUPLICATE_FACES: return o.cleanup.removeDuplicateFaces;
        case TSRN_OPTION_CLEANUP_MERGE_VERTICES: return o.cleanup.mergeVertices;
        case TSRN_OPTION_CLEANUP_SHOW_CAPTIONS: return o.cleanup.showCaptions;
        case TSRN_OPTION_CLEANUP_SKIP: return o.cleanup.skip;
        case TSRN_OPTION_WRITE_LINE_RECORDS: return o.writeLineRecords;
        case TSRN_OPTION_DOUBLE_SIDED_FACES: return o.doubleSidedFaces;
        case TSRN_OPTION_WRITE_QUADS: return o.writeQuads;
        case TSRN_OPTION_REVERSE_WINDING: return o.reverseWinding;
        case TSRN_OPTION_WRITE_AVATAR: return o.avatarOption;
        case TSRN_OPTION_WRITE_TEXTURES: return o.writeTextures;
        case TSRN_OPTION_WRITE_VERTEX_NORMALS: return o.writeVertexNormals;
        // Six older numbers share this field through the alias table, from 104 to 259.
        case TSRN_OPTION_WRITE_HIERARCHY_GROUPS: return o.writeHierarchyGroups;
        case TSRN_OPTION_TEXTURE_AS_DIFFUSE: return o.textureAsDiffuse;
        case TSRN_OPTION_DIVIDE_WITHOUT_ASKING: return o.divideWithoutAsking;
        case TSRN_OPTION_WRITE_POINT_RECORDS: return o.writePointRecords;
        case TSRN_OPTION_WRITE_VERTEX_COLORS: return o.writeVertexColors;
        case TSRN_OPTION_COMBINE_LAYERS: return o.combineLayers;
        case TSRN_OPTION_NO_INDENT: return o.noIndent;
        case TSRN_OPTION_FILE_PER_LAYER: return o.filePerLayer;
        case TSRN_OPTION_ORIGIN_AT_MODEL_BASE: return o.originAtModelBase;
        case TSRN_OPTION_SPLIT_CLOUD_COLORS: return o.splitCloudColors;
        // The decimals are stored without a limit of their own, for coordinates as for the kinds
        // of number that follow.
        case TSRN_OPTION_COORDINATE_DECIMALS: return o.numbers.coordinateDecimals;
        case TSRN_OPTION_TRANSLATE_DECIMALS: return o.numbers.translateDecimals;
        case TSRN_OPTION_UV_DECIMALS: return o.numbers.uvDecimals;
        case TSRN_OPTION_COLOR_DECIMALS: return o.numbers.colorDecimals;
        case TSRN_OPTION_NORMAL_DECIMALS: return o.numbers.normalDecimals;
        case TSRN_OPTION_COMPACT_NUMBERS: return o.numbers.compact;
        case TSRN_OPTION_TEXTURE_SEARCH_KNOWN_FOLDERS: return o.textures.searchKnownFolders;
        case TSRN_OPTION_TEXTURE_ASK_FOR_MISSING: return o.textures.askForMissing;
        case TSRN_OPTION_TEXTURE_WRITE_FOLDER: return o.textures.writeFolder;
        case TSRN_OPTION_TEXTURE_SEARCH_ON_REBUILD: return o.textures.searchOnRebuild;
        case TSRN_OPTION_TEXTURE_RELATIVE_FOLDER: return o.textures.relativeFolder;
        case TSRN_OPTION_TEXTURE_RELATIVE_AFTER_EXPORT: return o.textures.relativeAfterExport;
        case TSRN_OPTION_OBJ_WRITE_MTL_FILE: return o.writeMtlFile;
        case TSRN_OPTION_OBJ_WRITE_GROUPS: return o.writeObjGroups;
        case TSRN_OPTION_STL_WARN_NOT_POSITIVE: return o.warnStlNotPositive;
        case TSRN_OPTION_STL_WARN_MANY_SOLIDS: return o.warnStlManySolids;
        case TSRN_OPTION_3DS_SWAP_NODE_YZ: return o.swapNodeYZ;
        case TSRN_OPTION_3DS_USE_KEYFRAMER: return o.use3dsKeyframer;
        case TSRN_OPTION_TRUESPACE_MERGE_MATERIALS: return o.mergeDuplicateMaterials;
        case TSRN_OPTION_LW_SKIP_LIMIT_QUESTION: return o.lwSkipLimitQuestion;
        case TSRN_OPTION_LW_RGB_COLOR_MAPS: return o.lwRgbColorMaps;
        case TSRN_OPTION_LXO_CAMERA_AND_LIGHT: return o.lxoCameraAndLight;
        case TSRN_OPTION_LXO_RELATIVE_TO_PIVOTS: return o.lxoRelativeToPivots;
        case TSRN_OPTION_XSI_LIGHTS: return o.xsiLights;
        case TSRN_OPTION_POV_SCENE_SETUP: return o.povSceneSetup;
        case TSRN_OPTION_X3D_ELEVATION_GRID: return o.x3dElevationGrid;
        case TSRN_OPTION_X3D_HEADER: return o.x3dHeader;
        case TSRN_OPTION_INVENTOR_HEADER: return o.inventorHeader;
        case TSRN_OPTION_XAML_BARE_VIEWPORT: return o.xamlBareViewport;
        case TSRN_OPTION_XGL_SINGLE_LINE: return o.xglSingleLine;
        case TSRN_OPTION_CABLEMOD_SINGLE_LINE: return o.cableModSingleLine;
        // Six units, 0 to 5. A written 9 selects 5 and a negative number 0.
        case TSRN_OPTION_CABLEMOD_UNIT: return Field(o.cableModUnit, Clamp<0, 5>);
        case TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN: return o.dxf.splitLayersByPen;
        case TSRN_OPTION_DXF_TEXT_MODE: return Field(o.dxf.textMode, Clamp<0, 2>);
        case TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS: return o.dxf.keepHiddenLayers;
        case TSRN_OPTION_DXF_LINE_END: return o.dxf.lineEnd;
        case TSRN_OPTION_DXF_SECTIONS: return o.dxf.sections;
        case TSRN_OPTION_DXF_ENTITY_KINDS: return o.dxf.entityKinds;
        case TSRN_OPTION_DXF_RELEASE: return o.dxf.release;
        case TSRN_OPTION_DXF_REPLACE_FONT_NAMES: return o.dxf.replaceFontNames;
        case TSRN_OPTION_DXF_WRITE_3DFACES: return o.dxf.write3dFaces;
        case TSRN_OPTION_DXF_WRITE_TEXT: return o.dxf.writeText;
        case TSRN_OPTION_IMAGINE_WRITE_PARENT: return o.imagine.writeImagineParent;
        case TSRN_OPTION_IMAGINE_WRITE_BY_PEN: return o.imagine.writeByPen;
        case TSRN_OPTION_IMAGINE_USE_SAVED_PARENT_AXIS: return o.imagine.useSavedParentAxis;
        case TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE: return o.metafile.meshOutputMode;
        case TSRN_OPTION_METAFILE_PIXMAP_DEPTH: return Field(o.metafile.pixmapDepth, Clamp<0, 2>);
        case TSRN_OPTION_METAFILE_WRITE_BACKFACING_STYLE: return o.metafile.writeBackfacingStyle;
        case TSRN_OPTION_METAFILE_WRITE_GROUPS: return o.metafile.writeGroups;
        case TSRN_OPTION_METAFILE_WRITE_TABLE_OF_CONTENTS: return o.metafile.writeTableOfContents;
        case TSRN_OPTION_LIGHTSCAPE_BLOCK_LIBRARY: return o.lightscape.blockLibrary;
        case TSRN_OPTION_LIGHTSCAPE_CENTER_BLOCK: return o.lightscape.centerBlock;
        case TSRN_OPTION_LIGHTSCAPE_DEFAULT_ATTRIBUTES: return o.lightscape.defaultAttributes;
        case TSRN_OPTION_LIGHTSCAPE_LENGTH_UNIT: return o.lightscape.lengthUnit;
        case TSRN_OPTION_LIGHTSCAPE_AMERICAN_LIGHT_UNITS: return o.lightscape.americanLightUnits;
        case TSRN_OPTION_LIGHTSCAPE_TIME_UNIT: return o.lightscape.timeUnit;
        case TSRN_OPTION_RWX_STRUCTURE: return o.renderWare.structure;
        case TSRN_OPTION_RWX_NUMBER_VERTICES: return o.renderWare.numberVertices;
        case TSRN_OPTION_RWX_CENTER_LAYERS: return o.renderWare.centerLayers;
        case TSRN_OPTION_RWX_CENTER_LANDSCAPE: return o.renderWare.centerLandscape;
        case TSRN_OPTION_RWX_HIERARCHY_PROTOTYPES: return o.renderWare.hierarchyPrototypes;
        case TSRN_OPTION_RWX_OMISSIONS: return o.renderWare.omissions;
        case TSRN_OPTION_RWX_OUTER_CLUMP: return o.renderWare.outerClump;
        case TSRN_OPTION_RWX_MODEL_MATERIAL: return o.renderWare.modelMaterial;
        case TSRN_OPTION_RWX_SCRIPT_HEADER: return o.renderWare.scriptHeader;
        case TSRN_OPTION_RWX_OMIT_MODEL_BEGIN: return o.renderWare.omitModelBegin;
        case TSRN_OPTION_RWX_PRELIGHT: return o.renderWare.prelight;
        case TSRN_OPTION_RWX_PLAIN_EXTENSIONS: return o.renderWare.plainExtensions;
        case TSRN_OPTION_MAYA_LINEAR_UNIT: return o.maya.linearUnit;
        case TSRN_OPTION_MAYA_ANGULAR_UNIT: return o.maya.angularUnit;
        case TSRN_OPTION_MAYA_TIME_UNIT: return o.maya.timeUnit;
        case TSRN_OPTION_VRML_TEXT_MODE: return Field(o.vrml.textMode, Clamp<0, 2>);
        case TSRN_OPTION_VRML_SPHERE_LEVEL: return o.vrml.sphereLevel;
        case TSRN_OPTION_VRML_CYLINDER_SEGMENTS: return o.vrml.cylinderSegments;
        case TSRN_OPTION_VRML_CONE_SEGMENTS: return o.vrml.coneSegments;
        case TSRN_OPTION_VRML_REPORT_UNSUPPORTED: return o.vrml.reportUnsupported;
        case TSRN_OPTION_VRML_READ_INLINES: return o.vrml.readInlines;
        case TSRN_OPTION_VRML_REORIENT_LIGHTS: return o.vrml.reorientLights;
        case TSRN_OPTION_VRML_MITRED_EXTRUSIONS: return o.vrml.mitredExtrusions;
        case TSRN_OPTION_VRML_VERSION1_HEADER: return o.vrml.version1Header;
        case TSRN_OPTION_VRML_VERSION2_HEADER: return o.vrml.version2Header;
        case TSRN_OPTION_VRML_ELEVATION_GRID: return o.vrml.elevationGrid;
        // A number other than 0, 1 or 2 selects 1, the middle choice, and not the nearer end.
        case TSRN_OPTION_COLLADA_UP_AXIS: return Field(o.collada.upAxis, InRangeOr<0, 2, 1>);
        case TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT: return o.collada.applyKmlPlacement;
        case TSRN_OPTION_COLLADA_ALWAYS_WRITE_TRANSPARENCY: return o.collada.alwaysWriteTransparency;
        case TSRN_OPTION_KERKYTHEA_WRITE_EMITTANCE: return o.kerkythea.writeEmittance;
        case TSRN_OPTION_KERKYTHEA_EMITTER: return o.kerkythea.emitter;
        case TSRN_OPTION_KERKYTHEA_POINTS_AS_SPOTS: return o.kerkythea.pointsAsSpots;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_AS: return Field(o.kerkythea.directionalAs, Clamp<0, 2>);
        case TSRN_OPTION_KERKYTHEA_POINTS_FACE_UP: return o.kerkythea.pointsFaceUp;
        case TSRN_OPTION_KERKYTHEA_OVERRIDE_SPOT_ANGLES: return o.kerkythea.overrideSpotAngles;
        case TSRN_OPTION_KERKYTHEA_USE_HOT_FRACTION: return o.kerkythea.useHotFraction;
        case TSRN_OPTION_KERKYTHEA_PNG_ALPHA: return o.kerkythea.pngAlpha;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_ATTENUATION:
            // The three kinds of light have separate fields for the same set of properties, so a
            // write for one kind leaves the other two alone. The attenuation is limited to 0 to 2
            // in each.
            return Field(o.kerkythea.directional.attenuation, Clamp<0, 2>);
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_SHADOW: return o.kerkythea.directional.shadow;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_SOFT_SHADOW: return o.kerkythea.directional.softShadow;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_GLOBAL_PHOTONS: return o.kerkythea.directional.globalPhotons;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_CAUSTIC_PHOTONS: return o.kerkythea.directional.causticPhotons;
        case TSRN_OPTION_KERKYTHEA_DIRECTIONAL_NEGATIVE: return o.kerkythea.directional.negative;
        case TSRN_OPTION_KERKYTHEA_POINT_ATTENUATION: return Field(o.kerkythea.point.attenuation, Clamp<0, 2>);
        case TSRN_OPTION_KERKYTHEA_POINT_SHADOW: return o.kerkythea.point.shadow;
        case TSRN_OPTION_KERKYTHEA_POINT_SOFT_SHADOW: return o.kerkythea.point.softShadow;
        case TSRN_OPTION_KERKYTHEA_POINT_GLOBAL_PHOTONS: return o.kerkythea.point.globalPhotons;
        case TSRN_OPTION_KERKYTHEA_POINT_CAUSTIC_PHOTONS: return o.kerkythea.point.causticPhotons;
        case TSRN_OPTION_KERKYTHEA_POINT_NEGATIVE: return o.kerkythea.point.negative;
        case TSRN_OPTION_KERKYTHEA_SPOT_ATTENUATION: return Field(o.kerkythea.spot.attenuation, Clamp<0, 2>);
        case TSRN_OPTION_KERKYTHEA_SPOT_SHADOW: return o.kerkythea.spot.shadow;
        case TSRN_OPTION_KERKYTHEA_SPOT_SOFT_SHADOW: return o.kerkythea.spot.softShadow;
        case TSRN_OPTION_KERKYTHEA_SPOT_GLOBAL_PHOTONS: return o.kerkythea.spot.globalPhotons;
        case TSRN_OPTION_KERKYTHEA_SPOT_CAUSTIC_PHOTONS: return o.kerkythea.spot.causticPhotons;
        case TSRN_OPTION_KERKYTHEA_SPOT_NEGATIVE: return o.kerkythea.spot.negative;
        // From here to the skip count the fields belong to the set of import options passed in,
        // not to the one inside the options. Taking them from the options directly would bypass
        // the choice that ReadOption and WriteOption make between two sets.
        case TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST: return xyz.setByHost;
        // As with the up axis above, a type outside 0 to 2 falls back to 1.
        case TSRN_OPTION_XYZ_IMPORT_TYPE: return Field(xyz.type, InRangeOr<0, 2, 1>);
        case TSRN_OPTION_XYZ_IMPORT_BINARY: return xyz.binary;
        case TSRN_OPTION_XYZ_IMPORT_BIG_ENDIAN: return xyz.bigEndian;
        case TSRN_OPTION_XYZ_IMPORT_DOUBLES: return xyz.doubles;
        case TSRN_OPTION_XYZ_IMPORT_BY_COLUMN: return xyz.byColumn;
        case TSRN_OPTION_XYZ_IMPORT_READ_CLIP: return xyz.readClip;
        // Negative numbers become 0 here, whereas the axis order for output drops the sign: -1
        // gives 0 on import and 1 on output.
        case TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER: return Field(xyz.axisOrder, Clamp<0, 2>);
        case TSRN_OPTION_XYZ_IMPORT_SAVE_AS_DXF: return xyz.saveAsDxf;
        case TSRN_OPTION_XYZ_IMPORT_USE_NO_DATA: return xyz.useNoData;
        case TSRN_OPTION_XYZ_IMPORT_NO_DATA_HANDLING: return Field(xyz.noDataHandling, Clamp<0, 2>);
        case TSRN_OPTION_XYZ_IMPORT_SCALE_Z: return xyz.scaleZ;
        // Also reached through the alias 276. The limit of 3 applies there too, because the rule
        // belongs to the field and not to the number.
        case TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES: return Field(xyz.extraValues, Clamp<0, 3>);
        case TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME: return xyz.idAsLayerName;
        case TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS: return xyz.rgbIntegers;
        // A negative count is taken by its size, so -4 skips as many as 4. The only number that
        // can't keep its size is INT_MIN, which becomes INT_MAX.
        case TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT: return Field(xyz.skipCount, MagnitudeUpTo<INT_MAX>);
        case TSRN_OPTION_XYZ_OUTPUT_BINARY: return o.xyzOutput.binary;
        case TSRN_OPTION_XYZ_OUTPUT_BIG_ENDIAN: return o.xyzOutput.bigEndian;
        case TSRN_OPTION_XYZ_OUTPUT_DOUBLES: return o.xyzOutput.doubles;
        case TSRN_OPTION_XYZ_OUTPUT_AXIS_ORDER: return Field(o.xyzOutput.axisOrder, MagnitudeUpTo<2>);
        case TSRN_OPTION_XYZ_OUTPUT_WRITE_HEADER: return o.xyzOutput.writeHeader;
        case TSRN_OPTION_XYZ_OUTPUT_TAB_DELIMITER: return o.xyzOutput.tabDelimiter;
        case TSRN_OPTION_XYZ_OUTPUT_AXIS_LETTERS: return o.xyzOutput.axisLetters;
        case TSRN_OPTION_SNAP_RIGIDLY: return o.snapRigidly;
        case TSRN_OPTION_SNAP_TO_SURFACE: return o.snapToSurface;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_X: return o.meshToLandscape.stretchX;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_Y: return o.meshToLandscape.stretchY;
        // The sign is ignored here as well: -2 selects the same result as 2, and -5 is limited to
        // 2.
        case TSRN_OPTION_MESH_TO_LANDSCAPE_RESULT: return Field(o.meshToLandscape.result, MagnitudeUpTo<2>);
        case TSRN_OPTION_MESH_TO_LANDSCAPE_KEEP_POINTS: return o.meshToLandscape.keepPoints;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_DROP_LOW_FACES: return o.meshToLandscape.dropLowFaces;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_MAKE_SOLID: return o.meshToLandscape.makeSolid;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_MAKE_UVS: return o.meshToLandscape.makeUvs;
        case TSRN_OPTION_MESH_TO_LANDSCAPE_WRITE_XYZ_FILE: return o.meshToLandscape.writeXyzFile;
        // Has a floor but no real ceiling. A written 0 becomes 3, so code that divides by the
        // number of steps doesn't meet a zero through this option.
        case TSRN_OPTION_TEXT_CURVE_STEPS: return Field(o.text.curveSteps, Clamp<3, INT_MAX>);
        case TSRN_OPTION_TEXT_BOLD: return o.text.bold;
        case TSRN_OPTION_TEXT_ITALIC: return o.text.italic;
        case TSRN_OPTION_TEXT_SIMPLIFY_OUTLINES: return o.text.simplifyOutlines;
        case TSRN_OPTION_TEXT_PAIR_HOLES: return o.text.pairHoles;
        case TSRN_OPTION_TEXT_FILL_FACES: return o.text.fillFaces;
        // This and the options for paired holes, filled faces, the border plate and separate
        // outlines depend on each other. The handle writes just the one field, and LinkTextOptions
        // settles the rest afterwards.
        case TSRN_OPTION_TEXT_EXTRUDE: return o.text.extrude;
        case TSRN_OPTION_TEXT_LAYER_PER_CHARACTER: return o.text.layerPerCharacter;
        case TSRN_OPTION_TEXT_BORDER_PLATE: return o.text.borderPlate;
        case TSRN_OPTION_TEXT_SEPARATE_OUTLINES: return o.text.separateOutlines;
        case TSRN_OPTION_TEXT_REVERSE_OUTLINES: return o.text.reverseOutlines;
        case TSRN_OPTION_TEXT_ALL_POINTS_ON_CURVE: return o.text.allPointsOnCurve;
        case TSRN_OPTION_TEXT_KEEP_FONT_UNITS: return o.text.keepFontUnits;
        case TSRN_OPTION_TEXT_FONT_LINE_BOX: return o.text.fontLineBox;
        case TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG: return o.bitmapTo3d.noDialog;
        case TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO: return o.bitmapTo3d.decodeColorZero;
        case TSRN_OPTION_BITMAP_TO_3D_SAVE_AS_DXF: return o.bitmapTo3d.saveAsDxf;
        case TSRN_OPTION_BITMAP_TO_3D_ADD_FACES: return o.bitmapTo3d.addFaces;
        case TSRN_OPTION_BITMAP_TO_3D_EXTRUDE: return o.bitmapTo3d.extrude;
        case TSRN_OPTION_BITMAP_TO_3D_JOIN_OUTLINES: return o.bitmapTo3d.joinOutlines;
        case TSRN_OPTION_CONTOUR_MAP_NO_DIALOG: return o.contourMap.noDialog;
        case TSRN_OPTION_CONTOUR_MAP_SEA_LEVEL_AT_COLOR4: return o.contourMap.seaLevelAtColor4;
        case TSRN_OPTION_VIEW_SHOW_QUADS: return o.view.showQuads;
        case TSRN_OPTION_VIEW_CULL_BACK_FACES: return o.view.cullBackFaces;
        case TSRN_OPTION_VIEW_LANDSCAPE_AS_LINES: return o.view.landscapeAsLines;
        // The handle only stores the number. Starting OpenGL and redrawing are left to the export
        // layer, so a direct WriteOption changes the setting without touching the view.
        case TSRN_OPTION_VIEW_OPENGL: return o.view.openGl;
        case TSRN_OPTION_VIEW_RENDER_MODE: return o.view.renderMode;
        case TSRN_OPTION_VIEW_SHOW_TEXTURES: return o.view.showTextures;
        case TSRN_OPTION_VIEW_TEXTURE_REPLACE: return o.view.textureReplace;
        case TSRN_OPTION_VIEW_WHITE_BASE: return o.view.whiteBase;
        case TSRN_OPTION_VIEW_TWO_SIDED_LIGHTING: return o.view.twoSidedLighting;
        case TSRN_OPTION_VIEW_SHOW_GL_ERRORS: return o.view.showGlErrors;
        case TSRN_OPTION_VIEW_PAINTING_SUSPENDED: return o.view.paintingSuspended;
        case TSRN_OPTION_VIEW_DEFAULT_TEXTURE: return o.view.defaultTexture;
        case TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL: return o.view.demScaleToModel;
        case TSRN_OPTION_VIEW_SHOW_VIEW_AXES: return o.view.showViewAxes;
        case TSRN_OPTION_VIEW_ANIMATE_TEXTURES: return o.view.animateTextures;
        case TSRN_OPTION_VIEW_USE_RWX_MATERIALS: return o.view.useRwxMaterials;
        case TSRN_OPTION_VIEW_AMBIENT_FRACTION: return o.view.ambientFraction;
        case TSRN_OPTION_VIEW_DIFFUSE_FRACTION: return o.view.diffuseFraction;
        case TSRN_OPTION_VIEW_SPECULAR_FRACTION: return o.view.specularFraction;
        case TSRN_OPTION_VIEW_TRANSPARENCY_FRACTION: return o.view.transparencyFraction;
        case TSRN_OPTION_VIEW_PINNED_CENTER: return o.view.pinnedCenter;
        case TSRN_OPTION_VIEW_PIN_TO_FIXED_CENTER: return o.view.pinToFixedCenter;
        case TSRN_OPTION_VIEW_SHOW_BACKGROUND: return o.view.showBackground;
        case TSRN_OPTION_VIEW_TRACE_OPENGL: return o.view.traceOpenGl;
        case TSRN_OPTION_VIEW_TRACE_OPENGL_PASSES: return o.view.traceOpenGlPasses;
        case TSRN_OPTION_VIEW_ADAPTIVE_ZOOM: return o.view.adaptiveZoom;
        // Four settings, 0 to 3, so a written 4 ends up as 3.
        case TSRN_OPTION_VIEW_DISTANCE_LIMITS: return Field(o.view.distanceLimits, Clamp<0, 3>);
        case TSRN_OPTION_VIEW_SHOW_MEASURE_LINES: return o.view.showMeasureLines;
        case TSRN_OPTION_VIEW_INVERT_SELECTED_LINE: return o.view.invertSelectedLine;
        case TSRN_OPTION_VIEW_SHOW_BILLBOARDS: return o.view.showBillboards;
        case TSRN_OPTION_VIEW_INVERT_SELECTED_BILLBOARD: return o.view.invertSelectedBillboard;
        case TSRN_OPTION_SOFT_VIEW_OUTLINE_COLOR_FACES: return o.softView.outlineColorFaces;
        case TSRN_OPTION_SOFT_VIEW_OUTLINE_SHADED_FACES: return o.softView.outlineShadedFaces;
        case TSRN_OPTION_SOFT_VIEW_HIDE_BACK_EDGES: return o.softView.hideBackEdges;
        case TSRN_OPTION_SOFT_VIEW_DRAG_PREVIEW: return o.softView.dragPreview;
        case TSRN_OPTION_SOFT_VIEW_PLANE_INDICATOR: return o.softView.planeIndicator;
        case TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER: return o.softView.depthBuffer;
        case TSRN_OPTION_STAGE_SHOW: return o.stage.show;
        // Clamped and not reduced to zero or nonzero: a written 5 turns it on, but -5 turns it
        // off.
        case TSRN_OPTION_STAGE_CHECKERED: return Field(o.stage.checkered, Clamp<0, 1>);
        case TSRN_OPTION_STAGE_TEXTURED: return o.stage.textured;
        case TSRN_OPTION_STAGE_ORIGIN_AT_OFFSET: return o.stage.originAtOffset;
        case TSRN_OPTION_MOUSE_INVERT_WHEEL: return o.mouse.invertWheel;
        case TSRN_OPTION_MOUSE_INVERT_PAN: return o.mouse.invertPan;
        case TSRN_OPTION_MOUSE_FOCUS_DURING_DRAGS: return o.mouse.focusDuringDrags;
        // A number above 3 selects mode 3. The export layer compares the stored mode, after this
        // limit, when it decides whether to drop a mesh location.
        case TSRN_OPTION_MOUSE_MODE: return Field(o.mouse.mode, Clamp<0, 3>);
        case TSRN_OPTION_MOUSE_CENTER_ON_DOUBLE_CLICK: return o.mouse.centerOnDoubleClick;
        case TSRN_OPTION_MOUSE_LEFT_BUTTON_PANS: return o.mouse.leftButtonPans;
        case TSRN_OPTION_MOUSE_CLICK_CLICK_LOCATION: return Field(o.mouse.clickClickLocation, Clamp<0, 1>);
        case TSRN_OPTION_MOUSE_RIGHT_BUTTON_PANS: return o.mouse.rightButtonPans;
        case TSRN_OPTION_MOUSE_PICK_MEASURES: return o.mouse.pickMeasures;
        case TSRN_OPTION_MOUSE_MIDDLE_BUTTON_ZOOMS: return o.mouse.middleButtonZooms;
        case TSRN_OPTION_MOUSE_OFF: return o.mouse.off;
        case TSRN_OPTION_MOUSE_WHEEL_OFF: return o.mouse.wheelOff;
        case TSRN_OPTION_MOUSE_FIELD_OF_VIEW_DRAG: return o.mouse.fieldOfViewDrag;
        case TSRN_OPTION_MOUSE_PICK_WHILE_DRAGGING: return o.mouse.pickWhileDragging;
        case TSRN_OPTION_MOUSE_NO_VERTEX_SNAP: return o.mouse.noVertexSnap;
        // These four have named fields that other code can refer to, unlike the numbers in the
        // inert table, whose values are reached by number alone.
        case TSRN_OPTION_INERT_CLEARED_BY_READ: return o.inert.clearedByRead;
        case TSRN_OPTION_INERT_ORIGIN_SAVED: return o.inert.originSaved;
        case TSRN_OPTION_INERT_ORIGIN_PLACED: return o.inert.originPlaced;
        case TSRN_OPTION_INERT_SET_BY_READERS: return o.inert.setByReaders;
        // Reached by inert numbers and by unknown ones. Only the latter yield an empty result.
        default: return FindInertField(o, number);
    }
}

/// Keeps the text options consistent after one of them was written: each stage needs the one before it.
void LinkTextOptions(TextOptions& text, int written) {
    // Turning a stage on pulls in what it rests on. With all three off, a written extrude also
    // sets paired holes and filled faces. This must come before the tests further down, which
    // would otherwise switch extrude off again at once.
    if (written == TSRN_OPTION_TEXT_EXTRUDE && text.extrude) text.pairHoles = text.fillFaces = true;
    // Filling needs paired holes only, so extrude keeps its value.
    if (written == TSRN_OPTION_TEXT_FILL_FACES && text.fillFaces) text.pairHoles = true;
    if (written == TSRN_OPTION_TEXT_SEPARATE_OUTLINES && text.separateOutlines) text.borderPlate = true;
    // Turning a stage off takes down what rests on it, and the order carries that through: with
    // all three on, clearing paired holes clears filled faces here, and the next line then clears
    // extrude. In reverse order extrude would remain on. For options that have nothing to do with
    // text, a consistent set passes through unchanged.
    if (!text.pairHoles) text.fillFaces = false;
    if (!text.fillFaces) text.extrude = false;
    // The border plate and the separate outlines form a chain of their own, apart from the three
    // stages above.
    if (!text.borderPlate) text.separateOutlines = false;
}

}  // namespace

// Resolves one step only and passes every other number through, whether it is a known option or
// not. It can therefore be applied to a number that is already canonical: 35 gives the coordinate
// decimals, and that option gives itself.
int CanonicalOption(int number) {
    const Alias* alias = std::ranges::find(kAliases, number, &Alias::number);
    return alias == std::end(kAliases) ? number : alias->option;
}

int ReadOption(Options& options, int number) {
    // Once there is a set from a file header, it is the one that is read. The options can't be
    // const here, since the lookup gives writable handles and may add an entry for an inert
    // number.
    XyzImportOptions& xyz = options.xyzHeader ? *options.xyzHeader : options.xyzImport;
    const std::optional<Field> field = FindField(options, xyz, CanonicalOption(number));
    // An unknown number reads as 0, which a caller can't tell from an option that is set to 0.
    return field ? field->Read() : 0;
}

void WriteOption(Options& options, int number, int value) {
    // Once a file had a header, the XYZ import options stand in two sets.
    options.ChangeXyzImport([&](XyzImportOptions& xyz) {
        // Looked up inside the callback, because the handle must point into the set that is passed
        // in. A lookup made once outside would keep writing to the same set. For an option that
        // isn't about XYZ import, a repeated run just stores the same value again.
        const std::optional<Field> field = FindField(options, xyz, CanonicalOption(number));
        // An unknown number is ignored without a sign to the caller, and the text options are not
        // touched.
        if (!field) return;
        // What is stored may differ from what was passed, so a caller that needs the value in
        // force has to read it back: a default pen of 300 reads as 7.
        field->Write(value);
        // Runs after the write, as it tests the new value. The number as given is enough, because
        // no alias leads to a text option; if one is ever added, the canonical number is needed
        // here.
        LinkTextOptions(options.text, number);
    });
}

}  // namespace tsrn::api
