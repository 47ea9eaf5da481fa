// IGES 5.3, in millimetres: the outlines of shapes, and texts as notes. A layer is a level.
#include "Platform/GraphicsFilters/Support/Writing/Device.h"

#include <charconv>
#include <ctime>
#include <map>

using namespace filters;
using namespace filters::writing;

namespace {
constexpr double kMillimetresInPoint = 25.4 / 72;
constexpr int kPlanarPath = 106, kLine = 110, kSpline = 126, kNote = 212, kColourDefinition = 314;
constexpr double kWidestLine = 1000; // points
constexpr long kWeightsInPoint = 100;
constexpr size_t kDataColumns = 72, kParameterColumns = 64, kFieldColumns = 8;

// Right-justified, into a line of blanks.
void Put(std::string& line, size_t end, long number) {
    char digits[24];
    const auto count = size_t(std::to_chars(digits, std::end(digits), number).ptr - digits);
    line.replace(end - count, count, digits, count);
}

// Numbers its lines.
struct Section {
    char letter;
    long count = 0;

    void Write(Output& out, std::string& line) {
        line.resize(kDataColumns + kFieldColumns + 1, ' ');
        line[kDataColumns] = letter;
        Put(line, kDataColumns + kFieldColumns, ++count);
        line.back() = '\n';
        out << line;
    }
};

// Values, broken into lines. Only a text may go on in the next line.
class Parameters {
public:
    explicit Parameters(size_t columns) : columns(columns) {}

    Parameters& Integers(std::initializer_list<long> numbers) {
        for (const long number : numbers) Add(std::to_string(number));
        return *this;
    }
    Parameters& Reals(std::initializer_list<double> numbers) {
        for (const double number : numbers) {
            std::string text;
            AppendNumber(text, number);
            Add(text.find('.') == std::string::npos ? text + "." : text);
        }
        return *this;
    }
    Parameters& Texts(std::initializer_list<std::string> texts) {
        for (const std::string& text : texts)
            Add(text.empty() ? "" : std::to_string(text.size()) + "H" + text);
        return *this;
    }

    std::vector<std::string>& Lines() {
        lines.back().back() = ';';
        return lines;
    }

private:
    void Add(std::string value) {
        value += ',';
        if (lines.empty() || lines.back().size() + value.size() > columns) NewLine();
        for (; value.size() > columns; value.erase(0, columns), NewLine())
            lines.back() = value.substr(0, columns);
        lines.back() += value;
    }
    void NewLine() { lines.emplace_back().reserve(kDataColumns + kFieldColumns + 1); }

    size_t columns;
    std::vector<std::string> lines;
};

struct Entity {
    int type, form = 0;
    long pattern = 0, weight = 0, colour = 0;
    const char* status = "00000000";
};

class Iges : public Device {
public:
    using Device::Device;

    void Begin() override {
        const std::string title = PrintableAscii(sheet.title);
        std::string line = title.substr(0, kDataColumns);
        start.Write(out, line);
        char date[16];
        const std::time_t now = std::time(nullptr);
        std::strftime(date, sizeof date, "%Y%m%d.%H%M%S", std::gmtime(&now));
        constexpr long kMillimetres = 2, kVersion = 11;
        Parameters values(kDataColumns);
        values.Texts({",", ";", title, title, sheet.creator, sheet.creator}).Integers({32, 38, 6, 308, 15});
        values.Texts({title})
            .Reals({1})
            .Integers({kMillimetres})
            .Texts({"MM"})
            .Integers({long(kWidestLine) * kWeightsInPoint});
        values.Reals({kWidestLine * kMillimetresInPoint}).Texts({date});
        values.Reals({0.001, std::max(sheet.width, sheet.height) * kMillimetresInPoint}).Texts({"", ""});
        values.Integers({kVersion, 0}).Texts({date});
        for (std::string& each : values.Lines()) global.Write(out, each);
    }

    void End() override {
        out.Append(parameterFile);
        std::string line(kDataColumns, ' ');
        size_t column = 0;
        for (const Section* section : {&start, &global, &directory, &parameters}) {
            line[column] = section->letter;
            Put(line, column += kFieldColumns, section->count);
        }
        Section{'T'}.Write(out, line);
    }

    void BeginLayer(int number, const std::string&) override { level = std::max(number, 0); }

    void DrawShape(const Shape& shape) override {
        const Pen pen = shape.pen.value_or(Pen{shape.fill.value_or(Colour()), 0});
        Entity entity{0, 0, PatternOf(pen.type),
                      std::lround(std::min(pen.width, kWidestLine) * kWeightsInPoint),
                      ColourNumber(pen.colour)};
        for (const Contour& contour : shape.path.contours) {
            entity.type = contour.isCurved ? kSpline : contour.points.size() == 4 ? kLine : kPlanarPath;
            entity.form = entity.type == kPlanarPath ? 11 : 0;
            Parameters values = ParametersOf(entity.type);
            if (entity.type == kSpline) AddSpline(values, contour);
            if (entity.type == kLine) AddPlaces(values, {contour.points[0], contour.points[3]});
            if (entity.type == kPlanarPath) AddCorners(values, contour);
            Write(entity, values);
        }
    }

    std::optional<std::string> Encode(const std::u16string& letters) const override {
        if (!std::ranges::all_of(letters, IsPrintableAscii)) return std::nullopt;
        return std::string(letters.begin(), letters.end());
    }

    void DrawText(const Text& text) override {
        Parameters values = ParametersOf(kNote);
        values.Integers({1, long(text.characters.size())});
        values.Reals(
            {text.Width() * kMillimetresInPoint, text.size * kCharacterHeightFactor * kMillimetresInPoint});
        values.Integers({1}).Reals({kTurn / 4, text.Radians()}).Integers({0, 0});
        AddPlaces(values, {text.start});
        Write({kNote, 0, 1, 0, ColourNumber(text.colour), "00000100"}, values.Texts({text.characters}));
    }

private:
    static long PatternOf(int32_t type) {
        constexpr long kSolid = 1, kDashed = 2, kPhantom = 3, kCentreLine = 4, kDotted = 5;
        switch (type) {
        case kSolidLine:
            return kSolid;
        case kDottedLine:
            return kDotted;
        case kDashDotLine:
            return kCentreLine;
        case kDashDotDotLine:
            return kPhantom;
        }
        return kDashed;
    }

    static Parameters ParametersOf(int type) {
        Parameters values(kParameterColumns);
        values.Integers({type});
        return values;
    }

    Point OnSheet(Point point) const { return Point{point.x, sheet.height - point.y} * kMillimetresInPoint; }

    void AddPlaces(Parameters& values, const std::vector<Point>& points) const {
        for (const Point point : points) values.Reals({OnSheet(point).x, OnSheet(point).y, 0});
    }

    void AddCorners(Parameters& values, const Contour& contour) const {
        const std::vector<Point> corners = Corners(contour);
        values.Integers({1, long(corners.size())}).Reals({0});
        for (const Point corner : corners) values.Reals({OnSheet(corner).x, OnSheet(corner).y});
    }

    // With knots that count three times, a cubic spline has the points of its Bezier segments.
    void AddSpline(Parameters& values, const Contour& contour) const {
        const auto last = long(contour.points.size()) - 1, segments = last / 3;
        values.Integers({last, 3, 1, contour.isClosed, 1, 0}).Reals({0});
        for (long knot = 0; knot <= segments; ++knot)
            values.Reals({double(knot), double(knot), double(knot)});
        values.Reals({double(segments)});
        for (long i = 0; i <= last; ++i) values.Reals({1});
        AddPlaces(values, contour.points);
        values.Reals({0, double(segments), 0, 0, 1});
    }

    // The place of its definition, negated.
    long ColourNumber(const Colour& colour) {
        const auto [known, isNew] = colours.try_emplace(colour.rgb, -(directory.count + 1));
        if (isNew) {
            const auto [red, green, blue] = colour.rgb;
            Write({.type = kColourDefinition, .status = "00000200"},
                  ParametersOf(kColourDefinition).Reals({red / 2.55, green / 2.55, blue / 2.55}));
        }
        return known->second;
    }

    void WriteDirectoryLine(std::initializer_list<long> fields, const char* last) {
        std::string line(kDataColumns, ' ');
        size_t column = 0;
        for (const long field : fields) Put(line, column += kFieldColumns, field);
        line.replace(kDataColumns - kFieldColumns, kFieldColumns, last);
        directory.Write(out, line);
    }

    void Write(const Entity& entity, Parameters& values) {
        const long place = directory.count + 1;
        std::vector<std::string>& lines = values.Lines();
        WriteDirectoryLine({entity.type, parameters.count + 1, 0, entity.pattern, level, 0, 0, 0},
                           entity.status);
        WriteDirectoryLine({entity.type, entity.weight, entity.colour, long(lines.size()), entity.form},
                           "       0");
        for (std::string& line : lines) {
            line.resize(kDataColumns, ' ');
            Put(line, kDataColumns, place);
            parameters.Write(parameterFile, line);
        }
    }

    Section start{'S'}, global{'G'}, directory{'D'}, parameters{'P'};
    Output parameterFile{std::tmpfile()}; // they follow the whole directory
    std::map<std::array<uint8_t, 3>, long> colours;
    long level = 0;
};
} // namespace

FILTER_DEVICE(Iges)
