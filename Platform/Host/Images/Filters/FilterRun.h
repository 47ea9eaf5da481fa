// One run of a filter over a raster document: calls its entry, divides the image into work rectangles and
// these into bands, and makes the live preview of its dialog.
#pragma once

#include "Platform/Host/Images/Filters/Descriptors.h"
#include "Platform/Host/Images/Filters/PixelExchange.h"

#include <functional>

// How many bands a work rectangle is divided into, 1 to 16.
void SetFilterBands(int32_t count);
int32_t GetFilterBands();

// What the entries of filters and paint tools find in their record beside what belongs to the run.
void FillCommonFields(FilterRecord& record);

struct FilterSetup {
    FilterEntry entry = nullptr;
    AnyBlock* parameters = nullptr; // kept from run to run
    bool withDialog = false;
    FilterValues values; // recorded ones to play; with none the filter takes its settings
    // Told the work done and all of it; false stops the filter.
    std::function<bool(int32_t done, int32_t total)> progress;
};

class FilterRun {
public:
    FilterRun(DocumentRef document, const FilterSetup& setup);
    ~FilterRun();
    FilterRun(const FilterRun&) = delete;
    FilterRun& operator=(const FilterRun&) = delete;

    // Runs it all. The document's pixels change only when it answers 0.
    Status Run();
    // Only as far as the filter tells its parameters; no pixel changes.
    Status Ask();

    // The parameters that the run was done with.
    FilterValues Recorded() const { return ReadDescriptor(descriptor.descriptor); }

private:
    friend struct RunCallbacks;

    Status Send(FilterSelector selector);
    Status Begin();
    Status WorkThrough();
    Status Step(); // one plane, or what the filter does at once

    bool NextRect();
    Status PreviewIdle();

    FilterSetup setup;
    PaintDocument& document;
    PixelExchange pixels;
    FilterRecord record{};
    FilterHostExtension extension{};
    PIDescriptorParameters descriptor{};
    void* noData = nullptr;
    FilterRun* outer; // the run inside whose dialog this one began, if any

    FilterEntry driven = nullptr; // set by SetFilterProc
    bool isPreviewOn = false;
    bool isValid = true; // no setting is being changed
    bool isInRect = false;
    bool isCancelled = false;
    int32_t nextRect = 0;
};
