/*
 * Billboards: pictures in the scene of the OpenGL view, drawn with TSRN_OPTION_VIEW_SHOW_BILLBOARDS. They outlast a
 * clear or a read, and are not saved in files. With TSRN_OPTION_MOUSE_PICK_MEASURES a click selects one, and the host
 * is notified.
 *
 * A billboard is found by its index or, when that is negative, by its id in any letter case. Ids are cut to 79
 * characters, and a buffer for one has room for 80. Points are three doubles in the axis order of
 * TSRN_OPTION_AXIS_ORDER. Unless said otherwise a call returns 1, or 0 when nothing is found or a pointer is null.
 *
 * An image is rows from the top down, of blue, green and red bytes, each row padded to a multiple of 4 bytes; with
 * `is32Bit` each pixel also has an alpha byte. Its sides are at most 23170. The getters do not write the padding.
 */
#ifndef TSRN_BILLBOARDS_H
#define TSRN_BILLBOARDS_H

#include "tsrn/api.h"

/** The pivot types: which point of the picture lies at the billboard's position. Any other value counts as the first.
 */
enum {
    TSRN_PIVOT_CENTER = 0,
    TSRN_PIVOT_BOTTOM_LEFT = 1,
    TSRN_PIVOT_BOTTOM = 2,
    TSRN_PIVOT_BOTTOM_RIGHT = 3,
    TSRN_PIVOT_TOP_LEFT = 4,
    TSRN_PIVOT_TOP = 5,
    TSRN_PIVOT_TOP_RIGHT = 6,
    TSRN_PIVOT_LEFT = 7,
    TSRN_PIVOT_RIGHT = 8
};

/**
 * Adds a billboard after the others. Returns 1, not its index.
 * @param isStatic 0: it faces the viewer. Otherwise it stands in the model's x-z plane, turned by `angles` (degrees
 *        about x, y and z; z is applied first, then x, then y).
 * @param oglReplace Not 0: the picture is not lit.
 * @param type Only kept for the host.
 * @param lineWidth Of the leader line from `basePoint` to `position`; 0 for none.
 * @param height In the model's units, above 0. The width follows from the image's shape.
 */
TSRN_API int Tsrn_Measure_Billboard_Add_Item(const char* id, const unsigned char* image, int imageWidth,
                                             int imageHeight, int is32Bit, int pivotType, int isStatic, int visible,
                                             int oglReplace, int type, const float* lineColor, float lineWidth,
                                             double height, const double* basePoint, const double* position,
                                             const double* angles);
/** The old image stays when `image` is null or its size is refused. */
TSRN_API int Tsrn_Measure_Billboard_Replace_Item(int index, const char* id, const char* newId,
                                                 const unsigned char* image, int imageWidth, int imageHeight,
                                                 int is32Bit, int pivotType, int isStatic, int visible, int oglReplace,
                                                 int type, const float* lineColor, float lineWidth, double height,
                                                 const double* basePoint, const double* position, const double* angles);
/** With a null `image` its size is given as 0. Returns 1, or -1 on any failure, too small a buffer included. */
TSRN_API int Tsrn_Measure_Billboard_Get_Item(int index, char* id, unsigned char* image, int imageBytes, int* imageWidth,
                                             int* imageHeight, int* is32Bit, int* pivotType, int* isStatic,
                                             int* visible, int* oglReplace, int* type, float* lineColor,
                                             float* lineWidth, double* height, double* basePoint, double* position,
                                             double* angles);
TSRN_API int Tsrn_Measure_Billboard_Delete_Item(int index, const char* id);
TSRN_API int Tsrn_Measure_Billboard_Delete_All(void);
TSRN_API int Tsrn_Measure_Billboard_Get_Count(void);

TSRN_API int Tsrn_Measure_Billboard_Get_Image_Size(int index, const char* id, int* width, int* height, int* is32Bit);
/** Returns 0, writing nothing, when the image needs more than `imageBytes`. */
TSRN_API int Tsrn_Measure_Billboard_Get_Image(int index, const char* id, unsigned char* image, int imageBytes);
TSRN_API int Tsrn_Measure_Billboard_Set_Image(int index, const char* id, const unsigned char* image, int width,
                                              int height, int is32Bit);

/* One value at a time, each as in Tsrn_Measure_Billboard_Add_Item; but a height of 0 or less is not refused. */
TSRN_API int Tsrn_Measure_Billboard_Get_ID(int index, char* id);
TSRN_API int Tsrn_Measure_Billboard_Set_ID(int index, const char* id);
TSRN_API int Tsrn_Measure_Billboard_Get_Height(int index, const char* id, double* height);
TSRN_API int Tsrn_Measure_Billboard_Set_Height(int index, const char* id, double height);
TSRN_API int Tsrn_Measure_Billboard_Get_Line(int index, const char* id, float* color, float* width);
TSRN_API int Tsrn_Measure_Billboard_Set_Line(int index, const char* id, const float* color, float width);
TSRN_API int Tsrn_Measure_Billboard_Get_OglReplace(int index, const char* id, int* oglReplace);
TSRN_API int Tsrn_Measure_Billboard_Set_OglReplace(int index, const char* id, int oglReplace);
TSRN_API int Tsrn_Measure_Billboard_Get_Pivot_Type(int index, const char* id, int* pivotType);
TSRN_API int Tsrn_Measure_Billboard_Set_Pivot_Type(int index, const char* id, int pivotType);
TSRN_API int Tsrn_Measure_Billboard_Get_Pivot(int index, const char* id, double* basePoint, double* position);
TSRN_API int Tsrn_Measure_Billboard_Set_Pivot(int index, const char* id, const double* basePoint,
                                              const double* position);
TSRN_API int Tsrn_Measure_Billboard_Get_Static(int index, const char* id, int* isStatic);
TSRN_API int Tsrn_Measure_Billboard_Set_Static(int index, const char* id, int isStatic);
TSRN_API int Tsrn_Measure_Billboard_Get_Static_Angles(int index, const char* id, double* angles);
TSRN_API int Tsrn_Measure_Billboard_Set_Static_Angles(int index, const char* id, const double* angles);
TSRN_API int Tsrn_Measure_Billboard_Get_Type(int index, const char* id, int* type);
TSRN_API int Tsrn_Measure_Billboard_Set_Type(int index, const char* id, int type);
TSRN_API int Tsrn_Measure_Billboard_Get_Visible(int index, const char* id, int* visible);
TSRN_API int Tsrn_Measure_Billboard_Set_Visible_One(int index, const char* id, int visible);
TSRN_API int Tsrn_Measure_Billboard_Set_Visible_All(int visible);

/** The border round the selected billboard. */
TSRN_API int Tsrn_Measure_Billboard_Set_Selected_Color(const float* color);
TSRN_API int Tsrn_Measure_Billboard_Set_Selected_Width(float width);
TSRN_API int Tsrn_Measure_Billboard_Cancel_Selected(void);

#endif
