// Cameras and lights. Each has a frame whose third axis is the way it looks or shines.
#include "core/angles.h"
#include "core/matrix.h"
#include "core/state.h"
#include "formats/kerkythea/kerkythea_document.h"

namespace tsrn::kerkythea {
namespace {

using Kind = tag_SCENE_LIGHT::Kind;
using DirectionalAs = KerkytheaOptions::DirectionalAs;

// A direction whose part in the xz plane is no longer than this counts as running along the y
// axis.
constexpr double kNearlyZero = 0.001;

/// A camera's frame has x to the right and y down; the model keeps its right, back and up.
Matrix4 CameraRotation(const tag_SCENE_CAMERA& camera) {
    const auto& [right, back, up] = camera.axes;
    Matrix4 rotation;
    // Each row takes one coordinate from all three axes, so the columns are right, down and
    // forward. With right (1,0,0), back (0,-1,0) and up (0,0,1) the rows are 1 0 0, 0 0 1 and 0 -1
    // 0, and the third column (0,1,0) is the way it looks. Turning two axes round keeps the frame
    // right-handed.
    for (int row = 0; row < 3; ++row) rotation[row] = {right[row], -up[row], -back[row], 0};
    return rotation;
}

/// The turn about x and then y that takes the z axis to `direction`.
Matrix4 SetMatrixFromDirection(const Vec3& direction) {
    const double level = std::hypot(direction.x, direction.z);
    // Along the y axis the angle would come from rounding noise, so it is set to 0. For (0,0,-1)
    // the level part is 1, the turn about y is 180 degrees and that about x is 0. Only ratios
    // enter the angles, so the direction need not have unit length.
    const double aboutY = level > kNearlyZero ? std::atan2(direction.x, direction.z) : 0;
    return Mat4RotateY(ToDegrees(aboutY)) * Mat4RotateX(-ToDegrees(std::atan2(direction.y, level)));
}

/// A light as it is written, after the options have had their say.
struct WrittenLight {
    // Refers to the options inside the state, so the light must be written while these still
    // exist.
    const KerkytheaLight& settings;
    bool isSpot = false;
    double fallOff = 0;
    double hotSpot = 0;
    Matrix4 rotation = {};
    Vec3 position = {};

    // Takes both angles from the settings and overwrites those that came from the model. Place and
    // rotation stay as they are.
    void BecomeSpot() {
        isSpot = true;
        fallOff = settings.fallOff;
        hotSpot = settings.hotSpot;
    }
};

WrittenLight PlacePointLight(const TTsrnBase& state, const tag_SCENE_LIGHT& light) {
    const KerkytheaOptions& options = state.options.kerkythea;
    WrittenLight written{.settings = options.point, .position = state.VertexToOutput(light.position)};
    if (!options.pointsFaceUp) {
        // Both choices send the third axis to (0,0,-1). They differ in the other two axes: the
        // first is a half turn about y, the second a half turn about x.
        written.rotation = options.pointsAsSpots ? SetMatrixFromDirection({0, 0, -1}) : Mat4Scale({1, -1, -1});
    }
    // The angles come from the settings for point lights, not from those for spots.
    if (options.pointsAsSpots) written.BecomeSpot();
    return written;
}

WrittenLight PlaceSpotLight(const TTsrnBase& state, const tag_SCENE_LIGHT& light) {
    const KerkytheaOptions& options = state.options.kerkythea;
    // The model's angles are measured from the axis and the file's across the whole cone, hence
    // the doubling: a cut-off of 30 gives a fall-off of 60. With a hot fraction of 0.5 the hot
    // spot is then 30, whatever the beam width.
    const double fallOff = 2.0 * light.cutOffAngle;
    WrittenLight written{.settings = options.spot,
                         .isSpot = true,
                         .fallOff = fallOff,
                         .hotSpot = options.useHotFraction ? fallOff * options.hotFraction : 2.0 * light.beamWidth,
                         .rotation = SetMatrixFromDirection(ToVec3(light.direction)),
                         .position = state.VertexToOutput(light.position)};
    // Comes last, so that the angles from the options win over those just worked out.
    if (options.overrideSpotAngles) written.BecomeSpot();
    return written;
}

/// It has no place of its own, so it is put well outside the model, on the side that it shines from.
WrittenLight PlaceDirectionalLight(const TTsrnBase& state, const tag_SCENE_LIGHT& light) {
    const KerkytheaOptions& options = state.options.kerkythea;
    const tag_OBJECT_DATA& model = state.model();
    const Vec3 size = model.extentsMax - model.extentsMin;
    const Vec3 direction = ToVec3(light.direction);
    // Goes against the light by twice the model's largest side. A model of 10 by 20 by 5 lit along
    // (0,0,-1) gives (0,0,40). Going through the rotation makes the distance independent of the
    // direction's length.
    const Vec3 away = SetMatrixFromDirection(-direction) * Vec3{0, 0, 2 * std::max({size.x, size.y, size.z})};

    WrittenLight written{
        .settings = options.directional, .rotation = SetMatrixFromDirection(direction), .position = away};
    // A sun keeps the bare offset as its position. Other lights are set off from the model's
    // centre: in the example above, with its lower corner at the origin, that is (5, 10, 42.5)
    // before conversion to output coordinates.
    if (options.directionalAs != DirectionalAs::Sun) {
        written.position = state.VertexToOutput((model.extentsMin + model.extentsMax) * 0.5 + away);
    }
    if (options.directionalAs == DirectionalAs::Spot) written.BecomeSpot();
    return written;
}

std::string_view AttenuationName(KerkytheaLight::Attenuation attenuation) {
    using enum KerkytheaLight::Attenuation;
    return attenuation == None ? "None" : attenuation == Inverse ? "Inverse" : "Inverse Square";
}

void WriteLight(Document& document, const std::string& name, const tag_SCENE_LIGHT& light,
                const WrittenLight& written) {
    const KerkytheaLight& settings = written.settings;
    // A sun is not a spot, so it is written as an omni light and differs from one by its name and
    // place.
    const char* emittance = written.isSpot ? "Spot Light" : "Omni Light";
    document.OpenObject({"./Lights/" + name, "Default Light", name, "Light"});
    // The emittance is an object inside the light. It has to be closed before the light's own
    // parameters start, or they would belong to the emittance.
    document.OpenObject({emittance, emittance, "", "Emittance"});
    document.WriteConstantTexture("./Radiance/", light.color);
    document.Write({{"Attenuation", "String", AttenuationName(settings.attenuation)}});
    if (written.isSpot) {
        document.WriteReal("Fall Off", written.fallOff);
        document.WriteReal("Hot Spot", written.hotSpot);
    }
    document.CloseObject();

    document.WriteBoolean("Enabled", light.on);
    document.WriteBoolean("Shadow", settings.shadow);
    document.WriteBoolean("Soft Shadow", settings.softShadow);
    document.WriteBoolean("Negative Light", settings.negative);
    document.WriteBoolean("Global Photons", settings.globalPhotons);
    document.WriteBoolean("Caustic Photons", settings.causticPhotons);
    // The light's intensity scales the configured factor: 2 times 0.5 is written as 1.
    document.WriteReal("Multiplier", settings.multiplier * light.intensity);
    document.WriteFrame(written.rotation, written.position);
    document.Write({{"Focus Distance", "Real", "3"}});
    document.WriteReal("Radius", settings.radius);
    document.Write({{"Shadow Color", "RGB", "0 0 0"}});
    document.CloseObject();
}

}  // namespace

void WriteCameras(const TTsrnBase& state, Document& document) {
    for (const tag_SCENE_CAMERA& camera : state.model().sceneCameras) {
        document.OpenObject({"./Cameras/" + camera.name, "Pinhole Camera", camera.name, "Camera"});
        // Name, place and axes come from the model, while the lens is the same for each camera. A
        // film 25 mm high behind a focal length of 25 mm sees 2 atan(12.5 / 25), about 53 degrees,
        // from top to bottom.
        document.Write({{"Focal Length (mm)", "Real", "25"},
                        {"Film Height (mm)", "Real", "25"},
                        {"Resolution", "String", "1024x600"}});
        document.WriteFrame(CameraRotation(camera), state.VertexToOutput(camera.position));
        document.Write({
            {"Focus Distance", "Real", "8.09373"},
            {"f-number", "String", "Pinhole"},
            {"Lens Samples", "Integer", "3"},
            {"Blades", "Integer", "6"},
            {"Diaphragm", "String", "Circular"},
            {"Projection", "String", "Planar"},
        });
        document.CloseObject();
    }
}

void WriteLights(const TTsrnBase& state, Document& document) {
    int sunCount = 0;
    int lightCount = 0;
    for (const tag_SCENE_LIGHT& light : state.model().sceneLights) {
        const bool isSun =
            light.kind == Kind::Directional && state.options.kerkythea.directionalAs == DirectionalAs::Sun;
        // Suns and other lights are counted apart, both from 0, and only the first sun goes
        // without a number. A sun, a point light and a second sun become "Sun", "Light #0" and
        // "Sun #1". This keeps the names, and so the identifiers, distinct.
        const int number = isSun ? sunCount++ : lightCount++;
        const std::string name = isSun && number == 0 ? "Sun" : fmt::format("{} #{}", isSun ? "Sun" : "Light", number);
        // The three functions share one signature, so one can be picked here and called below. A
        // kind that is neither point nor spot is placed as directional.
        const auto place = light.kind == Kind::Point  ? PlacePointLight
                           : light.kind == Kind::Spot ? PlaceSpotLight
                                                      : PlaceDirectionalLight;
        WriteLight(document, name, light, place(state, light));
    }
}

}  // namespace tsrn::kerkythea
