// The Pencil draws single pixels. Begun on the foreground colour, it draws the background colour instead.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"

namespace {
class PencilStroke : public Stroke {
    using Stroke::Stroke;

    bool InputIsForeground(int32_t plane, int32_t column, int32_t opacity) const {
        if (record->imageMode != kBitmapMode) {
            const int32_t color = plane < kColorBytes ? record->foreColor[plane] : 0;
            const bool isOverWhite = record->inTransparencyMask && IsColorPlane(*record, plane);
            return *record->inData == (isOverWhite ? kFull - opacity + Over255(opacity * color) : color);
        }
        const bool isBlack = *record->inData & (0x80 >> (column & 7));
        return isBlack == (record->foreColor[0] < 128);
    }

    Status Begin() override {
        // Beyond the image its edge goes on.
        const int32_t row = std::clamp<int32_t>(PointerPixel().v, 0, record->imageSize.v - 1);
        const int32_t column = std::clamp<int32_t>(PointerPixel().h, 0, record->imageSize.h - 1);
        const ShortRect pixel = Narrow(PixelRect{row, column, row + 1, column + 1});
        uint8_t opacity = kFull;
        if (record->inTransparencyMask || record->outTransparencyMask) {
            const ChannelRef transparency = GetPaintMaskChannel(record->hostProc->documentRef);
            if (const Status status = ReadPixels(transparency, Wide(pixel), {&opacity, 1})) return status;
        }
        if (opacity == 0) return kNoError; // nothing is seen there
        for (int32_t plane = 0; plane < CountColorPlanes(*record); ++plane) {
            if (const Status status = AskForPlanes(*record, pixel, {}, plane)) return status;
            if (!InputIsForeground(plane, column, opacity)) return kNoError;
        }
        std::copy_n(record->backColor, kColorBytes, record->foreColor);
        return kNoError;
    }
};

constexpr StrokeRules kRules{.stamp = StampCoverageHard,
                             .spacing = Spacing::kEveryStep,
                             .redraw = RedrawRule::kWastedArea,
                             .redrawInterval = 0.015};
} // namespace

const PaintTool kPencil{.code = FourCC("penc"),
                        .id = 16120,
                        .resource = 5320,
                        .shortcut = 'p',
                        .texts = kPencilTexts,
                        .traits = kForwards | kNeverShowsOutline,
                        .contextMenu = ContextMenuKind::kDimmedModes,
                        .begin = RunStroke<PencilStroke>,
                        .stroke = &kRules,
                        .entry = StrokeEntry};
