/*
 * Collects materials from chunks and dresses mesh layers with them. ReadMaterialChunk fills the
 * list through ReadProperty, while FindOrAddMaterial turns a name into an index and adds a default
 * material for an unknown name. SplitByMaterial takes those indices from each face's `part`, has
 * the mesh divided into layers, and copies the list's values to them through ApplyMaterial.
 * Entries are appended and not removed, so an index stays good where a reference into the vector
 * may not.
 */
#include "formats/3ds/3ds_materials.h"

#include "core/path.h"
#include "core/state.h"
#include "formats/3ds/3ds_chunks.h"
#include "io/mesh/face_colors.h"
#include "processing/material_setters.h"

namespace tsrn::studio3d {
namespace {

/// Gamma-corrected variants may stand beside the plain colour; they are passed over.
Rgb ReadColorChunk(ByteReader in) {
    Rgb color;
    while (auto chunk = ReadChunk(in)) {
        ByteReader& data = chunk->data;
        // The exact size is required, so a truncated or oversized colour is ignored. Of several
        // that match, the last one counts.
        if (chunk->id == Chunk::FloatColor && data.size() == sizeof(Rgb)) color = {data.F32(), data.F32(), data.F32()};
        if (chunk->id == Chunk::ByteColor && data.size() == sizeof(Rgb8))
            color = ToRgb({data.U8(), data.U8(), data.U8()});
    }
    return color;
}

// Looks at the first sub-chunk alone. Without a percentage there it returns 0, which replaces the
// field's default.
float ReadPercentChunk(ByteReader in) {
    auto chunk = ReadChunk(in);
    if (chunk && chunk->id == Chunk::IntPercent) return static_cast<float>(chunk->data.I16() / double{kWholePercent});
    if (chunk && chunk->id == Chunk::FloatPercent) return chunk->data.F32();
    return 0;
}

void ReadMapName(ByteReader in, std::string& name) {
    while (auto chunk = ReadChunk(in)) {
        if (chunk->id == Chunk::MapName) name = chunk->data.TerminatedText().substr(0, kMaxPathLength);
    }
}

void ReadProperty(const InputChunk& chunk, tag_3DS_MATERIAL& material) {
    // A switch is a chunk without data: its presence means on. One that has data is ignored, and
    // `|=` keeps a later one from turning the switch off.
    const bool isFlag = chunk.data.size() == 0;
    switch (chunk.id) {
        case Chunk::Ambient: material.ambient = ReadColorChunk(chunk.data); break;
        case Chunk::Diffuse: material.diffuse = ReadColorChunk(chunk.data); break;
        case Chunk::Specular: material.specular = ReadColorChunk(chunk.data); break;
        case Chunk::Shininess: material.shininess = ReadPercentChunk(chunk.data); break;
        case Chunk::ShininessStrength: material.shininessStrength = ReadPercentChunk(chunk.data); break;
        case Chunk::Transparency: material.transparency = ReadPercentChunk(chunk.data); break;
        case Chunk::Falloff: material.settings.falloff = ReadPercentChunk(chunk.data); break;
        case Chunk::ReflectBlur: material.settings.reflectBlur = ReadPercentChunk(chunk.data); break;
        case Chunk::UseFalloff: material.settings.falloffOn |= isFlag; break;
        case Chunk::UseReflectBlur: material.settings.blurOn |= isFlag; break;
        case Chunk::TwoSided: material.twoSided |= isFlag; break;
        case Chunk::TextureMap: ReadMapName(chunk.data, material.textureFile); break;
        case Chunk::OpacityMap: ReadMapName(chunk.data, material.opacityFile); break;
        default: break;
    }
}

}  // namespace

std::string MaterialList::ShortName(std::string_view name) {
    return std::string(name.substr(0, kMaxMaterialNameLength));
}

int MaterialList::Add() {
    // May move the whole vector, which is why callers hold indices.
    materials_.emplace_back();
    return static_cast<int>(materials_.size()) - 1;
}

int MaterialList::FindOrAddMaterial(std::string_view name) {
    // Asked before the defined names, so a name that was used too early keeps its first index even
    // if a chunk defines it later. Faces read before and after that chunk then agree.
    if (const auto found = undefined_.find(std::string(name)); found != undefined_.end()) return found->second;
    if (const int* index = defined_.Find(name)) return *index;
    return undefined_[std::string(name)] = Add();
}

void MaterialList::ReadMaterialChunk(ByteReader in) {
    std::optional<int> current;
    while (auto chunk = ReadChunk(in)) {
        if (chunk->id == Chunk::MaterialName) {
            // Properties that come before any name have no material to go to and are dropped. A
            // second name in the same chunk starts another material.
            current = Add();
            defined_.Add(chunk->data.TerminatedText(), *current);
        } else if (current) {
            ReadProperty(*chunk, materials_[*current]);
        }
    }
}

void MaterialList::ApplyMaterial(tag_MATERIAL& material, int index) const {
    const tag_3DS_MATERIAL& source = materials_[index];
    SetMaterialAmbientColor(material, source.ambient);
    SetMaterialColor(material, source.diffuse);
    // The strength is folded into the colour: a specular of 0.8 at strength 0.5 becomes 0.4.
    SetMaterialSpecularColor(material, source.specular * source.shininessStrength);
    material.shininess = source.shininess;
    SetMaterialTransparency(material, source.transparency);
    material.doubleSided = source.twoSided;
    material.studio = source.settings;
    SetMaterialTextureFile(material, source.textureFile);
    SetMaterialMaskFile(material, source.opacityFile);
}

void MaterialList::SplitByMaterial(TTsrnBase& state, tag_DXF_DATA& mesh) const {
    if (materials_.empty() || mesh.faces.empty()) return;
    std::vector<int> faceMaterials;
    // One entry for each face, in face order.
    for (const tag_CONNECT& face : mesh.faces) faceMaterials.push_back(face.part);

    tag_LAYER_DATA& own = *mesh.layer();
    const auto dress = [this](tag_MATERIAL& material, int index) {
        // Cleared first, so that nothing of the layer's former material shows through.
        material = {};
        ApplyMaterial(material, index);
    };
    for (tag_LAYER_DATA* layer : SplitFaceColorLayers(state, mesh, faceMaterials, dress)) {
        // FindMaterialLayers in the posing code finds split-off layers by this link. Without it
        // they would stay behind when their object is moved.
        layer->savedParent = &own;
        layer->hasUV = own.hasUV;
    }
}

}  // namespace tsrn::studio3d
