// Owners of file specifications, open files and files that are being written.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <memory>
#include <string>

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

// Writes a file that may be there already. Until the new one is whole and put in its place, and after
// whatever fails before, the earlier one is as it was.
//
//     FileDraft draft;
//     Status status = draft.Open(target);
//     if (!status) status = Write(draft.File()); // or by its name, draft.Spec()
//     if (!status) status = draft.PutInPlace();
class FileDraft {
public:
    FileDraft() = default;
    FileDraft(const FileDraft&) = delete;
    FileDraft& operator=(const FileDraft&) = delete;
    ~FileDraft() { Discard(); }

    Status Open(const FileSpec* target) {
        Discard();
        path.resize(4096);
        FileSpec* made = nullptr;
        Status status = FileSystem().GetFileSpecPath(target, path.data(), int32_t(path.size()));
        if (!status) status = FileSystem().NewTempFileSpec(target, &made);
        if (status) return status;
        spec.reset(made);
        HostFile* opened = nullptr;
        status = FileSystem().OpenHostFile(made, kReadFile | kWriteFile, &opened);
        file.reset(opened);
        return status;
    }

    HostFile* File() const { return file.get(); }
    const FileSpec* Spec() const { return spec.get(); }

    Status PutInPlace() {
        Status status = FileSystem().CloseHostFile(file.release());
        if (!status) status = FileSystem().ReplaceHostFile(spec.get(), path.c_str());
        Discard();
        return status;
    }

    void Discard() {
        file.reset();
        if (spec) FileSystem().DeleteHostFile(spec.get()); // it is gone when it is in its place
        spec.reset();
    }

private:
    FileSpecOwner spec;
    HostFileOwner file;
    std::string path; // of the target
};
