// Grey images that are shown in colours.
#include "Core/API/HostServices.h"
#include "Platform/Host/Images/Images.h"
#include "Platform/Host/Tables.h"

#include <utility>

namespace {
Status ConvertImageTable(ImageRef image) {
    if (!image->colorTable || image->mode != kGrayMode) return kBadParameter;
    const ImageColorTable& table = *image->colorTable;
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    ImageRef colored;
    const bool withMask = table.transparentEntry >= 0;
    const Status status = images.NewImageDoc(kRgbMode, image->height, image->width, withMask, &colored);
    if (status != kNoError) return status;
    const PixelRect whole = {0, 0, image->height, image->width};
    std::vector<uint8_t> levels(size_t(image->height) * size_t(image->width)), values(levels.size());
    FindChannel(image->channels[0].channel)->Read(whole, levels.data(), image->width, 1);
    for (int32_t plane = 0; plane < colored->channelCount; ++plane) {
        for (size_t i = 0; i < levels.size(); ++i) {
            // Colours are laid over white, so what isn't shown is white.
            const bool isHidden = levels[i] == table.transparentEntry;
            values[i] = plane == 3 ? (isHidden ? 0 : 255)
                        : isHidden ? 255
                                   : table.colors[plane * 256 + levels[i]];
        }
        FindChannel(colored->channels[plane].channel)->Write(whole, values.data(), image->width, 1);
    }
    // The image stays the one that others know; what it was goes.
    colored->hResolution = image->hResolution;
    colored->vResolution = image->vResolution;
    std::swap(colored->name, image->name);
    std::swap(*colored, *image);
    images.DisposeImageDoc(colored);
    return kNoError;
}
} // namespace

void BuildColorTables(ImageProcs& procs) {
    procs.ConvertImageTable = ConvertImageTable;
}
