#pragma once

#include "TOOLPROJ/kits/owners/Files.h"

constexpr OwnerCode kToolCodeEpsgate = FourCC("EGIN"), kToolCodeImport = FourCC("ioft");
constexpr Status kEpsfFailed = -1;

enum Text : int32_t {
    kTextFormatName = 501,
    kTextExtension = 502,
    kTextPattern = 503,
    kTextTypeName = 504,
    kTextNoTiffFilter = 506,
    kTextPictPreview = 509,
    kTextOptionsTitle = 521,
    kTextEmbed = 522,
    kTextConvert = 523,
    kTextInfo = 524,
    kTextFound = 525,
    kTextNotFound = 526,
    kTextNoEpsFilter = 527,
    kTextNoPreview = 530,
    kTextNoBoundingBox = 531,
    kTextNotPostScript = 532,
    kTextUndoEmbed,
    kTextRedoEmbed,
    kTextUndoConvert,
    kTextRedoConvert,
    kTextUndoInfo,
    kTextRedoInfo,
};

// The import module's number for EPS files; 0 when it can't read them, or isn't there.
inline int32_t QueryImportFormat() {
    constexpr int32_t kEps = 1, kReading = 1;
    FileFormatQuery query{kEps, kReading, 0};
    if (const int16_t import = host->FindToolIndex(kToolCodeImport); import != -1)
        host->CallTool(import, nullptr, kMsgQueryFileFormat, &query);
    return query.row;
}

// The progress display and the wait cursor, for as long as it stands.
struct [[nodiscard]] Busy {
    Busy() {
        host->BeginProgress("", 100);
        host->BeginWaitCursor();
    }
    Busy(const Busy&) = delete;
    ~Busy() {
        host->EndWaitCursor();
        host->EndProgress();
    }
};
