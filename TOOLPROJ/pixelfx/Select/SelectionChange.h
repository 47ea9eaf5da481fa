// A new selection in the making: its mask, and the change that can be undone.
#pragma once

#include "Core/API/PaintSession.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

class SelectionChange {
public:
    // The text of Undo in the Edit menu; that of Redo follows it.
    SelectionChange(DocumentRef document, int32_t undoText)
        : session("KTR ZV PESession Suite"), utils("ZV Paint Utils Suite"), document(document),
          undoText(undoText) {}
    ~SelectionChange(); // what isn't kept leaves no trace

    Status Begin();
    Status Keep();

    ChannelRef mask; // as large as the image; Begin makes it
    AcquiredSuite<PaintSessionSuite> session;
    AcquiredSuite<PaintUtilsSuite> utils;

private:
    DocumentRef document;
    int32_t undoText;
    PaintChangeRef change;
    AnyBlock step;
};
