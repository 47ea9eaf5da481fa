// Small things that the frames and controls draw.
#pragma once

#include "Platform/Windows/User/Window.h"

#include <initializer_list>

namespace user {

void Fill(HDC dc, const RECT& area, int systemColor);
inline void Fill(HDC dc, int left, int top, int right, int bottom, int systemColor) {
    Fill(dc, RECT{left, top, right, bottom}, systemColor);
}

enum class Glyph { kCheck, kBullet, kClose, kUp, kDown, kLeft, kRight };
// In the middle of the area.
void DrawGlyph(HDC dc, const RECT& area, Glyph glyph, int systemColor);

// In the middle of the area, too.
void DrawBitmap(HDC dc, const RECT& area, HBITMAP bitmap);

// DrawText; a disabled text is grey and has a bright edge.
void DrawLabel(HDC dc, const std::string& text, RECT area, UINT format, bool enabled);

// A context for measuring, with a font selected.
class TextMeasure {
public:
    explicit TextMeasure(HFONT font);
    ~TextMeasure();
    TextMeasure(const TextMeasure&) = delete;

    SIZE Extent(const std::string& text) const;
    // Of a text that & marks letters in, wrapped to the width when it isn't 0.
    SIZE LabelExtent(const std::string& text, int width = 0) const;
    int LineHeight() const;
    operator HDC() const { return dc; }

private:
    HDC dc;
    HGDIOBJ oldFont;
};

// The font of frames, menus and dialogs that name none.
HFONT SystemFont();
HFONT BoldSystemFont();

} // namespace user
