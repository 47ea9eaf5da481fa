// What an outside graphics filter and the modules expect of each other. A filter is a library in the folder
// "Image Stream" beside the program; the README tells how one is made. All records live for one call.
#pragma once

#include "Platform/Windows/Types.h"

#include <cstdint>

// imstype.dll, the identifier: which library reads a file.
struct FileTypeRow {
    uint16_t recordSize = 84;
    uint16_t fileTypeId;
    char filterFile[80];
};
static_assert(sizeof(FileTypeRow) == 84);

constexpr uint16_t kNoFileType = 0xFFFF;
// "IMSGetFileTypeInstalled": the low 16 bits of the answer are the row's index, or kNoFileType. The unnamed
// arguments are 0, here and below.
using FileTypeProcedure = uint32_t(int32_t, const char* file, const FileTypeRow* rows, int32_t sizeOfRows,
                                   int32_t, int32_t);

// What a filter calls back while it reads a file.
//
// The drawing: each record begins with an int32_t, its code. -1 says that the importer can't go on.
constexpr int16_t kRecordStreamStart = 0; // once, with the record of options, which the importer fills
constexpr int16_t kRecord = 2;
constexpr int16_t kRecordStreamEnd = -1;
constexpr int16_t kImporterVersion = -2; // is written in place of the code
using FilterOutputProcedure = int32_t(void* importer, int32_t type, void* record, int32_t);

// How the work goes on; an answer but 0 says that the user wants to stop.
constexpr int32_t kStatusProgress = 0; // with one of the subcodes below
constexpr int32_t kStatusWarning = 2;  // with one of the codes below
constexpr int32_t kStatusFailed = 3;
// Subcodes: the work has stages and may have a part that follows them.
constexpr int32_t kProgressDone = 0;   // value1 percent of the stage, or else value2 percent of what follows
constexpr int32_t kProgressStage = -1; // starts at value1 percent of the stages and takes value2 percent
constexpr int32_t kProgressShares =
    -2; // the stages take value1 percent of the work, what follows value2 percent
constexpr int32_t kProgressFirst = -3; // the stage starts at 0 and takes what was its start
constexpr int32_t kProgressPlain = -4; // no longer
// Codes: what the drawing holds that gets lost.
constexpr int32_t kMeshObjects = 15;
constexpr int32_t kType3Fonts = 31;
constexpr int32_t kEmbeddedFonts = 47;
constexpr int32_t kType3AndEmbeddedFonts = 63;
using FilterStatusProcedure = int32_t(HGLOBAL status, int32_t selector, int32_t subcode, uint32_t value1,
                                      uint32_t value2, int32_t code, int32_t);

// The file's bytes, when they are a part of another file; -1 for a failure.
constexpr int32_t kStreamFile = 1; // the file, for the other calls
constexpr int32_t kStreamRead = 2; // answers the number of bytes, 0 at the end
constexpr int32_t kStreamSeek =
    4; // data is an int32_t, count its origin: 0 start, 1 here, 2 end; answers the place
using FilterStreamProcedure = intptr_t(void* file, int32_t selector, void* data, int32_t count);

// A sentence of the filter's own for the user: what it left out, or else why it fails.
using FilterMessageProcedure = void(const char* sentence, bool isFailure);

struct FilterCallbackBlock {
    int16_t version = 2;
    HGLOBAL status;
    FilterStatusProcedure* statusProcedure;
    uint32_t reserved[11];
    FilterOutputProcedure* outputProcedure;
    FilterMessageProcedure* messageProcedure = nullptr;
};

struct FilterImportParams {
    int32_t reserved;
    int32_t setup;  // what "CreateSetup" answered
    void* importer; // for the output procedure
    const int32_t* zeros[3];
    const FilterCallbackBlock* callbacks;
    int32_t reserved2[2];
};

// Some of the results of "ImportFile".
constexpr int32_t kFilterCantOpen = 8;
constexpr int32_t kFilterGaveUp = 14; // it was stopped, or leaves the file to another reader
constexpr int32_t kFilterDamagedFile = 21;
constexpr int32_t kFilterNoMemory = 27;
constexpr int32_t kFilterEncrypted = 5633;
constexpr int32_t kFilterWrongFormat = -23;

// The entries of a filter, by the names that it exports.
using CreateSetupProcedure = int32_t(int32_t, int32_t, int32_t, int32_t);
using DestroySetupProcedure = int32_t(int32_t setup);
using FilterVersionProcedure = uint32_t(); // "IMSGetFilterVersion"
using ImportFileProcedure = int32_t(int32_t, const int32_t* zero, const int32_t* sameZero, const char* file,
                                    const FilterImportParams* parameters); // 0, or the filter's result code
constexpr int32_t kEscapeReadThroughStream = 81;
using EscapeSetupProcedure = int32_t(int32_t setup, int32_t escape, int32_t size,
                                     FilterStreamProcedure* stream, int32_t, int32_t);

// Writing goes through ISGDI32.DLL: "C_OpenCGI" makes a context (0 when it can't), "C_GetGDSFAddr" tells its
// table of drawing elements (Elements.h). The filter's own part is its entry "dd_entry32", which only the
// elements call.
using OpenContextProcedure = void*(HMODULE support);
using ElementTableProcedure = const FARPROC*(void* context);

struct OutputBinding {
    int16_t version = 2;
    int32_t reserved[13];
    FARPROC filterEntry; // "dd_entry32"
};
