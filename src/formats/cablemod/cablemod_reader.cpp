/*
 * Reads the triangle surfaces of a CableMod harness into layers, one for each usable surface.
 * HarnessReader walks the XML and tracks whether it stands among shapes; for each surface there, a
 * Surface object gathers the tags and BuildSurface makes a placed mesh of them. Read checks the
 * file first and, once all layers exist, makes their names unique and assigns pens.
 */
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "formats/cablemod/cablemod_engine.h"
#include "io/mesh/numbered_vertices.h"
#include "io/xml/xml_scanner.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

Vec3 PointOf(const XmlTag& tag) {
    const auto coordinate = [&](std::string_view name) { return TextToDouble(tag.RawAttribute(name).value_or("")); };
    return {coordinate("X"), coordinate("Y"), coordinate("Z")};
}

/// What a Surface element holds: numbered nodes, triangles ("Ep") that name them, and its place.
class Surface {
public:
    void ReadTag(const XmlTag& tag) {
        if (tag.Is("pt")) {
            // An "Ep" opens a triangle by setting the count to 0, and its third point stores it.
            // If an "Ep" has only two points, the next one starts over and the incomplete triangle
            // is lost.
            if (cornersRead_ == 3) return;
            corners_[cornersRead_++] = tag.IntAttribute("RefID", 0);
            if (cornersRead_ == 3) triangles_.push_back(corners_);
        } else if (tag.Is("Ep")) {
            cornersRead_ = 0;
        } else if (tag.Is("Node")) {
            nodes_.Add(tag.IntAttribute("Index", 0), PointOf(tag));
        } else if (tag.Is("Location")) {
            location_ = PointOf(tag);
        } else if (tag.Is("Rotation")) {
            rotation_ = PointOf(tag);
        } else if (tag.Is("RotationCenter")) {
            center_ = PointOf(tag);
        }
    }

    Geometry BuildSurface() {
        Geometry mesh;
        nodes_.AddTo(mesh);
        // Taken by value because ToIndices turns the file's node numbers into vertex indices in
        // place. Waiting until now lets triangles stand before their nodes; one that names an
        // unknown node is dropped.
        for (std::array<int, 3> corners : triangles_) {
            if (nodes_.ToIndices(corners)) mesh.faces.Append().c = corners;
        }
        BuildEdgesFromFaces(mesh);

        // Read from the right: the surface is moved to its location, then turned about the centre
        // by X, Y and Z in that order. Without rotation the centre cancels out: with location 10
        // and centre 4, a vertex at 1 goes to 7 and then to 11.
        const Matrix4 placement = Mat4Translate(center_) * Mat4RotateZ(rotation_.z) * Mat4RotateY(rotation_.y) *
                                  Mat4RotateX(rotation_.x) * Mat4Translate(location_ - center_);
        TransformGeometry(mesh, placement);
        return mesh;
    }

private:
    NumberedVertices nodes_;
    LargeVector<std::array<int, 3>> triangles_;
    std::array<int, 3> corners_{};
    int cornersRead_ = 3;  ///< Of the open triangle; a point beyond the third, or outside one, is passed over.
    Vec3 location_;
    Vec3 rotation_;
    Vec3 center_;
};

class HarnessReader {
public:
    HarnessReader(TTsrnBase& state, const InputFile& file) : state_(state), xml_(file.text(), state) {}

    /// Only the surfaces that stand among the shapes count, not those of definitions or other parts of the laying.
    void Read() {
        // One entry for each open Laying or Shapes3D, true for the latter. The last entry tells
        // which is nearest, so a Laying nested in Shapes3D hides its surfaces until it closes.
        std::vector<bool> inShapes;
        while (const auto tag = xml_.ReadXmlTag()) {
            // An empty element has no end tag that would take its entry off the stack again.
            if (tag->isEmpty) continue;
            if (tag->Is("Laying") || tag->Is("Shapes3D")) {
                if (!tag->isEnd) inShapes.push_back(tag->Is("Shapes3D"));
                if (tag->isEnd && !inShapes.empty()) inShapes.pop_back();
            } else if (tag->isEnd) {
                continue;
            } else if (tag->Is("Surface") && !inShapes.empty() && inShapes.back()) {
                ReadSurface(*tag);
            } else if (tag->Is("Surface") || tag->Is("Definition")) {
                // Skipped with all its contents, so a Shapes3D inside a Definition never reaches
                // the stack.
                xml_.Skip(*tag);
            }
        }
    }

private:
    void ReadSurface(const XmlTag& element) {
        constexpr int kDigits = 4;
        Surface surface;
        if (!xml_.ForEachIn(element, [&](const XmlTag& tag) { surface.ReadTag(tag); })) return;
        Geometry mesh = surface.BuildSurface();
        // Tested before a layer is added, so a surface without a usable mesh leaves no empty
        // layer.
        if (!mesh.IsMesh()) return;

        std::string name = element.Attribute("Name");
        // Taken from the file's own name, before an empty one is replaced by a number.
        const NameOrigin origin = OriginOf(name);
        if (name.empty()) name = NumberedLayerName(state_.options.defaultLayerName, unnamedCount_++, kDigits);
        tag_LAYER_DATA& layer = state_.AddLayer(name, origin);
        layer.hasData = layer.output = true;
        state_.AddGeometryRecord(&layer).geometry() = std::move(mesh);
    }

    TTsrnBase& state_;
    XmlScanner xml_;
    int unnamedCount_ = 0;
};

}  // namespace

bool TRwcablemod::Identify(const InputFile& file) const {
    constexpr std::size_t kBytesToExamine = 32'668;
    const std::string_view start = file.text().substr(0, kBytesToExamine);
    // All three marks must occur, in any order and in either case.
    return std::ranges::all_of(std::array{"CableMod", "<Harness", "<Laying"},
                               [&](std::string_view mark) { return FindNoCase(start, mark) != start.npos; });
}

void TRwcablemod::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading CableMod File");
    HarnessReader(state(), file).Read();
    if (state().Failed()) return;
    MakeLayerNamesUnique(model().layers);
    state().AssignLayerDxfPens();
}

}  // namespace tsrn
