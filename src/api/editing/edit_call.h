// The guard around the exports of the edit tools.
#pragma once

#include <algorithm>
#include <initializer_list>

#include "api/call.h"
#include "tools/editing/editor.h"

namespace tsrn::api {

using EditTools = std::initializer_list<EditTool>;
inline constexpr EditTools kNoTool{EditTool::None};
inline constexpr EditTools kVertexTool{EditTool::Vertex};
inline constexpr EditTools kBevelTool{EditTool::Bevel};
inline constexpr EditTools kOutlineTool{EditTool::Outline};
inline constexpr EditTools kPlaneTools{EditTool::Bevel, EditTool::Outline};
inline constexpr EditTools kEveryTool{EditTool::Vertex, EditTool::Bevel, EditTool::Outline};

/// Runs the body of an export on the editor. Gives `failure` unless there is geometry to edit and one of `tools` is the
/// active one.
template <class Body>
int CallEditor(EditTools tools, int failure, Body body) noexcept {
    return Call(failure, [&](TTsrnBase& state) -> int {
        const tag_OBJECT_DATA& model = state.model();
        if (!model.HasEditableGeometry() || std::ranges::count(tools, model.tools.editTool) == 0) return failure;
        Editor editor(state);
        return body(editor);
    });
}

/// The same for a command that cannot fail: 1 when it was run.
template <class Body>
int CallEditor(EditTools tools, Body body) noexcept {
    return CallEditor(tools, 0, [&](Editor& editor) {
        body(editor);
        return 1;
    });
}

}  // namespace tsrn::api
