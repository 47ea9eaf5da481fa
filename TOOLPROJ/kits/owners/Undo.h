// Undo brackets that are always closed.
//
//     UndoableChange change(undoText, redoText);
//     if (change.Refusal()) return change.Refusal();
//     if (const Status status = FirstStep()) return status; // what was done is taken back
//     return change.End(LastStep());
#pragma once

#include "Core/API/ZVTOOL.h"

#include <utility>

// A change that is taken back unless it is ended with status 0.
class [[nodiscard]] UndoableChange {
public:
    UndoableChange() : refusal(host->BeginUndoableChange()), isOpen(refusal == kNoError) {}
    UndoableChange(const char* undoText, const char* redoText) : UndoableChange() {
        if (isOpen) host->SetUndoTexts(undoText, redoText);
    }
    UndoableChange(const UndoableChange&) = delete;
    UndoableChange& operator=(const UndoableChange&) = delete;
    ~UndoableChange() { End(kUserCanceled); }

    // Why nothing may be changed now; 0 when the change was opened.
    Status Refusal() const { return refusal; }

    // Answers the status.
    Status End(Status status = kNoError) {
        return std::exchange(isOpen, false) ? host->EndUndoableChange(status) : status;
    }

private:
    Status refusal;
    bool isOpen;
};

// Entries that are recorded meanwhile are undone together.
struct [[nodiscard]] UndoGroup {
    UndoGroup() { host->BeginUndoGroup(); }
    UndoGroup(const UndoGroup&) = delete;
    UndoGroup& operator=(const UndoGroup&) = delete;
    ~UndoGroup() { host->EndUndoGroup(); }
};

// Nothing is recorded meanwhile.
struct [[nodiscard]] QuietChange {
    QuietChange() { host->BeginQuietChange(); }
    QuietChange(const QuietChange&) = delete;
    QuietChange& operator=(const QuietChange&) = delete;
    ~QuietChange() { host->EndQuietChange(); }
};
