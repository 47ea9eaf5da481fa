// Fields for names, which may have letters of all alphabets.
#pragma once

#include "Platform/Windows/Types.h"

// With TRUE this makes an edit control, or that of a combo box, such a field; other ones hold letters of one
// keyboard. It answers whether it is one. The control's text is given and taken as names are
// (Platform/Windows/Kernel/CodePages.h).
constexpr UINT EM_HOLDNAME = 1428;

// For other fields: which letters the bytes are that are about to be set, as in LOGFONT. Typed letters choose
// it themselves, and the field's font tells it.
constexpr UINT EM_USECHARSET = 1429;
