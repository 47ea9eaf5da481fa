// The Airbrush builds its paint up, and goes on spraying while it is held still.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"

namespace {
using O = PaintToolOptions;
constexpr OptionField kFields[] = {FadeStepsField(4, 110),
                                   SwitchField(&O::fadeStrength, 8, 130),
                                   SwitchField(&O::fadeSize, 16, 120),
                                   SwitchField(&O::pressureStrength, 20, 220),
                                   SwitchField(&O::pressureSize, 28, 210),
                                   BrushField(32, 10),
                                   ModeField(36),
                                   StrengthField(38, 128)};
constexpr OptionsRecord AirbrushOptions{.version = 257, .size = 40, .fields = kFields};

constexpr StrokeRules kRules{
    .stamp = StampCoverageBuildUp, .repeatsAtRest = true, .redraw = RedrawRule::kChangedArea};
} // namespace

const PaintTool kAirbrush{.code = FourCC("pair"),
                          .id = 16000,
                          .resource = 5200,
                          .shortcut = 'a',
                          .texts = kAirbrushTexts,
                          .sliderName = kPressureText,
                          .traits = kUsesBrushes | kForwards,
                          .options = &AirbrushOptions,
                          .modes = &kPaintModes,
                          .contextMenu = ContextMenuKind::kPaintModes,
                          .begin = RunStroke<>,
                          .stroke = &kRules,
                          .entry = StrokeEntry};
