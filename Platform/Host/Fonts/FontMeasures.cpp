#include "Core/API/TextRecords.h"
#include "Platform/Host/Fonts/Fonts.h"
#include "Platform/Windows/Gdi.h"

#include <cmath>
#include <map>

namespace {

constexpr int kMeasuredEm = 2048;

HFONT MakeFont(const InstalledFace& shown, uint8_t face, int height) {
    LOGFONTA font{};
    font.lfHeight = -height;
    font.lfWeight = face & kFaceBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = (face & kFaceItalic) != 0;
    font.lfUnderline = (face & kFaceUnderline) != 0;
    font.lfStrikeOut = (face & kFaceStrikeout) != 0;
    font.lfCharSet = shown.characterSet;
    font.lfQuality = ANTIALIASED_QUALITY;
    shown.name.copy(font.lfFaceName, LF_FACESIZE - 1);
    return CreateFontIndirectA(&font);
}

FontMeasures Measure(const InstalledFace& shown, uint8_t face) {
    const HDC context = CreateCompatibleDC(nullptr);
    const HFONT font = MakeFont(shown, face, kMeasuredEm);
    const HGDIOBJ former = SelectObject(context, font);
    TEXTMETRICA metrics{};
    GetTextMetricsA(context, &metrics);
    int widths[256] = {};
    GetCharWidth32A(context, 0, 255, widths);
    SelectObject(context, former);
    DeleteObject(font);
    DeleteDC(context);

    FontMeasures result{double(metrics.tmAscent) / kMeasuredEm,
                        double(metrics.tmDescent) / kMeasuredEm,
                        double(metrics.tmExternalLeading) / kMeasuredEm,
                        {}};
    for (int i = 0; i < 256; i++) result.widths[i] = double(widths[i]) / kMeasuredEm;
    return result;
}

} // namespace

const FontMeasures& MeasuresOf(int16_t font, uint8_t face) {
    static std::map<std::pair<std::string, uint8_t>, FontMeasures> known;
    const InstalledFace& shown = ShownFace(font);
    const uint8_t shape = face & (kFaceBold | kFaceItalic);
    const auto found = known.find({shown.name, shape});
    if (found != known.end()) return found->second;
    return known[{shown.name, shape}] = Measure(shown, shape);
}

HFONT NewDrawingFont(int16_t font, uint8_t face, double emHeight) {
    return MakeFont(ShownFace(font), face, std::max(1, int(std::lround(emHeight))));
}
