/*
 * The view window and its status bar.
 *
 * The window has no frame. It starts hidden, 361 by 235 pixels, at the top left corner of the screen and on top of
 * other windows. A window handle is an X11 window id. With no display every call still works on the window's settings:
 * its size is that of a snapshot, and the status text can be read. See tsrn/host.h for who runs the event loop.
 *
 * When the X server goes away after the first window, Qt ends the whole process with exit status 1.
 */
#ifndef TSRN_WINDOW_H
#define TSRN_WINDOW_H

#include "tsrn/api.h"

/** Shows the window. */
TSRN_API void Tsrn_Show(void);

/** Hides the window. */
TSRN_API void Tsrn_Hide(void);

/**
 * Embeds the window in one of the host's; 0 sets it free again. Stop the library, or set the window free, before the
 * host's window is destroyed.
 * @return The parent afterwards, which is unchanged when the handle names no window or there is no display.
 */
TSRN_API uintptr_t Tsrn_SetParent(uintptr_t parent);

/** Keeps a window that is not embedded on top of the others (non-zero) or not (0). */
TSRN_API void Tsrn_FormStyle(int stayOnTop);

/** Sizes the window, and so the view, in pixels: at least 1, at most the screen (8192 with no display). */
TSRN_API void Tsrn_Size(int width, int height);

/** Moves the window's top left corner, within its parent or on the screen. */
TSRN_API void Tsrn_Position(int left, int top);

/** Sets the title that a task bar shows for the window. NULL and an empty text are ignored. */
TSRN_API void Tsrn_SetCaption(const char* caption);

/** These two are accepted and have no effect. */
TSRN_API void Tsrn_SetAppHandle(uintptr_t handle);
TSRN_API void Tsrn_Do_World_Rotation(int x, int y, int z);

/**
 * Shows the status bar, if it is hidden, centred at the foot of the window, where it stays. It tells how far long
 * operations have come. Once the library has a window, Escape aborts such an operation, with or without the bar.
 */
TSRN_API void Tsrn_Show_Statusbar(void);

/** Shows the status bar at this place in the window. Tsrn_Size then gives it the window's width. */
TSRN_API void Tsrn_StatusBar_Show(int left, int top, int width, int height);

/** Hides the status bar. The two are the same call. */
TSRN_API void Tsrn_Hide_Statusbar(void);
TSRN_API void Tsrn_StatusBar_Hide(void);

/** Sets the colour of the status text, as 0x00BBGGRR. */
TSRN_API void Tsrn_StatusBar_Set_Font_Color(int color);

/** Sets the face of the status text. NULL and an empty name are ignored. */
TSRN_API void Tsrn_StatusBar_Set_Font_Name(const char* name);

/** Sets the size of the status text in points; it starts at 10. */
TSRN_API void Tsrn_StatusBar_Set_Font_Size(int size);

/** Switches each style of the status text on (non-zero) or off (0). */
TSRN_API void Tsrn_StatusBar_Set_Font_Style(int bold, int italic, int underline, int strikeOut);

/** Copies the status text, cut to size - 1 bytes, and fills the rest of the buffer with zeros. `size` is at least 2. */
TSRN_API void Tsrn_StatusBar_Get_Text(char* buffer, int size);

/** Shows a text in the status bar; while that is hidden the text is dropped. NULL empties it. */
TSRN_API void Tsrn_StatusBar_Set_Text(const char* text);

#endif
