// The options of a tool: what they are, how they are stored, and the dialog that sets them.
#pragma once

#include "Core/API/Dialogs.h"

#include <span>

// Each tool has those that its OptionsRecord lists.
struct PaintToolOptions {
    int32_t brushIndex = 0;
    int32_t modeItem = 1;
    int32_t strength = 255; // opacity, pressure, exposure or glow

    int32_t fadeSwitch = 0; // the dialog has been accepted with a number of steps
    int32_t fadeSteps = 0, fadeSize = 0, fadeStrength = 0;
    int32_t pressureSize = 0, pressureStrength = 0;
    int32_t fingerPainting = 0, cloneStyle = 0;

    int32_t tolerance = 0, antiAlias = 0, throughout = 0;
    int32_t featherRadius = 0, omitBackground = 0;
    int32_t fixedSize = 0, width = 0, height = 0;

    int32_t colorKind = 0, radial = 0, foregroundFirst = 0, transparent = 0, skew = 0, offset = 0;
};
using Option = int32_t PaintToolOptions::*;

struct OptionField {
    Option option;
    int16_t offset, bytes; // in the stored record; a single byte has no sign
    int16_t standard = 0;
    int16_t item = 0;                 // of the options dialog, 0 for none
    int16_t minimum = 0, maximum = 1; // with these it is a check box
    int16_t firstChoice = 0;          // a pop-up: the text of its first entry
};

// The fields that the Brushes palette sets, and the number of dabs of a fade.
constexpr OptionField BrushField(int16_t offset, int16_t standard) {
    return {&PaintToolOptions::brushIndex, offset, 4, standard, 0, 0, INT16_MAX};
}
constexpr OptionField ModeField(int16_t offset, int16_t standard = 1) {
    return {&PaintToolOptions::modeItem, offset, 2, standard, 0, -1, INT16_MAX};
}
constexpr OptionField StrengthField(int16_t offset, int16_t standard) {
    return {&PaintToolOptions::strength, offset, 1, standard, 0, 0, 255};
}
constexpr OptionField FadeStepsField(int16_t offset, int16_t item, int16_t most = 30000) {
    return {&PaintToolOptions::fadeSteps, offset, 2, 32, item, 1, most};
}
constexpr OptionField SwitchField(Option option, int16_t offset, int16_t item) {
    return {option, offset, 4, 0, item};
}

// A record as it is stored. Bytes that no field names are carried along.
struct OptionsRecord {
    int32_t version;
    int16_t size;
    std::span<const OptionField> fields;

    // Without a pen the pressure boxes are dimmed, and with them this frame.
    int16_t pressureFrame = 0;
    bool keepsPressureEnabled = false;
    DialogProc dialog = nullptr; // null: OptionsDialogProc
};

PaintToolOptions ReadToolSettings(int32_t id, const OptionsRecord& record);
Status WriteToolSettings(int32_t id, const OptionsRecord& record, const PaintToolOptions& options);

// The user data of an options dialog.
struct EditedOptions {
    const OptionsRecord& record;
    PaintToolOptions options;
};
uint8_t OptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void* data);

// Services for all dialogs of the module.
void AddWholeNumberItem(HWND dialog, int32_t item, int32_t minimum, int32_t maximum, int32_t value);
void SetItemEnabled(HWND dialog, int32_t item, bool enabled);
int32_t RunDialog(int16_t id, DialogProc procedure, void* userData, int32_t title);
