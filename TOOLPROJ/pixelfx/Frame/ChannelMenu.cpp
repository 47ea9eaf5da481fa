#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <string>

static std::string GetChannelName(const FilterRecord& record, int32_t plane) {
    const int32_t channel = record.hostProc->planeChannelIds[plane];
    LockableHandle handle{};
    if (record.getPropertyObsolete(FourCC("8BIM"), FourCC("nmch"), channel, nullptr, &handle) || !handle)
        return '#' + std::to_string(channel + 1);
    const HandleProcedures& handles = *record.handleProcs;
    const std::string name(static_cast<const char*>(handles.lockProc(handle, false)),
                           size_t(handles.getSizeProc(handle)));
    handles.unlockProc(handle);
    handles.disposeProc(handle);
    return name;
}

// The letter for a channel in the name of the composite: K for black, in the user's language.
static char ChannelLetter(const std::string& name) {
    constexpr int32_t kFirstName = 14115, kLastName = 14127; // each followed by its abbreviation
    for (int32_t id = kFirstName; id <= kLastName; id += 2)
        if (name == LoadResString(id).GetResString()) return *LoadResString(id + 1).GetResString();
    return name[0];
}

static void AddEntry(MenuRef menu, const std::string& text) {
    if (const MenuRef entry = host->CreateMenuItem(text.c_str(), 0, 0)) host->InsertMenuItem(menu, entry, 0);
}

int32_t EntryOfPlane(const FilterRecord& record, int32_t plane) {
    return CountCompositePlanes(record) ? plane + 1 : plane;
}

void ShowChannelMenu(FilterDialog& dialog, int32_t popUpItem, int32_t textItem, const char* compositeName) {
    constexpr int32_t kMenuName = 18020;
    const FilterRecord& record = dialog.record;
    host->AddPopUpMenuItem(dialog.window, popUpItem, moduleInstance, 0, 0);
    if (record.planes < 2) {
        host->HideDialogItem(dialog.window, popUpItem);
        host->SetDialogItemText(dialog.window, textItem, GetChannelName(record, 0).c_str());
        host->ShowDialogItem(dialog.window, textItem);
        return;
    }
    host->HideDialogItem(dialog.window, textItem);
    const MenuRef menu = dialog.channels = host->LoadNamedMenu(LoadResString(kMenuName));
    if (!menu) return;
    if (compositeName ? HasComposite(record) : CountCompositePlanes(record) > 0) {
        std::string composite = compositeName ? compositeName : "";
        for (int32_t plane = 0; plane < CountCompositePlanes(record) && !compositeName; ++plane)
            composite += ChannelLetter(GetChannelName(record, plane));
        AddEntry(menu, composite);
    }
    for (int32_t plane = 0; plane < record.planes; ++plane) AddEntry(menu, GetChannelName(record, plane));
    host->SetDialogItemMenu(dialog.window, popUpItem, menu);
    host->SetDialogItemValue(dialog.window, popUpItem, 1);
}

int32_t ChooseChannelByKey(FilterDialog& dialog, int32_t popUpItem, const DialogKey& key) {
    if (key.modifiers != kControlKey || key.character < '0' || key.character > '9') return -1;
    const int32_t entry = key.character - '0';
    const MenuRef menu = host->GetDialogItemMenu(dialog.window, popUpItem);
    if (!menu || entry >= host->CountMenuItems(menu)) return -1;
    host->SetDialogItemValue(dialog.window, popUpItem, entry + 1);
    return entry;
}
