/*
 * The software view, which draws the model while OpenGL is off. It needs no display: Tsrn_Size sets the picture's size
 * and Tsrn_Write with TSRN_WRITE_BMP saves it.
 *
 * It shows a wireframe in the colours of the layers' DXF pens. The calls below paint it otherwise, once: whatever
 * redraws the view returns it to the wireframe. It has 256 colours and no textures, transparency, vertex colours,
 * smooth shading, lights or field of view. The calls do nothing for a landscape or while an edit tool is active,
 * and the two paints do nothing while OpenGL is on.
 */
#ifndef TSRN_SOFTWARE_VIEW_H
#define TSRN_SOFTWARE_VIEW_H

#include "tsrn/api.h"

/** Redraws the view; in the software view, as a wireframe. */
TSRN_API void Tsrn_DrawWireframe(void);

/** Paints the faces in shades of their pens, with hidden surfaces removed. Option 42 outlines them. */
TSRN_API void Tsrn_PaintSolid(void);

/** Paints the faces in shades of grey, with hidden surfaces removed. Option 43, on at first, outlines them. */
TSRN_API void Tsrn_PaintShaded(void);

/** Chooses what is drawn while the model is dragged: its edges, or with 0 the boxes around its layers. */
TSRN_API void Tsrn_UseWireframe(int flag);

/** Switches the plane indicator, option 50, on or off: the axes at the view point, shown while the model is dragged. */
TSRN_API void Tsrn_PlaneIndicator(int flag);

#endif
