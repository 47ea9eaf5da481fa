// What `convert` and `filter` read and write: one file, or many that go into a folder.
#pragma once

#include "Program/Program.h"

#include <functional>

struct FileJob {
    std::string input, target;
};

// Whether a name that is to be written stands for a folder, which may not be there yet.
bool MeansFolder(const std::string& name);

// What the work on a file may leave in the application, beside the document and what its dialogs remember.
enum class Traces { kNone, kAny };

// Takes the names as the user gave them, the target last, and does the work for each input. All names are
// checked before any work. Several files are shared by processes, and none sees what another one left behind;
// one that fails is named, and the others are written.
void DoEach(const Words& files, const std::function<void(const FileJob& job)>& work,
            Traces traces = Traces::kNone);
