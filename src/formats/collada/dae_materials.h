// From a primitive group's material symbol to a layer's material.
#pragma once

#include "core/layer.h"
#include "formats/collada/dae_document.h"
#include "formats/collada/dae_engine.h"

namespace tsrn {

/// Null when a link is missing. Without bindings, a symbol is itself the id of a material.
const tag_DAE_EFFECT* FindBoundEffect(const DaeDocument& document, std::string_view symbol,
                                      const tag_DAE_BIND_MATERIAL& bindMaterial);

/// The set of texture coordinates that the instance binds to the effect's texture, if it says.
std::optional<int> FindTexcoordSet(const tag_DAE_EFFECT& effect, std::string_view symbol,
                                   const tag_DAE_BIND_MATERIAL& bindMaterial);

/// What the effect does not give stays as it is.
void ApplyEffectToLayer(const DaeDocument& document, const tag_DAE_EFFECT& effect, DaeContainer container,
                        tag_LAYER_DATA& layer);

}  // namespace tsrn
