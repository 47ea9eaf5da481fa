// One drawing with every kind of object, and what each must become.
#pragma once

#include "TOOLPROJ/legacydoc/Proof/Builder.h"

namespace proof {
struct Stated {
    std::string kind;         // as the report names it; a tool object by its owner
    std::optional<Box> box{}; // none where the host or an owner works it out
    std::string detail{};     // the text, the outline, or the kinds of the members
};

struct Spot {
    double x, y;
    uint32_t color;
};

constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF, kWhite = 0xFFFFFF, kBlack = 0;

class Drawing : public Builder {
public:
    // The saved object is an oval as the host saves it.
    Drawing(Form form, const std::string& savedObject) : Builder(form) {
        tables[0] = New().Shorts({2}).Fixeds({6, 3}).At(60);
        tables[1] = New().Shorts({0}).Color(0).Shorts({0xFFFF, 0, 0, 0}).Counted("Cyan").At(46);
        tables[2] = New().Raw(Arrowhead()).Shorts({1}).At(34);
        tables[3] = New().Longs({0, 1});
        tables[4] = New().Shorts({7, 0}).Counted("DejaVu Serif").At(132);
        tables[5] = "unread";
        layers.push_back({"Shapes"});
        Shapes();
        Paths();
        Groups();
        Fills();
        records.resize(760); // the images lie on both sides of the end of the table's first segment
        layers.push_back({"Others", {}, kRed});
        Images();
        Texts();
        Measures();
        Connector();
        Foreign(savedObject);
        Macro();
        StyleAndScale();
    }

    std::vector<Stated> stated;
    std::vector<Spot> spots;

private:
    int State(const Record& record, const std::string& kind, const std::string& detail = {}) {
        stated.push_back({kind, record.box, detail});
        return Put(record);
    }
    int StateLoosely(const Record& record, const std::string& kind, const std::string& detail = {}) {
        stated.push_back({kind, std::nullopt, detail});
        return Put(record);
    }

    std::string Arrowhead() const {
        return New().Shorts({2, 20, 12, 3}).Fixeds({2}).Shorts({90}).Fixeds({1, 2}).At(30);
    }
    Bytes Line(double x1, double y1, double x2, double y2) const {
        return New().Corners(x1, y1, x2, y2, false).Corners(x1, y1, x2, y2, true).Raw(Arrowhead());
    }
    std::string Points(std::initializer_list<std::array<double, 2>> points) const {
        Bytes data = New().Longs({0, int64_t(points.size())});
        for (const auto& [x, y] : points) data.Fixeds({y, x});
        return data;
    }
    std::string Members(std::initializer_list<int64_t> numbers) const {
        return New().Shorts({int64_t(numbers.size())}).Shorts(numbers).Raw(std::string(10, '\0'));
    }

    void Shapes() {
        State({.type = 4, .box = {10.25, 20.5, 70.75, 60.125}, .pen = kBlue, .fill = kRed, .penWidth = 4.5},
              "rectangle");
        State({.type = 5, .box = {80, 20, 140, 60}, .fill = kGreen, .first = 20, .second = 20},
              "rounded rectangle");
        State({.type = 6,
               .box = {150, 20, 210, 60},
               .pen = kBlue,
               .fillPattern = kSolid,
               .flags = 0x1000,
               .dash = 1},
              "oval");
        // A quarter, clockwise from the top.
        stated.push_back({"arc", Box{250, 20, 280, 40}});
        Put({.type = 7, .box = {220, 20, 280, 60}, .data = New().Raw(Arrowhead()).At(48), .second = 90});
        State({.type = 4, .box = {290, 20, 350, 60}, .fill = kRed, .colorPair = 1}, "rectangle");
        Put({.type = 120}); // reserved: passed over without a word
        spots = {{40, 40, kRed}, {40, 20, kBlue}, {110, 40, kGreen}, {81, 21, kWhite}, {180, 40, kBlue}};
    }

    void Paths() {
        State({.type = 3, .box = {10.5, 80, 70, 120.25}, .data = Line(70, 80, 10.5, 120.25)}, "line",
              "M70,80 L10.5,120.25");
        const std::string dashed = Line(80, 80, 140, 120).Shorts({2}).Fixeds({5, 2});
        State({.type = 3, .box = {80, 80, 140, 120}, .data = dashed, .second = 0x40 | 1}, "line",
              "M80,80 L140,120");
        State({.type = 9,
               .box = {150, 80, 210, 120},
               .data = Points({{150, 80}, {210, 90.5}, {160, 120}}),
               .flags = 0x800},
              "polygon", "M150,80 L210,90.5 L160,120");
        const std::string curve = Points({{220, 80}, {250, 80}, {280, 100}, {280, 120}});
        State({.type = 10, .box = {220, 80, 280, 120}, .data = curve}, "curve",
              "M220,80 C250,80 280,100 280,120");
        const int arc = Add({.type = 7, .box = {290, 80, 330, 120}, .data = New().At(48), .second = 90});
        const std::string turned = Points({{310, 100}, {330, 100}, {310, 120}});
        State({.type = 9, .box = {310, 100, 330, 120}, .data = turned, .link = arc, .angle = 90}, "arc");

        // Without an angle it is a sector: an outline that lacks the last four points, and a fill.
        const std::string sector =
            Points({{360, 80}, {400, 120}, {400, 120}, {360, 120}, {360, 120}, {360, 80}});
        State({.type = 9, .box = {360, 80, 400, 120}, .data = sector, .fill = kGreen, .link = arc}, "polygon",
              "M360,80 L400,120");
        stated.push_back({"polygon", Box{360, 80, 400, 120}});
        spots.push_back({368, 112, kGreen});
    }

    void Groups() {
        const int oval = Add({.type = 6, .box = {10, 140, 40, 160}});
        const int inner = Add({.type = 99, .box = {10, 140, 40, 160}, .data = Members({oval})});
        const int box = Add({.type = 4, .box = {30, 150, 70, 180}});
        State({.type = 99, .box = {10, 140, 70, 180}, .data = Members({inner, box})}, "group",
              "group(oval)rectangle");
        layers.back().objects.push_back(box); // listed twice, converted once
    }

    void Fills() {
        Bytes gradient = New().Shorts({1}).Color(kRed).At(46).Shorts({1}).Color(kBlue).At(92);
        const int ramp = Add({.type = 52, .data = gradient.Shorts({5, 2, 1, 2}).At(126), .owner = "ObFl"});
        State({.type = 4, .box = {150, 140, 210, 180}, .chain = ramp}, "rectangle");
        const int hatch = Add({.type = 52, .data = New().Fixeds({0, 6, 0, 0}).At(94), .owner = "HATC"});
        State({.type = 4, .box = {220, 140, 280, 180}, .chain = hatch}, "rectangle");

        // The first member of a fill group only gives its fill to the others.
        const int giver = Add({.type = 4, .box = {290, 140, 350, 180}, .chain = ramp});
        const int taker = Add({.type = 6, .box = {290, 140, 350, 180}});
        const int another = Add({.type = 4, .box = {290, 140, 310, 160}});
        const std::string members = Members({giver, taker, another});
        State({.type = 99, .box = {290, 140, 350, 180}, .data = members, .flags = 0x10}, "group",
              "ovalrectangle");
    }

    // Images of 32 x 16 pixels and points whose top left quarter differs from the rest.
    void Image(int depth, const std::string& inside, const std::string& outside, uint32_t pen,
               uint32_t shown) {
        constexpr int kWidth = 32, kHeight = 16;
        const int rowSize = kWidth * depth / 8;
        Bytes data = New();
        if (!form.isMac) {
            const int colors = depth > 8 ? 0 : 1 << depth;
            data.Longs({52 + 4 * colors}).Shorts({rowSize, 0, colors, 0}).Longs({40, kWidth, kHeight});
            data.Shorts({1, depth}).At(52);
            if (colors > 0) data.Longs({kWhite, kPaletteColor}).At(52 + 4 * size_t(colors));
        }
        for (int row = 0; row < kHeight; ++row) {
            const bool isUpper = (row < kHeight / 2) == form.isMac;
            for (int at = 0; at < rowSize; at += SizeOf(inside))
                data.Raw(isUpper && at < rowSize / 2 ? inside : outside);
        }
        const double left = 10 + 40 * imageCount++;
        State({.type = imageCount == 1 ? 4 : 55,
               .box = {left, 200, left + kWidth, 200 + kHeight},
               .data = data,
               .pen = pen,
               .first = depth,
               .dash = 1},
              "image");
        spots.insert(spots.end(),
                     {{left + 8, 204, shown}, {left + 24, 204, kWhite}, {left + 8, 212, kWhite}});
    }

    void Images() {
        const std::string zero(1, '\0');
        Image(8, "\1", zero, kBlack, kPaletteColor);
        Image(1, "\xFF", zero, kRed, kRed);
        if (form.isMac) {
            Image(32, zero + "\x10\x20\x30", zero + "\xFF\xFF\xFF", kBlack, 0x102030);
            Image(1, "\xFF", zero, kBlack, kBlack);
        } else {
            Image(24, "\x30\x20\x10", "\xFF\xFF\xFF", kBlack, 0x102030);
            Image(4, "\x11", zero, kBlack, kPaletteColor);
        }
    }

    Bytes Style(int size) const { return New().Shorts({1, size + 2, size - 2, 1, 0, size}).Color(kBlue); }

public:
    // What nobody knows the meaning of, and a decimal tab with dots.
    static constexpr int kCarried = 12345, kTabStop = 100;

private:
    // One line in one style; `flow` is the frame block of a text that has neighbours.
    std::string Text(const std::string& text, const std::string& flow = {}) const {
        const int length = SizeOf(text);
        Bytes data = New()
                         .Shorts({kCarried})
                         .At(14)
                         .Shorts({0x7071, 0})
                         .Longs({length})
                         .Shorts({0, 0})
                         .Longs({32, 16, 50});
        data.Raw(text).Raw(std::string(text.size() % 2, '\0'));
        data.Shorts({1, 1}).Longs({0, 0, 0, 0}).Longs({0}).Shorts({0}).Longs({length + 1}).Shorts({-1});
        data.Raw(Style(14).Longs({0, 0x40004000, 0x40004000}).At(50)).Fixeds({16, 12, 0, 0});
        data.Raw(New()
                     .Shorts({2})
                     .Raw("DeR2")
                     .Longs({flow.empty() ? 0 : 2})
                     .Shorts({1})
                     .Longs({8, 4, 8, 6, 6, SizeOf(flow), 0, kCarried})
                     .At(120));
        data.Longs({0, length}).Shorts({0, 0}).Longs({0, 0});
        return data.Fixeds({kTabStop}).Shorts({'.' << 8 | 3}).Longs({kCarried}).Shorts({0}).Raw(flow);
    }

    // Without a height the frame's own counts.
    std::string Flow(int previous, int next, int height) const {
        return New().Shorts({2}).At(16).Shorts({2, 0, height, previous, next}).At(34);
    }

    void Texts() {
        StateLoosely({.type = 2,
                      .box = {10, 240, 150, 256},
                      .data = Text(form.isMac ? "Gr\x9F\xA7"
                                                "e"
                                              : "Gr\xFC\xDF"
                                                "e"),
                      .fillPattern = 0},
                     "text", "Gr\u00FC\u00DFe");
        Bytes older = New().At(18).Longs({5}).Shorts({0, 0}).Longs({28, 0, 18}).Raw("Older");
        older.Shorts({1, 1}).Longs({0, 0, 0, 0}).Shorts({0, 0, 5, -1}).Raw(Style(12));
        StateLoosely({.type = 2, .box = {160, 240, 260, 256}, .data = older, .fillPattern = 0}, "text",
                     "Older");
        const int first = Next();
        StateLoosely({.type = 2, .box = {10, 270, 150, 290}, .data = Text("Begun ", Flow(0, first + 1, 20))},
                     "text", "Begun ended");
        StateLoosely({.type = 2, .box = {160, 270, 300, 290}, .data = Text("ended", Flow(first, 0, 0))},
                     "text");
        const int text =
            Add({.type = 2, .box = {320, 240, 420, 256}, .data = Text("Along"), .fillPattern = 0});
        const int path = Add({.type = 10,
                              .box = {320, 260, 440, 290},
                              .data = Points({{320, 290}, {350, 260}, {400, 260}, {440, 260}})});
        stated.push_back({"curve", Box{320, 260, 440, 290}}); // the path stays, unseen
        StateLoosely(
            {.type = 52, .box = {320, 240, 440, 290}, .owner = "ZvTe", .link = text, .secondLink = path},
            "ZvTe");
    }

    void Measures() {
        StateLoosely({.type = 3, .box = {10, 320, 154, 320}, .data = Line(10, 320, 154, 320), .second = 7},
                     "DIMN");
        constexpr int kWhole = 1 << 30;
        Bytes data = New().Shorts({1}).Longs({kWhole, 0, kWhole, kWhole, 0, kWhole / 2}).At(146);
        data.Shorts({1, 0, 12}).Raw(Arrowhead()).Shorts({1, 0, 0, 1, 1, 1, 0, 2, 1}).Fixeds({0.5, -0.5});
        data.Shorts({1}).Counted("\"").At(230).Fixeds({1, 72}).Shorts({0}).Fixeds({1, 1, 100, 100});
        data.At(320).Counted("DejaVu Serif").At(384);
        StateLoosely({.type = 52, .box = {200, 310, 272, 340}, .data = data, .owner = "DIMN"}, "DIMN");
    }

    void Connector() {
        const int connector = Next() + 4;
        const auto port = [&](int number) { return form.isMac ? number << 8 : number; };
        const int one =
            Add({.type = 52, .data = New().Shorts({1, 0, connector, port(5), 0}), .owner = "OLnk"});
        const std::string ports = New().Shorts({2, 0, 1, port(0), 0, connector, port(3), 0});
        const int two = Add({.type = 52, .data = ports, .owner = "OLnk"});
        const int from = State({.type = 4, .box = {10, 360, 50, 400}, .chain = one}, "rectangle");
        const int to = State({.type = 4, .box = {110, 380, 150, 420}, .chain = two}, "rectangle");
        const std::string data =
            New().Fixeds({380, 50, 400, 110, 380, 50, 400, 110}).Shorts({0, from, to, 0}).At(64);
        State({.type = 52, .box = {50, 380, 110, 400}, .data = data, .owner = "OLnk"}, "OLnk");
    }

    std::string Metafile() const {
        Bytes data = Bytes{false}.At(10).Shorts({40, 60}).At(22);
        data.Shorts({1, 9, 0x300}).Longs({24}).Shorts({0}).Longs({7}).Shorts({0});
        data.Longs({5}).Shorts({0x020C, 40, 60});       // the window's extent
        data.Longs({7}).Shorts({0x0418, 40, 60, 0, 0}); // an ellipse
        return data.Longs({3}).Shorts({0});
    }

    std::string ParallelLines() const {
        Bytes data = form.isMac ? New().Shorts({3, 0, 2}).At(28) : New().Shorts({0, 3, 0, 2}).At(30);
        for (const int side : {0, 1})
            data.Raw(New().Shorts({side}).At(form.isMac ? 6 : 12).Fixeds({3}).At(form.isMac ? 174 : 182));
        return data.Fixeds({0, 0, 0, 1, 1, 1});
    }

    void Foreign(const std::string& savedObject) {
        State({.type = 18, .box = {10, 440, 70, 480}, .data = savedObject}, "oval");
        StateLoosely({.type = 19, .box = {80, 440, 140, 480}, .data = Metafile()},
                     form.isMac ? "unkn" : "curve");
        State({.type = 52, .box = {150, 440, 210, 480}, .owner = "regP"}, "picture");
        spots.push_back({195, 452, kBlack}); // a sun over hills
        State({.type = 52, .box = {220, 440, 280, 480}, .data = New().At(64), .owner = "Cube"}, "Cube");
        StateLoosely({.type = 52, .box = {290, 440, 350, 480}, .data = ParallelLines(), .owner = "Paln"},
                     "polygon");
        State({.type = 52, .box = {10, 500, 70, 540}, .data = "embedded", .owner = "COLE"}, "unkn");
        State({.type = 52, .box = {80, 500, 140, 540}, .data = New().At(200), .owner = "Ill1"}, "unkn");
        State({.type = 52, .box = {150, 500, 210, 540}, .owner = "grid", .first = 3, .second = 4}, "GrdM");
        State({.type = 52, .box = {220, 500, 280, 540}, .owner = "CCir", .first = 5, .second = 2}, "CCir");
        State({.type = 52, .box = {290, 500, 350, 540}, .owner = "Whom"}, "unkn");
    }

    void Macro() {
        macroName = "Wheel";
        const int wheel = Add({.type = 6, .box = {0, 0, 30, 30}});
        macroGroup = Add({.type = 99, .data = Members({wheel})});
        State({.type = 52, .box = {10, 560, 40, 590}, .owner = "Macr"}, "MACO");
    }

    void StyleAndScale() {
        Bytes sheet = New().Shorts({0, 1}).At(8 + 8).Raw(Style(22).Longs({0, 0x40004000, 0x40004000}));
        Add({.type = 59, .data = sheet.At(8 + 72).Name("Heading").At(8 + 136), .owner = "styL"});
        scales = form.isMac ? New().Shorts({0, 0, 4}).Counted("Quarter").At(26)
                            : New().Longs({0, 0}).Fixeds({0.25, 0.25}).At(32).Counted("Quarter").At(52);
    }

    int imageCount = 0;
};
} // namespace proof
