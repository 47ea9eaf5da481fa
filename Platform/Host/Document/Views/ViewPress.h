// A press in the view, until the tool has dealt with it and the drag that follows. Escape ends the drag as if
// the button were released, and what has come of it is taken back then. The tool stays chosen for another
// try.
#pragma once

#include "Core/API/Tools.h"

#include <cstdint>
#include <optional>

class ViewPress {
public:
    ViewPress();
    ~ViewPress();
    ViewPress(const ViewPress&) = delete;
    ViewPress& operator=(const ViewPress&) = delete;

    // While the button is held: whether the drag goes on.
    bool GoesOn(bool isEscapeDown);
    bool IsGivenUp() const { return isGivenUp; }

    // As it began: the press itself ends most editing before its tool hears of it.
    const int16_t editSessionLevel;

private:
    ViewPress* const outer;
    const ListenerRef tool;
    std::optional<uint32_t> before; // the newest change as the drag began
    bool isGivenUp = false;
};

ViewPress* PressUnderWay(); // null when there is none

int16_t GetEditSessionLevel(); // Core/API/Documents.h

// For those who follow a drag and change by themselves what undo doesn't know.
bool IsDragGivenUp();

// The key message of the Escape that gave up a drag comes after it, and means nothing more. Once for each.
bool TakeSpentEscape();
