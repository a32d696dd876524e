/*
 * Turns bitmaps into OpenGL textures and caches them by what they belong to: an entry of the
 * model's list, a piece of scenery or a billboard image. Each goes through the `GlTexture`
 * constructor, which picks a size, cuts a filmstrip into frames, applies the mask and uploads.
 * Image files are read through `ImageAt`, which returns an empty bitmap on failure. A failed load
 * is remembered, so that it is not repeated with each frame: `CreateTextures` waits for the next
 * change of the list, and scenery for a new path or `RetrySceneryImages`.
 */
#include "view_gl/scene/gl_textures.h"

#include <algorithm>
#include <bit>

#include "core/hooks.h"
#include "core/path.h"
#include "core/state.h"
#include "io/textures/folder_index.h"
#include "platform/bitmap.h"
#include "platform/host_gl_context.h"

namespace tsrn {
namespace {

constexpr int kSmallestTextureSide = 64;

int PowerOfTwoAbove(int side) {
    // A power of two stays as it is: 100 gives 128, and so does 128.
    return static_cast<int>(std::bit_ceil(static_cast<unsigned>(side)));
}

/// The step up comes above one and a half times the lower power.
int NearestPowerOfTwo(int side) {
    const int lower = PowerOfTwoAbove(side) / 2;
    // For 96 and 97 the lower power is 64 and the limit 96, so 96 goes down to 64 and 97 up to
    // 128.
    return side <= lower + lower / 2 ? lower : 2 * lower;
}

TMy_Bitmap Stretched(const TMy_Bitmap& source, PixelRect area, PixelSize size) {
    // The result has 32 bits whatever the source had, since `CutHoles` writes a fourth byte and
    // `UploadTexture` hands over four per pixel.
    TMy_Bitmap result(size.width, size.height, BitmapFormat::pf32bit);
    result.CopyRect(result.Bounds(), source, area);
    return result;
}

void CutHoles(TMy_Bitmap& texels, const TMy_Bitmap& mask, bool invert) {
    constexpr int kAlpha = 3;
    for (int y = 0; y < texels.Height(); ++y) {
        for (int x = 0; x < texels.Width(); ++x) {
            // Without `invert` black pixels become holes; with it, those that are not black. The
            // mask must already have the size of the texels.
            const bool hole = (mask.GetPixel(x, y) == PixelColor{}) != invert;
            texels.ScanLine(y)[x * texels.BytesPerPixel() + kAlpha] = hole ? 0 : TMy_Bitmap::kOpaque;
        }
    }
}

GLuint UploadTexture(TMy_Bitmap texels, bool withAlpha) {
    // OpenGL's rows start at the bottom.
    for (int top = 0, bottom = texels.Height() - 1; top < bottom; ++top, --bottom) {
        std::swap_ranges(texels.ScanLine(top), texels.ScanLine(top) + texels.Stride(), texels.ScanLine(bottom));
    }
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    // OpenGL's default filter expects mipmaps. Just level 0 is uploaded, so with that default the
    // texture would count as incomplete and not be drawn.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexImage2D(GL_TEXTURE_2D, 0, withAlpha ? GL_RGBA : GL_RGB, texels.Width(), texels.Height(), 0, GL_BGRA,
                 GL_UNSIGNED_BYTE, texels.pixels().data());
    glBindTexture(GL_TEXTURE_2D, 0);
    return name;
}

/// Magenta and grey squares, which nobody takes for the real texture.
TMy_Bitmap MissingImage() {
    constexpr int kSide = 128;
    constexpr int kSquare = 16;
    constexpr std::array<PixelColor, 2> kColors{{{255, 0, 255}, {200, 200, 200}}};
    TMy_Bitmap image(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) image.SetPixel(x, y, kColors[(x / kSquare + y / kSquare) % kColors.size()]);
    }
    return image;
}

/// Empty when there is no path, or the file cannot be loaded.
TMy_Bitmap ImageAt(TTsrnBase& state, const std::string& path) {
    TMy_Bitmap image;
    if (path.empty()) return image;
    const HostGlContextScope aside;
    const Task loading;
    state.LoadTextureImage(path, image);
    return image;
}

}  // namespace

GlTexture::GlTexture(const TMy_Bitmap& image, const TextureRequest& request)
    : imageSize_{image.Width(), image.Height()}, hasAlpha_(image.PixelFormat() == BitmapFormat::pf32bit) {
    // A mask of another size is dropped, and so is the empty one that stands for no mask file.
    const TMy_Bitmap* mask = request.mask && request.mask->Bounds() == image.Bounds() ? request.mask : nullptr;
    // A strip of 64 by 256 has frames 64 high, which makes four textures. Without `animate` the
    // whole strip becomes one.
    const int frameHeight = request.animate && IsFilmstrip() ? image.Width() : image.Height();
    const auto side = [&](int pixels) {
        // A masked image is never rounded down, though the limit can still shrink it: a side of 80
        // becomes 128 with a mask and 64 without.
        const int rounded = mask ? PowerOfTwoAbove(pixels) : NearestPowerOfTwo(pixels);
        return std::min(std::max(rounded, kSmallestTextureSide), request.sideLimit);
    };
    const PixelSize size{side(image.Width()), side(frameHeight)};

    hooks::TextureLoadHook();
    // `IsFilmstrip` asks for a height that is a multiple of the width, so the last frame ends
    // exactly at the image's edge. The image must not be empty, as `name` needs at least one
    // frame.
    for (int top = 0; top < image.Height(); top += frameHeight) {
        const PixelRect area{0, top, image.Width(), top + frameHeight};
        TMy_Bitmap texels = Stretched(image, area, size);
        if (mask) CutHoles(texels, Stretched(*mask, area, size), request.invertMask);
        frames_.push_back(UploadTexture(std::move(texels), mask || hasAlpha_));
    }
}

GlTexture::~GlTexture() {
    glDeleteTextures(static_cast<GLsizei>(frames_.size()), frames_.data());
}

bool GlTexture::IsFilmstrip() const {
    return imageSize_.height > imageSize_.width && imageSize_.height % imageSize_.width == 0;
}

void TextureCache::CreateTextures(TTsrnBase& state) {
    // The flag is cleared before loading, so an entry that fails is tried again only after the
    // list changes once more.
    if (!std::exchange(state.model().texturesChanged, false)) return;
    const FolderIndexScope sameFolders;
    for (tag_TEXTURE_DATA& entry : state.model().textures) {
        if (entry.userCount != 0 && !Find(&entry)) CreateTexture(state, entry);
    }
}

void TextureCache::CreateTexture(TTsrnBase& state, tag_TEXTURE_DATA& entry) {
    const std::string& shown = entry.texturePath.empty() ? entry.maskPath : entry.texturePath;
    state.ShowStatusText(fmt::format("Create OpenGL Texture: {}{}", PathBaseName(shown), PathExtension(shown)),
                         StatusMode::OncePerSecond);
    TMy_Bitmap image = ImageAt(state, entry.texturePath);
    const TMy_Bitmap mask = ImageAt(state, entry.maskPath);
    if (entry.texturePath.empty()) {
        // An entry with just a mask gets a plain sheet of its own colour, in the mask's size so
        // that the mask applies.
        image = TMy_Bitmap(mask.Width(), mask.Height());
        image.SetBrushColor({entry.color.r, entry.color.g, entry.color.b});
        image.FillRect(image.Bounds());
    }
    // The entry stays without a texture, and `Find` returns null for it.
    if (image.IsEmpty()) return;
    entry.hasAlpha = image.PixelFormat() == BitmapFormat::pf32bit;
    // The key is the entry's address, so an entry must be dropped here before it is freed. The
    // mask is needed just during construction; the texture keeps no pointer to it.
    byEntry_.try_emplace(&entry, image,
                         TextureRequest{.sideLimit = sideLimit,
                                        .mask = &mask,
                                        .invertMask = entry.maskColor,
                                        .animate = state.options.view.animateTextures});
}

const GlTexture* TextureCache::Find(const tag_TEXTURE_DATA* entry) const {
    const auto found = byEntry_.find(entry);
    return found == byEntry_.end() ? nullptr : &found->second;
}

const GlTexture& TextureCache::MissingTexture() {
    if (!missing_) missing_.emplace(MissingImage(), TextureRequest{.sideLimit = sideLimit});
    return *missing_;
}

const GlTexture& TextureCache::SceneryTexture(TTsrnBase& state, Scenery which, const std::string& path) {
    SceneryImage& scenery = scenery_[static_cast<std::size_t>(which)];
    if (scenery.path != path) {
        scenery.path = path;
        scenery.texture.reset();
        const TMy_Bitmap image = ImageAt(state, path);
        if (!image.IsEmpty()) scenery.texture.emplace(image, TextureRequest{.sideLimit = sideLimit});
    }
    return scenery.texture ? *scenery.texture : MissingTexture();
}

const GlTexture& TextureCache::BillboardTexture(const std::shared_ptr<const TMy_Bitmap>& image) {
    return billboards_.try_emplace(image, *image, TextureRequest{.sideLimit = sideLimit}).first->second;
}

void TextureCache::DropUnusedBillboards() {
    // A count of 1 means that the key in this map is the last holder of the image.
    std::erase_if(billboards_, [](const auto& item) { return item.first.use_count() == 1; });
}

void TextureCache::AdvanceFilmstrips() {
    // A texture with a single frame stays on it, as (0 + 1) % 1 is 0.
    for (auto& [entry, texture] : byEntry_) texture.NextFrame();
}

void TextureCache::DropFilmstrips() {
    // Goes by the image's shape, so strips that were loaded whole are dropped too.
    std::erase_if(byEntry_, [](const auto& item) { return item.second.IsFilmstrip(); });
}

void TextureCache::RetrySceneryImages() {
    for (SceneryImage& scenery : scenery_) {
        // With its path cleared, the next `SceneryTexture` call for a real path sees a change and
        // loads again.
        if (!scenery.texture) scenery.path.clear();
    }
}

}  // namespace tsrn
