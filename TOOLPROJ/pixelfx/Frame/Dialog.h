// The dialog of a filter: number fields, sliders, check boxes and radio buttons that follow its parameters,
// with a live preview.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/FilterRecord.h"

struct Filter;
struct FilterParameter;

struct FilterDialog {
    HWND window;
    const Filter& filter;
    FilterRecord& record;
};

// What a filter adds to its dialog. It gets each message before the frame does and answers true when that is
// all; only kMsgDialogInit comes after the frame has declared and filled its items.
using DialogHandler = bool (*)(FilterDialog& dialog, int32_t item, uint32_t message, void* data);

// Runs the dialog and answers its status, kUserCanceled after Cancel.
Status RunFilterDialog(const Filter& filter, FilterRecord& record);

// For handlers that change settings: first BeginChange, then the change, then EndChange, which makes the
// tables and restarts the preview; a failure ends the dialog.
void BeginChange(FilterDialog& dialog);
void EndChange(FilterDialog& dialog);

// Shows a parameter's present value in its items.
void ShowParameter(FilterDialog& dialog, const FilterParameter& parameter);
void ShowParameters(FilterDialog& dialog);
