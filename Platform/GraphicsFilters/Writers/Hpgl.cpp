// HP-GL/2 for plotters. Each colour has a pen of its own number, as long as there are numbers; the last pen
// gets the other colours in turn.
#include "Platform/GraphicsFilters/Support/Writing/Device.h"

#include <iconv.h>
#include <map>
#include <numeric>

using namespace filters;
using namespace filters::writing;

namespace {
constexpr double kMillimetresInPoint = 25.4 / 72, kUnitsInPoint = 40 * kMillimetresInPoint;
constexpr int kPens = 256; // with the one that doesn't draw

// The letters of a word, each with its holes: some plotters fill what lies between the outlines of one
// polygon.
std::vector<Path> Islands(const Path& path) {
    std::vector<Path> islands;
    for (const Contour& contour : path.contours) {
        Path island{{contour}};
        const Box box = contour.Bounds();
        for (Path& other : islands)
            if (!box.Within(other.Bounds()).IsEmpty()) {
                other.contours.insert(other.contours.end(), island.contours.begin(), island.contours.end());
                std::swap(island, other);
                other.contours.clear();
            }
        std::erase_if(islands, [](const Path& each) { return each.contours.empty(); });
        islands.push_back(std::move(island));
    }
    return islands;
}

class Hpgl : public Device {
public:
    using Device::Device;

    void Begin() override {
        out << "IN;PS" << Units(sheet.width) << "," << Units(sheet.height) << ";WU0;NP" << kPens
            << ";SP1;TR0;PA;\n";
    }

    void End() override { out << "PU;SP0;PG;\n"; }

    void DrawShape(const Shape& shape) override {
        if (shape.fill)
            for (const Path& island : Islands(shape.path)) Fill(island, *shape.fill);
        constexpr double kSeam = 0.5; // a line that thin only closes the gap to the next shape
        const bool isSeam =
            shape.fill && shape.pen && shape.pen->colour == *shape.fill && shape.pen->width < kSeam;
        if (!shape.pen || isSeam) return;
        SetPen(*shape.pen);
        for (const Contour& contour : shape.path.contours) Trace(contour);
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
        SetPen({text.colour, 0});
        const double width = text.Width() / double(text.letters.size()) / kCellByLetter;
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

    void Trace(const Contour& contour, std::string_view afterStart = "") {
        const std::vector<Point> corners = Corners(contour);
        WritePoint("PU", corners[0]);
        out << ";" << afterStart;
        for (size_t i = 1; i < corners.size(); ++i) WritePoint(i == 1 ? "PD" : ",", corners[i]);
        out << ";";
    }

    void Fill(const Path& path, const Colour& colour) {
        SetPen({colour, 0});
        for (const Contour& contour : path.contours) {
            Trace(contour, &contour == &path.contours.front() ? "PM0;" : "");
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
            << ",2," << kJoins[wanted.join] << ";";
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

    void TakePen(const Colour& colour) {
        const int next = std::min(int(numbers.size()) + 1, kPens - 1);
        const auto [known, isNew] = numbers.try_emplace(colour.rgb, next);
        if (isNew || known->second == kPens - 1) {
            const auto [red, green, blue] = colour.rgb;
            out << "PC" << known->second << "," << red << "," << green << "," << blue << ";";
        }
        out << "SP" << known->second << ";";
    }

    std::optional<Pen> pen;
    std::map<std::array<uint8_t, 3>, int> numbers;
};
} // namespace

FILTER_DEVICE(Hpgl)
