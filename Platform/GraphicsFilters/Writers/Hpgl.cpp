// HP-GL/2 for plotters. Each colour has a pen of its own number, or shares that of one much like it. When no
// number is left, the last pen gets the other colours in turn.
#include "Platform/GraphicsFilters/Support/Writing/Cutter.h"
#include "Platform/GraphicsFilters/Support/Writing/Device.h"

#include <algorithm>
#include <cmath>
#include <iconv.h>
#include <numeric>

using namespace filters;
using namespace filters::writing;

namespace {
constexpr double kMillimetresInPoint = 25.4 / 72, kUnitsInPoint = 40 * kMillimetresInPoint;
constexpr int kPens = 256; // with the one that doesn't draw

// Some readers lose one to rounding now and then, and fill the wrong side of it. So neighbouring corners
// stand a unit or two aside, which is less than a pen's width.
std::vector<Point> WithoutUprightEdges(std::vector<Point> corners) {
    for (size_t i = 1; i + 1 < corners.size(); ++i) {
        const bool isLast = i + 2 == corners.size();
        corners[i].x += (i % 2 ? 1 : isLast ? 2 : 0) / kUnitsInPoint;
    }
    return corners;
}

class Hpgl : public Device {
public:
    using Device::Device;

    void Begin() override {
        out << "IN;PS" << Units(sheet.width) << "," << Units(sheet.height) << ";WU0;NP" << kPens
            << ";SP1;TR0;PA;\n";
    }

    void End() override { out << "PU;SP0;PG;\n"; }

    // Some readers fill neither what reaches over the edges of the sheet nor outlines that run back on
    // themselves, and others what lies between the letters of a word.
    void DrawShape(const Shape& shape) override {
        if (shape.fill)
            for (const Path& island : onSheet.CutIslands(shape.path)) Fill(island, *shape.fill);
        constexpr double kSeam = 0.5; // a line that thin only closes the gap to the next shape
        const bool isSeam =
            shape.fill && shape.pen && shape.pen->colour == *shape.fill && shape.pen->width < kSeam;
        if (!shape.pen || isSeam) return;
        SetPen(*shape.pen);
        const bool isOnSheet = Box{0, 0, sheet.width, sheet.height}.Holds(shape.path.Bounds());
        const Path outline = isOnSheet ? shape.path : onSheet.CutLine(shape.path);
        for (const Contour& contour : outline.contours) Trace(Corners(contour));
        out << "\n";
    }

    // The characters that a plotter starts with.
    std::optional<std::string> Encode(const std::u16string& letters) const override {
        if (std::ranges::all_of(letters, IsPrintableAscii))
            return std::string(letters.begin(), letters.end());
        const iconv_t converter = iconv_open("HP-ROMAN8", "UTF-16LE");
        if (intptr_t(converter) == -1) return std::nullopt;
        std::u16string given = letters;
        std::string characters(letters.size(), ' ');
        char *from = reinterpret_cast<char*>(given.data()), *to = characters.data();
        size_t left = given.size() * sizeof given[0], room = characters.size();
        const bool isWhole = iconv(converter, &from, &left, &to, &room) != size_t(-1);
        iconv_close(converter);
        return isWhole ? std::optional(characters) : std::nullopt;
    }

    // In the plotter's own letters, as wide as those of the font.
    void DrawText(const Text& text) override {
        constexpr double kCellByLetter = 1.5, kCentimetresInPoint = kMillimetresInPoint / 10;
        constexpr double kNarrowest = 0.1; // points: tightened letters may have no width at all
        SetPen({text.colour, 0});
        const double width = std::max(kNarrowest, text.Width() / double(text.letters.size()) / kCellByLetter);
        WritePoint("PU", text.start);
        out << ";DI" << text.base.x << "," << -text.base.y << ";SI" << width * kCentimetresInPoint << ","
            << text.size * kCharacterHeightFactor * kCentimetresInPoint << ";LB" << text.characters
            << "\x03\n";
    }

private:
    static double Units(double points) { return std::round(points * kUnitsInPoint); }

    void WritePoint(std::string_view before, Point point) {
        out << before << Units(point.x) << "," << Units(sheet.height - point.y);
    }

    void Trace(const std::vector<Point>& corners, std::string_view afterStart = "") {
        WritePoint("PU", corners[0]);
        out << ";" << afterStart;
        for (size_t i = 1; i < corners.size(); ++i) WritePoint(i == 1 ? "PD" : ",", corners[i]);
        out << ";";
    }

    void Fill(const Path& path, const Colour& colour) {
        SetPen({colour, 0});
        for (const Contour& contour : path.contours) {
            Trace(WithoutUprightEdges(Corners(contour)), &contour == &path.contours.front() ? "PM0;" : "");
            out << (&contour == &path.contours.back() ? "PM2;FP;\n" : "PM1;");
        }
    }

    void SetPen(const Pen& wanted) {
        constexpr double kThinnest = 0.1; // millimetres
        constexpr int kEnds[] = {1, 4, 2}, kJoins[] = {1, 4, 5};
        const std::optional<Pen> before = std::exchange(pen, wanted);
        if (before == wanted) return;
        TakePen(wanted.colour);
        out << "PW" << std::max(kThinnest, wanted.width * kMillimetresInPoint) << ";LA1," << kEnds[wanted.cap]
            << ",2," << kJoins[wanted.join] << ",3," << std::max(1.0, wanted.miterLimit) << ";";
        const std::vector<double> dashes = wanted.Dashes();
        if (dashes.empty()) {
            out << "LT;";
            return;
        }
        const double period = std::accumulate(dashes.begin(), dashes.end(), 0.0);
        out << "UL1";
        for (const double length : dashes) out << "," << length / period * 100;
        out << ";LT1," << period * kMillimetresInPoint << ",1;";
    }

    // The more pens are taken, the less alike need colours be that share one. The bands of a gradient would
    // use them up.
    void TakePen(const Colour& colour) {
        constexpr size_t kPensForStep = 12, kLastPen = kPens - 1;
        const auto difference = [&](const Colour& other) {
            size_t most = 0;
            for (size_t i = 0; i < 3; ++i)
                most = std::max(most, size_t(std::abs(colour.rgb[i] - other.rgb[i])));
            return most;
        };
        const auto nearest = std::ranges::min_element(pens, {}, difference);
        auto number = size_t(nearest - pens.begin()) + 1;
        if (nearest == pens.end() || difference(*nearest) > pens.size() / kPensForStep) {
            if (pens.size() < kLastPen) pens.emplace_back();
            pens.back() = colour;
            number = pens.size();
            const auto [red, green, blue] = colour.rgb;
            out << "PC" << double(number) << "," << red << "," << green << "," << blue << ";";
        }
        out << "SP" << double(number) << ";";
    }

    std::optional<Pen> pen;
    std::vector<Colour> pens; // from number 1 on
    const Cutter onSheet{{Path::Of(Box{0, 0, sheet.width, sheet.height})}};
};
} // namespace

FILTER_DEVICE(Hpgl)
