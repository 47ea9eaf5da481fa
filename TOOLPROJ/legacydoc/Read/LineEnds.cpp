// Arrowheads, ticks and dots: the file describes them by numbers, the host keeps a recorded drawing.
#include "TOOLPROJ/legacydoc/Read/LineEnds.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Format/Patterns.h"

#include <cmath>
#include <numbers>

namespace {
using std::numbers::pi;

// Other bits of LegacyLineEnd.style
constexpr int kHeadMask = 0x107F;
constexpr int kHasTick = 0x100, kIsHollow = 0x200, kFirstHalf = 0x400, kSecondHalf = 0x800;

// Where they go.
constexpr int kAtEnd = 1, kAtStart = 2, kOnEverySegment = 8;

// It is drawn for a line that comes from the left and ends here.
constexpr ZVFixedPoint kEnd{0, 5 * kFixedOne};
constexpr double kBack = pi; // the direction along that line

struct PlacedEnd {
    LegacyLineEnd end;
    int16_t placement = 0;
};

PlacedEnd FindLineEnd(const LegacyDocState& state, const ObjectRecord& record) {
    PlacedEnd found;
    FieldReader data = state.GetLegacyObjectData(record);
    if (record.type == kObjKindLine) {
        found = {data.Get<LegacyLine>().end, int16_t(record.second & kLineStyleMask)};
    } else if (record.type == kObjKindArc) {
        data(found.end, found.placement);
        const int ends = found.placement & (kAtStart | kAtEnd);
        if (record.second > 0 && (ends == kAtStart || ends == kAtEnd)) found.placement ^= kAtStart | kAtEnd;
    } else if ((record.type == kObjKindPolygon || record.type == kObjKindBezier) &&
               record.flags & kRecordHasLineEnd) {
        // Its number, from 0, lies where other records have their owner.
        const uint8_t word[] = {uint8_t(record.owner >> 24), uint8_t(record.owner >> 16)};
        data = state.GetTableEntry(kLineEndTable, kLineEndEntrySize, state.Fields(word).Get<int16_t>() + 1);
        data(found.end, found.placement);
    } else if (record.type == kObjKindTool && record.owner == kOwnerDimension) {
        const auto dimension = data.Get<LegacyDimRecord>();
        found = {GetDimLineEnd(dimension),
                 int16_t(kAtEnd | (dimension.settings.arrowsInside & 0xFF ? kAtStart : 0))};
    }
    return data.IsWhole() ? found : PlacedEnd();
}

double ToPoints(Fixed value) {
    return double(value) / kFixedOne;
}
double ToRadians(int degrees) {
    return degrees * pi / 180;
}
Fixed ToFixed(double value) {
    return host->ConvertDoubleToFixed(value);
}
const ViewDrawProcs& View() {
    return *hostGlobals->currentView->drawProcs;
}

// Counter-clockwise from the right, as the page shows it.
ZVFixedPoint FromEnd(double angle, double distance) {
    return {ToFixed(-distance * std::sin(angle)), ToFixed(ToPoints(kEnd.h) + distance * std::cos(angle))};
}

double LineEndSize(double pen, const LegacyLineEnd& end) {
    return pen <= 1 ? pen * end.size : end.size + end.growth * (pen - 1);
}

void DrawTick(const LegacyLineEnd& end, double size) {
    if (end.tickRatio == 0) return;
    const double whole = 2 * size * ToPoints(end.tickLength), angle = -ToRadians(end.tickAngle);
    const double near = std::min(whole, whole / ToPoints(end.tickRatio));
    View().DrawViewLine(FromEnd(angle, near), FromEnd(angle + pi, std::max(whole - near, 0.0)));
}

FixedRect SquareAroundEnd(double radius) {
    FixedRect square;
    host->CenteredSquare(&kEnd, ToFixed(radius), &square);
    return square;
}

// Each of these answers how far the head reaches back along the line.
double DrawArcHead(const LegacyLineEnd& end, int32_t kind, double size) {
    const double angle = ToRadians(end.headAngle);
    const bool isHalf = end.style & (kFirstHalf | kSecondHalf);
    const double start = isHalf && !(end.style & kFirstHalf) ? kBack : kBack - angle;
    const FixedRect square = SquareAroundEnd(size);
    View().DrawViewArc(kind, &square, ToFixed(start), ToFixed(std::min(isHalf ? angle : 2 * angle, 2 * pi)));
    return size;
}

double DrawPointedHead(const LegacyLineEnd& end, int32_t kind, double size, bool isBarbed) {
    const double angle = ToRadians(end.headAngle), cosine = std::cos(angle / 2);
    if (std::abs(cosine) < 1e-6 || (isBarbed && end.notchDivisor == 0)) return 0;
    const double side = size / cosine, base = side * std::cos(angle);
    const double depth = isBarbed ? std::max(std::abs(base) / ToPoints(end.notchDivisor), 1.0) : base;
    const ZVFixedPoint middle = FromEnd(kBack, depth);
    const ZVFixedPoint first = end.style & kSecondHalf ? middle : FromEnd(kBack - angle, side);
    const ZVFixedPoint second = end.style & kFirstHalf ? middle : FromEnd(kBack + angle, side);
    const ZVFixedPoint barbed[] = {kEnd, first, middle, second, kEnd},
                       triangle[] = {kEnd, first, second, kEnd};
    View().DrawViewPolygon(kind, isBarbed ? barbed : triangle, isBarbed ? 5 : 4);
    return std::abs(depth);
}

void SetInks(const LegacyDocState& state, const ObjectRecord& record) {
    const auto set = [&](auto setInk, uint8_t pattern, RGBColor rgb) {
        if (pattern)
            rgb = ColorsForPatternMode(GetPattern(state, pattern), record.patternMode, record.penColor,
                                       record.fillColor)
                      .value_or(rgb);
        ColorSpec color;
        host->MakeColorFromRGB(rgb, &color);
        setInk(kFillColor, &color, sizeof color, nullptr);
    };
    set(View().SetViewPen, record.penPattern, record.penColor);
    set(View().SetViewFill, record.fillPattern, record.fillColor);
}

double DrawLineEnd(const LegacyDocState& state, const ObjectRecord& record, const LegacyLineEnd& end) {
    const Fixed pen = std::max({record.PenSize(0), record.PenSize(1), 0});
    SetInks(state, record);
    View().SetViewPenSize(pen, pen);
    const double size = LineEndSize(ToPoints(pen), end);
    const int32_t kind = end.style & kIsHollow ? kDrawFrameAndFill : kDrawFillWithPen;
    if (end.style & kHasTick) DrawTick(end, size);
    switch (const int head = end.style & kHeadMask) {
    case kArcHead:
        return DrawArcHead(end, kind, size);
    case kTriangleHead:
    case kBarbedHead:
        return DrawPointedHead(end, kind, size, head == kBarbedHead);
    case kDotHead: {
        const FixedRect square = SquareAroundEnd(size);
        View().DrawViewOval(kind, &square);
        return size;
    }
    default:
        return 0;
    }
}

OwnedBlock<uint8_t> RecordLineEnd(const LegacyDocState& state, const ObjectRecord& record,
                                  const LegacyLineEnd& end, double& length) {
    const RecordingRef recording = host->NewRecording();
    if (!recording) return {};
    bool isGood = host->StartRecording(recording) == kNoError;
    if (isGood) {
        ViewSettings before;
        View().SaveViewDrawing(&before);
        View().ResetViewDrawing();
        length = DrawLineEnd(state, record, end);
        View().RestoreViewDrawing(&before);
        isGood = host->EndRecording(recording) == kNoError;
    }
    OwnedBlock<uint8_t> picture(host->CloseRecording(recording));
    if (!isGood) picture.Reset();
    return picture;
}

OwnedBlock<LineEndRecord> MakeLineEndBlock(const LegacyDocState& state, const ObjectRecord& record,
                                           const PlacedEnd& placed) {
    double length = 0;
    const OwnedBlock<uint8_t> picture = RecordLineEnd(state, record, placed.end, length);
    OwnedBlock<LineEndRecord> block;
    const int32_t size = int32_t(sizeof(LineEndRecord)) + picture.Size();
    if (!picture || block.Allocate(size)) return {};
    host->ZeroBytes(block, size);
    block->size = size;
    // These bring the tip onto the end of the line.
    block->offsetV = -kEnd.v;
    block->offsetH = -kEnd.h;
    block->length = ToFixed(length);
    block->flags[1] = !(placed.end.style & kIsHollow);
    block->placement = placed.placement & kOnEverySegment ? 1 : 0;
    host->MoveBytes(picture, block->picture, picture.Size());
    return block;
}
} // namespace

LineEnds ConvertLineEnds(const LegacyDocState& state, const ObjectRecord& record) {
    const PlacedEnd placed = FindLineEnd(state, record);
    if (!(placed.placement & (kAtStart | kAtEnd))) return {};
    return {MakeLineEndBlock(state, record, placed), bool(placed.placement & kAtStart),
            bool(placed.placement & kAtEnd)};
}
