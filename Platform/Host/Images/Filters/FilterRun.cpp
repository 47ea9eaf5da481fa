#include "Platform/Host/Images/Filters/FilterRun.h"

#include "Platform/Host/Images/Parallel.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <algorithm>
#include <cstring>

namespace {
struct FilterSettings {
    int32_t bands = kMostBands;
};

FilterRun* current = nullptr;

bool IsEmptyRect(const ShortRect& rect) {
    return rect.top >= rect.bottom || rect.left >= rect.right;
}

Status GetProperty(OwnerCode signature, OwnerCode key, int32_t index, int32_t* simple,
                   LockableHandle* complex) {
    const ImageDocInfo* info = host->GetImageDocInfo(host->GetPaintEditDocument());
    if (!info || signature != FourCC("8BIM")) return kBadParameter;
    if (key == FourCC("mode") && simple) {
        *simple = info->mode;
        return kNoError;
    }
    if (key == FourCC("nmch") && complex && index >= 0 && index < info->image->channelCount) {
        const char* name = info->image->channels[index].name;
        const size_t length = std::strlen(name);
        const AnyBlock text = host->AllocateBlock(int64_t(length), kMovable);
        if (!text) return kOutOfMemory;
        std::memcpy(text, name, length);
        *complex = host->MakeDataHandle(text);
        return kNoError;
    }
    return kBadParameter;
}
} // namespace

void SetFilterBands(int32_t count) {
    State<FilterSettings>().bands = std::clamp<int32_t>(count, 1, kMostBands);
}

int32_t GetFilterBands() {
    return State<FilterSettings>().bands;
}

void FillCommonFields(FilterRecord& record) {
    record.handleProcs = &kHandleProcedures;
    record.getPropertyObsolete = GetProperty;
    record.displayPixels = DisplayPixels;
}

// The procedures in the record find their run through `current`.
struct RunCallbacks {
    static Status AdvanceState() { return current->pixels.Advance(current->record); }

    static bool IsAborted() { return current->isCancelled; }

    static void TellProgress(int32_t done, int32_t total) {
        if (current->setup.progress && !current->setup.progress(done, total)) current->isCancelled = true;
    }

    static void SetPreview(int32_t on) { current->isPreviewOn = on != 0; }

    static Status SetFilterProc(FilterEntry entry) {
        current->driven = entry;
        current->isValid = true;
        current->isInRect = false;
        current->nextRect = 0;
        current->pixels.Restart();
        return kNoError;
    }

    static int16_t PreviewIdle() { return current->PreviewIdle(); }

    static void PreviewInvalidate() { current->isValid = false; }

    static void RunBands(int16_t count, const ShortRect* bands, BandWorker worker, void* userData) {
        FilterRecord* record = &current->record;
        ParallelFor(count, [=](int32_t i) { worker(&bands[i], record, userData); });
    }
};

FilterRun::FilterRun(DocumentRef reference, const FilterSetup& setup)
    : setup(setup), document(*FindPaintDocument(reference)), pixels(document), outer(current) {
    current = this;
    record.hostProc = &extension;
    extension.documentRef = reference;
    extension.bandCount = int16_t(GetFilterBands());
    extension.SetPreview = RunCallbacks::SetPreview;
    extension.SetFilterProc = RunCallbacks::SetFilterProc;
    extension.PreviewIdle = RunCallbacks::PreviewIdle;
    extension.PreviewInvalidate = RunCallbacks::PreviewInvalidate;
    extension.RunBands = RunCallbacks::RunBands;

    FillCommonFields(record);
    record.abortProc = RunCallbacks::IsAborted;
    record.progressProc = RunCallbacks::TellProgress;
    record.advanceState = RunCallbacks::AdvanceState;
    record.parameters = setup.parameters ? *setup.parameters : AnyBlock();
    pixels.Describe(record);

    if (!setup.values.empty()) descriptor.descriptor = NewDescriptor(setup.values);
    descriptor.readDescriptorProcs = &kReadDescriptorProcedures;
    descriptor.writeDescriptorProcs = &kWriteDescriptorProcedures;
    record.descriptorParameters = &descriptor;
}

FilterRun::~FilterRun() {
    if (descriptor.descriptor) kHandleProcedures.disposeProc(descriptor.descriptor);
    current = outer;
}

Status FilterRun::Send(FilterSelector selector) {
    Status result = kNoError;
    setup.entry(selector, &record, &noData, &result);
    // Kept at once: the filter may run again inside its own dialog.
    if (setup.parameters) *setup.parameters = record.parameters;
    return result;
}

Status FilterRun::Begin() {
    Status status = setup.withDialog ? Send(kFilterSelectorParameters) : kNoError;
    if (status == kNoError) status = Send(kFilterSelectorPrepare);
    if (status == kNoError) status = Send(kFilterSelectorStart);
    return status;
}

Status FilterRun::Ask() {
    const Status status = Begin();
    Send(kFilterSelectorFinish);
    return status;
}

Status FilterRun::Run() {
    Status status = Begin();
    if (status == kNoError) status = WorkThrough();
    // Filters free their working memory here, also after a failure.
    Send(kFilterSelectorFinish);
    if (status == kNoError) pixels.Keep(record.autoMask);
    return status;
}

// A filter that is driven gets all work rectangles that the preview hasn't done yet. Any other goes on by
// itself until it asks for nothing more.
Status FilterRun::WorkThrough() {
    Status status = kNoError;
    if (driven) {
        while (status == kNoError && (isInRect || NextRect())) status = Step();
        return status == kNoError ? Send(kFilterSelectorContinue) : status;
    }
    while (status == kNoError && !(IsEmptyRect(record.outRect) && IsEmptyRect(record.inRect))) {
        status = pixels.Advance(record);
        if (status == kNoError) status = Send(kFilterSelectorContinue);
        if (isCancelled) status = kUserCanceled;
    }
    return status;
}

// The work rectangles are squares of tiles, row by row.
bool FilterRun::NextRect() {
    const ShortRect& all = record.filterRect;
    if (IsEmptyRect(all)) return false;
    const int32_t top = all.top / kMostWorkSide, left = all.left / kMostWorkSide;
    const int32_t across = (all.right + kMostWorkSide - 1) / kMostWorkSide - left;
    const int32_t y = (top + nextRect / across) * kMostWorkSide,
                  x = (left + nextRect % across) * kMostWorkSide;
    if (y >= all.bottom) return false;
    ++nextRect;
    extension.workRect = {int16_t(std::max<int32_t>(y, all.top)), int16_t(std::max<int32_t>(x, all.left)),
                          int16_t(std::min<int32_t>(y + kMostWorkSide, all.bottom)),
                          int16_t(std::min<int32_t>(x + kMostWorkSide, all.right))};
    record.inRect = record.outRect = record.maskRect = {};
    Status ignored = kNoError;
    driven(kFilterSelectorBeginRect, &record, &noData, &ignored);
    isInRect = true;
    return true;
}

Status FilterRun::Step() {
    Status status = kNoError;
    driven(kFilterSelectorProcessRect, &record, &noData, &status);
    pixels.StoreOutput();
    isInRect = status == kNoError && !IsEmptyRect(record.outRect);
    return status;
}

Status FilterRun::PreviewIdle() {
    if (!driven || !isPreviewOn || !isValid || !(isInRect || NextRect())) return kNoError;
    return Step();
}
