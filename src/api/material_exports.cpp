// A layer's material and images, the colour map and the drawing pens.
#include "api/host_values.h"
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "core/path.h"
#include "core/text.h"
#include "io/textures/texture_search.h"
#include "processing/material_setters.h"
#include "tsrn/materials.h"

namespace tsrn::api {
namespace {

// The highest geometry sampling that SetIntProperty stores.
constexpr int kSolidSampling = 2;

// The path getters take no buffer size, so they rely on the host's buffer having room for the
// longest path and its terminator.
static_assert(TSRN_PATH_SIZE == kMaxPathLength + 1);
// The index checks use the internal sizes while hosts count with the public ones, so the two must
// agree.
static_assert(TSRN_COLOR_MAP_SIZE == kColorMapSize && TSRN_DRAW_PEN_COUNT == kDrawPenCount);

// An unknown id gives nullopt, which HandOut turns into a 0 for the host. Narrower fields widen to
// int, so the double-sided flag arrives as 0 or 1.
std::optional<int> IntProperty(const tag_MATERIAL& material, int id) {
    switch (id) {
        case TSRN_MATERIAL_PEN: return material.pen;
        case TSRN_MATERIAL_DOUBLE_SIDED: return material.doubleSided;
        case TSRN_MATERIAL_GEOMETRY_SAMPLING: return material.geometrySampling;
        case TSRN_MATERIAL_SMOOTHING: return material.smoothing;
        case TSRN_MATERIAL_TEXTURE_MODES: return material.textureModes;
        case TSRN_MATERIAL_AVATAR_TAG: return material.avatarTag;
        case TSRN_MATERIAL_SPARE_INT: return material.spareInt;
        default: return std::nullopt;
    }
}

// The reflect fraction has no case here: SetFloatProperty accepts its id, but asking for it gives
// nullopt.
std::optional<float> FloatProperty(const tag_MATERIAL& material, int id) {
    switch (id) {
        case TSRN_MATERIAL_AMBIENT_FRACTION: return material.ambientFraction;
        case TSRN_MATERIAL_DIFFUSE_FRACTION: return material.diffuseFraction;
        case TSRN_MATERIAL_SPECULAR_FRACTION: return material.specularFraction;
        case TSRN_MATERIAL_SPARE_FRACTION: return material.spareFraction;
        case TSRN_MATERIAL_SHININESS: return material.shininess;
        case TSRN_MATERIAL_TRANSPARENCY: return material.transparency;
        case TSRN_MATERIAL_SPARE_FLOAT: return material.spareFloat;
        case TSRN_MATERIAL_SMOOTHING_ANGLE: return material.smoothingAngle;
        default: return std::nullopt;
    }
}

// As with the fractions, the reflect colour can be set but not read. The emissive colour is kept
// in `secondColor`.
std::optional<Rgb> ColorProperty(const tag_MATERIAL& material, int id) {
    switch (id) {
        case TSRN_MATERIAL_AMBIENT_COLOR: return material.ambientColor;
        case TSRN_MATERIAL_DIFFUSE_COLOR: return material.diffuseColor;
        case TSRN_MATERIAL_SPECULAR_COLOR: return material.specularColor;
        case TSRN_MATERIAL_EMISSIVE_COLOR: return material.secondColor;
        case TSRN_MATERIAL_TRANSPARENCY_COLOR: return material.transparencyColor;
        case TSRN_MATERIAL_BASE_COLOR: return material.baseColor;
        default: return std::nullopt;
    }
}

// Succeeds only with both a known id and a pointer to write to; otherwise the host's value stays
// as it was.
template <class T>
bool HandOut(const std::optional<T>& property, T* value) {
    if (property && value) *value = *property;
    return property && value;
}

// Colours need an overload, because the template would have to deduce T as Rgb from the property
// and as float from the pointer. The host's array must hold three floats.
bool HandOut(const std::optional<Rgb>& property, float* rgb) {
    if (property && rgb) StoreColor(*property, rgb);
    return property && rgb;
}

bool SetIntProperty(tag_MATERIAL& material, int id, int value) {
    // Clamps before narrowing to 16 bits. With a limit of 2, the value 70000 becomes 2; narrowed
    // first, it would turn into 4464 and only then be clamped, and 65536 would end as 0.
    const auto upTo = [value](int most) { return static_cast<std::int16_t>(std::clamp(value, 0, most)); };
    switch (id) {
        // Pens start at 1 here, so 0 and negative values are stored as 1. Tsrn_SetDrawPen, by
        // contrast, refuses a pen that it would have to correct.
        case TSRN_MATERIAL_PEN: material.pen = std::clamp(value, 1, kPenCount - 1); break;
        case TSRN_MATERIAL_DOUBLE_SIDED: material.doubleSided = value != 0; break;
        case TSRN_MATERIAL_GEOMETRY_SAMPLING: material.geometrySampling = upTo(kSolidSampling); break;
        // Only a positive value turns smoothing on, whereas any nonzero value, even a negative
        // one, makes the material double-sided.
        case TSRN_MATERIAL_SMOOTHING: SetMaterialSmoothing(material, value > 0); break;
        case TSRN_MATERIAL_TEXTURE_MODES: material.textureModes = upTo(kTextureFilter); break;
        // The tag and the spare integer are narrowed without a clamp: they keep the low 16 bits,
        // so 70000 is stored as 4464.
        case TSRN_MATERIAL_AVATAR_TAG: material.avatarTag = static_cast<std::int16_t>(value); break;
        case TSRN_MATERIAL_SPARE_INT: material.spareInt = static_cast<std::int16_t>(value); break;
        default: return false;
    }
    return true;
}

bool SetFloatProperty(tag_MATERIAL& material, int id, float value) {
    // Worked out once for all the fractions. The smoothing angle and the spare float start from
    // the raw value instead, since a clamped one could not hold an angle such as 30.
    const float fraction = ClampUnit(value);
    switch (id) {
        case TSRN_MATERIAL_AMBIENT_FRACTION: SetMaterialAmbientFraction(material, fraction); break;
        case TSRN_MATERIAL_DIFFUSE_FRACTION: material.diffuseFraction = fraction; break;
        case TSRN_MATERIAL_SPECULAR_FRACTION: SetMaterialSpecularFraction(material, fraction); break;
        case TSRN_MATERIAL_SPARE_FRACTION: material.spareFraction = fraction; break;
        case TSRN_MATERIAL_SHININESS: material.shininess = fraction; break;
        case TSRN_MATERIAL_TRANSPARENCY: SetMaterialTransparency(material, fraction); break;
        case TSRN_MATERIAL_SPARE_FLOAT: material.spareFloat = value; break;
        case TSRN_MATERIAL_SMOOTHING_ANGLE: SetMaterialSmoothingAngle(material, SanitizeFloat(value)); break;
        case TSRN_MATERIAL_REFLECT_FRACTION: SetMaterialReflectFraction(material, fraction); break;
        // An unknown id changes nothing, and the host gets 0.
        default: return false;
    }
    return true;
}

// The colours go through setters and not straight into the fields that ColorProperty reads, so a
// new colour should get a case in both functions.
bool SetColorProperty(tag_MATERIAL& material, int id, const Rgb& color) {
    switch (id) {
        case TSRN_MATERIAL_AMBIENT_COLOR: SetMaterialAmbientColor(material, color); break;
        case TSRN_MATERIAL_DIFFUSE_COLOR: SetMaterialColor(material, color); break;
        case TSRN_MATERIAL_SPECULAR_COLOR: SetMaterialSpecularColor(material, color); break;
        case TSRN_MATERIAL_EMISSIVE_COLOR: SetMaterialSecondColor(material, color); break;
        case TSRN_MATERIAL_TRANSPARENCY_COLOR: SetMaterialTransparencyColor(material, color); break;
        case TSRN_MATERIAL_REFLECT_COLOR: SetMaterialReflectColor(material, color); break;
        case TSRN_MATERIAL_BASE_COLOR: SetMaterialDiffuseColor(material, color); break;
        default: return false;
    }
    return true;
}

template <class Body>
int CallOnMaterial(const char* name, Body body) {
    return CallOnLayer(name, [&](TTsrnBase&, tag_LAYER_DATA& layer) { return body(layer.material); });
}

/// A piece that would overflow the host's buffer is left out.
int GetImagePath(const char* layer, ImageFile tag_MATERIAL::* slot, char* buffer) {
    return CallOnMaterial(layer, [&](const tag_MATERIAL& material) {
        // The pieces are tested one by one, so a shorter piece can still be added after a longer
        // one was left out. A layer without an image gives an empty path.
        const ImageFile& image = material.*slot;
        std::string path;
        for (const std::string* piece : {&image.dir, &image.name, &image.ext}) {
            if (!image.empty() && path.size() + piece->size() <= kMaxPathLength) path += *piece;
        }
        return SafeStrCopy(buffer, TSRN_PATH_SIZE, path);
    });
}

int SetImagePath(const char* name, ImageFile tag_MATERIAL::* slot, std::string_view path) {
    return CallOnLayer(name, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        // A path must end in a file name. An empty path has none, so it is refused and the old
        // image stays; passing an empty or null path does not remove an image.
        if (path.size() > kMaxPathLength || PathBaseName(path).empty()) return false;
        // The slot is filled before UpdateLayerTexture, which is given only the layer and has to
        // find the new image there. The view is rebuilt last, once the texture is up to date.
        layer.material.*slot = ImageFileAt(path);
        state.UpdateLayerTexture(layer);
        RebuildView(state);
        return true;
    });
}

bool IsColorMapIndex(int index) {
    return index >= 0 && index < kColorMapSize;
}

bool IsDrawPenIndex(int index) {
    return index >= 0 && index < kDrawPenCount;
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_GetMaterial_I1(const char* layer, int id, int* value) {
    return CallOnMaterial(layer, [&](tag_MATERIAL& material) { return HandOut(IntProperty(material, id), value); });
}

int Tsrn_GetMaterial_F1(const char* layer, int id, float* value) {
    return CallOnMaterial(layer, [&](tag_MATERIAL& material) { return HandOut(FloatProperty(material, id), value); });
}

int Tsrn_GetMaterial_F3(const char* layer, int id, float rgb[3]) {
    return CallOnMaterial(layer, [&](tag_MATERIAL& material) { return HandOut(ColorProperty(material, id), rgb); });
}

int Tsrn_SetMaterial_I1(const char* layer, int id, int value) {
    return CallOnMaterial(layer, [&](tag_MATERIAL& material) { return SetIntProperty(material, id, value); });
}

int Tsrn_SetMaterial_F1(const char* layer, int id, float value) {
    return CallOnMaterial(layer, [&](tag_MATERIAL& material) { return SetFloatProperty(material, id, value); });
}

int Tsrn_SetMaterial_F3(const char* layer, int id, const float rgb[3]) {
    // The pointer is tested first, because LoadColor reads three floats through it.
    return CallOnMaterial(
        layer, [&](tag_MATERIAL& material) { return rgb && SetColorProperty(material, id, LoadColor(rgb)); });
}

int Tsrn_GetDefaultMaterial_I1(int id, int* value) {
    // The empty braces make a fresh tag_MATERIAL, whose initial values are the defaults. It lives
    // until the end of the expression, and IntProperty returns a copy, so nothing refers to it
    // afterwards.
    return Call(0, [&](TTsrnBase&) { return HandOut(IntProperty({}, id), value); });
}

int Tsrn_GetDefaultMaterial_F1(int id, float* value) {
    return Call(0, [&](TTsrnBase&) { return HandOut(FloatProperty({}, id), value); });
}

int Tsrn_GetDefaultMaterial_F3(int id, float rgb[3]) {
    return Call(0, [&](TTsrnBase&) { return HandOut(ColorProperty({}, id), rgb); });
}

// The defaults are fixed by tag_MATERIAL itself, so this setter and the two below accept no id and
// give 0.
int Tsrn_SetDefaultMaterial_I1(int, int) {
    return 0;
}

int Tsrn_SetDefaultMaterial_F1(int, float) {
    return 0;
}

int Tsrn_SetDefaultMaterial_F3(int, const float[3]) {
    return 0;
}

int Tsrn_GetTextureName(const char* layer, char path[TSRN_PATH_SIZE]) {
    return GetImagePath(layer, &tag_MATERIAL::texture, path);
}

int Tsrn_GetMaskName(const char* layer, char path[TSRN_PATH_SIZE]) {
    return GetImagePath(layer, &tag_MATERIAL::mask, path);
}

int Tsrn_SetTextureName(const char* layer, const char* path) {
    // Null is turned into an empty path here, which SetImagePath then refuses like any path
    // without a file name.
    return SetImagePath(layer, &tag_MATERIAL::texture, TextOrEmpty(path));
}

int Tsrn_SetMaskName(const char* layer, const char* path) {
    return SetImagePath(layer, &tag_MATERIAL::mask, TextOrEmpty(path));
}

int Tsrn_Set_UV_Transform(const char* name, const float center[2], float degrees, const float scale[2],
                          const float translation[2]) {
    // All three arrays are required; a host that wants to change only the rotation must still pass
    // the others. The values are stored without a check, a scale of 0 included.
    if (!center || !scale || !translation) return 0;
    return CallOnLayer(name, [&](TTsrnBase&, tag_LAYER_DATA& layer) {
        layer.uvTransform = {{center[0], center[1]}, degrees, {scale[0], scale[1]}, {translation[0], translation[1]}};
    });
}

int Tsrn_GetColorMap(int index, float rgb[3]) {
    return Call(0, [&](TTsrnBase& state) {
        // The index is checked before the array is touched, and a failure leaves the host's colour
        // as it was.
        if (!IsColorMapIndex(index) || !rgb) return 0;
        StoreColor(ToRgb(state.colorMap[index]), rgb);
        return 1;
    });
}

int Tsrn_SetColorMap(int index, const float rgb[3]) {
    return Call(0, [&](TTsrnBase& state) {
        if (!IsColorMapIndex(index) || !rgb) return 0;
        // The map keeps 8 bits for each channel, so a colour may read back slightly different: 0.5
        // lies between 127/255 and 128/255 and cannot be kept exactly.
        state.colorMap[index] = ToRgb8(LoadColor(rgb));
        state.UpdateView();
        return 1;
    });
}

int Tsrn_FindDxfPen(float red, float green, float blue) {
    // The colour is clamped before the search, so components out of range are compared as the
    // nearest valid colour and not refused.
    return Call(kDefaultPen, [&](TTsrnBase& state) { return state.FindNearestPen(ClampColor({red, green, blue})); });
}

int Tsrn_GetDrawPen(int index) {
    // An index out of range gives 0 instead of reading beyond the array.
    return Call(0, [&](TTsrnBase& state) { return IsDrawPenIndex(index) ? state.drawPens[index] : 0; });
}

int Tsrn_SetDrawPen(int index, int pen) {
    return Call(0, [&](TTsrnBase& state) {
        // A pen that ValidatePen would change is refused. The test is made on the full integer,
        // before the cast to a byte below, after which 257 would look like pen 1.
        if (!IsDrawPenIndex(index) || pen != ValidatePen(pen)) return 0;
        state.drawPens[index] = static_cast<std::uint8_t>(pen);
        state.UpdateView();
        return 1;
    });
}
