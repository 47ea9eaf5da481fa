// The file that an export writes into. An earlier file stays as it is until the new one is complete.
#pragma once

#include "Core/API/Files.h"

class OutputFile {
public:
    explicit OutputFile(const FileSpec* target) : target(target) {}
    ~OutputFile() { Discard(); }
    OutputFile(const OutputFile&) = delete;
    OutputFile& operator=(const OutputFile&) = delete;

    Status Open();
    HostFile* Get() const { return file; }

    // Puts the finished file in its place. After a failure nothing has changed.
    Status Finish();

private:
    Status CopyToTarget();
    void Discard();

    const FileSpec* target;
    FileSpec* resolved = nullptr; // what a link leads to
    FileSpec* temporary = nullptr;
    HostFile* file = nullptr;
    bool isBeside = false; // the temporary file can take the target's place
};
