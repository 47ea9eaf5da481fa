// The open documents, and making and closing them.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

struct OpenList {
    std::vector<std::unique_ptr<Document>> documents; // the one in front first
    Document* current = nullptr;
    int32_t latest = 0;
};

void MakeCurrent(Document* document);
void SetSize(Document& document, Fixed width, Fixed height);

// The parts that BuildDocuments puts together.
void BuildDocumentSuite();
void BuildDocumentRecords(DocumentProcs& procs);
void BuildDocumentProperties();

// The standard measuring units, inches first.
extern const GridRecord kUnits[6];

// DocumentRecord.unitCode for a unit of so many points.
int16_t CodeOfUnit(Fixed points);
