#pragma once

#include <cstdint>
#include <string>

#include "core/vector.h"

namespace tsrn {

/// The DXF pen (AutoCAD colour index) of whatever names none: white.
inline constexpr int kDefaultPen = 7;

/// The file of a texture or mask, in the parts that formats and the interface handle apart.
struct ImageFile {
    std::string dir;   ///< Ends in a separator unless it is empty.
    std::string name;  ///< Without folder and extension.
    std::string ext;   ///< With its dot.

    bool empty() const { return name.empty(); }
    std::string FileName() const { return name + ext; }
    std::string Path() const { return dir + name + ext; }
    friend bool operator==(const ImageFile&, const ImageFile&) = default;
};

/// The bits of `tag_MATERIAL::textureModes`.
enum TextureMode : std::int16_t { kTextureLit = 1, kTextureForeshorten = 2, kTextureFilter = 4 };

/// What only 3D Studio knows of a material.
struct StudioSettings {
    float falloff = 0;  ///< How transparency changes towards the outline; negative for outward.
    float reflectBlur = 0;
    bool falloffOn = false;
    bool blurOn = false;

    friend bool operator==(const StudioSettings&, const StudioSettings&) = default;
};

/// What only Lightscape knows of a material.
struct LightscapeSettings {
    float luminosity = 0;
    float specularReflection = 0;  ///< "K_sr"

    friend bool operator==(const LightscapeSettings&, const LightscapeSettings&) = default;
};

/// What only the LightWave family knows of a material.
struct LightWaveSettings {
    std::uint16_t surfaceFlags = 0;     ///< The bits of an LWO1 surface that have no field of their own.
    std::int16_t videoScapeColor = 15;  ///< The colour code of VideoScape polygons; white unless it was read.

    friend bool operator==(const LightWaveSettings&, const LightWaveSettings&) = default;
};

/// What only Imagine and Sculpt know of a material. The levels and switches are named after their bytes in "PRP1".
struct ImagineSettings {
    float tdddLevel0 = 0;
    float tdddLevel1 = 0;
    float tdddLevel2 = 0;
    bool tdddSwitch5 = false;
    bool tdddSwitch6 = false;  ///< Also Sculpt's face flag.
    bool tdddSwitch7 = false;
    std::uint8_t faceCode = 0;  ///< Sculpt's kind of surface, 0 to 127.

    friend bool operator==(const ImagineSettings&, const ImagineSettings&) = default;
};

/// How a layer looks; a new one is the default material, matt white. Colours and fractions lie in 0..1, and each
/// colour that follows a fraction is normally `baseColor` times that fraction.
struct tag_MATERIAL {
    int pen = kDefaultPen;

    Rgb baseColor{1, 1, 1};
    float ambientFraction = 0;
    Rgb ambientColor;
    float diffuseFraction = 1;
    Rgb diffuseColor{1, 1, 1};
    float diffuseAlpha = 1;
    float specularFraction = 0;
    Rgb specularColor;
    float reflectFraction = 0;
    Rgb reflectColor;
    Rgb secondColor;  ///< The emissive colour.
    float shininess = 0;
    float transparency = 0;
    Rgb transparencyColor;
    float refraction = 1;  ///< The index of refraction.

    bool doubleSided = false;
    bool frontless = false;  ///< Its file does not tell fronts from backs. The host does not see this.
    bool smoothing = false;
    float smoothingAngle = 0;  ///< In radians.

    ImageFile texture;
    ImageFile mask;

    StudioSettings studio;
    LightscapeSettings lightscape;
    LightWaveSettings lightWave;
    ImagineSettings imagine;
    std::uint8_t trueSpaceTextureFlags = 0;

    // RenderWare's settings.
    std::int16_t geometrySampling = 2;
    std::int16_t textureModes = kTextureLit;
    std::int16_t avatarTag = 0;  ///< The layer's place in the avatar tag tables; 0 for none.
    bool collision = true;
    int polygonTag = 0;  ///< What a script calls the faces of the layer by; 0 for nothing.

    // Kept for the host, which alone sets and reads them.
    std::int16_t spareInt = 0;
    float spareFraction = 0;
    float spareFloat = 1;

    /// For formats whose programs hide the backs of all other faces.
    bool ShowsBothSides() const { return doubleSided || frontless; }

    friend bool operator==(const tag_MATERIAL&, const tag_MATERIAL&) = default;
};

}  // namespace tsrn
