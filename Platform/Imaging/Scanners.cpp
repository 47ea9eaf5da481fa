// The scanner: what lies on it is the picture file that ORVANE_SCANNER names in the environment. Without that
// there is none.
#include "Platform/Imaging/Imaging.h"

#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <memory>
#include <unistd.h>
#include <vector>

struct LibraryImageData {
    std::vector<uint8_t> dib; // header, colours, and the rows from the lowest up
};

namespace {
int32_t Fail() {
    PushLibraryError(__FILE__, __LINE__, kImagingNoScanner, 0, 0);
    return 1;
}

size_t RowBytesOf(const BITMAPINFOHEADER& header) {
    return (size_t(header.biWidth) * header.biBitCount + 31) / 32 * 4;
}

int32_t TakeHeader(void* context, const BITMAPINFOHEADER* header, const uint8_t* colors) {
    std::vector<uint8_t>& dib = static_cast<LibraryImageData*>(context)->dib;
    BITMAPINFOHEADER made = *header;
    made.biClrUsed = 0; // all that the bits can tell apart
    const size_t colorBytes = header->biBitCount <= 8 ? sizeof(RGBQUAD) << header->biBitCount : 0;
    dib.resize(sizeof made + colorBytes + RowBytesOf(made) * size_t(made.biHeight));
    std::memcpy(dib.data(), &made, sizeof made);
    std::memcpy(dib.data() + sizeof made, colors, colorBytes);
    return 0;
}

int32_t TakeRow(void* context, uint8_t* row, int32_t number, uint8_t*) {
    std::vector<uint8_t>& dib = static_cast<LibraryImageData*>(context)->dib;
    BITMAPINFOHEADER header;
    std::memcpy(&header, dib.data(), sizeof header);
    const size_t used = (size_t(header.biWidth) * header.biBitCount + 7) / 8;
    std::memcpy(dib.data() + dib.size() - size_t(number + 1) * RowBytesOf(header), row, used);
    return 0;
}
} // namespace

int32_t SelectTwainSource(HWND) {
    return std::getenv("ORVANE_SCANNER") ? 0 : Fail();
}

int32_t AcquireTwainImage(HWND, int32_t, LibraryImage* image) {
    *image = nullptr;
    const char* path = std::getenv("ORVANE_SCANNER");
    const int file = path ? open(path, O_RDONLY | O_CLOEXEC) : -1;
    if (file < 0) return Fail();
    auto scanned = std::make_unique<LibraryImageData>();
    const int32_t errors = ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, scanned.get());
    close(file);
    if (errors == 0) *image = scanned.release();
    return errors;
}

void SetTwainApplicationName(int32_t, const char*) {}

int32_t GetImageDib(LibraryImage image, BITMAPINFOHEADER** dib) {
    *dib = reinterpret_cast<BITMAPINFOHEADER*>(image->dib.data());
    return 0;
}
int32_t ConvertImageDib(LibraryImage) {
    return 0; // they are never compressed
}
int32_t FreeLibraryImage(LibraryImage image) {
    delete image;
    return 0;
}
