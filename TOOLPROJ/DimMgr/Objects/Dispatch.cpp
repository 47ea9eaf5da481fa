// The module's entry, and the host's messages about dimensions.
#include "Core/API/Drawing.h"
#include "Core/API/ToolRequests.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Objects/Changes.h"
#include "TOOLPROJ/DimMgr/Objects/Drawing.h"
#include "TOOLPROJ/DimMgr/Objects/Emitting.h"
#include "TOOLPROJ/DimMgr/Records/Fonts.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Records/Standards.h"
#include "TOOLPROJ/DimMgr/Texts.h"
#include "TOOLPROJ/DimMgr/Tools/Run.h"

#include <cstdio>
#include <utility>

namespace measure {

namespace {

ListenerRef recalculation;

template <class T> T& Params() {
    return *static_cast<T*>(currentCall->params);
}

uint8_t RebuildImportedDimension(ListenerRef, void*, uint32_t message, void* params) {
    if (message != kMsgRecalculateDimension) return 0;
    auto& request = *static_cast<DimensionRequest*>(params);
    const std::optional<DimObjectRecord> record = RecordOf(request.object);
    if (record) RebuildDimension(request.object, *record);
    request.result = record ? kNoError : kBadParameter;
    return 1;
}

void Install() {
    EnsureUserStandards();
    const Block<DimModuleRecord> record = host->AllocateBlock(sizeof(DimModuleRecord), kMovableZeroed);
    if (!record) return;
    *record = DefaultModuleRecord();
    currentCall->privateData = record;
    if (!InstallTools()) return;
    recalculation = host->NewTracker(RebuildImportedDimension, 0);
    host->SubscribeListener(kMsgRecalculateDimension, recalculation);
}

void Uninstall() {
    host->DisposeBlock(std::exchange(currentCall->privateData, nullptr));
    if (recalculation) host->DisposeListener(std::exchange(recalculation, {}));
}

// Without a document the host only wants to learn which font is used.
void ShowFont(int16_t font) {
    constexpr Fixed kAdvance = 10 * kFixedOne;
    const ViewRecord& view = *hostGlobals->currentView;
    view.settings->font = font;
    view.drawProcs->DrawTextAtPen(view.settings->context, 0, 0, " ", 1, kAdvance, kDrawFill, 0);
}

int32_t DrawFrame(const DrawObjectParams& params) {
    constexpr double kNarrowestLinear = 3;
    const std::optional<DimObjectRecord> record = RecordOf(params.object);
    if (!record) return -1;
    if (!host->HasActiveDocument()) {
        if (record->textStyle.font) ShowFont(record->textStyle.font);
    } else if (GroupOf(record->subtype) != kDimGroupLinear ||
               FromFixed(params.bounds).Width() > kNarrowestLinear) {
        DrawDimension(*record, params.bounds);
    }
    return 0;
}

// Text and gaps keep their size when the frame shrinks, and the text follows the document's unit: either may
// come to lie outside the frame.
int32_t GiveDrawnBounds(ObjectBoundsParams& params) {
    const std::optional<Figure> figure = FigureOf(params.object);
    if (!figure) return 0;
    FixedRect drawn = ToFixed(figure->Bounds());
    Matrix matrix;
    if (host->GetObjectMatrix(params.object, &matrix)) host->TransformFixedRect(&drawn, &matrix);
    host->UnionFixedRect(&params.bounds, &drawn, &params.bounds);
    return 1;
}

// Only its lines and its text: what is measured shows through between them.
void HitTest(HitTestObjectParams& params) {
    constexpr int32_t kReach = 3; // pixels
    const std::optional<Figure> figure = FigureOf(params.object);
    if (!figure) return;
    Matrix matrix;
    ZVFixedPoint point = params.point;
    if (host->GetObjectMatrix(params.object, &matrix)) host->InverseTransformPoint(&point, &matrix);
    params.wasAnswered = true;
    params.isHit = figure->IsHit(FromFixed(point), FromFixed(host->PixelsToDocumentWidth(kReach)));
}

std::optional<DimObjectRecord> ReadRecord(const ObjectDataParams& params) {
    DimObjectRecord record;
    host->ZeroBytes(&record, sizeof record);
    const auto size = uint32_t(std::clamp<int32_t>(params.size, 0, sizeof record));
    if (host->ReadStreamBytes(params.stream, &record, size) != kNoError) return {};
    RenumberFont(record);
    return record;
}

int32_t DrawFromData(const ObjectDataParams& params) {
    const std::optional<DimObjectRecord> record = ReadRecord(params);
    if (record && host->HasActiveDocument()) DrawDimension(*record, params.area);
    return record.has_value();
}

bool Swap(void* data, int32_t size) {
    if (size != sizeof(DimObjectRecord)) return false;
    host->SwapRecordBytes(data, kDimSwapTemplate);
    return true;
}

void SwapObject(ObjectRef object) {
    int32_t size = 0;
    if (host->GetObjectDataSize(object, &size) == kNoError) Swap(host->GetObjectData(object), size);
}

void GiveTypeName(ObjectTypeNameParams& params) {
    if (!RecordOf(params.object)) return;
    std::snprintf(params.name, sizeof params.name, "%s", LoadResString(kTextObjectType).GetResString());
    params.wasAnswered = true;
}

void Convert(ConvertObjectParams& params) {
    params.result = EmitDimension(params.object);
    params.wasAnswered = params.result != kNoObject;
}

void GiveTextStyle(TextSelectionStyleParams& params) {
    const std::optional<DimObjectRecord> record = RecordOf(params.object);
    if (!record) return;
    params.answered = 1;
    params.characterMask = kCharFont | kApplyFace | kCharSize | kCharTypeStyle;
    params.paragraphMask |= kParaStyle;
    params.paragraph.style = {};
    params.style.typeStyle = {};
    params.style.font = record->textStyle.font;
    params.style.face = hostGlobals->selectedTextFlags = uint8_t(record->textStyle.style);
    params.style.size = record->textStyle.size;
    params.style.sizeFraction = 0;
    hostGlobals->selectedTextStyle = 0;
}

// Questions that the host answers itself, since dimensions have nothing to say to them.
constexpr uint32_t kMsgPointQuery = 101, kMsgQuery = 182;
struct PointQuery {
    int32_t unused[2];
    int16_t v, unused10, h;
};

int32_t Decline(void*) {
    return 0;
}

int32_t HandBackPointQuery() {
    constexpr int32_t kKind = -2;
    const auto& query = Params<PointQuery>();
    return host->DefaultPointQueryWithCallback(Decline, query.v, query.h, kKind, currentCall->params);
}

// Messages for which the host wants to hear that they arrived.
bool IsOnlyAcknowledged(uint32_t message) {
    constexpr uint32_t kMessages[] = {kMsgSetObjectCursor, 65, 68, 100};
    return std::ranges::count(kMessages, message) > 0;
}

} // namespace

} // namespace measure

int32_t DispatchToolCall() {
    using namespace measure;
    switch (currentCall->message) {
    case kMsgInstall:
        Install();
        return 0;
    case kMsgUninstall:
        Uninstall();
        return 0;
    case kMsgDrawObjectFrame:
        return DrawFrame(Params<DrawObjectParams>());
    case kMsgGetObjectBounds:
        return GiveDrawnBounds(Params<ObjectBoundsParams>());
    case kMsgHitTestObject:
        HitTest(Params<HitTestObjectParams>());
        return 0;
    case kMsgResizeObject:
        ResizeDimension(Params<ResizeObjectParams>());
        return 0;
    case kMsgApplyTextStyle:
        return ApplyTextStyle(Params<ApplyTextStyleParams>());
    case kMsgGetTextSelectionStyle:
        GiveTextStyle(Params<TextSelectionStyleParams>());
        return 1;
    case kMsgEditObject:
        EditDimension(Params<EditObjectParams>().object);
        return 1;
    case kMsgWriteObjectData: // the host learns of a failure from the stream
        if (const auto record = RecordOf(Params<ObjectDataParams>().object))
            host->WriteStreamBytes(Params<ObjectDataParams>().stream, &*record, sizeof *record);
        return 1;
    case kMsgReadObjectData:
        if (const auto record = ReadRecord(Params<ObjectDataParams>()))
            host->SetObjectPrivateData(Params<ObjectDataParams>().object, &*record, sizeof *record);
        return 1;
    case kMsgDrawObjectData:
        return DrawFromData(Params<ObjectDataParams>());
    case kMsgSwapObjectData:
        return Swap(Params<SwapDataParams>().data, Params<SwapDataParams>().size);
    case kMsgSwapObjectBytes:
        SwapObject(Params<ObjectRef>());
        return 1;
    case kMsgGetObjectTypeName:
        GiveTypeName(Params<ObjectTypeNameParams>());
        return 0;
    case kMsgConvertObject:
        Convert(Params<ConvertObjectParams>());
        return 0;
    case kMsgCanConvertObject:
        if (RecordOf(Params<ConvertObjectParams>().object)) Params<ConvertObjectParams>().wasAnswered = true;
        return 0;
    case kMsgPointQuery:
        return HandBackPointQuery();
    case kMsgQuery:
        return host->DefaultQueryWithCallback(Decline, currentCall->params);
    default:
        return IsOnlyAcknowledged(currentCall->message);
    }
}
