// Steps of a write that go through the whole model, and are not repeated for each file where each layer gets one.
#pragma once

namespace tsrn {

class TTsrnBase;
struct tag_OBJECT_DATA;

/// Whether any record has quads, on the layers that are written or on others.
bool ModelHasQuads(const tag_OBJECT_DATA& model);

/// Brings the layers' `counts` up to date.
void CountLayersForWrite(TTsrnBase& state);

/// Sets each layer's `savedParent` from the layer tree.
void SaveParentsForWrite(const tag_OBJECT_DATA& model);

/// For a format that has no empty file: whether having nothing to write fails the write. Where each layer gets a file,
/// one with nothing to write must not cost the others theirs.
bool IsEmptyOutputAFailure(const tag_OBJECT_DATA& model);

}  // namespace tsrn
