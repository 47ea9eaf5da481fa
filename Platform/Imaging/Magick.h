// GraphicsMagick's objects with owners, for this folder's sources only: its header brings thousands of names.
#pragma once

#include "Platform/Imaging/Picture.h"
#include "Platform/Windows/Kernel/LateFunctions.h"

#include <GraphicsMagick/magick/api.h>

// The library takes longer to load than most pictures to read: MAGICK(WriteImage)(info, image).
#define MAGICK(function) LATE(MAGICK_LIBRARY, function)

struct MagickDeleter {
    void operator()(Image* image) const { MAGICK(DestroyImageList)(image); }
    void operator()(ImageInfo* info) const { MAGICK(DestroyImageInfo)(info); }
};
using OwnedImage = std::unique_ptr<Image, MagickDeleter>;
using OwnedInfo = std::unique_ptr<ImageInfo, MagickDeleter>;

// Starts the library at the first use; the information names the format.
OwnedInfo NewImageInfo(const char* magickName);

class MagickErrors {
public:
    MagickErrors() { MAGICK(GetExceptionInfo)(&exception); }
    ~MagickErrors() { MAGICK(DestroyExceptionInfo)(&exception); }
    MagickErrors(const MagickErrors&) = delete;
    MagickErrors& operator=(const MagickErrors&) = delete;

    operator ExceptionInfo*() { return &exception; }
    bool AreOf(ExceptionType kind) const { return exception.severity == kind; }
    [[noreturn]] void Throw(int32_t otherwise) const;

private:
    ExceptionInfo exception;
};
