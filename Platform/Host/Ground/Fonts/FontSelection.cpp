// The font of the current view: selecting it into the device context, and measuring with it.
#include "Core/API/Drawing.h"
#include "Core/API/TextRecords.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"

namespace {
// What ApplyTextFont selected last. It is deleted once another one takes its place.
struct SelectedFont {
    HFONT font;
    ~SelectedFont() {
        if (font) DeleteObject(font);
    }
};

ViewSettings* Settings() {
    return hostGlobals->currentView ? hostGlobals->currentView->settings : nullptr;
}
} // namespace

void ApplyTextFont() {
    const ViewSettings* settings = Settings();
    if (!settings || !settings->context) return;
    const double scale = settings->scaleV ? double(settings->scaleV) / kFixedOne : 1;
    const HFONT font =
        NewDrawingFont(settings->font, settings->textFace, settings->textSize * scale / kFixedOne);
    SelectObject(settings->context, font);
    SelectedFont& selected = State<SelectedFont>();
    if (selected.font) DeleteObject(selected.font);
    selected.font = font;
}

static void SaveTextFont(SavedTextFont* saved) {
    const ViewSettings* settings = Settings();
    if (settings) *saved = {nullptr, settings->font, settings->textFace, settings->textSize};
}

static void SetTextFont(Fixed size, int16_t font, int32_t face) {
    ViewSettings* settings = Settings();
    if (!settings) return;
    settings->textSize = size;
    settings->font = font;
    settings->textFace = uint8_t(face);
    ApplyTextFont();
}

static void RestoreTextFont(const SavedTextFont* saved) {
    SetTextFont(saved->size, saved->number, saved->face);
}

static void GetViewFontMetrics(int32_t* ascent, int32_t* descent, int32_t* leading) {
    TEXTMETRICA metrics{};
    if (const ViewSettings* settings = Settings()) GetTextMetricsA(settings->context, &metrics);
    *ascent = metrics.tmAscent;
    *descent = metrics.tmDescent;
    *leading = metrics.tmExternalLeading;
}

static uint8_t GlyphNeedsDescent(const uint8_t* text) {
    return NameOf(text).find_first_of("gjpqy,;()[]{}|_$\xB5") != std::string::npos;
}

void BuildFontSelection(FontProcs& procs) {
    procs.ApplyTextFont = ApplyTextFont;
    procs.SaveTextFont = SaveTextFont;
    procs.SetTextFont = SetTextFont;
    procs.RestoreTextFont = RestoreTextFont;
    procs.GetViewFontMetrics = GetViewFontMetrics;
    procs.GlyphNeedsDescent = GlyphNeedsDescent;
}
