// A file that is written in a folder of its own, and is put in its place when all went well: modules may
// remove what was there before they know whether they can write.
#pragma once

#include "Platform/Host/Ground/Files/EarlierFiles.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>

class StagedFile {
public:
    // A target that is a device or a pipe has no ending that says what to write; the name has it then.
    explicit StagedFile(const std::string& path, const std::string& name = "");
    ~StagedFile();
    StagedFile(const StagedFile&) = delete;
    StagedFile& operator=(const StagedFile&) = delete;

    std::string Path() const { return folder / name; }
    void PutInPlace(); // with the files and folders that were written beside it: all or none

private:
    struct Room;
    bool TakeRoom(const std::filesystem::path& place);
    bool IsFile() const; // else a device, a pipe or standard output
    bool IsAlone() const;

    std::filesystem::path target, name;
    std::shared_ptr<Room> room;
    std::filesystem::path folder;
    std::optional<StandInFolder> standIn; // while that is beside the target, and not among temporary files
};

// Why no file can be written there, whatever it holds, as a Failure.
void CheckPlace(const std::string& path);

// For a file that is written at once: the function answers whether it could, and leaves errno.
void WriteStaged(const std::string& path, const std::function<bool(const std::string& path)>& write);
