/*
 * Fills a DaeDocument from the text of a COLLADA file. All readers share one scanner, and each
 * gets the element whose start tag was read last and works through its content before control
 * returns. ParseDaeDocument hands the children of the root to the readers of the asset and the
 * scene and to a table of libraries, which names the reader for the items of each library. A field
 * whose element is absent keeps its default.
 */
#include "formats/collada/dae_parser.h"

#include "core/numbers.h"
#include "core/state.h"

namespace tsrn {
namespace {

/// Ids are looked up once for each instance, so their length must not be the file's to choose.
constexpr std::size_t kMaxIdLength = 1000;

struct LibraryReader {
    std::string_view element;
    std::string_view caption;
    std::string_view item = {};  ///< Empty for a library that is passed over.
    void (*readItem)(XmlScanner&, const XmlTag&, DaeDocument&) = nullptr;
};

constexpr LibraryReader kLibraryReaders[] = {
    {"library_animation_clips", "Reading Library Animation Clips"},
    {"library_animations", "Reading Library Animations"},
    {"library_cameras", "Reading Library Cameras"},
    {"library_controllers", "Reading Library Controllers"},
    {"library_effects", "Reading Library Effects", "effect", ReadEffect},
    {"library_force_fields", "Reading Library Force Fields"},
    {"library_geometries", "Reading Library Geometries", "geometry", ReadGeometry},
    {"library_images", "Reading Library Images", "image", ReadImage},
    {"library_lights", "Reading Library Lights"},
    {"library_materials", "Reading Library Materials", "material", ReadMaterial},
    {"library_nodes", "Reading Library Nodes", "node", ReadLibraryNode},
    {"library_physics_materials", "Reading Library Physics Materials"},
    {"library_physics_models", "Reading Library Physics Models"},
    {"library_physics_scenes", "Reading Library Physics Scenes"},
    {"library_visual_scenes", "Reading Library Visual Scenes", "visual_scene", ReadVisualScene},
};

void ReadLibrary(TTsrnBase& state, XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    for (const LibraryReader& library : kLibraryReaders) {
        if (!element.Is(library.element)) continue;
        state.ShowStatusText(library.caption, StatusMode::OncePerSecond);
        xml.ForEachIn(element, [&](const XmlTag& tag) {
            // A library without a reader still has its content walked, but nothing of it is
            // stored. The pointer is null then, so it has to be tested before the call.
            if (library.readItem && tag.Is(library.item)) library.readItem(xml, tag, document);
        });
    }
}

void ReadAsset(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("unit")) {
            if (const auto meter = tag.RawAttribute("meter")) document.unitScale = TextToDouble(*meter);
        } else if (tag.Is("up_axis")) {
            // An unknown word leaves the axis as it was, because none of the three comparisons
            // holds.
            const std::string axis = ReadDaeWord(xml, tag);
            if (EqualsNoCase(axis, "X_UP")) document.upAxis = ColladaOptions::UpAxis::X;
            if (EqualsNoCase(axis, "Y_UP")) document.upAxis = ColladaOptions::UpAxis::Y;
            if (EqualsNoCase(axis, "Z_UP")) document.upAxis = ColladaOptions::UpAxis::Z;
        }
    });
}

void ReadScene(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // The first URL that is not empty wins; a later instance does not replace it.
        if (tag.Is("instance_visual_scene") && document.sceneUrl.empty()) document.sceneUrl = DaeId(tag, "url");
    });
}

}  // namespace

DaeDocument ParseDaeDocument(TTsrnBase& state, std::string_view text) {
    DaeDocument document;
    document.textSize = text.size();
    XmlScanner xml(text, state);
    while (const std::optional<XmlTag> root = xml.ReadXmlTag()) {
        // Tags ahead of the root are passed over. A second root would add to the same document.
        if (root->isEnd || !root->Is("COLLADA")) continue;
        xml.ForEachIn(*root, [&](const XmlTag& tag) {
            if (tag.Is("asset")) ReadAsset(xml, tag, document);
            if (tag.Is("scene")) ReadScene(xml, tag, document);
            ReadLibrary(state, xml, tag, document);
        });
    }
    return document;
}

std::string DaeId(const XmlTag& tag, std::string_view attribute) {
    const std::string id = tag.Attribute(attribute);
    // "#box" and "box" both give "box". The '#' goes before the cut, so an overlong id and a
    // reference to it are cut to the same 1000 characters and still match.
    return id.substr(id.starts_with('#') ? 1 : 0, kMaxIdLength);
}

std::string ReadDaeWord(XmlScanner& xml, const XmlTag& element) {
    // The views below point into this string, so it has to live until the word has been copied.
    const std::string text = xml.ReadText(element);
    std::string_view rest = text;
    return std::string(NextToken(rest, " ,\t\r\n").substr(0, kMaxIdLength));
}

}  // namespace tsrn
