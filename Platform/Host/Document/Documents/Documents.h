// Making and closing documents, and their setup.
#pragma once

#include "Platform/Host/Document/Objects/Documents.h"

// The standard measuring units, inches first.
extern const GridRecord kUnits[6];

// DocumentRecord.unitCode for a unit of so many points.
int16_t CodeOfUnit(Fixed points);

// Called before the document that is worked on is closed, for work on it that has to end first.
void EndBeforeClosing(void (*end)());

void ForgetUndoOfAllDocuments();

// The parts that BuildDocuments puts together.
void BuildDocumentRecords(DocumentProcs& procs);
void BuildDocumentProperties();
void BuildSavedObjects(ObjectProcs& procs);
