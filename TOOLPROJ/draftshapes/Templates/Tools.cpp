#include "TOOLPROJ/draftshapes/Templates/Tools.h"

#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/draftshapes/Shapes/Generators.h"
#include "TOOLPROJ/draftshapes/Shapes/Objects.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstring>

namespace draftshapes {

namespace {

// A resource begins with this; the chunks follow.
struct ShapeTemplate {
    int32_t templateReserved;
    int32_t number;
    int32_t toolId; // and of its picture
    int32_t promptBase;
    int32_t helpBase;
    int32_t chunkCount;
};

// By the template's kind, from 1.
constexpr struct {
    int32_t groupByte;
    int32_t name; // 0: the tool needs no group of its own
} kKinds[] = {
    {kGroupBlockArrows, kTextBlockArrows},
    {0x58, 0},
    {0x59, kTextFlowChartTools},
    {0x5a, kTextRibbons},
    {0x55, kTextCallouts},
    {0x5b, kTextPlainArrows},
    {0x5c, kTextMiscellaneousShapes},
};

// A tool keeps its template behind the host's header.
std::span<uint8_t> TemplateBytesOf(ListenerRef tool) {
    const std::span data(static_cast<uint8_t*>(host->GetListenerData(tool)),
                         size_t(host->GetListenerDataSize(tool)));
    return data.subspan(sizeof(ToolHeader));
}

FixedRect DraggedRect(ZVFixedPoint press, ZVFixedPoint pointer) {
    const ZVFixedPoint corner = hostGlobals->drawFromCenter ? press - (pointer - press) : press;
    FixedRect rect;
    host->PointsToFixedRect(&corner, &pointer, &rect);
    return rect;
}

// False for a mere click.
bool DragFrame(ObjectRef object, const TechShapeRecord& shape, ZVFixedPoint press) {
    TrackingFeedback feedback(press);
    std::optional<FixedRect> frame;
    for (ZVFixedPoint last = press, pointer; host->IsMouseStillDown();) {
        host->GetMouseDocumentPosition(&pointer, false);
        if (IsNear(pointer, last, kLeastPointerMove)) continue;
        if (frame) DrawShape(shape, *frame, kDrawFrame);
        feedback.RedrawWithout(object);
        frame = DraggedRect(press, last = pointer);
        DrawShape(shape, *frame, kDrawFrame);
    }
    if (!frame) return false;
    DrawShape(shape, *frame, kDrawFrame);
    host->SetObjectFrame(object, &*frame);
    return true;
}

Status MakeShape(const TechShapeRecord& shape, ZVFixedPoint press, ObjectRef& made) {
    host->DeselectAll();
    OwnedObject object(host->NewObject());
    if (!object) return kFailed;
    if (const Status status = host->SetObjectKind(kObjKindTool, object.Get())) return status;
    host->SetObjectInfo(object.Get(), int32_t(kToolCodeDraftshapes), kInfoOwner);
    if (!DragFrame(object.Get(), shape, press)) {
        MessageBeep(0);
        return kNothingDrawn;
    }
    if (const Status status = StoreShape(object.Get(), shape)) return status;
    if (const ObjectRef placed = object.Release(); AnnounceNewObject(placed)) made = placed;
    return kNoError;
}

void StartText(ObjectRef object) {
    const std::optional<FixedRect> area = TextAreaOf(object);
    if (!area || !host->TypeIntoSelection(' ', 0, 1, " ", 0)) return;
    TextRecord* const text = hostGlobals->currentView->text;
    if (!text || hostGlobals->currentView->editedObject == kNoObject) return;
    host->SplitFixedRect(&*area, &text->frame, text->frameFractions);
    if (TextFlowLinks* flow = text->extension ? host->GetTextFlowRecord(text->extension) : nullptr)
        flow->extent = host->RoundFixed(SizeOf(*area).v);
    host->RelayoutText(nullptr);
}

void CreateShape(ListenerRef tool, ZVFixedPoint press) {
    if (!IsCurrentLayerEditable()) return;
    host->LeaveTextEditing();
    host->SelectTool(tool);
    UndoableChange change;
    if (change.Refusal()) return;
    const std::optional<TemplateData> source = TemplateData::Read(TemplateBytesOf(tool));
    const std::optional<TechShapeRecord> shape = source ? BuildShape(*source) : std::nullopt;
    ObjectRef object = kNoObject;
    const Status status = change.End(shape ? MakeShape(*shape, press, object) : kNoShape);
    if (status != kNothingDrawn) host->ReportError(status, LoadResString(kTextCreateAction), nullptr);
    if (status == kNoError && source->Has(kChunkTakesText)) StartText(object);
}

uint8_t EasyShapeToolEvent(ListenerRef tool, void*, uint32_t event, void* params) {
    if (event == kMsgHandlerInit || event == kMsgHandlerDispose) return event == kMsgHandlerInit;
    if (event != kMsgToolMouseDown)
        return ServeToolEvent(tool, event, params, host->GetToolRecord(tool)->value);
    if (params) CreateShape(tool, static_cast<const ToolPointer*>(params)->point);
    return 1;
}

struct Registration {
    ListenerRef easyShapes;
    ListenerRef subgroups[std::size(kKinds)]{};
    Status result = kNoError;

    ListenerRef GroupOf(size_t kind) {
        const int32_t name = kKinds[kind].name;
        ListenerRef& group = subgroups[kind];
        if (!name) return easyShapes;
        if (group) return group;
        group = host->NewToolGroup(OwnerCode(name), LoadResString(name));
        if (!host->AddSubgroup(easyShapes, group)) host->DisposeListener(std::exchange(group, {}));
        return group;
    }

    Status Add(Bytes resource) {
        ShapeTemplate header;
        if (resource.size() < sizeof header) return kFailed;
        std::memcpy(&header, resource.data(), sizeof header);
        // The end of the header counts the chunks, as a trailer does.
        auto source = TemplateData::Read(resource.subspan(sizeof header - sizeof(TemplateTrailer)));
        const size_t kind = source ? size_t(source->Value(kChunkKind, 0)) - 1 : SIZE_MAX;
        if (kind >= std::size(kKinds) || header.number > UINT8_MAX) return kFailed;
        const int32_t help = header.helpBase + 1;
        source->trailer = {header.templateReserved, kKinds[kind].groupByte << 8 | header.number, help,
                           header.chunkCount};
        std::vector<uint8_t> kept;
        source->AppendTo(kept);
        const ListenerRef tool = AddDraftingTool(GroupOf(kind), header.toolId, EasyShapeToolEvent,
                                                 DescribeTool(kToolCodeDraftshapes, kObjKindTool, help, 0),
                                                 int32_t(sizeof(ToolHeader) + kept.size()));
        if (!tool) return kFailed;
        std::ranges::copy(kept, TemplateBytesOf(tool).begin());
        return kNoError;
    }
};

BOOL RegisterTemplate(HMODULE module, const char* type, char* name, LPARAM data) {
    auto& registration = *reinterpret_cast<Registration*>(data);
    const HRSRC resource = FindResourceA(module, name, type);
    const HGLOBAL loaded = LoadResource(module, resource);
    const auto* const bytes = static_cast<const uint8_t*>(LockResource(loaded));
    if (bytes && registration.result == kNoError)
        registration.result = registration.Add({bytes, SizeofResource(module, resource)});
    FreeResource(loaded);
    return TRUE;
}

} // namespace

Status RegisterEasyShapes() {
    Registration registration{host->NewToolGroup(kToolCodeDraftshapes, LoadResString(kTextEasyShapes))};
    if (!registration.easyShapes) return kFailed;
    const ListenerRef parent = host->FindToolGroup(FourCC("xobj"));
    if (parent && !host->AddSubgroup(parent, registration.easyShapes)) {
        host->DisposeListener(registration.easyShapes);
        return kFailed;
    }
    if (!EnumResourceNamesA(moduleInstance, "DTPL", RegisterTemplate,
                            reinterpret_cast<LPARAM>(&registration)))
        return kFailed;
    return registration.result;
}

} // namespace draftshapes
