// Drawing a path text: its bands, its glyphs and its marks.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Drawing.h"
#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

inline ViewDrawProcs& Port() {
    return *hostGlobals->currentView->drawProcs;
}
inline ViewSettings& PortSettings() {
    return *hostGlobals->currentView->settings;
}

// Puts the view's drawing state back when it goes.
class [[nodiscard]] SavedDrawing {
public:
    SavedDrawing() { Port().SaveViewDrawing(&state); }
    SavedDrawing(const SavedDrawing&) = delete;
    ~SavedDrawing() { Port().RestoreViewDrawing(&state); }

private:
    ViewSettings state;
};

// What is drawn twice meanwhile is gone. Points lie in an object's space, or for -1 on the page.
class [[nodiscard]] InvertedDrawing {
public:
    explicit InvertedDrawing(ObjectRef object);
    ~InvertedDrawing();

private:
    std::optional<SavedDrawing> saved;
};

void SetFillColor(RGBColor color);
void DrawPolygon(int32_t kind, std::span<const ZVFixedPoint> points);

// From now on points lie as in the character's own box, with the record's origin added.
void TurnPortWith(const CurveTextData& record, const CurveCharacter& character);

// Marks are for the screen alone.
bool DrawsMarks();

// Inside the host's drawing of the object.
void DrawPathText(ObjectRef object);

// `object` is -1 for a record that belongs to none.
void DrawCurveText(CurveText text, ObjectRef object, bool isBlue);
void DrawTextBands(CurveText text, const Polyline& pathPoints);

// Under the last character of a text that goes on elsewhere. The bounds lie in the object's space.
void DrawOverflowMark(CurveText text, bool isLost);
std::optional<FixedRect> OverflowMarkBounds(ObjectRef object);

// On the page, with all that an editor or a drag shows.
FixedRect DrawnBoundsOf(ObjectRef object);

} // namespace pathtext
