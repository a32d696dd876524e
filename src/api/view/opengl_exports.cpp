/*
 * Exported functions for the OpenGL side of the view: redrawing, snapshots, thumbnails, texture
 * limits and lights. A snapshot is drawn into a buffer owned by the host, while a thumbnail is
 * written to a path. The light functions share WithLights, which runs their body only when the
 * arguments are good and OpenGL mode is on. Setting a light stores the new values but does not
 * itself ask for a redraw.
 */
#include <algorithm>

#include "api/call.h"
#include "api/host_values.h"
#include "tsrn/opengl_view.h"

namespace tsrn::api {
namespace {

constexpr int kNotOpenGlMode = -1;

// Lights keep only red, green and blue, so the fourth value given to the host is fixed at 1. The
// host's array needs room for four floats.
void StoreOpaque(const Rgb& color, float* rgba) {
    StoreColor(Rgba{color.r, color.g, color.b, 1}, rgba);
}

/// Runs the body on the lights, when OpenGL draws the model and the arguments are good.
template <class Body>
int WithLights(bool argumentsGood, Body body) {
    return Call(0, [&](TTsrnBase& state) {
        // The caller works out argumentsGood beforehand, so the body may use its pointers and
        // light number without checking again.
        if (!argumentsGood || !state.model().openGlMode) return false;
        body(state.lights);
        return true;
    });
}

bool IsLightNumber(int light) {
    return light >= 0 && light < ViewLights::kCount;
}

// Repeats one pixel over the whole buffer with i % pixel.size(). With four bytes to a pixel, byte
// 5 takes element 1, the green one. Alpha is 0, so the colour is present but fully transparent.
void FillTransparent(std::span<std::uint8_t> rgba, Rgb8 color) {
    const std::array<std::uint8_t, OpenGlView::kImageBytesPerPixel> pixel{color.r, color.g, color.b, 0};
    for (std::size_t i = 0; i < rgba.size(); ++i) rgba[i] = pixel[i % pixel.size()];
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

void Tsrn_RenderOpenGLScene() {
    Call([](TTsrnBase& state) { state.RefreshOpenGL(); });
}

int Tsrn_Get_OGL_Snapshot(unsigned char* buffer, int width, int height) {
    return Call(0, [&](TTsrnBase& state) {
        // Bad arguments or suspended painting give 0 before the mode is looked at, so -1 is
        // returned only for an otherwise acceptable request outside OpenGL mode.
        if (!buffer || width < 1 || height < 1 || state.options.view.paintingSuspended) return 0;
        if (!state.model().openGlMode) return kNotOpenGlMode;
        // The cast makes the product a size_t. At 4 bytes a pixel, 30000 by 30000 needs
        // 3,600,000,000 bytes, more than an int can hold. The host must supply a buffer of this
        // full size.
        const std::span rgba(buffer, static_cast<std::size_t>(width) * height * OpenGlView::kImageBytesPerPixel);
        if (state.model().HasGeometry()) return static_cast<int>(state.RenderSnapshot({width, height}, rgba));
        // With no geometry there is nothing to render, so the image is filled with the transparent
        // background colour and counts as a success.
        FillTransparent(rgba, state.colorMap[kColorBackground]);
        return 1;
    });
}

int Tsrn_Save_Thumbnail_Image(const char* path, int width, int height) {
    return Call(0, [&](TTsrnBase& state) {
        // The longer side decides: with a limit of 4096, an image of 1000 by 5000 is refused.
        // Nothing is saved and no hourglass is created in that case.
        if (!path || std::max(width, height) > state.GetGpuMaxTextureSize()) return false;
        const ScopedHourglass hourglass(state);
        return state.SaveThumbnailImage(path, width, height);
    });
}

int Tsrn_Get_GPU_Max_Texture_Size() {
    return Call(0, [](TTsrnBase& state) { return state.GetGpuMaxTextureSize(); });
}

int Tsrn_Get_Max_Texture_Size() {
    return Call(0, [](TTsrnBase& state) { return state.GetMaxTextureSize(); });
}

int Tsrn_Set_Max_Texture_Size(int exponent) {
    return Call(0, [&](TTsrnBase& state) { return state.SetMaxTextureSize(exponent); });
}

int Tsrn_Get_OGL_Global_Ambient_Light(float* rgba) {
    // The pointer itself serves as the check, since a null one converts to false and WithLights
    // then gives 0.
    return WithLights(rgba, [&](const ViewLights& lights) { StoreOpaque(lights.globalAmbient, rgba); });
}

int Tsrn_Set_OGL_Global_Ambient_Light(const float* rgb) {
    return WithLights(rgb, [&](ViewLights& lights) { lights.globalAmbient = LoadColor(rgb); });
}

int Tsrn_Get_OGL_Directional_Light(int light, int* enabled, float* ambient, float* diffuse, float* specular,
                                   float* direction) {
    // The light number is checked here because the body uses it directly as an array index.
    const bool good = IsLightNumber(light) && enabled && ambient && diffuse && specular && direction;
    return WithLights(good, [&](const ViewLights& lights) {
        const DirectionalLight& own = lights.directional[light];
        *enabled = own.enabled;
        StoreOpaque(own.ambient, ambient);
        StoreOpaque(own.diffuse, diffuse);
        StoreOpaque(own.specular, specular);
        StoreTriple(ToVec3(own.direction), direction);
    });
}

int Tsrn_Set_OGL_Directional_Light(int light, int enabled, const float* ambient, const float* diffuse,
                                   const float* specular, const float* direction) {
    return WithLights(IsLightNumber(light) && ambient && diffuse && specular && direction, [&](ViewLights& lights) {
        Vec3 towards = SanitizeVector(LoadTriple(direction));
        // Each component is limited on its own and the vector is not scaled to unit length, so (2,
        // 0.5, -3) becomes (1, 0.5, -1), which points a different way.
        for (int axis = 0; axis < 3; ++axis) towards[axis] = std::clamp(towards[axis], -1.0, 1.0);
        // The whole light is replaced in one assignment, so the host must pass all its values even
        // to switch it on or off.
        lights.directional[light] = {enabled, LoadColor(ambient), LoadColor(diffuse), LoadColor(specular),
                                     ToVec3f(towards)};
    });
}

void Tsrn_OglLightsMaterials() {
    api::Call([](TTsrnBase& state) { state.ShowLightsDialog(); });
}
