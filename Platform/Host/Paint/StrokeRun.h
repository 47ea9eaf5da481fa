// One stroke of a paint tool.
#pragma once

#include "Core/API/Brushes.h"
#include "Platform/Host/Images/Filters/PluginRun.h"
#include "Platform/Host/Paint/PaintTools.h"

class StrokeRun : PluginRun {
public:
    // The data reach the entry unchanged. Without a brush there is one of a single pixel.
    StrokeRun(DocumentRef document, FilterEntry entry, void* data, BrushRef brush);

    // Follows the pointer and keeps what was painted; the old pixels are then in `replaced`.
    Status Run(ReplacedPixels& replaced);

private:
    // A tool that paints without a brush has the whole area rendered, tile by tile.
    Status SetFilterProc(FilterEntry entry) override;
    int16_t PreviewIdle() override { return kNoError; }
    void PreviewInvalidate() override { pixels.Restart(); }
    void SetPreview(bool) override {}
    void TellProgress(int32_t, int32_t) override {}

    void TakeBrush(BrushRef brush);
    Status FollowPointer();
    void SetPointer(const StrokePoint& point);

    std::vector<uint8_t> brushPixels;
};
