// The module's status codes beside the host's, and what the user is told.
#pragma once

#include "Core/API/Types.h"

#include <string>

constexpr Status kFailedAndShown = 1; // the user has been told already
constexpr Status kFailed = -1;
constexpr Status kErrBadImageFormat = -2010; // of another format than the chosen one
constexpr Status kNoSuchFile = -8002;
constexpr Status kDamagedFile = -8003;
constexpr Status kCannotCreateFile = -8006;
constexpr Status kNoRoomOnDisk = -8009;
constexpr Status kNoSuchImage = -8011;
constexpr Status kFileCutOff = -8012;
constexpr Status kErrUnsupportedBitDepth = -8021;
constexpr Status kErrIconSize = -8023;
constexpr Status kErrUnsupportedCompression = -8024;
constexpr Status kErrIconKind = -8025;
constexpr Status kUnsupportedImage = -30000; // too large, or of a mode that can't be
constexpr Status kNoFormatRow = -32268;

// The status for the first error on the imaging library's stack, which is cleared; 0 for a result of 0.
Status ReadLibraryError(int32_t libraryResult);
Status MapLibraryError(int32_t libraryCode);

// The reason for a status, to follow "Could not export the image because"; empty when it has none.
std::string GetImageErrorText(Status status);

// What an import says of a failure.
std::string ImportFailureText(Status status);
std::string ExportFailureText(Status status);
