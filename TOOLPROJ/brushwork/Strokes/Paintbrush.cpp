// The Paintbrush paints softly up to its opacity; the Marker, its twin, gives that to all that it touches.
#include "TOOLPROJ/brushwork/Brushes/Outline.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"

namespace {
constexpr std::array<OptionField, 8> BrushToolOptions(int16_t brush) {
    using O = PaintToolOptions;
    return {FadeStepsField(4, 110),
            SwitchField(&O::fadeStrength, 8, 150),
            SwitchField(&O::fadeSize, 16, 120),
            SwitchField(&O::pressureSize, 20, 210),
            SwitchField(&O::pressureStrength, 28, 240),
            BrushField(32, brush),
            ModeField(36),
            StrengthField(38, 255)};
}
constexpr auto kPaintbrushFields = BrushToolOptions(10), kMarkerFields = BrushToolOptions(5);
constexpr OptionsRecord kPaintbrushOptions{
    .version = 257, .size = 40, .fields = kPaintbrushFields, .pressureFrame = 290};
constexpr OptionsRecord kMarkerOptions{
    .version = 257, .size = 40, .fields = kMarkerFields, .pressureFrame = 280};

constexpr StrokeRules kPaintbrushRules{
    .stamp = StampCoverageToLevel, .subpixels = Subpixels::kWhenAntiAliased, .fadesFirstDab = false};
constexpr StrokeRules kMarkerRules{.stamp = StampCoverageHard, .fadesFirstDab = false};

uint8_t PaintbrushToolHandler(ListenerRef tool, void* auxData, uint32_t message, void* params) {
    if (message != kMsgToolPointerMoved) return PaintToolHandler(tool, auxData, message, params);
    const ToolPointer& pointer = *static_cast<ToolPointer*>(params);
    ShowBrushOutlineAt({pointer.v, pointer.h});
    return 1;
}
} // namespace

const PaintTool kPaintbrush{.code = FourCC("pbrs"),
                            .id = 16130,
                            .resource = 5340,
                            .shortcut = 'b',
                            .texts = kPaintbrushTexts,
                            .sliderName = kOpacityText,
                            .traits = kUsesBrushes | kForwards,
                            .options = &kPaintbrushOptions,
                            .modes = &kPaintModes,
                            .contextMenu = ContextMenuKind::kPaintModes,
                            .begin = RunStroke<>,
                            .stroke = &kPaintbrushRules,
                            .entry = StrokeEntry,
                            .handler = PaintbrushToolHandler};

const PaintTool kMarker{.code = FourCC("pmrk"),
                        .id = 16080,
                        .resource = 5280,
                        .shortcut = 'h',
                        .texts = kMarkerTexts,
                        .sliderName = kOpacityText,
                        .traits = kUsesBrushes | kForwards,
                        .options = &kMarkerOptions,
                        .modes = &kPaintModes,
                        .contextMenu = ContextMenuKind::kPaintModes,
                        .begin = RunStroke<>,
                        .stroke = &kMarkerRules,
                        .entry = StrokeEntry};
