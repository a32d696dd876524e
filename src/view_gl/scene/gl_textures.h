// Images as OpenGL textures. The context must be current whenever one is made or destroyed.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "view_gl/scene/gl_drawing.h"

namespace tsrn {

class TMy_Bitmap;
class TTsrnBase;
struct tag_TEXTURE_DATA;

struct TextureRequest {
    int sideLimit = 0;
    const TMy_Bitmap* mask = nullptr;  ///< Cuts holes where it is black. Ignored unless it has the image's size.
    bool invertMask = false;
    bool animate = false;  ///< A filmstrip is cut into its frames.
};

/// An image scaled to powers of two: one texture, or one for each frame of a filmstrip.
class GlTexture {
public:
    GlTexture(const TMy_Bitmap& image, const TextureRequest& request);
    GlTexture(const GlTexture&) = delete;
    GlTexture& operator=(const GlTexture&) = delete;
    ~GlTexture();

    GLuint name() const { return frames_[frame_]; }
    PixelSize imageSize() const { return imageSize_; }
    /// The image had an alpha channel of its own.
    bool hasAlpha() const { return hasAlpha_; }
    /// The image is two or more squares, stacked.
    bool IsFilmstrip() const;
    void NextFrame() { frame_ = (frame_ + 1) % frames_.size(); }

private:
    std::vector<GLuint> frames_;
    std::size_t frame_ = 0;
    PixelSize imageSize_;
    bool hasAlpha_;
};

enum class Scenery { Background, Stage };

/// The textures of one context.
class TextureCache {
public:
    int sideLimit = 0;

    /// Loads the entries of the model's texture list that have none yet, if the list has changed.
    void CreateTextures(TTsrnBase& state);
    /// Null when the entry is, or its image could not be loaded.
    const GlTexture* Find(const tag_TEXTURE_DATA* entry) const;
    /// What stands in for an image that could not be loaded.
    const GlTexture& MissingTexture();
    /// The image at `path`, which is read when the path has changed; or the stand-in.
    const GlTexture& SceneryTexture(TTsrnBase& state, Scenery which, const std::string& path);
    /// Made at the first call, and kept for as long as anything else holds the image.
    const GlTexture& BillboardTexture(const std::shared_ptr<const TMy_Bitmap>& image);
    void DropUnusedBillboards();

    void AdvanceFilmstrips();
    void Drop(const tag_TEXTURE_DATA& entry) { byEntry_.erase(&entry); }
    void DropFilmstrips();
    void DropModelTextures() { byEntry_.clear(); }
    void RetrySceneryImages();

private:
    struct SceneryImage {
        std::string path;
        std::optional<GlTexture> texture;
    };

    void CreateTexture(TTsrnBase& state, tag_TEXTURE_DATA& entry);

    std::unordered_map<const tag_TEXTURE_DATA*, GlTexture> byEntry_;
    std::unordered_map<std::shared_ptr<const TMy_Bitmap>, GlTexture> billboards_;
    std::optional<GlTexture> missing_;
    std::array<SceneryImage, 2> scenery_;
};

}  // namespace tsrn
