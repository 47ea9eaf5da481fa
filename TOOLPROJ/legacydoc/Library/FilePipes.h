// Files of the host, and the pipes over them.
#pragma once

#include "TOOLPROJ/kits/owners/Files.h"
#include "TOOLPROJ/legacydoc/Library/Pipes.h"

#include <memory>

class CFile : public CObject {
public:
    virtual Status Read(void* bytes, int32_t count) = 0; // null skips the bytes
    virtual Status Write(const void* bytes, int32_t count) = 0;
    virtual Status Close() = 0;
};

class CDiskFile final : public CFile {
public:
    ~CDiskFile() override { Close(); }

    // For writing: the file is made when it isn't there, and begins empty.
    Status IDiskFile(const FileSpec* spec);
    Status IDiskFileRead(const FileSpec* spec);
    Status IGetEOF(int32_t* length);

    Status Read(void* bytes, int32_t count) override;
    Status Write(const void* bytes, int32_t count) override;
    Status Close() override;

private:
    HostFile* file = nullptr;
};

class CFileInputPipe : public CInputPipe {
public:
    Status IFileInputPipe(const FileSpec* spec);
    Status IFileInputPipeExt(const FileSpec* spec, int32_t* length);

protected:
    Status ReadData(void* bytes, int32_t count) override { return file->Read(bytes, count); }

private:
    std::unique_ptr<CDiskFile> file;
};

// IFileOutputPipe, the writes, Close, and then Finish or Cancel. Only Finish replaces a file that exists.
class CFileOutputPipe : public COutputPipe {
public:
    Status IFileOutputPipe(const FileSpec* spec);
    Status Close() override { return file ? file->Close() : kNoError; }
    Status Finish() { return draft.PutInPlace(); }
    void Cancel() { draft.Discard(); }

protected:
    Status WriteData(const void* bytes, int32_t count) override { return file->Write(bytes, count); }

private:
    FileDraft draft;
    std::unique_ptr<CDiskFile> file;
};
