// The open documents, and which of them is worked on. Documents/Documents.h makes and closes them.
#pragma once

#include "Core/API/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"

struct OpenList {
    std::vector<std::unique_ptr<Document>> documents; // the one in front first
    Document* current = nullptr;
    int32_t latest = 0;
    DocumentRef latestSized; // whose pages somebody gave a size
};

void MakeCurrent(Document* document);
void SetSize(Document& document, Fixed width, Fixed height);
void ResizePages(Document& document, Fixed width, Fixed height); // of a document that is shown
void SetCurrentLayer(Document& document, Layer& layer);

// Marks all of the current document.
void RedrawDocument();

// Operations that modules get too: Core/API/Documents.h tells what they do.
bool HasActiveDocument();
DocumentRef GetFrontDocument();
void NoteDocumentChange();
void InvalidateDocRect(const FixedRect* area);
int32_t SwapDocumentUpdateState(int32_t state);
