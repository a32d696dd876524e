#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "core/export_names.h"
#include "platform/files.h"

namespace tsrn {

/// What a write works out from the whole model, whichever layers it writes. Where each layer gets a file, all those
/// writes share one, or their time would grow with the square of the layers. Each member belongs to the function named
/// beside it, which fills it when it is first called; writers only call these.
struct WritePreparation {
    struct ListedTexture {
        std::size_t place;
        std::string path;
    };
    using TextureIndex = std::unordered_map<std::string, ListedTexture>;  ///< By `ImageKey`.

    /// What a file gave to the model that came from it.
    struct SourceUse {
        int onlyLayer = 0;    ///< The id of the one layer that came from it; no id when it is not one.
        int companionOf = 0;  ///< The source file that it was read along with; 0 when there are several or none.

        bool operator==(const SourceUse&) const = default;
    };
    using SourceUses = std::map<platform::FileId, SourceUse>;

    std::optional<ExportNameRules> exportNameRules;              ///< `MakeUniqueExportNames`
    std::optional<std::unordered_set<std::string>> exportNames;  ///< `IsExportName`
    std::shared_ptr<const NamesByLayer> secondExportNames;       ///< `MakeSecondExportNames`
    std::optional<TextureIndex> textures;                        ///< `ListedTexturePaths`
    std::optional<SourceUses> sourceUses;                        ///< `SourceFiles`
    std::optional<bool> hasQuads;                                ///< `ModelHasQuads`
    bool layersCounted = false;                                  ///< `CountLayersForWrite`
    bool parentsSaved = false;                                   ///< `SaveParentsForWrite`
};

}  // namespace tsrn
