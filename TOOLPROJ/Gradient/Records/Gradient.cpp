#include "TOOLPROJ/Gradient/Records/Gradient.h"

#include "TOOLPROJ/Gradient/Records/Legacy.h"

#include <cstring>

Gradient::Gradient(int32_t stopCount) : bytes(size_t(GradientRecordSize(stopCount))) {
    (*this)->tag = kGradientTag;
    (*this)->version = kGradientVersion;
    (*this)->stopCount = stopCount;
}

Gradient Gradient::Default() {
    Gradient gradient(2);
    gradient->kind = kGradientRadial;
    gradient->first = {kFixedHalf, kFixedHalf};
    gradient->second = {kFixedOne / 4, kFixedHalf};
    host->MakeCMYKColor({0, 0xff00, 0xff00, 0}, &gradient->stops[0].color);
    host->MakeCMYKColor({0xff00, 0xff00, 0, 0}, &gradient->stops[1].color);
    gradient->stops[1].position = kLastPosition;
    return gradient;
}

std::optional<Gradient> Gradient::Read(const void* data, int32_t size) {
    if (!data || size < int32_t(sizeof(int32_t))) return {};
    const auto* record = static_cast<const GradientFillRecord*>(data);
    if (*static_cast<const int32_t*>(data) != kGradientTag) return ConvertLegacyGradient(data, size);
    if (size < GradientRecordSize(1) || record->stopCount < 1 || record->stopCount > kMostGradientStops ||
        size < GradientRecordSize(record->stopCount))
        return {};
    Gradient gradient(record->stopCount);
    std::memcpy(gradient.bytes.data(), data, gradient.bytes.size());
    for (ZVGradientColor& stop : gradient.Stops()) stop.name[sizeof stop.name - 1] = 0;
    return gradient;
}

std::optional<Gradient> Gradient::ReadInMemory(const void* record) {
    if (!record || *static_cast<const int32_t*>(record) != kGradientTag) return {};
    return Read(record, GradientRecordSize(kMostGradientStops));
}

std::optional<Gradient> Gradient::Of(AttributeRef paint) {
    if (host->GetFillKind(paint) != kFillGradient) return {};
    return Read(host->GetFillRecord(paint), host->GetFillRecordSize(paint));
}

void Gradient::SetStopCount(int32_t count) {
    bytes.resize(size_t(GradientRecordSize(count)));
    (*this)->stopCount = count;
    ForgetRamp();
}

Status Gradient::CopyTo(AnyBlock* block) const {
    if (const Status status = host->NewBlock(block, Size())) return status;
    host->MoveBytes(Record(), *block, Size());
    return kNoError;
}

bool HasTransparentStops(const Gradient& gradient) {
    return std::ranges::any_of(gradient.Stops(), IsTransparent);
}

void SortGradientStops(Gradient& gradient, int32_t* followed) {
    const std::span stops = gradient.Stops();
    for (int32_t next = 1; next < gradient->stopCount; ++next)
        for (int32_t i = next; i > 0 && stops[size_t(i - 1)].position > stops[size_t(i)].position; --i) {
            std::swap(stops[size_t(i - 1)], stops[size_t(i)]);
            gradient.ForgetRamp();
            if (followed && (*followed == i || *followed == i - 1)) *followed = 2 * i - 1 - *followed;
        }
}

void NormalizeGradientStops(Gradient& gradient) {
    const std::span stops = gradient.Stops();
    for (ZVGradientColor& stop : stops)
        if (const int32_t position = std::clamp(stop.position, 0, kLastPosition); position != stop.position) {
            stop.position = position;
            gradient.ForgetRamp();
        }
    SortGradientStops(gradient);
    size_t kept = 0;
    for (size_t i = 0; i < stops.size(); ++i)
        if (i + 1 == stops.size() || stops[i].position != stops[i + 1].position) stops[kept++] = stops[i];
    if (kept < stops.size()) gradient.SetStopCount(int32_t(kept));
}

void OrderCorners(ZVFixedPoint& first, ZVFixedPoint& second) {
    if (first.v > second.v) std::swap(first.v, second.v);
    if (first.h > second.h) std::swap(first.h, second.h);
}

void SanitizeGradientRecord(Gradient& gradient) {
    if (IsBoxKind(gradient->kind)) OrderCorners(gradient->first, gradient->second);
    if (gradient->kind < kGradientNone || gradient->kind > kGradientElliptical)
        gradient->kind = kGradientNone;
}

bool AppendGradientStop(Gradient& gradient, double fraction, const ColorSpec& color, int32_t* index) {
    if (gradient->stopCount >= kMostAppendedStops) return false;
    constexpr double kSlack = 1e-4; // 29 % is a little less than that as a float
    int32_t last = gradient->stopCount;
    gradient.SetStopCount(last + 1);
    const double part = fraction > 0 ? std::min(fraction, 1.0) : 0;
    gradient.Stops().back() = {int32_t(part * kLastPosition + kSlack), color, ""};
    SortGradientStops(gradient, &last);
    if (index) *index = last;
    return true;
}

bool ClearGradientMark(GradientFillRecord* record) {
    std::ranges::fill(record->markBlock, 0);
    record->firstPercent = record->secondPercent = {};
    record->flags &= ~kGradientRelativePoints;
    return true;
}

std::string NameOf(AttributeRef attribute) {
    char name[256];
    host->GetAttributeName(attribute, name);
    return name;
}
