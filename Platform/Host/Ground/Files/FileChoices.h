// What the user answers to the file dialogs, in the order in which they will open: a test or the command line
// puts the answers here before. Without one a dialog is cancelled.
//
//     State<FileChoices>().answers.push_back({{"picture.tif"}});
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

struct FileChoice {
    std::vector<std::string> paths;
    int16_t filter = 0;  // the file type that is picked, counted from 1; 0 for that of the file's name
    bool option = false; // the dialog's check box, where it has one
};

struct FileChoices {
    std::deque<FileChoice> answers;
    bool areMissing = false;                                           // a dialog found none
    std::string title;                                                 // of the first such dialog
    std::function<std::optional<FileChoice>(bool isWritten)> answerer; // asked when no answer waits
};
