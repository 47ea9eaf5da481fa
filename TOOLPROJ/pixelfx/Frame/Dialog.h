// The dialog of a filter: number fields, sliders, check boxes and radio buttons that follow its parameters,
// with a live preview.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/FilterRecord.h"
#include "TOOLPROJ/pixelfx/Frame/Parameters.h"

#include <functional>
#include <span>
#include <vector>

struct Filter;

// A number or slider that was changed and isn't left yet.
struct ChangingItem {
    int32_t item = 0;
    double time = 0;          // of its last change
    bool isPreviewed = false; // since nothing has changed for a while
};

struct FilterDialog {
    HWND window;
    const Filter& filter;
    FilterRecord& record;
    MenuRef channels = {}; // of the pop-up of channels, if any
    ChangingItem changing = {};
    std::vector<FilterParameter> shown = {}; // of a filter that chooses them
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

// Whether the numbers can be taken, also those that were emptied; otherwise the user is told why.
bool ValidateNumbers(const FilterDialog& dialog);

// Follows the mouse from where it was pressed in an item until it is released. `change` gets each new point,
// in the item's own pixels, and answers whether it changed the settings; the tables, the item and the preview
// then follow, the preview when nothing has changed for `rest` seconds.
void TrackMouse(FilterDialog& dialog, int32_t item, ShortPoint start,
                const std::function<bool(ShortPoint point)>& change, double rest = 0.1);

// For a graph: shows a cursor of the module while the mouse is over it; true when the message was about that.
bool ShowCursorOver(uint32_t message, int32_t cursor);
constexpr int32_t kGraphCursor = 5008, kDragCursor = 5009, kTurnCursor = 5010;

// Shows a parameter's present value in its items.
void ShowParameter(FilterDialog& dialog, const FilterParameter& parameter);
void ShowParameters(FilterDialog& dialog);

// For an item whose drawing needs an exact size, which the units of a dialog can't give.
void SetItemPixels(HWND dialog, int32_t item, int32_t width, int32_t height);
