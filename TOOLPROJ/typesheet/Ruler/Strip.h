// The scale of a ruler: over the text's extent, a well with the markers of its indents and tab stops.
#pragma once

#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Ruler/Paragraphs.h"

constexpr int32_t kHorizontalStrip = 1205, kVerticalStrip = 1206; // items of the two rulers

// Pictures of markers. Those of mixed values and of the vertical ruler lie further on.
constexpr int32_t kTabPicture = 1350, kDefaultTabPicture = 1355, kIndentPicture = 1359; // + kind, + Indent
constexpr int32_t kMixedPictures = 100, kVerticalPictures = 1000;
constexpr DWORD kDrawMarker = 0x8800c6; // source and destination

// The selected marker: a stop's number from 1, or one of these.
constexpr int32_t kNoMarker = 0, kIndentMarkers[] = {kNoMarker, -1, -3, -2};

// Lengths "along" run from the edge where lines begin; the "depth" is the distance from the document's side.
class Strip {
public:
    Strip(HWND ruler, bool isHorizontal);

    const bool isHorizontal;
    const HWND window;
    ObjectRef text = kNoObject; // none either when it runs the other way
    RECT overText{};

    int Along(POINT point) const { return isHorizontal ? point.x - overText.left : point.y - overText.top; }
    int Depth(POINT point) const {
        return isHorizontal ? overText.bottom - point.y : point.x - overText.left;
    }
    int Length() const { return Along({overText.right, overText.bottom}); }
    int Pixels(Fixed length) const;
    Fixed Points(int pixels) const;

    POINT FromRuler(LPARAM point) const;

    // The picture is the horizontal ruler's; `height` is its size across the strip.
    void DrawMarker(HDC context, int32_t picture, int along, int height, DWORD operation = kDrawMarker) const;

    // An interval of 0 is the paragraph's own.
    void Draw(HDC context, Fixed defaultInterval = 0) const;
    void RedrawRulerBuffered(Fixed defaultInterval = 0) const;

private:
    void DrawGround(HDC context) const;
    void DrawMarkers(HDC context, const ParagraphRuler& ruler, Fixed defaultInterval) const;
    void DrawDefaultTabMarks(HDC context, int64_t interval, Fixed last) const;
    void DrawSelectionMark(HDC context, int32_t marker, int along) const;
};

// How far the markers reach across the strip.
constexpr int kTabHeight = 12, kDefaultTabHeight = 3, kIndentHeights[] = {0, 13, 6, 13};

// The drawing view of the current document.
HWND ViewWindow();

void FillWithSystemColor(HDC context, const RECT& area, int color);
void DrawLines(HDC context, int color, std::initializer_list<POINT> points);
