// Alerts, status line and progress displays, the wait cursor.
//
// Texts end with a zero and are copied. Long work calls one of the progress displays and asks now and then
// whether the user wants to stop; a stop becomes kUserCanceled, which is never reported as an error.
//
// An alert with one button tells of a failure, one with more asks a question. What only informs is a notice.
// The command line depends on it: after a failure it writes nothing and ends with status 1.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// The places of the status line.
enum HelpArea : int32_t {
    kHelpLine = 1, // help of a menu command, name of a tool
    kSecondLine = 2,
    kToolPrompt = 3, // what the chosen tool expects next
};

// What host->GetPlaybackMode answers. Export dialogs are not shown while a stored script is replayed.
constexpr int32_t kPlaybackOff = 0;
constexpr int32_t kPlaybackSilent = 1; // no dialogs: defaults apply
constexpr int32_t kPlaybackScript = 2; // options come from the script

// The status display runs from start to end.
struct StatusProgress {
    double start, end;
    double step;
    int32_t canCancel;
    int32_t unused28;
    char* text; // 128 bytes of the caller's that hold the status text, or null
};

struct AlertProcs {
    // Shows a message with up to three buttons and answers the number of the one pressed, from 1. The texts
    // end with a zero; an empty one leaves its button out.
    int16_t (*ShowAlert)(const char* message, const char* button1, const char* button2, const char* button3);

    // The same with the number of a help text.
    int16_t (*ShowAlertWithHelp)(const char* message, const char* button1, const char* button2,
                                 const char* button3, int32_t helpId);

    // The same with a check box "Don't show again"; *dontShow is set to 1 when the user checks it.
    int16_t (*ShowAlertWithDontShowAgain)(const char* message, const char* button1, const char* button2,
                                          const char* button3, int16_t* dontShow);

    // Tells something after which the work goes on or has been done: what was left out, a count, a warning.
    void (*ShowNotice)(const char* message, const char* button);

    // Tells that an action ("save the file") failed and why. The reason is the status's own text unless one
    // is given. Nothing is shown for kNoError and kUserCanceled.
    void (*ReportError)(Status status, const char* action, const char* reason);

    // Asks for a text of at most size - 1 characters, which starts with what the buffer holds. False:
    // cancelled.
    bool (*AskForText)(const char* prompt, const char* okText, const char* cancelText, char* text,
                       int32_t size, const char* title);

    // Whether the current document may be changed; otherwise the user is told that the action can't be done.
    bool (*CanModifyDocument)(const char* action);

    // Writes down a broken assumption; the work goes on.
    void (*ReportAssertion)(const char* message, const char* source, int32_t line);

    int32_t (*GetPlaybackMode)();

    // Whether questions are left out, as in a script: then defaults apply.
    bool (*IsDialogSuppressed)();

    // A progress display of a number of steps. AdvanceProgressBy answers true when the user wants to stop.
    void (*BeginProgress)(const char* text, double steps);
    void (*SetProgressText)(const char* text);
    void (*StepProgress)();
    bool (*AdvanceProgressBy)(double steps);
    void (*EndProgress)();

    // Whether the user wants to stop, whatever display is open.
    bool (*IsUserCancel)();

    // Shows a text in an area of the status line; an empty one clears it.
    void (*ShowHelpText)(const char* text, int32_t area);

    // In help mode a click explains instead of acting: then the text is shown and the answer is true.
    bool (*HandleHelpMode)(const char* text);

    // Write lengths and points in the document's units, for the status line. False when the text doesn't fit.
    bool (*FormatStatusDistance)(Fixed distance, char* text, int32_t size);
    bool (*FormatStatusPoint)(const ZVFixedPoint* point, char* text, int32_t size);

    // The host's short labels: 17 angle, 30 radius, 31 centre; and the separators 12 and 30.
    bool (*GetStatusLabelText)(int32_t label, char* text, int32_t size);
    bool (*GetStatusSeparator)(int32_t separator, char* text, int32_t size);

    // Shows a document point in the coordinate display and on the rulers; horizontal first.
    void (*ShowPointerPosition)(Fixed h, Fixed v);

    // The wait cursor; the two calls nest. Spin turns it on once for each object or row of long work.
    void (*BeginWaitCursor)();
    void (*EndWaitCursor)();
    void (*SpinWaitCursor)();

    // The standard arrow, one of the host's cursors, or one of a module's resources.
    void (*SetStandardCursor)();
    void (*SetCursorShape)(int32_t shape);
    void (*SetModuleCursor)(HINSTANCE module, int32_t id);
    void (*HideCursorWhileTyping)();
};

// "KTR ZV Status Suite" version 1: the progress display in the status line. Texts and progress may also be
// set while no display is open.
struct StatusSuite {
    void (*BeginStatusText)(const char* text); // a display from 0 to 100 with a text
    void (*SetStatusText)(const char* text);
    void (*unused2[14])();
    void (*BeginStatusProgress)(StatusProgress* progress);
    void (*unused17[4])();
    void (*SetStatusProgress)(double done, double total);
    void (*EndStatusProgress)();
    void (*unused23)();
    bool (*IsStatusCancelled)();
    void (*AcknowledgeStatusCancel)(); // forgets that the user wanted to stop
};

// "KT Progress Suite" version 1: a progress window with a button to cancel.
struct ProgressSuite {
    void (*OpenProgressWindow)(const char* title);
    void (*SetProgressTitle)(const char* title);
    void (*ShowProgress)();
    void (*HideProgress)();
    void (*UpdateProgress)(int32_t done, int32_t total);
    bool (*IsProgressCancelled)();
};

struct AlertGlobals {};
