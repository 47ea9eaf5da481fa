#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <cstdlib>

extern const Filter despeckle;

namespace {
struct DespeckleParams {
    int16_t threshold;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(DespeckleParams) == 16);

const FilterParameter kParameters[] = {
    {.name = "threshold",
     .field = SETTING(DespeckleParams, threshold),
     .minimum = 16,
     .maximum = 256,
     .initial = 64,
     .key = FourCC("thrl"),
     .number = 8001,
     .slider = 8002},
};

// A pixel becomes the weighted mean of its surroundings, unless that is too far from it: there is an edge.
void DespeckleBand(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t threshold = SettingsOf<DespeckleParams>(*record).threshold;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* above = InputAt(*record, row - 1, band->left);
        const uint8_t* here = InputAt(*record, row, band->left);
        const uint8_t* below = InputAt(*record, row + 1, band->left);
        uint8_t* out = OutputAt(*record, row, band->left);
        for (int32_t i = 0; i < band->right - band->left; ++i) {
            const int32_t corners = above[i - 1] + above[i + 1] + below[i - 1] + below[i + 1];
            const int32_t cross = above[i] + below[i] + here[i - 1] + here[i] + here[i + 1];
            const int32_t mean = (corners + 2 * cross) / 14;
            out[i] = std::abs(mean - here[i]) < threshold ? uint8_t(mean) : out[i];
        }
    }
}
} // namespace

const Filter despeckle = {
    .id = 16130,
    .entry = EntryOf<despeckle>,
    .texts = kDespeckleTexts,
    .settings = LayoutOf<DespeckleParams>(),
    .settingsId = 18251,
    .parameters = kParameters,
    .dialog = 8000,
    .previewItem = 8003,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = WorkOnSeenColors<DespeckleBand, 1, OpacityWork::kLikeColors>,
};
