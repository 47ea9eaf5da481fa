#include "TOOLPROJ/brushwork/Frame/Options.h"

#include "TOOLPROJ/brushwork/Module.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"
#include "TOOLPROJ/kits/tools/StoredSettings.h"

#include <algorithm>
#include <vector>

namespace {
using Options = PaintToolOptions;

int32_t Load(const uint8_t* record, const OptionField& field) {
    uint32_t bits = 0;
    std::memcpy(&bits, record + field.offset, size_t(field.bytes));
    return field.bytes == 2 ? int16_t(bits) : int32_t(bits);
}

bool IsSwitch(const OptionField& field) {
    return field.minimum == 0 && field.maximum == 1;
}

bool IsNumber(const OptionField& field) {
    return field.item && !field.firstChoice && !IsSwitch(field);
}

bool NeedsPen(const OptionField& field) {
    return field.option == &Options::pressureSize || field.option == &Options::pressureStrength;
}

void Set(Options& options, const OptionField& field, int32_t value) {
    options.*field.option =
        IsSwitch(field) ? value != 0 : std::clamp<int32_t>(value, field.minimum, field.maximum);
}

// Some numbers count only while a box is checked.
bool IsInUse(const OptionField& field, const Options& options) {
    if (field.option == &Options::fadeSteps) return options.fadeSize || options.fadeStrength;
    if (field.option == &Options::width || field.option == &Options::height) return options.fixedSize;
    return field.option != &Options::offset || options.radial;
}

void EnableItems(HWND dialog, const EditedOptions& edited) {
    const bool hasPen = host->IsPressureAvailable() || edited.record.keepsPressureEnabled;
    for (const OptionField& field : edited.record.fields)
        if (field.item)
            SetItemEnabled(dialog, field.item, NeedsPen(field) ? hasPen : IsInUse(field, edited.options));
    if (edited.record.pressureFrame) SetItemEnabled(dialog, edited.record.pressureFrame, hasPen);
}

void AddItem(HWND dialog, const OptionField& field, int32_t value) {
    if (field.firstChoice)
        host->AddPopUpMenuItem(dialog, field.item, moduleInstance, field.firstChoice,
                               field.firstChoice + field.maximum - 1);
    else if (IsSwitch(field))
        host->AddCheckBoxItem(dialog, field.item);
    else
        AddWholeNumberItem(dialog, field.item, field.minimum, field.maximum, value);
    host->SetDialogItemValue(dialog, field.item, NeedsPen(field) && !host->IsPressureAvailable() ? 0 : value);
}

void TakeItems(HWND dialog, EditedOptions& edited) {
    for (const OptionField& field : edited.record.fields) {
        if (!field.item) continue;
        const double value = host->GetDialogItemValue(dialog, field.item);
        Set(edited.options, field, int32_t(std::clamp<double>(value, field.minimum, field.maximum)));
    }
    edited.options.fadeSwitch = edited.options.fadeSteps != 0;
}

bool HasNumbers(HWND dialog, const OptionsRecord& record) {
    std::vector<int32_t> numbers;
    for (const OptionField& field : record.fields)
        if (IsNumber(field)) numbers.push_back(field.item);
    return ValidateNumbers(dialog, numbers);
}
} // namespace

PaintToolOptions ReadToolSettings(int32_t id, const OptionsRecord& record) {
    std::vector<uint8_t> stored(size_t(record.size));
    const bool isStored =
        ReadStoredSettings(kPaintModuleCode, id, record.version, stored.data(), record.size);
    Options options;
    for (const OptionField& field : record.fields) {
        const bool isTaken = isStored && (!NeedsPen(field) || host->IsPressureAvailable());
        const int32_t value = isTaken ? Load(stored.data(), field) : field.standard;
        // A tool that shares the record may not have stored its own fields yet.
        Set(options, field, value == 0 && field.minimum > 0 ? field.standard : value);
    }
    return options;
}

Status WriteToolSettings(int32_t id, const OptionsRecord& record, const PaintToolOptions& options) {
    std::vector<uint8_t> stored(size_t(record.size));
    ReadStoredSettings(kPaintModuleCode, id, record.version, stored.data(), record.size);
    for (const OptionField& field : record.fields)
        std::memcpy(&stored[size_t(field.offset)], &(options.*field.option), size_t(field.bytes));
    return WriteStoredSettings(kPaintModuleCode, id, record.version, stored.data(), record.size);
}

uint8_t OptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    EditedOptions& edited = *static_cast<EditedOptions*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        for (const OptionField& field : edited.record.fields)
            if (field.item) AddItem(dialog, field, edited.options.*field.option);
    } else if (message == kMsgDialogItemHit && item != kCancelItem) {
        TakeItems(dialog, edited);
        if (item == kOKItem) return !HasNumbers(dialog, edited.record); // the host ends the dialog
    } else {
        return 0;
    }
    EnableItems(dialog, edited);
    return 1;
}

void AddWholeNumberItem(HWND dialog, int32_t item, int32_t minimum, int32_t maximum, int32_t value) {
    const DialogItemSpec spec{
        .item = int16_t(item), .minimum = minimum * kFixedOne, .maximum = maximum * kFixedOne, .decimals = 0};
    host->AddNumberItem(dialog, &spec);
    host->SetDialogItemValue(dialog, item, value);
}

void SetItemEnabled(HWND dialog, int32_t item, bool enabled) {
    (enabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
}

int32_t RunDialog(int16_t id, DialogProc procedure, void* userData, int32_t title) {
    const DialogRecord record{moduleInstance, id, procedure, userData, LoadResString(title)};
    return host->RunModalDialog(&record);
}
