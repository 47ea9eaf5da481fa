// What all of the module knows: its code, its texts and what it keeps.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/Extrude/Record/Parameters.h"

namespace extrude {
constexpr OwnerCode kToolCodeExtrude = FourCC("Extr");

enum Text : int32_t {
    kTextMenuTitle = 150,
    kTextPaletteTitle = 158,
    kTextFirstStyle = 205,
    kTextLastStyle = 207,
    kTextMenuHelp = 22001,
    kTextTypeName = 22002,
    kTextApplyAction = 22003,
    kTextSelectionLocked = 22004,
    kTextTooManyPoints = 22005,
    kTextTooManyContours = 22006,
    kTextNoMemory = 22007,
    kTextRevolvedComposite = 22009,
    kTextImage = 22011,
    kTextNotExtrudable = 22012,
    kTextRevolvedObject = 22013,
    kTextExtrudeAction = 22014,
    // Each text for undo is followed by that for redo.
    kTextUndoExtrude = 22015,
    kTextUndoEdit = 22017,
    kTextUndoExit = 22019,
    kTextUndoEnter = 22021,
    kTextUndoApply = 22023,
    kTextUndoEndSweep = 22025,
    kTextLinkedText = 22027,
    kTextFlowText = 22028,
    kTextDragAxis = 22029,
    kTextNoOutline = 22030,

    // The host's.
    kTextTurnPrompt = 302,
    kTextStretchPrompt = 304,
    kTextContinue = 10001,
    kTextStop = 10002,
    kTextOK = 10004,
    kTextLocked = 10040,
};

struct ExtrudeModuleState {
    HWND paletteWindow, paletteDialog;
    ObjectRef paletteObject = kNoObject; // whose parameters it shows
    ExtrudeParameters parameters;
    ListenerRef listener;
};
extern ExtrudeModuleState moduleState;

// What the host keeps for the module with each document.
enum ModuleVariable : int32_t { kEditSessionVariable, kSweepIsOpenVariable };
inline int32_t ValueOf(ModuleVariable key) {
    const VariableRef variable = host->FindModuleVariable(kToolCodeExtrude, key);
    return variable ? host->GetVariableValue(variable) : 0;
}
inline void SetValueOf(ModuleVariable key, int32_t value) {
    host->SetVariableValue(host->FindModuleVariable(kToolCodeExtrude, key), value);
}

template <class Params> Params& As(void* params) {
    return *static_cast<Params*>(params);
}
} // namespace extrude
