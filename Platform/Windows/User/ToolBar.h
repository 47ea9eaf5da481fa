// The tool bar control.
#pragma once

#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"

namespace user {

constexpr int kToolArrowWidth = 11; // beside a button that drops something down

struct ToolButton {
    int image = 0, command = 0;
    BYTE state = 0, style = 0;
    uintptr_t data = 0;
    std::string text;
    int width = 0; // set by the program; 0 for what it needs
    RECT place{};

    bool IsSeparator() const { return style & TBSTYLE_SEP; }
    bool Is(BYTE flag) const { return state & flag; }
};

class ToolBar : public StandardControl {
public:
    explicit ToolBar(HWND window) : StandardControl(window) {}
    ~ToolBar() override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    ToolButton* Find(WPARAM command);
    ToolButton* Under(POINT point);

    // ToolBarLayout.cpp
    void LayOut();
    int WidthOf(const ToolButton& button, const TextMeasure& measure) const;
    int RowHeight(const TextMeasure& measure) const;
    int RowCount() const;
    RECT Bounds() const;
    void SetRows(int rows);
    void AutoSize();
    bool HasArrow(const ToolButton& button) const;

    // ToolBarPaint.cpp
    void Paint();
    void DrawButton(HDC dc, const ToolButton& button) const;
    void DrawFace(HDC dc, const ToolButton& button) const;
    LRESULT CustomDraw(HDC dc, DWORD stage, const ToolButton* button) const;

    int AddImages(const TBADDBITMAP& source);
    void Add(const TBBUTTON& added);
    void SetState(ToolButton& button, BYTE flag, bool on);
    void Check(ToolButton& button, bool on);
    void Press(ToolButton& button, POINT point);
    void Release(POINT point);
    LRESULT ReadInfo(WPARAM command, TBBUTTONINFOA& info);
    bool ChangeInfo(WPARAM command, const TBBUTTONINFOA& info);
    LRESULT HandleButtons(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleStates(UINT message, WPARAM wParam, LPARAM lParam);

    std::vector<ToolButton> buttons;
    HIMAGELIST images;
    SIZE imageSize{16, 15}, buttonSize{23, 22};
    DWORD moreStyle = 0;
    int pressed = 0; // the command of the button that the mouse went down on
};

} // namespace user
