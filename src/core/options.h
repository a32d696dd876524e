// Everything a host can set: the numbered options and the named settings, with their defaults.
// A comment that begins with a number gives the option's number in Tsrn_ReadFlag and Tsrn_WriteFlag.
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
    constexpr Switch(bool on) : number_(on) {}
    constexpr operator bool() const { return number_ != 0; }

    constexpr int number() const { return number_; }
    constexpr void setNumber(int number) { number_ = number; }

private:
    int number_;
};

/// How the model's Z-up (x, y, z) is laid out in a triple outside the library.
enum class AxisOrder {
    Xyz = 0,       ///< (x, y, z): right-handed, Z up
    Xzy = 1,       ///< (x, z, y): left-handed, Y up
    XzMinusY = 2,  ///< (x, z, -y): right-handed, Y up
};

struct NumberOptions {
    int coordinateDecimals = 6;  ///< 20, 35, 65, 94, 97, 102, 105, 126, 151: decimal places of coordinates
    int translateDecimals = 10;  ///< 131: decimal places of RenderWare "Translate" values
    int uvDecimals = 4;          ///< 132: decimal places of texture coordinates
    int colorDecimals = 4;       ///< 138: decimal places of colours and material values
    int normalDecimals = 4;      ///< 153: decimal places of normals
    bool compact = false;        ///< 152: numbers without a leading or trailing zero
};

struct TextureOptions {
    bool searchKnownFolders = true;    ///< 83: look for a missing texture in the folders where others were found
    bool askForMissing = true;         ///< 87: offer to search for a missing texture or mask file
    bool writeFolder = true;           ///< 109: a written texture reference includes its folder
    bool searchOnRebuild = true;       ///< 110: search for missing textures whenever the texture list is rebuilt
    bool relativeFolder = false;       ///< 158: that folder is written relative to the output file
    bool relativeAfterExport = false;  ///< 272: what option 158 becomes once embedded textures were exported
};

struct CleanupOptions {
    bool removeDuplicateFaces = true;  ///< 77: drop quads that repeat one cut the other way
    bool mergeVertices = true;         ///< 134: merge coincident vertices
    bool showCaptions = false;         ///< 285: show the clean-up's progress captions
    bool skip = false;                 ///< 291: skip duplicate removal and the record clean-up altogether
};

struct DxfOptions {
    enum class LineEnd { CrLf = 0, Lf = 1, Cr = 2 };
    enum class Sections { EntitiesOnly = 0, TablesAndBlocks = 1, WithHeader = 2 };
    enum class Release { R10Flatland = 0, R10 = 1, R11 = 2 };
    enum class TextMode { Skip = 0, Flat = 1, Extruded = 2 };
    static constexpr int kShape = 1, kText = 2, kAttdef = 4, kAttrib = 8, kDimension = 16;

    Switch splitLayersByPen = true;                 ///< 5: reading gives one layer for each pen of a layer
    TextMode textMode = TextMode::Skip;             ///< 90: texts are read as 0 nothing, 1 flat, 2 extruded letters
    bool keepHiddenLayers = false;                  ///< 192: layers that are off or frozen keep their output flag
    LineEnd lineEnd = LineEnd::CrLf;                ///< 21: line ends written: 0 CR LF, 1 LF, 2 CR
    Sections sections = Sections::TablesAndBlocks;  ///< 22: 0 entities only, 1 also tables and blocks, 2 also header
    int entityKinds = 31;                           ///< 23: mask: 1 SHAPE, 2 TEXT, 4 ATTDEF, 8 ATTRIB, 16 DIMENSION
    Release release = Release::R10;                 ///< 24: 0 release 10 with FLATLAND, 1 release 10, 2 release 11+
    Switch replaceFontNames = false;                ///< 25: replace the font file names of the STYLE table
    Switch write3dFaces = true;                     ///< 26: write 3DFACE entities, else polyface meshes
    bool writeText = false;                         ///< 220: write text records as TEXT entities
    std::string fontName = "Times New Roman";       ///< The font in which texts are read.
    std::string styleFontName = "txt";              ///< The font file that replaces those of the STYLE table.
    std::string styleBigFontName;                   ///< The same for their big fonts.
};

struct ImagineOptions {
    Switch writeImagineParent = false;  ///< 11: write a parent object above the layers
    int writeByPen = 0;                 ///< 15: when 1, a model read from DXF is grouped by pen
    Switch useSavedParentAxis = false;  ///< 19: the parent takes the axis of the one last read; set by the reader
};

struct MetafileOptions {
    enum class MeshMode { Mesh = 0, Triangles = 1, PolygonsAndTriangles = 2, TriMesh = 3 };
    enum class PixmapDepth { Rgb16 = 0, Rgb24 = 1, Rgb32WithAlpha = 2 };

    MeshMode meshOutputMode = MeshMode::Mesh;      ///< 80: 0 Mesh, 1 Triangles, 2 Polygons and Triangles, 3 TriMesh
    PixmapDepth pixmapDepth = PixmapDepth::Rgb16;  ///< 119: texture pixels: 0 16 bits, 1 24 bits, 2 32 bits if alpha
    bool writeBackfacingStyle = true;              ///< 125: a BackfacingStyle for each layer
    bool writeGroups = true;                       ///< 130: each layer inside BeginGroup and EndGroup
    bool writeTableOfContents = true;              ///< 178: text files end with a table of contents
};

struct LightscapeOptions {
    Switch blockLibrary = false;        ///< 27: write a block library, with indented entities, not a preparation file
    Switch centerBlock = true;          ///< 28: the block is written about the middle of the model
    Switch defaultAttributes = false;   ///< 29: every layer uses ".Default Attr"
    int lengthUnit = 2;                 ///< 30: 0 mm, 1 cm, 2 m, 3 km, 4 inches, 5 feet, 6 miles; stored unchecked
    Switch americanLightUnits = false;  ///< 31: light units "AS", else "SI"
    int timeUnit = 0;                   ///< 32: 0 seconds, 1 minutes, 2 hours; stored unchecked
};

struct RenderWareOptions {
    enum class Structure { ClumpPerLayer = 0, SingleClump = 1, Prototypes = 2, Hierarchy = 3 };
    static constexpr int kOmitLayerComments = 4, kOmitTextureBrackets = 8;

    Structure structure = Structure::ClumpPerLayer;  ///< 33: 0 clump per layer, 1 one clump, 2 prototypes, 3 hierarchy
    Switch numberVertices = true;                    ///< 34: vertex lines end with their running number
    Switch centerLayers = true;                      ///< 36: prototypes and clumps are written about their centre
    Switch centerLandscape = true;                   ///< 37: a landscape is written about its centre and lowest point
    Switch hierarchyPrototypes = true;               ///< 38: a hierarchy holds instances of prototypes
    int omissions = 0;                               ///< 64: mask: 4 no layer comments, 8 no texture brackets
    bool outerClump = true;                          ///< 76: the layers' clumps are wrapped in one more
    bool modelMaterial = false;                      ///< 139: write a material block for the whole model
    bool scriptHeader = false;                       ///< 140: begin with the script file comment
    bool omitModelBegin = false;                     ///< 141: leave out "ModelBegin" and "ModelEnd"
    bool prelight = true;                            ///< 143: write prelight colours
    bool plainExtensions = false;                    ///< 144: "prelight" and "Collision" are not behind "#! "
};

struct MayaOptions {
    int linearUnit = 1;   ///< 99: 0 mm, 1 cm, 2 m, 3 km, 4 inch, 5 foot, 6 yard, 7 mile; stored unchecked
    int angularUnit = 0;  ///< 100: 0 degree, 1 radian; stored unchecked
    int timeUnit = 5;     ///< 101: index of the frame rate's name; stored unchecked
};

struct VrmlOptions {
    enum class TextMode { Skip = 0, Flat = 1, Extruded = 2 };
    static constexpr const char* kDefaultSerifFont = "Times New Roman";
    static constexpr const char* kDefaultSansFont = "Microsoft Sans Serif";
    static constexpr const char* kDefaultTypewriterFont = "Courier New";

    TextMode textMode = TextMode::Skip;  ///< 62: Text nodes are read as 0 nothing, 1 flat, 2 extruded letters
    int sphereLevel = 6;                 ///< 67: how finely a Sphere is divided
    int coneSegments = 24;               ///< 68: sides of a Cone
    int cylinderSegments = 24;           ///< 69: sides of a Cylinder
    Switch reportUnsupported = false;    ///< 70: name each unsupported node in a message
    bool readInlines = true;             ///< 114: read the files that Inline nodes name
    bool reorientLights = false;         ///< 203: turn the direction of lights into the model's axes
    bool mitredExtrusions = false;       ///< 271: Extrusion cross-sections lie in the bisecting planes
    int version1Header = 1;              ///< 71: VRML 1.0 mask: 1 Info node
    int version2Header = 255;            ///< 72: VRML 2.0 mask: 1 WorldInfo, 2 NavigationInfo, 4..128 six viewpoints
    Switch elevationGrid = false;        ///< 73: a landscape is written as an ElevationGrid
    double lightMergeDistance = 0.0;
    std::array<double, 3> creaseAngles = {0.25, 0.3, 0.5};  ///< Radians, by primitive kind.
    std::string serifFont = kDefaultSerifFont;
    std::string sansFont = kDefaultSansFont;
    std::string typewriterFont = kDefaultTypewriterFont;
};

struct ColladaOptions {
    enum class UpAxis { X = 0, Y = 1, Z = 2 };

    UpAxis upAxis = UpAxis::Y;             ///< 262: the up axis written: 0 X, 1 Y, 2 Z
    bool applyKmlPlacement = false;        ///< 265: a model read from KMZ is moved, turned and scaled as its KML says
    bool alwaysWriteTransparency = false;  ///< 266: opaque materials get a transparency element too
};

/// What the Kerkythea writer gives one kind of light. The numbers are those of directional, point and spot lights.
struct KerkytheaLight {
    enum class Attenuation { None = 0, Inverse = 1, InverseSquare = 2 };

    double fallOff = 0.0;  ///< Degrees.
    double hotSpot = 0.0;  ///< Degrees.
    double multiplier = 1.0;
    double radius = 0.2;
    Attenuation attenuation = Attenuation::Inverse;  ///< 198, 199, 200: 0 none, 1 inverse, 2 inverse square
    bool shadow = true;                              ///< 221, 222, 223: the lights cast shadows
    bool softShadow = true;                          ///< 224, 225, 226: their shadows are soft
    bool globalPhotons = true;                       ///< 227, 228, 229: they emit global photons
    bool causticPhotons = true;                      ///< 230, 231, 232: they emit caustic photons
    bool negative = false;                           ///< 233, 234, 235: they are negative lights
};

struct KerkytheaOptions {
    enum class DirectionalAs { Point = 0, Sun = 1, Spot = 2 };

    bool writeEmittance = true;                        ///< 193: an emissive colour is written as emittance
    bool emitter = false;                              ///< 194: the "Emitter" parameter of that emittance
    bool pointsAsSpots = false;                        ///< 195: point lights are written as spot lights
    DirectionalAs directionalAs = DirectionalAs::Sun;  ///< 196: directional lights become 0 points, 1 suns, 2 spots
    bool pointsFaceUp = false;                         ///< 197: converted point lights shine along +Z, else -Z
    bool overrideSpotAngles = false;                   ///< 201: spot lights take the set fall-off and hot spot
    bool useHotFraction = false;                       ///< 202: the hot spot is the fall-off times the hot fraction
    bool pngAlpha = false;                             ///< 219: a PNG texture also gets an alpha mapping
    double hotFraction = 0.5;
    KerkytheaLight directional{.fallOff = 140.0, .hotSpot = 80.0};
    KerkytheaLight point{.fallOff = 120.0, .hotSpot = 30.0};
    KerkytheaLight spot{.fallOff = 130.0, .hotSpot = 60.0};
};

struct XyzImportOptions {
    enum class Type { Mesh = 0, ProbeScan = 1, DoubleZScan = 2 };
    enum class NoData { DeleteTriangles = 0, UseMinimumZ = 1, UseReplacement = 2 };
    enum class Extra { None = 0, Id = 1, Rgb = 2, Skip = 3 };

    bool setByHost = false;                           ///< 204: take these options as they are, without the dialog
    Type type = Type::Mesh;                           ///< 205: 0 mesh, 1 probe scan, 2 double Z scan
    bool binary = false;                              ///< 206: the file is binary, not text
    bool bigEndian = false;                           ///< 207: binary values are big-endian
    bool doubles = false;                             ///< 208: binary values are doubles, not floats
    bool byColumn = false;                            ///< 209: the grid is stored by column, not by row
    bool readClip = false;                            ///< 210: read only the clip rectangle
    AxisOrder axisOrder = AxisOrder::Xyz;             ///< 211: 0 CAD right hand, 1 left hand, 2 right hand
    bool saveAsDxf = false;                           ///< 212: also save the mesh as a DXF polyline mesh
    bool useNoData = false;                           ///< 214: the NoData value marks missing samples
    NoData noDataHandling = NoData::DeleteTriangles;  ///< 215: 0 delete triangles, 1 lowest valid Z, 2 replacement
    bool scaleZ = false;                              ///< 216: multiply Z by the scale factor
    Extra extraValues = Extra::None;                  ///< 217, 276: after x, y, z come 0 nothing, 1 ID, 2 RGB, 3 others
    bool idAsLayerName = false;                       ///< 218: the ID names the point's layer
    bool rgbIntegers = false;                         ///< 277: RGB values are integers
    int skipCount = 0;                                ///< 278: values to skip after x, y, z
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

struct XyzOutputOptions {
    bool binary = false;                   ///< 162: write a binary file, not text
    bool bigEndian = false;                ///< 163: binary values are big-endian
    bool doubles = false;                  ///< 164: binary values are doubles, not floats
    AxisOrder axisOrder = AxisOrder::Xyz;  ///< 165: 0 (x, y, z), 1 (x, z, y), 2 (x, z, -y)
    bool writeHeader = false;              ///< 166: a grid begins with a header
    bool tabDelimiter = false;             ///< 168: values are separated by a tab, not a blank
    bool axisLetters = false;              ///< 169: values are preceded by X, Y and Z
};

struct MeshToLandscapeOptions {
    enum class Result { Points = 0, Landscape = 1, GridMesh = 2 };
    enum class DropMode { KeepAll, DropSeaLevel, DropBelow };

    bool stretchX = false;           ///< 170: the last column lies on the maximum X
    bool stretchY = false;           ///< 171: the last row lies on the maximum Y
    Result result = Result::Points;  ///< 172: 0 points only, 1 a landscape, 2 a grid mesh
    bool keepPoints = false;         ///< 173: the points are kept as a point cloud
    bool dropLowFaces = false;       ///< 174: the grid mesh loses the faces that `dropMode` names
    bool makeSolid = false;          ///< 175: the grid mesh is closed into a solid with a base
    bool makeUvs = false;            ///< 176: the grid mesh gets texture coordinates
    bool writeXyzFile = false;       ///< 177: the points are written to an XYZ file

    DropMode dropMode = DropMode::KeepAll;  ///< No call sets it.
};

/// TrueType text. Extruding implies filling, and filling implies pairing holes.
struct TextOptions {
    int curveSteps = 3;                ///< 52: steps along each curve, at least 3
    bool bold = false;                 ///< 53: look for a bold font
    bool italic = false;               ///< 54: look for an italic font
    Switch simplifyOutlines = true;    ///< 55: simplify the outlines
    Switch pairHoles = true;           ///< 56: pair holes with their outlines; off also clears 57 and 58
    Switch fillFaces = true;           ///< 57: fill the outlines with faces; on sets 56, off clears 58
    Switch extrude = true;             ///< 58: extrude the letters; on sets 56 and 57
    Switch layerPerCharacter = false;  ///< 59: one layer for each character
    Switch borderPlate = false;        ///< 60: cut the text out of a plate; off clears 61
    Switch separateOutlines = false;   ///< 61: outlines go on layers of their own; on sets 60
    bool reverseOutlines = false;      ///< 267: reverse the outlines
    bool allPointsOnCurve = false;     ///< 268: treat every point as lying on the curve
    bool keepFontUnits = false;        ///< 269: keep the font's units
    bool fontLineBox = false;          ///< 270: use the font's line box
    double height = 1.0;
    double depth = 0.1;
    double border = 0.25;
    std::string faceName = "Times New Roman";
    std::string fontFolder;  ///< Empty, or ends in a separator.
};

struct BitmapTo3dOptions {
    bool noDialog = false;         ///< 241: convert without the dialog
    bool decodeColorZero = false;  ///< 242: palette index 0 makes outlines too
    bool saveAsDxf = false;        ///< 243: save the outlines as DXF polylines
    bool addFaces = true;          ///< 244: fill the outlines with faces
    bool extrude = true;           ///< 245: extrude the outlines
    bool joinOutlines = true;      ///< 253: join inner outlines to the outer one
    double extrudeHeight = 10.0;
};

struct ContourMapOptions {
    bool noDialog = false;          ///< 246: convert with the stored values, without the dialog
    bool seaLevelAtColor4 = false;  ///< 247: colour 4 is sea level
    double multiplierBelow = 1.0;
    double multiplierAbove = 10.0;
    double minimumHeight = 0.0;
    double spacing = 30.0;
    bool variableSpacing = false;  ///< The heights come from `heightsFile`.
    std::string heightsFile;

    /// Stores the four numbers, each brought into its range.
    void SetValues(double below, double above, double minimum, double gridSpacing);
};

struct ViewOptions {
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
    static constexpr int kLimitMinimum = 1, kLimitMaximum = 2;

    Switch showQuads = false;         ///< 44: quad pairs are drawn as quads
    bool cullBackFaces = false;       ///< 45, 89: back faces are not drawn
    Switch landscapeAsLines = false;  ///< 48: a landscape is drawn as lines
    bool openGl = true;               ///< 78: draw with OpenGL, which starts only when 1 is written
    RenderMode renderMode = RenderMode::SmoothPerMaterial;  ///< 79: 0 points, 1 boxes, 2-5 wire, 6-7 flat, 8-9 smooth
    bool showTextures = true;                               ///< 82: textures are drawn
    bool textureReplace = false;                            ///< 84: textures replace the lit colour, else modulate it
    bool whiteBase = true;                                  ///< 85: textured faces are white beneath the texture
    bool twoSidedLighting = true;                           ///< 88: both sides of a face are lit
    bool showGlErrors = false;                              ///< 118: OpenGL errors are shown in a message
    Switch paintingSuspended = false;                       ///< 120: the views do not redraw
    bool defaultTexture = true;            ///< 121: a default texture stands in for one that cannot be loaded
    bool demScaleToModel = true;           ///< 122: terrain colours span the model's heights, not 0 to 8900
    bool showViewAxes = false;             ///< 123: the view's axes are drawn
    bool animateTextures = false;          ///< 135: filmstrip textures are animated
    bool useRwxMaterials = false;          ///< 142: RenderWare sampling and lighting modes are honoured
    bool ambientFraction = false;          ///< 145: ambient is a fraction of the base colour
    bool diffuseFraction = false;          ///< 146: diffuse is a fraction of the base colour
    bool specularFraction = false;         ///< 147: specular is a fraction of the base colour
    bool transparencyFraction = true;      ///< 148: transparency is a fraction of the base colour
    bool pinnedCenter = false;             ///< 181: the view's target is pinned, and rotations turn about the origin
    bool pinToFixedCenter = false;         ///< 182: it is pinned to the fixed view centre, not the model's
    bool showBackground = false;           ///< 240: the background image is drawn
    bool traceOpenGl = false;              ///< 251: messages trace the OpenGL set-up and drawing
    bool traceOpenGlPasses = false;        ///< 261: messages trace the OpenGL passes
    bool adaptiveZoom = true;              ///< 263: the zoom step follows the camera's distance
    int distanceLimits = 3;                ///< 286: mask of the camera distance limits in force: 1 minimum, 2 maximum
    bool showMeasureLines = false;         ///< 288: measurement lines are drawn
    bool invertSelectedLine = false;       ///< 292: the selected measurement line takes its inverse colour
    bool showBillboards = false;           ///< 293: billboards are drawn
    bool invertSelectedBillboard = false;  ///< 298: the selected billboard takes its inverse colour
    bool showBoundingBox = false;          ///< The box around the model is drawn. No call sets it.
    std::string backgroundImage;
    double roamingFieldOfView = 65.0;  ///< Degrees, for a new roaming camera.
};

struct SoftViewOptions {
    static constexpr int kPreviewBoxes = 1, kPreviewPoints = 2, kPreviewEdges = 4;

    Switch outlineColorFaces = false;  ///< 42: faces are outlined in the colour paint
    Switch outlineShadedFaces = true;  ///< 43: faces are outlined in the shaded paint
    Switch hideBackEdges = false;      ///< 46: the wireframe leaves out what faces away
    int dragPreview = 1;               ///< 49: mask of what is drawn during a drag: 1 boxes, 2 points, 4 edges
    Switch planeIndicator = true;      ///< 50: the plane indicator is drawn
    bool depthBuffer = false;          ///< 63: paint with a depth buffer
};

/// The ground that the model stands on in the view.
struct StageOptions {
    bool show = false;            ///< 236: the stage is drawn
    bool checkered = false;       ///< 237: it is filled with squares, not drawn as lines
    bool textured = false;        ///< 238: it shows the stage image
    bool originAtOffset = false;  ///< 239: the origin lies at the offsets from its corner, not at its centre
    double spacing = 1.0;
    double sizeX = 20.0;
    double sizeY = 20.0;
    double offsetX = 0.0;
    double offsetY = 0.0;
    std::string image;
};

struct MouseOptions {
    enum class Mode { Normal = 0, MeshLocation = 1, Observer = 2, ObserverMeshLocation = 3 };

    bool invertWheel = false;          ///< 252: the wheel and the zoom drag work the other way
    bool invertPan = false;            ///< 255: panning works the other way
    bool focusDuringDrags = false;     ///< 256: the view takes the keyboard focus for a drag and gives it back
    Mode mode = Mode::Normal;          ///< 282: 0 normal, 1 and 3 pick mesh locations, 2 observer
    bool centerOnDoubleClick = false;  ///< 283: a double click centres the view on the point beneath it
    bool leftButtonPans = false;       ///< 284: the left button pans
    bool clickClickLocation = false;   ///< 287: a mesh location is set by two clicks, not by a drag
    bool rightButtonPans = false;      ///< 289: the right button pans
    bool pickMeasures = false;         ///< 290: clicks pick measurement lines and billboards
    bool middleButtonZooms = false;    ///< 294: the middle button zooms
    bool off = false;                  ///< 295: the view ignores the mouse
    bool wheelOff = false;             ///< 296: the view ignores the wheel
    bool fieldOfViewDrag = false;      ///< 297: a drag with both buttons changes the field of view
    bool pickWhileDragging = false;    ///< 299: the mesh location is picked on every move of a drag
    bool noVertexSnap = false;         ///< 300: the mesh location does not snap to vertices

    bool PicksMeshLocations() const { return mode == Mode::MeshLocation || mode == Mode::ObserverMeshLocation; }
};

/// Numbers that steer nothing, but that a host can write and read back.
struct InertOptions {
    int clearedByRead = 0;       ///< 0: no effect; every read sets it to 0
    int originSaved = 0;         ///< 9: no effect; a multi-file read sets it to 0
    int originPlaced = 0;        ///< 10: no effect; a multi-file read sets it to 0
    int setByReaders = 2;        ///< 40: no effect; the Lightscape and VRML readers set it to 2
    std::map<int, int> written;  ///< What the host wrote to the others, by number.
};

struct Options {
    // The interface.
    AxisOrder axisOrder = AxisOrder::Xyz;     ///< 51: host triples are 0 (x, y, z), 1 (x, z, y), else (x, z, -y)
    bool debugMessages = false;               ///< 258: stopping the library reports its steps in messages
    std::string defaultLayerName = "Object";  ///< For a layer that a reader makes without a name.

    // Reading and processing.
    Switch exactPenMatch = false;         ///< 3: a colour that is no pen's becomes one from 101 on
    Switch alignNormalsOnRead = false;    ///< 6: align the surface normals of every mesh after reading
    Switch checkPens = false;             ///< 14: check for bad DXF pens after the next read
    bool askBeforeMerge = true;           ///< 93: ask before layers are merged
    int defaultPen = 7;                   ///< 254: the DXF pen, 1..255, of what has none
    bool fixInvertedTransparency = true;  ///< 264: repair a model whose layers all read as transparent
    double triQuadAngle = 5.0;            ///< Degrees between two triangles that may still form a quad.
    double triQuadEdgeAngle = 130.0;      ///< The widest corner of such a quad, in degrees.
    double hardNormalAngle = 25.0;        ///< Degrees; also what Tsrn_VertNormCalculate smooths with.
    double softNormalAngle = 40.0;        ///< Degrees.
    CleanupOptions cleanup;

    // Writing, shared by many formats.
    Switch writeLineRecords = true;     ///< 12: write outlines where the format has lines
    Switch doubleSidedFaces = false;    ///< 13: write every face as double-sided
    Switch writeQuads = true;           ///< 17: write a quad as one face where the format can
    Switch reverseWinding = true;       ///< 18: reverse the corner order of DXF and landscape faces
    Switch avatarOption = true;         ///< 39: a model with a pelvis is written as an avatar
    bool writeTextures = true;          ///< 74: write texture coordinates and texture references
    bool writeVertexNormals = false;    ///< 86: write vertex normals
    bool writeHierarchyGroups = false;  ///< 96, 104, 107, 187, 190, 249, 259: write the layer hierarchy
    bool textureAsDiffuse = true;       ///< 111: a textured material is written with a white diffuse colour
    bool divideWithoutAsking = false;   ///< 115: divide layers that exceed a format's limits without asking
    bool writePointRecords = true;      ///< 117: write point clouds where the format has points
    bool writeVertexColors = false;     ///< 149: write the colours of corners and points
    bool combineLayers = false;         ///< 155: write all layers as one object
    bool noIndent = false;              ///< 159, 161: text lines are not indented
    bool filePerLayer = false;          ///< 180: write one file for each layer whose output flag is set
    bool originAtModelBase = true;      ///< 188, 260: an avatar's origin lies at the model's lowest point
    bool splitCloudColors = true;       ///< 275: split clouds into a layer per colour where points have no colour
    std::string producedBy;             ///< The producer that file headers name.
    std::string defaultObjectName = "Unknown";  ///< For an object that is written without a name.
    NumberOptions numbers;
    TextureOptions textures;

    // Formats with only a few options.
    bool writeMtlFile = true;             ///< 75: Wavefront: write the material file
    bool writeObjGroups = false;          ///< 156: Wavefront: write a group line for each layer
    bool warnStlNotPositive = false;      ///< 112: STL: warn when a coordinate is not above 0
    bool warnStlManySolids = true;        ///< 113: STL: warn when more than one layer is written
    Switch swapNodeYZ = false;            ///< 16: 3D Studio: exchange y and z of written node positions
    bool use3dsKeyframer = true;          ///< 133: 3D Studio: pose what is read by the keyframer
    bool mergeDuplicateMaterials = true;  ///< 157: trueSpace: merge equal materials when reading
    bool lwSkipLimitQuestion = false;     ///< 116: LightWave: do not offer one file per layer beyond the limits
    bool lwRgbColorMaps = false;          ///< 150: LightWave: vertex colour maps are RGB, not RGBA
    bool lxoCameraAndLight = true;        ///< 248: MODO: write a camera and a light
    bool lxoRelativeToPivots = false;     ///< 250: MODO: in a hierarchy, points lie relative to their layer's pivot
    bool xsiLights = false;               ///< 108: Softimage: write four lights
    bool povSceneSetup = true;            ///< 154: POV-Ray: write a camera and lights
    Switch x3dElevationGrid = false;      ///< 128: X3D: a landscape is written as an ElevationGrid
    int x3dHeader = 255;                  ///< 129: X3D mask: 1 WorldInfo, 2 NavigationInfo, 4 viewpoints, 8..128 which
    int inventorHeader = 127;             ///< 160: Open Inventor mask: 1 Info node, 2..64 six cameras
    bool xamlBareViewport = false;        ///< 274: XAML: the Viewport3D is the root, without page or lights
    bool xglSingleLine = false;           ///< 186: XGL: neither indentation nor line ends
    bool cableModSingleLine = false;      ///< 189: CableMod: neither indentation nor line ends
    int cableModUnit = 1;                 ///< 191: CableMod: 0 um, 1 mm, 2 cm, 3 m, 4 mil, 5 inch
    std::string mayaVersion = "6.0";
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
    XyzImportOptions xyzImport;
    /// What the last XYZ file said of itself, if it had a header. The host reads these in the place of its own.
    std::optional<XyzImportOptions> xyzHeader;
    XyzOutputOptions xyzOutput;

    // Tools.
    bool snapRigidly = true;         ///< 179: a snap moves the selection as a whole, else collapses it onto the target
    bool editAlongViewAxes = false;  ///< Vertices are moved, turned and scaled along the view's axes.
    bool snapToSurface = false;      ///< 273: a snap that hits no vertex takes the surface point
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
};

}  // namespace tsrn
