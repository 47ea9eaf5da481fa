#include "TOOLPROJ/Gradient/Suite.h"

#include "TOOLPROJ/Gradient/Drawing/DrawFill.h"
#include "TOOLPROJ/Gradient/Drawing/Placement.h"
#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/Session.h"
#include "TOOLPROJ/Gradient/Editing/TransparencyTools.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

namespace {

Status InitGradientRecord(const GradientFillRecord* source, GradientDescription* description) {
    const std::optional<Gradient> gradient = Gradient::ReadInMemory(source);
    if (!gradient || !description) return kNotAGradient;
    *description = Describe(*gradient, description->isColor);
    return kNoError;
}

Status MakeGradientFill(GradientDescription* description, Block<GradientFillRecord>* record, int32_t* size) {
    const std::optional<Gradient> gradient = description && record ? GradientOf(*description) : std::nullopt;
    if (!gradient) return kNotAGradient;
    if (size) *size = gradient->Size();
    return gradient->CopyTo(record);
}

Status RefreshGradientCache(GradientFillRecord* record) {
    std::optional<Gradient> gradient = Gradient::ReadInMemory(record);
    if (!gradient) return kNotAGradient;
    RefreshRampCache(*gradient);
    host->MoveBytes(gradient->Record(), record, sizeof *record);
    return kNoError;
}

AttributeRef MakeGradientFillFromStops(const ZVGradientColor* stops, int32_t count, uint32_t kind,
                                       const ZVFixedPoint points[2], uint32_t flags) {
    if (!stops || count < 2 || count > kMostGradientStops) return {};
    Gradient gradient(count);
    for (int32_t i = 0; i < count; ++i) {
        ZVGradientColor& stop = gradient->stops[i] = {stops[i].position, stops[i].color, ""};
        std::snprintf(stop.name, sizeof stop.name, "%.31s", stops[i].name);
    }
    gradient.Stops().front().position = 0;
    gradient.Stops().back().position = kLastPosition;
    gradient->kind = kind <= kGradientElliptical ? int32_t(kind) : kGradientNone;
    gradient->flags = flags & ~kGradientRampCached;
    if (points) {
        gradient->first = points[0];
        gradient->second = points[1];
    }
    return host->NewFill(kFillGradient, gradient.Record(), gradient.Size(), nullptr);
}

// From the top left corner to another one, or back.
AttributeRef MakeDirectionalFill(const ZVGradientColor* stops, int32_t count, ZVFixedPoint corner,
                                 bool isReversed, uint32_t flags) {
    ZVFixedPoint points[2] = {};
    points[isReversed ? 0 : 1] = corner;
    return MakeGradientFillFromStops(stops, count, kGradientDirectional, points,
                                     flags | kGradientRelativePoints);
}

AttributeRef MakeVerticalGradientFill(const ZVGradientColor* stops, int32_t count, bool isReversed,
                                      uint32_t flags) {
    return MakeDirectionalFill(stops, count, {0, kFixedOne}, isReversed, flags);
}

AttributeRef MakeHorizontalGradientFill(const ZVGradientColor* stops, int32_t count, bool isReversed,
                                        uint32_t flags) {
    return MakeDirectionalFill(stops, count, {kFixedOne, 0}, isReversed, flags);
}

constexpr GradientSuite kSuite{
    InitGradientRecord,
    InitGradientRecord,
    MakeGradientFill,
    GetDefaultGradientRecord,
    SelectGradientTool,
    EndGradientEdit,
    ApplyGradient,
    MapGradientGeometry,
    DrawGradientFill,
    GetGradientToolCode,
    RefreshGradientCache,
    GetCurrentGradientObject,
    MakeVerticalGradientFill,
    MakeHorizontalGradientFill,
    MakeGradientFillFromStops,
    ClearGradientMark,
    CopyGradientFill,
};

void Publish(const void* table) {
    host->ReplaceSuite(kToolCodeGradient, GradientSuite::kName, GradientSuite::kVersion, table,
                       sizeof kSuite);
}

} // namespace

Status AddGradientSuite() {
    return host->AddSuite(kToolCodeGradient, GradientSuite::kName, GradientSuite::kVersion, &kSuite,
                          sizeof kSuite);
}

void RestoreGradientSuite() {
    Publish(&kSuite);
}

void StubGradientSuite() {
    std::array<Status (*)(), sizeof kSuite / sizeof(void*)> stubs;
    stubs.fill(host->GetBasicSuite()->UndefinedSuiteProc);
    Publish(stubs.data());
}
