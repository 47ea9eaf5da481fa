// Values that the host keeps for modules, one for each document.
#pragma once

struct DocumentRecord;

// For when a document is closed, after the modules were told.
void ForgetVariablesOf(const DocumentRecord* document);
