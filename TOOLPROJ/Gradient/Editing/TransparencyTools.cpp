#include "TOOLPROJ/Gradient/Editing/TransparencyTools.h"

#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/Gradient/Editing/StopValues.h"
#include "TOOLPROJ/Gradient/Editing/ToolEvents.h"
#include "TOOLPROJ/Gradient/Texts.h"

namespace {

constexpr OwnerCode kToolGroup = FourCC("ObTs");

struct TransparencyTool {
    int32_t kind;
    OwnerCode code;
    TextId name;
    int32_t picture; // 0: not in the toolbox
};
constexpr TransparencyTool kTools[] = {
    {kGradientRadial, FourCC("OBRd"), kTextRadialTool, 25001},
    {kGradientDirectional, FourCC("OBDc"), kTextDirectionalTool, 25000},
    {kGradientRectangular, FourCC("OBRc"), kTextRectangularTool, 25002},
    {kGradientElliptical, FourCC("OBEl"), kTextEllipticalTool, 25003},
    {kGradientSpiral, FourCC("OBSp"), kTextSpiralTool, 0},
};

const TransparencyTool* FindTool(ListenerRef tool) {
    const ToolHeader* header = tool ? host->GetToolRecord(tool) : nullptr;
    const auto found = std::ranges::find(kTools, header ? header->code : 0, &TransparencyTool::code);
    return found == std::end(kTools) ? nullptr : found;
}

constexpr int32_t kOpacityPanel = 5601, kPercentItem = 5602, kSliderItem = 5603;
constexpr int32_t kPanelWidth = 145, kPanelHeight = 25;

uint8_t OpacityPanelProc(HWND dialog, int32_t item, uint32_t message, void*) {
    int32_t& percent = *static_cast<int32_t*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        host->AddSliderItem(dialog, kSliderItem, 0, 100);
        host->SetDialogItemValue(dialog, kSliderItem, percent);
    } else if (item != kSliderItem || (message != kMsgDialogItemHit && message != kMsgDialogItemChanged)) {
        return 0;
    }
    if (message == kMsgDialogItemHit) NotifyGradientEdited(GetCurrentGradientObject());
    percent = int32_t(host->GetDialogItemValue(dialog, kSliderItem));
    char text[16];
    std::snprintf(text, sizeof text, " %d%%", percent);
    host->SetDialogItemText(dialog, kPercentItem, text);
    return 1;
}

// False when the user left it without a value.
bool RunOpacityPopup(ShortPoint viewPoint, Fixed& opacity) {
    host->SetCursorShape(kArrowCursor);
    auto percent = int32_t(std::lround(FromFixed(opacity)));
    const POINT place = ScreenPointOf(viewPoint);
    if (host->RunPopupPicker(moduleInstance, kOpacityPanel, kPanelWidth, kPanelHeight, OpacityPanelProc,
                             place.x, place.y, &percent) <= 0)
        return false;
    opacity = percent * kFixedOne;
    return true;
}

bool EditOpacityAtPoint(const ToolPointer& pointer) {
    const std::optional<ClickedValue> clicked = FindClickedValue(pointer.point);
    if (!clicked) return false;
    Fixed opacity = GradientOpacityAt(CurrentSession()->description, clicked->position, clicked->handle);
    if (!RunOpacityPopup(pointer.viewPoint, opacity) || !CurrentSession()) return true;
    GradientEditSession& session = *CurrentSession();
    if (clicked->position <= 1)
        SetGradientHandleValue(session.description, clicked->position, {{}, opacity}, clicked->handle);
    ApplyEditedGradient();
    NotifyGradientEdited(session.object);
    return true;
}

bool Select(bool isChosenAgain) {
    if (isChosenAgain && CurrentSession()) return true;
    EndGradientEdit(false);
    if (OnlySelectedObject() == kNoObject) return false;
    StartGradientEdit({}, nullptr);
    return true;
}

void Press(ZVFixedPoint point) {
    if (!CurrentSession() && OnlySelectedObject() != kNoObject) {
        StartGradientEdit({}, nullptr);
    } else if (!CurrentSession()) {
        host->DeselectAll();
        EditObjectAt(point);
    }
    if (!PressGradientEditor(point)) LeaveGradientEdit();
}

uint8_t TransparencyToolHandler(ListenerRef tool, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgHandlerInit:
    case kMsgHandlerDispose:
        return 0;
    case kMsgToolMouseDown:
        Press(static_cast<const ToolPointer*>(params)->point);
        return 1;
    case kMsgToolSelect: {
        auto& selection = *static_cast<ToolSelection*>(params);
        AnswerToolSelection(selection, Select(selection.tool == tool));
        return 1;
    }
    case kMsgToolDeselect:
        if (static_cast<const ToolSelection*>(params)->tool != tool) EndGradientEdit(false);
        return 1;
    case kMsgToolContextClick:
        return EditOpacityAtPoint(*static_cast<const ToolPointer*>(params));
    }
    const TransparencyTool* known = FindTool(tool);
    const char* name = known ? LoadResString(known->name).GetResString() : "???";
    return HandleCommonToolEvent(message, params, name, name);
}

} // namespace

void AddTransparencyTools() {
    if (!host->FindToolGroup(kToolGroup))
        host->AddSubgroup(host->FindToolGroup(FourCC("utl2")),
                          host->NewToolGroup(kToolGroup, LoadResString(kTextTransparencyTools)));
    for (const TransparencyTool& tool : kTools)
        if (tool.picture)
            host->AddToolboxTool(toolIndex, tool.code, kToolGroup, tool.picture, tool.kind,
                                 TransparencyToolHandler);
}

int32_t GetTransparencyToolKind() {
    const TransparencyTool* tool = FindTool(host->GetCurrentTool());
    return tool ? tool->kind : kGradientNone;
}

OwnerCode GetGradientToolCode(uint32_t kind) {
    const auto found = std::ranges::find(kTools, int32_t(kind), &TransparencyTool::kind);
    return found == std::end(kTools) ? 0 : found->code;
}

Status SelectGradientTool(ObjectRef object, const int32_t* kind) {
    const OwnerCode code = kind ? GetGradientToolCode(uint32_t(*kind)) : 0;
    const ListenerRef tool = code ? host->FindToolboxTool(code) : ListenerRef{};
    if (!object) object = OnlySelectedObject();
    if (object == kNoObject || !tool) return kNotAGradient;
    LeaveGradientEdit();
    SelectAlone(object);
    host->SelectTool(tool);
    host->UpdateToolbox();
    NotifyGradientEdited(object);
    return kNoError;
}
