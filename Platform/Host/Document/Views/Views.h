#pragma once

#include "Core/API/Input.h"
#include "Core/API/Menus.h"
#include "Core/API/ObjectDrawing.h"
#include "Core/API/ObjectSelection.h"
#include "Core/API/Objects.h"
#include "Core/API/Offscreens.h"
#include "Core/API/Views.h"

// Operations that modules get too: Core/API/Views.h tells what they do.
ShortPoint DocumentToViewPoint(ZVFixedPoint point);
ZVFixedPoint ViewToDocumentPoint(ShortPoint point);
void DocumentToPixelRect(const FixedRect* rect, ShortRect* pixels);
void PixelToDocumentRect(const ShortRect* pixels, FixedRect* rect);
int32_t DocumentUnitsToPixels(Fixed width);
int32_t DocumentHeightToPixels(Fixed height);
Fixed PixelsToDocumentWidth(int32_t pixels);
Fixed PixelsToDocumentHeight(int32_t pixels);
uint8_t ViewPointsNear(ShortPoint first, ShortPoint second);
void DrawSelection(int32_t unused);
void MovePenTo(int16_t h, int16_t v);
void PortSetCaptureMode(int32_t on);
void PushDrawingPort(HDC context, int32_t keepsScale, int32_t resets);
void PopDrawingPort(int32_t unused);
ViewDrawProcs* BeginCustomDrawing();
void EndCustomDrawing();
Status BeginOffscreenDrawing();
void EndOffscreenDrawing(int32_t unused);
void DrawLineStyleSample(HDC context, const FixedRect* rect, AttributeRef lineStyle);
void DrawObjectWithFlags(int32_t kind, ObjectRef object);

// Operations that modules get too: Core/API/Menus.h tells what they do.
MenuRef PopUpMenuAt(MenuRef menu, const ShortPoint* viewPoint);

// Operations that modules get too: Core/API/Input.h tells what they do.
bool DetectDrag(const ShortPoint* screenPoint);
bool IsOptionKeyDown();
bool IsMouseButtonDown();
bool IsMouseStillDown();
void GetMouseViewPoint(ShortPoint* viewPoint);
bool IsConstrainKeyDown();

// Operations that modules get too: Core/API/ObjectDrawing.h tells what they do.
void DrawObject(ObjectRef object);

// Operations that modules get too: Core/API/Offscreens.h tells what they do.
Status NewOffscreen(const FixedRect* frame, int32_t depth, OffscreenRef* offscreen);
bool LockOffscreen(OffscreenRef offscreen);
void UnlockOffscreen(OffscreenRef offscreen);
void GetOffscreenPixelMap(OffscreenRef offscreen, PSPixelMap* pixels);
void DisposeOffscreen(OffscreenRef offscreen);

// Operations that modules get too: Core/API/Objects.h tells what they do.
ObjectRef ConvertToPaths(ObjectRef object);
Status ExpandToolObject(ObjectRef object, ObjectRef* plain);

// The picture that is seen there, also in a group and through the clear ground of others; else what lies on
// top.
ObjectRef FindPictureAtPoint(ShortPoint viewPoint);

// Operations that modules get too: Core/API/ObjectSelection.h tells what they do.
ObjectRef FindObjectAtPoint(ShortPoint viewPoint);
int16_t HitTestObjectHandles(ObjectRef object, ShortPoint viewPoint);
