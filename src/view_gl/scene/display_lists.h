#pragma once

#include <vector>

#include "view_gl/scene/gl_drawing.h"

namespace tsrn {

/// Owns the display lists that one thing to draw was compiled into. The context must be current when it is destroyed.
class DisplayLists {
public:
    DisplayLists() = default;
    DisplayLists(const DisplayLists&) = delete;
    DisplayLists& operator=(const DisplayLists&) = delete;
    ~DisplayLists() { Free(); }

    bool empty() const { return names_.empty(); }
    void Call() const;
    void Free();

private:
    friend class ListBuilder;
    std::vector<GLuint> names_;
};

/// Adds primitives of one kind to display lists for the length of a scope, so that no list grows without bound.
class [[nodiscard]] ListBuilder {
public:
    ListBuilder(DisplayLists& lists, GLenum mode) : lists_(lists), mode_(mode) {}
    ListBuilder(const ListBuilder&) = delete;
    ListBuilder& operator=(const ListBuilder&) = delete;
    ~ListBuilder() { CloseList(); }

    /// Call before the vertices of each point, line or face.
    void NextPrimitive() {
        if (room_ == 0) OpenList();
        --room_;
    }

private:
    void OpenList();
    void CloseList();

    DisplayLists& lists_;
    GLenum mode_;
    int room_ = 0;
    bool open_ = false;
};

}  // namespace tsrn
