// A tool bar control with its pictures. Buttons go by their commands.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/User.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

constexpr AttributeRef kMixedFill{-1};

class RulerToolBar {
public:
    RulerToolBar(int32_t itemId, int32_t firstCommand, WORD bitmapId, int imageWidth, int imageHeight)
        : itemId(itemId), firstCommand(firstCommand), bitmapId(bitmapId), imageWidth(imageWidth),
          imageHeight(imageHeight) {}

    // A letter for each button: p pushed, x checked, o checked in a group, v and c with a drop-down arrow, m
    // pushed and never sized to its text, | a separator. Commands and pictures are counted on.
    void LayOutButtons(HWND dialog, std::string_view layout);

    void CheckButton(int32_t command, bool isOn) const { Send(TB_CHECKBUTTON, command, isOn); }
    void PressButton(int32_t command, bool isOn) const { Send(TB_PRESSBUTTON, command, isOn); }
    void EnableButton(int32_t command, bool isOn) const { Send(TB_ENABLEBUTTON, command, isOn); }
    void SetButtonIndeterminate(int32_t command, bool isOn) const { Send(TB_INDETERMINATE, command, isOn); }
    bool IsButtonChecked(int32_t command) const { return Send(TB_ISBUTTONCHECKED, command); }
    bool IsButtonIndeterminate(int32_t command) const { return Send(TB_ISBUTTONINDETERMINATE, command); }
    int32_t CommandToIndex(int32_t command) const { return int32_t(Send(TB_COMMANDTOINDEX, command)); }
    void ShowToolBar(bool isShown) const { ShowWindow(window, isShown ? SW_SHOWNA : SW_HIDE); }

    RECT GetButtonRect(int32_t command) const;
    POINT PointBelow(int32_t command) const; // its bottom left corner on the screen
    void SetButtonImage(int32_t command, int image) const;
    void SetButtonText(int32_t command, std::string text) const;
    void SetButtonWidth(int32_t command, int pixels) const;
    void RedrawButton(int32_t command) const;

    // A sample of a fill beside the button's picture: none, kMixedFill, or one that is copied.
    void SetSwatch(int32_t command, AttributeRef fill);
    AttributeRef SwatchOf(int32_t command) { return swatches[command].fillRef; }
    void DrawSwatch(HDC context, int32_t command, bool isPressed);

    HWND window;

private:
    struct ToolBarButtonEntry {
        uint32_t fillKind = 0;
        std::vector<uint8_t> fillData;
        AttributeRef fillRef;
    };

    LRESULT Send(UINT message, int32_t command, LPARAM value = 0) const {
        return SendMessageA(window, message, WPARAM(command), value);
    }
    TBBUTTONINFOA Exchange(UINT message, int32_t command, DWORD mask, TBBUTTONINFOA info) const;
    void AttachToolBar(HWND dialog);

    int32_t itemId, firstCommand;
    WORD bitmapId;
    int imageWidth, imageHeight;
    std::map<int32_t, ToolBarButtonEntry> swatches;
};
