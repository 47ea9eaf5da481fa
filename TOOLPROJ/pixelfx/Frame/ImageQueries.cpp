#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"

#include "Core/API/ZVTOOL.h"

ChannelRef GetImageMaskChannel(DocumentRef document) {
    if (!document) return {};
    const ImageDocInfo* info = host->GetImageDocInfo(document);
    if (!info || !info->image || !(info->image->flags & kImageHasMask)) return {};
    const ImageMode mode = hostGlobals->hostServices->imageDocs->GetImageDocMode(info->image);
    return info->image->channels[host->GetModeChannelCount(mode)].channel;
}

TargetChannels CountTargetChannels(DocumentRef document) {
    constexpr char kSessionSuite[] = "KTR ZV PESession Suite";
    TargetChannels targets;
    const BasicSuite* suites = host->GetBasicSuite();
    const void* acquired;
    if (suites->AcquireSuite(kSessionSuite, 1, &acquired) != kNoError) return targets;
    const int32_t count = static_cast<const PaintSessionSuite*>(acquired)->CountSessionChannels(document);
    const ImageDocInfo* info = host->GetImageDocInfo(document);
    for (int32_t i = 0; i < count; ++i)
        if (info->channels[i].targeted) ++(i < info->colorChannelCount ? targets.colors : targets.extra);
    suites->ReleaseSuite(kSessionSuite, 1);
    return targets;
}

TargetPlanes GetTargetPlanes(DocumentRef document, int16_t colorsOn) {
    if (colorsOn == 0) return {1, kMultichannelMode};
    const ImageDocInfo* info = host->GetImageDocInfo(document);
    return {info->colorChannelCount, info->mode};
}
