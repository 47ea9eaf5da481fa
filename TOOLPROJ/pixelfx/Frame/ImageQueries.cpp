#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"

#include "Core/API/PaintSession.h"
#include "Core/API/ZVTOOL.h"

ChannelRef GetImageMaskChannel(DocumentRef document) {
    if (!document) return {};
    const ImageDocInfo* info = host->GetImageDocInfo(document);
    if (!info || !info->image || !(info->image->flags & kImageHasMask)) return {};
    const ImageMode mode = hostGlobals->hostServices->imageDocs->GetImageDocMode(info->image);
    return info->image->channels[host->GetModeChannelCount(mode)].channel;
}

std::vector<int32_t> EditedPlanes(const FilterRecord& record) {
    const ImageDocInfo& info = *host->GetImageDocInfo(record.hostProc->documentRef);
    std::vector<int32_t> planes;
    for (int32_t plane = 0; plane < record.planes; ++plane)
        if (info.channels[record.hostProc->planeChannelIds[plane]].targeted) planes.push_back(plane);
    return planes;
}
