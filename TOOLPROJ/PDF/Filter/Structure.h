// Pages, layers and objects as marked content, with their settings.
#pragma once

#include "TOOLPROJ/PDF/Objects/Streams.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"

// Null ends the section.
void MarkPage(CPdfContentStream& contents, const PageInfoRecord* page);
void MarkLayer(CPdfContentStream& contents, const LayerInfoRecord* layer);

void MarkObject(CPdfContentStream& contents);
