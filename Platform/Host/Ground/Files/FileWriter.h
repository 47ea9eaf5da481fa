// Writes a file so that nobody ever finds it half written: the bytes go to a draft, which takes its place at
// the end (Overwriting.h).
#pragma once

#include "Core/API/Types.h"

#include <cstdio>
#include <string>

class FileWriter {
public:
    FileWriter() = default;
    ~FileWriter() { Discard(); }
    FileWriter(const FileWriter&) = delete;
    FileWriter& operator=(const FileWriter&) = delete;

    Status Open(const std::string& path);

    // After a failure all further writes fail too, and so does Finish.
    Status Write(const void* bytes, size_t count);

    // The file is in place when this answers 0; otherwise what was there before still is.
    Status Finish();
    void Discard();

private:
    std::string target, draft;
    std::FILE* file = nullptr;
    Status failure = kNoError;
};
