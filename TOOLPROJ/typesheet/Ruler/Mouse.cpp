#include "TOOLPROJ/typesheet/Ruler/Mouse.h"

#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Ruler/TabsDialog.h"
#include "TOOLPROJ/typesheet/Ruler/Tracking.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
constexpr int kMarkerReach = 7, kDefaultTabReach = 2; // pixels
constexpr int kLeftIndentDepth = 3, kDefaultTabDepth = 6;
constexpr Fixed kLeastRoom = 18 * kFixedOne; // between the indents, and between default stops

constexpr int32_t kIndentCursor = 3400, kStopCursor = 3403, kNewStopCursor = 3411, kDragCursor = 3416;
constexpr int32_t kVerticalCursors = 20;

// What lies under the pointer; the first that is set counts.
struct Hit {
    Indent indent = kNoIndent;
    StopNumber stop;
    int32_t defaultMark = 0;
};

class Pointer {
public:
    Pointer(const Strip& strip, POINT point, ParagraphRuler ruler)
        : strip(strip), ruler(std::move(ruler)), at(strip.Points(strip.Along(point))),
          depth(strip.Depth(point)), extent(strip.Points(strip.Length())), reach(strip.Points(kMarkerReach)) {
    }

    Hit HitTest() const {
        if (const Indent indent = HitTestIndentMarkers()) return {indent, {}, 0};
        if (const StopNumber stop = HitTestTabStops(); stop.number) return {kNoIndent, stop, 0};
        return {kNoIndent, {}, HitTestDefaultTabMarks()};
    }

    void Press(bool isDoubleClick) {
        const Hit hit = HitTest();
        if (hit.indent) {
            SelectRulerMarker(kIndentMarkers[hit.indent]);
            DragIndentMarker(hit.indent);
        } else if (hit.stop.number) {
            SelectRulerMarker(hit.stop.number);
            isDoubleClick ? RunTabsDialog(ruler.tabs, hit.stop) : DragTabStop(hit.stop);
        } else if (hit.defaultMark) {
            DragDefaultTabInterval(hit.defaultMark);
        } else if (IsBetweenIndents()) {
            AddStop();
        } else {
            MessageBeep(0);
        }
    }

    void ShowCursor(int32_t cursor) const {
        host->SetModuleCursor(moduleInstance, cursor + (strip.isHorizontal ? 0 : kVerticalCursors));
    }

private:
    bool IsNear(int64_t position) const { return std::abs(at - position) < reach; }
    Fixed PlaceOf(Indent indent) const {
        return indent == kRightIndent ? extent - ruler.indents[indent] : ruler.indents[indent];
    }

    bool IsBetweenIndents() const {
        return at - reach > std::max(PlaceOf(kLeftIndent), PlaceOf(kFirstLineIndent)) &&
               at + reach < PlaceOf(kRightIndent);
    }

    Indent HitTestIndentMarkers() const {
        if (IsNear(PlaceOf(kLeftIndent)) && depth < kLeftIndentDepth) return kLeftIndent;
        if (IsNear(PlaceOf(kFirstLineIndent))) return kFirstLineIndent;
        return IsNear(PlaceOf(kRightIndent)) ? kRightIndent : kNoIndent;
    }

    StopNumber HitTestTabStops() const {
        for (size_t paragraph = 0; paragraph < ruler.tabs.size(); paragraph++)
            for (int32_t number = 1; const TabStop& stop : ruler.tabs[paragraph].stops) {
                if (IsNear(stop.position)) return {paragraph, number};
                number++;
            }
        return {};
    }

    int32_t HitTestDefaultTabMarks() const {
        const int64_t interval = ruler.tabs[0].defaultInterval, near = strip.Points(kDefaultTabReach);
        int64_t largest = ruler.tabs.size() == 1 && ruler.tabs[0].stops.empty() ? interval : 0;
        for (const Tabs& tabs : ruler.tabs)
            for (const TabStop& stop : tabs.stops) largest = std::max<int64_t>(largest, stop.position);
        if (interval <= 0 || at < largest - near || depth >= kDefaultTabDepth) return 0;
        const int64_t mark = (at - near + interval - 1) / interval;
        return mark * interval <= std::min<int64_t>(at + near, extent) ? int32_t(mark) : 0;
    }

    // The left indent takes the first line's along.
    MarkerDrag GetIndentDragLimits(Indent indent) const {
        const int room = strip.Pixels(kLeastRoom), right = strip.Pixels(ruler.indents[kRightIndent]);
        MarkerDrag drag{kIndentPicture + indent, indent == kRightIndent ? 13 : 0, kIndentHeights[indent], 0,
                        strip.Length()};
        if (indent == kRightIndent)
            drag.least = strip.Pixels(std::max(PlaceOf(kLeftIndent), PlaceOf(kFirstLineIndent))) + room;
        else
            drag.most -= right + room;
        if (indent == kLeftIndent) {
            const int offset = strip.Pixels(PlaceOf(kFirstLineIndent) - PlaceOf(kLeftIndent));
            drag.firstLineOffset = offset;
            (offset > 0 ? drag.most : drag.least) -= offset;
        }
        drag.least = std::min(drag.least, drag.most);
        return drag;
    }

    void DragIndentMarker(Indent indent) const {
        ShowCursor(kDragCursor);
        const std::optional<MarkerDrop> drop = TrackRulerMarker(strip, GetIndentDragLimits(indent));
        if (!drop) return;
        const Fixed place = std::max(drop->position, 0);
        ApplyIndent(indent, indent == kRightIndent ? extent - place : place);
        if (indent == kLeftIndent)
            ApplyIndent(kFirstLineIndent,
                        std::max(PlaceOf(kFirstLineIndent) + place - PlaceOf(kLeftIndent), 0));
    }

    void DragTabStop(StopNumber which) const {
        constexpr int kTabWidth = 7;
        ShowCursor(kDragCursor);
        TabStop stop = which.In(ruler.tabs);
        const std::optional<MarkerDrop> drop = TrackRulerMarker(
            strip, {kTabPicture + stop.kind, kTabWidth, kTabHeight, 0, strip.Length(), true});
        if (!drop) return;
        stop.position = drop->position;
        ChangeTabStopInParagraphs(ruler.tabs, which, drop->isOffRuler ? std::nullopt : std::optional(stop));
    }

    void DragDefaultTabInterval(int32_t mark) const {
        ShowCursor(kDragCursor);
        Fixed interval = 0;
        FollowPointer(strip, [&](POINT point) {
            interval =
                std::max(strip.Points(std::clamp(strip.Along(point), 0, strip.Length())) / mark, kLeastRoom);
            strip.RedrawRulerBuffered(interval);
        });
        if (interval) SetDefaultTabInterval(ruler.tabs, interval);
    }

    // It follows the pointer at once.
    void AddStop() {
        const StopNumber added = AddTabStop(ruler.tabs, {at, NewTabKind(), {}, 0});
        const std::optional<ParagraphRuler> changed = ReadParagraphRuler();
        if (!changed || *changed == ruler) return;
        ruler = *changed;
        SelectRulerMarker(added.number);
        DragTabStop(added);
    }

    const Strip& strip;
    ParagraphRuler ruler;
    const Fixed at;
    const int depth;
    const Fixed extent, reach;
};

std::optional<ParagraphRuler> RulerAt(const Strip& strip, POINT point) {
    return strip.text != kNoObject && PtInRect(&strip.overText, point) ? ReadParagraphRuler() : std::nullopt;
}
} // namespace

void HandleRulerMouseDown(HWND ruler, LPARAM place, bool isDoubleClick, bool isHorizontal) {
    const Strip strip(ruler, isHorizontal);
    const POINT point = strip.FromRuler(place);
    const std::optional<ParagraphRuler> paragraphs = RulerAt(strip, point);
    if (!paragraphs) return void(MessageBeep(0));
    if (!MayChangeRulerText()) return;
    if (!isDoubleClick) SetCapture(ruler);
    MakeNamedChange(kTextUndoTabs, [&] {
        {
            const RulerTextEdit edit;
            Pointer(strip, point, *paragraphs).Press(isDoubleClick);
        }
        // A new stop that is dragged off at once, or one that is put back, is no step.
        return ReadParagraphRuler() == paragraphs ? kUserCanceled : kNoError;
    });
    if (!isDoubleClick) ReleaseCapture();
    RefreshRulers(true);
}

void TrackRulerPointer(HWND ruler, LPARAM place, bool isHorizontal) {
    constexpr int32_t kStopHelp = 4, kDefaultMarkHelp = 5, kNewStopHelp = 6;
    const Strip strip(ruler, isHorizontal);
    const POINT point = strip.FromRuler(place);
    const std::optional<ParagraphRuler> paragraphs = RulerAt(strip, point);
    if (!paragraphs) return host->SetStandardCursor();
    const Pointer pointer(strip, point, *paragraphs);
    const Hit hit = pointer.HitTest();
    const auto show = [&](int32_t cursor, int32_t help) {
        pointer.ShowCursor(cursor);
        host->ShowHelpText(LoadResString(kHostTextRulerHelp + help), kToolPrompt);
    };
    if (hit.indent)
        show(kIndentCursor + hit.indent, hit.indent);
    else if (hit.stop.number || hit.defaultMark)
        show(kStopCursor, hit.stop.number ? kStopHelp : kDefaultMarkHelp);
    else
        show(kNewStopCursor + NewTabKind(), kNewStopHelp + NewTabKind());
}
