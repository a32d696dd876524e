/*
 * Gives storage to the global dialog pointers, which start out null. They are untyped, so code
 * that stores one and code that reads it must agree on what it points to.
 */
#include "tsrn/dialogs.h"

void* _ArcInfoAsciiDialog = nullptr;
void* _AsciiDemDialog = nullptr;
void* _BinaryDemDialog = nullptr;
void* _BitmapTo3dDialog = nullptr;
void* _CreateUVDialog = nullptr;
void* _DemIntervalDialog = nullptr;
void* _DemMapDialog = nullptr;
void* _DemMultDialog = nullptr;
void* _DemStepDialog = nullptr;
void* _DxfOutDialog = nullptr;
void* _Gtopo30Dialog = nullptr;
void* _InMsgDialog = nullptr;
void* _LayerTreeDialog = nullptr;
void* _MicrodemDialog = nullptr;
void* _MsgBoxDialog = nullptr;
void* _OglLightsDialog = nullptr;
void* _XyzDialog = nullptr;
