// What windows look like, and what of it has to be drawn anew.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

// The picture of a top window with all that lies in it.
std::shared_ptr<Surface> SurfaceOf(Window& top);

// Programs may keep a context while windows move, open and close: it then shows another area.
void ContextsMayHaveChanged();
void ForgetContextsOf(const Window& window);

// The first window, from the front, that needs to be drawn anew; null when there is none.
Window* FirstToPaint(Window& window);
// Has the window drawn at once. A procedure that doesn't make the area valid isn't asked again.
void PaintNow(Window& window);

// The brush of a window class, which may be a system colour.
HBRUSH BackgroundBrush(HBRUSH background);

} // namespace user
