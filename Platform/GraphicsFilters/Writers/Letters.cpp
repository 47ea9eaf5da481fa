#include "Platform/GraphicsFilters/Writers/Letters.h"

#include "Platform/GraphicsFilters/Support/Faces.h"
#include "Platform/Windows/Kernel/CodePages.h"

using namespace filters;

Path OutlinesOf(const writing::Text& text) {
    static Faces faces;
    Letters& letters = faces.LettersOf(faces.Choose(text.font).face);
    const Point across = text.base * (text.size * text.expansion), down = text.up * -text.size;
    Point pen = text.start;
    Path path;
    for (const char16_t character : ToUnicode(text.characters)) {
        for (Contour& contour : letters.OutlineOf(character).contours) {
            for (Point& point : contour.points) point = pen + across * point.x + down * point.y;
            path.contours.push_back(std::move(contour));
        }
        pen = pen + across * letters.WidthOf(character) + text.base * text.spacing;
    }
    return path;
}
