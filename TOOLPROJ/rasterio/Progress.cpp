#include "TOOLPROJ/rasterio/Progress.h"

#include "Core/API/ZVTOOL.h"

#include <cstdio>

bool pollForCancel = true;

std::string NameOf(const FileSpec* file) {
    char name[260];
    if (!file || hostGlobals->hostServices->files->GetFileSpecName(file, name, sizeof name) != kNoError)
        return {};
    return name;
}

template <class... Values> static std::string Format(int32_t textId, Values... values) {
    char text[512];
    std::snprintf(text, sizeof text, LoadResString(textId), values...);
    return text;
}

std::string MakeReadingTitle(const FileSpec* file, int32_t image, int32_t imageCount) {
    const std::string name = NameOf(file);
    return imageCount > 1 ? Format(8006, name.c_str(), image, imageCount) : Format(8005, name.c_str());
}
std::string WritingTitle(const FileSpec* file) {
    return Format(8007, NameOf(file).c_str());
}
