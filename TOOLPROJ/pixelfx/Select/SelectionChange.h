// A new selection in the making: its mask, and the change that can be undone.
#pragma once

#include "Core/API/PaintSession.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

class SelectionChange {
public:
    explicit SelectionChange(DocumentRef document)
        : session("KTR ZV PESession Suite"), utils("ZV Paint Utils Suite"), document(document) {}
    ~SelectionChange(); // what isn't kept leaves no trace

    Status Begin();
    Status Keep();

    ChannelRef mask; // as large as the image; Begin makes it
    AcquiredSuite<PaintSessionSuite> session;
    AcquiredSuite<PaintUtilsSuite> utils;

private:
    DocumentRef document;
    PaintChangeRef change;
    AnyBlock step;
};
