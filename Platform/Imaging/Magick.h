// GraphicsMagick's objects with owners, for this folder's sources only: its header brings thousands of names.
#pragma once

#include "Platform/Imaging/Picture.h"

#include <GraphicsMagick/magick/api.h>

struct MagickDeleter {
    void operator()(Image* image) const { DestroyImageList(image); }
    void operator()(ImageInfo* info) const { DestroyImageInfo(info); }
};
using OwnedImage = std::unique_ptr<Image, MagickDeleter>;
using OwnedInfo = std::unique_ptr<ImageInfo, MagickDeleter>;

// Starts the library at the first use; the information names the format.
OwnedInfo NewImageInfo(const char* magickName);

class MagickErrors {
public:
    MagickErrors() { GetExceptionInfo(&exception); }
    ~MagickErrors() { DestroyExceptionInfo(&exception); }
    MagickErrors(const MagickErrors&) = delete;
    MagickErrors& operator=(const MagickErrors&) = delete;

    operator ExceptionInfo*() { return &exception; }
    bool AreOf(ExceptionType kind) const { return exception.severity == kind; }
    [[noreturn]] void Throw(int32_t otherwise) const;

private:
    ExceptionInfo exception;
};
