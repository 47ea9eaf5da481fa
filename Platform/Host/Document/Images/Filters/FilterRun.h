// One run of a filter over a raster document, with the live preview of its dialog.
#pragma once

#include "Platform/Host/Document/Images/Filters/PluginRun.h"

#include <functional>

// Who shows in the document what a filter's dialog previews.
struct PreviewViewer {
    ShortRect seen{};                             // these pixels are in sight, and come first
    std::function<void(const ShortRect&)> redraw; // these pixels look different now
};

struct FilterSetup {
    FilterEntry entry = nullptr;
    AnyBlock* parameters = nullptr; // kept from run to run
    bool withDialog = false;
    FilterValues values; // recorded ones to play; with none the filter takes its settings
    // Told the work done and all of it; false stops the filter.
    std::function<bool(int32_t done, int32_t total)> progress;
    PreviewViewer viewer;
};

class FilterRun : PluginRun {
public:
    FilterRun(DocumentRef document, const FilterSetup& setup);
    ~FilterRun() override;

    // The document's pixels change only when it answers 0. The old ones are then in `replaced`.
    Status Run(ReplacedPixels* replaced = nullptr);

    // The parameters that the run was done with.
    FilterValues Recorded() const { return ReadDescriptor(descriptor.descriptor); }

private:
    Status SetFilterProc(FilterEntry entry) override;
    int16_t PreviewIdle() override;
    void PreviewInvalidate() override;
    void SetPreview(bool on) override;
    void ExchangePreview() override;
    void TellProgress(int32_t done, int32_t total) override;

    Status SendKept(FilterSelector selector);
    Status WorkThrough();
    bool HasWork();
    Status Step();
    void DropPreview();
    void Redraw(const ShortRect& pixels);

    FilterSetup setup;
    PIDescriptorParameters descriptor{};
    FilterEntry driven = nullptr; // set by SetFilterProc
    bool isPreviewOn = false;
    bool isValid = true; // no setting is being changed
    bool isInRect = false;
    std::vector<ShortRect> workRects;
    size_t nextRect = 0;
    ReplacedPixels preview; // of the rectangles that are done
};
