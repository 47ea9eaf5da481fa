#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <cstring>
#include <vector>

// What the settings record keeps for the run. Filters without settings share one such record.
namespace {
struct BareRun {
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
BareRun bareRun;
constexpr SettingsLayout kBareRun = LayoutOf<BareRun>();

class FilterRunState {
public:
    FilterRunState(const Filter& filter, const FilterRecord& record)
        : layout(filter.settings.size ? filter.settings : kBareRun),
          block(filter.settings.size ? static_cast<void*>(record.parameters) : &bareRun) {}

    bool ShowDialog() const { return layout.showDialog.Read(block) != 0; }
    void SetShowDialog(bool show) { layout.showDialog.Write(block, show); }

    int32_t Done() const { return int32_t(layout.progressDone.Read(block)); }
    int32_t Total() const { return int32_t(layout.progressTotal.Read(block)); }
    // The largest images have more pixels in all planes than the fields can count.
    void SetProgress(int64_t done, int64_t total) {
        constexpr int64_t kMost = INT32_MAX;
        layout.progressDone.Write(block, double(std::min(done, kMost)));
        layout.progressTotal.Write(block, double(std::min(total, kMost)));
    }

private:
    const SettingsLayout& layout;
    void* block;
};
} // namespace

static int64_t AreaOf(const ShortRect& rect) {
    return int64_t(rect.bottom - rect.top) * (rect.right - rect.left);
}

static void ShowAbout(const Filter& filter) {
    constexpr int32_t kNotice = 18016;
    constexpr int32_t kHostOK = 10004;
    char text[256] = {};
    std::strncat(text, LoadResString(filter.texts.about), sizeof(text) - 1);
    std::strncat(text, LoadResString(kNotice), sizeof(text) - 1 - std::strlen(text));
    host->ShowNotice(text, LoadResString(kHostOK));
}

static int32_t StoreId(const Filter& filter) {
    return filter.settingsId ? filter.settingsId : filter.id;
}

Status SetUpParameters(const Filter& filter, FilterRecord& record) {
    const SettingsLayout& layout = filter.settings;
    // Settings that aren't stored last for as long as the host keeps their block.
    const bool isKept = record.parameters && !layout.version;
    if (!record.parameters) {
        AnyBlock block;
        if (const Status status = host->NewBlock(&block, layout.size)) return status;
        std::memset(block, 0, size_t(layout.size));
        host->RetainParameterBlock(block, 1);
        record.parameters = block;
    }
    void* settings = record.parameters;
    const bool found = isKept || (layout.version &&
                                  ReadFilterSettings(StoreId(filter), layout.version, settings, layout.size));
    if (!found) layout.previewOn.Write(settings, 0);
    layout.showDialog.Write(settings, 0);
    if (found && !filter.startsAfresh)
        LimitParameters(filter, settings);
    else
        ResetParameters(filter, settings);
    if (filter.reset) filter.reset(record, found);
    return kNoError;
}

// The user asked for the dialog: the settings are read anew. Otherwise a repeated run goes on with its block.
static Status BeginWithDialog(const Filter& filter, FilterRecord& record, bool withDialog) {
    if (!filter.settings.size || (!withDialog && record.parameters)) return kNoError;
    const Status status = SetUpParameters(filter, record);
    if (!status && withDialog) FilterRunState(filter, record).SetShowDialog(true);
    return status;
}

Status RestartRun(const Filter& filter, FilterRecord& record) {
    FilterRunState(filter, record).SetProgress(0, 0);
    return filter.work ? record.hostProc->SetFilterProc(filter.entry) : kNoError;
}

static void BeginPlanes(const Filter& filter, FilterRecord& record) {
    record.outLoPlane = record.outHiPlane = 0;
    if (filter.selectPlanes) filter.selectPlanes(record);
}

// How many planes a run will change. The preview may have left a rectangle half done, which goes on later.
static int32_t CountPlanesToDo(const Filter& filter, FilterRecord& record) {
    const int16_t low = record.outLoPlane, high = record.outHiPlane;
    BeginPlanes(filter, record);
    const int32_t first = record.outLoPlane, together = record.outHiPlane + 1;
    record.outLoPlane = low;
    record.outHiPlane = high;
    return std::max(together, filter.countPlanes(record)) - first;
}

// Settings that only the host's block keeps are as before when the dialog is cancelled. Others are read anew.
static Status AskForSettings(const Filter& filter, FilterRecord& record) {
    uint8_t* const settings = &SettingsOf<uint8_t>(record);
    const std::vector<uint8_t> before(settings, settings + filter.settings.size);
    const Status status = RunFilterDialog(filter, record);
    if (status && !filter.settings.version) std::ranges::copy(before, settings);
    return status;
}

static Status StartRun(const Filter& filter, FilterRecord& record) {
    FilterRunState run(filter, record);
    const bool withDialog = filter.dialog && (run.ShowDialog() || filter.onlyShows);
    if (withDialog) run.SetShowDialog(false);
    if (filter.renew) filter.renew(record);
    Status status = ReadRecordedParameters(filter, record);
    if (!status && filter.prepare) status = filter.prepare(record);
    if (!status) status = RestartRun(filter, record);
    if (!status && withDialog) {
        if (filter.beforeDialog) status = filter.beforeDialog(record);
        if (!status) status = AskForSettings(filter, record);
        if (!status && filter.settings.version)
            WriteFilterSettings(StoreId(filter), filter.settings.version, record.parameters,
                                filter.settings.size);
    }
    if (!status && filter.onlyShows) return kUserCanceled;
    // What the preview has filtered already isn't counted again.
    if (!status && filter.tellsProgress)
        run.SetProgress(0, AreaOf(record.filterRect) * CountPlanesToDo(filter, record) - run.Done());
    if (!status && filter.run) status = filter.run(record);
    if (!status) status = WriteRecordedParameters(filter, record);
    return status;
}

static void EndRectangle(FilterRecord& record) {
    record.outRect = {};
    record.outLoPlane = record.outHiPlane = 0;
}

// One plane of the work rectangle, or first those that the filter takes together.
static Status ProcessPlanes(const Filter& filter, FilterRecord& record) {
    record.outRect = record.hostProc->workRect;
    record.inRect = {};
    record.inLoPlane = record.outLoPlane;
    record.inHiPlane = record.outHiPlane;
    record.inputPadding = kEdgeReplication;
    if (filter.selectInput) filter.selectInput(record);
    if (const Status status = record.advanceState()) return status;
    Status status = filter.work(record);

    FilterRunState run(filter, record);
    const int32_t planes = record.outHiPlane - record.outLoPlane + 1;
    run.SetProgress(run.Done() + AreaOf(record.outRect) * planes, run.Total());
    if (run.Total()) {
        record.progressProc(run.Done(), run.Total());
        if (record.abortProc()) status = kUserCanceled;
    }

    if (record.outHiPlane + 1 < filter.countPlanes(record))
        record.outLoPlane = record.outHiPlane = int16_t(record.outHiPlane + 1);
    else
        EndRectangle(record);
    record.inRect = record.outRect;
    record.inLoPlane = record.outLoPlane;
    record.inHiPlane = record.outHiPlane;
    return status;
}

static void EndRun(const Filter& filter, FilterRecord& record) {
    if (filter.release) filter.release(record);
}

void ServeFilter(const Filter& filter, int16_t selector, FilterRecord& record, Status* result) {
    switch (selector) {
    case kFilterSelectorAbout:
        ShowAbout(filter);
        *result = kNoError;
        break;
    case kFilterSelectorParameters:
        *result = BeginWithDialog(filter, record, true);
        break;
    case kFilterSelectorPrepare:
        *result = BeginWithDialog(filter, record, false);
        break;
    case kFilterSelectorStart:
        *result = StartRun(filter, record);
        if (*result) EndRun(filter, record); // not every host sends Finish after a failed start
        break;
    case kFilterSelectorContinue:
        *result = kNoError;
        break;
    case kFilterSelectorFinish:
        EndRun(filter, record);
        *result = kNoError;
        break;
    case kFilterSelectorBeginRect:
        if (!filter.work) break;
        BeginPlanes(filter, record);
        *result = kNoError;
        break;
    case kFilterSelectorProcessRect:
        if (filter.work) *result = ProcessPlanes(filter, record);
        break;
    default:
        break;
    }
}
