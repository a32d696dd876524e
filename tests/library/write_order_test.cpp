// A write depends on the model and the options alone, and leaves the model as it was.
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <map>
#include <regex>

#include "io/formats.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

// Runs the write numbers from 0 up to this count on several sample models and compares the
// resulting files as bytes. StartAfresh() restarts the library, sets the options of the case and
// builds its model. Write() then gathers what one write leaves in a folder of its own, with the
// time of day taken out. DescribeModel() turns the model into text, so that a write that alters it
// shows up in a comparison of two strings.
const int kWriteNumbers = WriteNumberCount();

/// An avatar whose pelvis has its middle at (10.5, 20.5, 3), with all kinds of geometry and names that writers change.
void BuildFigure() {
    AddMesh("Hips", WithNormals(WithUvs(BoxMesh({10, 20, 2}, {11, 21, 4}))));
    AddMesh("1st$leg-", WithColors(BoxMesh({10, 20, 0}, {11, 22, 1})));
    AddMesh("Hidden", BoxMesh());
    AddPolyline("S_Hips", {{10, 20, 4}, {12, 20, 5}, {12, 23, 5}});
    AddCloud("Dust", {{9, 19, 1}, {13, 24, 6}});
    Tsrn_TransferDone();
    Tsrn_SetTextureName("Hips", SourcePath("examples/bricks.png").c_str());
    Tsrn_SetMaterial_I1("Hips", TSRN_MATERIAL_AVATAR_TAG, 1);
    Tsrn_SetLayerPivotPoint("1st$leg-", Point{10, 21, 1}.data());
    Tsrn_SetLayerParent("1st$leg-", "Hips");
    // The layer stays in the model but is not to be written, which lets a later test move it and
    // expect the same files.
    Tsrn_SetLayerOutputFlag("Hidden", 0);
}

/// The same texture coordinates at every corner, which a read would have dropped.
void BuildUniformlyMapped() {
    AddMesh("Box", BoxMesh());
    Tsrn_TransferDone();
    // Three corners with two values each. All lie on one point of the image, so a face covers no
    // area there.
    constexpr float kMiddle[] = {0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f};
    for (int face = 0; face < Tsrn_FaceCount("Box"); ++face) Tsrn_SetUV_Face(face, "Box", kMiddle);
}

// One model with its options. The name becomes the end of the test's name, so it must be unique
// and made of letters, digits or underscores.
struct Case {
    const char* name;
    void (*build)();
    std::vector<int> options = {};  ///< Those that are switched on.
};

const Case kCases[] = {
    {"Plain", BuildFigure},
    {"Avatar", BuildFigure, {TSRN_OPTION_WRITE_AVATAR}},
    {"Nested",
     BuildFigure,
     {TSRN_OPTION_WRITE_HIERARCHY_GROUPS, TSRN_OPTION_WRITE_VERTEX_NORMALS, TSRN_OPTION_WRITE_VERTEX_COLORS}},
    {"Combined", BuildFigure, {TSRN_OPTION_COMBINE_LAYERS, TSRN_OPTION_WRITE_VERTEX_NORMALS}},
    {"FilePerLayer", BuildFigure, {TSRN_OPTION_FILE_PER_LAYER}},
    {"UniformUvs", BuildUniformlyMapped},
    {"Landscape", BuildSlope, {TSRN_OPTION_WRITE_VERTEX_NORMALS}},
};

/// All that the interface tells of the layers, in its order.
std::string DescribeModel() {
    // One string makes the whole comparison a single ==. fmt prints a floating-point number with
    // as many digits as it takes to read the same value back, so even a tiny change shows.
    std::string text;
    for (const LayerSnapshot& layer : Snapshot().layers) {
        Point pivot{};
        Tsrn_GetLayerPivotPoint(layer.name.c_str(), pivot.data());
        text += fmt::format(
            "{}\n", std::tuple(layer.name, layer.parent, Tsrn_GetLayerOutputFlag(layer.name.c_str()), pivot,
                               layer.meshVertexCount, layer.hasUvs, layer.hasNormals, layer.hasColors, layer.pen,
                               layer.diffuse, layer.transparency, layer.texture, layer.lines, layer.points));
        for (const Triangle& triangle : layer.triangles) {
            for (const auto& [position, uv, normal, color] : triangle)
                text += fmt::format("{}{}{}{}", position, uv, normal, color);
        }
    }
    return text;
}

/// `bytes` without the lines that tell the time of day.
std::string WithoutDates(std::string bytes) {
    static const std::regex kTime(R"(\d\d:\d\d:\d\d)");
    // Only the head is searched, so digits further down that happen to look like a time stay as
    // they are.
    constexpr std::size_t kHeadSize = 1000;
    for (std::smatch time;
         std::regex_search(bytes.cbegin(), bytes.cbegin() + std::min(bytes.size(), kHeadSize), time, kTime);) {
        // On the first line rfind finds nothing and returns npos, and adding 1 wraps that to 0,
        // the start of the text.
        const std::size_t start = bytes.rfind('\n', time.position()) + 1;
        // The line break stays: "a\n# 12:34:56\nb" becomes "a\n\nb". Without a later line break
        // the count is huge and erase stops at the end. Each pass removes its match, so the loop
        // ends.
        bytes.erase(start, bytes.find('\n', start) - start);
    }
    return bytes;
}

class WriteOrder : public LibraryTest, public testing::WithParamInterface<Case> {
protected:
    using Files = std::map<std::string, std::string>;

    void StartAfresh() {
        // Stopping and starting drops the model and the options of the case before, so only those
        // set below apply while the model is built.
        Tsrn_Stop();
        Tsrn_Start();
        for (const int option : GetParam().options) Tsrn_WriteFlag(option, 1);
        GetParam().build();
    }

    Files Write(int format) {
        // In a folder of its own, a write's side files are found without knowing their names.
        std::filesystem::create_directory(Path("out"));
        Tsrn_Write(format, Path(format == TSRN_WRITE_BMP ? "out/model.bmp" : "out/model.out").c_str(), 1);
        Files files;
        for (const auto& file : std::filesystem::directory_iterator(Path("out")))
            files[file.path().filename()] =
                format == TSRN_WRITE_KMZ ? "" : WithoutDates(ReadFile(file.path().string()));
        // What is left here would be counted among the files of the next write.
        std::filesystem::remove_all(Path("out"));
        // The archive's own entry above holds no bytes, only its name. This entry stands for its
        // content.
        if (format == TSRN_WRITE_KMZ) files["model"] = ModelInKmz();
        return files;
    }

    /// Only in a buffer is the archive not compressed, so that the dates can be left out.
    static std::string ModelInKmz() {
        // The first call tells how large the buffer must be, and the second fills it, so the
        // string needs its full size in between.
        std::string archive(Tsrn_PreBufferWrite(TSRN_WRITE_KMZ), '\0');
        Tsrn_BufferWrite(TSRN_WRITE_KMZ, 1, archive.data(), static_cast<int>(archive.size()));
        // Everything up to the end of the asset element is cut off, and so is the rest from the
        // closing COLLADA tag on.
        const std::size_t start = archive.find("</asset>");
        return start == std::string::npos ? "" : archive.substr(start, archive.find("</COLLADA>") - start);
    }

    const ScriptedUser user;
};

TEST_P(WriteOrder, NoWriteChangesTheModelOrALaterWrite) {
    std::vector<Files> alone;
    // Each write gets a library just started, so alone[format] is what it yields when nothing came
    // before it.
    for (int format = 0; format < kWriteNumbers; ++format) {
        StartAfresh();
        const std::string model = DescribeModel();
        alone.push_back(Write(format));
        EXPECT_TRUE(DescribeModel() == model) << "write " << format;
    }
    // From here on nothing is rebuilt, so whatever a write leaves behind reaches all that follow.
    StartAfresh();
    // Up and then down, so that each comes after every other.
    for (int step = 0; step < 2 * kWriteNumbers; ++step) {
        // With three formats the steps 0 to 5 give 0, 1, 2, 2, 1, 0. The last format thus also
        // runs twice in a row.
        const int format = step < kWriteNumbers ? step : 2 * kWriteNumbers - 1 - step;
        EXPECT_TRUE(Write(format) == alone[format]) << "write " << format << " at step " << step;
    }
}

TEST_P(WriteOrder, WhereAHiddenLayerLiesDoesNotMatter) {
    StartAfresh();
    // Keyed by format, since the bitmap is left out and positions in a vector would shift after
    // it.
    std::map<int, Files> before;
    for (int format = 0; format < kWriteNumbers; ++format) {
        if (format != TSRN_WRITE_BMP) before[format] = Write(format);
    }
    // So far out, this vertex would stretch any bounds that a writer took over all layers instead
    // of only those it writes.
    Tsrn_SetVertex(0, "Hidden", Point{-9000, 8000, -7000}.data());
    Tsrn_TransferDone();
    for (const auto& [format, files] : before) EXPECT_TRUE(Write(format) == files) << "write " << format;
}

INSTANTIATE_TEST_SUITE_P(, WriteOrder, testing::ValuesIn(kCases), [](const auto& test) { return test.param.name; });

using Avatar = LibraryTest;

TEST_F(Avatar, StandsAboutItsPelvisIn3dStudio) {
    const ScriptedUser user;
    BuildFigure();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_AVATAR, 1);
    Tsrn_Write(TSRN_WRITE_3D_STUDIO_BINARY, Path("figure.3ds").c_str(), 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_3D_STUDIO, Path("figure.3ds").c_str(), 1));
    // The pelvis has its middle at x = 10.5 and y = 20.5, so x runs from 10 - 10.5 to 11 - 10.5
    // and y from 20 - 20.5 to 22 - 20.5, where the leg ends. The heights stay at 0 to 4. The
    // polyline would reach x = 1.5, so only the boxes are expected back.
    EXPECT_TRUE(HasBounds(Snapshot(), {-0.5, -0.5, 0}, {0.5, 1.5, 4}));
}

}  // namespace
}  // namespace tsrn::test
