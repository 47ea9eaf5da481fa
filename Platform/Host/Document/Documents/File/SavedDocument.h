// A whole document in the saved form, in this order: the modules that were absent, settings, layers and
// pages, named styles, the objects of each layer, objects that lie nowhere, links, and the modules' records.
#pragma once

#include "Platform/Host/Document/Objects/Saving.h"

// These take the current document, a new one for reading. It is to be closed when the reader has failed.
void WriteDocument(const Document& document, ObjectWriter& writer);
void ReadDocument(Document& document, ObjectReader& reader);

// The parts that they put together.
void WriteSettings(const Document& document, ObjectWriter& writer);
void ReadSettings(Document& document, ObjectReader& reader);
void WritePages(const Document& document, ObjectWriter& writer);
void ReadPages(Document& document, ObjectReader& reader);
void WriteModuleRecords(const Document& document, ObjectWriter& writer);
void ReadModuleRecords(ObjectReader& reader);

// The modules that weren't loaded when a document was read; they are forgotten when it is closed.
AbsentOwners& AbsentOwnersOf(const Document& document);
void WriteAbsentOwners(const Document& document, ObjectWriter& writer);
void ReadAbsentOwners(ObjectReader& reader);
void RenewAbsentOwners(ObjectReader& reader); // when the objects are there
void KeepAbsentOwners(const Document& document, const ObjectReader& reader);
