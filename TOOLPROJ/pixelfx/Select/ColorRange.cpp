#include "TOOLPROJ/pixelfx/Commands.h"
#include "TOOLPROJ/pixelfx/Frame/Settings.h"
#include "TOOLPROJ/pixelfx/Select/ColorRangeRun.h"

#include <algorithm>

namespace {
struct ColorRangeSettings {
    int16_t previewItem; // of the menu of previews, counted from 0
    int16_t fuzziness;
    int16_t view; // 1: the image
    int16_t selectMode;
    int16_t imageMode;
    int16_t unused10;
    int32_t dimmed; // 1 unless colours are sampled
};
static_assert(sizeof(ColorRangeSettings) == 16);
constexpr int32_t kSettingsId = 16700, kVersion = 273;

// Settings from an image of another mode are of no use.
void ReadSettings(ColorRangeState& run) {
    ColorRangeSettings settings{};
    if (!ReadFilterSettings(kSettingsId, kVersion, &settings, sizeof settings) ||
        settings.imageMode != run.imageMode)
        return;
    run.range.fuzziness = std::clamp<int16_t>(settings.fuzziness, 0, kMostFuzziness);
    run.showsImage = settings.view != 0;
    if (settings.selectMode > kSelectSampledColors && settings.selectMode < kSelectOutOfGamut)
        run.range.mode = SelectMode(settings.selectMode);
    if (settings.previewItem >= 2 && settings.previewItem <= kPreviewMask + 1)
        run.previewKind = RangePreviewKind(settings.previewItem - 1);
}

void WriteSettings(const ColorRangeState& run) {
    const bool isSampled = run.range.mode == kSelectSampledColors;
    const ColorRangeSettings settings{int16_t(run.previewKind ? run.previewKind + 1 : 0),
                                      run.range.fuzziness,
                                      run.showsImage,
                                      run.range.mode,
                                      run.imageMode,
                                      0,
                                      !isSampled};
    WriteFilterSettings(kSettingsId, kVersion, &settings, sizeof settings);
}

Status FinishTiles(ColorRangeState& run) {
    constexpr int32_t kTitle = 18121;
    const int32_t total = run.CountLeft();
    if (!total) return kNoError;
    Status status = kNoError;
    run.session.BeginPaintProgress(run.document, LoadResString(kTitle));
    while (!status && run.CountLeft()) {
        status = run.ComputeRangeTile();
        run.session.UpdatePaintProgress(run.document, total - run.CountLeft(), total);
        if (!status) status = run.session.CheckPaintContinue(run.document);
    }
    run.session.EndPaintProgress(run.document);
    return status;
}

Status SelectColorRange(DocumentRef document, SelectionChange& change) {
    Status status = change.Begin();
    if (status) return status;

    host->SyncSessionPixels(document);
    ColorRangeState run(document, change);
    ReadSettings(run);
    status = run.ReadRangeProxy();
    if (!status) status = run.ListMask();
    if (!status) {
        status = RunColorRangeDialog(run);
        if (!status) WriteSettings(run);
        if (!status) status = FinishTiles(run);
        run.UnlistMask();
    }
    return status ? status : change.Keep();
}
} // namespace

void RunColorRange(int16_t) {
    constexpr int32_t kAction = 18131, kSuiteMissing = 18139, kUndoText = 18142;
    const DocumentRef document = host->GetPaintEditDocument();
    const ImageDocInfo* info = document ? host->GetImageDocInfo(document) : nullptr;
    if (!info || info->mode == kBitmapMode || info->mode == kMultichannelMode) return;
    SelectionChange change(document, kUndoText);
    if (const Status status = change.session ? change.utils.status : change.session.status)
        host->ReportError(status, LoadResString(kAction), LoadResString(kSuiteMissing));
    else
        host->ReportError(SelectColorRange(document, change), LoadResString(kAction), nullptr);
}
