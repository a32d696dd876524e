/*
 * Turns the keyframer section into a list of object nodes in file order. ReadKeyframer walks the
 * node chunks, ReadNode fills one record from each, and the track helpers step over headers to the
 * first key's value. Cameras and lights are read only for their ids, which serve to mark the
 * objects that hang from them. A value that is missing or cut short leaves the field at its
 * default.
 */
#include "formats/3ds/3ds_nodes.h"

#include <bit>
#include <unordered_set>

#include "core/angles.h"
#include "core/layer_names.h"

namespace tsrn::studio3d {
namespace {

/// Returns the number of keys.
std::uint32_t ReadTrackHeader(ByteReader& track) {
    constexpr std::size_t kFlagsAndReserved = 10;
    track.Skip(kFlagsAndReserved);
    return track.U32();
}

void ReadKeyHeader(ByteReader& track) {
    constexpr unsigned kSplineValueBits = 0x1F;  // Tension, continuity, bias, ease to, ease from: a float each.
    track.Skip(sizeof(std::uint32_t));           // The frame number.
    // Each of the five low bits that is set puts one float ahead of the key's value. Flags of 0x05
    // have two bits set, so 8 bytes are skipped.
    track.Skip(std::popcount(track.U16() & kSplineValueBits) * sizeof(float));
}

/// Moves to the value of a track's first key. False when it has no key with that many floats.
bool SeekFirstKey(ByteReader& track, int valueCount) {
    if (ReadTrackHeader(track) == 0) return false;
    ReadKeyHeader(track);
    return track.Holds(valueCount, sizeof(float));
}

void ReadNodeHeader(ByteReader& in, tag_3DS_NODE& node) {
    node.objectName = in.TerminatedText().substr(0, kMaxComparedNameLength);
    const auto [flags1, flags2, parentId] = in.Read<std::uint16_t, 3>();
    // The fields of a truncated header cannot be relied on, so the node becomes a root.
    node.parentId = in.overran() ? kNoParentNode : parentId;
}

tag_3DS_NODE ReadNode(ByteReader in, int number) {
    // The parent is set here because the struct's default of 0 could be another node's id.
    tag_3DS_NODE node{.id = number, .parentId = kNoParentNode};
    while (auto chunk = ReadChunk(in)) {
        ByteReader& data = chunk->data;
        switch (chunk->id) {
            case Chunk::NodeId:
                if (data.Holds(1, sizeof(std::uint16_t))) node.id = data.U16();
                break;
            case Chunk::NodeHeader: ReadNodeHeader(data, node); break;
            case Chunk::InstanceName:
                node.instanceName = data.TerminatedText().substr(0, kMaxComparedNameLength);
                break;
            case Chunk::Pivot:
                if (data.Holds(3, sizeof(float))) node.pivot = ReadVector(data);
                break;
            case Chunk::PositionTrack:
                if (SeekFirstKey(data, 3)) node.position = ReadVector(data);
                break;
            case Chunk::RotationTrack:
                if (SeekFirstKey(data, 4)) {
                    // The angle is stored in radians, ahead of the axis.
                    node.rotationDegrees = ToDegrees(data.F32());
                    node.rotationAxis = ReadVector(data);
                }
                break;
            case Chunk::ScaleTrack:
                if (SeekFirstKey(data, 3)) node.scale = ReadVector(data);
                break;
            default: break;
        }
    }
    return node;
}

}  // namespace

std::vector<tag_3DS_NODE> ReadKeyframer(ByteReader in) {
    std::vector<tag_3DS_NODE> nodes;
    std::unordered_set<int> camerasAndLights;
    int number = 0;  // A node without an id of its own is known by its place among the nodes of all kinds.
    while (const auto chunk = ReadChunk(in)) {
        if (chunk->id < Chunk::ObjectNode || chunk->id > Chunk::SpotlightNode) continue;
        // Cameras and lights use up numbers too: an object that follows one camera gets number 1,
        // not 0.
        tag_3DS_NODE node = ReadNode(chunk->data, number++);
        if (chunk->id == Chunk::ObjectNode) {
            nodes.push_back(std::move(node));
        } else if (node.id != kNoParentNode) {
            camerasAndLights.insert(node.id);
        }
    }
    // Ids may clash, and an object then wins over a camera or light. This waits until all nodes
    // are read, since a parent may come after its child.
    for (const tag_3DS_NODE& node : nodes) camerasAndLights.erase(node.id);
    for (tag_3DS_NODE& node : nodes) node.parentIsCameraOrLight = camerasAndLights.contains(node.parentId);
    return nodes;
}

}  // namespace tsrn::studio3d
