#include "Platform/Host/Document/Images/Filters/PluginRun.h"

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <cstring>

namespace {
struct FilterSettings {
    int32_t bands = kMostBands;
};

PluginRun* current = nullptr;

Status GetProperty(OwnerCode signature, OwnerCode key, int32_t index, int32_t* simple,
                   LockableHandle* complex) {
    const ImageDocInfo* info = GetImageDocInfo(GetPaintEditDocument());
    if (!info || signature != FourCC("8BIM")) return kBadParameter;
    if (key == FourCC("mode") && simple) {
        *simple = info->mode;
        return kNoError;
    }
    if (key == FourCC("nmch") && complex && index >= 0 && index < info->image->channelCount) {
        const char* name = info->image->channels[index].name;
        const size_t length = std::strlen(name);
        const AnyBlock text = AllocateBlock(int64_t(length), kMovable);
        if (!text) return kOutOfMemory;
        std::memcpy(text, name, length);
        *complex = MakeDataHandle(text);
        return kNoError;
    }
    return kBadParameter;
}
} // namespace

// The procedures find their run through `current`.
struct PluginCallbacks {
    static Status AdvanceState() {
        const Status status = current->pixels.Advance(current->record);
        if (status == kNoError) current->TakeRedrawRequest();
        return status;
    }
    static bool IsAborted() { return current->isCancelled; }
    static void TellProgress(int32_t done, int32_t total) { current->TellProgress(done, total); }
    static void SetPreview(int32_t on) { current->SetPreview(on != 0); }
    static Status SetFilterProc(FilterEntry entry) { return current->SetFilterProc(entry); }
    static int16_t PreviewIdle() { return current->PreviewIdle(); }
    static void PreviewInvalidate() { current->PreviewInvalidate(); }
    static void RunBands(int16_t count, const ShortRect* bands, BandWorker worker, void* userData) {
        FilterRecord* record = &current->record;
        ParallelFor(count, [=](int32_t i) { worker(&bands[i], record, userData); });
    }
};

void SetFilterBands(int32_t count) {
    State<FilterSettings>().bands = std::clamp<int32_t>(count, 1, kMostBands);
}

int32_t GetFilterBands() {
    return State<FilterSettings>().bands;
}

void ExchangePreview() {
    if (current) current->ExchangePreview();
}

PluginRun::PluginRun(DocumentRef reference, FilterEntry entry)
    : entry(entry), document(*FindPaintDocument(reference)), pixels(document), outer(current) {
    current = this;
    record.hostProc = &extension;
    extension.documentRef = reference;
    extension.bandCount = int16_t(GetFilterBands());
    extension.SetPreview = PluginCallbacks::SetPreview;
    extension.SetFilterProc = PluginCallbacks::SetFilterProc;
    extension.PreviewIdle = PluginCallbacks::PreviewIdle;
    extension.PreviewInvalidate = PluginCallbacks::PreviewInvalidate;
    extension.RunBands = PluginCallbacks::RunBands;

    record.abortProc = PluginCallbacks::IsAborted;
    record.progressProc = PluginCallbacks::TellProgress;
    record.advanceState = PluginCallbacks::AdvanceState;
    record.handleProcs = &kHandleProcedures;
    record.getPropertyObsolete = GetProperty;
    record.displayPixels = DisplayPixels;
    pixels.Describe(record);
}

PluginRun::~PluginRun() {
    current = outer;
}

Status PluginRun::Send(FilterSelector selector) {
    Status result = kNoError;
    entry(selector, &record, &data, &result);
    return result;
}

std::vector<ShortRect> PluginRun::WorkRects(int32_t side) const {
    const ShortRect& all = record.filterRect;
    std::vector<ShortRect> rects;
    for (int32_t top = all.top / side * side; top < all.bottom; top += side)
        for (int32_t left = all.left / side * side; left < all.right; left += side)
            rects.push_back({int16_t(std::max<int32_t>(top, all.top)),
                             int16_t(std::max<int32_t>(left, all.left)),
                             int16_t(std::min<int32_t>(top + side, all.bottom)),
                             int16_t(std::min<int32_t>(left + side, all.right))});
    return rects;
}

void PluginRun::BeginRect(FilterEntry driven, const ShortRect& rect) {
    extension.workRect = rect;
    record.inRect = record.outRect = record.maskRect = {};
    Status ignored = kNoError;
    driven(kFilterSelectorBeginRect, &record, &data, &ignored);
}

Status PluginRun::ProcessRect(FilterEntry driven, bool* isDone) {
    Status status = kNoError;
    driven(kFilterSelectorProcessRect, &record, &data, &status);
    pixels.StoreOutput();
    *isDone = status != kNoError || record.outRect.top >= record.outRect.bottom ||
              record.outRect.left >= record.outRect.right;
    return status;
}
