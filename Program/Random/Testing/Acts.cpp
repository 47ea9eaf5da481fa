#include "Program/Random/Testing/Acts.h"

#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Program/Names.h"
#include "Program/Scenes/Windows.h"

#include <algorithm>
#include <map>

namespace {
constexpr const char* kTexts[] = {"a",
                                  "harbour",
                                  "Two words",
                                  "café € 5",
                                  "teh misstake",
                                  "one\\ntwo\\nthree",
                                  "Łódź, ёлка i œuvre",
                                  "表示ソフト and テスト",
                                  " ",
                                  "A longer story that needs more than one line, I think."};
constexpr const char* kColors[] = {"#e04020", "blue",  "#ffb347",         "none",
                                   "white",   "black", "cmyk(0,80,95,0)", "ink(Sea,#104080,50)"};
constexpr const char* kLineEnds[] = {"", " None", " Both", " \"Hollow > End\""};
constexpr const char* kKeys[] = {"escape",    "return",     "tab",         "backspace", "delete",
                                 "left",      "right",      "up",          "down",      "home",
                                 "end",       "F2",         "control+z",   "control+y", "control+c",
                                 "control+v", "shift+left", "shift+home",  "control+x", "control+a",
                                 "control+d", "control+g",  "shift+return"};
constexpr const char* kValues[] = {"0",  "1",   "2",  "5",   "12",   "30", "45",
                                   "90", "250", "-3", "1.5", "9999", "abc"};
constexpr const char* kFiles[] = {"small.png", "small.orvane", "Samples/plan.dxf"};
constexpr const char* kBindText = "oval 80,80 220,220\ntext 10,10 \"On a path\"\nselect 20,16 150,80\n"
                                  "menu \"Bind Text\"\nclick 150,220";
constexpr const char* kChanges[] = {"menu \"Edit > Duplicate\"",
                                    "menu \"Edit > Copy\"\nmenu \"Edit > Paste\"",
                                    "menu \"Object > Group\"",
                                    "menu \"Object > Ungroup\"",
                                    "menu \"Edit > Delete\"",
                                    "menu \"Object > Combine Paths\"",
                                    "menu \"Object > Clip with Path\"",
                                    "menu \"Object > Release Clip\"",
                                    "menu \"Palettes > Object Specs\"\nin Specs tab Info; Opacity=0.4",
                                    "menu \"Palettes > Object Specs\"\nin Specs tab Info; Mode=Multiply",
                                    "menu \"Effects > Envelope\"\nin Envelope 150=Warp; press Apply",
                                    "menu \"Text > Type\"\nin Type tab Styles; press Create",
                                    "menu \"Wrap > Repel\"",
                                    "text 30,30 \"In a shape\"\nselect all\nmenu \"Wrap > Inside Shape\"",
                                    kBindText,
                                    "link https://example.org",
                                    "link \"Page 2\"",
                                    "page new",
                                    "page 1",
                                    "page 2",
                                    "page delete",
                                    "layer new",
                                    "layer 1",
                                    "layer hide\nlayer show",
                                    "layer delete"};

std::string Quoted(const std::string& text) {
    return '"' + FromHostText(text) + '"';
}

std::string PlaceText(int x, int y) {
    return " " + std::to_string(x) + "," + std::to_string(y);
}

// Often a corner, a side's middle or the like of an object, where there may be a handle.
std::string Place(Chance& chance) {
    const std::vector<ObjectRef> objects = PageObjects();
    if (objects.empty() || chance.Is(40)) return PlaceText(chance.Below(420) - 10, chance.Below(320) - 10);
    FixedRect bounds;
    host->GetObjectPlacedBounds(chance.Of(objects), &bounds);
    const auto between = [&](Fixed first, Fixed last) {
        const double place = std::lerp(ToPoints(first), ToPoints(last), chance.Below(5) / 4.0);
        return int(std::clamp(place, -2000.0, 2000.0));
    };
    const int x = between(bounds.left, bounds.right);
    return PlaceText(x, between(bounds.top, bounds.bottom));
}

std::string Places(Chance& chance, int least, int most) {
    std::string places;
    for (int i = least + chance.Below(most - least + 1); i > 0; --i) places += Place(chance);
    return places;
}

std::string Draw(Chance& chance) {
    constexpr const char* kShapes[] = {"rectangle", "oval", "line"};
    constexpr const char* kPaths[] = {"polygon", "curve"};
    const int kind = chance.Below(10);
    if (kind < 4) return chance.Of(kShapes) + Places(chance, 2, 2);
    if (kind < 7) {
        const std::string path = chance.Of(kPaths), first = Place(chance), others = Places(chance, 2, 6);
        return path + first + others + (chance.Is(60) ? first : "");
    }
    const std::string place = Place(chance);
    if (kind < 9) return "text" + place + " " + '"' + chance.Of(kTexts) + '"';
    return std::string("place ") + chance.Of(kFiles) + place;
}

std::string Select(Chance& chance) {
    return chance.Is(30) ? "select all" : "select" + Places(chance, 1, 3);
}

std::string Hand(Chance& chance) {
    const int kind = chance.Below(10);
    if (kind < 3) return "drag" + Places(chance, 2, 4);
    if (kind < 5) return "click" + Place(chance);
    if (kind == 5) return "double" + Place(chance);
    if (kind == 6) return std::string("type \"") + chance.Of(kTexts) + '"';
    if (kind == 7) return std::string("key ") + chance.Of(kKeys);
    if (kind == 8) {
        const std::string start = Place(chance);
        return "down" + start + "\nmove" + Place(chance) + "\nkey escape\nup";
    }
    constexpr const char* kHeld[] = {"shift", "control", "alt"};
    const std::string key = chance.Of(kHeld);
    return "hold " + key + "\ndrag" + Places(chance, 2, 3) + "\nrelease " + key;
}

std::string UseTool(Chance& chance) {
    std::string text = "tool " + chance.Of(AllTools()).id;
    if (chance.Is(10)) text += "\noptions";
    for (int i = 1 + chance.Below(4); i > 0; --i) text += "\n" + Hand(chance);
    return text;
}

// Units, the document in front and the kind of drawing can't be undone, a template of a shape is written into
// the current folder, and help mode would keep all that follows from acting.
constexpr const char* kLeftOut[] = {"Document > Units", "Window > ",     "View > Outlines",
                                    "View > Draft",     "View > Quick ", "Object > Easy Shape Template",
                                    "Help > "};

bool IsLeftOut(const std::string& command) {
    return std::ranges::any_of(kLeftOut, [&](const char* start) { return command.starts_with(start); });
}

// Each menu as often as the others, however long it is.
std::string ChooseCommand(Chance& chance) {
    std::map<std::string, std::vector<std::string>> menus;
    for (const NamedCommand& command : AllCommands())
        if (IsMenuItemEnabled(command.item) && !IsLeftOut(command.path))
            menus[command.path.substr(0, command.path.find(" > "))].push_back(command.path);
    return "menu " + Quoted(chance.Of(std::next(menus.begin(), chance.Below(int(menus.size())))->second));
}

std::string UseItem(Chance& chance, HWND window) {
    const std::vector<LabelledItem> items = LabelledItems(window);
    const HWND item = items.empty() ? HWND() : chance.Of(items).control;
    if (!item || !IsWindowEnabled(item)) return "";
    const std::string number = std::to_string(GetDlgCtrlID(item)), kind = ClassOf(item);
    if (kind == "Edit") return number + "=" + chance.Of(kValues) + "; ";
    if (kind == "Button") return "press " + number + "; ";
    if (const int rows = int(SendMessageA(item, CB_GETCOUNT, 0, 0)); kind == "ComboBox" && rows > 0) {
        char text[256] = {};
        SendMessageA(item, CB_GETLBTEXT, WPARAM(chance.Below(rows)), reinterpret_cast<LPARAM>(text));
        return number + "=" + Quoted(text) + "; ";
    }
    constexpr const char* kActs[] = {"click ", "click ", "drag ", "double ", "context "};
    RECT area;
    GetClientRect(item, &area);
    std::string act = chance.Of(kActs) + number;
    for (int i = act.starts_with("drag") ? 2 : 1; i > 0; --i) {
        const int x = chance.Below(area.right);
        act += PlaceText(x, chance.Below(area.bottom));
    }
    return act + "; ";
}

std::string UsePalette(Chance& chance) {
    const std::vector<HWND> palettes = OpenPalettes();
    if (palettes.empty()) return ChooseCommand(chance);
    const HWND palette = chance.Of(palettes);
    std::string acts;
    for (int i = 1 + chance.Below(3); i > 0; --i) acts += UseItem(chance, palette);
    return acts.empty() ? "" : "in " + Quoted(TextOf(palette)) + " " + acts;
}

std::string Change(Chance& chance) {
    if (chance.Is(25)) return std::string("fill ") + chance.Of(kColors);
    if (chance.Is(25))
        return std::string("pen ") + chance.Of(kColors) + " " + std::to_string(chance.Below(12)) +
               chance.Of(kLineEnds);
    return chance.Of(kChanges);
}

std::string UndoOrRedo(Chance& chance) {
    return chance.Is(60) ? "undo" : "redo";
}
} // namespace

std::vector<HWND> OpenPalettes() {
    std::vector<HWND> palettes = WindowsIn(GetDesktopWindow());
    std::erase_if(palettes, [](HWND window) {
        return GetAncestor(window, GA_ROOT) != window || TextOf(window).empty() ||
               window == host->GetDocumentWindow() || window == hostGlobals->mainWindow;
    });
    return palettes;
}

std::string NextAct(Chance& chance) {
    constexpr struct {
        int percent;
        std::string (*make)(Chance& chance);
    } kKinds[] = {{15, Draw},       {12, Select}, {18, UseTool}, {12, ChooseCommand},
                  {18, UsePalette}, {12, Change}, {6, Hand},     {7, UndoOrRedo}};
    int rest = chance.Below(100);
    const auto* kind = kKinds;
    while (rest >= kind->percent) rest -= kind++->percent;
    return kind->make(chance);
}

std::string NextAnswer(Chance& chance, HWND window) {
    if (person::ShownMenu(window)) return chance.Is(30) ? "cancel" : std::to_string(1 + chance.Below(12));
    std::string acts;
    for (int i = chance.Below(4); i > 0; --i) acts += UseItem(chance, window);
    return acts + (chance.Is(20) ? "press Cancel" : "rest 20"); // what is still open is accepted
}
