// Editing a path text. The editor works on a copy of the record (State.h), and gets its events as a tracker.
#pragma once

#include "TOOLPROJ/pathtext/Chains/Chain.h"

namespace pathtext {

// Only while a text is edited.
inline CurveEditState& Edit() {
    return *ToolState().edit;
}
inline CurveText EditedText() {
    return TextOf(ToolState().editedObject);
}

// EditMode.cpp. The caret begins at 0. Finish is End as a step that can be undone; Abort stores nothing. The
// end isn't wanted when it only comes with something else, such as a turned page.
bool BeginCurveTextEditing(ObjectRef object);
void EndCurveTextEditing();
void FinishCurveTextEditing(bool isWanted = true);
void AbortCurveTextEditing();

// Goes on in another member of the chain, and shows its page. False when that can't be edited.
bool MoveEditingTo(ObjectRef object);

// Gives the object the text as it is now; and takes what undo has made of the object.
void StoreWorkingCopyBack();
void FollowUndo();

// Tracker.cpp
uint8_t CurveEditTrackerProc(ListenerRef tracker, void* auxData, uint32_t message, void* params);
uint8_t CurveTextToolProc(ListenerRef tool, void* auxData, uint32_t message, void* params);

// Caret.cpp. These change the state; DrawEditHighlight brings the screen in line with it.
void PlaceCaret(int32_t index);
void ExtendSelectionTo(int32_t index);
void DrawEditHighlight();
void RedrawEditHighlight(); // over a part of the view that was painted anew
void EraseEditHighlight();
void BlinkCaret();

// The selected characters, from the first to behind the last: of the edited object, and of all members that
// aren't locked.
std::pair<int32_t, int32_t> OwnSelection();
std::vector<ChainRange> SelectedRanges();

// Selects between two positions that count from the edited object's first character, and may lie beyond it.
void SelectInChain(int32_t fixedEnd, int32_t movingEnd);

// Keys.cpp
void HandleCurveTextKey(uint8_t key, int16_t modifiers);
CurveStyleElement TypingElement();
// The style of a letter for new ones beside it or in its place. Signs such as ₽ are in few fonts, so it has
// the font of the letters round them.
CurveStyleElement ElementForNewLetters(const CurveText& text, int32_t beside);
void SetKeyboardScriptFromCaret();

// Takes the selection out and leaves the caret in its place, without a layout.
void DeleteSelection();

// Lays the edited text out and puts the caret at an index, which may have flowed on into another member.
void FinishInsertion(int32_t caret);

// Editing/Replacing.cpp. In the style of the first character; the range may run on into later members.
// Letters of other alphabets may come in UTF-8, and get fonts that have them.
Status ReplaceTextRange(ObjectRef object, int32_t first, int32_t end, std::string_view bytes);
void ExchangeObjectText(ObjectTextParams& params);
void ExchangeSelectedText(ObjectTextParams& params);

// Mouse.cpp. Points lie on the page.
int32_t IndexAtPoint(ObjectRef object, ZVFixedPoint point);
int32_t CharacterAtPoint(ObjectRef object, ZVFixedPoint point); // -1 for none
bool IsOnOverflowMark(ObjectRef object, ZVFixedPoint point);
bool HitTestText(ObjectRef object, ZVFixedPoint point);
bool AdjustToolCursor(ZVFixedPoint point);
void ToolMouse(ZVFixedPoint point);
bool DoubleClick(ZVFixedPoint point, ObjectRef object);
bool SelectWordOrAll(ZVFixedPoint point, bool all);
void SelectWholeChain();

// Clipboard.cpp
bool CopyCurveText();
bool CutCurveText();
bool PasteCurveText();

// Composition.cpp. False for a message that isn't the input method's.
bool TakeCompositionMessage(uint32_t message, void* params);

} // namespace pathtext
