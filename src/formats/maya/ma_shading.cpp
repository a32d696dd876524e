// The shading network of a Maya ASCII scene.
#include <algorithm>

#include "core/state.h"
#include "formats/maya/ma_scene.h"
#include "io/escape.h"

namespace tsrn::maya {
namespace {

/// Every scene has two shading groups of its own, one for surfaces and one for particles.
constexpr int kInitialShadingGroups = 2;
// Added to the layer count where the initial shading group's arrays are sized.
constexpr int kInitialGroupMembers = 3;

// Writes nodes first and connections after them, since connectAttr needs both of its ends to
// exist. Only layers with a mesh get a material of their own; the particles of all layers share
// the initial particle group. `meshes_` keeps the layers' order, which also fixes the numbers of
// the light links.
class ShadingWriter {
public:
    explicit ShadingWriter(const MaScene& scene)
        : scene_(scene), out_(scene.out), color_(scene.state.SetColorFormat()) {
        for (const OutputLayer* layer : scene.layers) {
            if (scene.HasMesh(*layer)) meshes_.push_back(layer);
        }
    }

    void Write() {
        WriteLinkNodes();
        for (const OutputLayer* mesh : meshes_) WritePhong(mesh->layer);
        WriteDefaultNodes();
        ConnectParticlesToTime();
        ConnectLights();
        ConnectMaterials();
        ConnectShapes();
        for (const OutputLayer* mesh : meshes_) {
            // A texture needs coordinates to be placed by, so a layer without them keeps its plain
            // colour. This comes last because it connects to a material that has to be there.
            if (scene_.HasUvs(*mesh) && !mesh->layer.material.texture.empty()) WriteFileTexture(mesh->layer);
        }
    }

private:
    void WriteSize(std::string_view attribute, int size) { out_.LineAt(1, "setAttr -s {} \"{}\";", size, attribute); }

    void WriteColor(std::string_view attribute, const Rgb& rgb) {
        out_.LineAt(1, R"(setAttr "{}" -type "float3" {} {} {};)", attribute, color_(rgb.r), color_(rgb.g),
                    color_(rgb.b));
    }

    void WriteLinkNodes() {
        out_.Line(R"(createNode lightLinker -n "lightLinker1";)");
        // Must agree with the links that `ConnectLights` makes: three meshes give a size of 5 and
        // links 0 to 4.
        WriteSize(".lnk", kInitialShadingGroups + static_cast<int>(meshes_.size()));
        out_.Line(R"(createNode displayLayerManager -n "layerManager";)");
        out_.Line(R"(createNode displayLayer -n "defaultLayer";)");
    }

    // Creates the layer's shading group, material info and Phong material. All three names are
    // built from the export name, and the connections below find the nodes by the same suffixes.
    // Each setAttr applies to the node created last, so the colours must directly follow the phong
    // node.
    void WritePhong(const tag_LAYER_DATA& layer) {
        out_.Line(R"(createNode shadingEngine -n "{}_ShadeEngine";)", layer.exportName);
        out_.LineAt(1, "setAttr .ihi 0;");
        out_.LineAt(1, R"(setAttr ".ro" yes;)");
        out_.Line(R"(createNode materialInfo -n "{}_MaterialInfo";)", layer.exportName);
        out_.Line(R"(createNode phong -n "{}_Material";)", layer.exportName);
        WriteColor(".c", layer.material.diffuseColor);
        WriteColor(".ambc", layer.material.ambientColor);
        WriteColor(".ic", layer.material.secondColor);
        WriteColor(".it", layer.material.transparencyColor);
        WriteColor(".sc", layer.material.specularColor);
    }

    // These nodes exist in Maya already, so they are selected instead of created, and the setAttr
    // lines after each selection apply to it. Moving a line below another select would set it on
    // the wrong node.
    void WriteDefaultNodes() {
        const int layerCount = scene_.layerCount();
        out_.Line("select -ne :time1;");
        out_.LineAt(1, R"(setAttr ".o" 0;)");
        out_.Line("select -ne :renderPartition;");
        WriteSize(".st", layerCount + kInitialShadingGroups);
        out_.Line("select -ne :renderGlobalsList1;");
        out_.Line("select -ne :defaultShaderList1;");
        WriteSize(".s", layerCount + kInitialShadingGroups);
        out_.Line("select -ne :postProcessList1;");
        out_.LineAt(1, R"(setAttr -s 2 ".p";)");
        out_.Line("select -ne :lightList1;");
        out_.Line("select -ne :initialShadingGroup;");
        WriteSize(".dsm", layerCount + kInitialGroupMembers);
        out_.LineAt(1, R"(setAttr ".ro" yes;)");
        WriteSize(".gn", layerCount + kInitialGroupMembers);
        out_.Line("select -ne :initialParticleSE;");
        out_.LineAt(1, R"(setAttr ".ro" yes;)");
        out_.Line("select -ne :hyperGraphLayout;");
        out_.LineAt(1, R"(setAttr ".cch" no;)");
        out_.LineAt(1, R"(setAttr ".ihi" 2;)");
        out_.LineAt(1, R"(setAttr ".nds" 0;)");
        out_.LineAt(1, R"(setAttr ".img" -type "string" "";)");
        out_.LineAt(1, R"(setAttr ".ims" 1;)");
    }

    void ConnectParticlesToTime() {
        for (const OutputLayer* layer : scene_.layers) {
            if (!scene_.HasParticles(*layer)) continue;
            // Ties the particles to the scene's time.
            out_.Line(R"(connectAttr ":time1.o" "{}_particleShape.cti";)", layer->layer.exportName);
        }
    }

    void ConnectLights() {
        // Counts through all the calls, so that the initial groups take links 0 and 1 and the
        // first mesh takes 2.
        int link = 0;
        const auto connect = [&](std::string_view shadingGroup) {
            out_.Line(R"(connectAttr ":defaultLightSet.msg" "lightLinker1.lnk[{}].llnk";)", link);
            // Both ends of a link need the same index, so the counter moves on only with the
            // second line.
            out_.Line(R"(connectAttr "{}.msg" "lightLinker1.lnk[{}].olnk";)", shadingGroup, link++);
        };
        connect(":initialShadingGroup");
        connect(":initialParticleSE");
        for (const OutputLayer* mesh : meshes_) connect(mesh->layer.exportName + "_ShadeEngine");
    }

    void ConnectMaterials() {
        out_.Line(R"(connectAttr "layerManager.dli[0]" "defaultLayer.id";)");
        for (const OutputLayer* mesh : meshes_) {
            // The material's colour output becomes the surface of its shading group.
            out_.Line(R"(connectAttr "{0}_Material.oc" "{0}_ShadeEngine.ss";)", mesh->layer.exportName);
            out_.Line(R"(connectAttr "{0}_ShadeEngine.msg" "{0}_MaterialInfo.sg";)", mesh->layer.exportName);
        }
        for (const OutputLayer* mesh : meshes_) {
            // With -na Maya picks the next free element, so that no index has to be tracked here.
            out_.Line(R"(connectAttr "{}_ShadeEngine.pa" ":renderPartition.st" -na;)", mesh->layer.exportName);
        }
        for (const OutputLayer* mesh : meshes_) {
            out_.Line(R"(connectAttr "{}_Material.msg" ":defaultShaderList1.s" -na;)", mesh->layer.exportName);
        }
        out_.Line(R"(connectAttr "lightLinker1.msg" ":lightList1.ln" -na;)");
    }

    // A mesh joins its own layer's shading group, and particles join the initial one for
    // particles. A layer that has both gets both lines.
    void ConnectShapes() {
        for (const OutputLayer* layer : scene_.layers) {
            const std::string& name = layer->layer.exportName;
            if (scene_.HasMesh(*layer)) out_.Line(R"(connectAttr "{0}_Shape.iog" "{0}_ShadeEngine.dsm" -na;)", name);
            if (scene_.HasParticles(*layer)) {
                out_.Line(R"(connectAttr "{}_particleShape.iog" ":initialParticleSE.dsm" -na;)", name);
            }
        }
    }

    void WriteFileTexture(const tag_LAYER_DATA& layer) {
        std::string image = scene_.state.MakeTextureOutputPath(scene_.path, layer.material.texture);
        // Maya takes forward slashes on every platform, while a backslash would start an escape in
        // a quoted string. "maps\wood.png" becomes "maps/wood.png", and this has to happen before
        // the text is escaped.
        std::ranges::replace(image, '\\', '/');
        out_.Line(R"(createNode file -n "{}_File";)", layer.exportName);
        // The gain multiplies the image, so this tints it with the diffuse colour. Without the
        // line the image keeps its own colours.
        if (!scene_.state.options.textureAsDiffuse) WriteColor(".colorGain", layer.material.diffuseColor);
        out_.LineAt(1, R"(setAttr ".ftn" -type "string" "{}";)", EscapeQuoted(image));
        // The connection takes the place of the colour that `WritePhong` set, which is why the
        // diffuse colour has to go into the gain to have an effect.
        out_.Line("connectAttr -f {0}_File.outColor {0}_Material.color;", layer.exportName);
    }

    const MaScene& scene_;
    OutputFile& out_;
    const NumberFormat color_;
    std::vector<const OutputLayer*> meshes_;
};

}  // namespace

// Must run after the shapes are written, because the connections name them.
void WriteShadingNetwork(const MaScene& scene) {
    ShadingWriter(scene).Write();
}

}  // namespace tsrn::maya
