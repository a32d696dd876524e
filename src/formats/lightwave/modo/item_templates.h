// The channels that each type of MODO item is written with, and their values where the model has none to give.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <variant>

#include "core/vector.h"

namespace tsrn::lightwave {

/// A text such as a name. A plain `std::string_view` is one of a channel's fixed choices, and is stored another way.
struct FreeText {
    std::string_view text;
};

struct ItemChannel {
    std::string_view name;
    std::variant<int, float, std::string_view, FreeText, Vec3f> value;
};

struct ItemTemplate {
    std::string_view type;
    std::span<const ItemChannel> inherited;
    std::span<const ItemChannel> own;
    /// The channels that the "setup" action repeats, with spaces between them; nothing for a type that it leaves out.
    std::optional<std::string_view> actionChannels;
};

extern const ItemTemplate kMeshTemplate;
extern const ItemTemplate kCameraTemplate;
extern const ItemTemplate kTxtrLocatorTemplate;
extern const ItemTemplate kGroupLocatorTemplate;
extern const ItemTemplate kSunLightTemplate;
extern const ItemTemplate kEnvironmentTemplate;
extern const ItemTemplate kTranslationTemplate;
extern const ItemTemplate kRotationTemplate;
extern const ItemTemplate kScaleTemplate;
extern const ItemTemplate kSceneTemplate;
extern const ItemTemplate kVideoStillTemplate;
extern const ItemTemplate kAdvancedMaterialTemplate;
extern const ItemTemplate kMaskTemplate;
extern const ItemTemplate kImageMapTemplate;
extern const ItemTemplate kVmapTextureTemplate;
extern const ItemTemplate kDefaultShaderTemplate;
extern const ItemTemplate kRenderOutputTemplate;
extern const ItemTemplate kLightMaterialTemplate;
extern const ItemTemplate kEnvMaterialTemplate;
extern const ItemTemplate kPolyRenderTemplate;

}  // namespace tsrn::lightwave
