// Dragging a fill out of a dialog or palette onto an object.
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"

#include <cstring>

// A tracker may take a plain colour for itself.
static bool OfferColor(const FillDrag& drag, ShortPoint viewPoint) {
    if (drag.owner != kFillColor) return false;
    TrackerColorDropParams drop{viewPoint, kFillColor, {}, false};
    std::memcpy(&drop.color, drag.fill, sizeof drop.color);
    OfferToTrackers(kMsgTrackerColorDrop, &drop);
    return drop.wasTaken;
}

void BeginFillDrag(const FillDrag* drag) {
    ShortPoint point;
    while (IsMouseStillDown()) GetMouseViewPoint(&point);
    GetMouseViewPoint(&point);
    ShortRect view;
    GetViewRect(&view);
    if (!PointInRect(point, &view) || OfferColor(*drag, point)) return;
    const ObjectRef object = FindObjectAtPoint(point);
    if (object == kNoObject || IsObjectEditLocked(object)) return;
    EndTrackers();
    const bool forPen = IsPenColorTarget();
    const AttributeRef paint = NewFill(drag->owner, drag->fill, drag->size, drag->name);
    ObjectList* const list = NewObjectList();
    AddToObjectList(list, object);
    Change(forPen ? "Pen Ink" : "Fill Ink", [&] {
        ApplyObjectOperation(forPen ? kOperationPen : kOperationFill, list);
        GivePaint(object, paint, forPen);
    });
    DisposeObjectList(list);
    ReleaseAttribute(paint);
}

void BuildFillDrag(InputProcs& procs) {
    procs.BeginFillDrag = BeginFillDrag;
}
