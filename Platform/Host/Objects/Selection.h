#pragma once

// Whether the host's own commands may move, paint or delete the selected objects; their links follow that.
// What puts other objects in their place asks CanPerformOnSelection, which the owners of links can forbid.
bool MayEditSelection(const char* action);
