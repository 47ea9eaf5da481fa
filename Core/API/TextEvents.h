// Records that go with the host's own text editing.
#pragma once

#include "Core/API/TextRecords.h"

// Attributes, indents or tabs of texts have changed; without a record.
constexpr uint32_t kNotifyTextStyleApplied = 0x2c000014;

// ToolCall.auxData of kMsgTextKeyTyped. It comes before the key takes effect, for arrow keys too.
struct TextKeyEvent {
    int32_t modifiers;
    uint8_t character; // or an EditorKey
};
static_assert(offsetof(TextKeyEvent, character) == 4);

// TextKeyParams.kind
constexpr int32_t kTextKeyCharacter = 7;
constexpr int32_t kTextKeyComposed = 11;

// The parameters of kMsgCompositionFinish and kMsgCompositionFont.
struct CompositionFinishParams {
    int32_t base, length; // of what was composed; the caret goes behind it
};
struct CompositionFontParams {
    int16_t font;
    int16_t isAnswered;
};

// What RecordTextStyleChange is told. The host keeps the whole text, so that one record before a change of
// paragraphs and characters serves both.
struct CharacterChange {
    int16_t reserved0[2];
    TextStyle style;
    int32_t reserved64[3];
    uint32_t mask; // kApply...
    int16_t kind;  // 64
    uint8_t reserved82[42];
};
static_assert(sizeof(CharacterChange) == 124 && offsetof(CharacterChange, mask) == 76);
