// The Wand selects by colour: what is connected to the clicked pixel, or all of the image that is like it.
#include "TOOLPROJ/brushwork/Fills/SeedFill.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/SelectionTool.h"

namespace {
Status MakeWandSelection(const PaintContext& paint, const PaintToolOptions& options, int32_t x, int32_t y,
                         ChannelRef mask) {
    constexpr int32_t kOutsideImage = 1;
    const ImageDocInfo& info = paint.Info();
    if (!Contains(info.imageRect, y, x)) {
        if (options.throughout || info.selectionKind != kSelectionNone)
            paint.session->NotifyPaintRefused(paint.document, kOutsideImage);
        return kNoError;
    }
    const ComparedChannels compared = EditedChannels(paint.document);
    if (options.throughout) return MarkPixelsWithinTolerance(x, y, compared, mask, options.tolerance);
    PixelRect marked;
    const SeedFill fill{.bounds = Wide(info.imageRect),
                        .x = x,
                        .y = y,
                        .compared = compared,
                        .isBoundByOpacity = false,
                        .tolerance = options.tolerance,
                        .antiAlias = options.antiAlias != 0,
                        .fillValue = kFull};
    return SeedFillRegion(fill, mask, &marked);
}

Status WandSelect(PaintToolData& tool, const PaintBegin& press) {
    const PaintContext paint(press);
    return RunPaintChange(paint, [&](AnyBlock* step) {
        paint.utils->NamePaintChange(tool.propertyList);
        return CommitNewMask(paint, SelectionModeOf(press), step, [&](ChannelRef mask) {
            return MakeWandSelection(paint, tool.options, press.point.h >> 16, press.point.v >> 16, mask);
        });
    });
}

uint8_t WandHandler(ListenerRef tool, void*, uint32_t message, void* params) {
    constexpr int32_t kWandAddText = 18053;
    return HandleSelectionEvent(tool, message, params, kWandAddText);
}

using O = PaintToolOptions;
constexpr OptionField kFields[] = {
    {&O::tolerance, 0, 2, 32, 101, 0, 255}, {&O::antiAlias, 2, 1, 1, 102}, {&O::throughout, 4, 2, 0, 103}};
constexpr OptionsRecord WandOptions{.version = 256, .size = 6, .fields = kFields};
} // namespace

const PaintTool kWand{.code = FourCC("wand"),
                      .id = 16180,
                      .resource = 5390,
                      .shortcut = 'w',
                      .texts = kWandTexts,
                      .options = &WandOptions,
                      .begin = WandSelect,
                      .handler = WandHandler};
