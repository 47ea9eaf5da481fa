// What the run of a filter and a paint stroke have in common: the record that the plug-in's entry gets, and
// the procedures in it.
#pragma once

#include "Platform/Host/Document/Images/Filters/Descriptors.h"
#include "Platform/Host/Document/Images/Filters/PixelExchange.h"

// How many bands a work rectangle is divided into, 1 to 16.
void SetFilterBands(int32_t count);
int32_t GetFilterBands();

// Gives the document of the filter whose dialog is open the pixels of its preview, and the next time takes
// them back: its window is painted between.
void ExchangePreview();

class PluginRun {
public:
    PluginRun(DocumentRef document, FilterEntry entry);
    virtual ~PluginRun();
    PluginRun(const PluginRun&) = delete;
    PluginRun& operator=(const PluginRun&) = delete;

protected:
    // What the plug-in may call in its extension and record.
    virtual Status SetFilterProc(FilterEntry entry) = 0;
    virtual int16_t PreviewIdle() = 0;
    virtual void PreviewInvalidate() = 0;
    virtual void SetPreview(bool on) = 0;
    virtual void TellProgress(int32_t done, int32_t total) = 0;
    // Follows each exchange of pixels.
    virtual void TakeRedrawRequest() {}
    virtual void ExchangePreview() {}

    Status Send(FilterSelector selector);

    // What the filter works on, in squares of tiles with sides of so many pixels, row by row.
    std::vector<ShortRect> WorkRects(int32_t side) const;
    // Makes one of them the present one.
    void BeginRect(FilterEntry driven, const ShortRect& rect);
    // Sends ProcessRect once; `*isDone` tells whether the rectangle is.
    Status ProcessRect(FilterEntry driven, bool* isDone);

    FilterEntry entry;
    PaintDocument& document;
    PixelExchange pixels;
    FilterRecord record{};
    FilterHostExtension extension{};
    void* data = nullptr; // what the entry's third argument points to
    bool isCancelled = false;

private:
    friend struct PluginCallbacks;
    friend void ExchangePreview();
    PluginRun* outer; // the run inside whose dialog this one began, if any
};
