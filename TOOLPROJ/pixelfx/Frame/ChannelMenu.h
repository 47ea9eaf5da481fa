// The pop-up in which a dialog lists the edited planes, with their composite first when there is one.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Dialog.h"
#include "TOOLPROJ/pixelfx/Frame/Parameters.h"

#include <string>
#include <vector>

struct ChannelEntries {
    std::vector<int32_t> planes; // whose channel is edited, the colours first
    int32_t mixedColors;         // the first entry stands for so many of them together; 0: there is none

    bool HasComposite() const { return mixedColors > 0; }
    bool IsMixed(int32_t plane) const;
    int32_t Count() const { return int32_t(planes.size()) + HasComposite(); }
    // From 0; -1 for a plane that isn't edited.
    int32_t EntryOf(int32_t plane) const;
};
// For tonal corrections: two or more colours of an RGB or CMYK image can be changed together.
ChannelEntries ChannelsToCorrect(const FilterRecord& record);
// For statistics: only all colours make one grey value.
ChannelEntries ChannelsToCount(const FilterRecord& record);

// On the command line a setting of an entry has the entry's number: "black" is that of the first one,
// "black-1" that of the second.
constexpr SettingName NameForEntry(const char* name, int32_t entry) {
    SettingName numbered{};
    size_t length = 0;
    for (; name[length]; ++length) numbered.text[length] = name[length];
    if (entry > 0) numbered.text[length++] = '-';
    if (entry >= 10) numbered.text[length++] = char('0' + entry / 10);
    if (entry > 0) numbered.text[length] = char('0' + entry % 10);
    return numbered;
}
constexpr char kEntryNumbersNote[] =
    "In RGB and CMYK pictures 1 is the first color, and what has no number changes all colors.";

// Fills the pop-up and shows the first entry; a single plane is named in the text item instead. The composite
// is named after its planes unless it has a name of its own.
void ShowChannelMenu(FilterDialog& dialog, const ChannelEntries& entries, int32_t popUpItem, int32_t textItem,
                     const std::string& compositeName = {});

// The entry that a key stands for: Control and a digit, 0 for the first. -1 when there is none; otherwise the
// pop-up shows it.
int32_t ChooseChannelByKey(FilterDialog& dialog, int32_t popUpItem, const DialogKey& key);
