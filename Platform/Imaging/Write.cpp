#include "Platform/Imaging/Guard.h"

#include <unistd.h>

static int32_t jpegQuality;

void ResetLibraryOptions(int32_t, int32_t, int32_t) {
    jpegQuality = 0;
}
void SetLibraryOption(int32_t value) {
    jpegQuality = value;
}

static void Write(const PictureOut& picture, int32_t format, int32_t option, int32_t file) {
    if (format == kImagingPng) return WritePng(picture, file);
    if (format == kImagingTiff) return WriteTiff(picture, option, file);
    if (format == kImagingJpeg) return WriteJpeg(picture, option, file);
    if (format == kImagingBmp) return WriteBmp(picture, option, file);
    if (format == kImagingTarga) return WriteTarga(picture, file);
    if (format == kImagingPcx) return WritePcx(picture, file);
    if (format == kImagingDcx) return WriteDcx(picture, file);
    if (format == kImagingAmigaIff) return WriteBytes(file, WriteAmigaIff(picture));
    if (!MagickNameOf(format)) throw ImagingError{kImagingWrongFormat};
    WriteWithMagick(picture, format, file);
}

int32_t WriteImageWithCallbacks(int32_t file, int32_t replace, int32_t hasOpacity, int32_t formatWord,
                                ImagingRow giveRow, ImagingHeaderGiver giveHeader, void* context) {
    return Guard([&] {
        const int32_t format = formatWord & 0xFFFF;
        int32_t option = formatWord >> 16;
        if (format == kImagingJpeg && option == 0) option = jpegQuality;

        PictureOut picture{{}, {}, giveRow, context, hasOpacity && HoldsOpacity(format)};
        if (const int32_t status =
                giveHeader(context, &picture.header, reinterpret_cast<uint8_t*>(picture.colors)))
            throw ImagingError{status};
        CheckSize(picture.header.biWidth, picture.header.biHeight);

        if (replace && (ftruncate(file, 0) != 0 || lseek(file, 0, SEEK_SET) != 0))
            throw ImagingError{kImagingDiskFull};
        Write(picture, format, option, file);
    });
}
