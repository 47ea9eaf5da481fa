// Paths on their way from the shape procedures of a view to DrawViewPolygons and DrawViewCurves.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Outlines.h"

struct ViewPath {
    std::vector<PathPoint> points;
    std::vector<int32_t> counts; // of points in each part
    bool isCurved = false;       // four points for each segment
    bool isClosed = false;

    void Add(const Contour& contour);
    void AddPolygon(const std::vector<PathPoint>& polygon);
};

// What of a shape is drawn. In the inverting mode, in which tools show a shape that is being made, its line
// does without the fill, which would hide the page; what has no line, such as a caret, is filled.
int32_t ShownParts(int32_t kind);

// Fills and frames a path in the current drawing state: plain colours in one call; other fills by their
// owner, clipped to the path; lines that need it as shapes of their own; and the line ends.
void PaintPath(int32_t kind, const ViewPath& path);

// The path alone, through the current view's table.
int32_t LowerPath(int32_t kind, const ViewPath& path);

// The area that a line along the path covers, with the state's pen, dashes, caps and joins; in document
// points.
ViewPath StrokeShape(const ViewPath& path, const ViewSettings& settings);

// Whether lines can be drawn as they are, and not only as shapes that a module fills.
bool HasPlainPen();

// With the state's pen, which may be a gradient: what lies within the path, or the line along it.
void FillWithPen(const ViewPath& path);
void StrokeAsShape(const ViewPath& line);

// Where a line end stands, and which way it points.
struct LineEndPlace {
    PathPoint point;
    double angle; // clockwise from the right
};
void DrawLineEnds(const ViewPath& path, const ViewSettings& settings);

// Takes as much of a line's ends away as its line ends cover.
ViewPath ShortenForLineEnds(const ViewPath& path, const ViewSettings& settings);

// A line end in another size, as a block of its own.
std::vector<uint8_t> ScaledLineEnd(const LineEndRecord& end, double factor);
