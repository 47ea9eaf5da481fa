// Operations that nobody has built yet: calling one ends the program with its name, so that a gap is found at
// once and never passes for work done.
#pragma once

#include "Core/API/HostProcs.h"

// Gives every entry of a table such a procedure. There is one overload for each struct of Core/API whose name
// ends in Procs or Suite; the build makes them from the headers (cmake/Unbuilt.cmake).
template <class Table> void FillUnbuilt(Table& table);

// Every operation of the host interface.
void FillUnbuilt(HostProcs& procs);

// For an operation that has nothing to do in a host without a screen; it answers zero. Searching for this
// name lists them all.
template <class Result, class... Arguments> void DoesNothing(Result (*&operation)(Arguments...)) {
    operation = [](Arguments...) { return Result(); };
}

[[noreturn]] void EndAtUnbuilt(const char* table, const char* operation);
