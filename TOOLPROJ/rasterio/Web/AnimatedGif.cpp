// The pages of the document as the frames of an animated GIF.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/kits/tools/PixelMaps.h"
#include "TOOLPROJ/rasterio/Export/Collect.h"
#include "TOOLPROJ/rasterio/Export/Options.h"
#include "TOOLPROJ/rasterio/Gif/Animation.h"
#include "TOOLPROJ/rasterio/Import/Resolution.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"
#include "TOOLPROJ/rasterio/Web/OwnedImage.h"
#include "TOOLPROJ/rasterio/Web/WebFile.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int16_t kOptionsDialog = 10000;
constexpr int32_t kOptionsTitle = 9001;
constexpr int32_t kLoopCountItem = 150, kInfiniteLoopItem = 160;
constexpr struct {
    int32_t item;
    int32_t AnimatedGifOptions::*option;
} kCheckBoxes[] = {
    {100, &AnimatedGifOptions::transparentBackground},
    {110, &AnimatedGifOptions::autoCrop},
    {120, &AnimatedGifOptions::interlaced},
    {130, &AnimatedGifOptions::antialias},
    {140, &AnimatedGifOptions::paletteEachFrame},
};

void InitAnimatedGifDialog(HWND dialog) {
    for (const auto& box : kCheckBoxes) host->AddCheckBoxItem(dialog, box.item);
    host->AddCheckBoxItem(dialog, kInfiniteLoopItem);
    const DialogItemSpec loops{
        .item = kLoopCountItem, .minimum = kFixedOne, .maximum = 100 * kFixedOne, .decimals = 0};
    host->AddNumberItem(dialog, &loops);
    host->SetDialogItemValue(dialog, kLoopCountItem, 1);
}

void OnItemHit(HWND dialog, int32_t item) {
    const auto valueOf = [&](int32_t each) { return int32_t(host->GetDialogItemValue(dialog, each)); };
    if (item == kInfiniteLoopItem)
        (valueOf(item) ? host->DisableDialogItem : host->EnableDialogItem)(dialog, kLoopCountItem);
    if (item == kCancelItem) host->EndDialog(dialog, 0);
    if (item != kOKItem || !host->ValidateDialogEntries(dialog)) return;
    auto& options = *static_cast<AnimatedGifOptions*>(host->GetDialogUserData(dialog));
    for (const auto& box : kCheckBoxes) options.*box.option = valueOf(box.item);
    options.loopCount = valueOf(kInfiniteLoopItem) ? 0 : valueOf(kLoopCountItem);
    host->EndDialog(dialog, 1);
}

uint8_t AnimatedGifDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) InitAnimatedGifDialog(dialog);
    if (message == kMsgDialogItemHit) OnItemHit(dialog, item);
    return message == kMsgDialogInit || message == kMsgDialogItemHit || message == kMsgDialogClose ||
           message == kMsgRunMenuCommand || message == kMsgDialogPopUpSetup;
}

// Of three planes each. All of the page when nothing changed.
PixelRect FindChangedArea(const std::vector<uint8_t>& current, const std::vector<uint8_t>& previous,
                          const PixelRect& page) {
    PixelRect changed{page.bottom, page.right, 0, 0};
    size_t at = 0;
    for (int32_t plane = 0; plane < 3; ++plane)
        for (int32_t row = 0; row < page.bottom; ++row)
            for (int32_t column = 0; column < page.right; ++column, ++at)
                if (current[at] != previous[at])
                    changed = {std::min(changed.top, row), std::min(changed.left, column),
                               std::max(changed.bottom, row + 1), std::max(changed.right, column + 1)};
    return changed.bottom > 0 ? changed : page;
}

// `previous` has the pixels of the page before, if there is one, and gets this page's.
Status RenderPageFrame(PageRef page, const PixelRect& bounds, double scale, const AnimatedGifOptions& options,
                       std::vector<uint8_t>& previous, OwnedImage& image) {
    const int32_t planeBytes = bounds.bottom * bounds.right;
    std::vector<uint8_t> colors(size_t(planeBytes) * 3, 255), cover(size_t(planeBytes), 0);
    PSPixelMap colorMap{1, bounds, kRgbMode, bounds.right, 1, planeBytes, colors.data()};
    const PSPixelMap coverMap{1, bounds, kGrayMode, bounds.right, 1, planeBytes, cover.data()};
    const PSPixelMap* const mask = options.transparentBackground ? &coverMap : nullptr;
    if (const Status status =
            host->RenderPageImage(page, &colorMap, mask, options.antialias, Fixed(scale * kFixedOne)))
        return status;
    // Transparent frames must be whole: one laid over the last can't take anything away.
    if (options.autoCrop && !mask && !previous.empty())
        colorMap.bounds = FindChangedArea(colors, previous, bounds);
    if (const Status status = ImageDocFromPixelMap(colorMap, mask, false, image.Place())) return status;
    image->area = colorMap.bounds;
    previous = std::move(colors);
    return kNoError;
}

// A chosen width comes before the view's resolution.
Status RenderPages(const AnimatedGifOptions& options, int32_t chosenWidth, std::vector<OwnedImage>& images,
                   GifFrameList& frames) {
    constexpr uint32_t kWithoutFlowBars = 0x40000000;
    constexpr int32_t kUsualDelay = 100;
    const DocumentSuite& document = *hostGlobals->hostServices->documents;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    Fixed width, height;
    document.GetDocumentSize(&width, &height);
    const double scale = chosenWidth ? chosenWidth * double(kFixedOne) / std::max(width, 1)
                                     : double(ViewResolution()) / kFixedOne / 72;
    const auto pixels = [=](Fixed side) {
        return std::max(int32_t(std::lround(double(side) / kFixedOne * scale)), 1);
    };
    const PixelRect bounds{0, 0, pixels(height), pixels(width)};
    const ReplacedValue flags(hostGlobals->flowBarFlags, hostGlobals->flowBarFlags | kWithoutFlowBars);
    std::vector<uint8_t> previous;
    for (int32_t number = 1; number <= pages.CountPages(); ++number) {
        const PageRef page = pages.GetNthPage(number);
        if (const Status status =
                RenderPageFrame(page, bounds, scale, options, previous, images.emplace_back()))
            return status;
        const int32_t delay =
            document.GetDocumentKind() == kDocumentPresentation ? pages.GetPageFrameDelay(page) : kUsualDelay;
        frames.push_back({images.back().Get(), uint16_t(delay)});
    }
    return kNoError;
}

Status EncodePages(const AnimatedGifOptions& options, int32_t chosenWidth, std::vector<uint8_t>& file) {
    std::vector<OwnedImage> images;
    GifFrameList frames;
    if (const Status status = RenderPages(options, chosenWidth, images, frames)) return status;
    if (frames.empty()) return RefuseNothingToExport();
    const ProgressDisplay display;
    return WriteAnimatedGifFrames(frames, options, options.transparentBackground ? kGifRestoreBackground : 0,
                                  file);
}
} // namespace

Status ExportAnimatedGif(ExportRequest& request) try {
    AnimatedGifOptions options{};
    if (!RunToolDialog(kToolCodeRasterio, kOptionsDialog, AnimatedGifDialogProc, &options,
                       LoadResString(kOptionsTitle)))
        return kUserCanceled;
    std::vector<uint8_t> file;
    if (const Status status = EncodePages(options, ChosenWidth(request), file)) return status;
    return WriteWebFile(request.fileSpec, kGifImage, EncodedImage(std::move(file)));
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}
