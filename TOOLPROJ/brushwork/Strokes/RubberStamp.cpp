// The Rubber Stamp paints with another part of the image, or with the colour under the pointer.
#include "TOOLPROJ/brushwork/Frame/Pointer.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Clone.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Sampling.h"

namespace {
enum CloneStyle { kAligned = 1, kNotAligned, kImpressionist };

struct CloneOffset {
    int32_t down, right;
};

struct RubberStampData : PaintToolData {
    DocumentRef sourceDocument; // 0 until a source is set
    ShortPoint source;
    bool isSourceNew; // no aligned stroke has begun since
    CloneOffset alignedOffset;
    PaintCursor cursorBeforeAlt; // 0 while Alt isn't held
};

class RubberStampStroke : public Stroke {
public:
    RubberStampStroke(const PaintToolData& tool, const PaintBegin& press, CloneOffset offset)
        : Stroke(tool, press), offset(offset) {
        if (options.cloneStyle == kImpressionist && press.imageMode != kBitmapMode) paintsCoverage = false;
    }

private:
    // A cross over the source; drawn again it is gone.
    void DrawCloneSourceMark() const {
        constexpr int32_t kArm = 4;
        const POINT at = press.session->SessionPointToWindow(press.document, mark);
        const InvertingPen pen;
        pen.DrawLine({at.x - kArm, at.y}, {at.x + kArm + 1, at.y});
        pen.DrawLine({at.x, at.y - kArm}, {at.x, at.y + kArm + 1});
    }
    void PlaceMark() {
        mark = {int16_t(PointerPixel().v + record->floatCoord.v + offset.down),
                int16_t(PointerPixel().h + record->floatCoord.h + offset.right)};
        DrawCloneSourceMark();
    }

    Status Begin() override {
        PlaceMark();
        return kNoError;
    }
    Status Step() override {
        DrawCloneSourceMark();
        const Status status = Stroke::Step();
        PlaceMark();
        return status;
    }
    void End() override { DrawCloneSourceMark(); }

    Status PaintDab(const Dab& dab) override {
        Dab weighted = dab;
        if (dab.isFullSize && dab.strength < kFull) {
            uint8_t ramp[256];
            FillRamp(256, 0, dab.strength, ramp);
            weakMask.resize(size_t(Area(dab.whole)));
            ApplyLookupTable(Height(dab.whole), Width(dab.whole), dab.mask.data, dab.mask.rowBytes,
                             weakMask.data(), Width(dab.whole), ramp);
            weighted.mask = {weakMask.data(), Width(dab.whole)};
        }
        return paintsCoverage ? Stroke::PaintDab(weighted) : PaintImpression(weighted);
    }

    // The colour under the pointer, unless nothing is seen there.
    Status PaintImpression(const Dab& dab) {
        const int32_t row = std::clamp<int32_t>(PointerPixel().v, 0, record->filterRect.bottom - 1);
        const int32_t column = std::clamp<int32_t>(PointerPixel().h, 0, record->filterRect.right - 1);
        const ShortRect pixel = Narrow(PixelRect{row, column, row + 1, column + 1});
        const PaintModeEngine plain = HasFixedColors(record->imageMode) ? kThreshold : kNormal;
        const int32_t height = Height(dab.rect), width = Width(dab.rect);
        std::vector<uint8_t> opacities(size_t(Area(dab.rect)), kFull), paint(opacities.size());
        uint8_t opacity = kFull;
        if (record->inTransparencyMask) {
            if (const Status status = AskForPlanes(*record, pixel, dab.rect, record->inLayerPlanes))
                return status;
            opacity = *record->inData;
            CopyRows(height, width, record->outData, record->outRowBytes, 1, opacities.data(), width, 1);
        }
        for (int16_t plane = 0; plane < record->planes; ++plane) {
            const bool isColor = IsColorPlane(*record, plane);
            if (isColor && !opacity) continue;
            if (const Status status = AskForPlanes(*record, pixel, dab.rect, plane)) return status;
            std::ranges::fill(paint, uint8_t(WithoutWhite(*record->inData, isColor ? opacity : kFull)));
            if (isColor)
                ImageOps().MatteRows(height, width, paint.data(), width, opacities.data(), width,
                                     paint.data(), width);
            PaintImage(plain, dab.rect, Output(*record), dab.MaskAt(dab.rect), {paint.data(), width},
                       Output(*record));
        }
        return HandBack(*record);
    }

    Status ApplyTile(const ShortRect& tile) override {
        return CloneApplyTile(*record, {mode, Dissolve(), offset.down, offset.right}, tile);
    }

    const CloneOffset offset;
    ShortPoint mark{};
    std::vector<uint8_t> weakMask;
};

Status PressRubberStamp(PaintToolData& tool, const PaintBegin& press) {
    constexpr int32_t kCloneText = 18052, kNoSourceText = 18093;
    auto& stamp = static_cast<RubberStampData&>(tool);
    const ShortPoint click{int16_t(press.point.v >> 16), int16_t(press.point.h >> 16)};
    if (press.modifiers & kOptionKey) {
        stamp.sourceDocument = press.document;
        stamp.source = click;
        stamp.isSourceNew = true;
        return kNoError;
    }
    if (stamp.sourceDocument != press.document && tool.options.cloneStyle != kImpressionist) {
        host->ReportError(kNotAvailable, LoadResString(kCloneText), LoadResString(kNoSourceText));
        return kNoError;
    }
    CloneOffset offset{stamp.source.v - click.v, stamp.source.h - click.h};
    if (tool.options.cloneStyle == kAligned) {
        if (std::exchange(stamp.isSourceNew, false)) stamp.alignedOffset = offset;
        offset = stamp.alignedOffset;
    }
    return RubberStampStroke(tool, press, offset).Run();
}

bool OfferToSetSource() {
    constexpr int32_t kSetSourceText = 18039, kSetSourceCursor = 5381;
    host->ShowHelpText(LoadResString(kSetSourceText), kToolPrompt);
    host->SetModuleCursor(moduleInstance, kSetSourceCursor);
    return true;
}

// While Alt is down the brush's outline gives way to the tool's own cursor.
bool RubberStampKeyDown(RubberStampData& stamp, int16_t key) {
    if (key != kCodeAlt) return false;
    if (!stamp.cursorBeforeAlt) stamp.cursorBeforeAlt = host->GetPaintCursorPreference();
    host->SetPaintCursorPreference(kPaintCursorTool);
    return OfferToSetSource();
}

void RubberStampKeyUp(RubberStampData& stamp, int16_t key) {
    SetPaintCursor(stamp.Row());
    host->ShowHelpText("", kToolPrompt);
    if (key == kCodeAlt && stamp.cursorBeforeAlt)
        host->SetPaintCursorPreference(std::exchange(stamp.cursorBeforeAlt, {}));
}

uint8_t RubberStampToolHandler(ListenerRef tool, void* auxData, uint32_t message, void* params) {
    const auto stamp = [&]() -> RubberStampData& { return static_cast<RubberStampData&>(ToolData(tool)); };
    switch (message) {
    case kMsgPaintSetCursor:
        if (static_cast<PaintPointer*>(params)->modifiers & kOptionKey) return OfferToSetSource();
        break;
    case kMsgPaintModifierDown:
        return RubberStampKeyDown(stamp(), static_cast<PaintModifier*>(params)->key);
    case kMsgPaintModifierUp:
        RubberStampKeyUp(stamp(), static_cast<PaintModifier*>(params)->key);
        return 0;
    case kMsgPaintToolActivate:
        if (StrengthToPercent(stamp().options.strength) == 0) stamp().options.strength = kFull;
        break;
    }
    return PaintToolHandler(tool, auxData, message, params);
}

using O = PaintToolOptions;
constexpr int16_t kFirstStyleText = 800;
constexpr OptionField kFields[] = {
    FadeStepsField(4, 100, 256),
    SwitchField(&O::fadeSize, 8, 102),
    SwitchField(&O::fadeStrength, 12, 101),
    SwitchField(&O::pressureSize, 16, 103),
    SwitchField(&O::pressureStrength, 20, 104),
    {&O::cloneStyle, 24, 2, kAligned, 108, kAligned, kImpressionist, kFirstStyleText},
    BrushField(28, 10),
    ModeField(32),
    StrengthField(34, 255)};
constexpr OptionsRecord RubberStampOptions{
    .version = 257, .size = 36, .fields = kFields, .pressureFrame = 112};

constexpr StrokeRules kRules{.stamp = StampCoverageToLevel,
                             .fadesFirstDab = false,
                             .redraw = RedrawRule::kBeforeWastedArea,
                             .countsWholeSeconds = true};
} // namespace

const PaintTool kRubberStamp{.code = FourCC("stam"),
                             .id = 16170,
                             .resource = 5380,
                             .shortcut = 's',
                             .texts = kRubberStampTexts,
                             .sliderName = kOpacityText,
                             .traits = kUsesBrushes,
                             .options = &RubberStampOptions,
                             .modes = &kStampModes,
                             .contextMenu = ContextMenuKind::kPaintModes,
                             .begin = PressRubberStamp,
                             .stroke = &kRules,
                             .entry = StrokeEntry,
                             .handler = RubberStampToolHandler,
                             .dataSize = sizeof(RubberStampData)};
