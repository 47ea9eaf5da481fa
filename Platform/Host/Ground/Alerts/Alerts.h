// The user's side of alerts and progress displays, and the parts that BuildAlerts puts together.
#pragma once

#include "Core/API/Alerts.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct Alert {
    std::string message;
    std::string buttons[3]; // an empty one isn't there
    bool isFailure = false; // neither a notice nor a question, and no answer was waiting for it
    bool asksForText = false;
};

// All alerts that were shown since the host started. They are also written to the error output.
const std::vector<Alert>& ShownAlerts();

// In UTF-8. Texts hold names that files give, and a terminal obeys control characters: they become question
// marks.
std::string ForTerminal(const std::string& hostText);

// Leaves a text out of the coming ones, such as a folder that the user knows nothing of.
void HideInAlerts(const std::string& text);

// While this lives, alerts speak of a file: what is written names it, and says the same of it only once.
class AlertsAbout {
public:
    explicit AlertsAbout(const std::string& file);
    ~AlertsAbout();
    AlertsAbout(const AlertsAbout&) = delete;
    AlertsAbout& operator=(const AlertsAbout&) = delete;

private:
    const std::string before;
};

// Whether one of them told of a failure.
bool HasFailureBeenShown();
void ForgetFailures(); // new work begins

// As if none had been shown, nor an answer given for one.
void ForgetAlerts();

// The next alert without an answer yet gets this button pressed, counted from 1, the text typed, and its
// check box checked. Alerts without an answer get their first button.
struct AlertAnswer {
    int button = 1;
    std::string text;
    bool dontShowAgain = false;
};
void AnswerNextAlert(const AlertAnswer& answer);
int CancelButtonOf(const Alert& alert); // the first one where none cancels

// Asked for alerts that find no such answer; without one of its own they go on as said above. It is
// left to tell the user of failures.
void SetAlertAnswerer(std::function<std::optional<AlertAnswer>(const Alert& alert)> answerer);

// Presses a button in questions that nobody answers; 0 leaves them to what is said above.
void SetUsualAnswer(int (*buttonFor)(const std::string& question));

// Warnings that the user may switch off are, as long as this says so.
void SwitchOffWarnings(bool isOff);

// The user cancels whatever asks him something, alerts and dialogs, unless it has an answer.
void CancelDialogs();
bool AreDialogsCanceled();

// The user wants long work to stop. The first may be called by a signal handler; the second lets so many
// questions whether to stop pass first.
void AskToStop();
void AskToStopAfter(int questions);

// The work is done: the wait cursor goes that was only turned on, which nobody ends.
void LeaveWaitCursor();

// Operations that modules get too: Core/API/Alerts.h tells what they do.
int16_t ShowAlert(const char* message, const char* button1, const char* button2, const char* button3);
void ReportError(Status status, const char* action, const char* reason);
bool CanModifyDocument(const char* action);
bool AskForText(const char* prompt, const char* okText, const char* cancelText, char* text, int32_t size,
                const char* title);
void SetModuleCursor(HINSTANCE module, int32_t id);
void SetStandardCursor();
void SetCursorShape(int32_t shape);
bool AdvanceProgressBy(double steps);
void SetStatusProgress(double done, double total);
void BeginProgress(const char* text, double steps);
void EndProgress();
void ShowNotice(const char* message, const char* button);
bool IsUserCancel();

void BuildProgress(AlertProcs& procs);
void BuildCursors(AlertProcs& procs);
