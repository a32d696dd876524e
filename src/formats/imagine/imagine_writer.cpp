/*
 * Writes the model as one form of nested objects. The layers are first regrouped, by pen or by
 * cloud colour, through a helper object that lives until the write is over. Then the limits are
 * checked, export names made and the scene built, and only after that is the file opened.
 * ObjectWriter gives each object its points, the edges that index them, the faces that index the
 * edges, and its surface. Counts are worked out with the scene and written ahead of the items, so
 * the records must not change in between.
 */
#include "core/export_names.h"
#include "core/state.h"
#include "formats/imagine/imagine_engine.h"
#include "formats/imagine/imagine_lists.h"
#include "formats/imagine/imagine_objects.h"
#include "formats/imagine/imagine_surface.h"
#include "formats/imagine/pen_layers.h"
#include "io/iff_chunk.h"
#include "io/mesh/face_colors.h"
#include "io/mesh/landscape_output.h"
#include "processing/material_setters.h"
#include "processing/writing/cloud_color_layers.h"
#include "processing/writing/layer_division.h"

namespace tsrn::imagine {
namespace {

constexpr std::array<Vec3, 3> kUnitAxes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
constexpr Vec3 kDefaultSize{32, 32, 32};

/// The objects of a write. With a grid there is one, whose lists are the grid's.
struct OutputScene {
    std::vector<tag_IOB_DATA> objects;
    std::optional<LandscapeOutput> grid;
};

class ObjectWriter {
public:
    ObjectWriter(TTsrnBase& state, const OutputScene& scene, OutputFile& out)
        : state_(state), scene_(scene), grid_(scene.grid), out_(out) {}

    /// All objects lie within the parent or, without one, the first; each part of a layer within the part before it.
    void Write() {
        const IffChunkScope form(out_, "FORM");
        out_.Put(kFormType);
        // The scopes end in reverse order, so "OBJ " is closed before "FORM", also on the early
        // return after a failure.
        const IffChunkScope all(out_, "OBJ ");
        if (state_.options.imagine.writeImagineParent) WriteParent();
        for (const tag_IOB_DATA& object : scene_.objects) {
            if (state_.Failed()) return;
            // Take layer A with two parts, then layer B, and no parent. A and A.1 open, one "TOBJ"
            // ends A.1, B opens within A, and two more at the end close B and A. A parent counts
            // as the first open object and so stays open in the same way.
            if (object.part == 0) CloseObjects(1);
            WriteObject(object);
        }
        CloseObjects(0);
    }

private:
    void CloseObjects(int leftOpen) {
        // A "TOBJ" has no content, so its header is the whole chunk. Each one ends the innermost
        // open object.
        for (; openObjects_ > leftOpen; --openObjects_) WriteIffChunkHeader(out_, "TOBJ", 0);
    }

    SavedParentAxis Parent() const {
        constexpr int kParentPen = 1;
        // A copy, so that turning the position into output coordinates does not reach the model,
        // where a second write would convert it again.
        std::optional<SavedParentAxis> saved = state_.model().savedParentAxis;
        if (!saved || !state_.options.imagine.useSavedParentAxis) {
            // Without a saved axis that is in use, the parent is a plain one at the origin in the
            // colour of pen 1.
            return {"Parent", {}, kUnitAxes, kDefaultSize, state_.colorMap[kParentPen], {}, {}};
        }
        saved->position = state_.VertexToOutput(saved->position);
        return *saved;
    }

    void WriteParent() {
        state_.ShowStatusText("Saving TDDD: parent");
        const SavedParentAxis parent = Parent();
        const IffChunkScope description(out_, "DESC");
        BeginObject(parent.name, parent.position, parent.axes, parent.size);
        WriteColor(out_, "COLR", parent.color);
        WriteColor(out_, "REFL", parent.reflect);
        WriteColor(out_, "TRAN", parent.filter);
    }

    void WriteObject(const tag_IOB_DATA& object) {
        state_.ShowStatusText("Saving:                     points:        edges:        faces:",
                              StatusMode::OncePerSecond);
        const std::string& name = object.layer->exportName;
        const IffChunkScope description(out_, "DESC");
        // The parts of a layer WHEEL are named WHEEL, WHEEL.1, WHEEL.2 and so on.
        BeginObject(object.part == 0 ? name : fmt::format("{}.{}", name, object.part),
                    state_.VertexToOutput(object.Center()), kUnitAxes, kDefaultSize);
        // The order matters to ObjectReader, which limits edge indices by the points and face
        // indices by the edges it has read, and compares the face colours with the number of
        // faces.
        WriteList(kPoints, object.counts.vertices, [&] { WritePoints(object); });
        WriteList(kEdges, object.counts.edges, [&] { WriteEdges(object); });
        WriteList(kFaces, object.counts.faces, [&] { WriteFaces(object); });
        WriteSurface(object);
    }

    void BeginObject(std::string_view name, const Vec3& position, const std::array<Vec3, 3>& axes, const Vec3& size) {
        constexpr std::size_t kNameSize = 18;
        constexpr int kAxisShape = 2, kNoLamp = 0;
        // The caller's "DESC" ends when the caller returns, but the object stays open for its
        // children until CloseObjects writes the "TOBJ".
        ++openObjects_;
        {
            const IffChunkScope chunk(out_, "NAME");
            // The last 17 characters are kept, so a name of 20 loses its first three. The end is
            // what tells the parts of a layer apart, and at least one byte is left for padding.
            out_.WritePadded(name.substr(name.size() - std::min(name.size(), kNameSize - 1)), kNameSize);
        }
        {
            const IffChunkScope chunk(out_, "SHAP");
            out_.Be<std::uint16_t>(kAxisShape, kNoLamp);
        }
        WriteVectors("POSI", {&position, 1});
        WriteVectors("AXIS", axes);
        WriteVectors("SIZE", {&size, 1});
    }

    void WriteVectors(std::string_view id, std::span<const Vec3> vectors) {
        const IffChunkScope chunk(out_, id);
        for (const Vec3& vector : vectors) WriteVector(vector);
    }

    void WriteVector(const Vec3& v) {
        out_.Be<std::int32_t>(DoubleToFixed16(v.x), DoubleToFixed16(v.y), DoubleToFixed16(v.z));
    }

    template <class... Numbers>
    void WriteNumbers(Numbers... numbers) {
        // The width has to agree with the chunk id that WriteList chose, since a reader tells it
        // from the id. WriteImagineFile picks the limit by the same output format.
        wide_ ? out_.Be<std::int32_t>(numbers...) : out_.Be<std::uint16_t>(numbers...);
    }

    /// An empty list is left out.
    void WriteList(const ListId& id, std::int64_t count, const std::function<void()>& writeItems) {
        state_.CheckForUserAbort();
        // Asked before the chunk is opened, so that no list is begun after a failure.
        if (count == 0 || state_.Failed()) return;
        const IffChunkScope chunk(out_, wide_ ? id.wide : id.narrow);
        // The count goes first, so writeItems has to write exactly that many items.
        WriteNumbers(count);
        writeItems();
    }

    void WritePoints(const tag_IOB_DATA& object) {
        if (grid_)
            return grid_->WriteLandscapeVertices([&](const GridVertex& vertex) { WriteVector(vertex.position); });
        for (const tag_DXF_DATA* record : object.records) {
            for (const tag_FVECTOR& vertex : record->vertices) WriteVector(state_.VertexToOutput(vertex.position));
        }
    }

    void WriteEdges(const tag_IOB_DATA& object) {
        if (grid_)
            return grid_->WriteLandscapeEdges(Diagonals::With, [&](int from, int to) { WriteNumbers(from, to); });
        // Each record counts its vertices from 0, but the file has one list for the whole object.
        // After a record of 8 vertices, an edge from 0 to 1 in the next one goes out as 8 to 9.
        // This relies on WritePoints walking the records in the same order.
        int base = 0;
        for (const tag_DXF_DATA* record : object.records) {
            for (const tag_EDGE& edge : record->edges) WriteNumbers(base + edge.vertex0, base + edge.vertex1);
            base += record->vertexCount();
        }
    }

    void WriteFaces(const tag_IOB_DATA& object) {
        if (grid_) {
            // Each cell gives two faces that share its diagonal. The edge numbers count the
            // diagonals in, as WriteEdges does, or the faces would name the wrong edges.
            return grid_->WriteLandscapeFaces([&](const GridCell& cell) {
                const CellEdges edges = grid_->EdgesOfCell(cell.column, cell.row, Diagonals::With);
                WriteNumbers(edges.west, edges.diagonal, edges.south, edges.diagonal, edges.north, edges.east);
            });
        }
        int base = 0;
        for (const tag_DXF_DATA* record : object.records) {
            for (const tag_CONNECT& face : record->faces)
                WriteNumbers(base + face.e[0], base + face.e[1], base + face.e[2]);
            // Faces index edges, so the base grows by the edges of a record and not by its
            // vertices.
            base += record->edgeCount();
        }
    }

    void WriteSurface(const tag_IOB_DATA& object) {
        const bool turboSilver = state_.outputFormat == OutputFormat::TurboSilver;
        // A copy, so that whatever the setter makes of the refraction reaches the file but not the
        // layer.
        tag_MATERIAL material = object.layer->material;
        SetMaterialRefraction(material, material.refraction);
        const Rgb8 color = ToRgb8(material.diffuseColor);
        const Rgb8 reflect = ToRgb8(material.reflectColor);
        const Rgb8 filter = ToRgb8(material.transparencyColor);
        WriteColor(out_, "COLR", color);
        WriteColor(out_, "REFL", reflect);
        WriteColor(out_, "TRAN", filter);
        // Turbo Silver gets its specular colour in "SPEC" instead, from
        // WriteTurboSilverProperties.
        if (!turboSilver) WriteColor(out_, "SPC1", ToRgb8(material.specularColor));

        const auto own = [](std::vector<Rgb8> Geometry::* list, Rgb8 standIn) {
            return [=](const tag_DXF_DATA& record, int face) {
                return face < std::ssize(record.*list) ? (record.*list)[face] : standIn;
            };
        };
        WriteFaceColors(kFaceColors, object, color,
                        [&](const tag_DXF_DATA& record, int face) { return WrittenFaceColor(state_, record, face); });
        WriteFaceColors(kFaceReflects, object, reflect, own(&Geometry::faceReflect, reflect));
        WriteFaceColors(kFaceFilters, object, filter, own(&Geometry::faceFilter, filter));
        turboSilver ? WriteTurboSilverProperties(out_, material) : WriteImagineProperties(out_, material);
    }

    template <class ColorOf>
    void WriteFaceColors(const ListId& id, const tag_IOB_DATA& object, const Rgb8& gridColor, ColorOf colorOf) {
        const auto write = [&](const Rgb8& color) { out_.Be<std::uint8_t>(color.r, color.g, color.b); };
        WriteList(id, object.counts.faces, [&] {
            // Every face of a grid gets the object's own colour. There must be as many colours as
            // faces, because ObjectReader drops the colours of a list whose count differs.
            if (grid_) {
                for (int face = 0; face < object.counts.faces; ++face) write(gridColor);
                return;
            }
            for (const tag_DXF_DATA* record : object.records) {
                for (int face = 0; face < record->faceCount(); ++face) write(colorOf(*record, face));
            }
        });
    }

    TTsrnBase& state_;
    // The writer holds references to the scene, its grid and the file, so these have to outlive
    // it.
    const OutputScene& scene_;
    const std::optional<LandscapeOutput>& grid_;
    OutputFile& out_;
    // Set from state_, which is declared before it and so is set first.
    const bool wide_ = state_.outputFormat == OutputFormat::Imagine2;
    // Objects whose "TOBJ" is still to come.
    int openObjects_ = 0;
};

OutputScene BuildLandscapeScene(TTsrnBase& state, const WriterLimit& limit) {
    const std::optional<LandscapeOutput> grid = state.BeginLandscapeOutput();
    if (!grid) return {};
    // A grid that is too large shows as a failure in the state, which WriteImagineFile checks
    // before it opens the file.
    RefuseLargeLandscape(state, *grid, limit);
    // The counts are the grid's. The layer's records are listed just for Center(), as the lists of
    // points, edges and faces come from the grid.
    tag_IOB_DATA object{.layer = &grid->layer(), .counts = ItemCounts::Of(*grid)};
    for (const tag_DXF_DATA& record : grid->layer().records()) object.records.push_back(&record);
    return {{object}, grid};
}

void WriteImagineFile(TTsrnBase& state, const std::string& path) {
    const WriterLimit limit = state.outputFormat == OutputFormat::Imagine2 ? kImagine2Limit : kImagine1Limit;
    if (!CheckWriterLimits(state, {.limit = limit})) return;
    // Comes before the scene is built, as its message about a layer that is too large already uses
    // the export name.
    MakeUniqueExportNames(state.model().layers, {.letterCase = NameCase::Upper});

    const OutputScene scene = state.model().hasLandscape ? BuildLandscapeScene(state, limit)
                                                         : OutputScene{BuildObjects(state, limit), std::nullopt};
    // Nothing has been opened yet, so a refusal up to here leaves a file at this path as it was.
    if (state.Failed()) return;
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    ObjectWriter(state, scene, *out).Write();
    // Write has returned by now, so its chunk scopes have ended before the file is closed.
    out->Close();
}

}  // namespace
}  // namespace tsrn::imagine

namespace tsrn {

void TRwtddd::Write(const std::string& path) {
    if (!state().model().HasGeometry()) return;
    const bool fromDxf = state().readerKind == ReaderKind::Dxf && !state().model().hasLandscape;
    if (fromDxf && state().options.imagine.writeByPen == 1) {
        // Has to live until the file is written, since its destructor gives the records their own
        // layers back.
        imagine::PenLayers penLayers(state());
        penLayers.MakePenLayers();
        imagine::WriteImagineFile(state(), path);
    } else {
        CloudColorLayers colorLayers(state());
        colorLayers.SplitCloudsByColor();
        imagine::WriteImagineFile(state(), path);
    }
    state().ClearStatusText();
}

}  // namespace tsrn
