// The dialogs work on copies: Cancel changes nothing, but for user standards that were saved or deleted.
#pragma once

#include "Core/API/Dimensions.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Layout/Geometry.h"
#include "TOOLPROJ/DimMgr/Texts.h"
#include "TOOLPROJ/kits/owners/Owned.h"

namespace measure {

// Begins with the group of the record's currentSubtype. True after OK.
bool RunSettingsDialog(DimModuleRecord& record);

// The same for the settings and the standard of one dimension, whose type stays.
bool RunSettingsDialog(DimObjectRecord& dimension);

void RunStandardsDialog(DimStandard& standard);

// What the two share.

using OwnedMenu = Owned<MenuRef, &HostProcs::DisposeMenu>;

inline bool RunDialog(int16_t id, DialogProc procedure, void* data, TextId title) {
    const DialogRecord record{moduleInstance, id, procedure, data, LoadResString(title)};
    return host->RunModalDialog(&record) > 0;
}

inline void AddNumber(HWND dialog, int32_t item, double minimum, double maximum, double step,
                      int16_t decimals) {
    const auto lowest = Fixed(std::floor(minimum * kFixedOne)); // so that a tenth itself is allowed
    const DialogItemSpec spec{int16_t(item), kItemNumber, lowest, ToFixed(maximum), ToFixed(step), decimals};
    host->AddNumberItem(dialog, &spec);
}

inline int16_t ChoiceIn(HWND dialog, int32_t item) {
    return int16_t(host->GetDialogItemValue(dialog, item));
}

constexpr int32_t kTextFirstUnit = 900; // four of lengths, then four of angles
constexpr int16_t kLengthUnits = 4;

} // namespace measure
