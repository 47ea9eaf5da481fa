// The URLs of linked letters. A style names its URL by a number, and the links module keeps the URLs for as
// long as the program runs; what is saved takes along those that its letters name.
#pragma once

#include "Platform/Host/Document/Objects/Saving.h"

// Behind saved objects.
void WriteLetterUrls(ObjectWriter& writer);
void ReadLetterUrls(ObjectReader& reader);

// In a record of the current document, which stays as it is where the links module is missing. All objects of
// the document were written, or read.
void StoreLetterUrls(const ObjectWriter& writer);
void TakeLetterUrls(const ObjectReader& reader);
