// The proxy suite: small images that stand for those in files.
#include "Core/API/HostServices.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>

namespace {
constexpr int32_t kMostProxySide = 1024;

struct PaintProxies {
    RefTable<PaintProxyKind, ProxySource> open;
    std::vector<ProxyFormatRecord> formats;
};

Status RegisterProxyFormat(const ProxyFormatRecord* format) {
    State<PaintProxies>().formats.push_back(*format);
    return kNoError;
}

Status NewPaintProxy(PaintProxyRef* proxy) {
    *proxy = State<PaintProxies>().open.Add(std::make_unique<ProxySource>());
    return kNoError;
}

void SetPaintProxyInfo(PaintProxyRef reference, const PaintProxyInfo* info) {
    ProxySource* proxy = State<PaintProxies>().open.Find(reference);
    if (!proxy) return;
    *proxy = {info->file ? info->file->path : "",
              info->fileNumber,
              info->fileCount,
              info->height,
              info->width,
              info->depth,
              info->channelCount,
              info->resolution,
              info->fileKind,
              info->linked};
    NoteLink(proxy->path);
}

// Takes each pixel from the middle of those that it stands for: black and white, and places in a palette,
// have no mean.
void Sample(const Channel& from, Channel& to, int32_t factor) {
    for (int32_t y = 0; y < to.Height(); ++y) {
        for (int32_t x = 0; x < to.Width(); ++x) {
            const uint8_t value = from.PixelAt(y * factor + factor / 2, x * factor + factor / 2);
            to.FillRect({y, x, y + 1, x + 1}, value);
        }
    }
}

// The proxy has the size of the original in points, with as many pixels as a screen can show.
Status MakePaintProxyImage(PaintProxyRef, ImageRef image, ImageRef* smaller) {
    const int32_t factor = (std::max(image->height, image->width) + kMostProxySide - 1) / kMostProxySide;
    if (factor <= 1 || std::min(image->height, image->width) < factor)
        return DuplicateImageDoc(image, smaller);
    const int32_t height = image->height / factor, width = image->width / factor;
    const Status status = NewImageDoc(image->mode, height, width, image->flags & kImageHasMask, smaller);
    if (status != kNoError) return status;
    ImageDoc& made = **smaller;
    made.hResolution = image->hResolution / factor;
    made.vResolution = image->vResolution / factor;
    if (image->palette) std::copy_n(GetImageDocPalette(image), 768, GetImageDocPalette(*smaller));
    std::vector<uint8_t> pixels(size_t(height) * size_t(width));
    const PixelRect whole = {0, 0, height, width};
    for (int32_t i = 0; i < made.channelCount; ++i) {
        const ChannelRef from = image->channels[i].channel, to = made.channels[i].channel;
        if (i == 0 && (image->mode == kBitmapMode || image->mode == kIndexedMode)) {
            Sample(*FindChannel(from), *FindChannel(to), factor);
        } else {
            ReadChannelRectScaled(from, &whole, pixels.data(), width, 1, factor * kFixedOne);
            WriteChannelRect(to, &whole, pixels.data(), width, 1);
        }
    }
    return kNoError;
}

Status AttachPaintProxy(PaintProxyRef reference, ObjectRef object, OwnerCode fileKind) {
    PaintProxies& proxies = State<PaintProxies>();
    PaintContents* contents = PaintContentsOf(object);
    ProxySource* proxy = proxies.open.Find(reference);
    if (!contents || !proxy) return kBadParameter;
    contents->proxy = *proxy;
    contents->proxy.fileKind = fileKind;
    proxies.open.Remove(reference);
    return kNoError;
}
} // namespace

const ProxyFormatRecord* FindProxyFormat(OwnerCode fileKind) {
    constexpr int32_t kImport = 1;
    const std::vector<ProxyFormatRecord>& formats = State<PaintProxies>().formats;
    const auto found = std::ranges::find_if(formats, [=](const ProxyFormatRecord& format) {
        return format.fileKind == fileKind && format.direction & kImport;
    });
    return found == formats.end() ? nullptr : &*found;
}

void BuildPaintProxies() {
    auto& suite = HostSuite<PaintProxySuite>("KTR ZV Paint Proxy Suite", 1);
    suite.RegisterProxyFormat = RegisterProxyFormat;
    suite.NewPaintProxy = NewPaintProxy;
    suite.SetPaintProxyInfo = SetPaintProxyInfo;
    suite.MakePaintProxyImage = MakePaintProxyImage;
    suite.AttachPaintProxy = AttachPaintProxy;
}
