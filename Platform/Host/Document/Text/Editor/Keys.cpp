// Typing, and moving the caret.
#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
constexpr char kLineBreak = '\3';

// Where the last key left things; the next one goes on from there only when they are still so.
struct LastKey {
    ObjectRef object = kNoObject;
    int32_t position = 0;
    EditStamp stamp{};
    bool wasTyped = false;      // characters typed in a row are undone together
    std::optional<double> left; // which the caret keeps on its way up and down
};

// Of a Japanese letter, whose second byte is the next key. They go into the text together, since a frame may
// end between any two keys.
struct LeadByte {
    uint8_t byte = 0;
};

struct LineEnd {
    ObjectRef object = kNoObject; // in which the caret was put there
    int32_t position = 0;
};

TextRecord& Edited() {
    return *hostGlobals->currentView->text;
}

LastKey LastKeyHere() {
    const LastKey& last = State<LastKey>();
    const bool holds = last.object == hostGlobals->currentView->editedObject &&
                       last.position == CaretPosition() && last.stamp == GetEditStamp();
    return holds ? last : LastKey();
}

void NoteKey(bool wasTyped, std::optional<double> left) {
    const ViewRecord& view = *hostGlobals->currentView;
    if (view.text) State<LastKey>() = {view.editedObject, CaretPosition(), GetEditStamp(), wasTyped, left};
}

// Edits the next frame that has characters, from its start. The overflow can't be seen, and isn't entered.
bool EnterNextFrame() {
    if (!IsFlowedText(&Edited()) || !(Edited().flags & kTextGoesOn)) return false;
    const std::vector<ObjectRef> chain = ChainOf(hostGlobals->currentView->editedObject);
    const auto next = std::find_if(std::ranges::find(chain, hostGlobals->currentView->editedObject) + 1,
                                   chain.end(), [](ObjectRef frame) {
                                       const CurrentText text(frame);
                                       return text && text->length > 0;
                                   });
    if (next == chain.end() || IsOverflowFrame(*next) || !EditText(*next)) return false;
    ShowPageOf(*next);
    return true;
}

// At either end of a frame the caret goes on in the next one of its chain.
void StepSideways(int direction, bool extends, bool byWords) {
    TextRecord& text = Edited();
    const int32_t caret = CaretPosition();
    if (!extends && text.selectionStart != text.selectionEnd)
        return MoveCaret(direction < 0 ? text.selectionStart : text.selectionEnd, false);
    const int32_t next =
        byWords ? WordStep(text, caret, direction) : AdjustTextPosition(&text, caret, direction);
    if (next != caret || extends || !IsFlowedText(&text)) return MoveCaret(next, extends);
    if (direction > 0) {
        if (EnterNextFrame()) MoveCaret(AdjustTextPosition(&Edited(), 0, 1), false);
        return;
    }
    const int32_t before = GetTextEditOffset();
    if (before < 1) return;
    SelectFlowRange(before, before); // at the end of the frame before
    MoveCaret(AdjustTextPosition(&Edited(), CaretPosition(), -1), false);
}

// What an arrow key means for lines that run from left to right.
int16_t KeyAlongLines(int16_t key) {
    if (!(Edited().flags & kTextVertical)) return key;
    switch (key) {
    case kKeyUp:
        return kKeyLeft;
    case kKeyDown:
        return kKeyRight;
    case kKeyRight:
        return kKeyUp;
    case kKeyLeft:
        return kKeyDown;
    default:
        return key;
    }
}

void Move(int16_t pressed, bool extends, bool isFar) {
    const int16_t key = KeyAlongLines(pressed);
    const std::shared_ptr<const TextLayout> kept = LayOut(Edited());
    const TextLayout& layout = *kept;
    const size_t line = LineOfCaret(layout);
    std::optional<double> left;
    if (key == kKeyLeft || key == kKeyRight) {
        StepSideways(key == kKeyLeft ? -1 : 1, extends, isFar);
    } else if (key == kKeyHome) {
        MoveCaret(isFar ? 0 : layout.lines[line].start, extends);
    } else if (key == kKeyEnd) {
        const size_t last = isFar ? layout.lines.size() - 1 : line;
        MoveCaretInLine(layout, last, LastPositionOf(layout, last), extends);
    } else {
        left = LastKeyHere().left.value_or(LeftOf(layout.lines[line], CaretPosition()));
        const size_t next = key == kKeyUp ? line - 1 : line + 1;
        if (next < layout.lines.size())
            MoveCaretInLine(layout, next, PositionInLine(layout, next, *left), extends);
        else
            MoveCaret(key == kKeyUp ? 0 : Edited().length, extends);
    }
    NoteKey(false, left);
}

// False when there is nothing that the key could erase.
bool FindErased(int16_t key) {
    const TextRecord& text = Edited();
    if (text.selectionStart != text.selectionEnd) return true;
    if (key == kKeyDelete) return text.selectionEnd < text.length || EnterNextFrame();
    if (text.selectionStart > 0) return true;
    const int32_t before = GetTextEditOffset();
    if (before > 0) SelectFlowRange(before, before);
    return before > 0;
}

// Letters that come fast are laid out and stored together. In a chain each may move the caret to another
// frame.
bool MoreLettersCome() {
    return person::IsLetterNext() && !IsFlowedText(&Edited());
}

bool BeginsPair(int16_t character) {
    return IsDoubleByteFont(TypingStyle(Edited()).font) && gdi::IsLeadByte(char(character), SHIFTJIS_CHARSET);
}

void Type(int32_t character) {
    const bool erases = character == kKeyBackspace || character == kKeyDelete;
    if (erases && !FindErased(character)) return;
    if (LastKeyHere().wasTyped && Edited().selectionStart == Edited().selectionEnd) {
        if (!erases && MoreLettersCome()) {
            EnterKey(Edited(), character);
            LayOutLater();
            return NoteKey(true, std::nullopt);
        }
        TypeTextKey(nullptr, character);
        StoreMoreTyped();
    } else {
        ChangeEditedText("Typing", [&](TextRecord& text) { EnterKey(text, character); });
    }
    NoteKey(true, std::nullopt);
}

// Behind a return that ends a frame the caret stands at the start of the next one, not below the frame.
void GoOnBehindFrame() {
    const TextRecord* const text = hostGlobals->currentView->text;
    if (!text || text->selectionStart != text->length || !EndsBelowFrame()) return;
    const TextStyle style = TypingStyle(*text);
    const ObjectRef next = GetTextFlowRecord(text->extension)->next;
    if (!EnterNextFrame() && (IsOverflowFrame(next) || !EditText(next))) return;
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    ShowPageOf(frame);
    MoveCaret(0, false);
    SetTypingStyle(Edited(), &style);
    GoOnTypingIn(frame);
}

void Leave() {
    const ObjectRef object = hostGlobals->currentView->editedObject;
    FinishTyping();
    LeaveToolMode();
    AddToSelection(object);
}
} // namespace

int32_t CaretPosition() {
    const TextRecord& text = Edited();
    return hostGlobals->selectionAnchor == text.selectionEnd ? text.selectionStart : text.selectionEnd;
}

void EndTypingRun() {
    State<LastKey>() = {};
}

void GoOnTypingIn(ObjectRef frame) {
    if (!hostGlobals->currentView->text) return;
    State<LastKey>().object = frame;
    State<LastKey>().position = CaretPosition();
}

void MoveCaret(int32_t position, bool extends) {
    State<LineEnd>() = {};
    const TextRecord& text = Edited();
    const int32_t anchor = extends ? text.selectionStart + text.selectionEnd - CaretPosition() : position;
    SetTextSelection(std::min(anchor, position), std::max(anchor, position), nullptr);
    hostGlobals->selectionAnchor = anchor;
    SendNotification(kNotifySelectionChanged, nullptr);
}

void MoveCaretInLine(const TextLayout& layout, size_t line, int32_t position, bool extends) {
    MoveCaret(position, extends);
    if (position > layout.lines[line].start)
        State<LineEnd>() = {hostGlobals->currentView->editedObject, position};
}

size_t LineOfCaret(const TextLayout& layout) {
    const int32_t caret = CaretPosition();
    const size_t line = LineAt(layout, caret);
    const auto& [object, position] = State<LineEnd>();
    const bool isAbove = object == hostGlobals->currentView->editedObject && position == caret && line > 0 &&
                         layout.lines[line].start == caret;
    return line - isAbove;
}

bool EndsBelowFrame() {
    TextRecord& text = Edited();
    if (text.length == 0 || !IsFlowedText(&text)) return false;
    const std::shared_ptr<const TextLayout> layout = LayOut(text);
    const TextLine& last = layout->lines.back();
    return last.start == text.length &&
           (text.flags & kTextGoesOn ||
            std::round(last.top + last.height) > GetTextFlowRecord(text.extension)->extent);
}

bool TakeTextKey(const TrackerKey& key) {
    const int16_t character = key.character;
    const bool isShifted = key.modifiers & kConstrainKey;
    const uint8_t lead = std::exchange(State<LeadByte>().byte, 0);
    if (character == kKeyEscape || character == kKeyEnter) {
        Leave();
        return true;
    }
    const bool isArrow = character >= kKeyLeft && character <= kKeyDown;
    const bool isTyped =
        character >= ' ' || character == kKeyBackspace || character == kKeyTab || character == kKeyReturn;
    if (isTyped && !lead && BeginsPair(character)) {
        State<LeadByte>().byte = uint8_t(character);
        return true;
    }
    // The speller looks at the word that the key is about to end or leave.
    if (isArrow || isTyped) TellSpeller(kTextKeyCharacter, lead ? lead : uint8_t(character), key.modifiers);
    if (isArrow || character == kKeyHome || character == kKeyEnd)
        Move(character, isShifted, key.modifiers & kControlKey);
    else if (isTyped)
        Type(character == kKeyReturn && isShifted ? kLineBreak : lead << 8 | character);
    else
        return false;
    GoOnBehindFrame();
    return true;
}

void StoreMoreTyped() {
    ReopenLastChange();
    StoreEditedText();
    EndUndoableChange(kNoError);
}

void TellSpeller(int32_t kind, uint8_t character, int16_t modifiers) {
    const int16_t speller = FindToolIndex(kSpeller);
    if (speller == -1 || !hostGlobals->currentView->text) return;
    TextKeyEvent event{modifiers, character};
    TextKeyParams params{kind, 0};
    CallTool(speller, &event, kMsgTextKeyTyped, &params);
    if (!hostGlobals->currentView->text || MoreLettersCome()) return;
    const bool goesOn = LastKeyHere().wasTyped;
    StoreEditedText(); // what came fast; others may follow it, and still the next letter is typed in a row
    if (goesOn) NoteKey(true, std::nullopt);
}
