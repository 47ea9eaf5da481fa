#include "TOOLPROJ/Gradient/Records/FillMessages.h"

#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"
#include "TOOLPROJ/Gradient/Records/Legacy.h"

namespace {

constexpr int32_t kConvertRequest = 1;
constexpr int32_t kLegacyVersion = 960730;

std::optional<Gradient> ReadBlock(AnyBlock block) {
    return block ? Gradient::Read(block, host->GetBlockSize(block)) : std::nullopt;
}

bool IsAnyStopTransparent(const void* record) {
    const std::optional<Gradient> gradient = Gradient::ReadInMemory(record);
    return gradient && HasTransparentStops(*gradient);
}

} // namespace

int32_t GetFillOpacity(const void* record) {
    return IsAnyStopTransparent(record) ? 0 : 100;
}

void TellTransparency(FillTransparencyParams& params) {
    params.isTransparent = IsAnyStopTransparent(params.record);
}

Status ListSpotColors(FillSpotColorsParams& params) {
    host->DisposeBlock(params.colors);
    params = {params.fill, nullptr, 0, 0, 0};
    const std::optional<Gradient> gradient = Gradient::Of(params.fill);
    if (!gradient) return kNoError;
    for (const ZVGradientColor& stop : gradient->Stops()) {
        if (IsSpot(stop)) {
            const int64_t size = int64_t(sizeof(ColorSpec)) * (params.spotCount + 1);
            if (const Status status = host->ResizeBlock(&params.colors, size)) return status;
            params.colors[params.spotCount++] = stop.color;
        }
        ++params.colorCount;
    }
    return kNoError;
}

// A gradient that lets the ground through is printed in process inks.
void EnumerateColors(const FillEnumColorsParams& params, const int32_t* size) {
    const std::optional<Gradient> gradient =
        size ? Gradient::Read(params.record, *size) : Gradient::ReadInMemory(params.record);
    if (!gradient) return;
    const bool hasSpotInks = !HasTransparentStops(*gradient);
    for (const ZVGradientColor& stop : gradient->Stops()) {
        ColorSpec color = stop.color;
        if (!hasSpotInks) color.flags &= ~kColorSpot;
        params.procedure(params.data, &color, stop.name);
    }
}

Status ConvertFillIn(FillConvertParams& params) {
    if (params.request != kConvertRequest) return kNoError;
    params.result = nullptr;
    std::optional<Gradient> gradient = ReadBlock(params.source);
    if (!gradient) return kBadParameter;
    RefreshRampCache(*gradient);
    return gradient->CopyTo(&params.result);
}

Status ConvertFillOut(FillConvertParams& params) {
    if (params.request != kConvertRequest) return kNoError;
    params.result = nullptr;
    const std::optional<Gradient> gradient = ReadBlock(params.source);
    if (params.version != kLegacyVersion || !gradient || (*gradient)->version > kGradientVersion)
        return kNoError;
    const std::vector<uint8_t> legacy = MakeLegacyGradient(*gradient);
    if (const Status status = host->NewBlock(&params.result, int64_t(legacy.size()))) return status;
    host->MoveBytes(legacy.data(), params.result, int64_t(legacy.size()));
    return kNoError;
}
