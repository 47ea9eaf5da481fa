// What the current document holds, for scenes and tests to look at. Lengths are points from the page's top
// left corner; texts are UTF-8.
//
//     const Report before = MakeReport();
//     ...
//     EXPECT_EQ(MakeReport().pages, before.pages);
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

struct ReportedObject {
    // text, line, rectangle, rounded rectangle, oval, arc, polygon, curve, picture, metafile, composite,
    // group, image, or tool for what a module owns.
    std::string kind;
    int layer;                       // its number in the document, from 1
    std::array<double, 4> bounds;    // left, top, right, bottom, as placed
    std::string owner;               // the four characters of a tool object's module
    std::optional<std::string> text; // paragraphs end with '\n', lines within them with '\v'
    std::string outline;             // SVG path data, as placed; empty for groups, texts and images
    std::vector<ReportedObject> members;

    bool operator==(const ReportedObject&) const = default;
};

struct ReportedLayer {
    int layer; // its number, as its objects have it
    std::string name;
    bool isLocked, isVisible;

    bool operator==(const ReportedLayer&) const = default;
};

struct ReportedPage {
    std::string name;
    std::vector<ReportedLayer> layers;   // without guides and grids
    std::vector<ReportedObject> objects; // the lowest first

    bool operator==(const ReportedPage&) const = default;
};

struct Report {
    std::vector<ReportedPage> pages; // none without a document
    std::vector<std::string> alerts; // all that were shown so far

    // What the main window says now.
    std::string undo, redo;            // of the Edit menu, empty when there is nothing
    std::array<std::string, 3> status; // the texts of the status line
    std::string tip;                   // beside what the pointer rests on
    int beeps;                         // so far
};

Report MakeReport();

// As JSON: {"pages": [{"name": "...", "layers": [...], "objects": [...]}], "alerts": [...], "undo": "...",
// "redo": "...", "status": [...], "tip": "...", "beeps": 0}.
std::string WholeReport();

// Tests show objects as JSON too.
std::ostream& operator<<(std::ostream& stream, const ReportedObject& object);
std::ostream& operator<<(std::ostream& stream, const ReportedPage& page);

// With up to three decimals.
std::string ReportedNumber(double value);
