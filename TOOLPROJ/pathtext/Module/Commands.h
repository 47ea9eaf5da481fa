// The Bind Text command, the context menu of a path text, and its dump.
#pragma once

#include "Core/API/ObjectDump.h"
#include "Core/API/ZVTOOL.h"

namespace pathtext {

void InstallMenuCommand();
void RunMenuCommand(int32_t command);
void UpdateMenuCommand(const MenuCommand& params);
void AddObjectMenuItems(const ObjectMenu& params);

// Hands a context click on a marked word to the speller.
void OfferSpellingAtPoint(ObjectContextClick& params);

void DumpObject(const DumpObjectParams& params);

} // namespace pathtext
