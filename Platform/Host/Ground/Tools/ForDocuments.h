// What goes with a document when it is closed, after the modules were told.
#pragma once

struct DocumentRecord;

// The values that modules keep in it.
void ForgetVariablesOf(const DocumentRecord* document);

// The listeners that get its events before the chosen tool does.
void ForgetTrackersOf(const DocumentRecord* document);
