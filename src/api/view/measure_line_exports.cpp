/*
 * Exported functions that let a host add, read, replace, delete, show and select the measurement
 * lines stored in the model. Most of the work is done by kLines, which finds a line by index and
 * name and runs the given lambda on it or on the whole list. HostLine gathers the host's raw
 * arguments, checks the pointers and converts them into a stored line. Points pass through the
 * axis order from the options on the way in and out, so the host sees one convention throughout.
 */
#include "api/view/annotation_list.h"
#include "tsrn/measuring.h"
#include "view_gl/measuring/mesh_location.h"

namespace tsrn::api {
namespace {

// The member pointers tell the shared list code which vector of the model and which view option to
// use. No lines are held here, so one constant serves every call.
constexpr AnnotationList<tag_MEASURE_LINE> kLines{&tag_OBJECT_DATA::measureLines, &ViewOptions::showMeasureLines};

/// A line as the host gives it.
struct HostLine {
    // These pointers are borrowed from the host and are used only while the export runs. The name
    // is not part of IsWhole, so a null name does not by itself reject the line.
    const char* name;
    int visible, hasObserver, obstructed;
    float width;
    const float* color;
    const double *start, *end, *offset, *obstruction;

    bool IsWhole() const { return AllGiven(color, start, end, offset, obstruction); }

    // The values are matched to the members of tag_MEASURE_LINE by position, so the order here
    // must follow that type; swapping two points would still compile. The host does not supply the
    // selected flag, so the caller passes it.
    tag_MEASURE_LINE Load(AxisOrder order, bool selected) const {
        return {LoadAnnotationName(name),
                visible,
                hasObserver,
                obstructed,
                width,
                LoadColor(color),
                LoadPoint(start, order),
                LoadPoint(end, order),
                LoadPoint(offset, order),
                LoadPoint(obstruction, order),
                selected};
    }
};

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_MeasureList_Get_Count() {
    return kLines.Count();
}

void Tsrn_MeasureList_Clear() {
    Call([](TTsrnBase& state) {
        state.model().measureLines.clear();
        state.UpdateView();
    });
}

int Tsrn_MeasureList_Add_Current(const char* name, float lineWidth, const float* color) {
    return Call(-1, [&](TTsrnBase& state) {
        // The colour is tested first, so a call without one adds no line that would then lack its
        // style.
        tag_MEASURE_LINE* line = color ? AddCurrentMeasureLine(state) : nullptr;
        if (!line) return -1;
        line->name = LoadAnnotationName(name);
        line->width = lineWidth;
        line->color = LoadColor(color);
        // The new line is taken to be the last one, so its index is the count less one.
        return kLines.Count() - 1;
    });
}

int Tsrn_MeasureList_Add_Item(const char* name, int visible, int hasObserver, int obstructed, float lineWidth,
                              const float* color, const double* start, const double* end, const double* offset,
                              const double* obstruction) {
    const HostLine given{name, visible, hasObserver, obstructed, lineWidth, color, start, end, offset, obstruction};
    const auto append = [&](TTsrnBase& state, std::vector<tag_MEASURE_LINE>& lines) {
        // A new line starts unselected, whatever is selected at the time.
        lines.push_back(given.Load(state.options.axisOrder, false));
        return true;
    };
    // IsWhole runs first, so Load does not read through a missing pointer. If the list held 3
    // lines and the append succeeds, the count is 4 and the host gets index 3.
    return given.IsWhole() && kLines.ChangeAll(append) ? kLines.Count() - 1 : -1;
}

// Here name helps to find the line and newName is what gets stored, so a replacement can also
// rename.
int Tsrn_MeasureList_Replace_Item(int index, const char* name, const char* newName, int visible, int hasObserver,
                                  int obstructed, float lineWidth, const float* color, const double* start,
                                  const double* end, const double* offset, const double* obstruction) {
    const HostLine given{newName, visible, hasObserver, obstructed, lineWidth, color, start, end, offset, obstruction};
    if (!given.IsWhole()) return 0;
    // The whole line is overwritten, but its own selected flag is read first and carried over, so
    // replacing a selected line keeps it selected.
    return kLines.Change(index, name,
                         [&](tag_MEASURE_LINE& line, AxisOrder order) { line = given.Load(order, line.selected); });
}

int Tsrn_MeasureList_Get_Item(int index, char* name, int* visible, int* hasObserver, int* obstructed, float* lineWidth,
                              float* color, double* start, double* end, double* offset, double* obstruction) {
    // The name is both input and output: it helps to find the line and is then overwritten with
    // the stored name, so it must point to a writable buffer.
    if (!AllGiven(name, visible, hasObserver, obstructed, lineWidth, color, start, end, offset, obstruction)) return -1;
    index = kLines.Find(index, name);
    // The index is already resolved, so no name is passed for a second search. The result of Find
    // is also what the host gets back.
    kLines.Use(index, nullptr, [&](const tag_MEASURE_LINE& line, AxisOrder order) {
        StoreAnnotationName(line.name, name);
        *visible = line.visible;
        *hasObserver = line.hasObserver;
        *obstructed = line.obstructed;
        *lineWidth = line.width;
        StoreColor(line.color, color);
        StorePoint(line.start, order, start);
        StorePoint(line.end, order, end);
        StorePoint(line.observerOffset, order, offset);
        StorePoint(line.obstruction, order, obstruction);
    });
    return index;
}

int Tsrn_MeasureList_Delete_Item(int index, const char* name) {
    return kLines.Delete(index, name);
}

int Tsrn_MeasureList_Set_Visible_All(int visible) {
    return kLines.SetAllVisible(visible != 0);
}

int Tsrn_MeasureList_Set_Visible_One(int index, const char* name, int visible) {
    return kLines.SetVisible(index, name, visible != 0);
}

// Selecting a line also makes it visible and takes the selection from the others. Gives the
// resolved index, or -1 if no line matches.
int Tsrn_MeasureList_Set_Selected_Line(int index, const char* name) {
    index = kLines.Find(index, name);
    if (index < 0) return -1;
    kLines.ChangeAll([&](TTsrnBase&, std::vector<tag_MEASURE_LINE>& lines) {
        lines[index].visible = 1;
        SelectOnly(lines, &lines[index]);
        return true;
    });
    return index;
}

void Tsrn_MeasureList_Cancel_Selected_Line() {
    kLines.CancelSelection();
}

int Tsrn_MeasureList_Set_Selected_Color(const float* color) {
    if (!color) return 0;
    // The selected colour belongs to the style shared by all the lines, so this leaves each line's
    // own colour alone.
    return kLines.Restyle([&](tag_OBJECT_DATA& model) { model.measureLineStyle.selectedColor = LoadColor(color); });
}
