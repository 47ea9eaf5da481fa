// Metafiles, played into the current view as shapes, pictures and clips.
#include "Core/API/Drawing.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/MetafilePixels.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Geometry.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>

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

PathPoint ToPage(gdi::Vector point) {
    return {point.x / kFineness, point.y / kFineness};
}

// The context's path in cubic segments of four points, with the number of points in each figure.
void TakePath(HDC dc, std::vector<PathPoint>& curves, std::vector<int32_t>& counts) {
    const gdi::Path* const path = gdi::FinishedPath(dc);
    if (!path) return;
    const auto& [points, types] = *path;
    PathPoint start{}, at{};
    const auto add = [&](PathPoint control1, PathPoint control2, PathPoint to) {
        curves.insert(curves.end(), {at, control1, control2, to});
        counts.back() += 4;
        at = to;
    };
    for (size_t i = 0; i < points.size(); ++i) {
        const int kind = types[i] & ~PT_CLOSEFIGURE;
        const PathPoint point = ToPage(points[i]);
        if (kind == PT_MOVETO || counts.empty()) {
            start = at = point;
            counts.push_back(0);
        } else if (kind == PT_BEZIERTO && i + 2 < points.size()) {
            add(point, ToPage(points[i + 1]), ToPage(points[i + 2]));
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
        if (!isText && brush.lbStyle != BS_SOLID) brush.lbColor = ShadeOfBrush(dc);
        const ColorSpec color = ToColor(isText ? GetTextColor(dc) : brush.lbColor);
        view.SetViewFill(kFillColor, &color, sizeof(color), nullptr);
        drawing |= kDrawFill;
    }
    return drawing;
}

// What a record draws that no object can show, as the user is told.
const char* LostBy(WORD record) {
    switch (record) {
    case META_FLOODFILL:
        return "flood fills";
    case META_INVERTREGION:
        return "inverted areas";
    case META_PAINTREGION:
    case META_FILLREGION:
    case META_FRAMEREGION:
        return "regions";
    case META_DIBBITBLT:
    case META_DIBSTRETCHBLT:
    case META_STRETCHDIB:
    case META_PATBLT:
        return "pictures that mix with what lies below";
    case META_SETDIBTODEV:
    case META_BITBLT:
    case META_STRETCHBLT:
        return "pictures of a screen's own pixels";
    default:
        return nullptr;
    }
}

// Metafiles of one document mostly come from one program, and lack the same.
struct ToldLosses {
    DocumentRef document;
    std::set<std::string> told;
};

void TellOf(const std::set<std::string>& lost) {
    ToldLosses& before = State<ToldLosses>();
    const DocumentRef document = CurrentDocument() ? CurrentDocument()->reference : DocumentRef{};
    if (!(before.document == document)) before = {document, {}};
    std::string list;
    for (const std::string& each : lost)
        if (before.told.insert(each).second) list += (list.empty() ? "" : ", ") + each;
    if (!list.empty()) ShowNotice(("Left out of Windows metafiles: " + list + ".").c_str(), "OK");
}

// One metafile on its way to the current view.
class MetafileDrawing {
public:
    MetafileDrawing(HDC dc, SIZE size) : dc(dc) {
        const POINT corners[] = {{-size.cx, -size.cy},
                                 {2 * size.cx, -size.cy},
                                 {2 * size.cx, 2 * size.cy},
                                 {-size.cx, 2 * size.cy}};
        everywhere = CreatePolygonRgn(corners, 4, WINDING);
        everything = {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    }
    ~MetafileDrawing() {
        DeleteObject(everywhere);
        TellOf(lost);
    }
    MetafileDrawing(const MetafileDrawing&) = delete;
    MetafileDrawing& operator=(const MetafileDrawing&) = delete;

    void Draw(const METARECORD& record, const std::function<void()>& play) {
        // The context has no pixels, from which clips could be cut out otherwise.
        if (!gdi::ClipRectangles(dc)) SelectClipRgn(dc, everywhere);
        if (const auto ground = gdi::FindTextGround(dc, &record)) {
            SetFill(ground->color);
            DrawBox(ground->box);
        }
        const std::optional<gdi::PictureCall> picture = gdi::FindPictureCall(dc, &record);
        if (picture ? DrawPicture(*picture) : DrawShape(record.rdFunction, play)) return;
        if (const char* const what = LostBy(record.rdFunction)) lost.insert(what);
    }

private:
    bool DrawShape(WORD record, const std::function<void()>& play) {
        const int32_t shape = ShapeOf(record);
        if (!shape) {
            play();
            return false;
        }
        BeginPath(dc);
        play();
        EndPath(dc);
        DrawPath(shape, TakeColors(dc, shape == kDrawFill));
        return true;
    }

    void DrawPath(int32_t shape, int32_t colors) {
        std::vector<PathPoint> curves;
        std::vector<int32_t> counts;
        TakePath(dc, curves, counts);
        AbortPath(dc);
        if (!(colors & shape) || counts.empty()) return;
        const auto [left, right] = std::ranges::minmax(curves, {}, &PathPoint::x);
        const auto [top, bottom] = std::ranges::minmax(curves, {}, &PathPoint::y);
        WithinClip({left.x, top.y}, {right.x, bottom.y}, [&] {
            View().DrawViewCurves(colors & shape, curves.data(), counts.data(), int16_t(counts.size()));
        });
    }

    // False for what only a screen can do.
    bool DrawPicture(const gdi::PictureCall& call) {
        if (!call.info) return FillRectangle(call);
        const bool darkens = call.operation == SRCAND,
                   lightens = call.operation == SRCPAINT || call.operation == SRCINVERT;
        if (call.operation != SRCCOPY && !darkens && !lightens) return false;
        POINT corners[2] = {call.to, {call.to.x + call.size.cx, call.to.y + call.size.cy}};
        LPtoDP(dc, corners, 2);
        RgbImage image = PixelsOf(call, corners[1].x < corners[0].x, corners[1].y < corners[0].y);
        if (image.pixels.empty()) return true;
        // A picture with holes comes as two: a mask, whose white leaves what is there, and one whose black
        // does.
        if (darkens || lightens) LeaveOut(image, darkens ? 255 : 0);
        const auto [left, right] = std::minmax(corners[0].x, corners[1].x);
        const auto [top, bottom] = std::minmax(corners[0].y, corners[1].y);
        const PathPoint from{left / double(kFineness), top / double(kFineness)},
            to{right / double(kFineness), bottom / double(kFineness)};
        ImageRef made;
        if (to.x <= from.x || to.y <= from.y ||
            MakeImage(image, kRgbMode, 72 * image.width / (to.x - from.x), &made) != kNoError)
            return true;
        const FixedRect frame{ToFixed(from.y), ToFixed(from.x), ToFixed(to.y), ToFixed(to.x)};
        WithinClip(from, to, [&] { host->DrawImageInRect(made, &frame); });
        DisposeImageDoc(made);
        return true;
    }

    bool FillRectangle(const gdi::PictureCall& call) {
        const bool isPlain = call.operation == BLACKNESS || call.operation == WHITENESS;
        if (call.operation != PATCOPY && !isPlain) return false;
        if (!(TakeColors(dc, false) & kDrawFill) && !isPlain) return true;
        if (isPlain) SetFill(call.operation == BLACKNESS ? 0 : RGB(255, 255, 255));
        DrawBox({call.to.x, call.to.y, call.to.x + call.size.cx, call.to.y + call.size.cy});
        return true;
    }

    static void SetFill(COLORREF color) {
        const ColorSpec spec = ToColor(color);
        View().SetViewFill(kFillColor, &spec, sizeof spec, nullptr);
    }

    void DrawBox(const RECT& box) {
        const POINT corners[] = {
            {box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
        BeginPath(dc);
        Polygon(dc, corners, 4);
        EndPath(dc);
        DrawPath(kDrawFill, kDrawFill);
    }

    // What lies between two corners is clipped only where it has to be.
    void WithinClip(PathPoint from, PathPoint to, const std::function<void()>& draw) {
        std::vector<RECT> clip = gdi::ClipRectangles(dc).value_or(std::vector{everything});
        if (clip.empty()) return;
        const double margin = ToPoints(hostGlobals->currentView->settings->penWidth);
        const auto holds = [&](const RECT& rect) {
            return rect.left <= (from.x - margin) * kFineness && rect.top <= (from.y - margin) * kFineness &&
                   rect.right >= (to.x + margin) * kFineness && rect.bottom >= (to.y + margin) * kFineness;
        };
        const bool isEverywhere = clip[0].left == everything.left && clip[0].right == everything.right;
        if (clip.size() == 1 && (isEverywhere || holds(clip[0]))) return draw();
        // A small file may cut thousands of shapes by a region of thousands of rows.
        constexpr size_t kMostRectangles = 100000;
        clipRectangles += clip.size();
        if (clipRectangles > kMostRectangles) clip = {BoxOf(clip)};
        ClipView(clip);
        draw();
        View().EndViewClip();
    }

    static RECT BoxOf(const std::vector<RECT>& rectangles) {
        RECT box = rectangles[0];
        for (const RECT& each : rectangles)
            box = {std::min(box.left, each.left), std::min(box.top, each.top),
                   std::max(box.right, each.right), std::max(box.bottom, each.bottom)};
        return box;
    }

    static void ClipView(const std::vector<RECT>& rectangles) {
        std::vector<PathPoint> points;
        std::vector<int32_t> counts;
        for (const RECT& rect : rectangles) {
            const double left = rect.left / double(kFineness), top = rect.top / double(kFineness),
                         right = rect.right / double(kFineness), bottom = rect.bottom / double(kFineness);
            points.insert(points.end(),
                          {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}});
            counts.push_back(5);
        }
        View().BeginViewClip();
        View().DrawViewPolygons(kDrawClip, points.data(), counts.data(),
                                int16_t(std::min<size_t>(counts.size(), INT16_MAX)));
        View().SetViewClip();
    }

    static const ViewDrawProcs& View() { return *hostGlobals->currentView->drawProcs; }

    const HDC dc;
    HRGN everywhere;
    RECT everything;
    size_t clipRectangles = 0; // of all shapes together
    std::set<std::string> lost;
};

Status PlayEnhancedMetafile(HENHMETAFILE metafile, RecordingRef) {
    const SIZE size = SizeOfMetafile(metafile);
    if (!size.cx) return kBadParameter;
    const auto units = [](LONG hundredths) { return LONG(hundredths / 2540.0 * 72 * kFineness); };
    const SIZE extent{units(size.cx), units(size.cy)};
    const HDC dc = CreateCompatibleDC({});
    {
        MetafileDrawing drawing(dc, extent);
        gdi::PlayRecords(dc, metafile, {0, 0, extent.cx, extent.cy},
                         [&](const METARECORD& record, const auto& play) { drawing.Draw(record, play); });
    }
    DeleteDC(dc);
    return kNoError;
}
} // namespace

void BuildMetafiles(ObjectDrawingProcs& procs) {
    procs.PlayEnhancedMetafile = PlayEnhancedMetafile;
}
