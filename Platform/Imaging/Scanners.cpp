#include "Platform/Imaging/Imaging.h"

namespace {
constexpr int32_t kNoScanner = -4000;

int32_t Fail() {
    PushLibraryError(__FILE__, __LINE__, kNoScanner, 0, 0);
    return 1;
}
} // namespace

int32_t SelectTwainSource(HWND) {
    return Fail();
}
int32_t AcquireTwainImage(HWND, int32_t, LibraryImage* image) {
    *image = nullptr;
    return Fail();
}
void SetTwainApplicationName(int32_t, const char*) {}
int32_t GetImageDib(LibraryImage, BITMAPINFOHEADER** dib) {
    *dib = nullptr;
    return Fail();
}
int32_t ConvertImageDib(LibraryImage) {
    return Fail();
}
int32_t FreeLibraryImage(LibraryImage) {
    return 0;
}
