// Blur, Blur Edges, Blur More and the three simple Sharpen filters: the host's operations on a pixel and its
// neighbours.
#include "Core/API/PixelOps.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <cstdlib>

extern const Filter blur, blurEdges, blurMore, sharpen, sharpenEdges, sharpenMore;

namespace {
using Operation = NeighbourProc* HostImageOps::*;

template <Operation operation> void ChangeBand(const ShortRect* band, FilterRecord* record, void*) {
    (hostGlobals->hostServices->imageOps->*operation)(
        band->bottom - band->top, band->right - band->left, InputAt(*record, band->top, band->left),
        OutputAt(*record, band->top, band->left), record->inRowBytes, record->outRowBytes);
}

// Blurs where a pixel stands out as much as Sharpen Edges asks for.
void BlurEdgesBand(const ShortRect* band, FilterRecord* record, void*) {
    constexpr int32_t kEdge = 12;
    ChangeBand<&HostImageOps::BlurMoreBlock>(band, record, nullptr);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* in = InputAt(*record, row, band->left);
        uint8_t* out = OutputAt(*record, row, band->left);
        for (int32_t i = 0; i < band->right - band->left; ++i)
            if (std::abs(in[i] - out[i]) < kEdge) out[i] = in[i];
    }
}
} // namespace

const Filter blur = {
    .id = 16000,
    .entry = EntryOf<blur>,
    .texts = kBlurTexts,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = WorkInBands<ChangeBand<&HostImageOps::BlurBlock>>,
};
const Filter blurEdges = {
    .id = 16005,
    .entry = EntryOf<blurEdges>,
    .texts = kBlurEdgesTexts,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = WorkInBands<BlurEdgesBand>,
};
const Filter blurMore = {
    .id = 16010,
    .entry = EntryOf<blurMore>,
    .texts = kBlurMoreTexts,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = WorkInBands<ChangeBand<&HostImageOps::BlurMoreBlock>>,
};
const Filter sharpen = {
    .id = 16300,
    .entry = EntryOf<sharpen>,
    .texts = kSharpenTexts,
    .selectInput = InputWithMargin<1>,
    .work = WorkOnSeenColors<ChangeBand<&HostImageOps::SharpenBlock>, 1>,
};
const Filter sharpenEdges = {
    .id = 16320,
    .entry = EntryOf<sharpenEdges>,
    .texts = kSharpenEdgesTexts,
    .selectInput = InputWithMargin<1>,
    .work = WorkOnSeenColors<ChangeBand<&HostImageOps::SharpenEdgesBlock>, 1>,
};
const Filter sharpenMore = {
    .id = 16310,
    .entry = EntryOf<sharpenMore>,
    .texts = kSharpenMoreTexts,
    .selectInput = InputWithMargin<1>,
    .work = WorkOnSeenColors<ChangeBand<&HostImageOps::SharpenMoreBlock>, 1>,
};
