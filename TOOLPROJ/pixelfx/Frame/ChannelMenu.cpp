#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/MenuText.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"
#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"
#include "TOOLPROJ/pixelfx/Frame/Pixels.h"

#include <algorithm>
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

int32_t ChannelEntries::EntryOf(int32_t plane) const {
    const auto found = std::ranges::find(planes, plane);
    return found == planes.end() ? -1 : int32_t(found - planes.begin()) + HasComposite();
}

bool ChannelEntries::IsMixed(int32_t plane) const {
    return HasComposite() && EntryOf(plane) <= mixedColors;
}

static int32_t CountColors(const FilterRecord& record, const std::vector<int32_t>& planes) {
    return int32_t(std::ranges::count_if(planes, [&](int32_t plane) { return IsColor(record, plane); }));
}

ChannelEntries ChannelsToCorrect(const FilterRecord& record) {
    const std::vector<int32_t> planes = EditedPlanes(record);
    const bool canMix = record.imageMode == kRgbMode || record.imageMode == kCmykMode;
    const int32_t colors = CountColors(record, planes);
    return {planes, canMix && colors > 1 ? colors : 0};
}

ChannelEntries ChannelsToCount(const FilterRecord& record) {
    const std::vector<int32_t> planes = EditedPlanes(record);
    const bool hasGrayValue = HasAllColors(record) && int32_t(planes.size()) == record.planes;
    return {planes, hasGrayValue ? CountColors(record, planes) : 0};
}

void ShowChannelMenu(FilterDialog& dialog, const ChannelEntries& entries, int32_t popUpItem, int32_t textItem,
                     const std::string& compositeName) {
    constexpr int32_t kMenuName = 18020;
    std::vector<std::string> names;
    for (const int32_t plane : entries.planes) names.push_back(GetChannelName(dialog.record, plane));
    host->AddPopUpMenuItem(dialog.window, popUpItem, moduleInstance, 0, 0);
    if (names.size() == 1) {
        host->HideDialogItem(dialog.window, popUpItem);
        host->SetDialogItemText(dialog.window, textItem, names[0].c_str());
        host->ShowDialogItem(dialog.window, textItem);
        return;
    }
    host->HideDialogItem(dialog.window, textItem);
    const MenuRef menu = dialog.channels = host->LoadNamedMenu(LoadResString(kMenuName));
    if (!menu) return;
    if (entries.HasComposite()) {
        std::string letters;
        for (int32_t i = 0; i < entries.mixedColors; ++i) letters += ChannelLetter(names[size_t(i)]);
        AddEntry(menu, compositeName.empty() ? letters : compositeName);
    }
    for (const std::string& name : names) AddEntry(menu, MenuTextOfName(name));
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
