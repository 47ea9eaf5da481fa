// Where tabs lead.
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Lines/Characters.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kUsualInterval = 36;

// How much of what follows a tab lies to the left of its stop.
double WidthBeforeStop(const LaidParagraph& paragraph, int32_t start, int16_t kind) {
    if (kind == kTabLeft) return 0;
    double width = 0;
    for (int32_t i = start; i < paragraph.end; i++) {
        const char c = paragraph.characters[size_t(i)];
        if (IsControl(c)) break;
        if ((kind == kTabDecimal && c == '.') || (kind == kTabComma && c == ',')) break;
        width += paragraph.placed[i].width;
    }
    return kind == kTabCenter ? width / 2 : width;
}

} // namespace

void SetTab(const LaidParagraph& paragraph, int32_t position, double place) {
    PlacedCharacter& tab = paragraph.placed[position];
    const TabSet* tabs = paragraph.tabs;
    // Behind the number of an entry in a list the text begins where its next lines do.
    const double toIndent = ToPoints(paragraph.format.leftIndent) - place;
    const bool isHanging = toIndent > 1e-3;
    for (int16_t i = 0; tabs && i < tabs->stopCount; i++) {
        const TabStop& stop = tabs->stops[i];
        const double distance = ToPoints(stop.position) - place;
        if (distance <= 0) continue;
        if (isHanging && distance > toIndent) break;
        tab.width = std::max(0.0, distance - WidthBeforeStop(paragraph, position + 1, stop.kind));
        const auto [first, second] = stop.leader;
        tab.leader = uint16_t(first && second ? first << 8 | second : first | second);
        return;
    }
    const double interval =
        tabs && tabs->defaultInterval > 0 ? ToPoints(tabs->defaultInterval) : kUsualInterval;
    tab.leader = 0;
    tab.width = isHanging ? toIndent : (std::floor(place / interval + 1e-6) + 1) * interval - place;
}
