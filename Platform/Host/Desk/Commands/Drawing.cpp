#include "Platform/Host/Desk/Commands/Drawing.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/CurrentPaint.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Records.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <functional>

static void KeepNew(const char* name, ObjectRef object) {
    Change(name, [&] {
        RecordObjectCreation(object);
        NoteDocumentChange();
        RecalculateObject(object, true);
        SelectObjects({object});
    });
}

static void SetPoints(ObjectRef object, const std::vector<ZVFixedPoint>& points) {
    std::vector<uint8_t> data(PointListSize(int32_t(points.size())));
    auto* const list = reinterpret_cast<PointList*>(data.data());
    list->count = int32_t(points.size());
    std::ranges::copy(points, list->points);
    SetObjectPrivateData(object, list, int32_t(data.size()));
}

void DrawShape(int16_t kind, const std::vector<ZVFixedPoint>& points) {
    LeaveEditing();
    if (!MayDraw()) return;
    const ObjectRef object = NewObject();
    SetObjectKind(kind, object);
    if (kind == kObjKindPolygon || kind == kObjKindBezier) {
        SetPoints(object, points);
    } else {
        FixedRect frame{points[0].v, points[0].h, points[1].v, points[1].h};
        if (kind != kObjKindLine) PointsToFixedRect(&points[0], &points[1], &frame);
        SetObjectFrame(object, &frame);
    }
    KeepNew("Draw", object);
}

static void DrawTextWith(const char* name, ZVFixedPoint topLeft,
                         const std::function<void(TextRecord&)>& fill) {
    LeaveEditing();
    if (!MayDraw()) return;
    BeginQuietChange();
    const ObjectRef object = NewObject();
    SetObjectKind(kObjKindText, object);
    GiveTextDefaults(object);
    FixedRect frame{0, 0, 12 * kFixedOne, 100 * kFixedOne}; // until the text gives it its size
    OffsetFixedRect(&frame, topLeft.h, topLeft.v);
    SetObjectFrame(object, &frame);
    if (InsertObject(object) == 0) {
        hostGlobals->currentView->text->fitsWidth = 1;
        fill(*hostGlobals->currentView->text);
        RelayoutText(nullptr);
        LeaveTextEditing();
    }
    EndQuietChange();
    KeepNew(name, object);
}

void DrawText(ZVFixedPoint topLeft, std::u16string_view text) {
    DrawTextWith("Typing", topLeft, [&](TextRecord& record) { InsertLetters(record, text); });
}

void DrawCopiedText() {
    const Document& document = *CurrentDocument();
    const ZVFixedPoint margin{document.height / 10, document.width / 10};
    DrawTextWith("Paste", margin, [&](TextRecord& record) {
        PasteIntoTextRecord(&record);
        RelayoutText(nullptr);
        FixedRect frame = FrameOf(record);
        const Fixed most = document.width - 2 * margin.h;
        if (frame.right - frame.left <= most) return;
        record.fitsWidth = 0;
        frame.right = frame.left + most;
        SetFrame(record, frame);
    });
}
