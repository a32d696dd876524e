// Viewpoints and lights.
#pragma once

#include <span>

#include "core/options.h"
#include "core/scene.h"
#include "formats/vrml/read/vrml_values.h"

namespace tsrn::vrml {

/// In the node's local frame.
tag_SCENE_CAMERA ViewpointOf(const NodeFields& fields);
tag_SCENE_LIGHT LightOf(NodeKind kind, const NodeFields& fields, const VrmlOptions& options);

/// Through the transforms around the node, if there are any, and into the model's frame.
tag_SCENE_CAMERA PlaceViewpoint(tag_SCENE_CAMERA camera, const Matrix4& matrix);
void PlaceLight(tag_SCENE_LIGHT& light, const Matrix4* matrix, const VrmlOptions& options);

/// Adds and names those lights that do not repeat an earlier one.
void AddSceneLights(TTsrnBase& state, std::span<const tag_SCENE_LIGHT> lights);

}  // namespace tsrn::vrml
