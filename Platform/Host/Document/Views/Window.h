// The windows in which documents are shown. There is no screen: they can be saved as pictures, and people's
// acts come from scripts.
#pragma once

#include "Core/API/ObjectDrawing.h"
#include "Core/API/Palettes.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Objects/Model.h"

// A document's window, whose child 1 is the drawing view; made when it is first asked for.
HWND DocumentWindow(Document& document);
HWND DrawingView(Document& document);

// The view shows the whole page at its zoom, up to 4096 pixels a side, unless the window is given another
// size. Rulers lie beside it.
void FitWindowToPage(Document& document);
void SizeDocumentWindow(Document& document, int width, int height);

// The window's title is the name of the document's file.
std::string TitleOf(const Document& document);
void NameDocument(Document& document, const std::string& path);

void CloseDocumentWindow(Document& document);

// A document goes with its window. Who closes documents says how, as the tables are built.
void CloseDocumentsBy(void (*close)(DocumentRef document));

// Draws what has changed in a document's window, if it has one.
void UpdateDocumentWindow(Document& document);

// Operations that modules get too: Core/API/Views.h tells what they do.
HWND GetDocumentWindow();
void RefreshDocumentWindow();
void RefreshDocumentViews(int32_t withMarks);
void InvalidateViewRect(const ShortRect* pixels);
void GetViewRect(ShortRect* rect);
void ScrollToPoint(ShortPoint point, int32_t redraws);
void ShowDocumentRulers(int32_t shown);

// Operations that modules get too: Core/API/Palettes.h tells what they do.
void SetWindowSize(HWND window, int32_t width, int32_t height);

// Operations that modules get too: Core/API/ObjectDrawing.h tells what they do.
void DrawStandardHandles(ObjectRef object);
