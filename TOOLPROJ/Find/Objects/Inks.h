// The inks and strokes of the criteria. Their references hold only while someone counts them, and only in one
// run; so the module counts them, and saves the attributes themselves with the document.
#pragma once

#include "Core/API/Documents.h"

// Until the module is uninstalled.
AttributeRef HoldAttribute(AttributeRef attribute);
void ReleaseHeldAttributes();

void MeasureCriteriaInks(DocumentDataParams& params);
void WriteCriteriaInks(DocumentDataParams& params);
void ReadCriteriaInks(DocumentDataParams& params);
