#include "Platform/Host/Document/Images/Filters/FilterRun.h"

#include <algorithm>

namespace {
bool IsEmptyRect(const ShortRect& rect) {
    return rect.top >= rect.bottom || rect.left >= rect.right;
}
} // namespace

FilterRun::FilterRun(DocumentRef reference, const FilterSetup& setup)
    : PluginRun(reference, setup.entry), setup(setup) {
    if (setup.parameters) record.parameters = *setup.parameters;
    if (!setup.values.empty()) descriptor.descriptor = NewDescriptor(setup.values);
    descriptor.readDescriptorProcs = &kReadDescriptorProcedures;
    descriptor.writeDescriptorProcs = &kWriteDescriptorProcedures;
    record.descriptorParameters = &descriptor;
}

FilterRun::~FilterRun() {
    if (descriptor.descriptor) kHandleProcedures.disposeProc(descriptor.descriptor);
}

Status FilterRun::SendKept(FilterSelector selector) {
    const Status status = Send(selector);
    if (setup.parameters) *setup.parameters = record.parameters;
    return status;
}

Status FilterRun::Run(ReplacedPixels* replaced) {
    Status status = setup.withDialog ? SendKept(kFilterSelectorParameters) : kNoError;
    if (status == kNoError) status = SendKept(kFilterSelectorPrepare);
    if (status == kNoError) status = SendKept(kFilterSelectorStart);
    if (status == kNoError) status = WorkThrough();
    // Filters free their working memory here, also after a failure.
    SendKept(kFilterSelectorFinish);
    DropPreview();
    if (status != kNoError) return status;
    ReplacedPixels old = pixels.Keep(record.autoMask);
    if (replaced) *replaced = std::move(old);
    return kNoError;
}

// A filter that is driven gets all work rectangles that the preview hasn't done yet. Any other goes on by
// itself until it asks for nothing more.
Status FilterRun::WorkThrough() {
    Status status = kNoError;
    if (driven) {
        while (status == kNoError && HasWork()) status = Step();
        return status == kNoError ? SendKept(kFilterSelectorContinue) : status;
    }
    while (status == kNoError && !(IsEmptyRect(record.outRect) && IsEmptyRect(record.inRect))) {
        status = pixels.Advance(record);
        if (status == kNoError) status = SendKept(kFilterSelectorContinue);
        if (isCancelled) status = kUserCanceled;
    }
    return status;
}

bool FilterRun::HasWork() {
    if (!isInRect && nextRect < workRects.size()) {
        BeginRect(driven, workRects[nextRect++]);
        isInRect = true;
    }
    return isInRect;
}

Status FilterRun::Step() {
    bool isDone = false;
    const Status status = ProcessRect(driven, &isDone);
    isInRect = !isDone;
    return status;
}

Status FilterRun::SetFilterProc(FilterEntry newEntry) {
    driven = newEntry;
    isValid = true;
    isInRect = false;
    workRects = WorkRects(kMostWorkSide);
    std::stable_partition(workRects.begin(), workRects.end(), [&](const ShortRect& rect) {
        const ShortRect& seen = setup.viewer.seen;
        return rect.left < seen.right && seen.left < rect.right && rect.top < seen.bottom &&
               seen.top < rect.bottom;
    });
    nextRect = 0;
    DropPreview();
    pixels.Restart();
    return kNoError;
}

int16_t FilterRun::PreviewIdle() {
    if (!driven || !isPreviewOn || !isValid || !HasWork()) return kNoError;
    const Status status = Step();
    if (status == kNoError && !isInRect) {
        preview = pixels.Preview(record.autoMask);
        Redraw(extension.workRect);
    }
    return status;
}

void FilterRun::PreviewInvalidate() {
    isValid = false;
    DropPreview();
}

void FilterRun::SetPreview(bool on) {
    isPreviewOn = on;
    if (!preview.empty()) Redraw(record.filterRect);
}

void FilterRun::ExchangePreview() {
    if (isPreviewOn) pixels.Exchange(preview);
}

void FilterRun::DropPreview() {
    if (preview.empty()) return;
    preview.clear();
    Redraw(record.filterRect);
}

void FilterRun::Redraw(const ShortRect& changed) {
    if (setup.viewer.redraw) setup.viewer.redraw(changed);
}

void FilterRun::TellProgress(int32_t done, int32_t total) {
    if (setup.progress && !setup.progress(done, total)) isCancelled = true;
}
