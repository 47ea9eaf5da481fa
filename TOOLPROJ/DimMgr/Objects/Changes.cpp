#include "TOOLPROJ/DimMgr/Objects/Changes.h"

#include "TOOLPROJ/DimMgr/Dialogs/Dialogs.h"
#include "TOOLPROJ/DimMgr/Records/Fonts.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Texts.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace measure {

namespace {

struct KeptDimension {
    ObjectRef object;
    DimObjectRecord record;
    FixedRect frame;
};
static_assert(sizeof(KeptDimension) == 440);

KeptDimension Keep(ObjectRef object) {
    KeptDimension kept{object, RecordOf(object).value_or(DimObjectRecord{}), {}};
    host->GetObjectLocalBounds(object, &kept.frame);
    return kept;
}

int32_t ExchangeDimension(UndoRef step, UndoAction action, void*) {
    if (action != kUndoStep && action != kRedoStep) return 0;
    auto& kept = *static_cast<KeptDimension*>(host->GetUndoStepData(step));
    const KeptDimension present = Keep(kept.object);
    host->NotifyObjectChange(kept.object, true);
    host->SetObjectPrivateData(kept.object, &kept.record, sizeof kept.record);
    host->SetObjectFrame(kept.object, &kept.frame);
    host->NotifyObjectChange(kept.object, false);
    kept = present;
    return 0;
}

template <class Work> Status ChangeSettings(ObjectRef object, Work work) {
    UndoableChange change(LoadResString(kTextUndoSettings), LoadResString(kTextRedoSettings));
    if (change.Refusal()) return change.Refusal();
    UndoRef step;
    if (const Status status = host->NewUndoStep(&step, ExchangeDimension, sizeof(KeptDimension), 0))
        return change.End(status);
    *static_cast<KeptDimension*>(host->GetUndoStepData(step)) = Keep(object);
    work();
    host->NotifyObjectChange(object, false);
    host->ReportObjectOperation(object, kOperationGeometry); // smart lines hold on to its frame
    return change.End(host->CommitUndoStep(step, kNoError));
}

struct StyleChange {
    uint32_t mask;
    int16_t font;
    uint8_t face;
    bool addsFace;
    int16_t size;
};

StyleChange ChangeOf(const ApplyTextStyleParams& params) {
    constexpr int16_t kAll = 0, kFace = 1, kSize = 3, kFont = 4, kPending = 0x40;
    if (params.kind & kPending) {
        const TextStyle& style = hostGlobals->pendingTextStyle;
        return {hostGlobals->pendingTextStyleMask, style.font, style.face, style.applied != 0, style.size};
    }
    const auto bit = [&](int16_t kind, uint32_t mask) {
        return params.kind == kind || params.kind == kAll ? mask : 0;
    };
    const auto& given = params.attributes;
    return {bit(kFace, kApplyFace) | bit(kSize, kCharSize) | bit(kFont, kCharFont), given.font, given.style,
            given.adds != 0, given.size};
}

// Where some faces are to be kept, the new ones come on top of them.
int16_t ChangedFace(int16_t face, const StyleChange& change) {
    constexpr uint32_t kKeepsSome = 0x6000000, kRemoves = 0x20;
    const bool keepsSome = (change.mask & kKeepsSome) == kKeepsSome;
    if (keepsSome) face &= hostGlobals->styleKeepBits;
    if (change.mask & kRemoves) return int16_t(face & ~change.face);
    return keepsSome || (change.addsFace && change.face) ? int16_t(face | change.face) : change.face;
}

} // namespace

void EditDimension(ObjectRef object) {
    std::optional<DimObjectRecord> record = RecordOf(object);
    if (!record) return;
    if (host->IsObjectLocked(object)) {
        host->ShowAlert(LoadResString(kTextLocked), LoadResString(kTextOK), "", "");
        return;
    }
    if (RunSettingsDialog(*record)) ChangeSettings(object, [&] { RebuildDimension(object, *record); });
}

// The points follow the frame by themselves; the text does only when the host scales contents.
void ResizeDimension(const ResizeObjectParams& params) {
    constexpr int16_t kScalesContents = 3;
    if (hostGlobals->resizeMode != kScalesContents || !RecordOf(params.object)) return;
    KeptDimension now = Keep(params.object);
    const double before = FromFixed(now.frame).Width();
    if (before == 0) return;
    int16_t& size = now.record.textStyle.size;
    const double scaled = size * FromFixed(*params.bounds).Width() / before + kRounding;
    const auto newSize = int16_t(std::clamp<double>(scaled, 1, INT16_MAX));
    if (size == 0 || size == newSize) return;
    size = newSize;
    ChangeSettings(params.object,
                   [&] { host->SetObjectPrivateData(params.object, &now.record, sizeof now.record); });
}

Status ApplyTextStyle(const ApplyTextStyleParams& params) {
    std::optional<DimObjectRecord> record = RecordOf(params.object);
    if (host->IsTextEditBusy() || !record) return -1;
    if (record->subtype == kDimCentreMark) return kNoError;
    const StyleChange change = ChangeOf(params);
    DimTextStyle& style = record->textStyle;
    if (change.mask & kApplyFace) style.style = ChangedFace(style.style, change);
    if (change.mask & kCharSize && change.size > 0) style.size = change.size;
    if (change.mask & kCharFont) SetFont(*record, change.font);
    return ChangeSettings(params.object, [&] { RebuildDimension(params.object, *record); });
}

} // namespace measure
