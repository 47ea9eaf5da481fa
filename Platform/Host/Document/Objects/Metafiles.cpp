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
#include "Platform/Windows/Gdi/EnhancedRecords.h"

#include <algorithm>

namespace {
// What a record draws as a path, as kDraw... says it; 0 for all that isn't a shape.
int32_t ShapeOf(DWORD record) {
    switch (record) {
    case EMR_POLYGON:
    case EMR_POLYPOLYGON:
    case EMR_POLYGON16:
    case EMR_POLYPOLYGON16:
    case EMR_ELLIPSE:
    case EMR_RECTANGLE:
    case EMR_ROUNDRECT:
    case EMR_CHORD:
    case EMR_PIE:
    case EMR_STROKEANDFILLPATH:
        return kDrawFrameAndFill;
    case EMR_POLYBEZIER:
    case EMR_POLYLINE:
    case EMR_POLYBEZIERTO:
    case EMR_POLYLINETO:
    case EMR_POLYPOLYLINE:
    case EMR_POLYBEZIER16:
    case EMR_POLYLINE16:
    case EMR_POLYBEZIERTO16:
    case EMR_POLYLINETO16:
    case EMR_POLYPOLYLINE16:
    case EMR_POLYDRAW:
    case EMR_POLYDRAW16:
    case EMR_ANGLEARC:
    case EMR_ARC:
    case EMR_ARCTO:
    case EMR_LINETO:
    case EMR_STROKEPATH:
        return kDrawFrame;
    case EMR_EXTTEXTOUTA:
    case EMR_EXTTEXTOUTW:
    case EMR_FILLPATH:
        return kDrawFill;
    default:
        return 0;
    }
}

bool DrawsPath(DWORD record) {
    return record == EMR_FILLPATH || record == EMR_STROKEPATH || record == EMR_STROKEANDFILLPATH;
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
    // The record of a plain pen has its style, width and colour at the same places.
    EXTLOGPEN pen{};
    if (GetObjectA(GetCurrentObject(dc, OBJ_PEN), sizeof(pen), &pen) &&
        (pen.elpPenStyle & PS_STYLE_MASK) != PS_NULL) {
        const ColorSpec color = ToColor(pen.elpColor);
        view.SetViewPen(kFillColor, &color, sizeof(color), nullptr);
        POINT ends[2] = {{0, 0}, {LONG(pen.elpWidth), 0}};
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

int PlayRecord(HDC dc, HANDLETABLE* handles, const ENHMETARECORD* record, int handleCount, LPARAM data) {
    bool& isInPath = *reinterpret_cast<bool*>(data);
    const int32_t shape = isInPath ? 0 : ShapeOf(record->iType);
    if (record->iType == EMR_BEGINPATH) isInPath = true;
    if (record->iType == EMR_ENDPATH || record->iType == EMR_ABORTPATH) isInPath = false;
    if (!shape) {
        PlayEnhMetaFileRecord(dc, handles, record, UINT(handleCount));
        return 1;
    }
    if (!DrawsPath(record->iType)) {
        BeginPath(dc);
        PlayEnhMetaFileRecord(dc, handles, record, UINT(handleCount));
        EndPath(dc);
    }
    std::vector<PathPoint> curves;
    std::vector<int32_t> counts;
    TakePath(dc, curves, counts);
    AbortPath(dc);
    const bool isText = record->iType == EMR_EXTTEXTOUTA || record->iType == EMR_EXTTEXTOUTW;
    if (const int32_t drawing = TakeColors(dc, isText) & shape; drawing && !counts.empty())
        hostGlobals->currentView->drawProcs->DrawViewCurves(drawing, curves.data(), counts.data(),
                                                            int16_t(counts.size()));
    return 1;
}

Status PlayEnhancedMetafile(HENHMETAFILE metafile, RecordingRef) {
    ENHMETAHEADER header;
    if (!GetEnhMetaFileHeader(metafile, sizeof(header), &header)) return kBadParameter;
    const auto units = [](LONG hundredths) { return LONG(hundredths / 2540.0 * 72 * kFineness); };
    const RECT frame{0, 0, units(header.rclFrame.right - header.rclFrame.left),
                     units(header.rclFrame.bottom - header.rclFrame.top)};
    const HDC dc = CreateCompatibleDC({});
    bool isInPath = false;
    const BOOL isPlayed = EnumEnhMetaFile(dc, metafile, PlayRecord, &isInPath, &frame);
    DeleteDC(dc);
    return isPlayed ? kNoError : Status(-1);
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
