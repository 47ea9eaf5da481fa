// Operations that nobody has built yet: calling one ends the program with its name, so that a gap is found at
// once and never passes for work done.
#pragma once

#include "Core/API/HostProcs.h"

// Gives every entry of a table such a procedure. There is one overload for each struct of Core/API whose name
// ends in Procs or Suite; the build makes them from the headers (cmake/Unbuilt.cmake).
template <class Table> void FillUnbuilt(Table& table);

// Every operation of the host interface.
void FillUnbuilt(HostProcs& procs);

[[noreturn]] void EndAtUnbuilt(const char* table, const char* operation);
