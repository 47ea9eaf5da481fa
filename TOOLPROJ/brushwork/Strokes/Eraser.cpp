// The Eraser paints the background colour, or makes an image that has transparency transparent.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"

namespace {
class EraserStroke : public Stroke {
    using Stroke::Stroke;

    Status Begin() override {
        erasingStroke = true;
        std::copy_n(record->backColor, kColorBytes, record->foreColor);
        return kNoError;
    }
};

// What floats has colours alone, and would get the background colour where it is to become transparent.
Status Erase(PaintToolData& tool, const PaintBegin& press) {
    const Status status =
        host->GetTransparencyFillFlag(press.document) ? PutDownFloat(PaintContext(press)) : kNoError;
    return status ? status : RunStroke<EraserStroke>(tool, press);
}

using O = PaintToolOptions;
constexpr OptionField kFields[] = {SwitchField(&O::fadeSwitch, 0, 0),
                                   FadeStepsField(4, 110),
                                   SwitchField(&O::fadeStrength, 8, 150),
                                   SwitchField(&O::fadeSize, 12, 120),
                                   SwitchField(&O::pressureSize, 16, 210),
                                   SwitchField(&O::pressureStrength, 20, 240),
                                   BrushField(24, 15),
                                   StrengthField(28, 255)};
constexpr OptionsRecord EraserOptions{.version = 0x1110001, .size = 32, .fields = kFields};

constexpr StrokeRules kRules{.stamp = StampCoverageToLevel,
                             .spacing = Spacing::kFixed,
                             .redraw = RedrawRule::kBeforeWastedArea,
                             .countsWholeSeconds = true};
} // namespace

const PaintTool kEraser{.code = FourCC("eras"),
                        .id = 16060,
                        .resource = 5260,
                        .shortcut = 'e',
                        .texts = kEraserTexts,
                        .sliderName = kOpacityText,
                        .traits = kUsesBrushes | kForwards | kForwardsPressAsIs,
                        .options = &EraserOptions,
                        .contextMenu = ContextMenuKind::kDimmedModes,
                        .begin = Erase,
                        .stroke = &kRules,
                        .entry = StrokeEntry};
