// File specifications, folders, host files and the file dialogs.
//
// A file specification names one file, which needn't exist. Whoever made it, or got it from a dialog, frees
// it with DisposeFileSpec; the file itself stays. Host files are opened from a specification and always
// closed. Paths have slashes; those given to the host may have backslashes and a drive letter too.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

struct FileSpec;
struct HostFile;
struct FileList; // owns its specifications

constexpr Status kDiskFull = -34;
constexpr Status kFileError = -36; // any other failure of the system
constexpr Status kBadFileName = -37;
constexpr Status kFileNotFound = -43;
constexpr Status kFileExists = -48;
constexpr Status kNoPermission = -54;
constexpr Status kFolderNotFound = -120;

// Permissions of OpenHostFile; other bits that callers pass mean nothing.
constexpr int32_t kReadFile = 1;
constexpr int32_t kWriteFile = 2;

// Flags of CreateHostFile.
constexpr int32_t kKeepExistingFile = 0x2000; // an existing file is a failure: kFileExists
constexpr int32_t kReplaceFile = 0x4000;      // an existing file becomes empty

// Modes of SeekHostFile.
constexpr int32_t kFromStart = 1;
constexpr int32_t kFromEnd = 2;
constexpr int32_t kFromPosition = 4;

// What a file dialog is to offer. The filter text holds descriptions and patterns in turn, each ended by a
// zero byte, the last by two.
struct SaveFileDialogRecord {
    HWND owner;
    const char* extension; // added to a name without one; with its dot
    const char* filter;
    const char* title;
    const char* name; // suggested, may be null
    OwnerCode type, creator;
    int32_t creation; // out: what CreateOutputFile wants to know
    uint8_t unused;   // callers set 1
};
struct OpenFileDialogRecord {
    HWND owner;
    const char* extension; // patterns, separated by semicolons
    const char* filter;
    OwnerCode types[3];
    const char* title;
    const char* folder;   // where to start, may be null
    uint8_t unused;       // callers set 1
    int16_t chosenFilter; // out: from 1
};

// "KTR ZV File System Suite", also hostServices->files.
struct FileSystemSuite {
    // A specification that names no file yet, and a copy of one.
    Status (*NewFileSpec)(FileSpec** spec);
    Status (*DuplicateFileSpec)(const FileSpec* spec, FileSpec** copy);
    void (*DisposeFileSpec)(FileSpec* spec);

    Status (*SetFileSpecPath)(FileSpec* spec, const char* path);
    Status (*UpdateFileSpec)(FileSpec* spec, int32_t unused1, int32_t unused2); // after its path was set

    // The whole path and the name alone, zero-terminated. kBadFileName when there is no room for it.
    Status (*GetFileSpecPath)(const FileSpec* spec, char* path, int32_t size);
    Status (*GetFileSpecName)(const FileSpec* spec, char* name, int32_t size);

    // Splits the path: the folder ends with a slash, the extension has its dot. Each out text has room for
    // 260 characters or is null.
    Status (*SplitFileSpecPath)(const FileSpec* spec, char* folder, char* name, char* extension);

    bool (*IsFullPathSpec)(const FileSpec* spec); // names a folder too
    bool (*IsLocalFileSpec)(const FileSpec* spec);

    // Whether a specification names a file itself, not a link to one; and the file that a link leads to, as
    // a specification of the caller's. The last argument is 0.
    bool (*IsResolvedFileSpec)(const FileSpec* spec);
    Status (*ResolveFileSpecLink)(const FileSpec* spec, FileSpec** file, int32_t unused);

    // Whether the file exists; when not, `reason` says why (it may be null).
    bool (*FileSpecExists)(const FileSpec* spec, Status* reason);
    int32_t (*GetFileSpecSize)(const FileSpec* spec); // in bytes, 0 without a file

    // Whether an existing file may be replaced by way of a temporary one beside it.
    bool (*TestFileSpec)(const FileSpec* spec);

    // A name for a temporary file, which ends with `name` unless that is null. And an empty file that is to
    // take another one's place by ReplaceHostFile; it fails when that one may not be written.
    Status (*NewTemporaryFileSpec)(const char* name, FileSpec** spec);
    Status (*NewTempFileSpec)(const FileSpec* beside, FileSpec** spec);

    // The type and creator that the file has on a Macintosh.
    Status (*SetFileTypeCreator)(const FileSpec* spec, OwnerCode creator, OwnerCode type);

    Status (*CreateHostFile)(const FileSpec* spec, int32_t flags);
    Status (*CreateFolderSpec)(const FileSpec* spec); // kFileExists when it is there
    Status (*DeleteHostFile)(const FileSpec* spec);

    // Moves a finished file to a path, over a file that is there; `finished` stays as it is.
    Status (*ReplaceHostFile)(const FileSpec* finished, const char* path);

    // The procedure, which may be null, hears how far it is and stops the copy with a value other than 0.
    Status (*CopyHostFile)(const FileSpec* source, const FileSpec* copy,
                           int16_t (*progress)(int32_t done, int32_t total), int32_t unused);
    Status (*CopyToTemporaryFile)(const FileSpec* source, FileSpec** copy);

    // Opens an existing file without changing it.
    Status (*OpenHostFile)(const FileSpec* spec, int32_t permission, HostFile** file);
    Status (*CloseHostFile)(HostFile* file);

    // `count` is set to the bytes that were moved. Fewer than asked for are kEndOfFile or another failure. A
    // write that fails leaves the file as it was.
    Status (*ReadHostFile)(HostFile* file, int32_t* count, void* bytes);
    Status (*WriteHostFile)(HostFile* file, int32_t* count, const void* bytes);

    Status (*SeekHostFile)(HostFile* file, int32_t mode, int32_t offset, int32_t* position); // may be null
    Status (*GetHostFilePosition)(HostFile* file, int32_t* position);
    Status (*GetHostFileSize)(HostFile* file, int32_t* size);
    Status (*SetHostFileLength)(HostFile* file, int32_t size);

    // The system's own number for an open file; both share one position.
    int32_t (*GetHostFileHandle)(HostFile* file);

    // Lists of files, numbered from 1.
    Status (*NewFileList)(FileList** list);
    void (*DisposeFileList)(FileList* list);
    int32_t (*CountFileList)(const FileList* list);
    FileSpec* (*GetNthFileListSpec)(const FileList* list, int32_t number);

    // The file dialogs. Any answer but 0 means that no file was chosen, and no specification comes back:
    // kUserCanceled when that is what the user wanted.
    Status (*RunSaveFileDialog)(SaveFileDialogRecord* record, FileSpec** spec);
    Status (*RunOpenFileDialog)(OpenFileDialogRecord* record, FileSpec** spec);

    // Several files, added to the list. The last one also has a check box, whose value `option` holds.
    Status (*RunOpenFilesDialog)(HWND owner, FileList* list, const char* extension, const char* filter,
                                 int32_t unused, int32_t* chosenFilter, const char* title);
    Status (*RunOpenFilesDialogWithOption)(HWND owner, FileList* list, const char* extension,
                                           const char* filter, int32_t unused, int32_t* chosenFilter,
                                           const char* title, uint8_t* option);
};

struct FileProcs {
    // The application's folder; its path ends with a slash.
    Status (*GetApplicationFolder)(char* folder, int32_t size);

    // Folders of the host's own data files, of the shipped dictionary and of the user's; no slash at the end.
    // Room for 260 characters.
    void (*GetHostDataFolder)(char* folder);
    bool (*GetMainDictionaryFolder)(char* folder, int32_t size);
    bool (*GetUserDictionaryFolder)(char* folder, int32_t size);

    // Shows how far the copy of a file is.
    void (*NotifyFileCopy)(int32_t total, int32_t done);

    // After kDiskFull: whether the user has made room, so that the write is worth another try.
    bool (*DiskFullRetry)(int32_t count, HostFile* file);

    // An open dialog that the caller adds to: the hook gets the dialog's window messages. True when a file
    // was chosen; its path is in `path`, which has room for 260 characters.
    bool (*RunOpenFileDialog)(void* unused, const char* folder, char* path, const char* title,
                              const char* filter,
                              UINT (*hook)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam));
};

struct FileGlobals {};
