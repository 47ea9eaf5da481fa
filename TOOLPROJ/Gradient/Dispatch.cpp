// The module's messages: its start and end, and what the host asks the owner of gradient fills.
#include "TOOLPROJ/Gradient/Drawing/DrawFill.h"
#include "TOOLPROJ/Gradient/Editing/Session.h"
#include "TOOLPROJ/Gradient/Editing/TransparencyTools.h"
#include "TOOLPROJ/Gradient/Editing/VectorTool.h"
#include "TOOLPROJ/Gradient/Palette/Following.h"
#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/Gradient/Records/FillMessages.h"
#include "TOOLPROJ/Gradient/Records/Legacy.h"
#include "TOOLPROJ/Gradient/Suite.h"
#include "TOOLPROJ/Gradient/Texts.h"
#include "TOOLPROJ/kits/tools/MessageParams.h"

#include <new>

namespace {

constexpr int16_t kFillsAndPens = 2; // the category of an owner

void Install() {
    FillOwnerRecord owner{kToolCodeGradient, 0, {3, 0, 3}, toolIndex, "", ""};
    std::snprintf(owner.name, sizeof owner.name, "%s", LoadResString(kTextGradient).GetResString());
    std::snprintf(owner.description, sizeof owner.description, "%s",
                  LoadResString(kTextGradientFills).GetResString());
    host->RegisterFillOwner(kFillsAndPens, &owner);
    AddVectorGradientTool();
    AddTransparencyTools();
}

void Uninstall() {
    StopFollowing();
    ReleaseVectorGradientTool();
    EndGradientEdit(true);
    ReleasePalette();
}

} // namespace

int32_t DispatchToolCall() try {
    switch (currentCall->message) {
    case kMsgAddSuites:
        AddGradientSuite();
        return StartFollowing();
    case kMsgInstall:
        Install();
        break;
    case kMsgUninstall:
        Uninstall();
        break;
    case kMsgUnloadSuites:
        StubGradientSuite();
        break;
    case kMsgReloadSuites:
        RestoreGradientSuite();
        break;
    case kMsgUpdatePalette: // also after an undo, which leaves the selection as it is
        FollowChangedGradient();
        break;
    case kMsgFillGetPalette:
        ParamsAs<FillPaletteParams>() = {reinterpret_cast<void*>(GradientPaletteProc), kPaletteDialog,
                                         moduleInstance};
        break;
    case kMsgFillDraw:
        return DrawFill(ParamsAs<FillDrawParams>());
    case kMsgFillSwap:
        if (const auto* size = static_cast<const int32_t*>(currentCall->auxData))
            SwapStoredGradient(currentCall->params, *size);
        break;
    case kMsgFillGetOpacity:
        return GetFillOpacity(currentCall->params);
    case kMsgFillListSpotColors:
        return ListSpotColors(ParamsAs<FillSpotColorsParams>());
    case kMsgFillConvertIn:
        return ConvertFillIn(ParamsAs<FillConvertParams>());
    case kMsgFillConvertOut:
        return ConvertFillOut(ParamsAs<FillConvertParams>());
    case kMsgFillEnumColors:
        EnumerateColors(ParamsAs<FillEnumColorsParams>(), static_cast<const int32_t*>(currentCall->auxData));
        return 1;
    case kMsgFillHasTransparency:
        TellTransparency(ParamsAs<FillTransparencyParams>());
        return 1;
    }
    return 0;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}
