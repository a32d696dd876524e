// Hands what the library writes to readers that are not ours, which do not share the blind spots of its own.
#include <fmt/format.h>

#include <set>
#include <sstream>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

/// What a reader finds in a file.
struct Seen : Geometry {
    // These triangles are in the list of all triangles as well, so the two overlap.
    Geometry textured;
    // As a set it holds an image once, however many materials name it.
    std::set<std::string> images;
    std::set<Color> unlitColors;  ///< Of lines and points.
};

// The report is a row of words and numbers parted by white space. Each record starts with a word
// that tells its kind and so how many numbers follow. Line breaks mean nothing here.
Seen ParseReport(const std::string& report) {
    Seen seen;
    std::istringstream in(report);
    // Takes anything that can be looped over, so colors, points and texture coordinates are all
    // read by it.
    const auto read = [&](auto& values) {
        for (auto& value : values) in >> value;
    };
    for (std::string word; in >> word;) {
        if (word == "image") {
            in >> word;
            seen.images.insert(word);
        } else if (word == "unlit") {
            Color color;
            read(color);
            seen.unlitColors.insert(color);
        } else if (word == "point") {
            read(seen.points.emplace_back());
        } else if (word == "line") {
            for (Point& end : seen.lines.emplace_back()) read(end);
        } else {
            // Any other word starts a triangle with three corners, each a position followed by its
            // texture coordinates, so the reader has to give coordinates even where there are
            // none.
            for (Corner& corner : seen.triangles.emplace_back()) {
                read(corner.position);
                read(corner.uv);
            }
            // A textured triangle is added a second time, to the list of its own.
            if (word == "textured") seen.textured.triangles.push_back(seen.triangles.back());
        }
    }
    return seen;
}

class OtherPrograms : public LibraryTest {
protected:
    /// The file's name starts with a digit, since some formats name an object after it.
    Seen WriteAndRead(int format, std::string_view extension, std::string_view reader) {
        const std::string path = Path(fmt::format("3d{}", extension));
        Tsrn_Write(format, path.c_str(), 1);
        // The shell sends the reader's standard output to the file report, which the next call
        // replaces. The single quotes protect spaces in the paths.
        const std::string command = fmt::format("'{}' {} '{}' > '{}'", SourcePath("tests/other_programs/read_with.py"),
                                                reader, path, Path("report"));
        // A reader that fails ends with a code other than 0. The test goes on all the same and
        // compares whatever was reported.
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        return ParseReport(ReadFile("report"));
    }

    void SetTexture(const char* layer) {
        // The copy lies in the test's folder, beside the files written there. Other tests read it
        // from there under this name.
        const std::string image = WriteFile("bricks.png", ReadFile(SourcePath("examples/bricks.png")));
        Tsrn_SetTextureName(layer, image.c_str());
    }

    /// Boxes whose names some format forbids, or uses itself. All have texture coordinates, and the first an image.
    void BuildAwkwardModel() {
        double x = 0;
        for (const char* name : {"PLAN$0$WALLS", "PLAN_0_WALLS", "3rd-floor", "-1", "A", "S_A", "L_A", "A-positions",
                                 "DefaultScene", "VP1", "DEF", "TRUE", "field", "endsolid", "facet", "EOF"}) {
            // The boxes are 2 wide and start 3 apart, so there is a gap of 1 between neighbors.
            x += 3;
            AddMesh(name, WithColors(WithUvs(BoxMesh({x, 2, 3}, {x + 2, 6, 11}))));
            // The pivot lies one unit off the box's corner in y and z. A writer that stores
            // positions relative to it must also store the way back, or the box arrives displaced.
            Tsrn_SetLayerPivotPoint(name, Point{x, 1, 2}.data());
        }
        // The layer A thus holds both a box and lines, and its color is the one expected for
        // lines.
        AddPolyline("A", {{0, 0, 0}, {1, 0, 0}, {1, 2, 3}});
        SetDiffuse("A", {1, 0.5, 0});
        Tsrn_TransferDone();
        // The parent gives the nested cases a layer inside another, with a name close to that of
        // its parent.
        Tsrn_SetLayerParent("S_A", "A");
        SetTexture("PLAN$0$WALLS");
    }

    const ScriptedUser user;
};

/// What a format holds and its reader tells, besides triangles.
enum Tells { kLines = 1, kImage = 2, kUvs = 4, kAll = kLines | kImage | kUvs, kUnlitColors = 8 };

// Ties one writer and its options to the reader that checks it, with the file extension that goes
// with the format.
struct Case {
    const char* name;
    int format;
    const char* extension;
    const char* reader;
    // Several values of Tells joined by |, hence an int. With 0 only the triangles are compared.
    int tells;
    std::vector<int> options = {};  ///< Those that are switched on.
};

constexpr int kNested = TSRN_OPTION_WRITE_HIERARCHY_GROUPS, kCombined = TSRN_OPTION_COMBINE_LAYERS,
              kNormals = TSRN_OPTION_WRITE_VERTEX_NORMALS, kColors = TSRN_OPTION_WRITE_VERTEX_COLORS;

// kAll is 1 | 2 | 4 = 7 and leaves out the 8 of kUnlitColors, so rows whose reader reports these
// colors add it themselves.
const Case kCases[] = {
    {"Dxf", TSRN_WRITE_DXF, ".dxf", "ezdxf", kLines},
    {"DxfFaces", TSRN_WRITE_DXF, ".dxf", "ezdxf", kLines, {TSRN_OPTION_DXF_WRITE_3DFACES, kCombined}},
    {"Collada", TSRN_WRITE_COLLADA, ".dae", "pycollada", kAll},
    {"ColladaNested", TSRN_WRITE_COLLADA, ".dae", "pycollada", kAll, {kNested, kNormals}},
    {"Vrml1", TSRN_WRITE_VRML1, ".wrl", "tovrmlx3d", kAll | kUnlitColors, {kNormals}},
    {"Vrml2", TSRN_WRITE_VRML2, ".wrl", "tovrmlx3d", kAll | kUnlitColors},
    {"Vrml2Nested", TSRN_WRITE_VRML2, ".wrl", "tovrmlx3d", kAll | kUnlitColors, {kNested, kNormals, kColors}},
    {"X3d", TSRN_WRITE_X3D, ".x3d", "tovrmlx3d", kAll | kUnlitColors},
    {"X3dNested", TSRN_WRITE_X3D, ".x3d", "tovrmlx3d", kAll | kUnlitColors, {kNested, kNormals, kColors}},
    {"Inventor", TSRN_WRITE_INVENTOR, ".iv", "tovrmlx3d", kAll | kUnlitColors},
    {"InventorNested", TSRN_WRITE_INVENTOR, ".iv", "tovrmlx3d", kAll | kUnlitColors, {kNested, kNormals}},
    {"Studio", TSRN_WRITE_3D_STUDIO_BINARY, ".3ds", "lib3ds", kImage},
    {"StudioNested", TSRN_WRITE_3D_STUDIO_BINARY, ".3ds", "lib3ds", kImage, {kNested}},
    {"StlText", TSRN_WRITE_STL_ASCII, ".stl", "admesh", 0, {kCombined}},
    {"StlBinary", TSRN_WRITE_STL_BINARY, ".stl", "admesh", 0, {kCombined}},
};

class OtherReader : public OtherPrograms, public testing::WithParamInterface<Case> {
protected:
    // Call this once the model is built, as it writes at once. The options it sets stay on for the
    // rest of the test.
    Seen WriteAndReadCase() {
        for (const int option : GetParam().options) Tsrn_WriteFlag(option, 1);
        Seen seen = WriteAndRead(GetParam().format, GetParam().extension, GetParam().reader);
        if (Has(kImage)) {
            // Exactly one image is expected, under its bare file name and without a folder.
            EXPECT_THAT(seen.images, testing::ElementsAre("bricks.png"));
        }
        return seen;
    }

    bool Has(Tells what) const { return GetParam().tells & what; }
};

TEST_P(OtherReader, SeesATexturedModelWithAwkwardNames) {
    BuildAwkwardModel();
    const ModelSnapshot model = Snapshot();
    const Seen seen = WriteAndReadCase();
    // The number must match too, so a triangle written twice or left out shows up.
    EXPECT_EQ(seen.triangles.size(), model.triangles.size());
    // Naming only the triangles leaves lines and points empty on both sides, so the readers that
    // do not tell them can be compared as well.
    EXPECT_TRUE(SameSurface({.triangles = seen.triangles}, {.triangles = model.triangles}));
    if (Has(kLines)) {
        EXPECT_TRUE(SameGeometry({.lines = seen.lines}, {.lines = model.lines}));
    }
    if (Has(kUnlitColors)) {
        EXPECT_THAT(seen.unlitColors, testing::ElementsAre(Color{1, 0.5, 0}));
    }
    if (Has(kImage)) {
        // All boxes have texture coordinates but one has an image, so the textured triangles must
        // be those of that layer and no others. The coordinates are compared only where the reader
        // gives them.
        EXPECT_TRUE(SameSurface(seen.textured, model.layer("PLAN$0$WALLS"), {.uvs = Has(kUvs)}));
    }
}

TEST_P(OtherReader, SeesALandscape) {
    // The builder returns the geometry that it made, which is what the reader should find.
    const Geometry folds = BuildFolds();
    SetTexture("Landscape");
    const Seen seen = WriteAndReadCase();
    EXPECT_TRUE(SameGeometry({.triangles = seen.triangles}, folds));
    if (!Has(kUvs)) return;
    // The image spans the landscape once, 30 wide and 40 deep. A corner at x = 15 and y = 10 thus
    // has the coordinates 0.5 and 0.25.
    for (const Triangle& triangle : seen.textured.triangles) {
        for (const auto& [position, uv, normal, color] : triangle)
            EXPECT_TRUE(Near(std::array{double{uv[0]}, double{uv[1]}}, {position[0] / 30, position[1] / 40}));
    }
}

INSTANTIATE_TEST_SUITE_P(, OtherReader, testing::ValuesIn(kCases), [](const auto& test) { return test.param.name; });

TEST_F(OtherPrograms, ColladaOfOneGeometryIsValid) {
    BuildAwkwardModel();
    // All layers become one geometry and no image is written, a mix of options that the cases
    // above do not have for this format.
    Tsrn_WriteFlag(kCombined, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_TEXTURES, 0);
    const Seen seen = WriteAndRead(TSRN_WRITE_COLLADA, ".dae", "pycollada");
    EXPECT_TRUE(SameSurface({.triangles = seen.triangles}, {.triangles = Snapshot().triangles}));
}

TEST_F(OtherPrograms, AKmzFindsItsTexturesFromAnyFolder) {
    BuildAwkwardModel();
    const ModelSnapshot model = Snapshot();
    // An empty folder, nested ones, mixed and doubled slashes, and one that leads upwards.
    for (const char* folder : {"", "Models", "files/3d", "a\\b//c", "../up"}) {
        SCOPED_TRACE(folder);
        // The images stay in one folder while the model moves, so the path from the model to its
        // image is different each time.
        Tsrn_Set_KML_ModelImage_Folders(1, folder, 1, "Images/large");
        const Seen seen = WriteAndRead(TSRN_WRITE_KMZ, ".kmz", "pycollada");
        EXPECT_TRUE(SameSurface({.triangles = seen.triangles}, {.triangles = model.triangles}));
        EXPECT_TRUE(SameSurface(seen.textured, model.layer("PLAN$0$WALLS"), {.uvs = true}));
    }
}

TEST_F(OtherPrograms, AKmzRenamesAnImageThatNoUriCanName) {
    BuildAwkwardModel();
    // The image can be read from the test's folder only because building the model has put it
    // there. In the new name %, [ and ] each become an underscore, which gives 100__1_.png.
    Tsrn_SetTextureName("A", WriteFile("100%[1].png", ReadFile("bricks.png")).c_str());
    EXPECT_THAT(WriteAndRead(TSRN_WRITE_KMZ, ".kmz", "pycollada").images, testing::Contains("100__1_.png"));
}

TEST_F(OtherPrograms, ElevationGridsLieSouthOfTheOrigin) {
    BuildSlope();
    Tsrn_WriteFlag(TSRN_OPTION_VRML_ELEVATION_GRID, 1);
    Tsrn_WriteFlag(TSRN_OPTION_X3D_ELEVATION_GRID, 1);
    for (const auto& [format, extension] : {std::pair(TSRN_WRITE_VRML2, ".wrl"), std::pair(TSRN_WRITE_X3D, ".x3d")}) {
        const Seen seen = WriteAndRead(format, extension, "tovrmlx3d");
        // The slope is 30 by 40 and rises to 100 + 30 / 10 + 40 / 4 = 113. As a grid it runs from
        // y = -40 to 0 instead of from 0 to 40.
        EXPECT_TRUE(HasBounds(seen, {0, -40, 100}, {30, 0, 113}));
        // The slope climbs 0.1 per unit of x and 0.25 per unit of y over an area of 1200, which
        // gives -120, -300 and 1200. Reversed faces would turn all three signs, and a mirrored
        // grid the sign of one.
        EXPECT_TRUE(Near(seen.facing(), {-120, -300, 1200}, 1e-2));
    }
}

TEST_F(OtherPrograms, PovRayLoadsTheMeshesAndTheirImage) {
    Tsrn_WriteFlag(TSRN_OPTION_POV_SCENE_SETUP, 0);
    BuildAwkwardModel();
    // Only the triangles count here, since the polyline of layer A reaches down to the origin and
    // would widen the bounds.
    const Bounds bounds = Geometry{.triangles = Snapshot().triangles}.bounds();
    EXPECT_TRUE(HasBounds(WriteAndRead(TSRN_WRITE_POVRAY, ".pov", "povray"), bounds.low, bounds.high));
    BuildSlope();
    SetTexture("Landscape");
    EXPECT_TRUE(HasBounds(WriteAndRead(TSRN_WRITE_POVRAY, ".pov", "povray"), {0, 0, 100}, {30, 40, 113}));
}

TEST_F(OtherPrograms, ContourLinesLieOnTheLandscape) {
    BuildSlope();
    const Seen seen = WriteAndRead(TSRN_WRITE_DXF_CONTOURS, ".dxf", "ezdxf");
    // Without a line the loop below would check nothing and pass.
    ASSERT_FALSE(seen.lines.empty());
    for (const Line& line : seen.lines) {
        // The slope is a plane, so each end can be checked by itself: at x = 10 and y = 20 the
        // height is 100 + 1 + 5 = 106.
        for (const auto& [x, y, z] : line) EXPECT_NEAR(z, 100 + x / 10 + y / 4, kTolerance);
    }
}

TEST_F(OtherPrograms, AnArcInfoGridKeepsItsCellSize) {
    constexpr double kEast = 424490, kNorth = 4289050;
    // Beside 4289050 a step of 0.008333333 shows only from the tenth digit on, so sizes and
    // coordinates need many digits to come through.
    for (const double size : {30.0, 12.345, 0.008333333}) {
        // A row has four columns and rows differ by 5, so no two points share a height, and a grid
        // that is mirrored or turned cannot pass.
        const auto height = [](int column, int row) { return 100 + column + 5 * row; };
        BuildLandscape(4, 3, height, size, size);
        Geometry expected;
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < 4; ++column)
                expected.points.push_back({kEast + column * size, kNorth + row * size, 1.0 * height(column, row)});
        }
        // The reader reports a grid as points, one for each height, so these are compared and not
        // faces.
        EXPECT_TRUE(SameGeometry(WriteAndRead(TSRN_WRITE_ARCINFO_GRID, ".asc", "gdal"), expected)) << size;
    }
}

}  // namespace
}  // namespace tsrn::test
