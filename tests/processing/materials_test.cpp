/*
 * Checks the rules that tie a material's colours, fractions, texture and pen together, from single
 * setters up to giving every layer a pen. The layer tests build their model through the shared
 * fixture.
 */
#include "processing/material_setters.h"
#include "support/test_meshes.h"

namespace tsrn {
namespace {

using Materials = ProcessingTest;

TEST_F(Materials, SettersKeepColoursAndFractionsInStep) {
    tag_MATERIAL material;
    SetMaterialDiffuseFraction(material, 0.5f);
    // The colour is brought into 0 to 1 before the fraction applies: 1.5 becomes 1 and then 0.5,
    // and -1 becomes 0.
    SetMaterialDiffuseColor(material, {1.5f, 0.5f, -1});
    EXPECT_EQ(material.diffuseColor, (Rgb{0.5f, 0.25f, 0}));

    SetMaterialColor(material, {0.5f, 0.8f, 0.2f});
    EXPECT_EQ(material.diffuseColor, material.baseColor);
    SetMaterialAmbientColor(material, {0.2f, 0.4f, 0.1f});
    SetMaterialSpecularColor(material, {1, 1, 1});
    SetMaterialTransparencyColor(material, {0.2f, 0.7f, NAN});
    // The brightest ambient channel, 0.4 against 0.8 in the base colour, gives 0.5. The NaN in the
    // transparency is passed over, which leaves 0.7 as the largest.
    EXPECT_EQ((Rgb{material.ambientFraction, material.specularFraction, material.transparency}), (Rgb{0.5f, 1, 0.7f}));

    // A black base offers nothing to measure a reflection against, so the fraction must come out
    // as 0.
    SetMaterialColor(material, {});
    SetMaterialReflectColor(material, {1, 0, 0});
    EXPECT_EQ(material.reflectFraction, 0);

    SetMaterialTextureFile(material, "C:\\maps\\wood.bmp");
    SetMaterialTextureFile(material, "");
    EXPECT_EQ(material.texture, (ImageFile{"C:\\maps\\", "wood", ".bmp"}));
}

TEST_F(Materials, AreCopiedToLayersOfTheSameTexture) {
    SetMaterialTextureFile(Layer("Source").material, "wood.png");
    // Textures count as the same by name alone, without regard to case or extension.
    SetMaterialTextureFile(Layer("Same").material, "WOOD.bmp");
    SetMaterialTextureFile(Layer("Other").material, "stone.png");
    state.SetMaterialPen(Layer("Source").material, 1);
    CopyMaterialToSameTextureLayers(Layer("Source"), model.layers);

    const tag_MATERIAL& same = Layer("Same").material;
    EXPECT_EQ(same.diffuseColor, (Rgb{1, 0, 0}));
    // Colours are copied, but the pen and the file name remain the layer's own.
    EXPECT_EQ(same.pen, kDefaultPen);
    EXPECT_EQ(same.texture.FileName(), "WOOD.bmp");
    EXPECT_EQ(Layer("Other").material.diffuseColor, (Rgb{1, 1, 1}));
}

TEST_F(Materials, PensAreTheNearestOrNewOnesAboveTheReserved) {
    EXPECT_EQ(state.FindNearestPen({0.99f, 0.01f, 0}), 1);
    EXPECT_EQ(state.FindNearestPen({0, 0, 0}), 7);
    state.options.defaultPen = 9;
    EXPECT_EQ(state.FindNearestPen({0, 0, 0}), 9);

    const Rgb odd{0.1f, 0.2f, 0.3f};
    for (const auto& [name, color] :
         {std::pair("D", Rgb{0.3f, 0.2f, 0.1f}), {"C", {0, 0, 1}}, {"B", odd}, {"A", odd}}) {
        SetMaterialColor(Add(name, {}).layer()->material, color);
    }
    state.options.exactPenMatch = true;
    state.AssignLayerDxfPens();
    std::vector<int> pens;
    for (const char* name : {"A", "B", "C", "D"}) pens.push_back(Layer(name).material.pen);
    // Blue has an exact pen, 5. A and B share one colour and therefore one new pen, 101, and D
    // gets the next.
    EXPECT_THAT(pens, testing::ElementsAre(101, 101, 5, 102));
    EXPECT_NE(state.FindNearestPen(odd, Palette::Standard), 101);
}

}  // namespace
}  // namespace tsrn
