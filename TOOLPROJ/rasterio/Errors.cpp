#include "TOOLPROJ/rasterio/Errors.h"

#include "Core/API/Files.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"

namespace {
constexpr struct {
    int32_t libraryCode;
    Status status;
} kLibraryErrors[] = {
    {-4043, kUserCanceled},
    {-4032, kUserCanceled},
    {-18, kUserCanceled},
    {-3400, kErrIconSize},
    {-2393, -20},
    {kImagingWrongFormat, kFailedAndShown},
    {kImagingNoMemory, kOutOfMemory},
    {kImagingDamaged, kDamagedFile},
    {kImagingNoPage, kNoSuchImage},
    {kImagingDiskFull, kNoRoomOnDisk},
    {kImagingUnsupportedBits, kErrUnsupportedBitDepth},
    {kImagingTooLarge, kUnsupportedImage},
    {kImagingUnsupportedCoding, kErrUnsupportedCompression},
    {kImagingNoScanner, -8015},
};

constexpr struct {
    Status status;
    int32_t textId;
} kReasons[] = {
    {kOutOfMemory, 201},
    {-45, 225},
    {-8001, 201},
    {kNoSuchFile, 202},
    {kDamagedFile, 203},
    {-8004, 204},
    {-8005, 205},
    {kCannotCreateFile, 206},
    {-8007, 207},
    {-8008, 208},
    {kNoRoomOnDisk, 209},
    {-8010, 210},
    {kNoSuchImage, 211},
    {kFileCutOff, 212},
    {-8013, 213},
    {-8014, 214},
    {-8015, 215},
    {-8016, 216},
    {-8017, 217},
    {-8018, 218},
    {-8020, 220},
    {kErrUnsupportedBitDepth, 221},
    {-8022, 222},
    {kErrIconSize, 224},
    {kErrUnsupportedCompression, 229},
    {kUnsupportedImage, 234},
    {kErrIconKind, 236},
    {kErrBadImageFormat, 203},
    // The host's own
    {kDiskFull, 209},
    {kFileNotFound, 202},
    {kNoPermission, 225},
    {kEndOfFile, 212},
};
} // namespace

Status MapLibraryError(int32_t libraryCode) {
    for (const auto& row : kLibraryErrors)
        if (row.libraryCode == libraryCode) return row.status;
    return kFailed;
}

Status ReadLibraryError(int32_t libraryResult) {
    if (libraryResult == 0) return kNoError;
    int32_t code;
    ReadLibraryErrorCode(0, nullptr, 0, nullptr, &code, nullptr, nullptr);
    ClearLibraryErrors();
    return MapLibraryError(code);
}

std::string GetImageErrorText(Status status) {
    for (const auto& row : kReasons)
        if (row.status == status) return LoadResString(row.textId).GetResString();
    return {};
}

static std::string Sentence(int32_t beginningId, Status status) {
    const std::string reason = GetImageErrorText(status);
    const std::string beginning = LoadResString(beginningId).GetResString();
    return beginning + (reason.empty() ? ' ' + std::string(LoadResString(8017)) + '.' : reason);
}
std::string ImportFailureText(Status status) {
    // That one's text speaks of saving.
    return Sentence(233, status == kErrUnsupportedBitDepth ? Status(kUnsupportedImage) : status);
}
std::string ExportFailureText(Status status) {
    return Sentence(230, status);
}
