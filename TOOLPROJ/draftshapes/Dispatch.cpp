// The module's entry.
#include "Core/API/Drawing.h"
#include "TOOLPROJ/draftshapes/Circles/Tools.h"
#include "TOOLPROJ/draftshapes/Editing/EditMode.h"
#include "TOOLPROJ/draftshapes/Shapes/Objects.h"
#include "TOOLPROJ/draftshapes/Templates/Command.h"
#include "TOOLPROJ/draftshapes/Templates/Tools.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

namespace draftshapes {

namespace {

constexpr int32_t kTemplateCommand = 1;
constexpr int32_t kObjectMenu = 1112;

// From installation to removal.
struct TechModuleData {
    int32_t textAreaDrawingDepth;
} moduleData;

Status Install() {
    moduleData = {};
    if (!host->NewModuleVariable(kToolCodeDraftshapes, kEditModeVariable, 0)) return kFailed;
    const ListenerRef ovals = host->FindToolGroup(FourCC("oval"));
    if (!ovals) return kFailed;
    RegisterCircleTools(ovals);
    host->AddCommandToMenu(kObjectMenu, host->CreateMenuItem(LoadResString(kTextTemplateCommand),
                                                             kToolCodeDraftshapes, kTemplateCommand));
    return RegisterEasyShapes();
}

void Draw(const DrawObjectParams& params, int32_t kind) {
    if (const auto shape = ShapeOf(params.object))
        DrawShape(*shape, params.bounds, kind, moduleData.textAreaDrawingDepth != 0);
}

bool Read(ObjectDataParams& params) {
    if (params.size == 0) return false;
    const auto shape = ReadShapeData(params);
    params.status = shape ? StoreShape(params.object, *shape) : kBadParameter;
    return true;
}

void GiveTextArea(WrapBoundsParams& params) {
    const std::optional<FixedRect> area = TextAreaOf(params.object);
    if (!area) return;
    params.bounds = *area;
    params.hasBounds = 1;
}

int32_t Dispatch(uint32_t message) {
    switch (message) {
    case kMsgInstall: {
        const Status status = Install();
        host->ReportError(status, LoadResString(kTextInstallAction), nullptr);
        return 0;
    }
    case kMsgUninstall:
        return 1;
    case kMsgDrawObjectFrame:
    case kMsgDrawObjectFill:
        Draw(ParamsAs<DrawObjectParams>(), message == kMsgDrawObjectFrame ? kDrawFrame : kDrawFill);
        return 1;
    case kMsgSetObjectCursor:
        SetHostCursor(kCrossCursor);
        return 1;
    case kMsgGetObjectPolygon:
        GetShapePolygons(ParamsAs<ObjectPolygonParams>());
        return 0;
    case kMsgEditObject:
        return StartEditMode(ParamsAs<EditObjectParams>().object) ? 0 : -1;
    case kMsgGetObjectTypeName:
        GiveTypeName(currentCall->params, kTextEasyShape);
        return 0;
    case kMsgWriteObjectData:
        WriteShapeData(ParamsAs<ObjectDataParams>());
        return 1;
    case kMsgReadObjectData:
        return Read(ParamsAs<ObjectDataParams>());
    case kMsgDrawObjectData:
        if (const auto shape = ReadShapeData(ParamsAs<ObjectDataParams>()))
            DrawShape(*shape, ParamsAs<ObjectDataParams>().area, kDrawFrameAndFill);
        return 1;
    case kMsgSwapObjectData:
        SwapShapeData(ParamsAs<SwapDataParams>());
        return 1;
    case kMsgSwapObjectBytes:
        SwapTechShapeRecord(RecordBytesOf(ParamsAs<ObjectRef>()));
        return 0;
    case kMsgRunMenuCommand:
        if (ParamsAs<MenuCommand>().command == kTemplateCommand) WriteEasyShapeTemplate();
        return 0;
    case kMsgUpdateMenuCommand:
        host->SetMenuItemEnabled(ParamsAs<MenuCommand>().item,
                                 host->HasActiveDocument() && host->CountMembers(kSelection) > 0);
        return 0;
    case kMsgShowMenuCommandHelp:
        host->ShowHelpText(LoadResString(kTextTemplateHelp), kToolPrompt);
        return 0;
    case kMsgBeginTextAreaDrawing:
    case kMsgEndTextAreaDrawing:
        moduleData.textAreaDrawingDepth += message == kMsgBeginTextAreaDrawing ? 1 : -1;
        return 0;
    case kMsgGetTextArea:
        GiveTextArea(ParamsAs<WrapBoundsParams>());
        return 0;
    default:
        return 0;
    }
}

} // namespace

} // namespace draftshapes

int32_t DispatchToolCall() {
    return draftshapes::Dispatch(currentCall->message);
}
