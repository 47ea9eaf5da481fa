#include "Platform/Windows/User/Edit.h"

#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/NameFields.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
void Edit::PressKey(int key) {
    const bool control = GetKeyState(VK_CONTROL) < 0;
    const EditLine& line = lines[LineAt(lines, caret)];
    const auto moveLines = [&](int count) {
        const POINT point = PointOfCharacter(caret);
        MoveCaret(CharacterAt({point.x, point.y + count * LineHeight()}));
    };
    const int page = std::max<int>(1, (TextArea().bottom - TextArea().top) / LineHeight());
    switch (key) {
    case VK_LEFT:
        MoveCaret(control ? WordStart(text, caret) : Beside(caret, true));
        break;
    case VK_RIGHT:
        MoveCaret(control ? WordEnd(text, caret) : Beside(caret, false));
        break;
    case VK_UP:
        IsMultiline() ? moveLines(-1) : MoveCaret(Beside(caret, true));
        break;
    case VK_DOWN:
        IsMultiline() ? moveLines(1) : MoveCaret(Beside(caret, false));
        break;
    case VK_PRIOR:
        moveLines(-page);
        break;
    case VK_NEXT:
        moveLines(page);
        break;
    case VK_HOME:
        MoveCaret(control ? 0 : line.start);
        break;
    case VK_END:
        MoveCaret(control ? text.size() : line.End());
        break;
    case VK_DELETE:
        if (!(Style() & ES_READONLY)) Delete(false);
        break;
    default:
        break;
    }
}

// Messages about the text and the selection.
LRESULT Edit::HandleText(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        return SetText(reinterpret_cast<const char*>(lParam));
    case WM_GETTEXT:
        return LRESULT(CopyText(GivenText(), reinterpret_cast<char*>(lParam), wParam));
    case WM_GETTEXTLENGTH:
        return LRESULT(GivenText().size());
    case WM_CHAR:
        Type(char(wParam));
        return 0;
    case WM_COPY:
        Copy();
        return 0;
    case WM_CUT:
        Copy();
        if (anchor != caret && !(Style() & ES_READONLY)) Replace("");
        return 0;
    case WM_PASTE:
        if (!(Style() & ES_READONLY)) Paste();
        return 0;
    case EM_UNDO:
        Undo();
        return before.isThere;
    case EM_GETSEL:
        if (wParam) *reinterpret_cast<DWORD*>(wParam) = DWORD(SelectionStart());
        if (lParam) *reinterpret_cast<DWORD*>(lParam) = DWORD(SelectionEnd());
        return MAKELPARAM(int(SelectionStart()), int(SelectionEnd())) & 0xFFFFFFFF;
    case EM_SETSEL:
        if (int(wParam) == -1)
            Select(caret, caret);
        else
            Select(wParam, int(lParam) == -1 ? text.size() : size_t(lParam));
        return 0;
    case EM_USECHARSET:
        UseCharacterSet(BYTE(wParam));
        return 0;
    case EM_HOLDNAME:
        if (wParam && !std::exchange(holdsName, true)) text = NameToUTF8(text);
        return holdsName;
    case EM_LIMITTEXT:
        limit = wParam ? wParam : 30000;
        return 0;
    default:
        return HandleScrolling(message, wParam, lParam);
    }
}

// What the scroll bar sends.
LRESULT Edit::HandleScrolling(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_VSCROLL:
        if (LOWORD(wParam) == SB_LINEUP || LOWORD(wParam) == SB_LINEDOWN)
            ScrollLines(LOWORD(wParam) == SB_LINEUP ? -1 : 1);
        else if (LOWORD(wParam) == SB_THUMBTRACK || LOWORD(wParam) == SB_THUMBPOSITION)
            ScrollLines(HIWORD(wParam) - int(firstLine));
        else if (LOWORD(wParam) == SB_PAGEUP || LOWORD(wParam) == SB_PAGEDOWN)
            ScrollLines((LOWORD(wParam) == SB_PAGEUP ? -1 : 1) * int(TextArea().bottom / LineHeight()));
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}

LRESULT Edit::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        text = reinterpret_cast<const CREATESTRUCTA*>(lParam)->lpszName;
        return TRUE;
    case WM_SIZE:
        Relayout();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        Relayout();
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE: {
        const bool wantsReturn = IsMultiline() && (Style() & ES_WANTRETURN) && wParam == VK_RETURN;
        return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS | (wantsReturn ? DLGC_WANTMESSAGE : 0);
    }
    case WM_SETFOCUS:
        CreateCaret(window, {}, 1, LineHeight());
        ShowCaret(window);
        PlaceCaret();
        Redraw();
        Notify(EN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        DestroyCaret();
        Redraw();
        Notify(EN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
        SetFocus(window);
        SetCapture(window);
        MoveCaret(CharacterAt(PointOf(lParam)));
        return 0;
    case WM_LBUTTONDBLCLK:
        Select(WordStart(text, std::min(caret + 1, text.size())), WordEnd(text, caret));
        return 0;
    case WM_MOUSEMOVE:
        if (GetCapture() == window) Select(anchor, CharacterAt(PointOf(lParam)));
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == window) ReleaseCapture();
        return 0;
    case WM_KEYDOWN:
        PressKey(int(wParam));
        return 0;
    default:
        return HandleText(message, wParam, lParam);
    }
}

LRESULT EditProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<Edit>(window, message, wParam, lParam);
}
} // namespace user
