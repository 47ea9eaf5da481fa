// Long work of a command: what the user sees of it, and whether he wants it to stop.
#pragma once

#include "Platform/Host/Ground/Tables.h"

#include <string>

class Progress {
public:
    explicit Progress(const std::string& text) { host->BeginProgress(text.c_str(), 1); }
    ~Progress() { host->EndProgress(); }
    Progress(const Progress&) = delete;
    Progress& operator=(const Progress&) = delete;

    // Takes the part that is done, 0 to 1. False when the user wants to stop.
    bool Show(double part) {
        const double step = part - shown;
        shown = part;
        return !host->AdvanceProgressBy(step);
    }

private:
    double shown = 0;
};
