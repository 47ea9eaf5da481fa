#include "TOOLPROJ/brushwork/Brushes/BrushDialogs.h"

#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/BrushTip.h"
#include "TOOLPROJ/brushwork/Frame/Options.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"

#include <cmath>
#include <string>

namespace {
constexpr int16_t kComputedDialog = 5215, kSampledDialog = 5217;
constexpr int32_t kOptionsTitle = 14301, kNewBrushTitle = 14302;
constexpr int16_t kUsualSpacing = 25;
constexpr int32_t kSpacingBox = 115, kSpacingSlider = 116, kSpacingField = 117, kRoundnessField = 118,
                  kAngleField = 119;
constexpr int32_t kDiameterSlider = 110, kDiameterField = 112, kTip = 120, kPreview = 121, kScaleLabel = 122,
                  kAntiAliasBox = 123;

// Most of a slider's way is for the small values.
double DiameterToSlider(int32_t value) {
    return value < 80    ? value / 100.0
           : value < 200 ? (value - 80) / 1700.0 + 0.8
                         : (value - 200) / 8000.0 + 0.9;
}
int32_t SliderToDiameter(double place) {
    constexpr double kSlack = 1e-9; // 0.85 is to give 130, not a hair less
    const double value = place <= 0.8   ? place * 100
                         : place <= 0.9 ? (place - 0.8) * 1000 + 80
                                        : (place - 0.9) * 8000 + 200;
    return std::max(int32_t(value + kSlack), 1);
}

// A number field, and the slider that goes with it.
struct Value {
    int16_t BrushInfo::*member;
    int32_t field, minimum, maximum;
    int32_t slider = 0;
    bool isPercent = false; // its slider is even

    double ToSlider(int32_t value) const { return isPercent ? value / 100.0 : DiameterToSlider(value); }
    int32_t FromSlider(double place) const {
        return isPercent ? int32_t(place * 100) : SliderToDiameter(place);
    }
};
// A sampled brush has the first one only, and no slider for it.
constexpr Value kValues[] = {{&BrushInfo::spacing, kSpacingField, 1, 1000, kSpacingSlider},
                             {&BrushInfo::diameter, kDiameterField, 1, kMostDiameter, kDiameterSlider},
                             {&BrushInfo::hardness, 114, 0, 100, 113, true},
                             {&BrushInfo::roundness, kRoundnessField, 0, 100},
                             {&BrushInfo::angle, kAngleField, -180, 180}};

struct BrushOptionsState {
    const BrushSuite& brushSuite;
    BrushInfo brush; // its spacing is what the field shows, also while spacing is off
    bool spacingOn;

    bool IsComputed() const { return brush.kind == kBrushKindComputed; }
};

int32_t PreviewScaleFor(const PixelRect& inner, int32_t diameter) {
    const int32_t limit = int32_t((std::max(Width(inner), Height(inner)) - 1) * 0.75 + 0.5);
    return diameter > limit ? (diameter + limit - 1) / std::max(limit, 1) : 1;
}

void DrawBrushPreview(const DialogDrawing& drawing, const BrushOptionsState& state) {
    host->FillRectangle(drawing.dc, &drawing.bounds, nullptr, kColorGround);
    host->FrameRectangle(drawing.dc, &drawing.bounds, nullptr, kColorFrame);
    const PixelRect inner = Grown(drawing.bounds, -1);
    BrushInfo small = state.brush;
    small.bounds = Narrow(inner);
    small.diameter = int16_t(small.diameter / PreviewScaleFor(inner, small.diameter));
    const RECT place{inner.left, inner.top, inner.right, inner.bottom};
    state.brushSuite.DrawBrushInfoShape(drawing.dc, &small, &place, kFull);
}

void ShowPreviewScale(HWND dialog, const BrushOptionsState& state) {
    ShortRect preview;
    host->GetDialogItemRect(dialog, kPreview, &preview);
    const std::string text =
        "1 : " + std::to_string(PreviewScaleFor(Grown(preview, -1), state.brush.diameter)) + "  ";
    host->SetDialogItemText(dialog, kScaleLabel, text.c_str());
}

void EnableSpacing(HWND dialog, const BrushOptionsState& state) {
    SetItemEnabled(dialog, kSpacingField, state.spacingOn);
    if (state.IsComputed()) SetItemEnabled(dialog, kSpacingSlider, state.spacingOn);
}

std::span<const Value> ValuesOf(const BrushOptionsState& state) {
    return std::span(kValues).first(state.IsComputed() ? std::size(kValues) : 1);
}

bool HasNumbers(HWND dialog, const BrushOptionsState& state) {
    std::vector<int32_t> fields;
    for (const Value& value : ValuesOf(state)) fields.push_back(value.field);
    return ValidateNumbers(dialog, fields);
}

void SetUpBrushOptionsItems(HWND dialog, const BrushOptionsState& state) {
    for (const Value& value : ValuesOf(state)) {
        AddWholeNumberItem(dialog, value.field, value.minimum, value.maximum, state.brush.*value.member);
        if (!value.slider || !state.IsComputed()) continue;
        host->AddSliderItem(dialog, value.slider, value.ToSlider(value.minimum), 1);
        host->SetDialogItemValue(dialog, value.slider, value.ToSlider(state.brush.*value.member));
    }
    host->AddCheckBoxItem(dialog, kSpacingBox);
    host->SetDialogItemValue(dialog, kSpacingBox, state.spacingOn);
    EnableSpacing(dialog, state);
    if (state.IsComputed()) {
        host->AddUserItem(dialog, kTip);
        host->AddUserItem(dialog, kPreview);
        ShowPreviewScale(dialog, state);
    } else {
        host->AddCheckBoxItem(dialog, kAntiAliasBox);
        host->SetDialogItemValue(dialog, kAntiAliasBox, state.brush.antiAlias);
    }
}

void TakeValue(HWND dialog, int32_t item, BrushOptionsState& state) {
    const double shown = host->GetDialogItemValue(dialog, item);
    for (const Value& value : kValues) {
        int16_t& number = state.brush.*value.member;
        if (item == value.slider) {
            number = int16_t(std::min(value.FromSlider(shown), value.maximum));
            host->SetDialogItemValue(dialog, value.field, number);
        } else if (item == value.field) {
            number = int16_t(std::clamp<double>(shown, value.minimum, value.maximum));
            if (value.slider && state.IsComputed())
                host->SetDialogItemValue(dialog, value.slider, value.ToSlider(number));
        }
    }
}

void TakeHit(HWND dialog, int32_t item, BrushOptionsState& state) {
    if (item == kAntiAliasBox) state.brush.antiAlias = host->GetDialogItemValue(dialog, item) != 0;
    if (item == kSpacingBox) state.spacingOn = host->GetDialogItemValue(dialog, item) != 0;
    EnableSpacing(dialog, state);
    if (!state.IsComputed()) return;
    ShowPreviewScale(dialog, state);
    for (const int32_t picture : {kTip, kPreview}) host->InvalidateDialogItem(dialog, picture);
}

uint8_t BrushOptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    BrushOptionsState& state = *static_cast<BrushOptionsState*>(host->GetDialogUserData(dialog));
    switch (message) {
    case kMsgDialogInit:
        SetUpBrushOptionsItems(dialog, state);
        return 1;
    case kMsgDialogItemChanged:
        TakeValue(dialog, item, state);
        return 1;
    case kMsgDialogItemHit:
        if (item == kCancelItem) return 0;
        if (item == kOKItem) return !HasNumbers(dialog, state); // the host ends the dialog
        TakeHit(dialog, item, state);
        return 1;
    case kMsgDialogDrawItem:
        if (item == kTip) DrawBrushTip(*static_cast<DialogDrawing*>(data), state.brush);
        if (item == kPreview) DrawBrushPreview(*static_cast<DialogDrawing*>(data), state);
        return 1;
    case kMsgDialogItemMouseDown: {
        if (item != kTip) return 0;
        const auto showTip = [&] {
            host->SetDialogItemValue(dialog, kAngleField, state.brush.angle);
            host->SetDialogItemValue(dialog, kRoundnessField, state.brush.roundness);
            host->DrawDialogItem(dialog, kTip);
        };
        TrackBrushTip(dialog, kTip, *static_cast<DialogMouse*>(data), state.brush, showTip,
                      [&] { host->DrawDialogItem(dialog, kPreview); });
        return 1;
    }
    }
    return 0;
}

Status AskForBrush(const BrushSuite& suite, int32_t title, BrushInfo& brush) {
    BrushOptionsState state{suite, brush, brush.spacing != 0};
    if (!state.spacingOn) state.brush.spacing = kUsualSpacing;
    if (RunDialog(state.IsComputed() ? kComputedDialog : kSampledDialog, BrushOptionsDialogProc, &state,
                  title) != kOKItem)
        return kUserCanceled;
    brush = state.brush;
    if (!state.spacingOn) brush.spacing = 0;
    return kNoError;
}
} // namespace

Status RunNewBrushDialog(BrushRef* brush) {
    const AcquiredBrushes suite;
    if (!suite) return suite.status;
    BrushInfo info{};
    info.kind = kBrushKindComputed;
    info.spacing = kUsualSpacing;
    info.diameter = 30;
    info.hardness = 50;
    info.roundness = 100;
    const Status status = AskForBrush(*suite, kNewBrushTitle, info);
    return status ? status : suite->NewBrush(brush, &info);
}

Status EditBrush(BrushRef* brush) {
    const AcquiredBrushes suite;
    if (!suite) return suite.status;
    BrushInfo info;
    suite->GetBrushInfo(*brush, &info);
    if (const Status status = AskForBrush(*suite, kOptionsTitle, info)) return status;
    if (info.kind != kBrushKindComputed) return suite->SetBrushInfo(*brush, &info);
    BrushRef changed;
    if (const Status status = suite->NewBrush(&changed, &info)) return status;
    suite->DisposeBrush(std::exchange(*brush, changed));
    return kNoError;
}
