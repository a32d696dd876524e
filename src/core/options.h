// Everything a host can set: the numbered options and the named settings, with their defaults.
// A comment of numbers gives those of the field's option, which tsrn/options.h describes.
// Where the interface stores a number unchecked, an enumeration may hold a value that has no name.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>

#include "core/grid_clip.h"

namespace tsrn {

/// An on/off option that is used like a bool, yet gives the host back the very number it wrote.
class Switch {
public:
    // Left implicit so that a field can be initialised with, and assigned, a plain bool. An int
    // that comes this way passes through bool as well: assigning 5 stores 1, so a host's number
    // has to come in by setNumber.
    constexpr Switch(bool on) : number_(on) {}
    // Each number but 0 counts as on, so 2 and -1 are both true. Comparing two Switches with ==
    // compares these bools and not the numbers behind them.
    constexpr operator bool() const { return number_ != 0; }

    constexpr int number() const { return number_; }
    // Stores the number without reducing it to 0 or 1: after setNumber(2) the option is on and
    // number() gives 2 back. Assigning a bool later replaces the whole object, and the 2 is lost.
    constexpr void setNumber(int number) { number_ = number; }

private:
    // Needs no initialiser because the constructor from bool sets it. There is no default
    // constructor, so a struct with a Switch field must give that field a default to be
    // default-constructible itself.
    int number_;
};

/// How the model's Z-up (x, y, z) is laid out in a triple outside the library.
enum class AxisOrder {
    // The model point (1, 2, 3) is laid out as (1, 2, 3) here, as (1, 3, 2) for Xzy and as (1, 3,
    // -2) for XzMinusY. Exchanging two axes turns a right-handed system into a left-handed one and
    // negating one axis turns it back, so the minus sign is what separates the last two.
    Xyz = 0,       ///< (x, y, z): right-handed, Z up
    Xzy = 1,       ///< (x, z, y): left-handed, Y up
    XzMinusY = 2,  ///< (x, z, -y): right-handed, Y up
};

struct NumberOptions {
    // Nine option numbers share this one field, so they cannot hold different values: what is
    // stored for 20 also holds for 151.
    int coordinateDecimals = 6;  ///< 20, 35, 65, 94, 97, 102, 105, 126, 151
    int translateDecimals = 10;  ///< 131
    int uvDecimals = 4;          ///< 132
    int colorDecimals = 4;       ///< 138
    int normalDecimals = 4;      ///< 153
    bool compact = false;        ///< 152
};

struct TextureOptions {
    bool searchKnownFolders = true;    ///< 83
    bool askForMissing = true;         ///< 87
    bool writeFolder = true;           ///< 109
    bool searchOnRebuild = true;       ///< 110
    bool relativeFolder = false;       ///< 158
    bool relativeAfterExport = false;  ///< 272
};

struct CleanupOptions {
    bool removeDuplicateFaces = true;  ///< 77
    bool mergeVertices = true;         ///< 134
    bool showCaptions = false;         ///< 285
    bool skip = false;                 ///< 291
};

// The explicit enumerator values are the numbers of options 21, 22, 24 and 90 as a host knows
// them. Renumbering them would change the meaning of what hosts write; a new choice takes a number
// that is still free.
struct DxfOptions {
    enum class LineEnd { CrLf = 0, Lf = 1, Cr = 2 };
    enum class Sections { EntitiesOnly = 0, TablesAndBlocks = 1, WithHeader = 2 };
    enum class Release { R10Flatland = 0, R10 = 1, R11 = 2 };
    enum class TextMode { Skip = 0, Flat = 1, Extruded = 2 };
    // Each constant is a bit of its own, so that kinds can be combined with | and tested with &. A
    // further kind would take 32, and would be off by default unless entityKinds is raised too.
    static constexpr int kShape = 1, kText = 2, kAttdef = 4, kAttrib = 8, kDimension = 16;

    // A Switch returns the very number that was stored, while a plain bool such as
    // keepHiddenLayers reduces 2 to true. Exchanging one type for the other changes what can be
    // read back, though not whether the option is on.
    Switch splitLayersByPen = true;                 ///< 5
    TextMode textMode = TextMode::Skip;             ///< 90
    bool keepHiddenLayers = false;                  ///< 192
    LineEnd lineEnd = LineEnd::CrLf;                ///< 21
    Sections sections = Sections::TablesAndBlocks;  ///< 22
    // All five bits above are set: 1 + 2 + 4 + 8 + 16 = 31. Without kText it is 31 - 2 = 29. Test
    // single bits with &, since == fails as soon as two kinds are on.
    int entityKinds = 31;                           ///< 23
    Release release = Release::R10;                 ///< 24
    Switch replaceFontNames = false;                ///< 25
    Switch write3dFaces = true;                     ///< 26
    bool writeText = false;                         ///< 220
    std::string fontName = "Times New Roman";       ///< The font in which texts are read.
    std::string styleFontName = "txt";              ///< The font file that replaces those of the STYLE table.
    std::string styleBigFontName;                   ///< The same for their big fonts.
};

struct ImagineOptions {
    Switch writeImagineParent = false;  ///< 11
    int writeByPen = 0;                 ///< 15
    Switch useSavedParentAxis = false;  ///< 19
};

struct MetafileOptions {
    enum class MeshMode { Mesh = 0, Triangles = 1, PolygonsAndTriangles = 2, TriMesh = 3 };
    enum class PixmapDepth { Rgb16 = 0, Rgb24 = 1, Rgb32WithAlpha = 2 };

    MeshMode meshOutputMode = MeshMode::Mesh;      ///< 80
    PixmapDepth pixmapDepth = PixmapDepth::Rgb16;  ///< 119
    bool writeBackfacingStyle = true;              ///< 125
    bool writeGroups = true;                       ///< 130
    bool writeTableOfContents = true;              ///< 178
};

struct LightscapeOptions {
    Switch blockLibrary = false;        ///< 27
    Switch centerBlock = true;          ///< 28
    Switch defaultAttributes = false;   ///< 29
    // This and timeUnit are plain ints without an enumeration, so the compiler does not object
    // when one is assigned to the other, or to a unit of MayaOptions.
    int lengthUnit = 2;                 ///< 30
    Switch americanLightUnits = false;  ///< 31
    int timeUnit = 0;                   ///< 32
};

struct RenderWareOptions {
    enum class Structure { ClumpPerLayer = 0, SingleClump = 1, Prototypes = 2, Hierarchy = 3 };
    // Two bits for omissions; 4 + 8 = 12 asks for both. Neither has the value 1, so a true that is
    // converted to int sets neither of them.
    static constexpr int kOmitLayerComments = 4, kOmitTextureBrackets = 8;

    Structure structure = Structure::ClumpPerLayer;  ///< 33
    Switch numberVertices = true;                    ///< 34
    Switch centerLayers = true;                      ///< 36
    Switch centerLandscape = true;                   ///< 37
    Switch hierarchyPrototypes = true;               ///< 38
    // With 0 neither of the two bits above is set. Other bits in a stored number have no name in
    // this struct, so test with & rather than ==.
    int omissions = 0;                               ///< 64
    bool outerClump = true;                          ///< 76
    bool modelMaterial = false;                      ///< 139
    bool scriptHeader = false;                       ///< 140
    bool omitModelBegin = false;                     ///< 141
    bool prelight = true;                            ///< 143
    bool plainExtensions = false;                    ///< 144
};

struct MayaOptions {
    int linearUnit = 1;   ///< 99
    int angularUnit = 0;  ///< 100
    int timeUnit = 5;     ///< 101
};

struct VrmlOptions {
    // Has the same names and numbers as DxfOptions::TextMode but is a type of its own: options 62
    // and 90 are set apart, and neither value converts to the other without a cast.
    enum class TextMode { Skip = 0, Flat = 1, Extruded = 2 };
    // The three font fields below start from these constants, which can also put one font back
    // without building a whole VrmlOptions. Change a default here and not at the field, so that
    // the two stay alike.
    static constexpr const char* kDefaultSerifFont = "Times New Roman";
    static constexpr const char* kDefaultSansFont = "Microsoft Sans Serif";
    static constexpr const char* kDefaultTypewriterFont = "Courier New";

    TextMode textMode = TextMode::Skip;  ///< 62
    int sphereLevel = 6;                 ///< 67
    int coneSegments = 24;               ///< 68
    int cylinderSegments = 24;           ///< 69
    Switch reportUnsupported = false;    ///< 70
    bool readInlines = true;             ///< 114
    bool reorientLights = false;         ///< 203
    bool mitredExtrusions = false;       ///< 271
    int version1Header = 1;              ///< 71
    int version2Header = 255;            ///< 72
    Switch elevationGrid = false;        ///< 73
    double lightMergeDistance = 0.0;
    // Unlike these, the angles in Options are in degrees. 0.25 is about 14.3 degrees, 0.3 about
    // 17.2 and 0.5 about 28.6. To use an angle such as the 25.0 of hardNormalAngle here, multiply
    // it by pi / 180, which gives about 0.436.
    std::array<double, 3> creaseAngles = {0.25, 0.3, 0.5};  ///< Radians, by primitive kind.
    std::string serifFont = kDefaultSerifFont;
    std::string sansFont = kDefaultSansFont;
    std::string typewriterFont = kDefaultTypewriterFont;
};

struct ColladaOptions {
    enum class UpAxis { X = 0, Y = 1, Z = 2 };

    // The default is not the enumerator with the value 0: UpAxis{} is X, while a new
    // ColladaOptions holds Y. When resetting, take the value from the struct.
    UpAxis upAxis = UpAxis::Y;             ///< 262
    bool applyKmlPlacement = false;        ///< 265
    bool alwaysWriteTransparency = false;  ///< 266
};

/// What the Kerkythea writer gives one kind of light. The numbers are those of directional, point and spot lights.
struct KerkytheaLight {
    enum class Attenuation { None = 0, Inverse = 1, InverseSquare = 2 };

    // The zeros here and in hotSpot hold only for a light that is built on its own, as
    // KerkytheaOptions gives its three lights other angles. Reset one of those from
    // KerkytheaOptions{}, since KerkytheaLight{} would turn both of its angles into 0.
    double fallOff = 0.0;  ///< Degrees.
    double hotSpot = 0.0;  ///< Degrees.
    double multiplier = 1.0;
    double radius = 0.2;
    // The numbers come in the order directional, point, spot: 198 is directional.attenuation, 199
    // point.attenuation and 200 spot.attenuation. The lists below follow the same order.
    Attenuation attenuation = Attenuation::Inverse;  ///< 198, 199, 200
    bool shadow = true;                              ///< 221, 222, 223
    bool softShadow = true;                          ///< 224, 225, 226
    bool globalPhotons = true;                       ///< 227, 228, 229
    bool causticPhotons = true;                      ///< 230, 231, 232
    bool negative = false;                           ///< 233, 234, 235
};

struct KerkytheaOptions {
    enum class DirectionalAs { Point = 0, Sun = 1, Spot = 2 };

    bool writeEmittance = true;                        ///< 193
    bool emitter = false;                              ///< 194
    bool pointsAsSpots = false;                        ///< 195
    DirectionalAs directionalAs = DirectionalAs::Sun;  ///< 196
    bool pointsFaceUp = false;                         ///< 197
    bool overrideSpotAngles = false;                   ///< 201
    bool useHotFraction = false;                       ///< 202
    bool pngAlpha = false;                             ///< 219
    double hotFraction = 0.5;
    // Only the two angles are named, so the other members keep the defaults of KerkytheaLight,
    // such as a multiplier of 1.0 and a radius of 0.2. This form needs an aggregate and names in
    // the order of declaration: giving KerkytheaLight a constructor, or moving hotSpot before
    // fallOff, stops these lines from compiling.
    KerkytheaLight directional{.fallOff = 140.0, .hotSpot = 80.0};
    KerkytheaLight point{.fallOff = 120.0, .hotSpot = 30.0};
    KerkytheaLight spot{.fallOff = 130.0, .hotSpot = 60.0};
};

// One type serves two sources: the host's wishes in Options::xyzImport and a file's own statements
// in Options::xyzHeader. A field added here exists in both, so a host's change to it belongs in
// Options::ChangeXyzImport.
struct XyzImportOptions {
    enum class Type { Mesh = 0, ProbeScan = 1, DoubleZScan = 2 };
    enum class NoData { DeleteTriangles = 0, UseMinimumZ = 1, UseReplacement = 2 };
    enum class Extra { None = 0, Id = 1, Rgb = 2, Skip = 3 };

    bool setByHost = false;                           ///< 204
    Type type = Type::Mesh;                           ///< 205
    bool binary = false;                              ///< 206
    bool bigEndian = false;                           ///< 207
    bool doubles = false;                             ///< 208
    bool byColumn = false;                            ///< 209
    bool readClip = false;                            ///< 210
    AxisOrder axisOrder = AxisOrder::Xyz;             ///< 211
    bool saveAsDxf = false;                           ///< 212
    bool useNoData = false;                           ///< 214
    NoData noDataHandling = NoData::DeleteTriangles;  ///< 215
    bool scaleZ = false;                              ///< 216
    Extra extraValues = Extra::None;                  ///< 217, 276
    bool idAsLayerName = false;                       ///< 218
    bool rgbIntegers = false;                         ///< 277
    int skipCount = 0;                                ///< 278
    // Three characters: a comma, a space and a semicolon. The space is part of the value and not
    // layout.
    std::string delimiters = ", ;";
    int rows = 0;
    int columns = 0;
    GridClip clip;
    double noDataValue = -9999.0;
    double noDataReplacement = 0.0;
    double scaleFactorZ = 1.0;
    std::string dxfFileName;
    double dxfScale = 1.0;
};

// Repeats the format fields of XyzImportOptions, so that a file can be read in one layout and
// written in another. The byte order, for example, is option 207 for reading and 163 for writing.
// Options::ChangeXyzImport does not touch these.
struct XyzOutputOptions {
    bool binary = false;                   ///< 162
    bool bigEndian = false;                ///< 163
    bool doubles = false;                  ///< 164
    AxisOrder axisOrder = AxisOrder::Xyz;  ///< 165
    bool writeHeader = false;              ///< 166
    bool tabDelimiter = false;             ///< 168
    bool axisLetters = false;              ///< 169
};

struct MeshToLandscapeOptions {
    enum class Result { Points = 0, Landscape = 1, GridMesh = 2 };
    // Unlike those of Result, these enumerators have no explicit numbers, as no option carries
    // them. Their order is not part of the interface.
    enum class DropMode { KeepAll, DropSeaLevel, DropBelow };

    bool stretchX = false;           ///< 170
    bool stretchY = false;           ///< 171
    Result result = Result::Points;  ///< 172
    bool keepPoints = false;         ///< 173
    bool dropLowFaces = false;       ///< 174
    bool makeSolid = false;          ///< 175
    bool makeUvs = false;            ///< 176
    bool writeXyzFile = false;       ///< 177

    DropMode dropMode = DropMode::KeepAll;  ///< No call sets it.
};

/// TrueType text. Extruding implies filling, and filling implies pairing holes.
struct TextOptions {
    int curveSteps = 3;                ///< 52
    bool bold = false;                 ///< 53
    bool italic = false;               ///< 54
    Switch simplifyOutlines = true;    ///< 55
    // The switches are stored independently of each other. When fillFaces is turned off and
    // extrude stays on, both numbers remain as written, so the implications named above are for
    // the code that reads these options to apply.
    Switch pairHoles = true;           ///< 56
    Switch fillFaces = true;           ///< 57
    Switch extrude = true;             ///< 58
    Switch layerPerCharacter = false;  ///< 59
    Switch borderPlate = false;        ///< 60
    Switch separateOutlines = false;   ///< 61
    bool reverseOutlines = false;      ///< 267
    bool allPointsOnCurve = false;     ///< 268
    bool keepFontUnits = false;        ///< 269
    bool fontLineBox = false;          ///< 270
    double height = 1.0;
    double depth = 0.1;
    double border = 0.25;
    std::string faceName = "Times New Roman";
    // With the separator in place a file name can be appended directly. Code that sets the folder
    // has to add the separator when it is absent.
    std::string fontFolder;  ///< Empty, or ends in a separator.
};

struct BitmapTo3dOptions {
    bool noDialog = false;         ///< 241
    bool decodeColorZero = false;  ///< 242
    bool saveAsDxf = false;        ///< 243
    bool addFaces = true;          ///< 244
    bool extrude = true;           ///< 245
    bool joinOutlines = true;      ///< 253
    double extrudeHeight = 10.0;
};

struct ContourMapOptions {
    bool noDialog = false;          ///< 246
    bool seaLevelAtColor4 = false;  ///< 247
    // SetValues keeps both multipliers above 0 and at most 127; NaN, an infinity, 0 or a negative
    // number gives 1. That fallback is written there and does not follow the default of 10.0
    // below.
    double multiplierBelow = 1.0;
    double multiplierAbove = 10.0;
    // SetValues stores the magnitude, so -12 arrives as 12, and NaN or an infinity as 0. Assigning
    // the field directly goes round this.
    double minimumHeight = 0.0;
    // SetValues falls back to this very initialiser when it is given a spacing that is not finite
    // and above 0. It therefore has to be a usable spacing itself, and changing it changes the
    // fallback too.
    double spacing = 30.0;
    bool variableSpacing = false;  ///< The heights come from `heightsFile`.
    std::string heightsFile;

    /// Stores the four numbers, each brought into its range.
    void SetValues(double below, double above, double minimum, double gridSpacing);
};

struct ViewOptions {
    // An enumeration of this kind has int beneath it, so a number without a name, such as 12, is
    // held as it is and is no undefined value. A switch over the mode needs a branch for such
    // numbers, and a table needs a range check.
    enum class RenderMode {
        Points = 0,
        Boxes = 1,
        WireOneColor = 2,
        HiddenWireOneColor = 3,
        Wire = 4,
        HiddenWire = 5,
        Flat = 6,
        FlatPerMaterial = 7,
        SmoothPerMaterial = 8,
        Smooth = 9,
    };
    // Two bits that distanceLimits combines, so that each limit can be turned on without the
    // other.
    static constexpr int kLimitMinimum = 1, kLimitMaximum = 2;

    Switch showQuads = false;                               ///< 44
    bool cullBackFaces = false;                             ///< 45, 89
    Switch landscapeAsLines = false;                        ///< 48
    bool openGl = true;                                     ///< 78
    RenderMode renderMode = RenderMode::SmoothPerMaterial;  ///< 79
    bool showTextures = true;                               ///< 82
    bool textureReplace = false;                            ///< 84
    bool whiteBase = true;                                  ///< 85
    bool twoSidedLighting = true;                           ///< 88
    bool showGlErrors = false;                              ///< 118
    Switch paintingSuspended = false;                       ///< 120
    bool defaultTexture = true;                             ///< 121
    bool demScaleToModel = true;                            ///< 122
    bool showViewAxes = false;                              ///< 123
    bool animateTextures = false;                           ///< 135
    bool useRwxMaterials = false;                           ///< 142
    bool ambientFraction = false;                           ///< 145
    bool diffuseFraction = false;                           ///< 146
    bool specularFraction = false;                          ///< 147
    // The only one of the four fraction options that starts on, so a reset must not set all four
    // alike.
    bool transparencyFraction = true;                       ///< 148
    bool pinnedCenter = false;                              ///< 181
    bool pinToFixedCenter = false;                          ///< 182
    bool showBackground = false;                            ///< 240
    bool traceOpenGl = false;                               ///< 251
    bool traceOpenGlPasses = false;                         ///< 261
    bool adaptiveZoom = true;                               ///< 263
    // 3 is kLimitMinimum + kLimitMaximum, so both limits are on. 1 leaves only the minimum, 2 only
    // the maximum and 0 neither.
    int distanceLimits = 3;                                 ///< 286
    bool showMeasureLines = false;                          ///< 288
    bool invertSelectedLine = false;                        ///< 292
    bool showBillboards = false;                            ///< 293
    bool invertSelectedBillboard = false;                   ///< 298
    bool showBoundingBox = false;                           ///< The box around the model is drawn. No call sets it.
    std::string backgroundImage;
    double roamingFieldOfView = 65.0;  ///< Degrees, for a new roaming camera.
};

struct SoftViewOptions {
    // Bits for dragPreview. They can be added up: 2 + 4 = 6 stands for points and edges without
    // boxes.
    static constexpr int kPreviewBoxes = 1, kPreviewPoints = 2, kPreviewEdges = 4;

    Switch outlineColorFaces = false;  ///< 42
    Switch outlineShadedFaces = true;  ///< 43
    Switch hideBackEdges = false;      ///< 46
    // The default 1 is kPreviewBoxes alone; adding kPreviewEdges makes it 5.
    int dragPreview = 1;               ///< 49
    Switch planeIndicator = true;      ///< 50
    bool depthBuffer = false;          ///< 63
};

/// The ground that the model stands on in the view.
struct StageOptions {
    bool show = false;            ///< 236
    bool checkered = false;       ///< 237
    bool textured = false;        ///< 238
    bool originAtOffset = false;  ///< 239
    // In this header only bools, ints, Switches and enumerations carry option numbers. Doubles and
    // strings, such as the sizes, offsets and image here, are named settings without one.
    double spacing = 1.0;
    double sizeX = 20.0;
    double sizeY = 20.0;
    double offsetX = 0.0;
    double offsetY = 0.0;
    std::string image;
};

struct MouseOptions {
    // ObserverMeshLocation is 1 + 2, yet the mode is compared as a whole value and not bit by bit.
    // A further mode that picks locations has to be added to PicksMeshLocations by name.
    enum class Mode { Normal = 0, MeshLocation = 1, Observer = 2, ObserverMeshLocation = 3 };

    bool invertWheel = false;          ///< 252
    bool invertPan = false;            ///< 255
    bool focusDuringDrags = false;     ///< 256
    Mode mode = Mode::Normal;          ///< 282
    bool centerOnDoubleClick = false;  ///< 283
    bool leftButtonPans = false;       ///< 284
    bool clickClickLocation = false;   ///< 287
    bool rightButtonPans = false;      ///< 289
    bool pickMeasures = false;         ///< 290
    bool middleButtonZooms = false;    ///< 294
    bool off = false;                  ///< 295
    bool wheelOff = false;             ///< 296
    bool fieldOfViewDrag = false;      ///< 297
    bool pickWhileDragging = false;    ///< 299
    bool noVertexSnap = false;         ///< 300

    // True for the modes 1 and 3, false for 0 and 2. A stored number without a name, such as 7,
    // also gives false.
    bool PicksMeshLocations() const { return mode == Mode::MeshLocation || mode == Mode::ObserverMeshLocation; }
};

/// Numbers that steer nothing, but that a host can write and read back.
struct InertOptions {
    int clearedByRead = 0;       ///< 0
    int originSaved = 0;         ///< 9
    int originPlaced = 0;        ///< 10
    int setByReaders = 2;        ///< 40
    // Holds one number per option. An option that the host has not written has no entry, so look
    // it up with find: the [] operator would add an entry of 0, which then looks as if the host
    // had written it.
    std::map<int, int> written;  ///< What the host wrote to the others, by number.
};

// The groups are members rather than pointers, so Options{} builds their defaults along with its
// own, and a copy has groups of its own that can be changed without affecting the original.
struct Options {
    // The interface.
    AxisOrder axisOrder = AxisOrder::Xyz;     ///< 51
    bool debugMessages = false;               ///< 258
    std::string defaultLayerName = "Object";  ///< For a layer that a reader makes without a name.

    // Reading and processing.
    Switch exactPenMatch = false;         ///< 3
    Switch alignNormalsOnRead = false;    ///< 6
    Switch checkPens = false;             ///< 14
    bool askBeforeMerge = true;           ///< 93
    int defaultPen = 7;                   ///< 254
    bool fixInvertedTransparency = true;  ///< 264
    // With 5.0, two triangles that are 3 degrees apart may be joined, and two that are 8 degrees
    // apart may not. A larger value accepts quads that are less flat.
    double triQuadAngle = 5.0;            ///< Degrees between two triangles that may still form a quad.
    // The corners of a rectangle, at 90 degrees, pass. A quad with a corner of 150 degrees does
    // not, even when its triangles are flat to each other.
    double triQuadEdgeAngle = 130.0;      ///< The widest corner of such a quad, in degrees.
    double hardNormalAngle = 25.0;        ///< Degrees; also what Tsrn_VertNormCalculate smooths with.
    double softNormalAngle = 40.0;        ///< Degrees.
    CleanupOptions cleanup;

    // Writing, shared by many formats.
    Switch writeLineRecords = true;             ///< 12
    Switch doubleSidedFaces = false;            ///< 13
    Switch writeQuads = true;                   ///< 17
    Switch reverseWinding = true;               ///< 18
    Switch avatarOption = true;                 ///< 39
    bool writeTextures = true;                  ///< 74
    bool writeVertexNormals = false;            ///< 86
    // Seven option numbers share this flag, so groups cannot be on for one of them and off for
    // another. Giving one a setting of its own takes a new field.
    bool writeHierarchyGroups = false;          ///< 96, 104, 107, 187, 190, 249, 259
    bool textureAsDiffuse = true;               ///< 111
    bool divideWithoutAsking = false;           ///< 115
    bool writePointRecords = true;              ///< 117
    bool writeVertexColors = false;             ///< 149
    bool combineLayers = false;                 ///< 155
    bool noIndent = false;                      ///< 159, 161
    bool filePerLayer = false;                  ///< 180
    bool originAtModelBase = true;              ///< 188, 260
    bool splitCloudColors = true;               ///< 275
    std::string producedBy;                     ///< The producer that file headers name.
    std::string defaultObjectName = "Unknown";  ///< For an object that is written without a name.
    NumberOptions numbers;
    TextureOptions textures;

    // Formats with only a few options.
    bool writeMtlFile = true;             ///< 75
    bool writeObjGroups = false;          ///< 156
    bool warnStlNotPositive = false;      ///< 112
    bool warnStlManySolids = true;        ///< 113
    Switch swapNodeYZ = false;            ///< 16
    bool use3dsKeyframer = true;          ///< 133
    bool mergeDuplicateMaterials = true;  ///< 157
    bool lwSkipLimitQuestion = false;     ///< 116
    bool lwRgbColorMaps = false;          ///< 150
    bool lxoCameraAndLight = true;        ///< 248
    bool lxoRelativeToPivots = false;     ///< 250
    bool xsiLights = false;               ///< 108
    bool povSceneSetup = true;            ///< 154
    // Separate from vrml.elevationGrid, option 73: turning one on leaves the other as it was.
    Switch x3dElevationGrid = false;      ///< 128
    int x3dHeader = 255;                  ///< 129
    int inventorHeader = 127;             ///< 160
    bool xamlBareViewport = false;        ///< 274
    bool xglSingleLine = false;           ///< 186
    bool cableModSingleLine = false;      ///< 189
    int cableModUnit = 1;                 ///< 191
    // Text rather than a number, so that "6.0" keeps its decimal, which a double does not
    // remember.
    std::string mayaVersion = "6.0";
    // The flag is kept apart from the text, so turning the prefix off does not lose a text that
    // the host chose. The material prefix below works the same way.
    bool dxUseFramePrefix = true;
    std::string dxFramePrefix = "Frame_";
    bool dxUseMaterialPrefix = true;
    std::string dxMaterialPrefix = "Mat_";

    // Formats with many.
    DxfOptions dxf;
    ImagineOptions imagine;
    MetafileOptions metafile;
    LightscapeOptions lightscape;
    RenderWareOptions renderWare;
    MayaOptions maya;
    VrmlOptions vrml;
    ColladaOptions collada;
    KerkytheaOptions kerkythea;
    // The host's own settings. While xyzHeader holds a value the host reads that instead, so a
    // change made only here would not show when it is read back. ChangeXyzImport changes both.
    XyzImportOptions xyzImport;
    /// What the last XYZ file said of itself, if it had a header. The host reads these in the place of its own.
    std::optional<XyzImportOptions> xyzHeader;
    XyzOutputOptions xyzOutput;

    // Tools.
    bool snapRigidly = true;         ///< 179
    bool editAlongViewAxes = false;  ///< Vertices are moved, turned and scaled along the view's axes.
    bool snapToSurface = false;      ///< 273
    MeshToLandscapeOptions meshToLandscape;
    TextOptions text;
    BitmapTo3dOptions bitmapTo3d;
    ContourMapOptions contourMap;

    // The views.
    ViewOptions view;
    SoftViewOptions softView;
    StageOptions stage;
    MouseOptions mouse;

    InertOptions inert;

    /// Changes the host's own XYZ options, and those that a header has left.
    template <class Change>
    void ChangeXyzImport(Change change) {
        // The same callable runs here and, when there is a header, once more below. It must give
        // the same result both times, so it should assign a captured string and not move from it.
        change(xyzImport);
        // Without a header there is nothing more to do, and none is created, as that would make
        // the host's settings look like those of a file. With one, only the fields that the
        // callable sets are changed; the rest of what the file said stays.
        if (xyzHeader) change(*xyzHeader);
    }
};

}  // namespace tsrn
