#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using TextureNames = LibraryTest;

TEST_F(TextureNames, AsLongAsAFilesArriveInEveryFormat) {
    std::string name;
    for (int letter = 0; letter < 40; ++letter) name += "ш";
    const std::string image = WriteFile(name + ".png", ReadFile(SourcePath("examples/bricks.png")));
    constexpr std::tuple<int, int, const char*> kFormats[] = {
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "a.obj"},
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "a.3ds"},
        {TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE, "a.cob"},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "a.lwo"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "a.lxo"},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "a.wrl"},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "a.rwx"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp"},
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae"},
        {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "a.kmz"}};
    for (const auto& [write, read, file] : kFormats) {
        SCOPED_TRACE(file);
        Tsrn_Clear();
        BuildTexturedPair(image);
        Tsrn_Write(write, Path(file).c_str(), 1);
        ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
        TMy_Bitmap picture;
        EXPECT_TRUE(std::ranges::any_of(Snapshot().layers, [&](const LayerSnapshot& layer) {
            return g_TsrnBase->LoadTextureImage(layer.texture, picture);
        }));
    }
}

}  // namespace
}  // namespace tsrn::test
