#include "Platform/Host/Output/PostScript/PathWriter.h"

#include "Platform/Host/Output/PostScript/Output.h"

#include <cmath>

namespace {
// What becomes a procedure: shorter shapes gain nothing, and it holds 65,535 words at most.
constexpr size_t kFewestCharacters = 40, kMostCharacters = 100'000;
constexpr size_t kMostProcedures = 10'000; // printers have little memory

// Points lie on a grid, so that the rounding of the steps between them doesn't add up.
constexpr double kGrid = 100;

PathPoint OnGrid(double x, double y) {
    return {std::round(x * kGrid), std::round(y * kGrid)};
}

bool IsSame(const PathPoint& a, const PathPoint& b) {
    return a.x == b.x && a.y == b.y;
}

class Shape {
public:
    void LineTo(const PathPoint& to) {
        AddStep(to);
        pen = to;
        operators += "l\n";
    }
    void CurveTo(const PathPoint& control1, const PathPoint& control2, const PathPoint& to) {
        if (IsSame(control1, pen) && IsSame(control2, to)) return LineTo(to);
        for (const PathPoint& point : {control1, control2, to}) AddStep(point);
        pen = to;
        operators += "c\n";
    }
    void Close() { operators += "z\n"; }

    std::string operators;

private:
    void AddStep(const PathPoint& to) {
        AddNumber(operators, (to.x - pen.x) / kGrid);
        AddNumber(operators, (to.y - pen.y) / kGrid);
    }
    PathPoint pen{0, 0};
};
} // namespace

std::string PathWriter::Operators(const Affine& toDevice, const PathPoint* points, int32_t count,
                                  bool isCurved, bool isDashed) {
    if (count < 1) return "";
    const PathPoint start = toDevice(points[0]);
    const PathPoint startOnGrid = OnGrid(start.x, start.y);
    // The grid of a curved shape begins at its start, so that a letter has the same steps everywhere; that of
    // polygons is the page's, so that those beside each other meet.
    const auto at = [&](int32_t i) {
        const PathPoint point = toDevice(points[i]);
        if (isCurved) return OnGrid(point.x - start.x, point.y - start.y);
        const PathPoint onGrid = OnGrid(point.x, point.y);
        return PathPoint{onGrid.x - startOnGrid.x, onGrid.y - startOnGrid.y};
    };
    Shape shape;
    if (isCurved)
        for (int32_t i = 0; i + 3 < count; i += 4) shape.CurveTo(at(i + 1), at(i + 2), at(i + 3));
    else
        for (int32_t i = 1; i < count; i++) shape.LineTo(at(i));
    if (count > 2 && !isDashed && IsSame(points[0], points[count - 1])) shape.Close();

    const std::string place = Numbers({start.x, start.y});
    const std::string drawn = "m\n" + shape.operators;
    if (drawn.size() < kFewestCharacters || drawn.size() > kMostCharacters) return place + drawn;
    const auto known = procedures.find(drawn);
    if (known != procedures.end()) return place + 'p' + std::to_string(known->second) + '\n';
    const bool isNew = seen.insert(std::hash<std::string>()(drawn)).second;
    if (isNew || procedures.size() == kMostProcedures) return place + drawn;
    const std::string name = 'p' + std::to_string(procedures.size());
    procedures.emplace(drawn, procedures.size());
    return '/' + name + '{' + drawn + "}bind def\n" + place + name + '\n';
}
