// Making and closing documents, and their setup.
#pragma once

#include "Core/API/Documents.h"
#include "Core/API/Objects.h"
#include "Platform/Host/Document/Objects/Documents.h"

// The standard measuring units, inches first.
extern const GridRecord kUnits[6];

// DocumentRecord.unitCode for a unit of so many points.
int16_t CodeOfUnit(Fixed points);

// Called before the document that is worked on is closed, for work on it that has to end first.
void EndBeforeClosing(void (*end)());

void CloseDocument(DocumentRef document); // with all that it holds

void ForgetUndoOfAllDocuments();

// Operations that modules get too: Core/API/Documents.h tells what they do.
void SetFrontDocument(DocumentRef document);
DocumentRef NewDocumentOfKind(int32_t kind);
void SetDocumentGrid(const GridRecord* grid);
void UpdateDocumentAfterImport();
void RefreshDocumentDisplay();
DocResourceRef GetDocResource(OwnerCode type, int32_t number);
DocResourceRef NewDocResource(OwnerCode type, int32_t number);
void RemoveDocResource(DocResourceRef resource);
void* GetDocResourcePtr(DocResourceRef resource);
int32_t GetDocResourceSize(DocResourceRef resource);
bool SetDocResourceSize(DocResourceRef resource, int32_t size);

// Operations that modules get too: Core/API/Objects.h tells what they do.
Status SerializeObject(ObjectRef object, AnyBlock* result);
ObjectRef DeserializeObject(AnyBlock saved);

// What these two save and read, for whoever has a writer or a reader of his own.
class ObjectReader;
class ObjectWriter;
void WriteObjectWithLinks(const Object& object, ObjectWriter& writer);
ObjectRef ReadObjectWithLinks(ObjectReader& reader);

// The parts that BuildDocuments puts together.
void BuildDocumentRecords(DocumentProcs& procs);
void BuildDocumentProperties();
void BuildSavedObjects(ObjectProcs& procs);
