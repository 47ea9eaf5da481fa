// Mouse, pen and keys in the view.
#include "Core/API/DocumentWindow.h"
#include "Platform/Host/Desk/Commands/Composing.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Windows.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace {
constexpr int kStep = 20;         // milliseconds between two reports of the mouse
constexpr double kStepLength = 8; // pixels that a hand goes meanwhile
constexpr int kPause = 100;       // at a corner of its way, and on the way to a click

void QueueRest(int milliseconds) {
    for (; milliseconds > 0; milliseconds -= kStep) person::QueueRest(std::min(milliseconds, kStep));
}

// The keys go to the view from the moment at which the hand is there.
void TurnToView(const Player& player) {
    if (!player.IsFollowed() && GetFocus() != DocumentView()) SetFocus(DocumentView());
}

// A pen that hardly touches is still a pen: it takes the mouse to have no pressure at all.
person::Place PlaceWithPressure(const Words& words) {
    constexpr double kLeastPressure = 1e-6;
    const PathPoint place = PlaceOf(words[0]);
    if (words.size() == 1) return InView(place);
    State<Tablet>().isThere = true;
    return InView(place, std::max(NumberOf(words[1], 0, 1), kLeastPressure));
}

void CheckButton(bool mustBeDown) {
    if (person::IsPressed(VK_LBUTTON) != mustBeDown)
        throw Failure(mustBeDown ? "The button isn't down." : "The button is still down; `up` comes first.");
}

// The arrow selects on purpose, and other tools what they have drawn.
void UseTool(Player& player, bool begins) {
    CheckButton(!begins);
    const bool isArrow = host->GetToolRecord(host->GetCurrentTool())->code == kArrow;
    player.Selects(isArrow ? ColorTarget::kOnPurpose : ColorTarget::kByDrawing);
}

template <int kCount> void Click(Player& player, const Words& words) {
    UseTool(player, true);
    QueueClicks(InView(PlaceOf(words[0])), kCount, person::kLeftButton);
}

void Context(Player& player, const Words& words) {
    UseTool(player, true);
    QueueClicks(InView(PlaceOf(words[0])), 1, person::kRightButton);
    player.ExpectFirst({words.begin() + 1, words.end()});
}

void Drag(Player& player, const Words& words) {
    UseTool(player, true);
    std::vector<person::Place> places;
    for (const PathPoint place : PlacesOf(words)) places.push_back(InView(place));
    QueueDrag(places);
}

void Down(Player& player, const Words& words) {
    UseTool(player, true);
    const person::Place place = PlaceWithPressure(words);
    person::QueueMove(place, kPause);
    person::QueuePress(place);
    person::QueueRest(kStep);
}

// Without a pressure of its own the pen keeps the one it had.
person::Place MoveTo(const Words& words) {
    const person::Place from = PointerInView();
    person::Place to = PlaceWithPressure(words);
    if (!person::IsPressed(VK_LBUTTON)) {
        person::QueueMove(to, kPause);
        return to;
    }
    if (words.size() == 1) to.pressure = from.pressure;
    QueueWay(from, to);
    return to;
}

void Up(Player& player, const Words& words) {
    UseTool(player, false);
    person::QueueRelease(words.empty() ? PointerInView() : MoveTo(words));
}

template <bool kHolds> void HoldOrRelease(Player& player, const Words& words) {
    TurnToView(player);
    HoldKeys(player, words, kHolds);
}

void Rest(Player& player, const Words& words) {
    constexpr double kLongest = 60000;
    const int time = int(NumberOf(words[0], 0, kLongest));
    if (player.IsFollowed()) return QueueRest(time);
    for (int left = time; left > 0; left -= kStep) {
        person::Wait(std::min(left, kStep));
        Idle();
    }
}

void Key(Player& player, const Words& words) {
    TurnToView(player);
    for (const std::string& names : words) QueueKeys(names);
}

void Type(Player& player, const Words& words) {
    TurnToView(player);
    for (const char16_t letter : LettersOf(words[0])) {
        const BYTE keyboard = FontFor(letter, ShownFace(0))->charSet;
        person::UseKeyboard(keyboard);
        for (const char character : gdi::EncodeLetter(letter, keyboard)) person::QueueCharacter(character);
    }
    person::UseKeyboard(ANSI_CHARSET);
}

void ComposeStages(Player&, const Words& words) {
    std::vector<std::u16string> stages;
    for (const std::string& word : words) stages.push_back(LettersOf(word));
    if (!ComposeText(stages)) throw Failure("No text is being edited.");
}
} // namespace

void HoldKeys(Player& player, const Words& names, bool holds) {
    for (const std::string& name : names) {
        const int key = KeyOf(name);
        const bool changes = holds ? player.heldKeys.insert(key).second : player.heldKeys.erase(key);
        if (!changes) throw Failure("The key " + name + (holds ? " is held already." : " isn't held."));
        person::QueueKey(key, holds);
    }
}

HWND DocumentView() {
    return GetDlgItem(host->GetDocumentWindow(), kViewItem);
}

person::Place InView(PathPoint onPage, double pressure) {
    const PathPoint pixel = PageToView()(onPage);
    if (std::abs(pixel.x) > INT16_MAX || std::abs(pixel.y) > INT16_MAX)
        throw Failure("At this zoom the place is out of the hand's reach.");
    return {DocumentView(), pixel.x, pixel.y, pressure};
}

person::Place PointerInView() {
    POINT pixel;
    GetCursorPos(&pixel);
    ScreenToClient(DocumentView(), &pixel);
    const person::Pen pen = person::PenNow();
    return {DocumentView(), pixel.x + pen.fractionX, pixel.y + pen.fractionY, pen.pressure};
}

void QueueWay(const person::Place& from, const person::Place& to) {
    POINT shift{}; // from one window's pixels to the other's
    ClientToScreen(from.window, &shift);
    ScreenToClient(to.window, &shift);
    const double x = from.x + shift.x, y = from.y + shift.y;
    const int steps = std::max(int(std::ceil(std::hypot(to.x - x, to.y - y) / kStepLength)), 1);
    for (int i = 1; i <= steps; ++i) {
        const double part = double(i) / steps;
        person::QueueMove({to.window, std::lerp(x, to.x, part), std::lerp(y, to.y, part),
                           std::lerp(from.pressure, to.pressure, part)},
                          kStep);
    }
}

void QueueClicks(const person::Place& place, int count, person::Button button) {
    person::QueueMove(place, int(GetDoubleClickTime()) + kPause);
    for (int i = 0; i < count; ++i) {
        person::QueuePress(place, button, i > 0);
        person::QueueRest(kStep);
        person::QueueRelease(place, button);
    }
}

void QueueDrag(const std::vector<person::Place>& places) {
    person::QueueMove(places.front(), kPause);
    person::QueuePress(places.front());
    person::QueueRest(kStep);
    for (size_t i = 1; i < places.size(); ++i) {
        QueueWay(places[i - 1], places[i]);
        QueueRest(i + 1 < places.size() ? kPause : kStep);
    }
    person::QueueRelease(places.back());
}

void QueueKeys(const std::string& names) {
    std::vector<int> keys;
    std::istringstream stream(names);
    for (std::string name; std::getline(stream, name, '+');) keys.push_back(KeyOf(name));
    for (const int key : keys) person::QueueKey(key, true);
    for (auto key = keys.rbegin(); key != keys.rend(); ++key) person::QueueKey(*key, false);
}

Acts HandActs() {
    return {
        {"click", "X,Y", 1, 1, Act::kAnyTime, Click<1>},
        {"double", "X,Y", 1, 1, Act::kAnyTime, Click<2>},
        {"context", "X,Y ITEM", 2, kAnyNumber, Act::kAtRest, Context},
        {"drag", "X,Y X,Y ...", 2, kAnyNumber, Act::kAnyTime, Drag},
        {"down", "X,Y [PRESSURE]", 1, 2, Act::kAnyTime, Down},
        {"move", "X,Y [PRESSURE]", 1, 2, Act::kAnyTime, [](Player&, const Words& words) { MoveTo(words); }},
        {"up", "[X,Y [PRESSURE]]", 0, 2, Act::kAnyTime, Up},
        {"hold", "KEY ...", 1, kAnyNumber, Act::kAnyTime, HoldOrRelease<true>},
        {"release", "KEY ...", 1, kAnyNumber, Act::kAnyTime, HoldOrRelease<false>},
        {"rest", "MS", 1, 1, Act::kAnyTime, Rest},
        {"key", "NAME ...", 1, kAnyNumber, Act::kAnyTime, Key},
        {"type", "\"TEXT\"", 1, 1, Act::kAnyTime, Type},
        {"compose", "\"TEXT\" ...", 1, kAnyNumber, Act::kAtRest, ComposeStages},
    };
}
