#include "Platform/Host/Desk/Dialogs/Script.h"

#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/ItemSetting.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User/NameFields.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <optional>
#include <strings.h>
#include <utility>

namespace {
struct Script {
    std::vector<std::string> problems;
    HWND answered; // the latest window that got its settings
    bool wentUnseen = false;
    bool hasCanceled = false;
};

bool Choose(HWND dialog, int32_t item, const std::string& value) {
    const LRESULT row = SendDlgItemMessageA(dialog, item, CB_FINDSTRINGEXACT, WPARAM(-1),
                                            reinterpret_cast<LPARAM>(value.c_str()));
    return person::ChooseRow(dialog, item, row >= 0 ? int(row) : std::atoi(value.c_str()) - 1) &&
           !HasRefusedChoice(dialog, item);
}

// The items that the host draws are set as if they had been dragged there.
bool SetByHand(HWND dialog, int32_t item, double value) {
    if (!IsWindowEnabled(GetDlgItem(dialog, item)) || !FindItem(dialog, item)) return false;
    SetFocus(GetDlgItem(dialog, item)); // so the field before it takes what was typed
    SetDialogItemValue(dialog, item, value);
    SendDialogMessage(dialog, item, kMsgDialogItemChanged, nullptr);
    HitItem(dialog, item);
    return true;
}

bool HasField(HWND control) {
    const std::string kind = ClassOf(control);
    return kind == "Edit" ||
           (kind == "ComboBox" && (GetWindowLongA(control, GWL_STYLE) & 3) != CBS_DROPDOWNLIST);
}

struct Typing {
    BYTE keyboard;
    std::string characters;
};

// A field for names takes all letters, others those of one keyboard. Nothing when there is no such keyboard.
std::optional<Typing> TypingFor(HWND field, const std::string& value) {
    if (SendMessageA(field, EM_HOLDNAME, FALSE, 0)) return Typing{DEFAULT_CHARSET, FromHostText(value)};
    const bool isJapanese = TextCodePage() != kWesternCodePage;
    if (!IsUTF8(value)) return Typing{BYTE(isJapanese ? SHIFTJIS_CHARSET : ANSI_CHARSET), value};
    const std::u16string letters = InKnownLetters(FromUTF8(value));
    const auto typedOn = [&](BYTE keyboard) -> std::optional<Typing> {
        Typing typing{keyboard, ""};
        for (const char16_t letter : letters) {
            const std::string characters = gdi::EncodeLetter(letter, keyboard);
            if (characters.empty()) return {};
            typing.characters += characters;
        }
        return typing;
    };
    std::optional<Typing> typing = typedOn(isJapanese ? SHIFTJIS_CHARSET : ANSI_CHARSET);
    if (!typing) typing = typedOn(ANSI_CHARSET);
    for (size_t i = 0; !typing && i < letters.size(); ++i)
        if (const NamedFont* const face = FontFor(letters[i], ShownFace(0))) typing = typedOn(face->charSet);
    // Each letter of a Vietnamese word may be on other keyboards, too, but all are on one alone.
    for (const NamedFont& font : gdi::NamedFonts())
        if (!typing && font.charSet != SYMBOL_CHARSET) typing = typedOn(font.charSet);
    return typing;
}

std::string WhyNotTyped(const std::string& value) {
    return "The letters of \"" + FromHostText(value) + "\" are on no single keyboard.";
}

bool TypeInto(HWND dialog, int32_t item, const std::string& value) {
    const std::optional<Typing> typing = TypingFor(GetDlgItem(dialog, item), value);
    if (!typing) return false;
    person::UseKeyboard(typing->keyboard);
    const bool isTyped = person::TypeInto(dialog, item, typing->characters);
    person::UseKeyboard(ANSI_CHARSET);
    return isTyped;
}

// A box may first go through another state. A button that only does something has none.
bool PressUntil(HWND dialog, int32_t item, double value) {
    const LONG kind = GetWindowLongA(GetDlgItem(dialog, item), GWL_STYLE) & 0xF;
    const bool isBox = kind != BS_PUSHBUTTON && kind != BS_DEFPUSHBUTTON;
    for (int presses = 0; presses < (isBox ? 2 : 1) && GetDialogItemValue(dialog, item) != value; ++presses)
        if (!person::Click(dialog, item)) return false;
    return !isBox || GetDialogItemValue(dialog, item) == value;
}

bool GiveValue(HWND dialog, int32_t item, const std::string& value) {
    const HWND control = GetDlgItem(dialog, item);
    const std::string kind = ClassOf(control);
    if (HasField(control)) return TypeInto(dialog, item, value);
    if (kind == "ComboBox") return Choose(dialog, item, value);
    const double number = strcasecmp(value.c_str(), "yes") == 0 ? 1 : std::atof(value.c_str());
    if (kind == "Button") return PressUntil(dialog, item, number);
    return SetByHand(dialog, item, number);
}

// Other words than yes and no for a box, or letters where a number is wanted. Its range is checked by the
// dialog, since some fields take units.
bool HasWrongKind(HWND control, const KnownSetting& setting, const std::string& value) {
    const std::shared_ptr<DialogItem> item = FindItem(control);
    const NumberRange range = item ? item->GetRange() : NumberRange{};
    const bool hasDigit = value.find_first_of("0123456789") != std::string::npos;
    const bool isChecked = setting.values == "yes, no" || range.minimum != range.maximum;
    return !value.empty() && !hasDigit && isChecked && !WhyUnfit(setting, value).empty();
}

// Some dialogs give the button a number of their own.
int32_t CancelItemOf(HWND dialog) {
    const std::vector<LabelledItem> items = LabelledItems(dialog);
    const auto found = std::ranges::find(items, "Cancel", &LabelledItem::name);
    return GetDlgItem(dialog, kCancelItem) || found == items.end() ? kCancelItem
                                                                   : GetDlgCtrlID(found->control);
}

void Cancel(HWND dialog) {
    State<Script>().hasCanceled = CancelDialog(dialog);
}

std::vector<HWND> ChildrenOf(HWND dialog) {
    std::vector<HWND> controls;
    for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT))
        controls.push_back(control);
    return controls;
}

// The dialog's own sentence doesn't say which value is out of range. What has a unit is left to it.
std::string WhyOutOfRange(HWND control, const std::string& name, const std::string& value) {
    char* end = nullptr;
    std::strtod(value.c_str(), &end);
    const bool isNumber = !value.empty() && *end == 0;
    if (!isNumber || !IsWindow(control)) return "";
    const KnownSetting setting = SettingOf(control, name);
    return setting.values.find(" to ") == std::string::npos ? "" : WhyUnfit(setting, value);
}

// A dialog that tells that it doesn't take a value is cancelled. False when there was no setting for it.
bool GiveSettingsTo(HWND dialog) {
    std::vector<std::function<std::string()>> given; // why each is out of range
    std::vector<std::function<void()>> dimmed;       // a later item may wake them
    std::vector<LabelledItem> items = LabelledItems(dialog);
    for (const HWND control : ChildrenOf(dialog)) {
        const auto found = std::ranges::find(items, control, &LabelledItem::control);
        const int32_t item = GetDlgCtrlID(control);
        if (found == items.end() || item == kOKItem || item == kCancelItem) continue;
        const std::string name = found->name;
        if (name == "OK" || name == "Cancel") continue;
        const std::string* value = TakeSetting(SettingOf(control, name));
        if (!value) continue;
        given.push_back([=] { return WhyOutOfRange(control, name, *value); });
        const auto give = [=] {
            const std::string problem = GiveItemValue(control, name, *value);
            if (!problem.empty()) State<Script>().problems.push_back(problem);
        };
        if (!IsWindowEnabled(control)) {
            dimmed.push_back(give);
            continue;
        }
        give();
        items = LabelledItems(dialog); // the value may have shown or hidden some
    }
    for (const auto& give : dimmed) give();
    for (const auto& whyOutOfRange : given)
        if (const std::string problem = whyOutOfRange(); !problem.empty()) {
            State<Script>().problems.push_back(problem);
            Cancel(dialog);
            return true;
        }
    if (!given.empty() && !ValidateDialogEntries(dialog)) Cancel(dialog);
    return !given.empty();
}

// A dialog that has nothing but texts, lists and OK only tells something, which would go unseen. So would
// what one with a choice asks in a whole sentence.
void ReadOut(HWND dialog) {
    const std::vector<HWND> controls = ChildrenOf(dialog);
    const bool asks = std::ranges::any_of(controls, [](HWND control) {
        return ClassOf(control) == "Button" && GetDlgCtrlID(control) != kOKItem;
    });
    std::string said;
    for (const HWND control : controls) {
        const std::string kind = ClassOf(control);
        if (kind == "Button") continue;
        if (kind != "Static" && (kind != "ListBox" || asks)) return;
        const LRESULT rows = kind == "ListBox" ? SendMessageA(control, LB_GETCOUNT, 0, 0) : 0;
        char words[512] = "";
        if (!rows) GetWindowTextA(control, words, sizeof words);
        std::string text = words;
        for (LRESULT row = 0; row < rows; ++row) {
            std::string name(size_t(SendMessageA(control, LB_GETTEXTLEN, WPARAM(row), 0)) + 1, 0);
            SendMessageA(control, LB_GETTEXT, WPARAM(row), reinterpret_cast<LPARAM>(name.data()));
            text += name.c_str() + std::string(row + 1 < rows ? ", " : ".");
        }
        if (!text.empty() && (!asks || text.back() == '.')) said += (said.empty() ? "" : " ") + text;
    }
    if (!said.empty()) ShowNotice(said.c_str(), "OK");
}

bool React(HWND window) {
    Script& script = State<Script>();
    if (window == script.answered) return false;
    script.answered = window;
    script.wentUnseen = true;
    if (AreDialogsCanceled())
        Cancel(window);
    else if (!GiveSettingsTo(window))
        ReadOut(window);
    return true;
}

// Some items lie outside their window until a button makes it larger.
bool IsSeen(HWND control) {
    RECT area, window;
    GetWindowRect(control, &area);
    GetWindowRect(GetAncestor(control, GA_ROOT), &window);
    return IntersectRect(&area, &area, &window);
}
} // namespace

std::string GiveItemValue(HWND control, const std::string& name, const std::string& value) {
    const KnownSetting setting =
        SettingOf(control, name.empty() ? std::to_string(GetDlgCtrlID(control)) : name);
    const std::string kind = ClassOf(control);
    const bool isDrawn = kind != "Edit" && kind != "ComboBox" && kind != "Button";
    if (isDrawn && IsWindowEnabled(control)) {
        if (setting.values.empty()) return '"' + setting.name + "\" takes no value: a click opens it.";
        if (const std::string why = WhyOutOfRange(control, setting.name, value); !why.empty()) return why;
    }
    if (!HasWrongKind(control, setting, value) && GiveValue(GetParent(control), setting.item, value))
        return "";
    if (!IsWindowEnabled(control)) return '"' + name + "\" is dimmed.";
    if (!IsSeen(control)) return '"' + name + "\" is hidden.";
    if (HasField(control) && !TypingFor(control, value)) return WhyNotTyped(value);
    if (HasRefusedChoice(GetParent(control), setting.item)) return '"' + value + "\" is dimmed.";
    return name + " can't be \"" + value + '"' +
           (setting.values.empty() ? "." : ": it takes " + setting.values + ".");
}

std::string QueueText(const std::string& text) {
    const std::optional<Typing> typing = TypingFor(GetFocus(), text);
    if (!typing) return WhyNotTyped(text);
    person::UseKeyboard(typing->keyboard);
    for (const char character : typing->characters) person::QueueCharacter(character);
    person::UseKeyboard(ANSI_CHARSET);
    return "";
}

std::string WhyFocusIsRefused() {
    const HWND field = GetFocus();
    if (!IsWindow(field)) return "";
    const std::vector<LabelledItem> items = LabelledItems(GetAncestor(field, GA_ROOT));
    const auto found = std::ranges::find(items, field, &LabelledItem::control);
    return found == items.end() ? "" : WhyOutOfRange(field, found->name, SettingOf(field, "").usual);
}

bool CancelDialog(HWND dialog) {
    return person::Click(dialog, CancelItemOf(dialog));
}

void TellWhatWentUnseen() {
    const auto fonts = TakeNewSubstitutes();
    if (!std::exchange(State<Script>().wentUnseen, false) || fonts.empty()) return;
    std::string said = "Fonts that aren't installed are replaced:";
    for (const auto& [font, shownAs] : fonts)
        said += (said.back() == ':' ? " " : ", ") + font + " by " + shownAs;
    ShowNotice((said + ".").c_str(), "OK");
}

void ForgetDialogs() {
    State<Script>() = {};
}

bool WasDialogCanceled() {
    return State<Script>().hasCanceled;
}

const std::vector<std::string>& ScriptProblems() {
    return State<Script>().problems;
}

void StartScript() {
    person::SetReaction(React);
}
