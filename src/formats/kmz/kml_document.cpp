/*
 * Reads and writes the KML member that sets a model on the globe. Reading walks the tags in order,
 * gathers one outer Folder at a time into settings of its own, and copies them to the model only
 * at the end, so a read that fails leaves the model's settings as they were. The parsing methods
 * follow the nesting of the elements and share one scanner, whose place in the text moves on as
 * they read. Writing goes the other way, from the model's settings to a fixed layout of nested
 * blocks. Both directions use the same table of altitude mode names.
 */
#include "formats/kmz/kml_document.h"

#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "io/escape.h"
#include "io/output_file.h"
#include "io/xml/xml_scanner.h"

namespace tsrn {
namespace {

/// In the order of `KmlAltitudeMode`.
constexpr std::array<std::string_view, 5> kAltitudeModeNames{"clampToGround", "relativeToGround", "absolute",
                                                             "relativeToSeaFloor", "clampToSeaFloor"};

// The index of a name is the value of its mode, so the table and the enumeration have to change
// together. Case does not count, and a name outside the table gives RelativeToGround.
KmlAltitudeMode AltitudeModeNamed(std::string_view name) {
    for (std::size_t mode = 0; mode < kAltitudeModeNames.size(); ++mode) {
        if (EqualsNoCase(kAltitudeModeNames[mode], name)) return static_cast<KmlAltitudeMode>(mode);
    }
    return KmlAltitudeMode::RelativeToGround;
}

/// The folder starts the member names of the next archive that is written, so it must not lead out of one.
KmlSubfolder FolderOfLink(std::string_view link) {
    constexpr std::size_t kShortestFolder = 2;
    const std::size_t slash = link.rfind('/');
    // A slash at index 0 or 1 gives no folder: "a/x.dae" has it at 1, while "models/house.dae" has
    // it at 6 and gives "models". The limit also leaves at least one character once a leading
    // slash is removed, which front() below needs.
    if (slash == std::string_view::npos || slash < kShortestFolder) return {};
    std::string_view folder = link.substr(0, slash);
    if (folder.starts_with('/')) folder.remove_prefix(1);
    // One leading slash is forgiven. A second separator, a drive or a ".." step drops the whole
    // folder and not just that step, so "../models/x.dae" gives none.
    const bool leadsOut = IsPathSeparator(folder.front()) || !SafeSplitPath(folder).drive.empty() ||
                          std::ranges::count(SplitTokens(folder, "/\\"), "..") > 0;
    return leadsOut ? KmlSubfolder{} : KmlSubfolder{true, std::string(folder)};
}

/// Reads one Folder. Its first LookAt and its first Model that give a value count, and its last Placemark's caption.
class FolderParser {
public:
    explicit FolderParser(XmlScanner& xml) : xml_(xml) {}

    void ParseFolder(const XmlTag& folder) {
        values_.placemark = {};
        xml_.ForEachInOrReturn(folder, [&](const XmlTag& tag) {
            ParseCaption(tag, values_.folder);
            if (tag.Is("LookAt") && !hasLookAt_) ParseLookAt(tag);
            if (tag.Is("Placemark")) ParsePlacemark(tag);
            // A nested Folder is passed over whole, so its captions, view and model do not mix
            // with this one's. It is also why ParseKml meets outer Folders only.
            if (tag.Is("Folder")) xml_.Skip(tag);
        });
    }

    // The view and the model are copied independently, so a Folder without a Model leaves the
    // model's earlier placement alone. Within a part that is copied, whatever the document left
    // out becomes the default of KmlSettings and does not keep its earlier value. The Folder's
    // caption goes with the view and is dropped without one.
    void CopyTo(KmlSettings& kml) const {
        if (hasLookAt_) {
            kml.folder = values_.folder;
            kml.lookAt = values_.lookAt;
            kml.lookAtRange = values_.lookAtRange;
        }
        if (hasModel_) {
            kml.placemark = values_.placemark;
            kml.model = values_.model;
            kml.modelRoll = values_.modelRoll;
            kml.modelScale = values_.modelScale;
            // Only the folder of the link is kept. The file name is not needed again, because the
            // writer names the model after the archive.
            kml.modelFolder = FolderOfLink(link_);
            kml.imageFolder = {};
        }
    }

private:
    // The reference points straight into values_, so parsing a number stores it without a second
    // lookup by name.
    struct NumberField {
        std::string_view name;
        double& value;
    };

    /// The text of an element of that name, without line ends and leading blanks; nothing when there is none.
    std::optional<std::string> TextOf(const XmlTag& tag, std::string_view name) {
        // The name is tested before the scanner is touched, so a caller can offer one tag to
        // several names in turn.
        if (!tag.Is(name)) return std::nullopt;
        std::string text = xml_.ReadText(tag);
        std::erase_if(text, [](char c) { return c == '\r' || c == '\n'; });
        // In a text of blanks alone the search gives npos, and the erase then empties the text, so
        // it counts as missing.
        text.erase(0, text.find_first_not_of(' '));
        return text.empty() ? std::nullopt : std::optional(std::move(text));
    }

    // Missing or blank text leaves the caption as it was. A second Placemark that has just a name
    // therefore keeps the description of the first.
    void ParseCaption(const XmlTag& tag, KmlCaption& caption) {
        if (const auto text = TextOf(tag, "name")) caption.name = *text;
        if (const auto text = TextOf(tag, "description")) caption.description = *text;
    }

    void ParseAltitudeMode(const XmlTag& tag, KmlPose& pose, bool& found) {
        const auto text = TextOf(tag, "altitudeMode");
        if (!text) return;
        // TextOf leaves trailing blanks, which would spoil the comparison of names. A mode that is
        // not known still counts as found.
        pose.altitudeMode = AltitudeModeNamed(Trim(*text));
        found = true;
    }

    void ParseNumber(const XmlTag& tag, std::initializer_list<NumberField> fields, bool& found) {
        for (const NumberField& field : fields) {
            const auto text = TextOf(tag, field.name);
            if (!text) continue;
            field.value = TextToDouble(*text);
            found = true;
        }
    }

    // The flag hasLookAt_ is set by the first value that is found. A LookAt without any leaves it
    // unset, and the next LookAt in the Folder gets its turn.
    void ParseLookAt(const XmlTag& element) {
        KmlPose& pose = values_.lookAt;
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            ParseAltitudeMode(tag, pose, hasLookAt_);
            ParseNumber(tag, {{"latitude", pose.latitude}, {"longitude", pose.longitude}, {"altitude", pose.altitude}},
                        hasLookAt_);
            ParseNumber(tag, {{"heading", pose.heading}, {"tilt", pose.tilt}, {"range", values_.lookAtRange}},
                        hasLookAt_);
        });
    }

    void ParsePlacemark(const XmlTag& element) {
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            ParseCaption(tag, values_.placemark);
            if (tag.Is("Model") && !hasModel_) ParseModel(tag);
        });
    }

    void ParseModel(const XmlTag& element) {
        KmlPose& pose = values_.model;
        Vec3& scale = values_.modelScale;
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            // Numbers count only inside their own group: a latitude directly under the Model is
            // not read. The group names differ, so a tag enters one group at most.
            const auto parseGroup = [&](std::string_view name, std::initializer_list<NumberField> fields) {
                if (!tag.Is(name)) return;
                xml_.ForEachInOrReturn(tag, [&](const XmlTag& child) { ParseNumber(child, fields, hasModel_); });
            };
            ParseAltitudeMode(tag, pose, hasModel_);
            parseGroup("Location",
                       {{"latitude", pose.latitude}, {"longitude", pose.longitude}, {"altitude", pose.altitude}});
            parseGroup("Orientation", {{"heading", pose.heading}, {"tilt", pose.tilt}, {"roll", values_.modelRoll}});
            parseGroup("Scale", {{"x", scale.x}, {"y", scale.y}, {"z", scale.z}});
            if (tag.Is("Link")) ParseLink(tag);
        });
    }

    void ParseLink(const XmlTag& element) {
        constexpr std::size_t kMaxLinkLength = 255;
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            const auto text = TextOf(tag, "href");
            if (!text) return;
            AssignIfFits(link_, Trim(*text), kMaxLinkLength);
            // A link is enough to make the Model count, even when it gives no position, so that
            // its folder reaches the settings.
            hasModel_ = true;
        });
    }

    XmlScanner& xml_;
    KmlSettings values_;
    std::string link_;
    bool hasLookAt_ = false;
    bool hasModel_ = false;
};

class KmlWriter {
public:
    KmlWriter(TTsrnBase& state, OutputFile& out)
        : kml_(state.model().kml),
          out_(out),
          number_(state.SetCoordFormat()),
          degrees_{kPlaceDecimals, number_.compact} {}

    void Write(std::string_view modelLink) {
        out_.Line(R"(<?xml version="1.0" encoding="UTF-8" standalone="no" ?>)");
        out_.OpenBlock(R"(<kml xmlns="http://www.opengis.net/kml/2.2" xmlns:gx="http://www.google.com/kml/ext/2.2">)");
        out_.OpenBlock("<Folder>");
        WriteCaption(kml_.folder);
        out_.Line("<visibility>1</visibility>");
        WriteLookAt();
        out_.OpenBlock("<Placemark>");
        WriteCaption(kml_.placemark);
        out_.Line(R"(<Style id="default"/>)");
        WriteModel(modelLink);
        out_.CloseBlock("</Placemark>");
        out_.CloseBlock("</Folder>");
        out_.CloseBlock("</kml>");
    }

private:
    // A degree of latitude is about 111 km, so the twelfth decimal stands for about a tenth of a
    // micrometre on the ground.
    static constexpr int kPlaceDecimals = 12;

    // The value is written as it comes. Text that may hold XML's special characters has to go
    // through EscapeXml first, as the captions and the link do.
    template <class Value>
    void WriteValue(std::string_view name, const Value& value) {
        out_.Line("<{0}>{1}</{0}>", name, value);
    }

    void WriteCaption(const KmlCaption& caption) {
        WriteValue("name", EscapeXml(caption.name));
        WriteValue("description", EscapeXml(caption.description));
    }

    void WriteBearing(const KmlPose& pose) {
        WriteValue("heading", number_(pose.heading));
        WriteValue("tilt", number_(pose.tilt));
    }

    void WritePlace(const KmlPose& pose) {
        WriteValue("latitude", degrees_(pose.latitude));
        WriteValue("longitude", degrees_(pose.longitude));
    }

    // The mode is used as an index without a test, so it must be one of the five in the table.
    void WriteAltitudeMode(const KmlPose& pose) {
        WriteValue("altitudeMode", kAltitudeModeNames[static_cast<std::size_t>(pose.altitudeMode)]);
    }

    void WriteLookAt() {
        out_.OpenBlock("<LookAt>");
        WriteBearing(kml_.lookAt);
        WritePlace(kml_.lookAt);
        WriteValue("range", number_(kml_.lookAtRange));
        WriteValue("altitude", number_(kml_.lookAt.altitude));
        WriteAltitudeMode(kml_.lookAt);
        out_.CloseBlock("</LookAt>");
    }

    // The blocks match the groups that ParseModel looks for, so a document written here can be
    // read back.
    void WriteModel(std::string_view link) {
        out_.OpenBlock("<Model>");
        WriteAltitudeMode(kml_.model);
        out_.OpenBlock("<Location>");
        WritePlace(kml_.model);
        WriteValue("altitude", number_(kml_.model.altitude));
        out_.CloseBlock("</Location>");
        out_.OpenBlock("<Orientation>");
        WriteBearing(kml_.model);
        WriteValue("roll", number_(kml_.modelRoll));
        out_.CloseBlock("</Orientation>");
        out_.OpenBlock("<Scale>");
        WriteValue("x", number_(kml_.modelScale.x));
        WriteValue("y", number_(kml_.modelScale.y));
        WriteValue("z", number_(kml_.modelScale.z));
        out_.CloseBlock("</Scale>");
        out_.OpenBlock("<Link>");
        WriteValue("href", EscapeXml(link));
        out_.CloseBlock("</Link>");
        out_.CloseBlock("</Model>");
    }

    const KmlSettings& kml_;
    OutputFile& out_;
    // Must stay declared before degrees_, whose initializer reads its compact setting.
    const NumberFormat number_;
    const NumberFormat degrees_;
};

}  // namespace

void ParseKml(TTsrnBase& state, std::string_view text) {
    XmlScanner xml(text, state);
    std::optional<FolderParser> folder;
    bool insideKml = false;
    while (const std::optional<XmlTag> tag = xml.ReadXmlTag()) {
        // An empty Folder tag is skipped here, so it does not displace a Folder that was read
        // before it.
        if (tag->isEnd || tag->isEmpty) continue;
        if (tag->Is("kml")) insideKml = true;
        // Each outer Folder gets a new parser in place of the last one, so nothing carries over
        // between them. If the last Folder gives neither view nor model, nothing is copied,
        // whatever the earlier ones held.
        if (tag->Is("Folder") && insideKml) folder.emplace(xml).ParseFolder(*tag);
    }
    if (folder && !state.Failed()) folder->CopyTo(state.model().kml);
}

void WriteKmlDocument(TTsrnBase& state, OutputFile& out, std::string_view modelLink) {
    KmlWriter(state, out).Write(modelLink);
}

}  // namespace tsrn
