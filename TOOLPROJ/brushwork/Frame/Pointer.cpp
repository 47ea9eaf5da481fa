#include "TOOLPROJ/brushwork/Frame/Pointer.h"

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/brushwork/Brushes/Matrix3.h"
#include "TOOLPROJ/brushwork/Brushes/Outline.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>

namespace {
constexpr int32_t kPreciseCursorId = 3332;

// 0 unless there is one and exactly its keys are held.
ListenerRef WantedTarget() {
    return host->GetModifierKeys() == (kAlternateKey | kOptionKey) ? ModuleData().targetTool : ListenerRef();
}

ToolPointer PointerAt(Fixed h, Fixed v) {
    return {h, v, host->GetModifierKeys(), 0, {v, h}, kNoObject, host->DocumentToViewPoint({v, h})};
}

bool SendPointer(ListenerRef tool, uint32_t message, ToolPointer pointer) {
    return tool && host->SendToolMessage(tool, message, &pointer);
}

bool IsChosenToolWithoutOutline(const PaintModuleData& module) {
    const ListenerRef tool = host->GetCurrentTool();
    const ListenerRef* list = module.toolList;
    return list && std::count(list, list + module.toolCount, tool) &&
           ToolData(tool).Row().Has(kNeverShowsOutline);
}
} // namespace

PaintCursor GetPaintCursorKind() {
    const PaintModuleData& module = ModuleData();
    if (module.paintCursorKind != kPaintCursorBrush || !host->GetCurrentTool()) return module.paintCursorKind;
    if (IsChosenToolWithoutOutline(module)) return kPaintCursorPrecise;
    return module.cursorOverride ? PaintCursor(module.cursorOverride) : kPaintCursorBrush;
}

void SetPaintCursor(const PaintTool& row) {
    const PaintCursor kind = row.Has(kHasNoCursor) ? kPaintCursorPrecise : GetPaintCursorKind();
    if (kind != kPaintCursorBrush)
        host->SetModuleCursor(moduleInstance, kind == kPaintCursorTool ? row.resource : kPreciseCursorId);
}

bool SendToolMessageAtPointer(const ToolPointer& pointer) {
    return SendPointer(WantedTarget(), kMsgToolAdjustCursor, pointer);
}

bool SendToolMessageAtMouse(ListenerRef tool) {
    ZVFixedPoint mouse;
    host->GetMouseDocumentPosition(&mouse, false);
    if (GetPaintCursorKind() == kPaintCursorBrush) SetOutlineEnabled(true);
    return SendPointer(tool, kMsgToolAdjustCursor, PointerAt(mouse.h, mouse.v));
}

bool SendToolPositionMessage(const ToolPointer& pointer, bool asPress) {
    RedrawBrushOutline();
    const OnExit redraw(RedrawBrushOutline);
    return SendPointer(WantedTarget(), asPress ? kMsgToolMouseDown : kMsgToolContextClick, pointer);
}

bool ForwardClickToTarget(const ToolKey& key) {
    const ListenerRef target = WantedTarget();
    if (!target || key.code != kCodeAlt) return false;
    if (GetPaintCursorKind() == kPaintCursorBrush) SetOutlineEnabled(false);
    return SendPointer(target, kMsgToolAdjustCursor, PointerAt(key.h, key.v));
}

InvertingPen::InvertingPen()
    : context(hostGlobals->currentView->objectProcs->BeginViewDrawing()),
      penBefore(SelectObject(context, GetStockObject(WHITE_PEN))), modeBefore(SetROP2(context, R2_XORPEN)) {}

InvertingPen::~InvertingPen() {
    SetROP2(context, modeBefore);
    SelectObject(context, penBefore);
    hostGlobals->currentView->objectProcs->EndViewDrawing();
}

void InvertingPen::DrawLine(POINT from, POINT to) const {
    MoveToEx(context, from.x, from.y, nullptr);
    LineTo(context, to.x, to.y);
}

POINT DocumentToViewPixel(const ImageDocInfo& info, double x, double y) {
    const DoublePoint point = TransformPointByMatrix({x, y}, std::to_array(info.documentToView));
    const auto pixel = [](double place) { return LONG(std::clamp<double>(place, INT16_MIN, INT16_MAX)); };
    return {pixel(point.x), pixel(point.y)};
}
