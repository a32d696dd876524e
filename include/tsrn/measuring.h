/*
 * Measuring in the OpenGL view: the mesh location, which the user draws on the model, and a list of measurement lines,
 * which the host keeps.
 *
 * Points are three doubles in the axis order of TSRN_OPTION_AXIS_ORDER, colours three floats from 0 to 1, widths and
 * sizes pixels. The pixels of the view are counted from its top left corner. Unless said otherwise a call returns 1, or
 * 0 when a pointer is null or there is nothing to act on.
 *
 * A landscape has the faces of the mesh that is written of it when every row and column is kept.
 *
 * The library draws no lengths or text, returns no length, saves none of this in files and shows none of it without
 * OpenGL. Clearing the model, as every read does, removes the lines; the styles stay.
 */
#ifndef TSRN_MEASURING_H
#define TSRN_MEASURING_H

#include "tsrn/api.h"

/**
 * Asks for the view's notifications; TsrnHost_SetNotify names the function that receives them, with these two values.
 * Returns 0, changing nothing, when `window` is 0 or `message` is below 1024.
 */
TSRN_API int Tsrn_Init_Mesh_Location(uintptr_t window, int message);

/*
 * The mesh location. With TSRN_OPTION_MOUSE_MODE at 1 a left drag sets its start and end; at 3 a start on the mesh
 * stays and only the end follows; at 2 the line is shown and the mouse moves the camera; 0 clears it.
 */

enum {
    TSRN_LOCATION_LAST_PICK = 0,
    TSRN_LOCATION_START = 1,
    TSRN_LOCATION_END = 2,
    TSRN_LOCATION_OBSTRUCTION = 3,
    TSRN_LOCATION_OBSERVER = 4
};

/** The states of a point. */
enum { TSRN_LOCATION_OFF_MESH = 1, TSRN_LOCATION_ON_MESH = 2 };

/** One of the five points, with its pixel in the view. 0, writing nothing, when it is not set. */
TSRN_API int Tsrn_Get_Mesh_Location(int which, int* state, double* position, int* x, int* y);
/** Picks the point under a pixel, in any mouse mode. */
TSRN_API int Tsrn_Get_Mesh_Location_At_Point(int x, int y, int* state, double* position);
TSRN_API int Tsrn_Swap_Ends_Mesh_Location(void);
/** Brings the points' pixels up to date after the camera has moved. */
TSRN_API int Tsrn_Update_Mesh_Location_ScreenXY(void);

/**
 * Finds the first face, of any layer, between the start (or the observer) and the end. Returns 1 and its point, 0 when
 * the sight is free or an end is off the mesh, -1 for a null pointer or when the library is not running.
 */
TSRN_API int Tsrn_Get_Mesh_Obstruction_Point(double* position, int* x, int* y);
/** Moves the end to the obstruction that was found. */
TSRN_API int Tsrn_Clip_At_Mesh_Obstruction_Point(void);

/** Has the line of sight begin at the start plus `offset`. -1 for a null pointer or when the library is not running. */
TSRN_API int Tsrn_Add_Mesh_Location_Observer(const double* offset);
TSRN_API int Tsrn_Cancel_Mesh_Location_Observer(void);

/** How the mesh location is drawn. With `depthTest` the model hides it. */
TSRN_API int Tsrn_Set_Mesh_Location_Parameters(const float* lineColor, const float* startColor, const float* endColor,
                                               float lineWidth, float pointSize, int depthTest, int showPoints);
/** Faces within `distance` of the start obstruct nothing. */
TSRN_API int Tsrn_Set_Mesh_Obstruction_Parameters(const float* color, float pointSize, int show, double distance);
TSRN_API int Tsrn_Set_Mesh_Location_Observer_Parameters(const float* lineColor, const float* pointColor,
                                                        float lineWidth, float pointSize, int showLine, int showPoint);

/*
 * The measurement lines, drawn with TSRN_OPTION_VIEW_SHOW_MEASURE_LINES. A line is found by its index or, when that is
 * negative, by its name in any letter case. Names are cut to 79 characters. With TSRN_OPTION_MOUSE_PICK_MEASURES a
 * click selects a line, a right click even behind the model, and the host is notified.
 */

TSRN_API int Tsrn_MeasureList_Get_Count(void);
TSRN_API void Tsrn_MeasureList_Clear(void);

/** Adds the mesh location, whose ends must both be on the mesh. Returns the new index, or -1. */
TSRN_API int Tsrn_MeasureList_Add_Current(const char* name, float lineWidth, const float* color);
/**
 * With `hasObserver` the line begins at start + offset; with `obstructed` it has the obstruction's colour up to that
 * point. Returns the new index, or -1.
 */
TSRN_API int Tsrn_MeasureList_Add_Item(const char* name, int visible, int hasObserver, int obstructed, float lineWidth,
                                       const float* color, const double* start, const double* end, const double* offset,
                                       const double* obstruction);
TSRN_API int Tsrn_MeasureList_Replace_Item(int index, const char* name, const char* newName, int visible,
                                           int hasObserver, int obstructed, float lineWidth, const float* color,
                                           const double* start, const double* end, const double* offset,
                                           const double* obstruction);
/** `name` has room for 80 characters, and holds the name to look for when `index` is negative. Returns the index, or
 * -1. */
TSRN_API int Tsrn_MeasureList_Get_Item(int index, char* name, int* visible, int* hasObserver, int* obstructed,
                                       float* lineWidth, float* color, double* start, double* end, double* offset,
                                       double* obstruction);
TSRN_API int Tsrn_MeasureList_Delete_Item(int index, const char* name);

TSRN_API int Tsrn_MeasureList_Set_Visible_All(int visible);
TSRN_API int Tsrn_MeasureList_Set_Visible_One(int index, const char* name, int visible);
/** Shows and selects a line. Returns its index, or -1. */
TSRN_API int Tsrn_MeasureList_Set_Selected_Line(int index, const char* name);
TSRN_API void Tsrn_MeasureList_Cancel_Selected_Line(void);
TSRN_API int Tsrn_MeasureList_Set_Selected_Color(const float* color);

/** As for the mesh location; but each line keeps its own colour and width. */
TSRN_API int Tsrn_MeasureList_Set_Parameters(const float* lineColor, const float* startColor, const float* endColor,
                                             float lineWidth, float pointSize, int depthTest, int showPoints);
TSRN_API int Tsrn_MeasureList_Set_Obstruction_Parameters(const float* color, float pointSize, int show);
TSRN_API int Tsrn_MeasureList_Set_Observer_Parameters(const float* lineColor, const float* pointColor, float lineWidth,
                                                      float pointSize, int showLine, int showPoint);

/**
 * The nearest point between `start` and `end`, and more than `minimumDistance` from `start`, that lies on a face of a
 * visible layer. It needs no view. Returns 0, writing nothing, when there is none.
 */
TSRN_API int Tsrn_Get_Line_Mesh_Intersection_Point(const double* start, const double* end, double minimumDistance,
                                                   double* point);

#endif
