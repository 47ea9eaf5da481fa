// Registering file formats; the requests with which the host has a module read or write a file.
//
// At kMsgInstall a module fills a FileFormatRecord for each of its formats and registers it. When the user
// opens, imports or saves a file of the format, its owner gets kMsgImportFile or kMsgExportFile and answers
// in the request's record.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

struct FileSpec;

// A file format of a module. The texts are zero-terminated.
struct FileFormatRecord {
    OwnerCode owner;
    int16_t hasPattern; // 1 or 2 when filePattern is set
    char filePattern[34];
    int32_t row; // the owner's own number of the format; comes back in the requests
    char displayName[64];
    char secondName[32]; // of a library that it needs and that is missing
    char extension[8];   // without the dot
    int32_t kind;        // 1 document or picture, 2 pages for others to read, 3 presentation
    uint32_t flags;      // kFormat...
    uint8_t hasOptions;
    char options[515]; // defaults for scripted exports: "reso=72, anti=yes"
};
static_assert(sizeof(FileFormatRecord) == 672 && offsetof(FileFormatRecord, displayName) == 44 &&
              offsetof(FileFormatRecord, extension) == 140 && offsetof(FileFormatRecord, options) == 157);

constexpr uint32_t kFormatHasPreview = 0x4;  // the owner draws previews: kMsgDrawFilePreview
constexpr uint32_t kFormatIsReadToo = 0x400; // registered for writing, the format is read by its owner too

// What of the document an export takes.
constexpr int32_t kExportPage = 12; // the document's pages, or the current one where the format holds one
constexpr int32_t kExportSelection = 13;
constexpr int32_t kExportLayers = 14; // those listed
constexpr int32_t kExportCurrentPage = 16;

// The result codes of the requests.
constexpr int32_t kFileDone = 0;
constexpr int32_t kFileNotRecognised = 1;
constexpr int32_t kFileCanceled = 2;
constexpr int32_t kFileFailed = -1;
constexpr int32_t kFileNotFinished = -2; // the export failed after it had begun the file
constexpr int32_t kFileNotBegun = -3;

// Where an import puts what it reads: the high half of ImportFileParams.mode.
constexpr int16_t kImportAsDocument = 1;
constexpr int16_t kImportIntoDocument = 2;

constexpr uint32_t kMsgFileModuleQuery = 0x29000001; // params: a byte, 10 when the module handles files

// Read a file.
constexpr uint32_t kMsgImportFile = 0x29000002;
struct ImportFileParams {
    int32_t reserved[2];
    FileSpec* file;
    int32_t result; // out: kFile...
    int32_t row;    // the format, as the record counts; 0 lets a module of many formats find out
    int32_t mode;
    DocumentRef document;    // the target when the mode says so
    DocumentRef newDocument; // out, when the module made one
    int16_t status;          // out: the error behind kFileFailed
    char message[512];       // out: shown with kFileFailed

    int16_t ImportMode() const { return int16_t(mode >> 16); }
};

// Write a file. The caller answers failures with `message`, when the module gave one.
constexpr uint32_t kMsgExportFile = 0x29000003;
struct ExportFileParams {
    int32_t reserved[2];
    FileSpec* file;
    int32_t result; // out: kFile...
    int32_t row;
    int32_t scope;         // kExport...
    Block<int32_t> layers; // a count, then the layers
    uint8_t option;
    int16_t status; // out
    char message[512];
    int32_t keepContents; // the file exists and keeps what it holds besides
};

constexpr uint32_t kMsgCanExport = 0x29000004; // params: a byte, 1 when there is something to write

// Draw what a file holds, for the open dialog.
constexpr uint32_t kMsgDrawFilePreview = 0x29000005;
struct FilePreviewParams {
    FileSpec* file;
    int32_t row;
    HDC context;
    ShortRect area;
    uint8_t drawn; // out
};

// A scripted export, without dialogs.
constexpr uint32_t kMsgExportToFile = 266;
struct ExportScript {
    char path[268];
    int16_t row;
    int32_t optionsLength; // 0 when there are none
    char options[512];     // only as much of it as the length says
};
static_assert(offsetof(ExportScript, options) == 276);
struct ExportToFileParams {
    int32_t reserved;
    int32_t kind; // 2
    int32_t done; // out
    int32_t result;
    ExportScript* script;
};

// Another module asks an exporter to write the document or the current page.
constexpr uint32_t kMsgExportForTool = 0xb000038;
struct ExportForToolParams {
    FileSpec* file;
    int32_t scope; // kExportPage or kExportCurrentPage
    int32_t reserved[2];
    void* options; // the exporter's own record, or null
};

// Which of a module's formats reads or writes a kind of file; sent between modules.
constexpr uint32_t kMsgQueryFileFormat = 269;
struct FileFormatQuery {
    int32_t kind;      // 1 EPS, 2 TIFF
    int32_t direction; // 1 reading, 2 writing
    int32_t row;       // out: 0 when there is none
};

// Requests between modules for single images. Images that come back belong to the asker.
constexpr uint32_t kMsgWriteFileDirect = 0x32000001;
struct WriteImageParams {
    FileSpec* file;
    ImageRef image;
    int32_t keepContents;
    int32_t row;
};
constexpr uint32_t kMsgReadFileDirect = 0x32000002;
struct ReadImageParams {
    FileSpec* file;
    ImageRef image; // out
    int32_t row;
};

constexpr uint32_t kMsgReadTiffImage = 0x2900000b;
struct ReadTiffParams {
    FileSpec* file;
    ImageRef image;          // out
    int32_t result;          // out: 0 or -1
    int16_t status;          // out: 1 when the image is larger than the limit
    const ShortPoint* limit; // rows and columns, or null
};

struct HostFile;

constexpr uint32_t kMsgWriteTiffImage = 0x2900000d; // appends to an open file
struct WriteTiffParams {
    HostFile* file;
    int32_t result; // out: 0 or -1
    ImageRef image;
    int16_t status; // out
    uint8_t compress;
};

constexpr uint32_t kMsgReadTiffRange = 0x2900000e; // an image inside another file
struct ReadTiffRangeParams {
    HostFile* file;
    int32_t offset, length;
    ImageRef image; // out
    int32_t status; // out
};

// Replace a placed EPS object by the objects that its file holds.
constexpr uint32_t kMsgFlattenEpsObject = 0x2900000f;
struct FlattenEpsParams {
    ObjectRef object; // kNoObject when nothing is placed yet
    const char* path;
    int32_t status; // out
    char message[512];
};

// Make a centred, selected paint object of a TIFF file.
constexpr uint32_t kMsgPlaceTiffFile = 0x29000010;
struct ImagePlacement {
    int32_t proxyValue; // in and out; 64 when nothing else is known
    OwnerCode fileKind;
    uint8_t linked;
};
struct PlaceTiffParams {
    FileSpec* file;
    uint8_t linked; // keep a link to the file instead of its pixels
    ImagePlacement* placement;
    int32_t fileNumber, fileCount; // of several files, from 1
    OwnerCode fileKind;            // 'TIFF'
    int32_t status;                // out
};

// What the host's own EPSF writer takes.
struct EpsfExportRecord {
    FileSpec* file;
    int16_t scope;
    Block<int32_t> layers;
    uint8_t option;
    uint8_t keepContents;
    int16_t status; // out
};

using ExportSettingRef = Reference<struct ExportSettingKind>;

struct ExportProcs {
    // Adds a format to the open and import dialogs, or to the save and export dialogs. The host copies the
    // record. 0 when it is refused.
    uint8_t (*RegisterImportFormat)(const FileFormatRecord* format);
    uint8_t (*RegisterExportFormat)(const FileFormatRecord* format);

    // Writes the document with a writer of the host's own: kind 7 is EPSF.
    void (*ExportDocumentAs)(int32_t unused, int32_t kind, int32_t unused2, EpsfExportRecord* request);

    // Settings of the host's own for the export that runs: whether there is one (7 goes to the imaging
    // library, 8 is the format's option), and its value.
    int32_t (*GetHostExportSetting)(int32_t setting);
    int32_t (*GetHostExportValue)(int32_t setting);

    // Options for the renders that follow, copied from the record: kind 3 and the owner 'CORP' hold a
    // resolution and a size. They hold until the setting is disposed.
    Status (*NewExportSetting)(int32_t kind, OwnerCode owner, const void* record, int32_t size,
                               ExportSettingRef* setting);
    void (*DisposeExportSetting)(ExportSettingRef setting);
};

struct ExportGlobals {};
