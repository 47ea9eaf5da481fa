#pragma once

#include "TOOLPROJ/psdx/Paths.h"

// What is to be written; all of it stays the caller's.
struct WriteWorkRecord {
    ImageRef image;
    ImageRef mask = nullptr;
    ObjectRef pathObject = kNoObject;
    FixedRect rectangle{}; // where the image lies, for the path
};

// Where it goes; without a file the user is asked for one.
struct ExportTarget {
    const FileSpec* exportFileSpec = nullptr;
    int32_t exportFileValue = 0;
};

// No file was chosen, or the user has been told of the failure.
constexpr Status kNothingWritten = 1;

Status WritePhotoshopImage(const WriteWorkRecord& work, const ExportTarget& target);
