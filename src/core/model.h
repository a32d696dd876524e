#pragma once

#include <list>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/bevel_set.h"
#include "core/dxf_tables.h"
#include "core/embedded_image.h"
#include "core/geometry_record.h"
#include "core/kml_settings.h"
#include "core/landscape.h"
#include "core/layer.h"
#include "core/layer_tree.h"
#include "core/measurements.h"
#include "core/scene.h"
#include "core/texture_data.h"
#include "core/tool_state.h"
#include "core/view_camera.h"

namespace tsrn {

/// What the views must rebuild before they next draw.
enum class Refresh { Nothing = 0, Everything = 1, ChangedLayers = 2 };

/// What the next set-up of the view does with the camera.
enum class ViewSetUp { Full, KeepCamera, RefitDistance };

/// How far a change to one layer has the whole model put in order.
enum class Tidying { None, Counts, EmptyLayers, OrderAndExtents };

/// An Imagine object without geometry, kept so that it can be written again as the parent of the others.
struct SavedParentAxis {
    std::string name;
    Vec3 position;
    std::array<Vec3, 3> axes{};
    Vec3 size;
    Rgb8 color;
    Rgb8 reflect;
    Rgb8 filter;
};

/// A file that the model was read from. The paths are absolute.
struct SourceFile {
    std::string path;
    std::set<std::string> companions;  ///< What its reader opened besides: material libraries, inlined files.
    std::set<std::string> images;      ///< The textures and masks that it named.
};

/// The part of a model that outlasts a clear. Everything else goes back to its initial value.
struct LastingModelData {
    std::string readFileName;    ///< The absolute path of the model's file; empty when it has none.
    std::string formerFileName;  ///< Of the last model that had one and was cleared.
    bool openGlMode = false;     ///< OpenGL draws the model, not the software view.
    tag_VIEW_CAMERA mainCamera;
    KmlSettings kml;

    MeasureStyle meshLocationStyle = kMeshLocationStyle;
    MeasureStyle measureLineStyle = kMeasureLineStyle;
    std::vector<tag_MEASURE_BILLBOARD> billboards;
    Rgb selectedBillboardColor{1, 1, 1};
    float selectedBillboardWidth = 4;
};

/// One whole model: its layers, their geometry, and all that belongs with them.
struct tag_OBJECT_DATA : LastingModelData {
    tag_OBJECT_DATA() = default;
    /// An empty model that asks for no memory.
    tag_OBJECT_DATA(LastingModelData&& lasting, tag_BEVEL_SET&& bevelSet)
        : LastingModelData(std::move(lasting)), defaultBevelSet(std::move(bevelSet)) {}

    bool damaged = false;  ///< A `ModelChange` was cut short.

    LayerList layers;
    LayerTree layerTree;
    GeometryCounts layerTotals;  ///< The sum of the layers' counts.

    RecordList dxfDataList{RecordList::Role::Main};  ///< The model's geometry, newest record first.
    RecordList outlineDataList;                      ///< The outlines that the solids were extruded from.
    RecordList* displayDataList = nullptr;           ///< The list that the views draw: normally `dxfDataList`.
    bool hasQuads = false;

    Vec3 extentsMin;
    Vec3 extentsMax;
    double largestSide = 0;  ///< Of the box that the extents span.
    Vec3 center;
    Vec3 outputOrigin;  ///< Writers subtract it from every position before they scale.

    tag_DXF_HEADER dxfHeader;
    std::list<tag_DXF_BLOCK> dxfBlocks;
    std::list<tag_DXF_STYLE> dxfStyles;
    std::list<tag_DXF_LTYPE> dxfLtypes;
    DxfMode dxfMode = DxfMode::None;
    XyzGridView xyzGrid;            ///< Empty in any mode but `Xyz`.
    bool readAsPointCloud = false;  ///< A DXF file is read for its points alone.
    bool extrusionMode = false;     ///< The outlines of a DXF file are extruded once it is read.
    bool noFill = false;            ///< They are extruded as they are, without being simplified.

    tag_BEVEL_SET defaultBevelSet;  ///< For the outlines of every layer without a set of its own.

    Chain<tag_TEXTURE_DATA> textures;  ///< Newest first.
    PooledMap<TextureKey, tag_TEXTURE_DATA*> texturesByKey;
    bool textureLinksStale = false;  ///< Layers with a texture have come or gone since the list was rebuilt.
    bool texturesChanged = false;    ///< The OpenGL view must make its textures anew.

    std::vector<tag_SCENE_CAMERA> sceneCameras;
    std::vector<tag_SCENE_LIGHT> sceneLights;
    std::array<std::string, 6> backgroundImages;  ///< Of the scene's front, right, back, left, top and bottom.
    std::optional<SavedParentAxis> savedParentAxis;

    bool hasLandscape = false;  ///< The model is a terrain grid.
    tag_LANDSCAPE landscape;
    TMy_Bitmap demBitmap;  ///< What the host has a map of the landscape painted into.

    EmbeddedImageList embeddedImages;

    std::vector<SourceFile> sourceFiles;
    std::string writeFileName;  ///< The file being written.
    int fileNumber = 1;         ///< Counts the files of a multi-file read, whose layers' names it prefixes.

    Refresh refreshFlag = Refresh::Nothing;
    bool viewReady = false;  ///< The view is set up for this model.
    int viewType = 0;        ///< 0 for a perspective projection, otherwise parallel.
    ViewSetUp viewSetUp = ViewSetUp::Full;
    ToolState tools;

    Tidying layerSeries = Tidying::None;  ///< What the running series of calls on single layers ends with.
    bool owesTidying = false;             ///< That has been put off until the series ends.

    tag_MESH_LOCATION meshLocation;
    std::vector<tag_MEASURE_LINE> measureLines;

    std::vector<tag_VIEW_CAMERA> roamingCameras;
    int cameraIndex = 0;  ///< Of the current camera: 0 for the main one, then the roaming ones.

    /// Whether there is geometry that commands can work on: a landscape is none.
    bool HasEditableGeometry() const { return !dxfDataList.empty() && !hasLandscape; }
    /// Whether there is, and no tool has it in hand.
    bool IsIdle() const { return HasEditableGeometry() && !tools.AnyActive(); }

    tag_VIEW_CAMERA& currentCamera() { return cameraIndex == 0 ? mainCamera : roamingCameras[cameraIndex - 1]; }
    const tag_VIEW_CAMERA& currentCamera() const {
        return cameraIndex == 0 ? mainCamera : roamingCameras[cameraIndex - 1];
    }
    /// Whether the file being read joins those that a multi-file read has read before it.
    bool IsAddingFile() const { return fileNumber > 1; }
    bool HasGeometry() const { return hasLandscape || !dxfDataList.empty(); }
};

}  // namespace tsrn
