/*
 * Sorts chunk headers into kinds by type, major and minor version together, so that a known type
 * in an unlisted version, such as "PolH" 0.5, counts as Other.
 */
#include "formats/truespace/truespace_scene.h"

#include <algorithm>

namespace tsrn::truespace {

ChunkKind KindOf(const tag_TS_CHUNK_HEADER& header) {
    const auto is = [&](std::string_view type, int major, std::initializer_list<int> minors) {
        return header.type == type && header.major == major && std::ranges::count(minors, header.minor) != 0;
    };
    if (is("Grou", 0, {1})) return ChunkKind::Group;
    if (is("PolH", 0, {2, 4, 6, 8})) return ChunkKind::Mesh;
    if (is("Mat1", 0, {5, 6, 7, 8})) return ChunkKind::Material;
    if (is("Hidn", 0, {1})) return ChunkKind::Hidden;
    return is("END", 1, {0}) ? ChunkKind::End : ChunkKind::Other;
}

}  // namespace tsrn::truespace
