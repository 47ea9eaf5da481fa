#include "Platform/Host/Dialogs/Script.h"

#include "Platform/Host/Dialogs/DialogItem.h"
#include "Platform/Host/Dialogs/DialogWindow.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Windows/User/Person.h"

#include <cstdlib>
#include <deque>
#include <sstream>

namespace {
struct Script {
    std::deque<std::string> answers;
    std::vector<std::string> problems;
    HWND answered; // the window whose acts are done
};

std::string ClassOf(HWND control) {
    char name[40] = {};
    GetClassNameA(control, name, sizeof name);
    return name;
}

bool Choose(HWND dialog, int32_t item, const std::string& value) {
    const LRESULT row = SendDlgItemMessageA(dialog, item, CB_FINDSTRINGEXACT, WPARAM(-1),
                                            reinterpret_cast<LPARAM>(value.c_str()));
    return person::ChooseRow(dialog, item, row >= 0 ? int(row) : std::atoi(value.c_str()) - 1);
}

// The items that the host draws are set as if they had been dragged there.
bool SetByHand(HWND dialog, int32_t item, double value) {
    if (!IsWindowEnabled(GetDlgItem(dialog, item)) || !FindItem(dialog, item)) return false;
    host->SetDialogItemValue(dialog, item, value);
    SendDialogMessage(dialog, item, kMsgDialogItemChanged, nullptr);
    HitItem(dialog, item);
    return true;
}

bool GiveValue(HWND dialog, int32_t item, const std::string& value) {
    const HWND control = GetDlgItem(dialog, item);
    const std::string kind = ClassOf(control);
    if (kind == "Edit") return person::TypeInto(dialog, item, value);
    if (kind == "ComboBox") {
        const bool hasField = (GetWindowLongA(control, GWL_STYLE) & 3) != CBS_DROPDOWNLIST;
        return hasField ? person::TypeInto(dialog, item, value) : Choose(dialog, item, value);
    }
    const double number = std::atof(value.c_str());
    if (kind == "Button")
        return host->GetDialogItemValue(dialog, item) == number || person::Click(dialog, item);
    return SetByHand(dialog, item, number);
}

bool Act(HWND window, const std::string& act) {
    const size_t equals = act.find('=');
    if (equals != std::string::npos) return GiveValue(window, std::atoi(act.c_str()), act.substr(equals + 1));
    const size_t space = act.find(' ');
    const std::string verb = act.substr(0, space);
    const std::string object = space == std::string::npos ? "" : act.substr(space + 1);
    if (verb == "press") return person::Click(window, std::atoi(object.c_str()));
    if (verb == "menu") return person::ChooseMenuItem(std::atoi(object.c_str()));
    if (verb == "picture") return SaveWindowPicture(window, object.c_str());
    if (verb == "cancel") return person::Click(window, kCancelItem);
    return false;
}

std::vector<std::string> Split(const std::string& acts) {
    std::vector<std::string> parts;
    std::istringstream stream(acts);
    for (std::string part; std::getline(stream, part, ',');) {
        part.erase(0, part.find_first_not_of(' '));
        part.erase(part.find_last_not_of(' ') + 1);
        if (!part.empty()) parts.push_back(part);
    }
    return parts;
}

bool React(HWND window) {
    Script& script = State<Script>();
    if (window == script.answered || script.answers.empty()) return false;
    script.answered = window;
    const std::vector<std::string> acts = Split(script.answers.front());
    script.answers.pop_front();
    char title[100] = {};
    GetWindowTextA(window, title, sizeof title);
    for (const std::string& act : acts)
        if (!IsWindow(window) || !Act(window, act))
            script.problems.push_back("\"" + act + "\" can't be done in the window \"" + title + "\".");
    return true;
}
} // namespace

void AnswerNextWindow(const std::string& acts) {
    State<Script>().answers.push_back(acts);
}

const std::vector<std::string>& ScriptProblems() {
    return State<Script>().problems;
}

void StartScript() {
    person::SetReaction(React);
}
