// The imaging library: reads and writes raster files of many formats, row by row, through callbacks.
//
//     ReadFileInfo(file, 0, 1, &format, &compression, &header);   what the file is
//     ReadImageWithCallbacks(file, 0, 1, 0, takeRow, takeHeader, context);
//     WriteImageWithCallbacks(file, 1, 0, kImagingPng, giveRow, giveHeader, context);
//
// A file is a system file number; it stays open and the caller's. Every operation answers 0, or the number of
// errors that it put on the error stack. Rows are those of a device-independent bitmap (blue, green, red),
// counted from the top; CMYK rows hold the amount of ink, 0 for none.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"

#include <cstdint>

// The formats. A write adds an option in the high word: kImagingTiff | kTiffLzw << 16, and JPEG its quality.
enum ImagingFormat : int32_t {
    kImagingBmp = 2,
    kImagingBrooktrout = 3,
    kImagingCals = 4,
    kImagingHaloCut = 7,
    kImagingDcx = 8,
    kImagingGemImg = 13,
    kImagingGif = 14,
    kImagingIoca = 16,
    kImagingIcon = 17,
    kImagingAmigaIff = 18,
    kImagingJpeg = 21,
    kImagingMacPaint = 24,
    kImagingMicrosoftPaint = 25,
    kImagingPcx = 31,
    kImagingPng = 33,
    kImagingTarga = 39,
    kImagingTiff = 40,
};
enum TiffOption { kTiffPlain, kTiffRle, kTiffHuffman, kTiffGroup3, kTiffGroup4, kTiffLzw = 8 };
enum BmpOption { kBmpPlain, kBmpCompressed = 7 };

// Codes of the error stack; the callbacks push others of their own.
constexpr int32_t kImagingNoMemory = -1000;
constexpr int32_t kImagingNoScanner = -4000;
constexpr int32_t kImagingWrongFormat = -2010;     // no format that is known, or one without a reader
constexpr int32_t kImagingUnsupportedBits = -2103; // the format can't hold such an image
constexpr int32_t kImagingUnsupportedCoding = -2105;
constexpr int32_t kImagingDamaged = -2100;
constexpr int32_t kImagingNoPage = -2101;
constexpr int32_t kImagingDiskFull = -2102;
constexpr int32_t kImagingTooLarge = -2104;

// In biCompression of a header with 24 bits: the rows hold b, a and the lightness of CIE L*a*b* in place of
// blue, green and red; a and b are 128 for greys. Only TIFF files keep such pictures.
constexpr DWORD kImagingLab = 0x2062614C;

// In biClrImportant of a header that is read: how many bits a channel has in the file, when it has more than
// the 8 of the rows; else 0.

// A callback that answers anything but 0 ends the read or write, which then fails.
using ImagingHeaderTaker = int32_t (*)(void* context, const BITMAPINFOHEADER* header, const uint8_t* colors);
using ImagingHeaderGiver = int32_t (*)(void* context, BITMAPINFOHEADER* header, uint8_t* colors);
// The opacity has a byte a pixel, 255 opaque; it is null for pictures without transparency.
using ImagingRow = int32_t (*)(void* context, uint8_t* row, int32_t number, uint8_t* opacity);

// Images are counted from 1; the file begins at the offset.
int32_t ReadFileInfo(int32_t file, int32_t offset, int32_t image, int32_t* format, int32_t* compression,
                     BITMAPINFOHEADER* header);
int32_t CountFilePages(int32_t file, int32_t reserved, int32_t* count);
int32_t ReadImageWithCallbacks(int32_t file, int32_t offset, int32_t image, int32_t reserved,
                               ImagingRow takeRow, ImagingHeaderTaker takeHeader, void* context);

// Replaces what the file holds, or writes at its current position. What was written when a callback failed is
// the caller's to take away. Opacity is asked for only when the format holds it.
int32_t WriteImageWithCallbacks(int32_t file, int32_t replace, int32_t hasOpacity, int32_t formatWord,
                                ImagingRow giveRow, ImagingHeaderGiver giveHeader, void* context);

constexpr bool HoldsOpacity(int32_t format) {
    return format == kImagingPng || format == kImagingTiff || format == kImagingTarga ||
           format == kImagingGif;
}

void ResetLibraryOptions(int32_t, int32_t, int32_t);
void SetLibraryOption(int32_t value); // the quality of JPEG files whose format word has none

void PushLibraryError(const char* source, int32_t line, int32_t code, int32_t, int32_t);
// The code of an error, the first one pushed at 0; 0 when there is none. Places that aren't wanted are null.
void ReadLibraryErrorCode(int32_t index, char* source, int32_t sourceSize, int32_t* line, int32_t* code,
                          int32_t* value1, int32_t* value2);
void ClearLibraryErrors();

// Scanners. The only one is that of Scanners.cpp; an image is the caller's to free.
using LibraryImage = struct LibraryImageData*;
int32_t SelectTwainSource(HWND owner);
int32_t AcquireTwainImage(HWND owner, int32_t reserved, LibraryImage* image);
void SetTwainApplicationName(int32_t field, const char* name);
int32_t GetImageDib(LibraryImage image, BITMAPINFOHEADER** dib);
int32_t ConvertImageDib(LibraryImage image);
int32_t FreeLibraryImage(LibraryImage image);
