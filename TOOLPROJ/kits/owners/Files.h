// Owners of file specifications and open files.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <memory>

inline const FileSystemSuite& FileSystem() {
    return *hostGlobals->hostServices->files;
}

struct FileGiver {
    void operator()(FileSpec* spec) const { FileSystem().DisposeFileSpec(spec); }
    void operator()(FileList* list) const { FileSystem().DisposeFileList(list); }
    void operator()(HostFile* file) const { FileSystem().CloseHostFile(file); }
};
using FileSpecOwner = std::unique_ptr<FileSpec, FileGiver>;
using FileListOwner = std::unique_ptr<FileList, FileGiver>;
using HostFileOwner = std::unique_ptr<HostFile, FileGiver>;

inline Status MakeFileSpec(const char* path, FileSpecOwner& spec) {
    FileSpec* made = nullptr;
    if (const Status status = FileSystem().NewFileSpec(&made)) return status;
    spec.reset(made);
    return FileSystem().SetFileSpecPath(made, path);
}
