// The children of a document's window, by number. Modules put rulers of their own into the host's two, and
// then place the children round them as long as they show any; the host does it the rest of the time.
#pragma once

constexpr int kViewItem = 1, kScrollBarItem = 2, kVerticalRulerItem = 7, kHorizontalRulerItem = 8;

constexpr int kRulerThickness = 16; // pixels, of the host's rulers while they are shown
