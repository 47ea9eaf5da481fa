// A file that is written in a folder of its own beside its place, and is put there when all went well:
// modules may remove what was there before they know whether they can write.
#pragma once

#include <filesystem>
#include <string>

class StagedFile {
public:
    explicit StagedFile(const std::string& path);
    ~StagedFile();
    StagedFile(const StagedFile&) = delete;
    StagedFile& operator=(const StagedFile&) = delete;

    std::string Path() const { return folder.empty() ? target : folder / target.filename(); }
    void PutInPlace(); // with the files and folders that were written beside it: all or none

private:
    std::filesystem::path target;
    std::filesystem::path folder; // empty when none can be made: then the file is written at its place
};
