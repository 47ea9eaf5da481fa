// How far a drawing reaches whose header doesn't tell.
#include "TOOLPROJ/DXF/Import/Scaling.h"
#include "TOOLPROJ/DXF/Stream.h"

#include <algorithm>
#include <cmath>

namespace {
// Kinds that begin at the place where they lie.
constexpr std::string_view kPlaced[] = {"LINE",    "VERTEX", "TEXT",  "INSERT", "CIRCLE", "ARC",
                                        "ELLIPSE", "SOLID",  "TRACE", "POINT",  "3DFACE"};

struct Range {
    double low = INFINITY, high = -INFINITY;

    void Take(double value) {
        low = std::min(low, value);
        high = std::max(high, value);
    }
    bool Exceeds(double from, double to) const { return low < from || high > to; }
};

void TakePlaces(bool isInEntities, Range& x, Range& y) {
    for (std::string kind;;) {
        const int16_t code = ReadDxfGroupCode();
        const std::string_view value = ReadDxfValue();
        if (code == 2 && kind == "SECTION") isInEntities = value == "ENTITIES";
        if (code == 0) kind = value;
        if (code == 0 && (value == "EOF" || (isInEntities && value == "ENDSEC"))) return;
        const bool isPlace = code == 10 || code == 20, isLineEnd = code == 11 || code == 21;
        if (!isInEntities || (!isPlace && !isLineEnd)) continue;
        if (isLineEnd ? kind != "LINE" : std::ranges::find(kPlaced, kind) == std::end(kPlaced)) continue;
        (code < 20 ? x : y).Take(ParseDxfReal(value));
    }
}
} // namespace

void FindDxfExtents(bool isAtEntities) {
    Range x, y;
    const int32_t home = DxfPosition();
    try {
        TakePlaces(isAtEntities, x, y);
    } catch (const DxfFailure&) { // comes again when the drawing is read
    }
    SeekDxf(home);
    if (x.low > x.high || y.low > y.high) return;
    DxfHeader& header = dxfDrawing.header;
    const double most = kLargestDxfPage * dxfDrawing.options.scale;
    const bool isTooLarge = x.Exceeds(-most, most) || y.Exceeds(-most, most);
    const bool leavesLimits = x.Exceeds(header.limitsMin.x, header.limitsMax.x) ||
                              y.Exceeds(header.limitsMin.y, header.limitsMax.y);
    if (!isTooLarge || !leavesLimits) return;
    header.extentsMin = {x.low, y.low, 0};
    header.extentsMax = {x.high, y.high, 0};
    header.limitsMin = header.limitsMax = {};
}
