/*
 * Turns the fields of viewpoint and light nodes into scene cameras and lights, in two steps.
 * ViewpointOf and LightOf read the values in the node's own frame, with a default for each one
 * absent; PlaceViewpoint and PlaceLight then apply the transforms around the node and change to
 * the model's axes. AddSceneLights comes last: it compares positions and directions, so its lights
 * must already share one frame.
 */
#include "formats/vrml/read/vrml_staging.h"

#include "core/angles.h"
#include "core/axes.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"

namespace tsrn::vrml {
namespace {

// The three angles are cut to six decimals, just below the exact ones, so a field of view held to
// the last stays under a true half turn.
constexpr double kEighthTurnRadians = 0.785398;
constexpr double kQuarterTurnRadians = 1.570796;
constexpr double kHalfTurnRadians = 3.141592;
constexpr Vec3 kIntoScreen{0, 0, -1};
constexpr AxisOrder kFileAxes = AxisOrder::XzMinusY;

Vec3f AsFloats(const Vec3& v) {
    const Vec3 finite = SanitizeVector(v);
    return {DoubleToFloat(finite.x), DoubleToFloat(finite.y), DoubleToFloat(finite.z)};
}

Vec3f Turned(const Matrix4& matrix, const Vec3f& direction) {
    return AsFloats(TransformDirection(matrix, ToVec3(direction)));
}

// The default passes through the same limits as a given value. With a highest of 1, an intensity
// of 1.5 becomes 1 and one of -2 becomes 0; without a highest only the lower limit holds.
float Clamped(const NodeFields& fields, std::string_view name, double absent, double highest = HUGE_VAL) {
    return DoubleToFloat(std::clamp(fields.Real(name, absent), 0.0, highest));
}

/// Some exporters give a heading in x and y, and in z a tilt in radians.
Vec3 ReorientedDirection(const Vec3& given) {
    // Only the ratio of x and y counts, and without either the heading is 0. The result has unit
    // length: (1, 0, 0) stays as it is, while (1, 0, pi/2) has heading 0 and tilts over to (0, 0,
    // 1).
    const Vec3 flat = NormalizeXYZ({given.x, given.y, 0});
    const double heading = flat == Vec3{} ? 0 : std::atan2(flat.y, flat.x);
    return {std::cos(heading) * std::cos(given.z), std::sin(heading), std::cos(heading) * std::sin(given.z)};
}

constexpr double kSameLightTolerance = 1e-6;
/// A file can give any number of different lights one key. At worst a repeated light is then kept.
constexpr int kMostLightsCompared = 256;

/// What two lights must agree in, apart from kind and place, to be one.
auto LightTraits(const tag_SCENE_LIGHT& light) {
    // The light holds its two cone angles in degrees. They go back to radians here, so that one
    // small tolerance suits them as well as the other values.
    return std::to_array<double>({light.ambientIntensity, light.attenuation[0], light.attenuation[1],
                                  light.attenuation[2], ToRadians(light.beamWidth), ToRadians(light.cutOffAngle),
                                  light.color.r, light.color.g, light.color.b, light.direction.x, light.direction.y,
                                  light.direction.z, light.radius});
}

// Distance is taken along each axis by itself: with a limit of 1, lights that are (1, 1, 1) apart
// still count as one.
bool IsSameLight(const tag_SCENE_LIGHT& a, const tag_SCENE_LIGHT& b, double distance) {
    const Vec3 apart = a.position - b.position;
    return a.kind == b.kind && std::max({std::abs(apart.x), std::abs(apart.y), std::abs(apart.z)}) <= distance &&
           std::ranges::equal(LightTraits(a), LightTraits(b),
                              [](double p, double q) { return std::abs(p - q) < kSameLightTolerance; });
}

/// A mean of a light's values, in which lights that are one differ no more than in any single value. Its uneven
/// weights keep those of a regular array apart.
double LightKey(const tag_SCENE_LIGHT& light) {
    // Each step gives the new value a weight of 1/pi and shrinks the earlier ones by 1 - 1/pi. The
    // position is mixed in last and so weighs most: z about 0.318, y 0.217, x 0.148. The weights
    // add up to less than 1, which keeps the key's change within the largest change of a single
    // value.
    double key = 0;
    const auto mix = [&](double value) { key += (value - key) / std::numbers::pi; };
    std::ranges::for_each(LightTraits(light), mix);
    for (int axis = 0; axis < 3; ++axis) mix(light.position[axis]);
    return key;
}

}  // namespace

tag_SCENE_CAMERA ViewpointOf(const NodeFields& fields) {
    constexpr Vec3 kDefaultPosition{0, 0, 10};
    tag_SCENE_CAMERA camera;
    camera.name = fields.Word("description").substr(0, kMaxLayerNameLength);
    camera.position = fields.Vector("position", kDefaultPosition);
    camera.fieldOfView = Clamped(fields, "fieldOfView", kEighthTurnRadians, kHalfTurnRadians);
    const Matrix4 orientation = fields.Rotation("orientation");
    for (Vec3f& axis : camera.axes) axis = Turned(orientation, axis);
    camera.viewDirection = Turned(orientation, camera.viewDirection);
    return camera;
}

tag_SCENE_LIGHT LightOf(NodeKind kind, const NodeFields& fields, const VrmlOptions& options) {
    using Kind = tag_SCENE_LIGHT::Kind;
    constexpr double kDefaultRadius = 100;
    tag_SCENE_LIGHT light;
    light.kind = kind == NodeKind::PointLight  ? Kind::Point
                 : kind == NodeKind::SpotLight ? Kind::Spot
                                               : Kind::Directional;
    light.on = fields.Bool("on");
    light.position = fields.Vector("location");
    light.color = fields.Color("color", {1, 1, 1});
    light.intensity = Clamped(fields, "intensity", 1, 1);
    light.ambientIntensity = Clamped(fields, "ambientIntensity", 0, 1);
    light.radius = Clamped(fields, "radius", kDefaultRadius);
    // The limits are in radians, so clamping has to come before the change to degrees. The
    // defaults come out at about 90 degrees here and 45 for the cut-off.
    light.beamWidth = DoubleToFloat(ToDegrees(Clamped(fields, "beamWidth", kQuarterTurnRadians, kQuarterTurnRadians)));
    light.cutOffAngle =
        DoubleToFloat(ToDegrees(Clamped(fields, "cutOffAngle", kEighthTurnRadians, kQuarterTurnRadians)));
    const Vec3 attenuation = fields.Vector("attenuation", {1, 0, 0});
    for (int i = 0; i < 3; ++i) light.attenuation[i] = DoubleToFloat(std::max(attenuation[i], 0.0));

    const Vec3 direction = fields.Vector("direction", kIntoScreen);
    const bool reorients = options.reorientLights && light.kind != Kind::Point;
    light.direction = AsFloats(NormalizeXYZ(reorients ? ReorientedDirection(direction) : direction));
    return light;
}

tag_SCENE_CAMERA PlaceViewpoint(tag_SCENE_CAMERA camera, const Matrix4& matrix) {
    for (Vec3f& axis : camera.axes) axis = ToModelAxes(Turned(matrix, axis), kFileAxes);
    std::swap(camera.axes[1], camera.axes[2]);
    // The matrix may hold a scale, so the direction is brought back to unit length after it.
    const Vec3 viewDirection = NormalizeXYZ(ToVec3(Turned(matrix, camera.viewDirection)));
    camera.viewDirection = ToModelAxes(AsFloats(viewDirection), kFileAxes);
    camera.position = ToModelAxes(ToVec3(AsFloats(matrix * camera.position)), kFileAxes);
    return camera;
}

// Changes the light in place, so call it once for each light: a second call would convert the axes
// again.
void PlaceLight(tag_SCENE_LIGHT& light, const Matrix4* matrix, const VrmlOptions& options) {
    if (matrix) {
        light.direction = Turned(*matrix, light.direction);
        light.position = ToVec3(AsFloats(*matrix * light.position));
    }
    // A reoriented direction of a directional light with no transform around it counts as being in
    // the model's axes already. With a matrix, or for a spot light, it is converted like any
    // other.
    const bool isInModelAxes = !matrix && options.reorientLights && light.kind == tag_SCENE_LIGHT::Kind::Directional;
    if (!isInModelAxes) light.direction = ToModelAxes(light.direction, kFileAxes);
    light.position = ToModelAxes(light.position, kFileAxes);
}

void AddSceneLights(TTsrnBase& state, std::span<const tag_SCENE_LIGHT> lights) {
    const double distance = std::abs(state.options.vrml.lightMergeDistance);
    // Lights that are one differ by at most the merge distance in place and by less than the
    // tolerance elsewhere, so their keys lie within this reach. With a distance of 0.5, a key of 2
    // is compared with those from 1.499999 to 2.500001.
    const double reach = distance + kSameLightTolerance;
    std::multimap<double, const tag_SCENE_LIGHT*> earlier;
    int count = 0;
    for (const tag_SCENE_LIGHT& light : lights) {
        const double key = LightKey(light);
        bool repeats = false;
        auto entry = earlier.lower_bound(key - reach);
        for (int left = kMostLightsCompared; !repeats && left > 0; --left, ++entry) {
            if (entry == earlier.end() || entry->first > key + reach) break;
            repeats = IsSameLight(*entry->second, light, distance);
        }
        // A repeated light is entered too, so that repeats can form a chain: with a distance of
        // 0.5, lights at x = 0, 0.4 and 0.8 leave only the first. The map points into `lights`,
        // which outlives it.
        earlier.emplace(key, &light);
        if (!repeats) state.model().sceneLights.emplace_back(light).name = fmt::format("Light #{}", count++);
    }
}

}  // namespace tsrn::vrml
