/*
 * One variable for each of the library's dialogs.
 *
 * They are there for programs that name them when they link. The library makes and owns its dialogs itself: it never
 * reads or sets these variables, so each is null, also while its dialog is open.
 */
#ifndef TSRN_DIALOGS_H
#define TSRN_DIALOGS_H

#include "tsrn/api.h"

/* NOLINTBEGIN(bugprone-reserved-identifier,readability-identifier-naming) */
TSRN_DATA void* _ArcInfoAsciiDialog; /**< The options of reading an ArcInfo ASCII grid. */
TSRN_DATA void* _AsciiDemDialog;     /**< The options of reading an ASCII elevation grid. */
TSRN_DATA void* _BinaryDemDialog;    /**< The options of reading a raw binary elevation grid. */
TSRN_DATA void* _BitmapTo3dDialog;   /**< The options of turning a picture into solids. */
TSRN_DATA void* _CreateUVDialog;     /**< The Create-UV window. */
TSRN_DATA void* _DemIntervalDialog;  /**< The interval of contour lines in a DXF file. */
TSRN_DATA void* _DemMapDialog;       /**< The options of writing a contour map. */
TSRN_DATA void* _DemMultDialog;      /**< The heights of a contour map that is read as terrain. */
TSRN_DATA void* _DemStepDialog;      /**< The step at which a landscape is written. */
TSRN_DATA void* _DxfOutDialog;       /**< The options of writing DXF. */
TSRN_DATA void* _Gtopo30Dialog;      /**< The options of reading GTOPO30 and SRTM30 tiles. */
TSRN_DATA void* _InMsgDialog;        /**< A message window that is never shown. */
TSRN_DATA void* _LayerTreeDialog;    /**< The layer tree, which is never shown. */
TSRN_DATA void* _MicrodemDialog;     /**< The options of reading a large MicroDEM file. */
TSRN_DATA void* _MsgBoxDialog;       /**< The library's own message box. */
TSRN_DATA void* _OglLightsDialog;    /**< The lights and materials window. */
TSRN_DATA void* _XyzDialog;          /**< The options of reading XYZ points. */
/* NOLINTEND(bugprone-reserved-identifier,readability-identifier-naming) */

#endif
