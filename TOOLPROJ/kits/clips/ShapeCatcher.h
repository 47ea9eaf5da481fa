// What the host draws, for formats that hold shapes, but no clips.
//
// As long as a catcher lives, the current view draws at full size, and each path that it draws is handed to
// the format, on the page. The shapes of clips go to `clips` instead, to which the format cuts what it gets.
// A format that holds more, such as rectangles or texts, replaces further procedures of the view. One at a
// time.
#pragma once

#include "TOOLPROJ/kits/clips/ShapeClips.h"

constexpr uint32_t kLastPlainLineStyle = 25; // above it are the codes of modules, which draw their lines

struct CaughtPath {
    std::vector<PagePolygon> parts; // on the page
    bool isCurved = false;          // in Bezier segments of four points each
    bool mayOverlap = false;        // what lies in two parts is filled, too
};

// Straight lines that nobody tells from the curve.
PagePolygon FlattenFinely(const PagePolygon& curve);

// A line that runs beside a polygon, as ViewSettings.pathOffset wants it. Without memory nothing is left of
// it.
PagePolygon MovedAside(const PagePolygon& polygon, Fixed distance);

class ShapeCatcher {
public:
    // What the format does with a path, of which `kind` (kDraw...) is to be shown, and how it flattens one.
    using Write = void (*)(int32_t kind, const CaughtPath& path);
    using Flatten = PagePolygon (*)(const PagePolygon& curve);

    explicit ShapeCatcher(Write write, Flatten flatten = FlattenFinely);
    ~ShapeCatcher();
    ShapeCatcher(const ShapeCatcher&) = delete;
    ShapeCatcher& operator=(const ShapeCatcher&) = delete;

    // False when somebody else has taken the view over.
    explicit operator bool() const { return running == this; }

    // For procedures of the view, which get no argument that could bring it along.
    static ShapeCatcher& Running() { return *running; }

    // What clips leave of a path: its area, where what lies within an even number of polygons is a hole, and
    // its lines.
    std::vector<PagePolygon> AreaOf(const CaughtPath& path) const;
    std::vector<PagePolygon> LinesOf(const CaughtPath& path) const;

    const ViewDrawProcs savedProcs; // make paths of what a format can't hold
    ShapeClips clips;               // that are open

private:
    template <bool isCurved>
    static int32_t DrawPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts);
    void Catch(int32_t kind, CaughtPath path);
    std::vector<PagePolygon> PolygonsOf(const CaughtPath& path) const;

    static inline ShapeCatcher* running = nullptr;
    const Write write;
    const Flatten flatten;
    Fixed scaleH = kFixedOne, scaleV = kFixedOne;
};
