#pragma once

#include "Platform/Windows/User/Images.h"

// Remembers the cursor, and puts it back at the end of a scope.
class SavedCursor {
public:
    SavedCursor() = default;
    SavedCursor(const SavedCursor&) = delete;
    SavedCursor& operator=(const SavedCursor&) = delete;
    ~SavedCursor() { RestoreCursor(); }

    void ShowWaitCursor() const { Show(IDC_WAIT); }
    void ShowArrowCursor() const { Show(IDC_ARROW); }

    void RestoreCursor() const {
        if (!saved)
            ShowArrowCursor();
        else if (GetCursor() != saved)
            SetCursor(saved);
    }

private:
    static void Show(const char* name) {
        if (const HCURSOR cursor = LoadCursorA({}, name)) SetCursor(cursor);
    }

    const HCURSOR saved = GetCursor();
};
