/*
 * Defines, as constant data, the channels and default values of the item types. A template joins a
 * shared list, that of the locators or that of the shader layers, or none, with a list of its own,
 * and names the channels that the "setup" action repeats. Templates only hold views of these
 * static lists. `ItemGraph` counts and orders items by the address of their template, so a copy of
 * one would act as a different type. Channel names must match those of `ChannelNames`, where a
 * vector such as "pos" appears as its three components.
 */
#include "formats/lightwave/modo/item_templates.h"

namespace tsrn::lightwave {
namespace {

using std::string_view_literals::operator""sv;

// clang-format off
constexpr ItemChannel kLocatorChannels[] = {
    {"inheritPos", 1}, {"inheritRot", 1}, {"inheritScl", 1}, {"visible", "default"sv}, {"render", "default"sv},
    {"select", "default"sv}, {"lock", "default"sv}, {"size", 1.0f}, {"drawShape", "default"sv}, {"link", "none"sv},
    {"center", "default"sv}, {"pivot", "default"sv}, {"dissolve", 0.0f},
};

// Shared by eight templates, from advancedMaterial to envMaterial, so a change here reaches them
// all. The form of a literal decides which type the variant holds: 1 makes an int and 1.0f a
// float, so dropping the ".0f" changes the kind of value and not just its look.
constexpr ItemChannel kShaderLayerChannels[] = {
    {"enable", 1}, {"opacity", 1.0f}, {"blend", "normal"sv}, {"invert", 0},
};

// Defaults belong to the item type, not to the channel: "radius" is 0.05 here and 0.5 for a
// sunLight, though both use the same entry of `ChannelNames`.
constexpr ItemChannel kMeshChannels[] = {
    {"curves", 0}, {"radius", 0.05f},
};

constexpr ItemChannel kCameraChannels[] = {
    {"focalLen", 0.05f}, {"apertureX", 0.036f}, {"apertureY", 0.024f}, {"offsetX", 0.0f}, {"offsetY", 0.0f},
    {"squeeze", 1.0f}, {"filmFit", "fill"sv}, {"focusDist", 4.0f}, {"fStop", 4.0f}, {"distort", 0.0f},
    {"blurLen", 0.5f}, {"blurOff", 0.0f}, {"ioDist", 0.065f}, {"convDist", 1.0f}, {"projType", "persp"sv},
    {"target", 4.0f},
};

// The nine "m" values form an identity matrix: 1 for m00, m11 and m22, and 0 for the others.
// "falloff" is a single `Vec3f` that covers three channels.
constexpr ItemChannel kTxtrLocatorChannels[] = {
    {"projType", "uv"sv}, {"projAxis", 2}, {"tileU", "repeat"sv}, {"wrapU", 1.0f}, {"tileV", "repeat"sv},
    {"wrapV", 1.0f}, {"world", 0}, {"fallType", "cubic"sv}, {"falloff", Vec3f{0, 0, 0}}, {"uvMap", FreeText{}},
    {"m00", 1.0f}, {"m01", 0.0f}, {"m02", 0.0f}, {"m10", 0.0f}, {"m11", 1.0f}, {"m12", 0.0f}, {"m20", 0.0f},
    {"m21", 0.0f}, {"m22", 1.0f}, {"worldXfrm", 0},
};

// A float holds whole numbers exactly up to 16777216, so "day" loses nothing at 2009172.
constexpr ItemChannel kSunLightChannels[] = {
    {"radiance", 3.0f}, {"fallType", "invdist2"sv}, {"shadType", "raytrace"sv}, {"shadRes", 1024}, {"shadSpot", 1.0f},
    {"samples", 64}, {"fast", 1}, {"target", 4.0f}, {"volumetrics", 0}, {"vsamples", 40}, {"vdissolve", 0.0f},
    {"spread", 0.0f}, {"mapSize", 2.0f}, {"sunPos", 0}, {"lon", -2.134564f}, {"lat", 0.655057f}, {"day", 2009172.0f},
    {"time", 12.0f}, {"azimuth", 0.0f}, {"elevation", 0.0f}, {"haze", 2.0f}, {"clamp", 1}, {"north", 0.0f},
    {"timeZone", -8.0f}, {"height", 10.0f}, {"radius", 0.5f},
};

constexpr ItemChannel kEnvironmentChannels[] = {
    {"radiance", 1.0f}, {"visCam", 1}, {"visInd", 1}, {"visRefl", 1}, {"visRefr", 1},
};

// "core" is the type by which `ItemTransforms` knows an item's main position when it reads a
// translation. It treats "piv" and "pivc" as pivot and pivot compensation instead.
constexpr ItemChannel kTranslationChannels[] = {
    {"type", "core"sv}, {"pos", Vec3f{0, 0, 0}},
};

// The order has to name each axis once. As `ItemTransforms` reads it, "zxy" turns about z first,
// then x, then y; without an order it turns nothing, whatever "rot" holds.
constexpr ItemChannel kRotationChannels[] = {
    {"type", "core"sv}, {"rot", Vec3f{0, 0, 0}}, {"order", "zxy"sv},
};

// The neutral scale is 1 on each axis; zeros, as in the translation, would flatten the item to a
// point.
constexpr ItemChannel kScaleChannels[] = {
    {"type", "core"sv}, {"scl", Vec3f{1, 1, 1}},
};

constexpr ItemChannel kSceneChannels[] = {
    {"time", 0.0f}, {"sceneS", 0.0f}, {"sceneE", 5.0f}, {"currentS", 0.0f}, {"currentE", 5.0f}, {"timeSys", "frames"sv},
    {"fps", 24.0f}, {"upAxis", 1}, {"drawSize", 1.0f},
};

constexpr ItemChannel kVideoStillChannels[] = {
    {"playback", 0.0f}, {"interlace", 0}, {"alphaMode", 1}, {"fps", 1.0f}, {"filename", FreeText{}},
    {"format", FreeText{}},
};

// "radiance" is 0 here, 1 for an environment and 3 for a sunLight, so the default has to come from
// the item's own template.
constexpr ItemChannel kAdvancedMaterialChannels[] = {
    {"effect", FreeText{}}, {"diffCol", Vec3f{1, 1, 1}}, {"diffAmt", 0.8f}, {"specCol", Vec3f{1, 1, 1}},
    {"specAmt", 0.0f}, {"reflCol", Vec3f{1, 1, 1}}, {"reflAmt", 0.0f}, {"tranCol", Vec3f{1, 1, 1}}, {"tranAmt", 0.0f},
    {"subsCol", Vec3f{0.8f, 0.8f, 0.8f}}, {"subsAmt", 0.0f}, {"lumiCol", Vec3f{0, 0, 0}}, {"radiance", 0.0f},
    {"exitCol", Vec3f{0, 0, 0}}, {"coatAmt", 0.0f}, {"dissAmt", 0.0f}, {"rough", 0.4f}, {"aniso", 0.0f},
    {"specFres", 0.0f}, {"reflFres", 0.0f}, {"refIndex", 1.0f}, {"disperse", 0.0f}, {"tranRough", 0.0f},
    {"tranDist", 0.0f}, {"subsDist", 0.005f}, {"subsPhase", 0.5f}, {"bump", 1.0f}, {"displace", 0.02f},
    {"smooth", 1.0f}, {"smAngle", 0.6981317f}, {"dblSided", 0}, {"physical", 0}, {"reflType", "full"sv},
    {"reflBlur", 0}, {"reflRays", 64}, {"tranRays", 64}, {"subsSmps", 64}, {"sameSurf", 0}, {"uvMap", FreeText{}},
};

// "ptag" and "ptyp" are `FreeText`, but "surfType" is one of a fixed set of choices, hence the
// plain view. The two are stored differently, so one form cannot stand in for the other.
constexpr ItemChannel kMaskChannels[] = {
    {"effect", FreeText{}}, {"ptag", FreeText{}}, {"ptyp", FreeText{}}, {"submask", 0}, {"surfType", "all"sv},
    {"addLayer", 1},
};

// The gamma is a float of about 0.4545, as the 1 is converted before the division. "aa" is an int
// here, while polyRender gives the same channel the choice "s8", so even the kind of a channel's
// value depends on the item type.
constexpr ItemChannel kImageMapChannels[] = {
    {"effect", FreeText{}}, {"aa", 1}, {"aaVal", 1.0f}, {"pixBlend", "bilinear"sv}, {"minSpot", 1.0f}, {"min", 0.0f},
    {"max", 1.0f}, {"redInv", 0}, {"greenInv", 0}, {"blueInv", 0}, {"gamma", 1 / 2.2f}, {"alpha", "use"sv},
};

constexpr ItemChannel kVmapTextureChannels[] = {
    {"effect", FreeText{"diffColor"}}, {"value1", 0.0f}, {"color1", Vec3f{0, 0, 0}}, {"alpha1", 1.0f}, {"value2", 1.0f},
    {"color2", Vec3f{1, 1, 1}}, {"alpha2", 1.0f}, {"bias", 0.5f}, {"gain", 0.5f}, {"vmap", FreeText{}},
};

// The effect starts with a text of its own here, unlike that of a mask or an imageMap, which
// starts empty.
constexpr ItemChannel kDefaultShaderChannels[] = {
    {"effect", FreeText{"fullShade"}}, {"shadeRate", 1.0f}, {"dirMult", 1.0f}, {"indMult", 1.0f}, {"indSat", 1.0f},
    {"indType", "ic"sv}, {"fogType", "none"sv}, {"fogEnv", 0}, {"fogColor", Vec3f{0.5f, 0.5f, 0.5f}},
    {"fogDensity", 0.1f}, {"alphaType", "opacity"sv}, {"alphaVal", 1.0f}, {"lightLink", "exclude"sv}, {"shadCast", 1},
    {"shadRecv", 1}, {"visCam", 1}, {"visInd", 1}, {"visRefl", 1}, {"visRefr", 1},
};

constexpr ItemChannel kRenderOutputChannels[] = {
    {"effect", FreeText{"shade.color"}}, {"filename", FreeText{}}, {"format", FreeText{}}, {"toneAmt", 0.0f},
    {"white", 1.0f}, {"gamma", 1.6f}, {"clamp", 1}, {"unpremul", 0}, {"dither", 1}, {"bloom", 0}, {"bloomThr", 1.0f},
    {"bloomRad", 0.02f}, {"depthMax", 10.0f}, {"occlRays", 64}, {"occlRange", 0.0f},
};

constexpr ItemChannel kLightMaterialChannels[] = {
    {"effect", FreeText{}}, {"lightCol", Vec3f{1, 1, 1}}, {"diffuse", 1.0f}, {"specular", 1.0f}, {"caustics", 1.0f},
    {"shadCol", Vec3f{0, 0, 0}}, {"scattering", 1.0f}, {"scatteringColor", Vec3f{1, 1, 1}}, {"density", 0.5f},
    {"attenuate", 0.1f}, {"shift", 0.0f},
};

// The numbers of a colour are in the order red, green, blue, to agree with the ".R", ".G" and ".B"
// channels of the list.
constexpr ItemChannel kEnvMaterialChannels[] = {
    {"effect", FreeText{"envColor"}}, {"type", "grad4"sv}, {"zenColor", Vec3f{0.12f, 0.28f, 0.6f}},
    {"skyColor", Vec3f{0.52f, 0.68f, 1}}, {"gndColor", Vec3f{0.34f, 0.44f, 0.56f}},
    {"nadColor", Vec3f{0.16f, 0.2f, 0.12f}}, {"skyExp", 8.0f}, {"gndExp", 8.0f}, {"normalize", 1}, {"disc", 1.0f},
};

// Similar names can differ in kind: "irrRays" is the int 256, but "irrRays2" is the float 0.25.
constexpr ItemChannel kPolyRenderChannels[] = {
    {"ambColor", Vec3f{1, 1, 1}}, {"ambRad", 0.05f}, {"globEnable", 0}, {"globScope", "all"sv}, {"globLimit", 1},
    {"globRays", 64}, {"globRange", 0.0f}, {"globSubs", "none"sv}, {"globVols", 0}, {"globSuper", 1}, {"globReject", 0},
    {"globCaus", "refraction"sv}, {"irrCache", 1}, {"irrCache2", 1}, {"irrDirect2", 0}, {"irrRays", 256},
    {"irrRays2", 0.25f}, {"irrRate", 2.5f}, {"irrRatio", 6.0f}, {"irrVals", 1}, {"irrGrads", "both"sv}, {"irrWalk", 0},
    {"irrLEnable", 0}, {"irrLName", FreeText{}}, {"irrSEnable", 0}, {"irrSName", FreeText{}}, {"causEnable", 0},
    {"causMult", 1.0f}, {"causTotal", 100000}, {"causLocal", 32}, {"rayShadow", 1}, {"reflDepth", 8}, {"refrDepth", 8},
    {"rayThresh", 0.001f}, {"unbiased", 1}, {"animNoise", 0}, {"subdAdapt", 0}, {"subdRate", 10.0f}, {"dispEnable", 1},
    {"dispRate", 1.0f}, {"dispRatio", 4.0f}, {"edgeMin", 0.0001f}, {"dispSmooth", 1}, {"first", 1}, {"last", 120},
    {"step", 1}, {"resUnit", "pixels"sv}, {"dpi", 300.0f}, {"resX", 720}, {"resY", 480}, {"pAspect", 1.0f},
    {"region", 0}, {"regX0", 0.0f}, {"regX1", 1.0f}, {"regY0", 0.0f}, {"regY1", 1.0f}, {"rendType", "auto"sv},
    {"aa", "s8"sv}, {"aaFilter", "gaussian"sv}, {"fineRate", 0.25f}, {"fineThresh", 0.1f}, {"bktRefine", 0},
    {"aRefine", 0}, {"mBlur", 0}, {"dof", 0}, {"stereo", 0}, {"bucketX", 40}, {"bucketY", 40},
    {"bktOrder", "hilbert"sv}, {"bktReverse", 0}, {"bktWrite", 0}, {"bktSkip", 0}, {"fullBuff", 0}, {"frmPasses", 1},
};
// clang-format on

}  // namespace

// The `extern` declarations in the header give these constants external linkage; a const at
// namespace scope would otherwise be visible in this file alone.
const ItemTemplate kMeshTemplate{"mesh", kLocatorChannels, kMeshChannels, ""};
// The action's names may come from both lists: "size" is inherited from the locators, "focusDist"
// is the camera's own.
const ItemTemplate kCameraTemplate{"camera", kLocatorChannels, kCameraChannels, "size focusDist"};
const ItemTemplate kTxtrLocatorTemplate{"txtrLocator", kLocatorChannels, kTxtrLocatorChannels,
                                        "projType uvMap worldXfrm"};
// Has the locator channels and none of its own. With `std::nullopt` the "setup" action passes over
// the type altogether.
const ItemTemplate kGroupLocatorTemplate{"groupLocator", kLocatorChannels, {}, std::nullopt};
const ItemTemplate kSunLightTemplate{"sunLight", kLocatorChannels, kSunLightChannels, "size radiance shadType"};
const ItemTemplate kEnvironmentTemplate{"environment", {}, kEnvironmentChannels, "radiance"};
const ItemTemplate kTranslationTemplate{"translation", {}, kTranslationChannels, "type pos"};
const ItemTemplate kRotationTemplate{"rotation", {}, kRotationChannels, "type rot order"};
const ItemTemplate kScaleTemplate{"scale", {}, kScaleChannels, "type scl"};
// The action repeats all nine channels of the scene, so one added to its list has to be considered
// here too.
const ItemTemplate kSceneTemplate{
    "scene", {}, kSceneChannels, "time sceneS sceneE currentS currentE timeSys fps upAxis drawSize"};
const ItemTemplate kVideoStillTemplate{"videoStill", {}, kVideoStillChannels, std::nullopt};
// These are the first fourteen of the type's own channels, up to "exitCol". Later ones such as
// "rough" have a default but no part in the action.
const ItemTemplate kAdvancedMaterialTemplate{
    "advancedMaterial", kShaderLayerChannels, kAdvancedMaterialChannels,
    "effect diffCol diffAmt specCol specAmt reflCol reflAmt tranCol tranAmt subsCol subsAmt lumiCol radiance exitCol"};
const ItemTemplate kMaskTemplate{"mask", kShaderLayerChannels, kMaskChannels, "effect ptag ptyp"};
const ItemTemplate kImageMapTemplate{"imageMap", kShaderLayerChannels, kImageMapChannels, "effect gamma"};
const ItemTemplate kVmapTextureTemplate{"vmapTexture", kShaderLayerChannels, kVmapTextureChannels, "effect vmap"};
const ItemTemplate kDefaultShaderTemplate{"defaultShader", kShaderLayerChannels, kDefaultShaderChannels, "effect"};
const ItemTemplate kRenderOutputTemplate{"renderOutput", kShaderLayerChannels, kRenderOutputChannels, "effect gamma"};
const ItemTemplate kLightMaterialTemplate{"lightMaterial", kShaderLayerChannels, kLightMaterialChannels,
                                          "effect lightCol"};
const ItemTemplate kEnvMaterialTemplate{"envMaterial", kShaderLayerChannels, kEnvMaterialChannels,
                                        "effect type zenColor skyColor gndColor nadColor skyExp gndExp normalize disc"};
// Of this long list, the action repeats "last" alone.
const ItemTemplate kPolyRenderTemplate{"polyRender", {}, kPolyRenderChannels, "last"};

}  // namespace tsrn::lightwave
