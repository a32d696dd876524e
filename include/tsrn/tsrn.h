/*
 * Tsrn reads 3D, CAD and terrain files into one model, edits it, shows it and writes it out again.
 *
 * This header includes the whole interface; each of the headers below documents one family of calls.
 *
 * What holds for every call:
 *  - There is one library instance and one model per process. Make all calls from one thread; a program with windows
 *    makes them from its GUI thread.
 *  - Before Tsrn_Start and after Tsrn_Stop a call does nothing and returns its failure value, which is 0 unless its
 *    description names another.
 *  - So it is while a modal dialog, file chooser or message box of the library waits for its answer, when the host's
 *    timers and event handlers may still run. Only the calls of tsrn/window.h, Tsrn_ReadFlag, TsrnHost_SetNotify and
 *    those that stop a turning camera work then. Notifications, a new size of the view, its turning and its redraws by
 *    OpenGL wait until the dialog has closed.
 *  - While it holds a file of 4 MiB or more, the library handles SIGBUS, so that a file shortened by another program
 *    fails the read and does not end the process. Any other SIGBUS is passed on to the host's handler.
 *  - When memory runs out, a call returns its failure value and the next call works. A write leaves no file. A call
 *    that was rebuilding the model leaves it as it was, as it should become, or empty (Tsrn_LayerCount is then 0), but
 *    never a part of it. Tsrn_Clear and Tsrn_Stop need no memory.
 *  - A read or write that cannot open one of its files for lack of descriptors fails. With fewer than 16 descriptors or
 *    64 MiB of address space to spare, neither the first window nor OpenGL is started; a later call tries again.
 *  - Where no graphics card draws, OpenGL starts a thread for each core. A process that may not start so many, or has
 *    too little address space for them (2 GB do for 8 cores), can hang or crash there. With LP_NUM_THREADS=0 in its
 *    environment from the start, no thread and 500 MB are enough for a picture of a small model.
 *  - Once a window or OpenGL was used, the child of a fork may only call exec or _exit: both have threads and
 *    connections that a child cannot use.
 *  - Texts and paths are NUL-terminated bytes. Arrays belong to the caller.
 */
#ifndef TSRN_TSRN_H
#define TSRN_TSRN_H

#include "tsrn/api.h"
#include "tsrn/billboards.h"
#include "tsrn/camera.h"
#include "tsrn/dialogs.h"
#include "tsrn/editing.h"
#include "tsrn/face_attributes.h"
#include "tsrn/files.h"
#include "tsrn/formats.h"
#include "tsrn/geometry.h"
#include "tsrn/host.h"
#include "tsrn/indexed_arrays.h"
#include "tsrn/kml.h"
#include "tsrn/layers.h"
#include "tsrn/lifecycle.h"
#include "tsrn/materials.h"
#include "tsrn/measuring.h"
#include "tsrn/opengl_view.h"
#include "tsrn/operations.h"
#include "tsrn/options.h"
#include "tsrn/outlines.h"
#include "tsrn/pseudo2d.h"
#include "tsrn/reduction.h"
#include "tsrn/roaming.h"
#include "tsrn/settings.h"
#include "tsrn/software_view.h"
#include "tsrn/terrain.h"
#include "tsrn/text.h"
#include "tsrn/textures.h"
#include "tsrn/transforms.h"
#include "tsrn/uv_mapping.h"
#include "tsrn/window.h"

#endif
