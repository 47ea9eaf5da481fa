// Pictures of other systems: metafiles played into the current view, and objects that hold QuickDraw
// pictures.
#include "Core/API/Drawing.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"

#include <algorithm>

namespace {
// What a metafile's record draws as a path, as kDraw... says it; 0 for all that isn't a shape.
int32_t ShapeOf(WORD record) {
    switch (record) {
    case META_POLYGON:
    case META_POLYPOLYGON:
    case META_ELLIPSE:
    case META_RECTANGLE:
    case META_ROUNDRECT:
    case META_CHORD:
    case META_PIE:
        return kDrawFrameAndFill;
    case META_POLYLINE:
    case META_ARC:
    case META_LINETO:
        return kDrawFrame;
    case META_TEXTOUT:
    case META_EXTTEXTOUT:
        return kDrawFill;
    default:
        return 0;
    }
}

// The device has this many units for a point, so that curves keep their shape.
constexpr int kFineness = 64;

PathPoint ToPage(HDC dc, POINT point) {
    LPtoDP(dc, &point, 1);
    return {point.x / double(kFineness), point.y / double(kFineness)};
}

// The context's path in cubic segments of four points, with the number of points in each figure.
void TakePath(HDC dc, std::vector<PathPoint>& curves, std::vector<int32_t>& counts) {
    const int count = GetPath(dc, nullptr, nullptr, 0);
    if (count <= 0) return;
    std::vector<POINT> points(size_t(count), POINT{});
    std::vector<BYTE> types(points.size());
    GetPath(dc, points.data(), types.data(), count);
    PathPoint start{}, at{};
    const auto add = [&](PathPoint control1, PathPoint control2, PathPoint to) {
        curves.insert(curves.end(), {at, control1, control2, to});
        counts.back() += 4;
        at = to;
    };
    for (size_t i = 0; i < points.size(); ++i) {
        const int kind = types[i] & ~PT_CLOSEFIGURE;
        const PathPoint point = ToPage(dc, points[i]);
        if (kind == PT_MOVETO || counts.empty()) {
            start = at = point;
            counts.push_back(0);
        } else if (kind == PT_BEZIERTO && i + 2 < points.size()) {
            add(point, ToPage(dc, points[i + 1]), ToPage(dc, points[i + 2]));
            i += 2;
        } else {
            add(at, point, point);
        }
        if (types[i] & PT_CLOSEFIGURE && (at.x != start.x || at.y != start.y)) add(at, start, start);
    }
    std::erase(counts, 0);
}

ColorSpec ToColor(COLORREF color) {
    const auto component = [&](int shift) { return uint16_t((color >> shift & 0xFF) * 257); };
    ColorSpec spec;
    MakeColorFromRGB({component(0), component(8), component(16)}, &spec);
    return spec;
}

// Gives the view the context's pen and brush, and answers which of the two draw anything.
int32_t TakeColors(HDC dc, bool isText) {
    const ViewDrawProcs& view = *hostGlobals->currentView->drawProcs;
    int32_t drawing = 0;
    LOGPEN pen{};
    GetObjectA(GetCurrentObject(dc, OBJ_PEN), sizeof(pen), &pen);
    if (pen.lopnStyle != PS_NULL) {
        const ColorSpec color = ToColor(pen.lopnColor);
        view.SetViewPen(kFillColor, &color, sizeof(color), nullptr);
        POINT ends[2] = {{0, 0}, {pen.lopnWidth.x, 0}};
        LPtoDP(dc, ends, 2);
        const Fixed width = std::max<Fixed>(std::abs(ends[1].x - ends[0].x) * (kFixedOne / kFineness), 1);
        view.SetViewPenSize(width, width);
        drawing |= kDrawFrame;
    }
    LOGBRUSH brush{};
    GetObjectA(GetCurrentObject(dc, OBJ_BRUSH), sizeof(brush), &brush);
    if (isText || brush.lbStyle != BS_NULL) {
        const ColorSpec color = ToColor(isText ? GetTextColor(dc) : brush.lbColor);
        view.SetViewFill(kFillColor, &color, sizeof(color), nullptr);
        drawing |= kDrawFill;
    }
    return drawing;
}

void DrawRecord(HDC dc, WORD record, const std::function<void()>& play) {
    const int32_t shape = ShapeOf(record);
    if (!shape) return play();
    BeginPath(dc);
    play();
    EndPath(dc);
    std::vector<PathPoint> curves;
    std::vector<int32_t> counts;
    TakePath(dc, curves, counts);
    AbortPath(dc);
    if (const int32_t drawing = TakeColors(dc, shape == kDrawFill) & shape; drawing && !counts.empty())
        hostGlobals->currentView->drawProcs->DrawViewCurves(drawing, curves.data(), counts.data(),
                                                            int16_t(counts.size()));
}

Status PlayEnhancedMetafile(HENHMETAFILE metafile, RecordingRef) {
    const SIZE size = SizeOfMetafile(metafile);
    if (!size.cx) return kBadParameter;
    const auto units = [](LONG hundredths) { return LONG(hundredths / 2540.0 * 72 * kFineness); };
    const HDC dc = CreateCompatibleDC({});
    PlayRecordByRecord(dc, metafile, {0, 0, units(size.cx), units(size.cy)},
                       [&](WORD record, const auto& play) { DrawRecord(dc, record, play); });
    DeleteDC(dc);
    return kNoError;
}

// A picture of version 2 begins with its size, its frame in whole points, and these four bytes.
constexpr uint8_t kVersion2[4] = {0x00, 0x11, 0x02, 0xFF};
constexpr int32_t kPictureHeader = 10;

ObjectRef NewPictureObject(const void* picture, int32_t size) {
    const auto* const bytes = static_cast<const uint8_t*>(picture);
    if (size < kPictureHeader + 4 || !std::equal(kVersion2, kVersion2 + 4, bytes + kPictureHeader))
        return kNoObject;
    const auto side = [&](int index) {
        return Fixed(int16_t(bytes[2 + index * 2] << 8 | bytes[3 + index * 2])) * kFixedOne;
    };
    Object* object = MakeNewObject(kObjKindPicture);
    if (!object) return kNoObject;
    if (!StoreData(*object, picture, size)) {
        FreeObject(*object);
        return kNoObject;
    }
    SetFrame(*object, {side(0), side(1), side(2), side(3)});
    const ObjectRef reference = object->reference;
    InsertObject(reference);
    return reference;
}
} // namespace

void BuildPictures(ObjectDrawingProcs& procs) {
    procs.PlayEnhancedMetafile = PlayEnhancedMetafile;
    procs.NewPictureObject = NewPictureObject;
}
