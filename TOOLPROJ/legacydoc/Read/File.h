#pragma once

#include "TOOLPROJ/legacydoc/Format/DocState.h"
#include "TOOLPROJ/legacydoc/Module/Progress.h"

struct FileProblem {
    bool notRecognised = false; // it is a file of another kind
    Status status = kNoError;
    std::string message;
};

// Reads header, document record and all sections; none when that went well. Counts and sizes have been held
// against their tables then, the numbers and data of objects not yet.
std::optional<FileProblem> ReadLegacyFile(CInputPipe& file, int32_t fileLength, LegacyDocState& state,
                                          ObjectProgress& progress);
