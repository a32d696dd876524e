// A material that gives no diffuse colour leaves a layer white, as no material does.
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using MissingColor = LibraryTest;

// Writes a red box in each format, spoils the word that introduces the colour and reads the file
// back. Red matters here: a colour that was still understood would differ from the white expected.
TEST_F(MissingColor, IsWhite) {
    struct Case {
        int write, read;
        std::string file;
        std::string keyword;  ///< Of the colour. It is made unknown.
    };
    const Case cases[] = {
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "a.3ds", "\x20\xA0"},
        {TSRN_WRITE_3D_METAFILE_BINARY, TSRN_READ_3D_METAFILE, "a.3dmf", "kdif"},
        {TSRN_WRITE_TRUESPACE_ASCII, TSRN_READ_TRUESPACE, "a.coa", "rgb"},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "a.lwo", "COLR"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "a.lxo", "diff"},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "a.xgl", "DIFF"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp", "Diffuse"},
    };
    for (const auto& [write, read, file, keyword] : cases) {
        SCOPED_TRACE(file);
        Tsrn_Clear();
        BuildBox();
        const float red[] = {1, 0, 0};
        ASSERT_TRUE(Tsrn_SetMaterial_F3("Box", TSRN_MATERIAL_DIFFUSE_COLOR, red));
        Tsrn_Write(write, Path(file).c_str(), 1);

        std::string bytes = ReadFile(file);
        // The word is sought backwards too, for files that store its bytes in reverse order.
        for (const std::string& word : {keyword, std::string(keyword.rbegin(), keyword.rend())}) {
            // One byte is overwritten and none added, so lengths and offsets stored in the file
            // still hold. "COLR" becomes "CQLR", which no longer matches, so the search moves on.
            for (std::size_t at = 0; (at = bytes.find(word, at)) != bytes.npos;) bytes[at + 1] = 'Q';
        }
        WriteFile(file, bytes);
        ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
        EXPECT_TRUE(Near(Snapshot().layers.at(0).diffuse, {1, 1, 1}));
    }
}

}  // namespace
}  // namespace tsrn::test
