#include "Platform/Windows/User/Edit.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/FontFiles.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <utility>

namespace user {
// What all edit controls cut, copy and paste, and which letters its bytes are.
static std::string copiedText;
static BYTE copiedSet = DEFAULT_CHARSET;

LRESULT Edit::SetText(const char* newText) {
    text = newText ? newText : "";
    if (holdsName) text = NameToUTF8(text);
    if (!IsMultiline()) text = text.substr(0, text.find_first_of("\r\n"));
    anchor = caret = 0;
    scrolledPixels = 0;
    firstLine = 0;
    before = {};
    Relayout();
    PlaceCaret();
    Redraw();
    if (!IsMultiline()) {
        Notify(EN_UPDATE);
        Notify(EN_CHANGE);
    }
    return TRUE;
}

void Edit::Replace(std::string added) {
    if (!IsMultiline()) added = added.substr(0, added.find_first_of("\r\n"));
    const size_t start = SelectionStart(), removed = SelectionEnd() - start;
    const size_t room = limit > text.size() - removed ? limit - (text.size() - removed) : 0;
    if (added.size() > room) {
        added.resize(LetterStart(added, room));
        Notify(EN_MAXTEXT);
        if (added.empty() && removed == 0) return;
    }
    before = {text, anchor, caret, true};
    text.replace(start, removed, added);
    anchor = caret = start + added.size();
    Relayout();
    ScrollToCaret();
    PlaceCaret();
    Notify(EN_UPDATE);
    Redraw();
    Notify(EN_CHANGE);
}

// The family of a font that is asked for with this name.
static std::string FamilyOf(const char* faceName) {
    LOGFONTA font{};
    std::strncpy(font.lfFaceName, faceName, LF_FACESIZE - 1);
    return gdi::FindFace(font).family;
}

// Another face where the font's own lacks the letters of its character set: that with the lowest lines, since
// a mathematical font leaves so much room above its letters that a field would show none.
static void FindLetters(LOGFONTA& font) {
    const std::string own = FamilyOf(font.lfFaceName);
    int lowest = INT_MAX;
    LOGFONTA found = font;
    for (const gdi::NamedFont& named : gdi::NamedFonts()) {
        if (named.charSet != font.lfCharSet) continue;
        if (FamilyOf(named.face.c_str()) == own) return;
        LOGFONTA other = font;
        other.lfFaceName[named.face.copy(other.lfFaceName, LF_FACESIZE - 1)] = 0;
        const HFONT tried = CreateFontIndirectA(&other);
        const int height = TextMeasure(tried).LineHeight();
        DeleteObject(tried);
        if (height < lowest) found = other;
        lowest = std::min(lowest, height);
    }
    font = found;
}

// Which letters the bytes are follows from the control's font, which programs can ask for.
void Edit::UseCharacterSet(BYTE set) {
    LOGFONTA wanted{};
    GetObjectA(font ? font : SystemFont(), sizeof wanted, &wanted);
    if (std::exchange(wanted.lfCharSet, set) == set) return;
    FindLetters(wanted);
    DeleteObject(std::exchange(ownFont, CreateFontIndirectA(&wanted)));
    font = ownFont;
}

void Edit::Type(char character) {
    constexpr char kCopy = 3, kPaste = 22, kCut = 24, kUndo = 26; // with the Control key
    switch (character) {
    case kCopy:
        SendMessageA(window, WM_COPY, 0, 0);
        return;
    case kPaste:
        SendMessageA(window, WM_PASTE, 0, 0);
        return;
    case kCut:
        SendMessageA(window, WM_CUT, 0, 0);
        return;
    case kUndo:
        SendMessageA(window, EM_UNDO, 0, 0);
        return;
    default:
        break;
    }
    if (Style() & ES_READONLY) return;
    if (character == '\b') {
        Delete(true);
    } else if (character == '\r') {
        if (IsMultiline()) Replace("\r\n");
    } else if (uint8_t(character) >= ' ' || (character == '\t' && IsMultiline())) {
        TypeLetter(character);
    }
}

void Edit::TypeLetter(char character) {
    const BYTE keyboard = person::KeyboardSet();
    if (!holdsName && uint8_t(character) >= 0x80) UseCharacterSet(keyboard);
    typed += character;
    const size_t size = holdsName && keyboard == DEFAULT_CHARSET ? gdi::UTF8Size(typed[0])
                        : gdi::IsLeadByte(typed[0], keyboard)    ? 2
                                                                 : 1;
    if (typed.size() < size) return;
    const std::string letter = std::exchange(typed, "");
    Replace(holdsName ? ToUTF8(gdi::Decode(letter, keyboard)) : letter);
}

void Edit::Delete(bool backwards) {
    if (anchor == caret) anchor = Beside(caret, backwards);
    if (anchor != caret) Replace("");
}

void Edit::Undo() {
    if (!before.isThere) return;
    std::swap(text, before.text);
    std::swap(anchor, before.anchor);
    std::swap(caret, before.caret);
    Relayout();
    PlaceCaret();
    Notify(EN_UPDATE);
    Redraw();
    Notify(EN_CHANGE);
}

void Edit::Paste() {
    if (holdsName) return Replace(ToUTF8(gdi::Decode(copiedText, copiedSet)));
    const bool isPlain = std::ranges::all_of(copiedText, [](char c) { return uint8_t(c) < 0x80; });
    if (!isPlain && copiedSet != DEFAULT_CHARSET) UseCharacterSet(copiedSet);
    Replace(copiedText);
}

void Edit::Copy() const {
    if (anchor == caret) return;
    copiedText = text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
    if (holdsName) copiedText = NameFromUTF8(copiedText);
    LOGFONTA used{};
    GetObjectA(font ? font : SystemFont(), sizeof used, &used);
    copiedSet = holdsName ? BYTE(DEFAULT_CHARSET) : used.lfCharSet;
}
} // namespace user
