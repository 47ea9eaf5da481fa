// The Blend tool: a gradient from where the drag begins to where it ends, shown whenever the pointer rests.
#include "TOOLPROJ/brushwork/Fills/BlendRendering.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"

#include <optional>

namespace {
void BlendEntry(int16_t selector, FilterRecord* record, void** data, Status* result);

class BlendDrag {
public:
    BlendDrag(const PaintToolOptions& options, PaintModeEngine mode) : options(options), mode(mode) {}

    Status Serve(int16_t selector, FilterRecord& record) {
        switch (selector) {
        case kFilterSelectorPrepare:
            record.hostProc->usesPointer = true;
            break;
        case kPaintSelectorStrokeBegin:
            BeginBlendDrag(record);
            break;
        case kPaintSelectorStrokeStep:
            return TrackBlendDrag(*record.hostProc);
        case kFilterSelectorProcessRect:
            return rendering ? rendering->RenderBlendTile(record, record.hostProc->workRect, start, end)
                             : kOutOfMemory;
        case kPaintSelectorStrokeEnd:
            return RenderIfPending(*record.hostProc);
        }
        return kNoError;
    }

private:
    static ShortPoint PointerPixel(const FilterHostExtension& extension) {
        return {int16_t(extension.pointerV >> 16), int16_t(extension.pointerH >> 16)};
    }
    bool HasLength() const { return start.v != end.v || start.h != end.h; }

    void BeginBlendDrag(const FilterRecord& record) {
        start = end = PointerPixel(*record.hostProc);
        rendering.emplace(record, options, mode);
    }

    Status TrackBlendDrag(FilterHostExtension& extension) {
        constexpr double kRestSeconds = 0.1;
        const ShortPoint pointer = PointerPixel(extension);
        if (pointer.v == end.v && pointer.h == end.h) {
            const bool hasRested = lastMoveTime && host->GetTimeSeconds() - *lastMoveTime > kRestSeconds;
            return hasRested ? RenderIfPending(extension) : kNoError;
        }
        if (!lastMoveTime) extension.PreviewInvalidate();
        lastMoveTime = host->GetTimeSeconds();
        const bool wasShown = HasLength();
        end = pointer;
        if (HasLength() != wasShown) extension.SetPreview(HasLength());
        return kNoError;
    }

    Status RenderIfPending(FilterHostExtension& extension) {
        if (!lastMoveTime || !HasLength()) return kNoError;
        lastMoveTime.reset();
        return extension.SetFilterProc(BlendEntry);
    }

    const PaintToolOptions options;
    const PaintModeEngine mode;
    ShortPoint start{}, end{};
    std::optional<double> lastMoveTime; // since the blend was last rendered
    std::optional<BlendRendering> rendering;
};

void BlendEntry(int16_t selector, FilterRecord* record, void** data, Status* result) {
    *result = WithMemory([&] { return static_cast<BlendDrag*>(*data)->Serve(selector, *record); });
}

Status RunBlendStroke(PaintToolData& tool, const PaintBegin& press) {
    BlendDrag drag(tool.options, ModeForImage(tool, press.imageMode));
    void* data = &drag;
    return press.session->RunPaintStroke(press.document, tool.propertyList, &data);
}

// The entries of the dialog's pop-up.
constexpr struct {
    BlendColorKind colorKind;
    bool foregroundFirst, transparent;
} kColorOrders[] = {{kTwoColors, true, false},
                    {kTwoColors, true, true},
                    {kTwoColors, false, true},
                    {kClockwiseSpectrum, false, false},
                    {kCounterclockwiseSpectrum, true, false}};

int32_t ColorOrderOf(const PaintToolOptions& options) {
    if (options.colorKind != kTwoColors) return options.colorKind == kClockwiseSpectrum ? 4 : 5;
    return !options.foregroundFirst ? 3 : options.transparent ? 2 : 1;
}

uint8_t BlendOptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    constexpr int32_t kOrder = 114, kLinear = 117, kRadial = 118, kOffsetLabel = 224;
    constexpr int32_t kFirstOrderText = 203, kLastOrderText = 207;
    PaintToolOptions& options = static_cast<EditedOptions*>(host->GetDialogUserData(dialog))->options;
    if (message == kMsgDialogInit) {
        host->AddPopUpMenuItem(dialog, kOrder, moduleInstance, kFirstOrderText, kLastOrderText);
        host->SetDialogItemValue(dialog, kOrder, ColorOrderOf(options));
        host->AddRadioButtonItem(dialog, kLinear);
        host->AddRadioButtonItem(dialog, kRadial);
    } else if (message != kMsgDialogItemHit) {
        return 0;
    } else if (item == kLinear || item == kRadial) {
        options.radial = item == kRadial;
    } else if (item == kOrder) {
        const auto& order = kColorOrders[std::max(int32_t(host->GetDialogItemValue(dialog, kOrder)), 1) - 1];
        options.colorKind = order.colorKind;
        options.foregroundFirst = order.foregroundFirst;
        options.transparent = order.transparent;
    }
    host->SetDialogItemValue(dialog, kLinear, !options.radial);
    host->SetDialogItemValue(dialog, kRadial, options.radial);
    SetItemEnabled(dialog, kOffsetLabel, options.radial);
    return OptionsDialogProc(dialog, item, message, data);
}

using O = PaintToolOptions;
constexpr OptionField kFields[] = {
    {&O::colorKind, 0, 2, kTwoColors, 0, kTwoColors, kCounterclockwiseSpectrum},
    {&O::radial, 2, 1},
    {&O::foregroundFirst, 3, 1, 1},
    {&O::transparent, 4, 1},
    {&O::skew, 6, 2, 50, 105, 13, 87},
    {&O::offset, 8, 2, 0, 106, 0, 99},
    ModeField(10),
    StrengthField(12, 255)};
constexpr OptionsRecord BlendOptions{
    .version = 257, .size = 14, .fields = kFields, .dialog = BlendOptionsDialogProc};
} // namespace

const PaintTool kBlend{.code = FourCC("blen"),
                       .id = 16010,
                       .resource = 5210,
                       .shortcut = 'g',
                       .texts = kBlendTexts,
                       .sliderName = kOpacityText,
                       .traits = kForwards | kHasNoCursor,
                       .options = &BlendOptions,
                       .modes = &kBlendModes,
                       .contextMenu = ContextMenuKind::kPaintModes,
                       .begin = RunBlendStroke,
                       .entry = BlendEntry};
