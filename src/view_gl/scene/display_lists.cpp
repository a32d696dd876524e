/*
 * Compiles primitives into display lists and replays them in the order they were made. Of 120,000
 * points, `NextPrimitive` puts 50,000 in each of two lists and the rest in a third.
 */
#include "view_gl/scene/display_lists.h"

#include <new>

namespace tsrn {

void DisplayLists::Call() const {
    for (const GLuint name : names_) glCallList(name);
}

void DisplayLists::Free() {
    for (const GLuint name : names_) glDeleteLists(name, 1);
    names_.clear();
}

void ListBuilder::OpenList() {
    constexpr int kPrimitivesPerList = 50'000;
    // OpenGL cannot nest lists, so the full one is ended first.
    CloseList();
    const GLuint name = glGenLists(1);
    if (name == 0) throw std::bad_alloc();
    lists_.names_.push_back(name);
    glNewList(name, GL_COMPILE);
    glBegin(mode_);
    open_ = true;
    room_ = kPrimitivesPerList;
}

void ListBuilder::CloseList() {
    if (!std::exchange(open_, false)) return;
    glEnd();
    glEndList();
}

}  // namespace tsrn
