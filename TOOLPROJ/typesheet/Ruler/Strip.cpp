#include "TOOLPROJ/typesheet/Ruler/Strip.h"

#include "Core/API/DocumentWindow.h"
#include "TOOLPROJ/typesheet/Attributes/Orientation.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include <algorithm>

namespace {
constexpr int32_t kSelectionPicture = 1370;
constexpr int kFarthest = 30000; // pixels
constexpr int kWellMargin = 8;

// A turned text is measured from its bounds' corner, with its own length.
FixedRect GetTextExtentOnRuler(ObjectRef text) {
    FixedRect own;
    host->GetObjectLocalBounds(text, &own);
    FixedRect placed = own;
    if (Matrix matrix; host->GetObjectMatrix(text, &matrix)) host->TransformFixedRect(&placed, &matrix);
    host->OffsetFixedRect(&own, placed.left - own.left, placed.top - own.top);
    return own;
}

LONG Limited(LONG start, LONG end) {
    return end < start ? kFarthest : std::min<LONG>(end, kFarthest);
}
} // namespace

HWND ViewWindow() {
    return GetDlgItem(host->GetDocumentWindow(), kViewItem);
}

void FillWithSystemColor(HDC context, const RECT& area, int color) {
    FillRect(context, &area, GetSysColorBrush(color));
}

void DrawLines(HDC context, int color, std::initializer_list<POINT> points) {
    const HPEN pen = CreatePen(PS_SOLID, 0, GetSysColor(color));
    const HGDIOBJ former = SelectObject(context, pen);
    Polyline(context, points.begin(), int(points.size()));
    SelectObject(context, former);
    DeleteObject(pen);
}

Strip::Strip(HWND ruler, bool isHorizontal)
    : isHorizontal(isHorizontal),
      window(GetDlgItem(ruler, isHorizontal ? kHorizontalStrip : kVerticalStrip)) {
    const ObjectRef object = FindRulerTextObject();
    if (!window || object == kNoObject || IsVerticalText(object) == isHorizontal) return;
    text = object;
    const FixedRect extent = GetTextExtentOnRuler(text);
    POINT corners[] = {{host->DocumentToWindowX(extent.left), host->DocumentToWindowY(extent.top)},
                       {host->DocumentToWindowX(extent.right), host->DocumentToWindowY(extent.bottom)}};
    MapWindowPoints(ViewWindow(), window, corners, 2);
    GetClientRect(window, &overText);
    if (isHorizontal)
        overText = {corners[0].x, overText.top, Limited(corners[0].x, corners[1].x), overText.bottom};
    else
        overText = {overText.left, corners[0].y, overText.right, Limited(corners[0].y, corners[1].y)};
}

int Strip::Pixels(Fixed length) const {
    return (isHorizontal ? host->DocumentUnitsToPixels : host->DocumentHeightToPixels)(length);
}

Fixed Strip::Points(int pixels) const {
    return (isHorizontal ? host->PixelsToDocumentWidth : host->PixelsToDocumentHeight)(pixels);
}

POINT Strip::FromRuler(LPARAM point) const {
    POINT place{int16_t(LOWORD(uintptr_t(point))), int16_t(HIWORD(uintptr_t(point)))};
    MapWindowPoints(GetParent(window), window, &place, 1);
    return place;
}

void Strip::DrawMarker(HDC context, int32_t picture, int along, int height, DWORD operation) const {
    if (isHorizontal)
        host->DrawResourceBitmap(context, moduleInstance, picture, overText.left + along,
                                 overText.bottom - 1 - height, operation);
    else
        host->DrawResourceBitmap(context, moduleInstance, picture + kVerticalPictures, overText.left,
                                 overText.top + along, operation);
}

void Strip::DrawSelectionMark(HDC context, int32_t marker, int along) const {
    if (marker != SelectedMarker()) return;
    const POINT place = isHorizontal ? POINT{overText.left + along, overText.top + 1}
                                     : POINT{overText.right - 2, overText.top + along};
    host->DrawResourceBitmap(context, moduleInstance,
                             kSelectionPicture + (isHorizontal ? 0 : kVerticalPictures), place.x, place.y,
                             kDrawMarker);
}

void Strip::DrawMarkers(HDC context, const ParagraphRuler& ruler, Fixed defaultInterval) const {
    constexpr int kRightIndentReach = 6, kTabReach = 3;
    for (const Indent indent : {kFirstLineIndent, kLeftIndent, kRightIndent}) {
        const int pixels = Pixels(ruler.indents[indent]);
        const int along = indent == kRightIndent ? Length() - pixels - kRightIndentReach : pixels;
        DrawMarker(context, kIndentPicture + indent + (ruler.isMixed[indent] ? kMixedPictures : 0), along,
                   kIndentHeights[indent]);
        DrawSelectionMark(context, kIndentMarkers[indent], along);
    }
    Fixed last = 0;
    int32_t number = 0;
    for (const auto& [stop, isMixed] : MergeParagraphTabs(ruler.tabs)) {
        const int along = Pixels(stop.position) - kTabReach;
        DrawMarker(context,
                   kTabPicture + std::clamp(stop.kind, kTabLeft, kTabComma) + (isMixed ? kMixedPictures : 0),
                   along, kTabHeight);
        DrawSelectionMark(context, ++number, along);
        last = std::max(last, stop.position);
    }
    DrawDefaultTabMarks(context, defaultInterval ? defaultInterval : ruler.tabs[0].defaultInterval, last);
}

void Strip::DrawDefaultTabMarks(HDC context, int64_t interval, Fixed last) const {
    constexpr int kDefaultTabReach = 2, kDefaultTabWidth = 5;
    if (Pixels(Fixed(interval)) <= 0) return;
    for (int64_t position = (last / interval + 1) * interval; position <= INT32_MAX; position += interval) {
        const int along = Pixels(Fixed(position)) - kDefaultTabReach;
        if (along >= Length() - kDefaultTabWidth) break;
        DrawMarker(context, kDefaultTabPicture, along, kDefaultTabHeight);
    }
}

void Strip::DrawGround(HDC context) const {
    RECT all;
    GetClientRect(window, &all);
    FillWithSystemColor(context, all, COLOR_BTNFACE);
    if (isHorizontal)
        DrawLines(context, COLOR_BTNSHADOW,
                  {{all.left, all.bottom - 1}, {all.right - 1, all.bottom - 1}, {all.right - 1, all.top}});
    else
        DrawLines(context, COLOR_BTNSHADOW,
                  {{all.left, all.top}, {all.left, all.bottom}, {all.right, all.bottom}});
}

void Strip::Draw(HDC context, Fixed defaultInterval) const {
    DrawGround(context);
    if (text == kNoObject) return;
    RECT markers = overText;
    if (isHorizontal) markers.bottom--;
    RECT well = markers;
    InflateRect(&well, isHorizontal ? kWellMargin : 0, isHorizontal ? 0 : kWellMargin);
    FillWithSystemColor(context, well, COLOR_WINDOW);
    DrawEdge(context, &well, BDR_SUNKENOUTER, BF_RECT);
    const std::optional<ParagraphRuler> ruler = ReadParagraphRuler();
    if (!ruler) return;
    const int saved = SaveDC(context);
    IntersectClipRect(context, markers.left, markers.top, markers.right, markers.bottom);
    DrawMarkers(context, *ruler, defaultInterval);
    RestoreDC(context, saved);
}

void Strip::RedrawRulerBuffered(Fixed defaultInterval) const {
    if (!window) return;
    RECT all;
    GetClientRect(window, &all);
    const HDC context = GetDC(window), buffer = CreateCompatibleDC(context);
    const HBITMAP bitmap = CreateCompatibleBitmap(context, all.right, all.bottom);
    const HGDIOBJ former = SelectObject(buffer, bitmap);
    Draw(buffer, defaultInterval);
    BitBlt(context, 0, 0, all.right, all.bottom, buffer, 0, 0, SRCCOPY);
    SelectObject(buffer, former);
    DeleteObject(bitmap);
    DeleteDC(buffer);
    ReleaseDC(window, context);
}
