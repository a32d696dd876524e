/*
 * Writes the ASCII export, one block of text for each output layer that has an object. WriteAscii
 * fetches the number format for texture coordinates once and passes it to WriteObject, which
 * writes the heading and counts and then lets the scene call back with vertices and faces. A
 * failed state stops the output before the next layer.
 */
#include "core/state.h"
#include "formats/3ds/3ds_writer.h"

namespace tsrn::studio3d {
namespace {

void WriteObject(const OutputScene& scene, const OutputObject& object, NumberFormat uvFormat, OutputFile& out) {
    // A landscape's lines are spaced more widely, and carry no texture coordinates.
    const bool landscape = scene.isLandscape();
    const std::string_view vertexGap = landscape ? "     " : " ";
    const std::string_view faceGap = landscape ? "    " : "  ";

    out.Line("Named object: \"{}\"", object.layer.exportName);
    out.Line("Tri-mesh, Vertices: {}     Faces: {}", object.vertexCount, object.faceCount);
    out.Line("Vertex list:");
    // The counter lives in the lambda, so numbering starts at 0 again for the next object.
    scene.WriteVertices(object, [&, number = 0](const Vec3& p, const Uv* uv) mutable {
        out.Put("Vertex ", number++, ":  X: ", Fixed(p.x), vertexGap, "Y: ", Fixed(p.y), vertexGap, "Z: ", Fixed(p.z));
        // The pointer is null for a vertex without texture coordinates.
        if (uv && !landscape) out.Put(" U: ", uvFormat(uv->u), " V: ", uvFormat(uv->v));
        out.EndLine();
    });
    out.Line("Face list:");
    scene.WriteFaces(object, [&, number = 0](int a, int b, int c) mutable {
        out.PutLine("Face ", number++, ':', faceGap, "A: ", a, " B: ", b, " C: ", c, " AB:1 BC:1 CA:1");
    });
    out.EndLine();
}

}  // namespace

void WriteAscii(TTsrnBase& state, const OutputScene& scene, OutputFile& out) {
    const NumberFormat uvFormat = state.SetUvFormat();
    for (const tag_LAYER_DATA& layer : state.model().layers.Outputs()) {
        if (state.Failed()) return;
        if (const auto object = scene.ObjectOf(layer)) {
            scene.ShowProgress(*object);
            WriteObject(scene, *object, uvFormat, out);
        }
    }
}

}  // namespace tsrn::studio3d
