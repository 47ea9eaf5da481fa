#include "Platform/Windows/User/ToolBar.h"

#include <algorithm>

namespace user {
namespace {
constexpr int kSpace = 3, kSeparatorWidth = 8; // pixels
}

bool ToolBar::HasArrow(const ToolButton& button) const {
    return (button.style & TBSTYLE_DROPDOWN) && (moreStyle & TBSTYLE_EX_DRAWDDARROWS);
}

int ToolBar::WidthOf(const ToolButton& button, const TextMeasure& measure) const {
    if (button.IsSeparator()) return button.image > 0 ? button.image : kSeparatorWidth;
    if (button.width > 0) return button.width;
    int width = buttonSize.cx;
    if (!button.text.empty()) {
        const int textWidth = int(measure.LabelExtent(button.text).cx) + 2 * kSpace;
        width = Style() & TBSTYLE_LIST ? imageSize.cx + kSpace + textWidth : std::max(width, textWidth);
    }
    return width + (HasArrow(button) ? kToolArrowWidth : 0);
}

int ToolBar::RowHeight(const TextMeasure& measure) const {
    const bool hasTexts = std::any_of(buttons.begin(), buttons.end(),
                                      [](const ToolButton& button) { return !button.text.empty(); });
    if (!hasTexts) return buttonSize.cy;
    const int text = measure.LineHeight();
    return std::max<int>(buttonSize.cy, Style() & TBSTYLE_LIST ? text + 2 : imageSize.cy + text + 2 * kSpace);
}

void ToolBar::LayOut() {
    const TextMeasure measure(font);
    const int height = RowHeight(measure);
    int x = 0, y = Style() & (TBSTYLE_FLAT | CCS_NODIVIDER) ? 0 : 2;
    for (ToolButton& button : buttons) {
        const int width = WidthOf(button, measure);
        button.place = {x, y, x + width, y + height};
        x += width;
        if (!button.Is(TBSTATE_WRAP)) continue;
        x = 0;
        y += button.IsSeparator() ? height + width : height;
    }
    Redraw();
}

RECT ToolBar::Bounds() const {
    RECT all{};
    for (const ToolButton& button : buttons) UnionRect(&all, &all, &button.place);
    return all;
}

int ToolBar::RowCount() const {
    const size_t wraps = size_t(std::count_if(buttons.begin(), buttons.end(),
                                              [](const ToolButton& b) { return b.Is(TBSTATE_WRAP); }));
    return int(wraps) + (buttons.empty() || !buttons.back().Is(TBSTATE_WRAP));
}

// Rows that are there already stay as they are.
void ToolBar::SetRows(int rows) {
    if (rows == RowCount() || rows <= 0) return;
    const int perRow = std::max(1, (int(buttons.size()) + rows - 1) / rows);
    for (size_t i = 0; i < buttons.size(); i++) {
        const bool endsRow = (int(i) + 1) % perRow == 0 && i + 1 < buttons.size();
        buttons[i].state = BYTE((buttons[i].state & ~TBSTATE_WRAP) | (endsRow ? TBSTATE_WRAP : 0));
    }
    LayOut();
}

void ToolBar::AutoSize() {
    LayOut();
    if (Style() & CCS_NORESIZE) return;
    RECT parent;
    GetClientRect(GetParent(window), &parent);
    const int height = Bounds().bottom + 2;
    const int y = (Style() & CCS_BOTTOM) == CCS_BOTTOM ? parent.bottom - height : 0;
    const UINT flags = SWP_NOZORDER | SWP_NOACTIVATE | (Style() & CCS_NOPARENTALIGN ? SWP_NOMOVE : 0);
    SetWindowPos(window, {}, 0, y, Style() & CCS_NOPARENTALIGN ? self.Width() : int(parent.right), height,
                 flags);
}
} // namespace user
