#include "Platform/GraphicsFilters/Writers/Letters.h"

#include "Platform/GraphicsFilters/Support/Faces.h"
#include "Platform/Windows/Gdi.h"

using namespace filters;

namespace {
constexpr int kFontSize = 2048; // so that nothing is fitted to pixels

// The steps of a letter's outline, from its origin on the base line.
struct Letter {
    std::vector<POINT> points;
    std::vector<BYTE> types;
};

class LetterContext {
public:
    explicit LetterContext(const Face& face) {
        LOGFONTA wanted{};
        wanted.lfHeight = -kFontSize;
        wanted.lfWeight = face.isBold ? FW_BOLD : FW_NORMAL;
        wanted.lfItalic = face.isItalic;
        face.family.copy(wanted.lfFaceName, sizeof wanted.lfFaceName - 1);
        font = CreateFontIndirectA(&wanted);
        SelectObject(context, font);
        SetTextAlign(context, TA_LEFT | TA_BASELINE);
        SetBkMode(context, TRANSPARENT);
    }
    LetterContext(const LetterContext&) = delete;
    ~LetterContext() {
        DeleteDC(context);
        DeleteObject(font);
    }

    Letter Trace(char character) const {
        BeginPath(context);
        TextOutA(context, 0, 0, &character, 1);
        EndPath(context);
        const int count = std::max(GetPath(context, nullptr, nullptr, 0), 0);
        Letter letter{std::vector<POINT>(size_t(count)), std::vector<BYTE>(size_t(count))};
        GetPath(context, letter.points.data(), letter.types.data(), count);
        return letter;
    }

private:
    const HDC context = CreateCompatibleDC(nullptr);
    HFONT font;
};
} // namespace

Path OutlinesOf(const writing::Text& text) {
    static Faces faces;
    const Face face = faces.Choose(text.font).face;
    const LetterContext context(face);
    const Point across = text.base * (text.size * text.expansion), down = text.up * -text.size;
    Point pen = text.start;
    Path path;
    for (const char character : text.characters) {
        const Letter letter = context.Trace(character);
        const auto at = [&](size_t i) {
            return pen + (across * letter.points[i].x + down * letter.points[i].y) * (1.0 / kFontSize);
        };
        for (size_t i = 0; i < letter.points.size(); ++i) {
            const int step = letter.types[i] & ~PT_CLOSEFIGURE;
            if (step == PT_MOVETO) path.MoveTo(at(i));
            if (step == PT_LINETO) path.LineTo(at(i));
            if (step == PT_BEZIERTO && i + 2 < letter.points.size()) {
                path.CurveTo(at(i), at(i + 1), at(i + 2));
                i += 2;
            }
            if (letter.types[i] & PT_CLOSEFIGURE) path.Close();
        }
        pen = pen + across * faces.Measure(face, {&character, 1}) + text.base * text.spacing;
    }
    std::erase_if(path.contours, [](const Contour& contour) { return contour.points.size() < 4; });
    return path;
}
