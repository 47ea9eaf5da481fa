// A picture between a file and the caller's rows.
#pragma once

#include "Platform/Imaging/Formats.h"

#include <memory>
#include <vector>

// Ends a read or write; its code goes onto the error stack.
struct ImagingError {
    int32_t code;
};

// What a reader gives: the header, the colours of pictures up to 8 bits, and the rows in their order.
class PictureSource {
public:
    virtual ~PictureSource() = default;
    // The next row. It may be changed, and is valid until another one is asked for.
    virtual uint8_t* Row(int32_t number) = 0;
    virtual uint8_t* Opacity() { return nullptr; } // of that row
    // Asks for rows of 24 bits with red first instead of blue. False when the reader always turns them.
    virtual bool GiveRedFirst() { return false; }

    BITMAPINFOHEADER header{sizeof(BITMAPINFOHEADER), 0, 0, 1, 0, BI_RGB, 0, 0, 0, 0, 0};
    RGBQUAD colors[256]{};
    int orientation = 1; // how the rows are to be shown, numbered as in TIFF files: 1 as they are

protected:
    void SetSize(int64_t width, int64_t height);        // throws as CheckSize does
    void SetGreys(int bits, bool whiteIsFirst = false); // the even ramp of as many levels
};

// The picture turned or mirrored as its orientation says.
std::unique_ptr<PictureSource> Upright(std::unique_ptr<PictureSource> picture);

// Throws unless a picture may have this size.
void CheckSize(int64_t width, int64_t height);

std::unique_ptr<PictureSource> ReadWithMagick(FileBytes bytes, const char* magickName, int32_t page);
// Its upright size alone, without reading the pixels.
BITMAPINFOHEADER ReadHeaderWithMagick(FileBytes bytes, const char* magickName, int32_t page);
int32_t CountPagesWithMagick(FileBytes bytes, const char* magickName);
std::unique_ptr<PictureSource> ReadGif(FileBytes bytes, int32_t frame);
std::unique_ptr<PictureSource> ReadJpeg(FileBytes bytes);
std::unique_ptr<PictureSource> ReadPng(FileBytes bytes);
// These answer null for rare kinds, which GraphicsMagick reads.
std::unique_ptr<PictureSource> ReadTiff(FileBytes bytes, int32_t page);
std::unique_ptr<PictureSource> ReadBmp(FileBytes bytes);
std::unique_ptr<PictureSource> ReadTarga(FileBytes bytes);
std::unique_ptr<PictureSource> ReadPcx(FileBytes bytes);
std::unique_ptr<PictureSource> ReadDcx(FileBytes bytes, int32_t page);
std::unique_ptr<PictureSource> ReadCals(FileBytes bytes);
std::unique_ptr<PictureSource> ReadBrooktrout(FileBytes bytes);
std::unique_ptr<PictureSource> ReadIoca(FileBytes bytes);
int TargaOrientation(FileBytes bytes);
int32_t CountTiffPages(FileBytes bytes);
int32_t TiffDirectoryOf(FileBytes bytes, int32_t page); // from 1
int32_t CountDcxPages(FileBytes bytes);
std::unique_ptr<PictureSource> ReadAmigaIff(FileBytes bytes);
std::unique_ptr<PictureSource> ReadGemImg(FileBytes bytes);
std::unique_ptr<PictureSource> ReadMicrosoftPaint(FileBytes bytes);

// The whole number that is meant, as 72 by 2834 or 2835, or else to the hundredth.
double PixelsPerInch(LONG perMeter);

// What is written: the answers of the caller's two callbacks.
struct PictureOut {
    BITMAPINFOHEADER header{};
    RGBQUAD colors[256]{};
    ImagingRow giveRow;
    void* context;
    bool hasOpacity;

    bool IsGrey() const;          // 8 bits, each its own level
    bool IsBlackAndWhite() const; // one bit
    bool WhiteIsFirst() const { return header.biBitCount == 1 && colors[0].rgbGreen > colors[1].rgbGreen; }
    size_t RowBytes() const { return (size_t(header.biWidth) * header.biBitCount + 7) / 8; }
    // Throws what the callback answers.
    void Take(std::vector<uint8_t>& row, int32_t number, uint8_t* opacity = nullptr) const;
};

// These write at the file's position.
void WriteWithMagick(const PictureOut& picture, int32_t format, int32_t file);
void WritePng(const PictureOut& picture, int32_t file);
void WriteTiff(const PictureOut& picture, int32_t option, int32_t file);
void WriteBmp(const PictureOut& picture, int32_t option, int32_t file);
void WriteTarga(const PictureOut& picture, int32_t file);
void WritePcx(const PictureOut& picture, int32_t file);
void WriteDcx(const PictureOut& picture, int32_t file);
void WriteJpeg(const PictureOut& picture, int32_t quality, int32_t file);
std::vector<uint8_t> WriteAmigaIff(const PictureOut& picture);
void WriteBytes(int32_t file, FileBytes bytes);
