#include "TOOLPROJ/kits/tools/Labels.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"

#include <cstring>

void DrawBevelFrame(HDC context, ShortRect rect, int16_t width, bool sunken, const uint8_t* color) {
    // Bytes wrap around, so a light colour's lighter edge is dark and still shows.
    const auto edge = [&](int32_t change) {
        const auto word = [&](int i) { return uint16_t(uint8_t(color[i] + change) * 257); };
        return color ? RGBColor{word(0), word(1), word(2)} : RGBColor{};
    };
    const auto fill = [&](int32_t top, int32_t left, int32_t bottom, int32_t right, bool light) {
        const ShortRect line{int16_t(top), int16_t(left), int16_t(bottom), int16_t(right)};
        const RGBColor given = edge(light ? 50 : -50);
        host->FillRectangle(context, &line, color ? &given : nullptr,
                            color   ? kColorGiven
                            : light ? kColorGround
                                    : kColorShadow);
    };
    const auto [top, left, bottom, right] = rect;
    for (int i = 1; i <= width; ++i) fill(bottom - i, left + i - 1, bottom - i + 1, right, sunken);
    for (int i = 1; i <= width; ++i) fill(top + i - 1, right - i, bottom, right - i + 1, sunken);
    for (int i = 1; i <= width; ++i) fill(top + i - 1, left, top + i, right - i + 1, !sunken);
    for (int i = 1; i <= width; ++i) fill(top, left + i - 1, bottom - i + 1, left + i, !sunken);
}

static HFONT CreateStyledFont(void (*style)(LOGFONTA&)) {
    LOGFONTA font;
    if (!GetObjectA(host->GetDialogFont(), sizeof font, &font)) return {};
    style(font);
    return CreateFontIndirectA(&font);
}
HFONT CreateUnderlineFont() {
    return CreateStyledFont([](LOGFONTA& font) { font.lfUnderline = 1; });
}
HFONT CreateUnderlineItalicFont() {
    return CreateStyledFont([](LOGFONTA& font) { font.lfUnderline = font.lfItalic = 1; });
}
HFONT CreateBoldFont() {
    return CreateStyledFont([](LOGFONTA& font) { font.lfWeight = 700; });
}
HFONT CreateBoldItalicFont() {
    return CreateStyledFont([](LOGFONTA& font) {
        font.lfWeight = 700;
        font.lfItalic = 1;
    });
}

void DrawLabelText(HDC context, const char* text, ShortRect rect, int16_t indent, bool underline,
                   bool italic) {
    const HFONT made = !underline ? HFONT() : italic ? CreateUnderlineItalicFont() : CreateUnderlineFont();
    const HFONT font = made ? made : italic ? host->GetAltDialogFont() : host->GetDialogFont();
    const HGDIOBJ formerFont = SelectObject(context, font);
    const int formerMode = SetBkMode(context, TRANSPARENT);
    SetTextAlign(context, TA_LEFT | TA_TOP);
    RECT clip;
    MakeRectFromPoints(rect, &clip);
    ExtTextOutA(context, rect.left + indent, rect.top + 2, ETO_CLIPPED, &clip, text, UINT(std::strlen(text)),
                nullptr);
    SelectObject(context, formerFont);
    SetBkMode(context, formerMode);
    if (made) DeleteObject(made);
}
