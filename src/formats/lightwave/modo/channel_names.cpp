/*
 * Holds the one ordered list of channel names and answers lookups into it. A channel's number is
 * simply its place in the list, so index and name are tied by order alone, and inserting, removing
 * or moving a name shifts the index of those behind it. Two tables, one for single names and one
 * for the base names of colours and vectors, are built from the list on first use and do not
 * change afterwards. Both ignore letter case and hold views of the list's string literals, so they
 * copy no text.
 */
#include "formats/lightwave/modo/channel_names.h"

#include <unordered_map>

#include "core/text.h"

namespace tsrn::lightwave {
namespace {

// clang-format off
constexpr std::string_view kChannelNames[] = {
    "unknown", "inheritPos", "inheritRot", "inheritScl", "visible", "render", "select", "lock", "size", "drawShape",
    "link", "center", "pivot", "dissolve", "glstate", "hVisible", "glsurf", "silhouette", "deformMode", "deformation",
    "curves", "radius", "focalLen", "apertureX", "apertureY", "offsetX", "offsetY", "squeeze", "filmFit", "focusDist",
    "fStop", "irisBlades", "irisRot", "irisBias", "distort", "blurLen", "blurOff", "ioDist", "convDist", "projType",
    "target", "clipDist", "clipping", "projAxis", "tileU", "wrapU", "tileV", "wrapV", "world", "fallType", "falloff.X",
    "falloff.Y", "falloff.Z", "uvMap", "stack", "m00", "m01", "m02", "m10", "m11", "m12", "m20", "m21", "m22",
    "worldXfrm", "legacyRotation", "psize", "bias", "gain", "sizeRandom", "rotation", "rotRandom", "localProjection",
    "localNormal", "falloff.R", "falloff.G", "falloff.B", "radiance", "visCam", "visInd", "visRefl", "visRefr", "type",
    "pos.X", "pos.Y", "pos.Z", "rot.X", "rot.Y", "rot.Z", "order", "scl.X", "scl.Y", "scl.Z", "time", "sceneS",
    "sceneE", "currentS", "currentE", "timeSys", "fps", "upAxis", "drawSize", "playback", "interlace", "alphaMode",
    "colorRange.R", "colorRange.G", "colorRange.B", "colorRange.A", "filename", "format", "enable", "opacity", "blend",
    "invert", "effect", "filter", "diffCol.R", "diffCol.G", "diffCol.B", "diffAmt", "specCol.R", "specCol.G",
    "specCol.B", "specAmt", "reflCol.R", "reflCol.G", "reflCol.B", "reflAmt", "tranCol.R", "tranCol.G", "tranCol.B",
    "tranAmt", "subsCol.R", "subsCol.G", "subsCol.B", "subsAmt", "lumiCol.R", "lumiCol.G", "lumiCol.B", "exitCol.R",
    "exitCol.G", "exitCol.B", "coatAmt", "dissAmt", "diffRough", "rough", "aniso", "specFres", "reflFres", "refIndex",
    "disperse", "tranRough", "tranDist", "subsDist", "subsDepth", "subsPhase", "bump", "bumpAmp", "displace", "smooth",
    "smAngle", "rndWidth", "clipCol.R", "clipCol.G", "clipCol.B", "clipValue", "scatterAmt", "scatterCol.R",
    "scatterCol.G", "scatterCol.B", "absorbAmt", "absorbCol.R", "absorbCol.G", "absorbCol.B", "density", "dblSided",
    "physical", "reflSpec", "reflType", "reflBlur", "reflRays", "tranRays", "subsSmps", "sameSurf", "clearBump",
    "clipMatte", "clipEnable", "ptag", "ptyp", "submask", "surfType", "addLayer", "binFilter", "aa", "aaVal",
    "pixBlend", "minSpot", "min", "max", "sourceLow", "sourceHigh", "redInv", "greenInv", "blueInv", "gamma", "alpha",
    "shadeRate", "dirMult", "indMult", "indSat", "indType", "fogType", "fogEnv", "fogColor.R", "fogColor.G",
    "fogColor.B", "fogStart", "fogEnd", "fogDensity", "alphaType", "alphaVal", "lightLink", "shadCast", "shadRecv",
    "visOccl", "toneAmt", "white", "clamp", "clampThr", "unpremul", "bloom", "bloomThr", "bloomRad", "remap",
    "depthMax", "motionMax", "occlRays", "occlRange", "contour", "contCol.R", "contCol.G", "contCol.B", "contWid",
    "contFade", "contStart", "contAngle", "saveProcessed", "levelOffset", "redLevelOffset", "greenLevelOffset",
    "blueLevelOffset", "inputBlackLevel", "inputGrayLevel", "inputMinRedLevel", "inputRedGrayLevel", "red",
    "inputMinGreenLevel", "inputGreenGrayLevel", "green", "inputMinBlueLevel", "inputBlueGrayLevel", "blue",
    "hueOffset", "saturation", "colorization", "targetColor.R", "targetColor.G", "targetColor.B", "outputBlackLevel",
    "outputWhiteLevel", "outputMinRedLevel", "outputMaxRedLevel", "outputMinGreenLevel", "outputMaxGreenLevel",
    "outputMinBlueLevel", "outputMaxBlueLevel", "ambColor.R", "ambColor.G", "ambColor.B", "ambRad", "globEnable",
    "globScope", "globLimit", "globRays", "globRange", "globSubs", "globVols", "globBump", "globSuper", "globReject",
    "globCaus", "irrCache", "irrCache2", "irrDirect2", "irrRays", "irrRays2", "irrRate", "irrRatio", "irrSmooth",
    "irrVals", "irrGrads", "irrStart", "irrEnd", "irrWalk", "irrLEnable", "irrLName", "irrSEnable", "irrSName",
    "radCache", "causEnable", "causMult", "causTotal", "causLocal", "causWalk", "rayShadow", "reflDepth", "refrDepth",
    "rayThresh", "unbiased", "specSmps", "animNoise", "rayAccel", "batchSize", "multiGeo", "subdAdapt", "subdRate",
    "dispEnable", "dispRate", "dispRatio", "dispJitter", "edgeMin", "dispSmooth", "dispBump", "shadeStack", "binStack",
    "first", "last", "step", "resUnit", "dpi", "resX", "resY", "pAspect", "region", "regX0", "regX1", "regY0", "regY1",
    "rendType", "aaFilter", "aaImpMin", "coarseRate", "fineRate", "fineThresh", "bktRefine", "aRefine", "mergeRad",
    "mBlur", "field", "dof", "stereo", "stereoEye", "stereoComposite", "bucketX", "bucketY", "bktOrder", "bktReverse",
    "bktWrite", "bktSkip", "fullBuff", "frmPasses", "outPat", "lightCol.R", "lightCol.G", "lightCol.B", "diffuse",
    "specular", "caustics", "subsurface", "shadCol.R", "shadCol.G", "shadCol.B", "scattering", "scatteringColor.R",
    "scatteringColor.G", "scatteringColor.B", "attenuate", "shift", "zenColor.R", "zenColor.G", "zenColor.B",
    "skyColor.R", "skyColor.G", "skyColor.B", "gndColor.R", "gndColor.G", "gndColor.B", "nadColor.R", "nadColor.G",
    "nadColor.B", "skyExp", "gndExp", "normalize", "disc", "clampedGamma", "range", "shadType", "shadRes", "shadSpot",
    "samples", "fast", "volumetrics", "vsamples", "vdissolve", "spread", "mapSize", "sunPos", "lon", "lat", "day",
    "azimuth", "elevation", "haze", "north", "timeZone", "height", "style", "wire", "texture", "wireColor.R",
    "wireColor.G", "wireColor.B", "fillColor.R", "fillColor.G", "fillColor.B", "wireOptions", "fillOptions", "seed",
    "posRand.X", "posRand.Y", "posRand.Z", "rotRand.X", "rotRand.Y", "rotRand.Z", "sclRand.X", "sclRand.Y", "sclRand.Z",
    "sclUniform", "source", "faceCamEnable", "faceCamPlanar", "dispDensity", "hierarchy", "value1", "color1.R",
    "color1.G", "color1.B", "alpha1", "value2", "color2.R", "color2.G", "color2.B", "alpha2", "vmap", "dither",
    "pivPos.X", "pivPos.Y", "pivPos.Z", "pivPosC.X", "pivPosC.Y", "pivPosC.Z", "pivRot.X", "pivRot.Y", "pivRot.Z",
    "hidden"};
// clang-format on

}  // namespace

// The span covers static storage, so a caller may keep it. Position carries the meaning here:
// element 1, "inheritPos", is the channel that `FindChannelIndex` reports as 1, so names listed in
// another order would no longer fit the indices.
std::span<const std::string_view> ChannelNames() {
    return kChannelNames;
}

// Uses a hash table instead of walking the list. The result can serve directly as an index into
// `ChannelNames`, since a failed lookup lands on element 0. The name "unknown" itself gives 0 as
// well, so a caller cannot tell the two cases apart.
int FindChannelIndex(std::string_view name) {
    // Filled on the first call. The language runs the initialisation of a local static once, even
    // when several threads arrive together.
    static const auto indices = [] {
        std::unordered_map<std::string_view, int, NoCaseHash, NoCaseEqual> all;
        // `emplace` leaves an existing key alone, so of two names that differed only in case the
        // first would keep its index.
        for (int index = 0; index < std::ssize(kChannelNames); ++index) all.emplace(kChannelNames[index], index);
        return all;
    }();
    const auto found = indices.find(name);
    return found == indices.end() ? 0 : found->second;
}

// Takes the name without its suffix: "falloff" finds a vector, while "falloff.X" or a single
// channel such as "opacity" gives null. The pointer leads into a static table, so the caller must
// not free it.
const VectorChannel* FindVectorChannel(std::string_view name) {
    static const auto vectors = [] {
        std::unordered_map<std::string_view, VectorChannel, NoCaseHash, NoCaseEqual> all;
        for (int first = 0; first < std::ssize(kChannelNames); ++first) {
            const std::string_view channel = kChannelNames[first];
            // An entry starts at its first component, and the others are picked up from there. The
            // dot is part of the test, so "apertureX" is not mistaken for a piece of a vector.
            if (!channel.ends_with(".X") && !channel.ends_with(".R")) continue;
            // "falloff.X" stands at index 50 with its dot at position 7. This gives the key
            // "falloff" and the components X, Y and Z with channels 50, 51 and 52.
            const std::size_t dot = channel.find('.');
            const auto component = [&](int index) {
                return ChannelComponent{kChannelNames[index].substr(dot + 1), index};
            };
            // Relies on the other two components following directly in the list: a name put
            // between them would be taken for a component, and a first component in one of the
            // last two places would read past the end. Only three are taken, so "colorRange.A"
            // belongs to no vector. "falloff.R" at index 74 meets the key that "falloff.X" has
            // already set, and `emplace` keeps the earlier entry; X, Y and Z win there because
            // they come first in the list.
            all.emplace(channel.substr(0, dot),
                        VectorChannel{component(first), component(first + 1), component(first + 2)});
        }
        return all;
    }();
    const auto found = vectors.find(name);
    return found == vectors.end() ? nullptr : &found->second;
}

}  // namespace tsrn::lightwave
