/*
 * Mirrors, turns, shifts, scales or flattens the whole model. Each command passes the places in
 * the model through one point function, and where directions change too, treats normals, text
 * axes, cameras and lights in a separate step. Afterwards the extents are measured again and the
 * view is set up. The centre of a mirror or rotation comes from the stored extents, so it is taken
 * before any point moves.
 */
#include "processing/operations/object_transforms.h"

#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"
#include "processing/text_frame.h"

namespace tsrn {
namespace {

/// What a rotation leaves of a coordinate that should be 0.
constexpr double kRotationResidue = 1e-6;
constexpr double kSmallestScaleFactor = 1e-9;

/// Visits each record, and the copy to which an edit tool would put it back.
template <class Visit>
void ForEachRecord(tag_OBJECT_DATA& model, Visit visit) {
    for (tag_DXF_DATA& record : model.dxfDataList) {
        visit(record);
        if (record.linked) visit(*record.linked);
    }
}

// Only places go through `move`. Directions are left to the caller, and so is measuring the model
// again.
template <class Move>
void MoveModelPoints(tag_OBJECT_DATA& model, Move move) {
    ForEachRecord(model, [&](tag_DXF_DATA& record) {
        for (tag_FVECTOR& vertex : record.vertices) vertex.position = move(vertex.position);
        if (record.text) record.text->insertion = move(record.text->insertion);
    });
    for (tag_LAYER_DATA& layer : model.layers) layer.pivot = move(layer.pivot);
    if (model.savedParentAxis) model.savedParentAxis->position = move(model.savedParentAxis->position);
}

// Kept apart from the model's points, because ZeroAllZ leaves cameras and lights where they are
// and RotateObject rounds them differently.
template <class Move>
void MoveCamerasAndLights(tag_OBJECT_DATA& model, Move move) {
    for (tag_SCENE_CAMERA& camera : model.sceneCameras) camera.position = move(camera.position);
    for (tag_SCENE_LIGHT& light : model.sceneLights) light.position = move(light.position);
}

// A quarter turn of (1, 0, 0) leaves about 6e-17 where 0 belongs, since the cosine of 90 degrees
// is not exact in a double. Each component is judged by itself.
Vec3 SnapToZero(const Vec3& v) {
    return {ZeroIfBelow(v.x, kRotationResidue), ZeroIfBelow(v.y, kRotationResidue), ZeroIfBelow(v.z, kRotationResidue)};
}

Vec3f ToFloats(const Vec3& v) {
    return {DoubleToFloat(v.x), DoubleToFloat(v.y), DoubleToFloat(v.z)};
}

// `turn` must be a pure rotation: it keeps lengths, so unit normals and axes need no normalizing
// afterwards.
void TurnDirections(tag_OBJECT_DATA& model, const Matrix4& turn) {
    ForEachRecord(model, [&](tag_DXF_DATA& record) {
        for (tag_CONNECT& face : record.faces) {
            for (Vec3f& normal : face.normal) normal = ToVec3f(TransformDirection(turn, ToVec3(normal)));
        }
        if (!record.text) return;
        for (Vec3& axis : record.text->axes) axis = SnapToZero(TransformDirection(turn, axis));
    });

    const auto turnStored = [&](Vec3f& v) { v = ToFloats(SnapToZero(TransformDirection(turn, ToVec3(v)))); };
    for (tag_SCENE_CAMERA& camera : model.sceneCameras) {
        for (Vec3f& axis : camera.axes) turnStored(axis);
        turnStored(camera.viewDirection);
    }
    for (tag_SCENE_LIGHT& light : model.sceneLights) turnStored(light.direction);
}

void TransformTextFrames(tag_OBJECT_DATA& model, const Matrix4& matrix) {
    for (tag_DXF_DATA& record : model.dxfDataList) {
        if (record.text) TransformTextFrame(*record.text, matrix);
    }
}

// Face normals are not handled here; MirrorObject does them together with turning the faces over.
void MirrorDirections(tag_OBJECT_DATA& model, int mirrored) {
    Vec3 factors{1, 1, 1};
    factors[mirrored] = -1;
    TransformTextFrames(model, Mat4Scale(factors));

    // Subtracting from 0 keeps a zero component at +0, where a plain minus would make it -0.
    const auto mirror = [mirrored](Vec3f& v) { v[mirrored] = 0 - v[mirrored]; };
    for (tag_SCENE_CAMERA& camera : model.sceneCameras) {
        // Mirroring one component of all three axes reverses the handedness of the frame, and
        // negating the first axis restores it. For a mirror in Y, the axes (1,0,0), (0,1,0),
        // (0,0,1) end as (-1,0,0), (0,-1,0), (0,0,1), which is right-handed again.
        for (Vec3f& axis : camera.axes) mirror(axis);
        // A camera with a left-handed frame would mirror its picture back.
        camera.axes[0] = Vec3f{} - camera.axes[0];
        mirror(camera.viewDirection);
    }
    for (tag_SCENE_LIGHT& light : model.sceneLights) mirror(light.direction);
}

Vec3 ScalePoint(const Vec3& point, const Vec3& factors) {
    return {point.x * factors.x, point.y * factors.y, point.z * factors.z};
}

void StretchNormals(tag_DXF_DATA& record, const Vec3& factors) {
    if (record.normalsMode == 0) return;
    for (tag_CONNECT& face : record.faces) {
        // A normal does not scale as a point does. Stretching x by 2 turns the plane x + y = 0
        // into x/2 + y = 0, whose normal leans along (1, 2) and not (2, 1).
        for (Vec3f& normal : face.normal) normal = StretchedNormal(normal, factors);
    }
}

Vec3 MiddleOfExtents(const tag_OBJECT_DATA& model) {
    return (model.extentsMin + model.extentsMax) / 2;
}

void Remeasure(TTsrnBase& state) {
    state.CalculateExtents();
    state.CalculateCenter();
    state.UpdateLayerBounds(state.model().dxfDataList);
    state.model().refreshFlag = Refresh::Everything;
}

void SetUpView(TTsrnBase& state, ViewSetUp setUp) {
    state.model().viewSetUp = setUp;
    state.SetUpSoftView();
}

/// A move or a scaling takes the camera's home along, so that the view stays on the model.
void FollowWithView(TTsrnBase& state, ViewSetUp setUp, const Vec3& home) {
    // `home` arrives already moved or scaled, as nothing before this point touches the main
    // camera.
    Remeasure(state);
    state.model().mainCamera.home = home;
    state.UpdateViewCentre();
    SetUpView(state, setUp);
}

}  // namespace

void MirrorObject(TTsrnBase& state, Axis axis) {
    const ScopedHourglass hourglass(state);
    tag_OBJECT_DATA& model = state.model();
    const int mirrored = static_cast<int>(axis);
    const auto mirror = [mirrored, middle = MiddleOfExtents(model)[mirrored]](Vec3 point) {
        // With extents from 2 to 10 the middle is 6, and a point at 3 goes to 6 - (3 - 6) = 9.
        point[mirrored] = middle - (point[mirrored] - middle);
        return point;
    };
    MoveModelPoints(model, mirror);
    MoveCamerasAndLights(model, mirror);
    MirrorDirections(model, mirrored);

    ForEachRecord(model, [&](tag_DXF_DATA& record) {
        // A reflection reverses the order in which corners run round a face, so without this the
        // faces would point inwards.
        FlipRecordFaces(record);
        // Flipping negated all of each normal, of which only one component is to change.
        for (tag_CONNECT& face : record.faces) {
            // For a mirror in X, (0.6, 0.8, 0) comes out of the flip as (-0.6, -0.8, 0), is
            // negated back, and ends as (-0.6, 0.8, 0).
            for (Vec3f& normal : face.normal) {
                normal = -normal;
                normal[mirrored] = -normal[mirrored];
            }
        }
    });
    Remeasure(state);
    SetUpView(state, ViewSetUp::KeepCamera);
}

void RotateObject(TTsrnBase& state, const Vec3& degrees) {
    const ScopedHourglass hourglass(state);
    tag_OBJECT_DATA& model = state.model();
    const Vec3 center = state.options.view.pinnedCenter ? Vec3{} : MiddleOfExtents(model);
    const Matrix4 turn = Mat4RotateY(degrees.y) * Mat4RotateX(degrees.x) * Mat4RotateZ(degrees.z);
    // The point is taken relative to the centre, turned, and put back; with a pinned centre both
    // shifts are by zero.
    const auto rotate = [&](const Vec3& point) { return TransformDirection(turn, point - center) + center; };
    MoveModelPoints(model, [&](const Vec3& point) { return SnapToZero(rotate(point)); });
    MoveCamerasAndLights(model, [&](const Vec3& point) { return ToVec3(ToFloats(rotate(point))); });
    TurnDirections(model, turn);
    Remeasure(state);
    SetUpView(state, ViewSetUp::KeepCamera);
}

void RotateObjectToView(TTsrnBase& state) {
    // The angles are cleared before the rotation starts, so the view set up at its end no longer
    // applies the turn that the model has taken over.
    RotateObject(state, std::exchange(state.model().mainCamera.angles, {}));
}

void PlaceObject(TTsrnBase& state, const Vec3& offset) {
    const ScopedHourglass hourglass(state);
    tag_OBJECT_DATA& model = state.model();
    const auto move = [&](const Vec3& point) { return point + offset; };
    MoveModelPoints(model, move);
    MoveCamerasAndLights(model, move);
    FollowWithView(state, ViewSetUp::KeepCamera, move(model.mainCamera.home));
}

void ScaleObject(TTsrnBase& state, Vec3 factors) {
    // {2, 0, 1} becomes {2, 1, 1}, so an axis left at 0 does not flatten the model. Negative
    // factors pass, as the size alone is tested.
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(factors[axis]) < kSmallestScaleFactor) factors[axis] = 1;
    }
    const ScopedHourglass hourglass(state);
    ScaleContents(state.model(), factors);
    FollowWithView(state, ViewSetUp::RefitDistance, ScalePoint(state.model().mainCamera.home, factors));
}

// Directions of cameras and lights stay as they are. A factor of 0 is not caught here and would
// flatten that axis.
void ScaleContents(tag_OBJECT_DATA& model, const Vec3& factors) {
    const auto scale = [&](const Vec3& point) { return ScalePoint(point, factors); };
    MoveModelPoints(model, scale);
    MoveCamerasAndLights(model, scale);
    ForEachRecord(model, [&](tag_DXF_DATA& record) { StretchNormals(record, factors); });
    TransformTextFrames(model, Mat4Scale(factors));
}

void ZeroAllZ(TTsrnBase& state) {
    MoveModelPoints(state.model(), [](const Vec3& point) { return Vec3{point.x, point.y, 0}; });
    ForEachRecord(state.model(), [](tag_DXF_DATA& record) {
        // The old normals no longer fit the flattened faces, so records that have normals get new
        // ones, once the points have moved.
        if (record.normalsMode != 0) SetFaceNormals(record);
    });
    Remeasure(state);
    state.UpdateViewCentre();
    state.UpdateView();
}

}  // namespace tsrn
