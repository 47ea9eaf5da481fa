#include "Platform/Host/Desk/Paint/ChannelsPalette.h"

#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/User.h"

#include <algorithm>

namespace {
constexpr int16_t kChannelsDialog = 18101;
constexpr int32_t kFirstItem = 100, kRowHeight = 20, kColumnWidth = 130, kMargin = 6;

// Each row has a check box of each kind.
constexpr struct {
    const char* verb;
    uint8_t ImageInfoChannel::*flag;
} kColumns[] = {{"Edit ", &ImageInfoChannel::targeted}, {"Show ", &ImageInfoChannel::visible}};

struct ChannelsPalette {
    HWND window;
};

ImageDocInfo* Edited() {
    return GetImageDocInfo(GetPaintEditDocument());
}

void AddRows(HWND palette) {
    const LRESULT font = SendMessageA(palette, WM_GETFONT, 0, 0);
    for (int32_t i = 0; i < 2 * kMostImageChannels; ++i) {
        const HWND box =
            CreateWindowExA(0, "Button", "", WS_CHILD | WS_TABSTOP | BS_AUTOCHECKBOX,
                            kMargin + i % 2 * kColumnWidth, kMargin + i / 2 * kRowHeight, kColumnWidth,
                            kRowHeight, palette, HMENU(uint32_t(kFirstItem + i)), {}, nullptr);
        SendMessageA(box, WM_SETFONT, WPARAM(font), 0);
        AddCheckBoxItem(palette, kFirstItem + i);
    }
}

void TakeChannels(ImageDocInfo& info) {
    // Something is always edited.
    if (std::none_of(info.channels, info.channels + info.image->channelCount,
                     [](const ImageInfoChannel& channel) { return channel.targeted; }))
        for (int32_t i = 0; i < info.colorChannelCount; ++i)
            info.channels[i].targeted = info.channels[i].visible = 1;
    TellPaintTool(kMsgPaintImageModeChanged);
    RedrawPaintDocument(GetPaintEditDocument());
    UpdateChannelsPalette();
}

uint8_t ChannelsProcedure(HWND palette, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) AddRows(palette);
    ImageDocInfo* info = Edited();
    if (message != kMsgDialogItemHit || item < kFirstItem || !info) return 0;
    const int32_t box = item - kFirstItem;
    info->channels[box / 2].*kColumns[box % 2].flag = GetDialogItemValue(palette, item) != 0;
    TakeChannels(*info);
    return 1;
}
} // namespace

void ShowChannelsPalette() {
    HWND& palette = State<ChannelsPalette>().window;
    const DialogRecord record{hostGlobals->hostInstance, kChannelsDialog, ChannelsProcedure, nullptr,
                              "Channels"};
    if (!IsWindow(palette)) palette = CreateModelessDialog(&record, 0, 0);
    UpdateChannelsPalette();
    ShowPaletteWindow(palette);
}

void UpdateChannelsPalette() {
    const HWND palette = State<ChannelsPalette>().window;
    if (!IsWindow(palette)) return;
    const ImageDocInfo* info = Edited();
    const int32_t count = info ? info->image->channelCount : 0;
    for (int32_t i = 0; i < 2 * kMostImageChannels; ++i) {
        const HWND box = GetDlgItem(palette, kFirstItem + i);
        ShowWindow(box, i / 2 < count ? SW_SHOWNA : SW_HIDE);
        if (i / 2 >= count) continue;
        SetWindowTextA(box, (std::string(kColumns[i % 2].verb) + info->image->channels[i / 2].name).c_str());
        SetDialogItemValue(palette, kFirstItem + i, info->channels[i / 2].*kColumns[i % 2].flag);
    }
    SetWindowSize(palette, 2 * (kMargin + kColumnWidth), 2 * kMargin + std::max(count, 1) * kRowHeight);
}

void AddChannelState(ImageDocInfo& info, int32_t index) {
    info.channels[index] = {};
    SetPaintColors(GetPaintColors()); // it gets its values of them
    TakeChannels(info);
}

void RemoveChannelState(ImageDocInfo& info, int32_t index) {
    DisposeChannel(info.channels[index].workCopy);
    info.channels[index] = {};
    TakeChannels(info);
}

void BuildChannelsPalette() {
    auto& suite = HostSuite<ChannelPaletteSuite>("KTR ChanPal Suite", 1);
    suite.GetChannelPalette = [] { return ChannelPaletteRef{1}; };
    suite.RemoveChannelRow =
        suite.UpdateChannelRow = [](ChannelPaletteRef, int32_t) { UpdateChannelsPalette(); };
    suite.InsertChannelRow = [](ChannelPaletteRef, int32_t) {
        SetPaintColors(GetPaintColors()); // as above
        UpdateChannelsPalette();
    };
}
