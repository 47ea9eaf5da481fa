// Undo for styles. An entry keeps the other state of their records and exchanges it with the present one; the
// texts that follow them are kept by the host.
#pragma once

#include "TOOLPROJ/typesheet/Styles/Styles.h"

enum StyleOperation : int16_t {
    kStylesMade,     // recorded afterwards
    kStylesReplaced, // the first style, which the others are based on; recorded before
    kStyleDeleted,   // the same
};

void RecordStyleUndo(const std::vector<TypeStyleRef>& styles, StyleOperation operation);
void RecordStyleUndo(const std::vector<ParagraphStyleRef>& styles, StyleOperation operation);
