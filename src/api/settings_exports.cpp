// The settings of formats and tools that are not numbered options.
#include <algorithm>
#include <climits>
#include <cmath>
#include <numbers>

#include "api/call.h"
#include "api/host_values.h"
#include "api/model_refresh.h"
#include "core/angles.h"
#include "core/path.h"
#include "core/text.h"
#include "tsrn/settings.h"

namespace tsrn::api {
namespace {

constexpr std::size_t kMaxShortTextLength = 79;
constexpr std::size_t kMaxDelimiterCount = 39;
constexpr std::size_t kMaxFaceNameLength = 31;
constexpr const char* kFallbackFaceName = "Arial";
constexpr double kDepthPerHeight = 0.1;

/// Runs the body of an export that only reads or changes settings.
template <class Body>
void WithOptions(Body body) {
    Call([&](TTsrnBase& state) { body(state.options); });
}

double Magnitude(double value) {
    return std::abs(SanitizeDouble(value));
}

int Magnitude(int value) {
    return std::abs(std::max(value, -INT_MAX));
}

int SetPrefix(bool Options::* flag, std::string Options::* text, bool use, const char* prefix) {
    return Call(0, [&](TTsrnBase& state) {
        state.options.*flag = use;
        if (use && !IsEmptyOrNull(prefix)) AssignIfFits(state.options.*text, prefix, kMaxShortTextLength);
        return 1;
    });
}

KerkytheaLight& LightOf(Options& options, int kind) {
    if (kind == TSRN_LIGHTS_DIRECTIONAL) return options.kerkythea.directional;
    return kind == TSRN_LIGHTS_POINT ? options.kerkythea.point : options.kerkythea.spot;
}

void SetLightValue(int kind, double KerkytheaLight::* field, float value) {
    WithOptions([&](Options& options) { LightOf(options, kind).*field = Magnitude(value); });
}

void GetLightValue(int kind, double KerkytheaLight::* field, float* value) {
    if (value) WithOptions([&](Options& options) { *value = DoubleToFloat(LightOf(options, kind).*field); });
}

/// Keeps the stage at least two squares wide, its origin on it, and the number of its squares drawable.
void NormalizeStageGrid(StageOptions& stage) {
    constexpr double kSmallestSpacing = 0.0001;
    constexpr double kMaxSquares = 40000;
    stage.spacing = Magnitude(stage.spacing) < kSmallestSpacing ? 1.0 : Magnitude(stage.spacing);
    stage.sizeX = std::max(Magnitude(stage.sizeX), 2 * stage.spacing);
    stage.sizeY = std::max(Magnitude(stage.sizeY), 2 * stage.spacing);
    stage.offsetX = std::min(Magnitude(stage.offsetX), stage.sizeX);
    stage.offsetY = std::min(Magnitude(stage.offsetY), stage.sizeY);
    const double squares = std::trunc(stage.sizeX / stage.spacing) * std::trunc(stage.sizeY / stage.spacing);
    if (squares > kMaxSquares) stage.spacing *= std::ceil(std::sqrt(squares / kMaxSquares));
}

template <class Change>
void ChangeXyzImport(Change change) {
    WithOptions([&](Options& options) { options.ChangeXyzImport(change); });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

void Tsrn_SetProducedByName(const char* name) {
    WithOptions([&](Options& options) { options.producedBy = TextOrEmpty(name); });
}

void Tsrn_SetTriQuadAngle(double degrees) {
    WithOptions([&](Options& options) { options.triQuadAngle = std::min(Magnitude(degrees), kHalfTurn); });
}

void Tsrn_SetTriQuadEdgeAngle(double degrees) {
    WithOptions(
        [&](Options& options) { options.triQuadEdgeAngle = std::clamp(Magnitude(degrees), kQuarterTurn, kHalfTurn); });
}

void Tsrn_SetDxfFontName(const char* name) {
    WithOptions([&](Options& options) { options.dxf.fontName = name ? name : DxfOptions{}.fontName; });
}

int Tsrn_Set_Maya_Version(const char* version) {
    return Call(0, [&](TTsrnBase& state) {
        return !IsEmptyOrNull(version) && AssignIfFits(state.options.mayaVersion, version, kMaxShortTextLength);
    });
}

int Tsrn_Set_DirectX_Frame_Prefix(int use, const char* prefix) {
    return SetPrefix(&Options::dxUseFramePrefix, &Options::dxFramePrefix, use, prefix);
}

int Tsrn_Set_DirectX_Material_Prefix(int use, const char* prefix) {
    return SetPrefix(&Options::dxUseMaterialPrefix, &Options::dxMaterialPrefix, use, prefix);
}

void Tsrn_SetVrmlLightMergeDistance(double distance) {
    WithOptions([&](Options& options) { options.vrml.lightMergeDistance = Magnitude(distance); });
}

void Tsrn_GetVrmlLightMergeDistance(double* distance) {
    if (distance) WithOptions([&](Options& options) { *distance = options.vrml.lightMergeDistance; });
}

void Tsrn_SetVrmlSerifFontName(const char* name) {
    WithOptions([&](Options& options) { options.vrml.serifFont = name ? name : VrmlOptions::kDefaultSerifFont; });
}

void Tsrn_SetVrmlSansFontName(const char* name) {
    WithOptions([&](Options& options) { options.vrml.sansFont = name ? name : VrmlOptions::kDefaultSansFont; });
}

void Tsrn_SetVrmlTypewriterFontName(const char* name) {
    WithOptions(
        [&](Options& options) { options.vrml.typewriterFont = name ? name : VrmlOptions::kDefaultTypewriterFont; });
}

void Tsrn_SetPrimitiveCreaseAngle(int primitive, float radians) {
    if (primitive < TSRN_PRIMITIVE_CONE || primitive > TSRN_PRIMITIVE_SPHERE) return;
    WithOptions([&](Options& options) {
        options.vrml.creaseAngles[primitive] = std::clamp(SanitizeFloat(radians), 0.0f, std::numbers::pi_v<float>);
    });
}

void Tsrn_Kerkythea_SetMultiplier(int lightKind, float value) {
    SetLightValue(lightKind, &KerkytheaLight::multiplier, value);
}

void Tsrn_Kerkythea_GetMultiplier(int lightKind, float* value) {
    GetLightValue(lightKind, &KerkytheaLight::multiplier, value);
}

void Tsrn_Kerkythea_SetSpotFallOff(int lightKind, float value) {
    SetLightValue(lightKind, &KerkytheaLight::fallOff, value);
}

void Tsrn_Kerkythea_GetSpotFallOff(int lightKind, float* value) {
    GetLightValue(lightKind, &KerkytheaLight::fallOff, value);
}

void Tsrn_Kerkythea_SetSpotHotSpot(int lightKind, float value) {
    SetLightValue(lightKind, &KerkytheaLight::hotSpot, value);
}

void Tsrn_Kerkythea_GetSpotHotSpot(int lightKind, float* value) {
    GetLightValue(lightKind, &KerkytheaLight::hotSpot, value);
}

void Tsrn_Kerkythea_SetRadius(int lightKind, float value) {
    SetLightValue(lightKind, &KerkytheaLight::radius, value);
}

void Tsrn_Kerkythea_GetRadius(int lightKind, float* value) {
    GetLightValue(lightKind, &KerkytheaLight::radius, value);
}

void Tsrn_Kerkythea_SetSpotHotFraction(float value) {
    WithOptions([&](Options& options) { options.kerkythea.hotFraction = Magnitude(value); });
}

void Tsrn_Kerkythea_GetSpotHotFraction(float* value) {
    if (value) WithOptions([&](Options& options) { *value = DoubleToFloat(options.kerkythea.hotFraction); });
}

void Tsrn_XYZ_SetDelimiters(const char* delimiters) {
    if (TextOrEmpty(delimiters).empty()) return;
    ChangeXyzImport([&](XyzImportOptions& xyz) { AssignIfFits(xyz.delimiters, delimiters, kMaxDelimiterCount); });
}

void Tsrn_XYZ_SetRowsColumns(int rows, int columns) {
    ChangeXyzImport([&](XyzImportOptions& xyz) {
        xyz.rows = Magnitude(rows);
        xyz.columns = Magnitude(columns);
    });
}

void Tsrn_XYZ_SetClipRectangle(int firstRow, int lastRow, int firstColumn, int lastColumn) {
    ChangeXyzImport([&](XyzImportOptions& xyz) {
        xyz.clip = {Magnitude(firstRow), Magnitude(lastRow), Magnitude(firstColumn), Magnitude(lastColumn)};
    });
}

void Tsrn_XYZ_SetNoDataValue(double z) {
    ChangeXyzImport([&](XyzImportOptions& xyz) { xyz.noDataValue = z; });
}

void Tsrn_XYZ_SetNoDataReplaceValue(double z) {
    ChangeXyzImport([&](XyzImportOptions& xyz) { xyz.noDataReplacement = SanitizeDouble(z); });
}

void Tsrn_XYZ_SetScaleFactorZ(double factor) {
    ChangeXyzImport([&](XyzImportOptions& xyz) { xyz.scaleFactorZ = SanitizeDouble(factor); });
}

void Tsrn_XYZ_SetDxfOutFile(const char* path, double scale) {
    ChangeXyzImport([&](XyzImportOptions& xyz) {
        AssignIfFits(xyz.dxfFileName, TextOrEmpty(path), kMaxPathLength);
        xyz.dxfScale = SanitizeDouble(scale) == 0 ? 1.0 : scale;
    });
}

void Tsrn_SetBitmapTo3D_ExtrudeHeight(double height) {
    WithOptions([&](Options& options) { options.bitmapTo3d.extrudeHeight = PositiveOr(height, 1.0); });
}

void Tsrn_SetBitmapToLandscapeValues(double multiplierBelow, double multiplierAbove, double minimumHeight,
                                     double spacing) {
    WithOptions([&](Options& options) {
        options.contourMap.SetValues(multiplierBelow, multiplierAbove, minimumHeight, spacing);
    });
}

void Tsrn_TTF_SetFaceName(const char* name) {
    WithOptions([&](Options& options) {
        options.text.faceName = std::string_view(name ? name : kFallbackFaceName).substr(0, kMaxFaceNameLength);
    });
}

void Tsrn_TTF_SetFontPath(const char* path) {
    WithOptions([&](Options& options) {
        std::string& folder = options.text.fontFolder;
        folder = TextOrEmpty(path).substr(0, kMaxPathLength);
        if (!folder.empty() && !IsPathSeparator(folder.back())) folder += '/';
    });
}

void Tsrn_TTF_SetHeight(double height) {
    WithOptions([&](Options& options) { options.text.height = PositiveOr(height, TextOptions{}.height); });
}

void Tsrn_TTF_SetDepth(double depth) {
    WithOptions([&](Options& options) {
        options.text.depth = PositiveOr(depth, PositiveOr(options.text.height * kDepthPerHeight, TextOptions{}.depth));
    });
}

void Tsrn_TTF_SetBorder(double border) {
    WithOptions([&](Options& options) { options.text.border = PositiveOr(border, TextOptions{}.border); });
}

void Tsrn_SetStageGrid(double spacing, double sizeX, double sizeY, double offsetX, double offsetY) {
    Call([&](TTsrnBase& state) {
        StageOptions& stage = state.options.stage;
        stage.spacing = spacing;
        stage.sizeX = sizeX;
        stage.sizeY = sizeY;
        stage.offsetX = offsetX;
        stage.offsetY = offsetY;
        NormalizeStageGrid(stage);
        state.UpdateView();
    });
}

void Tsrn_SetStageImage(const char* path) {
    if (!path) return;
    Call([&](TTsrnBase& state) {
        AssignIfFits(state.options.stage.image, path, kMaxPathLength);
        state.RetrySceneryImages();
        state.UpdateView();
    });
}

void Tsrn_SetBackgroundImage(const char* path) {
    if (!path) return;
    Call([&](TTsrnBase& state) {
        AssignIfFits(state.options.view.backgroundImage, path, kMaxPathLength);
        state.RetrySceneryImages();
        UpdateOrClearView(state);
    });
}

int Tsrn_EditDefaultRotations() {
    ReportObsolete("Tsrn_EditDefaultRotations");
    return 1;
}
