#include "TOOLPROJ/DimMgr/Records/Fonts.h"

#include "Core/API/Drawing.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/DimMgr/Layout/Geometry.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <map>
#include <utility>

namespace measure {

namespace {

constexpr int16_t kMeasuringSize = 256; // large, so that whole pixels are fine enough

std::string ShownFontName(int16_t font) {
    PascalString name{};
    host->GetFontName(font, name);
    return TextIn(name);
}

struct Heights {
    int32_t ascent, descent;
};

Heights MeasureHeights(int16_t font, uint8_t face) {
    ViewSettings& settings = *hostGlobals->currentView->settings;
    const HDC context = CreateCompatibleDC(nullptr);
    const OnExit done([&] { DeleteDC(context); });
    const ReplacedValue before(settings, settings);
    settings.context = context;
    settings.scaleV = kFixedOne;
    host->SetTextFont(kMeasuringSize * kFixedOne, font, face);
    Heights heights{};
    int32_t leading;
    host->GetViewFontMetrics(&heights.ascent, &heights.descent, &leading);
    return heights;
}

// Kept by name, since each document numbers its fonts itself.
Heights HeightsOf(int16_t font, uint8_t face) {
    static std::map<std::pair<std::string, uint8_t>, Heights> known;
    const auto [place, isNew] = known.try_emplace({ShownFontName(font), face});
    if (isNew) place->second = MeasureHeights(font, face);
    return place->second;
}

} // namespace

double WidthOf(const FontPart& part, uint8_t face) {
    TextStyle style{};
    style.font = part.font;
    style.face = face;
    style.size = kMeasuringSize;
    TextRunLayout run{};
    run.style = &style;
    const std::string& text = part.characters;
    return FromFixed(host->MeasureTextRun(text.data(), int32_t(text.size()), &run)) / kMeasuringSize;
}

void SetFont(DimObjectRecord& record, int16_t font) {
    PascalString name{};
    host->GetRequestedFontName(font, name);
    record.textStyle.font = font;
    SetText(record.fontName, TextIn(name));
}

void RenumberFont(DimObjectRecord& record) {
    DocumentFont font{};
    SetText(font.name, TextIn(record.fontName));
    if (record.textStyle.font)
        record.textStyle.font = font.name[0] ? host->AddMissingFont(&font) : kUsualFont;
}

Lettering LetteringOf(const DimTextStyle& style, const std::string& unitSymbol) {
    const int16_t font = style.font;
    const auto face = uint8_t(style.style);
    const Heights heights = HeightsOf(font, face);
    PascalString symbol;
    SetText(symbol, unitSymbol);
    Lettering lettering{.size = std::max<double>(style.size, 1),
                        .ascent = double(heights.ascent) / kMeasuringSize,
                        .descent = double(heights.descent) / kMeasuringSize,
                        .needsDescent = host->GlyphNeedsDescent(symbol) != 0,
                        .widthOf = [font, face](const std::string& text) {
                            double width = 0;
                            for (const FontPart& part : PartsInFonts(text, font))
                                width += WidthOf(part, face);
                            return width;
                        }};
    if (hostGlobals->doubleByteSystem && host->IsDoubleByteFont(font)) lettering.plusMinus = "\x81\x7D";
    return lettering;
}

} // namespace measure
