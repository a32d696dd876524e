// What an LWO2 or LXO file holds beside its layers. Surfaces and maps may come after the polygons that use them, so all
// of this is read first.
#pragma once

#include <vector>

#include "formats/lightwave/lwo/vertex_maps.h"
#include "formats/lightwave/modo/items.h"
#include "formats/lightwave/surface.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// Its texts are views of the file.
class FileTables {
public:
    FileTables(TTsrnBase& state, const InputFile& file, FileKind kind);
    FileTables(const FileTables&) = delete;
    FileTables& operator=(const FileTables&) = delete;

    int tagCount() const { return static_cast<int>(tags_.size()); }
    /// The first surface of the tag's name in any letter case, or else a plain white one.
    const tag_LW_SURFACE& SurfaceOf(int tag) const { return *tags_[tag]; }

    const VertexMaps& maps() const { return maps_; }
    const Items& items() const { return items_; }

private:
    void BindTags(const std::vector<std::string_view>& names);

    const tag_LW_SURFACE default_{.name = "Default"};
    const tag_LW_SURFACE noName_{.name = "No_Name"};
    std::vector<tag_LW_SURFACE> surfaces_;
    std::vector<const tag_LW_SURFACE*> tags_;
    VertexMaps maps_;
    Items items_;
};

}  // namespace tsrn::lightwave
