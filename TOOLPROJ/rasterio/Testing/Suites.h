// The module's suites, and images to give them.
#pragma once

#include "Core/API/GifImageSuite.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/ImageIOSuite.h"
#include "Platform/Host/Ground/Tables.h"

#include <memory>
#include <string>

template <class Suite> const Suite& SuiteOf(const char* name) {
    const void* table = nullptr;
    host->GetBasicSuite()->AcquireSuite(name, 1, &table);
    host->GetBasicSuite()->ReleaseSuite(name, 1);
    return *static_cast<const Suite*>(table);
}

struct FileSpecOf {
    explicit FileSpecOf(const std::string& path) {
        hostGlobals->hostServices->files->NewFileSpec(&spec);
        hostGlobals->hostServices->files->SetFileSpecPath(spec, path.c_str());
    }
    ~FileSpecOf() { hostGlobals->hostServices->files->DisposeFileSpec(spec); }
    FileSpecOf(const FileSpecOf&) = delete;
    FileSpecOf& operator=(const FileSpecOf&) = delete;
    operator FileSpec*() const { return spec; }

    FileSpec* spec = nullptr;
};

// Of sample(x, y, channel), the mask's too. It goes with the host.
template <class Sample>
ImageRef MakeImage(ImageMode mode, int32_t width, int32_t height, bool withMask, Sample sample) {
    ImageRef image;
    hostGlobals->hostServices->imageDocs->NewImageDoc(mode, height, width, withMask, &image);
    std::string row(size_t(width), 0);
    for (int32_t channel = 0; channel < image->channelCount; ++channel) {
        for (int32_t y = 0; y < height; ++y) {
            for (int32_t x = 0; x < width; ++x) row[size_t(x)] = char(sample(x, y, channel));
            const PixelRect rect{y, 0, y + 1, width};
            hostGlobals->hostServices->channels->WriteChannelRect(image->channels[channel].channel, &rect,
                                                                  row.data(), width, 1);
        }
    }
    return image;
}

// Pixel by pixel.
inline std::string SamplesOf(ImageRef image, int32_t planes) {
    std::string samples(size_t(image->width) * size_t(image->height) * size_t(planes), 0);
    const PixelRect all{0, 0, image->height, image->width};
    for (int32_t i = 0; i < planes; ++i)
        hostGlobals->hostServices->channels->ReadChannelRect(
            image->channels[i].channel, &all, &samples[size_t(i)], image->width * planes, planes);
    return samples;
}

inline Status ExportToFile(ImageRef image, ImageExportRequest request, const std::string& path) {
    int32_t handled = 0;
    uint32_t size;
    return SuiteOf<ImageIOSuite>(kImageIOSuite)
        .ExportImage(&image, &request, FileSpecOf(path), nullptr, kImageToFile | kImageWithProgress, &handled,
                     &size);
}
