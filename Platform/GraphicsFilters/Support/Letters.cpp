#include "Platform/GraphicsFilters/Support/Letters.h"

#include "Platform/Windows/Gdi/GlyphNumbers.h"

namespace filters {
namespace {
constexpr int kSize = 2048; // so that nothing is fitted to pixels

HFONT FontOf(const Face& face) {
    LOGFONTA wanted{};
    wanted.lfHeight = -kSize;
    wanted.lfWeight = face.isBold ? FW_BOLD : FW_NORMAL;
    wanted.lfItalic = face.isItalic;
    face.family.copy(wanted.lfFaceName, sizeof wanted.lfFaceName - 1);
    return CreateFontIndirectA(&wanted);
}
} // namespace

std::string Face::StyleName() const {
    return std::string(isBold || isItalic ? " " : "") + (isBold ? "Bold" : "") + (isItalic ? "Italic" : "");
}

Letters::Letters(const Face& face)
    : context(CreateCompatibleDC(nullptr)), font(FontOf(face)), widths(0x10000, -1) {
    SelectObject(context, font);
    SetTextAlign(context, TA_LEFT | TA_BASELINE);
    SetBkMode(context, TRANSPARENT);
}

Letters::~Letters() {
    DeleteDC(context);
    DeleteObject(font);
}

WORD Letters::GlyphOf(char16_t character, DWORD flags) const {
    WORD glyph = 0;
    GetGlyphIndicesW(context, &character, 1, &glyph, flags);
    return glyph;
}

bool Letters::Has(char16_t character) const {
    return GlyphOf(character, GGI_MARK_NONEXISTING_GLYPHS) != kNoGlyph;
}

GLYPHMETRICS Letters::MetricsOf(char16_t character) const {
    constexpr MAT2 kAsItIs{{0, 1}, {}, {}, {0, 1}};
    GLYPHMETRICS metrics{};
    GetGlyphOutlineA(context, GlyphOf(character), GGO_METRICS | GGO_GLYPH_INDEX, &metrics, 0, nullptr,
                     &kAsItIs);
    return metrics;
}

double Letters::WidthOf(char16_t character) {
    float& width = widths[character];
    if (width < 0) width = float(MetricsOf(character).gmCellIncX) / kSize;
    return double(width);
}

Box Letters::BoxOf(char16_t character) const {
    const GLYPHMETRICS metrics = MetricsOf(character);
    const double left = metrics.gmptGlyphOrigin.x, top = -metrics.gmptGlyphOrigin.y;
    return {left / kSize, top / kSize, (left + metrics.gmBlackBoxX) / kSize,
            (top + metrics.gmBlackBoxY) / kSize};
}

double Letters::Ascent() const {
    TEXTMETRICA metrics{};
    GetTextMetricsA(context, &metrics);
    return double(metrics.tmAscent) / kSize;
}

Letters::Line Letters::Underline() const {
    OUTLINETEXTMETRICA metrics{}; // Type 1 fonts leave it as it is
    metrics.otmsUnderscorePosition = -kSize / 12;
    metrics.otmsUnderscoreSize = kSize / 20;
    GetOutlineTextMetricsA(context, sizeof metrics, &metrics);
    const double top = -metrics.otmsUnderscorePosition;
    return {top / kSize, (top + metrics.otmsUnderscoreSize) / kSize};
}

Path Letters::OutlineOf(char16_t character) const {
    const WORD glyph = GlyphOf(character);
    BeginPath(context);
    ExtTextOutA(context, 0, 0, ETO_GLYPH_INDEX, nullptr, reinterpret_cast<const char*>(&glyph), 1, nullptr);
    EndPath(context);
    const int count = std::max(GetPath(context, nullptr, nullptr, 0), 0);
    std::vector<POINT> points(static_cast<size_t>(count));
    std::vector<BYTE> types(points.size());
    GetPath(context, points.data(), types.data(), count);

    const auto at = [&](size_t i) { return Point{double(points[i].x), double(points[i].y)} * (1.0 / kSize); };
    Path path;
    for (size_t i = 0; i < points.size(); ++i) {
        const int step = types[i] & ~PT_CLOSEFIGURE;
        if (step == PT_MOVETO) path.MoveTo(at(i));
        if (step == PT_LINETO) path.LineTo(at(i));
        if (step == PT_BEZIERTO && i + 2 < points.size()) {
            path.CurveTo(at(i), at(i + 1), at(i + 2));
            i += 2;
        }
        if (types[i] & PT_CLOSEFIGURE) path.Close();
    }
    std::erase_if(path.contours, [](const Contour& contour) { return contour.points.size() < 4; });
    return path;
}

} // namespace filters
