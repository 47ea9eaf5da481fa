// One stroke of a paint tool.
#pragma once

#include "Core/API/Brushes.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Document/Images/Filters/PluginRun.h"

class StrokeRun : PluginRun {
public:
    // The data reach the entry unchanged. Without a brush there is one of a single pixel.
    StrokeRun(DocumentRef document, FilterEntry entry, void* data, BrushRef brush);
    ~StrokeRun() override;

    // Follows the pointer and keeps what was painted; the old pixels are then in `replaced`.
    Status Run(ReplacedPixels& replaced);

    // Brings what the tool has asked for onto the screen.
    void Show();

private:
    // A tool that paints without a brush has the whole area rendered, tile by tile.
    Status SetFilterProc(FilterEntry entry) override;
    int16_t PreviewIdle() override { return kNoError; }
    void PreviewInvalidate() override;
    void SetPreview(bool) override {}
    void TellProgress(int32_t, int32_t) override {}
    void TakeRedrawRequest() override;

    void TakeBrush(BrushRef brush);
    Status FollowPointer();
    void SetPointer(const StrokePoint& point);
    void RedrawLater(const ShortRect& rect);

    bool isRedrawPending = false;
    std::vector<uint8_t> brushPixels;
};

bool IsStrokeUnderWay();
// What a stroke has changed waits until something looks at the view or draws marks over it.
void ShowStroke();
