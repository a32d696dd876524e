/*
 * Writes a model as a XAML document with a Viewport3D, either inside a full page or bare. The
 * engine first checks that there is something to write, then opens the file and hands the frame
 * writer a callback that puts out the layers or the landscape. The frame writer places camera,
 * lights and nested model groups around that callback. A full page also turns the model through a
 * storyboard, which finds the rotation by its name. Reading reports a failure.
 */
#include "formats/xaml/xaml_engine.h"

#include <algorithm>

#include "core/state.h"
#include "formats/xaml/xaml_models.h"
#include "io/mesh/whole_model_steps.h"
#include "io/scene/viewpoints.h"

namespace tsrn {
namespace xaml {
namespace {

// This is the document's default namespace; the one below is bound to the prefix x, which x:Name
// needs.
constexpr std::string_view kPresentationNamespace = "http://schemas.microsoft.com/winfx/2006/xaml/presentation";
constexpr std::string_view kLanguageNamespace = "http://schemas.microsoft.com/winfx/2006/xaml";
// Both factors scale with the model. A largest side of 10 puts the camera 25 away from the centre
// and the far plane at 250.
constexpr double kCameraDistanceInSides = 2.5;
constexpr double kFarPlaneInDistances = 10;

/// All of the document that stands around the layers.
class FrameWriter {
public:
    // The callback is kept as a copy, but state and output file are references and must outlive
    // the writer.
    FrameWriter(TTsrnBase& state, OutputFile& out, std::function<void()> writeModelGroups)
        : state_(state), out_(out), writeModelGroups_(std::move(writeModelGroups)) {}

    void WriteDocument() { bare_ ? WriteBareViewport() : WritePage(); }

private:
    void WritePage() {
        // The Page tag is spread over two lines: the block opens without a closing bracket, and
        // the line with the second namespace supplies it.
        out_.OpenBlock(R"(<Page xmlns="{}")", kPresentationNamespace);
        out_.Line(R"(xmlns:x="{}" >)", kLanguageNamespace);
        out_.OpenBlock("<DockPanel>");
        out_.OpenBlock("<Viewbox>");
        // The Canvas has a fixed size, and the Viewbox around it scales the picture to the window.
        out_.Enclose(R"(<Canvas Width="800" Height="600">)", "</Canvas>", [&] { WriteViewport(); });
        out_.CloseBlock("</Viewbox>");
        out_.CloseBlock("</DockPanel>");
        out_.CloseBlock("</Page>");
    }

    void WriteViewport() {
        out_.OpenBlock(R"(<Viewport3D ClipToBounds="True" Width="800" Height="600" Canvas.Left="0" Canvas.Top="10">)");
        WriteCamera();
        WriteChildren();
        WriteTriggers();
        out_.CloseBlock("</Viewport3D>");
    }

    // The namespaces stand on the viewport itself here, since it is the root element. This form
    // has no triggers, because the rotation they would animate is not written either.
    void WriteBareViewport() {
        out_.OpenBlock("<Viewport3D");
        out_.Line(R"(Name="vpViewport" xmlns="{}" xmlns:x="{}">)", kPresentationNamespace, kLanguageNamespace);
        WriteCamera();
        WriteChildren();
        out_.CloseBlock("</Viewport3D>");
    }

    // The camera looks along negative z, so it is moved from the model's centre towards positive
    // z. With the centre at 1, 2, 3 and a largest side of 10 the position is 1, 2, 28.
    void WriteCamera() {
        const NumberFormat coord = state_.SetCoordFormat();
        const scene::ModelFrame frame = scene::FrameOfModel(state_);
        const double distance = kCameraDistanceInSides * frame.largestSide;
        // Falls back to a near plane of 1 when the frame does not count as a small model.
        const double nearness = scene::NearnessOfSmallModel(frame).value_or(1);
        WriteElement(out_, "Viewport3D.Camera", [&] {
            out_.Line(R"(<PerspectiveCamera  NearPlaneDistance="{:.2g}" FarPlaneDistance="{}" LookDirection="0,0,-1" )"
                      R"(Position="{}, {}, {}" UpDirection="0, 1, 0" FieldOfView="50" />)",
                      nearness, coord(kFarPlaneInDistances * distance), coord(frame.center.x), coord(frame.center.y),
                      coord(frame.center.z + distance));
        });
    }

    void WriteChildren() {
        WriteElement(out_, "Viewport3D.Children", [&] {
            // A bare viewport carries no lights of its own, so the document that takes it in has
            // to light it.
            if (!bare_) WriteLights();
            WriteVisual([&] {
                WriteElement(out_, "Model3DGroup",
                             [&] { WriteElement(out_, "Model3DGroup.Children", [&] { WriteModel(); }); });
            });
        });
    }

    void WriteModel() {
        WriteElement(out_, "Model3DGroup", [&] {
            // The transform must sit in the same group as the written model groups, as it turns
            // what that group contains. The lights are separate visuals and stay still.
            WriteElement(out_, "Model3DGroup.Children", writeModelGroups_);
            if (!bare_) WriteRotation();
        });
    }

    void WriteLights() {
        // The content of a ModelVisual3D is a single model, so each light gets a visual of its
        // own.
        WriteVisual([&] { out_.Line(R"(<DirectionalLight Color="#FFFFFF" Direction="0,0,-1" />)"); });
        WriteVisual([&] { out_.Line(R"(<AmbientLight Color="#333333" />)"); });
    }

    void WriteVisual(const std::function<void()>& content) {
        WriteElement(out_, "ModelVisual3D", [&] { WriteElement(out_, "ModelVisual3D.Content", content); });
    }

    void WriteRotation() {
        out_.OpenBlock("<Model3DGroup.Transform>");
        out_.OpenBlock("<RotateTransform3D>");
        out_.OpenBlock("<RotateTransform3D.Rotation>");
        // The name must be the same as the storyboard's target name, or the animation finds
        // nothing to turn. The axis is y, which points up for the camera as well.
        WriteEmptyElement("AxisAngleRotation3D", {R"(x:Name="myAngleRotation")", R"(Axis="0,1,0")", R"(Angle="1" />)"});
        out_.CloseBlock("</RotateTransform3D.Rotation>");
        out_.CloseBlock("</RotateTransform3D>");
        out_.CloseBlock("</Model3DGroup.Transform>");
    }

    void WriteTriggers() {
        out_.OpenBlock("<Viewport3D.Triggers>");
        out_.OpenBlock(R"(<EventTrigger RoutedEvent="Viewport3D.Loaded">)");
        out_.OpenBlock("<BeginStoryboard>");
        out_.OpenBlock("<Storyboard>");
        // Once the viewport has loaded, the angle runs from 0 to 360 in ten seconds and starts
        // again. Both ends are the same pose, so the repeat shows no jump.
        WriteEmptyElement("DoubleAnimation",
                          {R"(Storyboard.TargetName="myAngleRotation")", R"(Storyboard.TargetProperty="Angle")",
                           R"(From="0" To="360" Duration="0:0:10")", R"(RepeatBehavior="Forever" />)"});
        out_.CloseBlock("</Storyboard>");
        out_.CloseBlock("</BeginStoryboard>");
        out_.CloseBlock("</EventTrigger>");
        out_.CloseBlock("</Viewport3D.Triggers>");
    }

    /// The last of the lines closes the tag.
    void WriteEmptyElement(std::string_view name, std::initializer_list<std::string_view> attributeLines) {
        out_.Line("<{}", name);
        // Attributes are set one level deeper than the tag without opening a block, so there is no
        // level to close afterwards.
        for (const std::string_view line : attributeLines) out_.LineAt(out_.level + 1, "{}", line);
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::function<void()> writeModelGroups_;
    // Read once, so that the parts left out of a bare viewport agree with each other.
    const bool bare_ = state_.options.xamlBareViewport;
};

// Stops at the first record with a face. A model with no output layers, or with nothing but lines
// and points, gives false.
bool HasOutputFaces(const tag_OBJECT_DATA& model) {
    return std::ranges::any_of(model.layers.Outputs(), [](const tag_LAYER_DATA& layer) {
        return std::ranges::any_of(layer.records(), [](const Geometry& record) { return !record.faces.empty(); });
    });
}

}  // namespace
}  // namespace xaml

void TRwxaml::Read(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Reading XAML files", MessageIcon::None);
}

void TRwxaml::Write(const std::string& path) {
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    // Stops before any file is opened in two cases: a landscape model for which no grid could be
    // begun, even if its layers have faces, and a model without a landscape whose output has no
    // faces. IsEmptyOutputAFailure decides whether that also raises an error.
    if (!grid && (model().hasLandscape || !xaml::HasOutputFaces(model()))) {
        if (IsEmptyOutputAFailure(model())) state().RaiseError();
        return;
    }
    CountLayersForWrite(state());

    const auto out = state().OpenFileForWrite(path);
    // Without a file there is nothing to undo, as the status text is set later.
    if (!out) return;
    out->layout = {};
    state().ShowStatusText("Writing XAML File");
    // The lambda captures by reference, so the grid and the file must live until WriteDocument
    // returns. A null grid selects the layers.
    const auto writeModelGroups = [&] { xaml::WriteModelGroups(state(), *out, path, grid ? &*grid : nullptr); };
    xaml::FrameWriter(state(), *out, writeModelGroups).WriteDocument();
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
