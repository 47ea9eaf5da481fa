// Fields for numbers and texts.
#include "Core/API/ObjectItems.h"
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Units.h"

#include <algorithm>

namespace {
constexpr UINT kCommitLater = WM_APP;

// A sign, digits and one decimal separator, and nothing behind them.
bool IsNumberAlone(std::string text) {
    if (!ReadNumber(text)) return false;
    text.erase(text.find_last_not_of(' ') + 1);
    text.erase(0, text.find_first_not_of(" +-"));
    const bool mayBeThousands = text[0] != '0' && text.size() > 4 && text[text.size() - 4] == ',';
    if (mayBeThousands && hostGlobals->decimalSeparator != ',') return false;
    std::erase_if(text, [](char character) { return character >= '0' && character <= '9'; });
    return text.empty() || text == "." || text == ",";
}

class FieldItem : public DialogItem {
public:
    FieldItem(HWND control, const DialogItemSpec& spec)
        : DialogItem(control), step(FromFixed(spec.step)), kind(spec.kind),
          place(spec.value), range{FromFixed(spec.minimum), FromFixed(spec.maximum), spec.decimals} {
        if (kind == kItemText && range.maximum > 0)
            SendMessageA(control, EM_LIMITTEXT, WPARAM(range.maximum), 0);
    }

    double GetValue() const override {
        // The decimals of a large unit are too coarse for points.
        if (limitsItself && kind == kItemDocumentUnits && !isEdited) return accepted;
        return IsNumber() ? FromShown(ReadNumber(Text()).value_or(0)) : 0;
    }
    void SetValue(double value) override {
        if (!IsNumber()) return;
        SetText(FormatNumber(ToShown(value), range.decimals));
        accepted = value;
        if (place) *place = ConvertDoubleToFixed(value);
    }
    void SetText(const std::string& text) override {
        ++record.silent;
        DialogItem::SetText(text);
        --record.silent;
        isEdited = false;
    }
    NumberRange GetRange() const override { return IsNumber() ? range : NumberRange{}; }
    void SetRange(const NumberRange& newRange) override { range = newRange; }

    void TakeCommand(int code) override {
        if (code == EN_CHANGE && !record.silent) {
            isEdited = true;
            if (place && IsNumber()) *place = ConvertDoubleToFixed(GetValue());
            Tell(kMsgDialogItemChanged);
        }
        // The dialog may want to know where the focus went, so it must have arrived there.
        if (code == EN_KILLFOCUS) PostMessageA(control, kCommitLater, 0, 0);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == kItemLimitItself) return limitsItself = true;
        if (limitsItself && message == WM_GETDLGCODE && wParam == VK_RETURN) return DLGC_WANTALLKEYS;
        if (message == kItemReset) SetText("");
        if (limitsItself && !isEdited && message == WM_KEYDOWN && wParam == VK_RETURN)
            Tell(kMsgDialogFieldCommitted);
        if (message == kCommitLater || (message == WM_KEYDOWN && wParam == VK_RETURN)) Commit();
        if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN) && IsNumber())
            return Step(wParam == VK_UP ? step : -step), 0;
        return message == kItemReset || message == kCommitLater ? 1
                                                                : DialogItem::Handle(message, wParam, lParam);
    }

    bool Validate() override {
        Commit();
        const std::string text = Text();
        if (!IsNumber() || text.empty()) return true;
        const std::optional<double> number = ReadNumber(text);
        if (number && range.Contains(FromShown(*number))) return true;
        TellRange(ToShown(range.minimum), ToShown(range.maximum));
        SetFocus(control);
        SendMessageA(control, EM_SETSEL, 0, -1);
        return false;
    }

private:
    // A field that shows no number asks its dialog where to start from.
    void Step(double amount) {
        DialogItemDefault usual{};
        if (!ReadNumber(Text())) Tell(kMsgDialogItemDefault, &usual);
        const double value = (usual.answered ? usual.value : GetValue()) + amount;
        SetValue(range.Contains(value) ? value : std::max(range.minimum, std::min(value, range.maximum)));
        isEdited = true;
        Tell(kMsgDialogItemChanged);
        Commit();
    }

    bool IsNumber() const { return kind != kItemText; }
    double ToShown(double points) const {
        return kind == kItemDocumentUnits ? PointsToUnits(points) : points;
    }
    double FromShown(double units) const { return kind == kItemDocumentUnits ? UnitsToPoints(units) : units; }

    // False, with the value before it back in place, when what was typed is no number.
    bool KeepWithinLimits() {
        if (Text().empty() || IsNumberAlone(Text())) {
            const double typed = GetValue();
            SetValue(range.Contains(typed) ? typed : std::max(range.minimum, std::min(typed, range.maximum)));
            return true;
        }
        SetValue(accepted);
        TellRange(ToShown(range.minimum), ToShown(range.maximum));
        return false;
    }

    void Commit() {
        if (!isEdited || (limitsItself && !KeepWithinLimits())) return;
        isEdited = false;
        Tell(kMsgDialogFieldCommitted);
        if (!record.silent && IsWindow(control)) HitItem(dialog, id);
    }

    double step; // of the arrow keys
    NumberItemKind kind;
    Fixed* place; // what the field edits, if anything
    NumberRange range;
    double accepted = 0; // the value before the typing began
    bool isEdited = false, limitsItself = false;
};

// Dialogs keep more room for a field than a line of text needs, which would stand at the field's top.
void FitToOneLine(HWND field) {
    constexpr LONG kEdges = 8;
    const HDC dc = CreateCompatibleDC({});
    SelectObject(dc, HGDIOBJ(uint32_t(SendMessageA(field, WM_GETFONT, 0, 0))));
    TEXTMETRICA font;
    GetTextMetricsA(dc, &font);
    DeleteDC(dc);
    const RECT place = PlaceInParent(field);
    const LONG height = font.tmHeight + kEdges, spare = place.bottom - place.top - height;
    if (spare > 0)
        SetWindowPos(field, {}, place.left, place.top + spare / 2, place.right - place.left, height,
                     SWP_NOZORDER | SWP_NOACTIVATE);
}
} // namespace

bool AddNumberItem(HWND dialog, const DialogItemSpec* spec) {
    const auto item = DeclareItem<FieldItem>(dialog, spec->item,
                                             {"Edit", ES_AUTOHSCROLL | WS_TABSTOP, WS_EX_CLIENTEDGE}, *spec);
    if (!item) return false;
    FitToOneLine(item->control);
    if (spec->value) item->SetValue(FromFixed(*spec->value));
    return true;
}

static bool AddTextItem(HWND dialog, int32_t item) {
    return bool(DeclareItem<DialogItem>(
        dialog, item, {"Edit", ES_MULTILINE | ES_READONLY | ES_NOHIDESEL | WS_VSCROLL, WS_EX_CLIENTEDGE}));
}

void BuildFields(DialogProcs& procs) {
    procs.AddNumberItem = AddNumberItem;
    procs.AddTextItem = AddTextItem;
}
