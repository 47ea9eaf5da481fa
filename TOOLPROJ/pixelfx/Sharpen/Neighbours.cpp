// Blur, Blur More and the three simple Sharpen filters: the host's operations on a pixel and its neighbours.
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter blur, blurMore, sharpen, sharpenEdges, sharpenMore;

namespace {
using Operation = NeighbourProc* HostImageOps::*;

template <Operation operation> void ChangeBand(const ShortRect* band, FilterRecord* record, void*) {
    (hostGlobals->hostServices->imageOps->*operation)(
        band->bottom - band->top, band->right - band->left, InputAt(*record, band->top, band->left),
        OutputAt(*record, band->top, band->left), record->inRowBytes, record->outRowBytes);
}

template <Operation operation> Status Change(FilterRecord& record) {
    RunRowBands(record, record.outRect, ChangeBand<operation>);
    return kNoError;
}
} // namespace

const Filter blur = {
    .id = 16000,
    .entry = EntryOf<blur>,
    .aboutText = 18021,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = Change<&HostImageOps::BlurBlock>,
};
const Filter blurMore = {
    .id = 16010,
    .entry = EntryOf<blurMore>,
    .aboutText = 18023,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = Change<&HostImageOps::BlurMoreBlock>,
};
const Filter sharpen = {
    .id = 16300,
    .entry = EntryOf<sharpen>,
    .aboutText = 18080,
    .selectInput = InputWithMargin<1>,
    .work = Change<&HostImageOps::SharpenBlock>,
};
const Filter sharpenEdges = {
    .id = 16320,
    .entry = EntryOf<sharpenEdges>,
    .aboutText = 18081,
    .selectInput = InputWithMargin<1>,
    .work = Change<&HostImageOps::SharpenEdgesBlock>,
};
const Filter sharpenMore = {
    .id = 16310,
    .entry = EntryOf<sharpenMore>,
    .aboutText = 18082,
    .selectInput = InputWithMargin<1>,
    .work = Change<&HostImageOps::SharpenMoreBlock>,
};
