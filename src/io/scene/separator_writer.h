#pragma once

#include "io/scene/scene_writer.h"

namespace tsrn::scene {

/// What Open Inventor and its descendant VRML 1.0 have in common: a shape is a separator in which property nodes
/// precede the set that they apply to.
class SeparatorWriter : public SceneWriter {
public:
    using SceneWriter::SceneWriter;

protected:
    /// The first line of the file and, if the mask asks for it, the producer.
    void WriteSignature(std::string_view signature, int headerMask);
    void WriteTail() override;
    void OpenNode(const SceneNode& node) override;
    void CloseNode() override;

    /// The nodes of a face shape, to be put in the format's order.
    void WriteTexture(std::string_view path);
    void WriteCoordinatesAndNormals(const FaceShape& shape);
    void WriteFaceSet(const FaceShape& shape);

    /// Those of line and point shapes.
    void WriteCoordinates(std::span<const OutputRecord> records);
    void WriteLineSet(const OutputLayer& layer);
    void WritePointSet();

    template <class Body>
    void WriteSeparator(std::string_view name, Body body) {
        out_.OpenBlock("DEF {} Separator {{", UnlikeKeywords(name));
        body();
        out_.CloseBlock("}}");
    }
};

}  // namespace tsrn::scene
