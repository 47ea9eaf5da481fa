// Objects: some are entities of their own, the others are drawn by the host.
#include "Core/API/Objects.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Shapes.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <cstdlib>

namespace {
constexpr Status kNoBlockOfGroup = -24681;

const ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

void WriteDxfCircle(const FixedRect& bounds) {
    const Fixed radius = (bounds.bottom - bounds.top) / 2;
    StartDxfEntity("CIRCLE");
    PutText(6, GetDxfLineTypeName());
    PutInteger(62, GetPenColorIndex(Settings().pen.color));
    PutPagePoint(0, {bounds.top + radius, bounds.left + radius});
    PutLength(40, radius);
}

// Whether the object is a circle that was written as such. Its fill is drawn like any other.
bool WriteAsCircle(ObjectRef object, int32_t kind) {
    if (Settings().hasMatrix) return false;
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    const Fixed difference = (bounds.right - bounds.left) - (bounds.bottom - bounds.top);
    dxfWriter.isClosed = std::abs(difference) > kDxfPrecision;
    if (dxfWriter.isClosed || !dxfWriter.options.circlesAsCircles || !HasDxfOutline(kind) ||
        DxfOutlineTest(true))
        return false;
    if (kind & kDrawFill) host->DrawObjectWithFlags(kind & ~kDrawFrame, object);
    WriteDxfCircle(bounds);
    return true;
}

bool HasPictures(ObjectRef object) {
    if (host->GetObjectKind(object) != kObjKindGroup) return host->IsRasterObject(object);
    for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
        if (HasPictures(host->GetMember(object, i))) return true;
    return false;
}
} // namespace

void StartDxfEntity(std::string_view kind) {
    WriteWaitingText();
    PutText(0, kind);
    PutText(8, dxfWriter.layerName);
}

void WriteDxfObject(ObjectRef object, int32_t kind) {
    dxfWriter.isClosed = false;
    const int16_t objectKind = host->GetObjectKind(object);
    if (objectKind == kObjKindGroup) {
        WriteGroupInsert(object);
        return;
    }
    if (objectKind == kObjKindOval && WriteAsCircle(object, kind)) return;
    if (objectKind == kObjKindRoundRect) dxfWriter.isClosed = true;
    if (host->IsRasterObject(object)) {
        NoteColored(object);
        dxfWriter.lacksPictures = true;
        return;
    }
    const bool isText = objectKind == kObjKindText;
    hostGlobals->textDrawingFlag = isText;
    host->DrawObjectWithFlags(isText ? kind & ~kDrawFrame : kind, object);
    hostGlobals->textDrawingFlag = 0;
}

void DrawDxfObject(ObjectRef object) {
    if (host->GetClipPathObject(object) != kNoObject) {
        dxfWriter.lacksPictures |= HasPictures(object);
        if (!host->IsRasterObject(object)) host->DrawObject(object); // which sends the clip, too
    } else {
        const ObjectDrawProcs& procs = *hostGlobals->currentView->objectProcs;
        ObjectDrawState state;
        if (const int32_t kind = procs.BeginObjectDrawing(object, &state)) WriteDxfObject(object, kind);
        procs.EndObjectDrawing(kDrawFrame, object, &state);
    }
    WriteWaitingText();
}

void WriteGroupBlock(ObjectRef group) {
    if (host->GetClipPathObject(group) != kNoObject) return NoteColored(group); // it stands where it is drawn
    const int32_t count = host->CountMembers(group);
    // The blocks that it inserts come before it.
    for (int32_t i = 0; i < count && !HasFailed(); ++i) WriteBlockIfGroup(host->GetMember(group, i));

    const auto number = int32_t(dxfWriter.groupBlocks.size()) + 1;
    dxfWriter.groupBlocks.emplace(group.value, number);
    StartDxfEntity("BLOCK");
    PutText(2, "Group" + std::to_string(number));
    PutInteger(70, 0);
    PutOrigin();
    for (int32_t i = 0; i < count && !HasFailed(); ++i) DrawDxfObject(host->GetMember(group, i));
    StartDxfEntity("ENDBLK");
}

void WriteBlockIfGroup(ObjectRef object) {
    (host->GetObjectKind(object) == kObjKindGroup ? WriteGroupBlock : NoteColored)(object);
}

void WriteGroupInsert(ObjectRef group) {
    NoteColored(group);
    StartDxfEntity("INSERT");
    const auto block = dxfWriter.groupBlocks.find(group.value);
    if (block == dxfWriter.groupBlocks.end()) {
        Fail(kNoBlockOfGroup);
        return;
    }
    PutText(2, "Group" + std::to_string(block->second));
    PutOrigin();
}
