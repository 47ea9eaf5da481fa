#include "Program/Random/Testing/Drawings.h"

#include <ostream>
#include <sstream>

// What one expression draws from chance stands behind << or in braces, whose order all compilers keep.
namespace {
constexpr const char* kColors[] = {"#e04020", "#3070c0", "#ffb347", "#207050", "black", "cmyk(0,80,95,0)"};

struct Point {
    int x, y;
};
std::ostream& operator<<(std::ostream& scene, const Point& point) {
    return scene << ' ' << point.x << ',' << point.y;
}

Point Place(Chance& chance) {
    return {20 + chance.Below(kDrawingSide - 40), 20 + chance.Below(kDrawingSide - 40)};
}

// Two corners of what is neither thin nor beyond the page.
void Frame(std::ostream& scene, Chance& chance) {
    constexpr int kLeast = 60, kRoom = kDrawingSide - kLeast;
    const Point first{chance.Below(kRoom), chance.Below(kRoom)};
    scene << first
          << Point{first.x + kLeast + chance.Below(kRoom - first.x),
                   first.y + kLeast + chance.Below(kRoom - first.y)};
}

void Outline(std::ostream& scene, Chance& chance) {
    constexpr const char *kFrames[] = {"rectangle", "oval"}, *kPaths[] = {"polygon", "curve"};
    if (chance.Is(50)) {
        scene << chance.Of(kFrames);
        Frame(scene, chance);
    } else {
        const Point first = Place(chance);
        scene << chance.Of(kPaths) << first;
        for (int i = 2 + chance.Below(4); i > 0; --i) scene << Place(chance);
        if (chance.Is(70)) scene << first;
    }
    scene << '\n';
}

void Shape(std::ostream& scene, Chance& chance) {
    constexpr const char* kDashes[] = {"4 pt, 4 pt", "8 pt, 4 pt"};
    const bool hasPen = chance.Is(60), hasFill = !hasPen || chance.Is(70);
    Outline(scene, chance);
    scene << "fill " << (hasFill ? chance.Of(kColors) : "none") << '\n';
    if (hasPen)
        scene << "pen " << chance.Of(kColors) << ' ' << 1 + chance.Below(14) << '\n';
    else
        scene << "pen none\n";
    if (hasPen && chance.Is(25))
        scene << "answer \"" << chance.Of(kDashes) << "\"\nin Specs tab Info; press Dash\n";
    if (hasFill && chance.Is(25))
        scene << "answer " << chance.Of(kColors) << "\nin Gradient click 24 264,38; press 28; press Apply\n";
}

void Words(std::ostream& scene, Chance& chance) {
    constexpr const char* kTexts[] = {"Harbour", "To the boats", "AVA Łódź", "∅ 40 × 5°",
                                      "Tea\\t4\\nBread\\t15"};
    constexpr int kSizes[] = {12, 24, 48};
    scene << "text" << Point{chance.Below(kDrawingSide / 2), 20 + chance.Below(kDrawingSide - 80)} << " \""
          << chance.Of(kTexts) << "\"\nin Type tab Character; Size=" << chance.Of(kSizes)
          << "; press Apply\nfill " << chance.Of(kColors) << '\n';
}

void Picture(std::ostream& scene, Chance& chance) {
    scene << "place Samples/lake.jpg";
    Frame(scene, chance);
    scene << '\n';
}

void Thing(std::ostream& scene, Chance& chance) {
    const int kind = chance.Below(10);
    (kind < 6 ? Shape : kind < 8 ? Words : Picture)(scene, chance);
}

// Puts what the layer holds so far into one object, or changes that.
void Wrap(std::ostream& scene, Chance& chance) {
    constexpr const char* kModes[] = {"Multiply", "Screen", "Overlay"};
    switch (chance.Below(8)) {
    case 0:
        Outline(scene, chance);
        scene << "select all\nmenu \"Clip with Path\"\n";
        break;
    case 1:
        scene << "in Specs tab Info; Opacity=0." << 2 + chance.Below(8) << '\n';
        break;
    case 2:
        scene << "in Specs tab Info; Mode=" << chance.Of(kModes) << '\n';
        break;
    case 3:
        scene << "tool \"Directional Transparency\"\ndrag" << Place(chance) << Place(chance)
              << "\nkey escape\ntool Arrow\nselect all\n";
        break;
    case 4:
        scene << "answer " << chance.Below(360) << "\nmenu \"Turn...\"\n";
        break;
    default:
        Thing(scene, chance);
        scene << "select all\nmenu Group\n";
    }
}
} // namespace

std::string RandomDrawing(Chance& chance) {
    std::ostringstream scene;
    scene << "new " << kDrawingSide << ',' << kDrawingSide
          << "\nmenu \"Palettes > Object Specs\"\nmenu \"Text > Type\"\nmenu \"Gradient Fills\"\n";
    // Each part has a layer of its own, where `select all` takes no other.
    for (int parts = 2 + chance.Below(4); parts > 0; --parts) {
        Thing(scene, chance);
        scene << "select all\n";
        for (int wraps = chance.Below(5); wraps > 0; --wraps) Wrap(scene, chance);
        scene << "layer lock\nlayer new\n";
    }
    scene << "select none\n";
    return scene.str();
}
