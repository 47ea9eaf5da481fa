// The text caret.
#pragma once

#include "Platform/Windows/Types.h"

// Milliseconds for which it is shown, and hidden.
inline UINT GetCaretBlinkTime() {
    return 530;
}
