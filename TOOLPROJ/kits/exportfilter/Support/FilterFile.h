// A file that a filter reads or writes through the host. Failures are pushed as errors, with the path.
//
// Writing: Create, Write..., Close. A file that exists keeps its contents until Close has succeeded; one that
// is never closed leaves nothing behind.
#pragma once

#include "Core/API/Files.h"
#include "TOOLPROJ/kits/exportfilter/Support/TextOutput.h"

#include <memory>

class FileDraft;

struct FileSpecDeleter {
    void operator()(FileSpec* spec) const;
};
using OwnedFileSpec = std::unique_ptr<FileSpec, FileSpecDeleter>;

// Null when the host takes no such path.
OwnedFileSpec FileSpecOfPath(const char* path);

struct PathParts {
    std::string folder;    // ends with a separator, unless it is empty
    std::string name;      // without its extension
    std::string extension; // with its point
};

class FilterFile : public TextOutput {
public:
    explicit FilterFile(const FileSpec* file); // is copied
    explicit FilterFile(const char* path) : FilterFile(FileSpecOfPath(path)) {}
    explicit FilterFile(OwnedFileSpec file);
    FilterFile(const FilterFile&) = delete;
    ~FilterFile() override;

    FileSpec* Reference() const { return spec.get(); }
    std::string GetFileSpecName(bool withFolder = true) const;
    PathParts SplitPath() const;

    // Names another file of the same folder.
    bool ComposeFileSpecPath(const std::string& name, bool keepsExtension);

    bool Create(bool asksBeforeReplacing);
    bool HasFailed() const { return hasFailed; } // a write since Create
    bool Close();

    // Ends the reading or writing; what was written is given up.
    void Abandon();
    bool DeleteFileSpecFile();

    bool OpenRead();
    int32_t Size() const;
    bool SeekTo(int32_t offset);

    // Answers the bytes that were read: fewer at the end of the file, none after a failure.
    int32_t Read(void* bytes, int32_t count);

private:
    void Drain() override;
    bool Fail(int32_t error) const;

    OwnedFileSpec spec;
    HostFile* input = nullptr;
    std::unique_ptr<FileDraft> output; // while the file is written
    bool hasFailed = false;
};
