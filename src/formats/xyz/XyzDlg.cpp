// Asks what an XYZ file without a header holds.
#include <fmt/format.h>

#include <cmath>

#include "core/path.h"
#include "core/state.h"
#include "formats/xyz/xyz_dialog.h"
#include "formats/xyz/xyz_header.h"
#include "io/input_file.h"
#include "io/number_format.h"
#include "platform/dialog.h"
#include "terrain/clip_panel.h"
#include "terrain/scans/scan_mesh.h"

namespace tsrn {
namespace {

// Adjusts the caller's clip in place and returns the same object, so that the constructor can
// repair it while passing it on. Both ranges count from 1 and end up spanning at least two lines:
// 0 to 0 becomes 1 to 2, and 5 to 3 becomes 5 to 6. The grid's size is not considered here.
GridClip& ProposeXyzClip(GridClip& clip) {
    const auto propose = [](int& first, int& last) {
        // The upper limit is one below the largest int so that first + 1 on the next line cannot
        // overflow.
        first = std::clamp(first, 1, std::numeric_limits<int>::max() - 1);
        last = std::max(last, first + 1);
    };
    propose(clip.firstRow, clip.lastRow);
    propose(clip.firstColumn, clip.lastColumn);
    return clip;
}

// Edits the caller's options through two routes. Radio buttons and check boxes are tied to fields
// of xyz_, which the conditions for showing or enabling panels read back. Numbers and delimiters
// are edited as text in the string members and parsed later, in Accept or by the clip buttons. The
// constructor and those buttons already change xyz_, so the options may differ from what was
// passed in even if the dialog is canceled.
class TXyzDialog final : public Dialog {
public:
    TXyzDialog(TTsrnBase& state, const InputFile& file, XyzImportOptions& xyz)
        : Dialog(fmt::format("Open XYZ File - [{}]", PathFileName(file.path()))),
          xyz_(xyz),
          meshes_(state.inputFormat != InputFormat::XyzNoMesh),
          clip_(ProposeXyzClip(xyz_.clip), xyz_.columns, xyz_.rows, ClipPanel::Digits::Plain),
          delimiters_(xyz_.delimiters.empty() ? XyzImportOptions().delimiters : xyz_.delimiters),
          skipCount_(fmt::to_string(xyz_.skipCount)),
          rows_(fmt::to_string(xyz_.rows)),
          columns_(fmt::to_string(xyz_.columns)),
          scaleFactor_(FormatFloatDigits(state.options.numbers.compact, kFactorDecimals, xyz_.scaleFactorZ)),
          noDataValue_(FormatFloatDigits(state.options.numbers.compact, kHeightDecimals, xyz_.noDataValue)),
          replacement_(FormatFloatDigits(state.options.numbers.compact, kHeightDecimals, xyz_.noDataReplacement)) {
        // With a mesh, the only choice offered for extra values is a Skip check box, so an ID or
        // RGB choice left from a read without a mesh falls back to None.
        if (meshes_ && xyz_.extraValues != Extra::Skip) xyz_.extraValues = Extra::None;
    }

private:
    using Type = XyzImportOptions::Type;
    using Extra = XyzImportOptions::Extra;

    static constexpr int kFactorDecimals = 14;
    static constexpr int kHeightDecimals = 6;

    ui::Control Layout() override {
        using namespace ui;
        const Controls types = meshes_ ? Radios(xyz_.type, {"Mesh", "Probe Scan", "Double Z Scan"})
                                       : Controls{Label("Do not create mesh")};
        Controls panels = {
            Row({Group("XYZ Type", types), Group("File Type", Radios(xyz_.binary, {"ASCII", "Binary"})), AxisGroup()}),
            EncodingRow()};
        if (meshes_) {
            // These conditions are lambdas over the current options, so a panel follows the radio
            // buttons. The mesh and point cloud panels exclude each other, as one tests for the
            // Mesh type and the other for its opposite.
            panels.push_back(SkipGroup().VisibleIf([this] { return xyz_.type == Type::ProbeScan && !xyz_.binary; }));
            panels.push_back(MeshPanel().VisibleIf([this] { return xyz_.type == Type::Mesh; }));
            panels.push_back(PointCloudPanel().VisibleIf([this] { return xyz_.type != Type::Mesh; }));
        } else {
            // ReadXyzNoMesh ignores the extra values of a binary file, so the choice is disabled
            // for one.
            panels.push_back(ExtraValuesGroup().EnabledIf([this] { return !xyz_.binary; }));
        }
        panels.push_back(
            Row({Stretch(), OkButton(), CancelButton().Hint("Close the dialog box and do not read the XYZ file ")}));
        return Column(std::move(panels));
    }

    ui::Control AxisGroup() {
        using namespace ui;
        return Group("Axis System", Radios(xyz_.axisOrder, {"CAD Right Hand Axis System", "Left Hand Axis System",
                                                            "Right Hand Axis System"}))
            .EnabledIf([this] { return !meshes_ || xyz_.type == Type::Mesh; });
    }

    ui::Control EncodingRow() {
        using namespace ui;
        // One condition drives the whole row: delimiters matter only for text, byte order and
        // number size only for binary, so the groups are never all enabled together.
        const auto binary = [this] { return xyz_.binary; };
        return Row({Group("ASCII File", {Field("Delimiters", Edit(delimiters_))}).EnabledIf(std::not_fn(binary)),
                    Group("Byte Order", Radios(xyz_.bigEndian, {"Intel", "Motorola"})).EnabledIf(binary),
                    Group("Floating Point Type", Radios(xyz_.doubles, {"Float (4 bytes)", "Double (8 bytes)"}))
                        .EnabledIf(binary)});
    }

    ui::Control ExtraValuesGroup() {
        using namespace ui;
        // The four radio buttons share xyz_.extraValues and sit in separate grid rows, each beside
        // the setting that it governs. ReadXyzNoMesh looks at those settings only under the
        // matching choice, so a leftover check mark does no harm.
        const auto choice = [this](const char* caption, Extra extra, const char* hint) {
            return Radio(caption, xyz_.extraValues, static_cast<int>(extra)).Hint(hint);
        };
        return Group(
            "XYZ Extra Parameters",
            {Grid({Row({choice("None", Extra::None, "Each vertex has no extra paramaters")}),
                   Row({choice("Each vertex has ID", Extra::Id, "Each XYZ coordinate has an ID name or number"),
                        Check("Use ID as layer name", xyz_.idAsLayerName)
                            .Hint("Create a layer and use the ID for the layer name")}),
                   Row({choice("Each vertex has RGB", Extra::Rgb, "Each XYZ coordinate has an RGB color"),
                        Check("RGB uses Integers", xyz_.rgbIntegers).Hint("RGB values are integers")}),
                   Row({choice("Skip", Extra::Skip, "Skip extra paramters on each vertex"), SkipCountEdit()})})});
    }

    ui::Control SkipGroup() {
        using namespace ui;
        // Presents one value of an enumeration as a check box: ticking stores Skip and clearing
        // stores None.
        const Value skips([this] { return xyz_.extraValues == Extra::Skip; },
                          [this](int on) { xyz_.extraValues = on ? Extra::Skip : Extra::None; });
        return Group("XYZ Extra Parameters", {Row({Check("Skip", skips), SkipCountEdit(), Stretch()})});
    }

    // Used by both groups of extra values, but a dialog lays out only one of them, depending on
    // meshes_, so skipCount_ has a single edit field.
    ui::Control SkipCountEdit() {
        return ui::Edit(skipCount_).Name("SkipCount").Hint("Number of parameters to skip on each vertex");
    }

    ui::Control MeshPanel() {
        using namespace ui;
        // Both buttons store the typed rows and columns first, so that the clip panel does not act
        // on the counts from before the edit.
        const auto setToFullSize = [this] {
            ReadMeshFields();
            clip_.SetToFullSize();
        };
        const auto update = [this] {
            ReadMeshFields();
            clip_.Update();
        };
        return Column(
            {Row({Column({Group("Mesh", {Grid({Field("Rows", Edit(rows_)), Field("Columns", Edit(columns_))})}),
                          Group("Data Stored By", {Row(Radios(xyz_.byColumn, {"Row", "Column"}))})}),
                  Group("", {Check("Read Clip", xyz_.readClip), clip_.Edits(),
                             Row({Button("Set Clip to Full Size", setToFullSize).Bold(),
                                  Button("Update", update).Bold()})})}),
             clip_.Counts()});
    }

    ui::Control PointCloudPanel() {
        using namespace ui;
        Controls handling = Radios(xyz_.noDataHandling, {"Delete NoData Triangles", "Use Minimum Valid Z", "Use ->"});
        // Belongs to the last radio button, whose caption ends in an arrow pointing at this field.
        handling.push_back(Edit(replacement_).Name("NoDataReplaceValue"));
        return Column(
            {Group("", {Row({Check("Scale Z Coordinate", xyz_.scaleZ), Field("Scale Factor", Edit(scaleFactor_))})}),
             Group("", {Row({Check("Use NoData", xyz_.useNoData), Edit(noDataValue_).Name("NoDataValue")}),
                        Row(std::move(handling))})
                 .EnabledIf([this] { return xyz_.type != Type::DoubleZScan; })});
    }

    // Never refuses: text that cannot be parsed is replaced by a default or 0 instead of keeping
    // the dialog open. The rows and columns are read before the clip is taken, in the same order
    // as for the buttons.
    bool Accept() override {
        const XyzImportOptions defaults;
        xyz_.delimiters = delimiters_.substr(0, kMaxXyzDelimiters);
        ReadMeshFields();
        clip_.TakeClip();
        const double factor = ParseGroupedNumber(scaleFactor_).value_or(0);
        // Unreadable text has become 0 and so takes the default too, as does any factor too close
        // to zero, which would flatten the heights. The test uses the magnitude, so a negative
        // factor such as -2 is kept.
        xyz_.scaleFactorZ = std::abs(factor) < kLeastZScale ? defaults.scaleFactorZ : factor;
        xyz_.noDataValue = ParseGroupedNumber(noDataValue_).value_or(defaults.noDataValue);
        xyz_.noDataReplacement = ParseGroupedNumber(replacement_).value_or(defaults.noDataReplacement);
        // A minus sign is dropped, so -3 skips 3 values, and unreadable text skips none.
        xyz_.skipCount = std::abs(ParseGroupedInt(skipCount_).value_or(0));
        return true;
    }

    // Unreadable text gives 0, which ReadXyzGrid later rejects with an error.
    void ReadMeshFields() {
        xyz_.rows = ParseGroupedInt(rows_).value_or(0);
        xyz_.columns = ParseGroupedInt(columns_).value_or(0);
    }

    XyzImportOptions& xyz_;
    bool meshes_;
    ClipPanel clip_;
    // The texts being edited; they reach xyz_ only when parsed.
    std::string delimiters_;
    std::string skipCount_;
    std::string rows_;
    std::string columns_;
    std::string scaleFactor_;
    std::string noDataValue_;
    std::string replacement_;
};

}  // namespace

bool RunXyzDialog(TTsrnBase& state, const InputFile& file, XyzImportOptions& xyz) {
    return TXyzDialog(state, file, xyz).RunModal();
}

}  // namespace tsrn
