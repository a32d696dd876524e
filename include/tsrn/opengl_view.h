/*
 * The OpenGL view, which draws the model lit and textured: in the window, or into memory with no display at all.
 * Its option reads 1 from the start, but only writing it starts OpenGL:
 *
 *     Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 1);
 *     Tsrn_Read(...);
 *     Tsrn_Save_Thumbnail_Image("model.png", 640, 480);
 *
 * TSRN_OPTION_VIEW_RENDER_MODE chooses what is drawn: 0 points, 1 a box for each layer, 2 white and 4 coloured wires,
 * 3 and 5 the same with hidden lines removed, 7 flat and 8 smooth shading, 6 and 9 the same with edges. Smooth shading
 * needs vertex normals, and a texture needs texture coordinates. The colours are entries of the colour map.
 *
 * The view has no shadows, antialiasing or texture filtering. It does not light vertex colours, or use a file's own
 * lights and cameras. Transparent layers are not sorted by depth: all faces that are turned away come first, then the
 * fronts, both in the order of the layers. A host may draw with OpenGL too: its current EGL or GLX context is current
 * again when a call returns.
 */
#ifndef TSRN_OPENGL_VIEW_H
#define TSRN_OPENGL_VIEW_H

#include "tsrn/api.h"

/** Draws the window again, if it is shown. Call it after changing lights, materials or the layers' output flags. */
TSRN_API void Tsrn_RenderOpenGLScene(void);

/**
 * Draws the view into `buffer`: width * height * 4 bytes of red, green, blue and alpha, bottom row first. Without a
 * model that is the background colour with alpha 0.
 *
 * Returns 1; 0 for bad arguments or while painting is suspended; -1 when OpenGL is off; -6 when nothing could be drawn,
 * because the size is too large (many drivers draw at most 4,096 pixels a side) or the model is not finished. Only with
 * 1 is the buffer written.
 */
TSRN_API int Tsrn_Get_OGL_Snapshot(unsigned char* buffer, int width, int height);

/**
 * Saves the view as a ".bmp", ".jpg" or ".png" file. OpenGL must have been started. Returns 1 when the file was
 * written; 0 without a model, and for a picture that is too large.
 *
 * A read fits the camera to the front view, where a cube's face touches the picture's edges. To see all of a model with
 * room around it, or of one that was turned since, whatever its angles, set the distance to size / (2 * sin(fov / 2)),
 * where size is the diagonal of Tsrn_GetObjectMinMax and fov the angle of Tsrn_GetCameraFieldOfView. A picture that is
 * higher than wide needs the distance multiplied by height / width.
 */
TSRN_API int Tsrn_Save_Thumbnail_Image(const char* path, int width, int height);

/** The largest side of a texture that OpenGL takes, and the limit in force; 0 until OpenGL has been started. */
TSRN_API int Tsrn_Get_GPU_Max_Texture_Size(void);
TSRN_API int Tsrn_Get_Max_Texture_Size(void);

/** Limits the sides of textures to 2 to the power of `exponent`, or with 0 to the largest. Returns the limit. */
TSRN_API int Tsrn_Set_Max_Texture_Size(int exponent);

/*
 * The lights. Their getters fill colours of 4 floats, and their setters take 3, each held within 0 to 1. All return 1,
 * or 0 for a bad argument and while OpenGL is off. A change shows in the next picture.
 */

/** At first (0.2, 0.2, 0.2). */
TSRN_API int Tsrn_Get_OGL_Global_Ambient_Light(float* rgba);
TSRN_API int Tsrn_Set_OGL_Global_Ambient_Light(const float* rgb);

/**
 * `light` is 0 to 7. They move with the viewer: `direction` is 3 floats within -1 to 1 that point at the light, with x
 * to the right, y up and z out of the screen. At first only light 0 is on, white, from (0, 0, 1).
 */
TSRN_API int Tsrn_Get_OGL_Directional_Light(int light, int* enabled, float* ambient, float* diffuse, float* specular,
                                            float* direction);
TSRN_API int Tsrn_Set_OGL_Directional_Light(int light, int enabled, const float* ambient, const float* diffuse,
                                            const float* specular, const float* direction);

/**
 * Opens the modeless dialog in which the user adjusts the lights, each layer's material, texture and vertex normals,
 * and the view's own colours. Changes take effect at once and cannot be undone. Does nothing for an empty model or a
 * landscape; clearing the model or merging its layers closes it. Opening it anew sets options 145 to 148 as option 142
 * asks.
 */
TSRN_API void Tsrn_OglLightsMaterials(void);

#endif
