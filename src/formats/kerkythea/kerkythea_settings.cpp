// The parts of a scene that are the same in every file: the renderer's own set-up.
#include "formats/kerkythea/kerkythea_document.h"

namespace tsrn::kerkythea {
namespace {

// Each row becomes one Parameter element, in the order name, type, value. Values are text that
// goes out unchanged except for escaping, so numbers must be spelled here just as the file is to
// show them.
constexpr Parameter kImageHandler[] = {
    {"Tone Mapping", "String", "External"},
    {"Jpeg Quality", "String", "Higher"},
};

// Names that start with "./Sampling Criteria/" address a group by path. They are still plain
// parameters of the ray tracer, written flat and not as nested objects. The three depth and bounce
// limits are separate rows, so changing one leaves the other two at 5.
constexpr Parameter kRayTracer[] = {
    {"Rasterization", "String", "Auto"},
    {"Antialiasing", "String", "None"},
    {"Antialiasing Filter", "String", "Mitchell-Netravali"},
    {"Antialiasing Threshold", "Real", "0.3"},
    {"Texture Filtering", "Boolean", "0"},
    {"Ambient Lighting", "Boolean", "1"},
    {"Direct Lighting", "Boolean", "1"},
    {"Sky Lighting", "Boolean", "1"},
    {"Brightness Threshold", "Real", "0.002"},
    {"Max Ray Tracing Depth", "Integer", "5"},
    {"Max Scatter Bounces", "Integer", "5"},
    {"Max Dirac Bounces", "Integer", "5"},
    {"Irradiance Precomputation", "Integer", "-1"},
    {"Irradiance Scale", "RGB", "1 1 1"},
    {"Linear Lightflow", "Boolean", "1"},
    {"Max Iterations", "Integer", "5"},
    {"Super Sampling", "String", "None"},
    {"Image Filename", "String", "temp.jpg"},
    {"./Sampling Criteria/Diffuse Samples", "Integer", "64"},
    {"./Sampling Criteria/Specular Samples", "Integer", "8"},
    {"./Sampling Criteria/Dispersion Samples", "Boolean", "1"},
    {"./Sampling Criteria/Trace Diffusers", "Boolean", "0"},
    {"./Sampling Criteria/Trace Translucencies", "Boolean", "0"},
    {"./Sampling Criteria/Trace Fuzzy Reflections", "Boolean", "1"},
    {"./Sampling Criteria/Trace Fuzzy Refractions", "Boolean", "1"},
    {"./Sampling Criteria/Trace Reflections", "Boolean", "1"},
    {"./Sampling Criteria/Trace Refractions", "Boolean", "1"},
    {"./Sampling Criteria/Random Generator", "String", "Pure"},
};

// The antialiasing row here belongs to the estimator and is independent of the ray tracer's row of
// the same name: this one is "Low", the other "None". The "./Evaluation/" rows switch the kinds of
// reflection and transmission one by one.
constexpr Parameter kDirectLightEstimator[] = {
    {"Enabled", "Boolean", "1"},
    {"PseudoCaustics", "Boolean", "0"},
    {"PseudoTranslucencies", "Boolean", "0"},
    {"Area Light Evaluation", "Boolean", "1"},
    {"Optimized Area Lights", "Boolean", "1"},
    {"Accurate Soft Shadows", "Boolean", "0"},
    {"Antialiasing", "String", "Low"},
    {"./Evaluation/Diffuse", "Boolean", "1"},
    {"./Evaluation/Specular", "Boolean", "1"},
    {"./Evaluation/Translucent", "Boolean", "1"},
    {"./Evaluation/Transmitted", "Boolean", "1"},
};

// An octree splits cells that hold too many objects, so a lower first value means a deeper tree
// with fewer objects to test in each cell.
constexpr Parameter kEnvironment[] = {
    {"Max Objects per Cell", "Integer", "20"},
    {"Instancing Switch", "Integer", "1000000"},
    {"Caching Switch", "Integer", "6000000"},
};

// Exposure, gamma and both multipliers are neutral: times 1 or to the power of 1 changes nothing.
// The reverse gamma is the figure that is not: a power of 2.2 takes 0.5 to about 0.22.
constexpr Parameter kFilter[] = {
    {"Enabled", "Boolean", "1"},
    {"Method", "String", "Simple"},
    {"Exposure", "Real", "1"},
    {"Gamma", "Real", "1"},
    {"Dark Multiplier", "Real", "1"},
    {"Bright Multiplier", "Real", "1"},
    {"Reverse Correction", "Boolean", "1"},
    {"Reverse Gamma", "Real", "2.2"},
};

// One name serves three times: as label, as name and as the end of the identifier, so "OBJ
// Modeller" gets "./Modellers/OBJ Modeller". Without parameters the object is still written, with
// nothing inside.
void WriteModeller(Document& document, std::string_view name, std::initializer_list<Parameter> parameters = {}) {
    document.WriteObject({fmt::format("./Modellers/{}", name), name, name, "Modeller"}, parameters);
}

void WriteModellers(Document& document) {
    // WriteRootParameters picks this one as the active modeller by its name, so the two texts have
    // to change together.
    WriteModeller(document, "XML Modeller");
    // The import scales differ by modeller: a length of 250 comes in as 2.5 at the 0.01 given here
    // and stays 250 at the 1 given for OBJ.
    WriteModeller(document, "3DS Modeller", {{"Import Scale", "Real", "0.01"}});
    WriteModeller(document, "OBJ Modeller", {{"Import Scale", "Real", "1"}, {"Group by Material", "Boolean", "1"}});
    WriteModeller(document, "Silo Modeller");
}

}  // namespace

// Has to run while the root is open and before the scene object is opened, since these objects
// belong to the kernel. The last part of each identifier written here, after its group, is what
// WriteRootParameters names as active for that group.
void WriteKernelSettings(Document& document) {
    WriteModellers(document);
    document.WriteObject(
        {"./Image Handlers/Free Image Support", "Free Image Support", "Free Image Support", "Image Handler"},
        kImageHandler);
    document.WriteObject(
        {"./Ray Tracers/Standard Ray Tracer", "Standard Ray Tracer", "Standard Ray Tracer", "Ray Tracer"}, kRayTracer);
    // The objects differ in type as well as in identifier, and the type is spelled in the singular
    // where the identifier's group is plural.
    document.WriteObject({"./Direct Light Estimators/Refraction Enhanced", "Refraction Enhanced", "Refraction Enhanced",
                          "Direct Light Estimator"},
                         kDirectLightEstimator);
    document.WriteObject(
        {"./Environments/Octree Environment", "Octree Environment", "Octree Environment", "Environment"}, kEnvironment);
    document.WriteObject({"./Filters/Simple Tone Mapping", "Simple Tone Mapping", "", "Filter"}, kFilter);
}

// Needs the scene object to be open, as the settings become an object inside it. The image's path
// is escaped on writing, so it may hold characters special to XML. It is only viewed, so its text
// must last until this returns.
void WriteGlobalSettings(Document& document, std::string_view backgroundImage) {
    // Built on each call, unlike the constant tables above, because the file name row depends on
    // the argument. An empty path becomes "[No Bitmap]", so the row is never blank. The sky frame
    // has the layout that WriteFrame uses, three rows of four numbers, and is the identity.
    // Location, date and time are fixed too and do not come from the model.
    const Parameter settings[] = {
        {"Ambient Light", "RGB", "0 0 0"},
        {"Background Color", "RGB", "0 0 0"},
        {"Compute Volume Transfer", "Boolean", "0"},
        {"Transfer Recursion Depth", "Integer", "1"},
        {"Background Type", "String", "Spherical Sky"},
        {"Sky Intensity", "Real", "1"},
        {"Sky Frame", "Transform", "1 0 0 0 0 1 0 0 0 0 1 0 "},
        {"Sun Direction", "String", "0 0 1"},
        {"Sky Turbidity", "Real", "2"},
        {"Sky Luminance Gamma", "Real", "1.2"},
        {"Sky Chromaticity Gamma", "Real", "1.8"},
        {"Linear Lightflow", "Boolean", "1"},
        {"Index of Refraction", "Real", "1"},
        {"Scatter Density", "Real", "0.1"},
        {"./Location/Latitude", "Real", "0"},
        {"./Location/Longitude", "Real", "0"},
        {"./Location/Timezone", "Integer", "0"},
        {"./Location/Date", "String", "0/0/2007"},
        {"./Location/Time", "String", "12:0:0"},
        {"./Background Image/Filename", "String", backgroundImage.empty() ? "[No Bitmap]" : backgroundImage},
        {"./Background Image/Projection", "String", "UV"},
        {"./Background Image/Offset X", "Real", "0"},
        {"./Background Image/Offset Y", "Real", "0"},
        {"./Background Image/Scale X", "Real", "1"},
        {"./Background Image/Scale Y", "Real", "1"},
        {"./Background Image/Rotation", "Real", "0"},
        {"./Background Image/Smooth", "Boolean", "1"},
        {"./Background Image/Inverted", "Boolean", "0"},
        {"./Background Image/Alpha Channel", "Boolean", "0"},
    };
    document.WriteObject({"Default Global Settings", "Default Global Settings", "", "Global Settings"}, settings);
}

// Opens no object of its own, so the parameters go to whichever is open. It must therefore be
// called after the models, cameras and lights, which close theirs, and before the scene is closed.
// "Default Model" and "Default Light" are also the labels given to the models and lights written.
void WriteSceneParameters(Document& document) {
    document.Write({
        {"./Instances/Surface/Active", "String", "Null Surface"},
        {"./Instances/Material/Active", "String", "Null Material"},
        {"./Instances/Model/Active", "String", "Default Model"},
        {"./Models/Active", "String", "Box"},
        {"./Lights/Active", "String", "Default Light"},
        {"./Cameras/Active", "String", "## Current View ##"},
    });
}

// These belong to the root, so the scene must be closed before the call and the root after it.
// Each "Active" row chooses one member of a group by name, without the group's path. The scene
// name must be the text that followed "./Scenes/" in the scene's identifier, or the row would name
// a scene that the file does not have.
void WriteRootParameters(Document& document, std::string_view sceneName) {
    document.Write({
        {"Mip Mapping", "Boolean", "1"},
        {"./Interfaces/Active", "String", "Null Interface"},
        {"./Modellers/Active", "String", "XML Modeller"},
        {"./Image Handlers/Active", "String", "Free Image Support"},
        {"./Ray Tracers/Active", "String", "Standard Ray Tracer"},
        {"./Irradiance Estimators/Active", "String", "Null Irradiance Estimator"},
        {"./Direct Light Estimators/Active", "String", "Refraction Enhanced"},
        {"./Environments/Active", "String", "Octree Environment"},
        {"./Filters/Active", "String", "Simple Tone Mapping"},
        {"./Scenes/Active", "String", sceneName},
        {"./Libraries/Active", "String", "Material Librarian"},
    });
}

}  // namespace tsrn::kerkythea
