#include "TOOLPROJ/pixelfx/Frame/Dialog.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <cmath>
#include <utility>

static Fixed ToFixed(double value) {
    return Fixed(value * kFixedOne);
}

static std::span<const FilterParameter> ParametersOf(const FilterDialog& dialog) {
    return dialog.filter.shownParameters ? dialog.shown : dialog.filter.parameters;
}

static void LimitNumber(FilterDialog& dialog, const FilterParameter& parameter) {
    host->SetDialogItemRange(dialog.window, parameter.number, parameter.NumberFor(parameter.minimum),
                             parameter.NumberFor(parameter.maximum), parameter.decimals, parameter.step);
}

static void DeclareItems(FilterDialog& dialog, const FilterParameter& parameter) {
    if (parameter.number) {
        DialogItemSpec spec;
        spec.item = int16_t(parameter.number);
        spec.minimum = ToFixed(parameter.NumberFor(parameter.minimum));
        spec.maximum = ToFixed(parameter.NumberFor(parameter.maximum));
        spec.step = ToFixed(parameter.step);
        spec.decimals = int16_t(parameter.decimals);
        host->AddNumberItem(dialog.window, &spec);
        LimitNumber(dialog, parameter);
    }
    if (parameter.slider) host->AddSliderItem(dialog.window, parameter.slider, 0, 1);
    if (parameter.checkBox) host->AddCheckBoxItem(dialog.window, parameter.checkBox);
    if (parameter.firstRadioButton)
        for (int32_t value = 0; value <= parameter.maximum - parameter.minimum; ++value)
            host->AddRadioButtonItem(dialog.window, parameter.firstRadioButton + value);
}

static void ShowItem(FilterDialog& dialog, int32_t item, double value) {
    host->SetDialogItemValue(dialog.window, item, value);
    host->DrawDialogItem(dialog.window, item);
}

// A field without decimals shows the whole part. Values that are stored in another unit may come back a
// little below theirs.
static void ShowNumber(FilterDialog& dialog, const FilterParameter& parameter, double value) {
    const bool isCut = parameter.decimals == 0 && parameter.storedPerUnit == 1;
    const double number = parameter.NumberFor(value);
    ShowItem(dialog, parameter.number, isCut ? std::trunc(number) : number);
}

void ShowParameter(FilterDialog& dialog, const FilterParameter& parameter) {
    const double value = parameter.Get(dialog.record.parameters);
    if (parameter.number) ShowNumber(dialog, parameter, value);
    if (parameter.slider) ShowItem(dialog, parameter.slider, parameter.Scale().positionOf(parameter, value));
    if (parameter.checkBox) ShowItem(dialog, parameter.checkBox, value);
    if (parameter.firstRadioButton)
        for (int32_t choice = 0; choice <= parameter.maximum - parameter.minimum; ++choice)
            ShowItem(dialog, parameter.firstRadioButton + choice, value == parameter.minimum + choice);
}

void ShowParameters(FilterDialog& dialog) {
    if (dialog.filter.shownParameters) {
        dialog.shown = dialog.filter.shownParameters(dialog.record);
        for (const FilterParameter& parameter : dialog.shown)
            if (parameter.number) LimitNumber(dialog, parameter);
    }
    for (const FilterParameter& parameter : ParametersOf(dialog)) ShowParameter(dialog, parameter);
}

static const FilterParameter* FindParameter(const FilterDialog& dialog, int32_t item) {
    for (const FilterParameter& parameter : ParametersOf(dialog)) {
        const int32_t choice = parameter.firstRadioButton ? item - parameter.firstRadioButton : -1;
        if (item == parameter.number || item == parameter.slider || item == parameter.checkBox ||
            (choice >= 0 && choice <= parameter.maximum - parameter.minimum))
            return &parameter;
    }
    return nullptr;
}

static void Prepare(FilterDialog& dialog) {
    if (!dialog.filter.prepare) return;
    if (const Status status = dialog.filter.prepare(dialog.record)) host->EndDialog(dialog.window, status);
}

void BeginChange(FilterDialog& dialog) {
    dialog.record.hostProc->PreviewInvalidate();
}

static Status Restart(FilterDialog& dialog) {
    if (dialog.filter.renew) dialog.filter.renew(dialog.record);
    const Status status = RestartRun(dialog.filter, dialog.record);
    if (status) host->EndDialog(dialog.window, status);
    return status;
}

void EndChange(FilterDialog& dialog) {
    Prepare(dialog);
    Restart(dialog);
}

bool ValidateNumbers(const FilterDialog& dialog) {
    std::vector<int32_t> needed;
    for (const FilterParameter& parameter : ParametersOf(dialog))
        if (parameter.number && !parameter.mayBeEmpty) needed.push_back(parameter.number);
    return ValidateNumbers(dialog.window, needed);
}

// A number or slider while it changes: its twin follows at once, the preview when the change is done.
static bool TakeNumber(FilterDialog& dialog, int32_t item) {
    const FilterParameter* parameter = FindParameter(dialog, item);
    if (!parameter || (item != parameter->number && item != parameter->slider)) return false;
    // Who empties a field is about to type another number.
    if (item == parameter->number && !parameter->mayBeEmpty && IsFieldEmpty(dialog.window, item)) return true;
    BeginChange(dialog);
    void* settings = dialog.record.parameters;
    const double shown = host->GetDialogItemValue(dialog.window, item);
    parameter->Set(settings, item == parameter->slider ? parameter->Scale().valueAt(*parameter, shown)
                                                       : parameter->ValueOfNumber(shown));
    const double value = parameter->Get(settings);
    if (item == parameter->slider) {
        if (parameter->number) ShowNumber(dialog, *parameter, value);
        // Below the lowest value there is nothing to stand for.
        const double lowest = parameter->Scale().positionOf(*parameter, parameter->minimum);
        if (shown < lowest) ShowItem(dialog, item, lowest);
    } else if (parameter->slider) {
        ShowItem(dialog, parameter->slider, parameter->Scale().positionOf(*parameter, value));
    }
    Prepare(dialog);
    return true;
}

static bool TakeHit(FilterDialog& dialog, int32_t item) {
    const FilterParameter* parameter = FindParameter(dialog, item);
    if (!parameter) return false;
    if (item == parameter->number || item == parameter->slider) {
        Restart(dialog);
        return true;
    }
    BeginChange(dialog);
    const double value = item == parameter->checkBox
                             ? host->GetDialogItemValue(dialog.window, item)
                             : parameter->minimum + item - parameter->firstRadioButton;
    parameter->Set(dialog.record.parameters, value);
    if (dialog.filter.shownParameters) // others may be shown now
        ShowParameters(dialog);
    else
        ShowParameter(dialog, *parameter);
    EndChange(dialog);
    return true;
}

static void SetPreview(FilterDialog& dialog, bool on) {
    dialog.filter.settings.previewOn.Write(dialog.record.parameters, on);
    dialog.record.hostProc->SetPreview(on);
}

static Status MakePreview(FilterDialog& dialog, double seconds) {
    const double end = host->GetTimeSeconds() + seconds;
    int16_t code;
    do code = dialog.record.hostProc->PreviewIdle();
    while (!code && host->GetTimeSeconds() < end);
    if (code) host->EndDialog(dialog.window, code);
    return code;
}

void TrackMouse(FilterDialog& dialog, int32_t item, ShortPoint start,
                const std::function<bool(ShortPoint point)>& change, double rest) {
    double changed = 0;
    const auto follow = [&](ShortPoint point) {
        if (!change(point)) return;
        BeginChange(dialog);
        Prepare(dialog);
        host->DrawDialogItem(dialog.window, item);
        changed = host->GetTimeSeconds();
    };
    follow(start);
    ShortPoint last = start;
    Status status = kNoError;
    while (!status && host->IsMouseStillDown()) {
        ShortPoint point;
        host->GetMousePosition(&point);
        host->ConvertPointToItem(dialog.window, item, &point);
        if (point.v != last.v || point.h != last.h) follow(point);
        last = point;
        if (changed && host->GetTimeSeconds() - changed >= rest) {
            status = Restart(dialog);
            changed = 0;
        }
        if (!status) status = MakePreview(dialog, 0);
    }
    if (!status && changed) Restart(dialog);
}

static bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message) {
    switch (message) {
    case kMsgDialogInit: {
        if (dialog.filter.shownParameters) dialog.shown = dialog.filter.shownParameters(dialog.record);
        for (const FilterParameter& parameter : ParametersOf(dialog)) DeclareItems(dialog, parameter);
        for (const int32_t frame : dialog.filter.groupFrames)
            if (frame) host->AddFrameItem(dialog.window, frame);
        ShowParameters(dialog);
        if (!host->AddCheckBoxItem(dialog.window, dialog.filter.previewItem)) return true;
        const bool on = dialog.filter.settings.previewOn.Read(dialog.record.parameters) != 0;
        host->SetDialogItemValue(dialog.window, dialog.filter.previewItem, on);
        if (on) dialog.record.hostProc->SetPreview(1);
        return true;
    }
    case kMsgDialogItemHit:
        if (item == dialog.filter.previewItem) {
            SetPreview(dialog, host->GetDialogItemValue(dialog.window, item) != 0);
            return true;
        }
        switch (item) {
        case kOKItem:
            if (ValidateNumbers(dialog)) host->EndDialog(dialog.window, kNoError);
            return true;
        case kCancelItem:
            host->EndDialog(dialog.window, kUserCanceled);
            return true;
        default:
            return TakeHit(dialog, item);
        }
    case kMsgDialogItemChanged:
        return TakeNumber(dialog, item);
    case kMsgDialogIdle:
        // Without a preview there is nothing to go on with.
        MakePreview(dialog, dialog.filter.settings.previewOn.Read(dialog.record.parameters) ? 0.25 : 0);
        return true;
    case kMsgDialogTick:
        MakePreview(dialog, 0);
        return true;
    default:
        return false;
    }
}

static bool Handle(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    const DialogHandler handler = dialog.filter.dialogHandler;
    return (handler && handler(dialog, item, message, data)) || ServeDialog(dialog, item, message);
}

// Who types a number and waits sees what it does, without leaving the field.
static void PreviewWhatRests(FilterDialog& dialog) {
    constexpr double kRest = 0.5;
    ChangingItem& changing = dialog.changing;
    if (!changing.item || changing.isPreviewed || host->GetTimeSeconds() - changing.time < kRest) return;
    changing.isPreviewed = true;
    Handle(dialog, changing.item, kMsgDialogItemHit, nullptr);
}

static uint8_t FilterDialogProc(HWND window, int32_t item, uint32_t message, void* data) {
    FilterDialog& dialog = *static_cast<FilterDialog*>(host->GetDialogUserData(window));
    dialog.window = window;
    if (message == kMsgDialogInit) {
        ServeDialog(dialog, item, message);
        if (dialog.filter.dialogHandler) dialog.filter.dialogHandler(dialog, item, message, data);
        return 1;
    }
    if (message == kMsgDialogIdle) PreviewWhatRests(dialog);
    // Noise stays as it was previewed.
    if (message == kMsgDialogItemHit && item == dialog.changing.item &&
        std::exchange(dialog.changing, {}).isPreviewed)
        return 1;
    const bool isHandled = Handle(dialog, item, message, data);
    if (message == kMsgDialogItemChanged && isHandled) dialog.changing = {item, host->GetTimeSeconds()};
    return isHandled;
}

Status RunFilterDialog(const Filter& filter, FilterRecord& record) {
    FilterDialog dialog{{}, filter, record};
    DialogRecord settings{};
    settings.instance = moduleInstance;
    const bool isLab = record.imageMode == kLabMode && filter.dialogForLab;
    settings.dialogId = int16_t(isLab ? filter.dialogForLab : filter.dialog);
    settings.procedure = FilterDialogProc;
    settings.userData = &dialog;
    settings.title = LoadResString(filter.texts.title);
    const Status status = Status(host->RunModalDialog(&settings));
    if (dialog.channels) host->DisposeMenu(dialog.channels);
    return status;
}

bool ShowCursorOver(uint32_t message, int32_t cursor) {
    if (message == kMsgDialogItemMouseEnter)
        host->SetModuleCursor(moduleInstance, cursor);
    else if (message == kMsgDialogItemMouseLeave)
        host->SetStandardCursor();
    else
        return false;
    return true;
}

void SetItemPixels(HWND dialog, int32_t item, int32_t width, int32_t height) {
    SetWindowPos(GetDlgItem(dialog, item), {}, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER);
}
