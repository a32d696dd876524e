/*
 * The three edit tools, of which one is active at a time, in either view:
 *  - the vertex tool moves the vertices of the model's layers;
 *  - the bevel tool shapes the two profiles along which outlines were extruded, x inward and y upward;
 *  - the outline tool changes those outlines. It and the bevel tool show the x-y plane from above, and keep to it.
 *
 * The user picks with the left button, and moves the camera with Ctrl held. No call picks a first vertex. A selection
 * lies within one mesh, outline or point cloud of the edit layer, and ends when that is deleted or loses vertices.
 * Positions are in the model's own axes, whatever the axis order of the interface. Tsrn_GetObjectMinMax can lag
 * behind until the tool stops.
 *
 * A call does nothing outside its tools; those that return an int give 1 for success and otherwise 0, unless said
 * otherwise. The tools do not edit a landscape, delete the vertices of a mesh, undo a division, undo step by step, or
 * undo after the tool has stopped.
 */
#ifndef TSRN_EDITING_H
#define TSRN_EDITING_H

#include "tsrn/api.h"
#include "tsrn/layers.h"

/* The vertex tool. */

/** Not while another tool is active. The edit layer is the one last edited, or else the first. */
TSRN_API int Tsrn_Start_Edit_Vertices(void);
/** Keeps the changes. Unless the model was extruded from outlines, each layer's pieces are then joined and cleaned. */
TSRN_API int Tsrn_Stop_Edit_Vertices(void);
/** Chooses the edit layer. Returns it; 0 when it is not found or is the edit layer already. */
TSRN_API TsrnLayer Tsrn_Edit_Select_Layer(const char* name);
/** Put vertices back where they were when the tool was started. */
TSRN_API void Tsrn_Edit_Undo_Vertices_Selected(void);
TSRN_API void Tsrn_Edit_Undo_Vertices_Layer(void);
TSRN_API void Tsrn_Edit_Undo_Vertices_All_Layers(void);
/** Not 0: moves, and relative turns and factors, are along the view's axes: x right, y into the depth, z up. */
TSRN_API void Tsrn_Edit_Local_World_Axis_Switch(int viewAxes);
/** Whether the OpenGL view draws the faces of the edit layer, or of the others, as at first. Also for outlines. */
TSRN_API void Tsrn_Edit_Pick_Solid_Wire(int solid);
TSRN_API void Tsrn_Edit_Other_Solid_Wire(int solid);

/* Picking, in all three tools. */

/** A click picks a vertex, as at the start of each tool. */
TSRN_API int Tsrn_Edit_Pick_Vertex(void);
/** A click picks a vertex, and dragging moves the selection: along x and z, or with the right button added x and y. */
TSRN_API int Tsrn_Edit_Drag_Vertex(void);
/** Two clicks pick the ends of an edge. */
TSRN_API int Tsrn_Edit_Pick_Edge(void);
/**
 * Switches between picking by a click and by dragging a rectangle. Returns 1 for the rectangle. With TSRN_PICK_FIRST
 * that picks only the nearest of its vertices; the other modes take them all.
 */
TSRN_API int Tsrn_Edit_Drag_Box(void);
/** Adds all vertices of the picked vertex's mesh, outline or cloud to the selection. */
TSRN_API void Tsrn_Edit_Pick_All_Vertices(void);

/** What a click does with the vertex that it hits. While nothing is selected, only the first mode picks. */
enum {
    TSRN_PICK_FIRST = 0,       /**< The vertex starts a new selection, and is the picked vertex. */
    TSRN_PICK_CONNECT = 1,     /**< It is added if an edge joins it to a selected one. */
    TSRN_PICK_ANYWHERE = 2,    /**< It is added. */
    TSRN_PICK_ERASE = 3,       /**< It leaves the selection, unless it is the picked vertex. */
    TSRN_PICK_CLEAR_ALL = 4,   /**< The next click starts a new selection, in the mode TSRN_PICK_FIRST. */
    TSRN_PICK_SWITCH_FIRST = 5 /**< As TSRN_PICK_CONNECT, and it becomes the picked vertex. */
};
/** -1 outside the tools. */
TSRN_API int Tsrn_Edit_Get_Pick_Mode(void);
TSRN_API void Tsrn_Edit_Set_Pick_Mode(int mode);

/* Changing the selection's vertices, in all three tools. */

/** The picked vertex. Setting it moves the whole selection. */
TSRN_API int Tsrn_Edit_Get_Vertex(double* x, double* y, double* z);
TSRN_API int Tsrn_Edit_Set_Vertex(double x, double y, double z);
TSRN_API int Tsrn_Edit_Move_Vertex(double dx, double dy, double dz);

/**
 * Mirror the whole mesh, outline or cloud about the picked vertex; in the bevel tool, the profile about the origin.
 * Only the vertices move, so a mesh ends up inside out. Along z only in the vertex tool.
 */
TSRN_API void Tsrn_Edit_Mirror_Image_Flip_X(void);
TSRN_API void Tsrn_Edit_Mirror_Image_Flip_Y(void);
TSRN_API void Tsrn_Edit_Mirror_Image_Flip_Z(void);

/** Puts a vertex in the middle of the picked edge, and cuts the faces on it in two. */
TSRN_API void Tsrn_Edit_Divide_Edge(void);
/** Drops the vertices at which the unfilled outline last picked hardly turns. Only in a model made from outlines. */
TSRN_API void Tsrn_Edit_Reduce_Vertices(void);

/*
 * A rotation, a scaling and a snap are opened on the selection, worked on, and closed by Okay or by Cancel, which puts
 * the vertices back. While one is open, no other opens and nothing is picked. With `relative`, values add to the last.
 * Okay has the normals at the selected vertices follow a rotation or a scaling; other moves leave normals as they are.
 */

/** About the picked vertex, in degrees, clockwise seen from the positive end of each axis: z first, then x, then y. */
TSRN_API int Tsrn_Edit_Rotate_Group(void);
TSRN_API void Tsrn_Edit_SetRotateAngles(int relative, double x, double y, double z);
TSRN_API void Tsrn_Edit_GetRotateAngles(double* x, double* y, double* z);
TSRN_API int Tsrn_Edit_Rotate_Okay(void);
TSRN_API int Tsrn_Edit_Rotate_Cancel(void);

/** About the picked vertex. A negative factor counts as 0.001. */
TSRN_API int Tsrn_Edit_Scale_Group(void);
TSRN_API void Tsrn_Edit_SetScaleFactors(int relative, double x, double y, double z);
TSRN_API void Tsrn_Edit_GetScaleFactors(double* x, double* y, double* z);
TSRN_API int Tsrn_Edit_Scale_Okay(void);
TSRN_API int Tsrn_Edit_Scale_Cancel(void);

/**
 * A click on a vertex of any layer puts the picked vertex there. See TSRN_OPTION_SNAP_RIGIDLY and
 * TSRN_OPTION_SNAP_TO_SURFACE.
 */
TSRN_API int Tsrn_Edit_Vertex_Snap(void);
/** Marks the vertices of the other layers too. */
TSRN_API void Tsrn_Edit_Snap_Show_Other(void);
TSRN_API int Tsrn_Edit_Snap_Okay(void);
TSRN_API int Tsrn_Edit_Snap_Cancel(void);

/* The bevel tool and the outline tool. */

/** Starts the bevel tool, for a model that was extruded from outlines, a drawing, a picture or text. */
TSRN_API int Tsrn_Extrude_Mouse(void);
TSRN_API void Tsrn_Edit_Switch_Bevels_Outlines(void);
/**
 * Ends either tool, and replaces the geometry of the extruded layers by the outlines extruded anew: what has been done
 * to the solids since, such as a move or a scaling, is undone. Layers from other files or from the host stay. Where an
 * outline is too narrow for a bevel, the bevel is steeper, so that its sides do not cross.
 */
TSRN_API int Tsrn_Edit_Extrude_Now(void);

TSRN_API void Tsrn_Edit_Display_Grid(int show, double spacing);
/** While the grid is shown: new and dragged vertices go to its nearest point. */
TSRN_API void Tsrn_Edit_Snap_To_Grid(int on);
/** A click picks a vertex of an open outline, and each further click adds one after it, until Ctrl + Space. */
TSRN_API int Tsrn_Edit_New_Edge(void);
/** Deletes the selected vertices of an unfilled outline. A profile keeps two, and an outline three. */
TSRN_API void Tsrn_Edit_Delete_Vertex(void);

/** Outline tool: removes the picked edge of a closed outline, which then extrudes to walls without caps. */
TSRN_API void Tsrn_Edit_Open_Outline(void);
/** Outline tool: joins the ends of the open outline on which a vertex is picked. */
TSRN_API void Tsrn_Edit_Close_Outline(void);

/* The bevel tool alone. It works on one bevel set: at first the default one, which shapes all layers without their own.
 */

enum { TSRN_BEVEL_UPPER = 0, TSRN_BEVEL_LOWER = 1 };

/** Chooses the profile that the mouse edits. */
TSRN_API void Tsrn_Edit_Upper_Lower_Switch(int lower);
/** The number of steps of a profile, or -1. */
TSRN_API int Tsrn_Edit_Get_Bevel_Count(int which);
TSRN_API int Tsrn_Edit_Get_Bevel(int which, int index, double* dx, double* dy);
/** An index equal to the count adds a step. Later vertices stay where they are, so the next step changes too. */
TSRN_API int Tsrn_Edit_Set_Bevel(int which, int index, double dx, double dy);
TSRN_API int Tsrn_Edit_Clear_Bevels(int which);
/** Makes the edited profile start from its other end. */
TSRN_API void Tsrn_Edit_Move_Bevel_Zero(void);

/** Which parts the solids get. A profile is only used while its flag is set. */
enum {
    TSRN_EXTRUDE_TOP_CAP = 0,
    TSRN_EXTRUDE_UPPER_BEVEL = 1,
    TSRN_EXTRUDE_BOTTOM_CAP = 2,
    TSRN_EXTRUDE_LOWER_BEVEL = 3
};
/** 0 or 1; -1 for a bad index or outside the tool. */
TSRN_API int Tsrn_Edit_Get_Extrude_Flag(int index);
TSRN_API void Tsrn_Edit_Set_Extrude_Flag(int index, int value);
/** The parts of a solid go on layers that end in "-up1", "-up2", "-low1", "-low2" and "-bottom". -1 outside the tool.
 */
TSRN_API int Tsrn_Edit_Get_Divide_Flag(void);
TSRN_API void Tsrn_Edit_Set_Divide_Flag(int value);

/**
 * Gives each layer of a model with two or more a set of its own: a copy of the default one. Then choose one of
 * them: the tool still works on the default set, which shapes none of these layers any more.
 */
TSRN_API int Tsrn_Edit_Make_Bevel_Sets(void);
TSRN_API int Tsrn_Edit_Select_Bevel_Set(const char* layerName);

/**
 * Goes to the outline tool, for the user to pick a vertex. Okay returns with that outline as a ghost, which is shown
 * beside the profiles, that vertex at the origin, to judge their size by.
 */
TSRN_API int Tsrn_Edit_Pick_Ghost_Outline(void);
TSRN_API int Tsrn_Edit_Pick_Ghost_Okay(void);
TSRN_API int Tsrn_Edit_Pick_Ghost_Cancel(void);
TSRN_API void Tsrn_Edit_Use_Ghost_Outline(int on);

#endif
