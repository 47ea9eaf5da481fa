// The frame that all tools share: what they keep between clicks, their prompts, and placing a dimension.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Layout/Figure.h"
#include "TOOLPROJ/DimMgr/Texts.h"

#include <functional>
#include <optional>

namespace measure {

// Of one run of a tool; each document has its own.
struct DimSessionState {
    ListenerRef tool{};
    TextId promptText = kTextClickFirstPoint;
    bool promptShown = false;
    ShortPoint promptPosition{};

    bool waitsForSecond = false; // the first point or line was clicked
    Point basePoint{}, firstPoint{};
    ObjectRef pickedObject{};
    Segment pickedLine{};
    std::optional<double> referenceAngle{}; // of a run's first dimension
    Point chainLinePoint{};                 // where that one was placed

    ObjectRef object = kNoObject; // what was made so far: a dimension, a text, or the group of a run
};

void InstallSessions();
DimSessionState& Session();

// The prompt follows the pointer. Whenever the view is repainted, it is drawn over what was.
void ShowPrompt(ShortPoint pointer);
void HidePrompt();
void DrawPrompt();

struct Click {
    int16_t tool;
    Point point;   // where the pointer is
    Point snapped; // to grid and guides
};
enum class Outcome { kWaits, kDone };

// Beeps.
Outcome Refuse(Outcome outcome = Outcome::kWaits);

// What each family of tools does with a click.
Outcome CreateLinearDimension(const Click& click);
Outcome CreateAngularDimension(const Click& click);
Outcome CreateRadialDimension(const Click& click);
Outcome CreateCentreMark(const Click& click);
Outcome CreateMeasureText(const Click& click);

struct Hand {
    Point pointer;
    bool option, constrain, quadrant;
};
struct Placed {
    ObjectRef object; // -1 without memory, and when a key has put an end to it
    bool wasDoubleClick;
};

// Makes a dimension and lets it follow the hand until the next press. Moves of less than `slack` points are
// passed over.
Placed PlaceDimension(DimObjectRecord record, double slack,
                      const std::function<Points(const Hand&)>& pointsFor);

} // namespace measure
