// The edit control.
#pragma once

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/EditLines.h"

namespace user {

class Edit : public StandardControl {
public:
    explicit Edit(HWND window) : StandardControl(window) {}
    ~Edit() override { DeleteObject(ownFont); }
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    bool IsMultiline() const { return Style() & ES_MULTILINE; }
    size_t SelectionStart() const { return std::min(anchor, caret); }
    size_t SelectionEnd() const { return std::max(anchor, caret); }

    // EditText.cpp
    LRESULT SetText(const char* newText);
    void Replace(std::string added);
    void Type(char character);
    void TypeLetter(char character);
    std::string GivenText() const { return holdsName ? NameFromUTF8(text) : text; }
    void UseCharacterSet(BYTE set);
    void Delete(bool backwards);
    void Undo();
    void Copy() const;
    void Paste();

    // EditView.cpp
    RECT TextArea() const;
    int LineHeight() const { return TextMeasure(font).LineHeight(); }
    void Relayout();
    POINT PointOfCharacter(size_t position) const;
    size_t CharacterAt(POINT point) const;
    size_t LetterStart(const std::string& letters, size_t position) const;
    size_t Beside(size_t position, bool backwards) const;

    void Select(size_t newAnchor, size_t newCaret);
    void MoveCaret(size_t position);
    void ScrollToCaret();
    void ScrollLines(int count);
    void PlaceCaret() const;
    void PressKey(int key);
    void Paint() const;
    void DrawLine(HDC dc, const EditLine& line, int y, const TextMeasure& measure) const;

    LRESULT HandleText(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleScrolling(UINT message, WPARAM wParam, LPARAM lParam);

    HFONT ownFont{}; // with the character set of the keyboard
    bool holdsName = false;
    std::string text;  // that of a name is in UTF-8
    std::string typed; // the first bytes of a letter that has several
    std::vector<EditLine> lines{{0, 0}};
    size_t anchor = 0, caret = 0;
    int scrolledPixels = 0;
    size_t firstLine = 0;
    size_t limit = 30000;
    struct {
        std::string text;
        size_t anchor = 0, caret = 0;
        bool isThere = false;
    } before; // the latest change
};

} // namespace user
