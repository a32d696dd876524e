/*
 * Reads vertex maps into sorted arrays and looks up the values of a polygon's corners in them.
 * VertexMaps::Read stores each map under its kind, owner and name, and VertexMaps::Find pairs the
 * point map with the per-polygon map of the same name. FindCornerValues then merges the two, with
 * the per-polygon entries taking precedence. Lookups return pointers into the stored arrays, so
 * the VertexMaps object must outlive their use.
 */
#include "formats/lightwave/lwo/vertex_maps.h"

#include <algorithm>

#include "io/textures/tex_coords.h"

namespace tsrn::lightwave {
namespace {

void SortEntries(LargeVector<MapEntry>& entries, int MapEntry::* key) {
    // The sort must be stable: entries with equal keys stay in file order, which lets the last one
    // win later on.
    if (!std::ranges::is_sorted(entries, {}, key)) std::ranges::stable_sort(entries, {}, key);
}

const MapFormat* ReadMapFormat(ByteReader& in) {
    const std::uint32_t type = in.Id();
    const int dimension = in.U16();
    for (const MapFormat* format : {&kUvFormat, &kRgbFormat, &kRgbaFormat, &kNormalFormat}) {
        // Type and dimension must both match, so a map of a known type with an unusual dimension
        // is passed over.
        if (FourCc(format->type) == type && format->dimension == dimension) return format;
    }
    return nullptr;
}

LargeVector<MapEntry> ReadMapEntries(ByteReader in, const MapFormat& format, bool perPolygon) {
    // An index takes at least two bytes, so a UV entry takes at least 10, or 12 with a polygon
    // number. Dividing by this gives an upper bound for the reserve, and the extra one allows for
    // an entry that is cut short.
    const std::size_t smallestEntry = (perPolygon ? 2 : 1) * sizeof(std::uint16_t) + format.dimension * sizeof(float);
    LargeVector<MapEntry> entries;
    entries.reserve(in.remaining() / smallestEntry + 1);
    while (in.Holds(1, sizeof(std::uint16_t))) {
        MapEntry& entry = entries.emplace_back();
        entry.point = ReadVx(in);
        if (perPolygon) entry.polygon = ReadVx(in);
        for (int i = 0; i < format.dimension; ++i) entry.value[i] = in.F32();
        // RGB maps carry no alpha, so their colours are made opaque.
        if (format.kind == MapKind::Rgb) entry.value.back() = 1;
        if (format.kind == MapKind::Uv) {
            const Uv uv = CleanTexCoord({entry.value[0], entry.value[1]});
            entry.value = {uv.u, uv.v};
        }
    }
    return entries;
}

}  // namespace

tag_LW_VMAP::tag_LW_VMAP(LargeVector<MapEntry> entries) : entries_(std::move(entries)) {
    SortEntries(entries_, &MapEntry::point);
    const auto samePoint = [](const MapEntry& a, const MapEntry& b) { return a.point == b.point; };
    // Running unique from the back keeps the last entry of each point and gathers the survivors at
    // the end, so the front is erased. Points 3, 3, 5 with values a, b, c leave b and c.
    entries_.erase(entries_.begin(), std::unique(entries_.rbegin(), entries_.rend(), samePoint).base());
}

const MapValue* tag_LW_VMAP::Find(int point) const {
    // Most maps cover all points.
    if (point < std::ssize(entries_) && entries_[point].point == point) return &entries_[point].value;
    // In a map with gaps the entry is not at the index of its point, so a binary search takes
    // over.
    const auto found = std::ranges::lower_bound(entries_, point, {}, &MapEntry::point);
    return found != entries_.end() && found->point == point ? &found->value : nullptr;
}

// Duplicates stay, as a polygon normally has several entries, one for each deviating corner.
tag_LW_VMAD::tag_LW_VMAD(LargeVector<MapEntry> entries) : entries_(std::move(entries)) {
    SortEntries(entries_, &MapEntry::polygon);
}

std::span<const MapEntry> tag_LW_VMAD::EntriesOf(int polygon) const {
    const auto first = std::ranges::lower_bound(entries_, polygon, {}, &MapEntry::polygon);
    return {first,
            std::find_if(first, entries_.end(), [&](const MapEntry& entry) { return entry.polygon != polygon; })};
}

bool VertexMap::FindCornerValues(int polygon, std::span<const int> corners,
                                 std::vector<const MapValue*>& values) const {
    const auto overrides = perPolygon ? perPolygon->EntriesOf(polygon) : std::span<const MapEntry>();
    values.clear();
    bool any = false;
    for (const int point : corners) {
        const MapValue* value = perPoint ? perPoint->Find(point) : nullptr;
        for (const MapEntry& entry : overrides) {
            // The loop does not stop at a match, so the last entry for a point wins, and any entry
            // replaces the point's own value.
            if (entry.point == point) value = &entry.value;
        }
        // The result has one item per corner, null where nothing applies, even when the function
        // returns false.
        values.push_back(value);
        any = any || value;
    }
    return any;
}

void VertexMaps::Read(IffChunk chunk, PolygonChunkId latest, FileKind fileKind) {
    const MapFormat* format = ReadMapFormat(chunk.data);
    if (!format || (format->kind == MapKind::Normal && fileKind != FileKind::Lxo)) return;
    const std::string_view given = ReadString(chunk.data);
    // A map without entries is not stored, so a search for it finds nothing.
    if (chunk.data.atEnd()) return;

    // Normal maps are filed without regard to their names, so of several with the same owner only
    // the first is kept.
    const std::string_view name = format->kind == MapKind::Normal ? "" : given;
    const bool perPolygon = chunk.id == FourCc("VMAD");
    const auto addTo = [&](auto& maps, const auto& owner) {
        const std::tuple key(format->kind, owner, name);
        // Checking first avoids reading the entries of a map that would be thrown away.
        if (!maps.contains(key)) maps.try_emplace(key, ReadMapEntries(chunk.data, *format, perPolygon));
    };
    // Polygon numbers mean something only within their own chunk, so a VMAD belongs to the latest
    // one, while a VMAP belongs to the layer whose points it names.
    perPolygon ? addTo(perPolygon_, latest) : addTo(perPoint_, latest.layer);
}

VertexMap VertexMaps::Find(MapKind kind, PolygonChunkId polygons, std::optional<std::string_view> name) const {
    if (!name) return {};
    const auto findIn = [&](const auto& maps, const auto& owner) {
        const auto found = maps.find({kind, owner, *name});
        return found == maps.end() ? nullptr : &found->second;
    };
    return {findIn(perPoint_, polygons.layer), findIn(perPolygon_, polygons)};
}

}  // namespace tsrn::lightwave
