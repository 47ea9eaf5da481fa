// The module's entry.
#include "Core/API/ObjectMessages.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Envelope/Editing/EditMode.h"
#include "TOOLPROJ/Envelope/Editing/Undo.h"
#include "TOOLPROJ/Envelope/Objects/Templates.h"
#include "TOOLPROJ/Envelope/Palette/Palette.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

namespace envelope {

namespace {

constexpr int32_t kPaletteCommand = 1, kEditCommand = 2;

void Install() {
    constexpr int32_t kEffectsMenu = 1185, kPalettesMenu = 1250, kHelp = 11509, kAccelerators = 7503;
    moduleData = {};
    LoadSettings();
    host->NewModuleVariable(kToolCodeEnvelope, kEditPathVariable, 0);
    const MenuCommandRecord record{LoadResString(kTextMenuCommand), kToolCodeEnvelope, kPaletteCommand,
                                   kHelp};
    if (const MenuRef command = host->CreateMenuCommand(&record))
        host->AddCommandToMenu(kEffectsMenu, command);
    host->AttachAccelerators(kToolCodeEnvelope, host->GetMainWindow(),
                             LoadAcceleratorsA(moduleInstance, MAKEINTRESOURCEA(kAccelerators)));
    if (const MenuRef item =
            host->CreateMenuItem(LoadResString(kTextPaletteItem), kToolCodeEnvelope, kPaletteCommand))
        host->AddCommandToMenu(kPalettesMenu, item);
}

void MapObjectPoints(MapPointsParams& params) {
    const std::optional<Envelope> envelope = EnvelopeOf(params.object);
    if (!envelope || !params.points || params.segmentCount < 0) return;
    MapPoints(*envelope, {params.points, size_t(params.segmentCount) * kSegment});
    params.wasMapped = true;
}

bool IsCommandEnabled(int32_t command) {
    if (command == kPaletteCommand) return host->HasActiveDocument();
    const ObjectRef object = host->GetMember(kSelection, 0);
    return command == kEditCommand && host->CountMembers(kSelection) == 1 && IsEnvelopedObject(object) &&
           !(host->GetObjectFlags(object) & kObjectForeign);
}

void ShowPalette() {
    if (!moduleData.palette) CreateEnvelopePalette(LoadPaletteState(), false);
    if (!moduleData.palette) return;
    host->ShowPaletteWindow(moduleData.palette);
    host->BringWindowToFront(moduleData.palette);
}

void Dispatch(uint32_t message) {
    switch (message) {
    case kMsgInstall:
        return Install();
    case kMsgUninstall:
        return StoreSettings();
    case kMsgAppStarted:
        if (const WindowState state = LoadPaletteState(); state.open)
            CreateEnvelopePalette(state, state.visible);
        return;
    case kMsgUpdatePalette:
        return UpdatePaletteButtons();
    case kMsgMapObjectPoints:
        return MapObjectPoints(ParamsAs<MapPointsParams>());
    case kMsgSwapToolData:
        if (const auto* size = static_cast<const int32_t*>(currentCall->auxData))
            SwapEnvelopeRecord({&ParamsAs<uint8_t>(), size_t(*size)});
        return;
    case kMsgEditObject:
        if (const ObjectRef object = ParamsAs<EditObjectParams>().object; EnterEnvelopeEdit(object))
            RecordEnterUndo(object);
        return;
    case kMsgRunMenuCommand:
        if (ParamsAs<MenuCommand>().command == kPaletteCommand) ShowPalette();
        return;
    case kMsgUpdateMenuCommand:
        return host->SetMenuItemEnabled(ParamsAs<MenuCommand>().item,
                                        IsCommandEnabled(ParamsAs<MenuCommand>().command));
    case kMsgShowMenuCommandHelp:
        return host->ShowHelpText(LoadResString(kTextMenuHelp), kHelpLine);
    case kMsgGetObjectTypeName:
        return GiveTypeName(currentCall->params, kTextTypeName);
    case kMsgGetPrefDataSize:
        ParamsAs<PrefDataSize>().size = 0;
        return;
    case kMsgGetPaletteWindow: {
        auto& request = ParamsAs<PaletteWindowRequest>();
        request.window =
            moduleData.palette ? moduleData.palette : CreateEnvelopePalette(LoadPaletteState(), false);
        request.answered = bool(request.window);
        return;
    }
    }
}

} // namespace

} // namespace envelope

int32_t DispatchToolCall() {
    envelope::Dispatch(currentCall->message);
    return 0;
}
