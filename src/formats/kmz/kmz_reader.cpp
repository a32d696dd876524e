/*
 * Reads a KMZ archive into the model. All wanted members are unpacked first, so their order in the
 * archive does not matter to the steps that follow: the KML settings, the COLLADA document, its
 * images, and the building of the model. If the options ask for it, the KML placement is finally
 * applied to the finished records.
 */
#include "core/angles.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/collada/dae_engine.h"
#include "formats/collada/dae_parser.h"
#include "formats/kmz/kml_document.h"
#include "formats/kmz/kmz_engine.h"
#include "formats/kmz/kmz_images.h"
#include "formats/kmz/zip_archive.h"
#include "io/input_file.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

struct Members {
    std::optional<ZipMemberData> collada;  ///< The last one.
    std::string colladaPath;
    std::optional<ZipMemberData> kml;
    std::vector<KmzImage> images;  ///< Every other member, apart from text files.
};

bool HasExtension(std::string_view name, std::string_view extension) {
    // The name must be longer than the extension, so a member called just ".dae" is no model.
    return name.size() > extension.size() && EndsWithNoCase(name, extension);
}

/// Where a Mac's archiver keeps each file's attributes, under a name with that file's extension.
constexpr std::string_view kMacAttributesFolder = "__MACOSX/";

Members ExtractMembers(TTsrnBase& state, ByteSpan archive) {
    Members members;
    ZipReader zip(archive);
    // A set, so that many images that fail for the same reason give one line in the message.
    std::set<std::string> failures;
    const auto extract = [&](std::string_view kind) {
        std::optional<ZipMemberData> data = zip.Extract();
        if (!data) failures.insert(fmt::format("unzip {} buffer size too small", kind));
        state.CheckForUserAbort();
        return data;
    };
    // The failure test comes first, so an abort by the user during one member stops the loop
    // before the next.
    for (std::optional<std::string> name; !state.Failed() && (name = zip.NextMember());) {
        // Such a member may end in ".dae", and as the last model wins, it would replace the real
        // one.
        if (name->starts_with(kMacAttributesFolder)) continue;
        if (HasExtension(*name, ".dae")) {
            // A later model that cannot be unpacked clears an earlier good one, and Read then
            // raises an error.
            members.collada = extract("DAE");
            members.colladaPath = *name;
        } else if (EqualsNoCase(*name, kKmlMemberName)) {
            members.kml = extract("KML");
        } else if (!HasExtension(*name, ".txt")) {
            const std::optional<ZipMemberData> data = extract("Image");
            // An image that cannot be unpacked is left out and reported, while the rest goes on.
            if (data) members.images.push_back({*name, {data->begin(), data->end()}});
        }
    }
    if (!failures.empty()) state.ShowMessageBox(fmt::format("{}", fmt::join(failures, "\n")), "Operation Aborted");
    return members;
}

/// KML's angles run clockwise.
void ApplyKmlModelPlacement(tag_OBJECT_DATA& model) {
    constexpr double kNegligible = 0.0001;
    const KmlSettings& kml = model.kml;
    // Normalizing makes a full turn count as none: 360 becomes 0, and 350 becomes -10, which
    // enters the matrix as +10.
    const double heading = NormalizeAngle180(kml.model.heading);
    const double tilt = NormalizeAngle180(kml.model.tilt);
    const double roll = NormalizeAngle180(kml.modelRoll);
    const Vec3& scale = kml.modelScale;
    const std::array changes{kml.model.altitude, heading, tilt, roll, scale.x - 1, scale.y - 1, scale.z - 1};
    // Changes within the tolerance leave the coordinates exactly as they were read. Latitude and
    // longitude take no part in the placement.
    if (std::ranges::all_of(changes, [](double change) { return std::abs(change) <= kNegligible; })) return;

    const Matrix4 placement = Mat4Translate({0, 0, kml.model.altitude}) * Mat4RotateZ(-heading) * Mat4RotateX(-tilt) *
                              Mat4RotateY(-roll) * Mat4Scale(scale);
    for (tag_DXF_DATA& record : model.dxfDataList) TransformRecord(record, placement);
}

}  // namespace

void TRwkmz::Read(const InputFile& file) {
    if (state().memorySource) return state().RaiseError();
    Members members = ExtractMembers(state(), file.bytes());
    if (members.kml) ParseKml(state(), AsText(*members.kml));
    if (!members.collada) return state().RaiseError();
    // The document must not keep views into the text, which is freed on the next line.
    DaeDocument document = ParseDaeDocument(state(), AsText(*members.collada));
    members.collada.reset();  // The text is nearly as large as the model that is built next.
    // Has to come before ReadDocument, which should see the image paths under their final names.
    EmbedKmzImages(std::move(members.images), members.colladaPath, document, model().embeddedImages);
    state().engine<TRwdae>().ReadDocument(document, DaeContainer::Kmz);
    // Moves the records that ReadDocument has just made, so it cannot come earlier.
    if (state().options.collada.applyKmlPlacement) ApplyKmlModelPlacement(model());
}

}  // namespace tsrn
