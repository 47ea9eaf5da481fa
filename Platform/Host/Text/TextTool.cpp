// Texts that a click or a selected shape begins.
#include "Platform/Host/Objects/Model.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editing.h"

namespace {

constexpr FixedRect kNewFrame{0, 0, 12 * kFixedOne, 100 * kFixedOne};

ObjectRef NewText(const FixedRect& frame) {
    const ObjectRef object = host->NewObject();
    if (object == kNoObject) return object;
    host->SetObjectKind(kObjKindText, object);
    host->SetObjectFrame(object, &frame);
    if (host->InsertObject(object) == 0) return object;
    host->DisposeObject(object);
    return kNoObject;
}

// The topmost text at a point of the page.
ObjectRef TextAt(ZVFixedPoint point) {
    ObjectRef found = kNoObject;
    for (const PageLayer& shown : CurrentDocument()->currentPage->layers) {
        if (!shown.isVisible || shown.layer->isLocked) continue;
        for (const Object& object : shown.layer->objects) {
            const FixedRect bounds = PlacedBounds(object);
            if (object.header.kind == kObjKindText && host->PointInFixedRect(&point, &bounds))
                found = object.reference;
        }
    }
    return found;
}

void TextToolClick(ShortPoint viewPoint, int32_t) {
    if (!CurrentDocument()) return;
    const ZVFixedPoint point = host->ViewToDocumentPoint(viewPoint);
    const ObjectRef text = TextAt(point);
    if (text != kNoObject) {
        EditText(text);
        return;
    }
    FixedRect frame = kNewFrame;
    host->OffsetFixedRect(&frame, point.h, point.v);
    if (NewText(frame) != kNoObject) hostGlobals->currentView->text->fitsWidth = 1;
}

int32_t TypeIntoSelection(int32_t, int32_t, int32_t count, const char* text, int32_t) {
    if (host->CountMembers(kSelection) != 1) return 0;
    FixedRect frame;
    host->GetObjectPlacedBounds(host->GetMember(kSelection, 0), &frame);
    if (NewText(frame) == kNoObject) return 0;
    host->InsertText(text, count, nullptr);
    host->RelayoutText(nullptr);
    return 1;
}

} // namespace

void BuildTextTool(TextProcs& procs) {
    procs.TextToolClick = TextToolClick;
    procs.TypeIntoSelection = TypeIntoSelection;
}
