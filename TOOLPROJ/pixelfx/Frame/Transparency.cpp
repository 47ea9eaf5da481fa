#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"

Status ReadOpacities(FilterRecord& record, std::vector<uint8_t>& opacities) {
    opacities.clear();
    if (!record.inTransparencyMask || !IsColor(record, record.inLoPlane)) return kNoError;
    const ShortRect output = record.outRect, &area = record.inRect;
    const int16_t firstPlane = record.inLoPlane, lastPlane = record.inHiPlane;
    record.outRect = {};
    record.inLoPlane = record.inHiPlane = record.inLayerPlanes;
    const Status status = record.advanceState();
    const int32_t columns = area.right - area.left;
    bool isOpaque = true;
    for (int32_t row = area.top; row < area.bottom && !status; ++row) {
        const uint8_t* in = InputAt(record, row, area.left);
        opacities.insert(opacities.end(), in, in + columns);
        isOpaque = isOpaque && std::all_of(in, in + columns, [](uint8_t opacity) { return opacity == 255; });
    }
    if (isOpaque) opacities.clear();
    record.inLoPlane = firstPlane;
    record.inHiPlane = lastPlane;
    record.outRect = output;
    return status ? status : record.advanceState();
}

namespace {
struct SeenWork {
    BandWorker worker;
    int32_t margin;
    OpacityWork opacityWork;
    const uint8_t* opacities;
};

// One pixel after the other that isn't opaque, or has such ones around it.
void WorkOnSeenPixels(const ShortRect* band, FilterRecord* record, void* data) {
    const SeenWork& work = *static_cast<const SeenWork*>(data);
    const int32_t margin = work.margin;
    const int32_t side = 2 * margin + 1, rowLength = record->inRect.right - record->inRect.left;
    std::vector<uint8_t> around(size_t(side * side));
    uint8_t result;
    FilterRecord single = *record;
    single.inData = around.data();
    single.inRowBytes = side;
    single.outData = &result;
    const auto resultFor = [&](uint8_t before) {
        result = before;
        work.worker(&single.outRect, &single, nullptr);
        return int32_t(result);
    };

    for (int32_t row = band->top; row < band->bottom; ++row)
        for (int32_t column = band->left; column < band->right; ++column) {
            const uint8_t* const corner = work.opacities +
                                          ptrdiff_t(row - margin - record->inRect.top) * rowLength + column -
                                          margin - record->inRect.left;
            const auto opacityRow = [&](int32_t y) { return corner + ptrdiff_t(y) * rowLength; };
            bool isOpaque = true;
            for (int32_t y = 0; y < side && isOpaque; ++y)
                isOpaque = std::all_of(opacityRow(y), opacityRow(y) + side, [](int o) { return o == 255; });
            if (isOpaque) continue;

            const uint8_t pixel = *InputAt(*record, row, column);
            uint8_t* out = OutputAt(*record, row, column);
            int32_t opacity = opacityRow(margin)[margin];
            if (opacity == 0) {
                // Where it becomes visible, it takes on the colours around it together with their opacity.
                if (work.opacityWork == OpacityWork::kNone) *out = pixel;
                continue;
            }
            single.inRect = {int16_t(row - margin), int16_t(column - margin), int16_t(row + margin + 1),
                             int16_t(column + margin + 1)};
            single.outRect = {int16_t(row), int16_t(column), int16_t(row + 1), int16_t(column + 1)};
            const auto withoutWhite = [&](int32_t value) {
                return uint8_t(std::clamp(255 - ((255 - value) * 255 + opacity / 2) / opacity, 0, 255));
            };
            for (int32_t y = 0; y < side; ++y) {
                const uint8_t* in = InputAt(*record, row - margin + y, column - margin);
                for (int32_t x = 0; x < side; ++x)
                    around[size_t(y * side + x)] =
                        withoutWhite(pixel - LighterBy(pixel, opacity, in[x], opacityRow(y)[x]));
            }
            const int32_t color = resultFor(withoutWhite(pixel));
            if (work.opacityWork == OpacityWork::kLikeColors) {
                for (int32_t y = 0; y < side; ++y)
                    std::copy_n(opacityRow(y), side, &around[size_t(y * side)]);
                opacity = resultFor(uint8_t(opacity));
            }
            *out = uint8_t(255 - Over255((255 - color) * opacity));
        }
}
} // namespace

Status WorkOnSeenColors(FilterRecord& record, BandWorker worker, int32_t margin, OpacityWork opacityWork) {
    std::vector<uint8_t> opacities;
    if (const Status status = ReadOpacities(record, opacities)) return status;
    RunRowBands(record, record.outRect, worker);
    SeenWork work{worker, margin, opacityWork, opacities.data()};
    if (!opacities.empty()) RunRowBands(record, record.outRect, WorkOnSeenPixels, &work);
    return kNoError;
}
