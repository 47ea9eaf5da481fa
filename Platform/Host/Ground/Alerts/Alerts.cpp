#include "Platform/Host/Ground/Alerts/Alerts.h"

#include "Platform/Host/Ground/Alerts/Failures.h"
#include "Platform/Host/Ground/Alerts/Questions.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <deque>
#include <set>
#include <utility>

namespace {
struct Alerts {
    std::vector<Alert> shown;
    std::deque<AlertAnswer> answers;
    std::vector<std::string> hidden;
    std::string file;
    std::set<std::string> written;
    std::function<std::optional<AlertAnswer>(const Alert&)> answerer;
    int (*usualButtonFor)(const std::string&) = [](const std::string&) { return 0; };
    bool areDialogsCanceled = false;
    bool areWarningsOff = false;
};

// Texts of alerts break their lines.
std::string OnOneLine(std::string text) {
    std::ranges::replace(text, '\n', '\r');
    const auto areBreaks = [](char one, char next) { return one == '\r' && next == '\r'; };
    text.erase(std::unique(text.begin(), text.end(), areBreaks), text.end());
    std::ranges::replace(text, '\r', ' ');
    return text;
}

std::string WithoutHidden(std::string text) {
    for (const std::string& hidden : State<Alerts>().hidden)
        if (const size_t at = text.find(hidden); at != std::string::npos) text.erase(at, hidden.size());
    return text;
}

} // namespace

int CancelButtonOf(const Alert& alert) {
    const auto found = std::ranges::find(alert.buttons, "Cancel");
    return found == std::end(alert.buttons) ? 1 : int(found - alert.buttons) + 1;
}

std::string ForTerminal(const std::string& hostText) {
    std::string text = FromHostText(hostText);
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = uint8_t(text[i]), next = uint8_t(i + 1 < text.size() ? text[i + 1] : 0);
        const bool isWideControl = byte == 0xc2 && next >= 0x80 && next < 0xa0; // in UTF-8
        if (isWideControl) text.erase(i, 1);
        if (isWideControl || (byte < ' ' && byte != '\n' && byte != '\t') || byte == 0x7f) text[i] = '?';
    }
    return text;
}

// For the user, on a line of its own.
static void Write(const std::string& line) {
    Alerts& alerts = State<Alerts>();
    const std::string name = alerts.file.substr(alerts.file.rfind('/') + 1);
    const std::string about = line.find(name) == std::string::npos ? ForTerminal(alerts.file) + ": " : "";
    const std::string whole = about + ForTerminal(line);
    if (alerts.file.empty() || alerts.written.insert(whole).second)
        std::fprintf(stderr, "%s\n", whole.c_str());
}

static AlertAnswer Show(Alert alert) {
    Alerts& alerts = State<Alerts>();
    alert.message = WithoutHidden(std::move(alert.message));
    for (std::string& button : alert.buttons) std::erase(button, '&'); // the marks of access keys
    if (alerts.answers.empty() && alerts.answerer)
        if (const auto answer = alerts.answerer(alert)) alerts.answers.push_back(*answer);
    const bool isQuestion = !alert.buttons[1].empty();
    if (alerts.answers.empty() && isQuestion)
        if (const int button = alerts.usualButtonFor(alert.message)) return {button, "", false};
    if (!alerts.answers.empty()) alert.isFailure = false;
    alerts.shown.push_back(alert);
    std::string line = OnOneLine(alert.message);
    for (const std::string& button : alert.buttons)
        if (!button.empty() && isQuestion) line += " [" + button + "]";
    const int usual = AreDialogsCanceled() ? CancelButtonOf(alert) : 1;
    const bool isAnswered = isQuestion && !alerts.answers.empty();
    if (isQuestion && !isAnswered) line += ": " + alert.buttons[usual - 1];
    if (!isAnswered && (!alert.isFailure || !alerts.answerer)) Write(line);

    if (alerts.answers.empty()) return {usual, "", false};
    const AlertAnswer answer = alerts.answers.front();
    alerts.answers.pop_front();
    return answer;
}

static AlertAnswer Show(const char* message, const char* button1, const char* button2, const char* button3) {
    return Show({message, {button1, button2, button3}, !*button2 && !*button3});
}

void ShowNotice(const char* message, const char* button) {
    Show({message, {button}});
}

int16_t ShowAlert(const char* message, const char* button1, const char* button2, const char* button3) {
    return int16_t(Show(message, button1, button2, button3).button);
}

namespace {
int16_t ShowAlertWithHelp(const char* message, const char* button1, const char* button2, const char* button3,
                          int32_t) {
    return ShowAlert(message, button1, button2, button3);
}

int16_t ShowAlertWithDontShowAgain(const char* message, const char* button1, const char* button2,
                                   const char* button3, int16_t* dontShow) {
    const AlertAnswer answer =
        State<Alerts>().areWarningsOff ? AlertAnswer{1, "", true} : Show(message, button1, button2, button3);
    if (answer.dontShowAgain) *dontShow = 1;
    return int16_t(answer.button);
}

struct StatusText {
    Status status;
    const char* reason;
};
constexpr StatusText kReasons[] = {
    {kOutOfMemory, "there is not enough memory"},
    {-34, "the disk is full"},
    {-36, "the disk reports an error"},
    {-38, "the file is not open"},
    {-39, "the file ends too early"},
    {-43, "the file could not be found"},
    {-45, "the file is locked"},
    {-47, "the file is busy"},
    {-48, "a file of that name exists already"},
    {-49, "the file is already open"},
    {-54, "there is no permission for it"},
    {-61, "the file may only be read"},
    {kBrushTooLarge, "a brush has 5000 pixels a side at most"},
};
} // namespace

void ReportError(Status status, const char* action, const char* reason) {
    if (status == kNoError || status == kUserCanceled) return;
    std::string message = "Could not " + std::string(action);
    const auto known = std::find_if(std::begin(kReasons), std::end(kReasons),
                                    [status](const StatusText& text) { return text.status == status; });
    if (reason && *reason) {
        message += " because " + std::string(reason);
    } else if (known != std::end(kReasons)) {
        message += " because " + std::string(known->reason);
    }
    ShowAlert((message + ".").c_str(), "OK", "", "");
}

bool CanModifyDocument(const char* action) {
    if (hostGlobals->currentDocument) return true;
    ReportError(kBadParameter, action, "no document is open");
    return false;
}

bool AskForText(const char* prompt, const char* okText, const char* cancelText, char* text, int32_t size,
                const char*) {
    const Alerts& alerts = State<Alerts>();
    const auto take = [&](const std::string& answer) {
        std::snprintf(text, size_t(size), "%s", CutName(answer, size_t(size) - 1).c_str());
    };
    const std::string* const given = TakeSetting({SettingOfQuestion(prompt), 0, "", text});
    if (given && alerts.answers.empty() && !alerts.answerer) {
        take(*given);
        return true;
    }
    const AlertAnswer answer = Show({prompt, {okText, cancelText}, false, true});
    if (answer.button != 1) return false;
    if (!answer.text.empty()) take(answer.text);
    return true;
}

static void ReportAssertion(const char* message, const char* source, int32_t line) {
    std::fprintf(stderr, "%s:%d: %s\n", source, line, message);
}

const std::vector<Alert>& ShownAlerts() {
    return State<Alerts>().shown;
}

void HideInAlerts(const std::string& text) {
    State<Alerts>().hidden.push_back(text);
}

AlertsAbout::AlertsAbout(const std::string& file)
    : before(std::exchange(State<Alerts>().file, WithoutHidden(file))) {}

AlertsAbout::~AlertsAbout() {
    State<Alerts>().file = before;
}

bool HasFailureBeenShown() {
    return std::ranges::any_of(ShownAlerts(), &Alert::isFailure);
}

void ForgetFailures() {
    for (Alert& alert : State<Alerts>().shown) alert.isFailure = false;
}

void ForgetAlerts() {
    Alerts& alerts = State<Alerts>();
    alerts.shown.clear();
    alerts.answers.clear();
    alerts.hidden.clear();
    alerts.written.clear();
}

void AnswerNextAlert(const AlertAnswer& answer) {
    State<Alerts>().answers.push_back(answer);
}

void SetAlertAnswerer(std::function<std::optional<AlertAnswer>(const Alert&)> answerer) {
    State<Alerts>().answerer = std::move(answerer);
}

void SetUsualAnswer(int (*buttonFor)(const std::string& question)) {
    State<Alerts>().usualButtonFor = buttonFor;
}

void CancelDialogs() {
    State<Alerts>().areDialogsCanceled = true;
}

void SwitchOffWarnings(bool isOff) {
    State<Alerts>().areWarningsOff = isOff;
}

bool AreDialogsCanceled() {
    return State<Alerts>().areDialogsCanceled;
}

void BuildAlerts(HostProcs& procs) {
    procs.ShowAlert = ShowAlert;
    procs.ShowAlertWithHelp = ShowAlertWithHelp;
    procs.ShowAlertWithDontShowAgain = ShowAlertWithDontShowAgain;
    procs.ShowNotice = ShowNotice;
    procs.ReportError = ReportError;
    procs.AskForText = AskForText;
    procs.CanModifyDocument = CanModifyDocument;
    procs.ReportAssertion = ReportAssertion;
    BuildProgress(procs);
    BuildStatusLine(procs);
    BuildCursors(procs);
}
