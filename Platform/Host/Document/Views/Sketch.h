// What a document's window may show in place of the finished drawing. Files, printers and pictures of the
// page never get it.
#pragma once

#include <cstdint>

struct ViewPath;

enum class Sketch : uint8_t {
    kNone,
    kOutlines, // thin black lines around all that there is
    kDraft,    // rectangles in place of shapes
    kQuick,    // the lines alone, without fills and pictures
};

// Of the current document's window.
Sketch ChosenSketch();
void ChooseSketch(Sketch sketch);

// What is being drawn now.
Sketch DrawnSketch();

// In place of whatever would be painted, as outlines and quick drawing have it.
bool HasLinesAlone();
void DrawLinesAlone(int32_t kind, const ViewPath& path);

// Black, whatever the pen.
void DrawThinLine(const ViewPath& path);
