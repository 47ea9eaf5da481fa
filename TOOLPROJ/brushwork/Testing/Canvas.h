// An image to paint on, for tests and benchmarks.
#pragma once

#include "Core/API/HostServices.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <functional>

// The level of a pixel in a channel.
using Picture = std::function<int(int channel, int row, int column)>;

// Puts it at the page's top left, a pixel a point, and enters paint mode.
inline ImageRef PaintOn(ImageMode mode, int32_t height, int32_t width, const Picture& picture,
                        bool withMask = false) {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    ImageRef image;
    images.NewImageDoc(mode, height, width, withMask, &image);
    for (int i = 0; mode == kIndexedMode && i < 768; ++i) images.GetImageDocPalette(image)[i] = uint8_t(i);
    std::vector<uint8_t> levels(size_t(height) * size_t(width));
    for (int i = 0; i < image->channelCount; ++i) {
        Channel& channel = *FindChannel(image->channels[i].channel);
        const bool isBits = channel.Depth() == 1;
        std::ranges::fill(levels, 0);
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column) {
                const int level = picture(i, row, column);
                levels[size_t(row * width + (isBits ? column / 8 : column))] |=
                    uint8_t(isBits ? (level < 128) << (7 - column % 8) : level);
            }
        isBits ? channel.WriteBits(channel.Bounds(), levels.data(), width, 0)
               : channel.Write(channel.Bounds(), levels.data(), width, 1);
    }
    const void* objects = nullptr;
    host->GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &objects);
    const FixedRect bounds{0, 0, height * kFixedOne, width * kFixedOne};
    ObjectRef object;
    static_cast<const PaintObjectSuite*>(objects)->NewPaintObjectWithImage(&bounds, image, &object);
    StartPainting(object);
    return image;
}
