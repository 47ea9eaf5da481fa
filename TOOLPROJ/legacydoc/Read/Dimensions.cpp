// Dimensions, and the lines of earlier versions that show their own length.
#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
int16_t DimPrecision(int16_t showsDecimals, int16_t value) {
    constexpr int16_t kValues[] = {1, 10, 100, 1000, 10000};
    if (!showsDecimals || value == 0) return kDimFractions;
    const auto* const found = std::ranges::find(kValues, value);
    return found == std::end(kValues) ? DimSettings().precision : int16_t(found - kValues + 1);
}

bool StoreDimension(const DimObjectRecord& dimension, ObjectRef object) {
    host->SetObjectInfo(object, int32_t(kToolCodeMeasure), kInfoOwner);
    return host->SetObjectPrivateData(object, &dimension, sizeof dimension) == 0;
}

// From the lesser of two places to the other, a point apart at least when they are the same.
struct Extent {
    Extent(Fixed a, Fixed b) : start(std::min(a, b)), end(a == b ? int64_t(a) + kFixedOne : std::max(a, b)) {}
    Fraction Of(int64_t place) const { return Fraction((place - start) * kFractionOne / (end - start)); }
    Fixed End() const { return Fixed(std::min<int64_t>(end, INT32_MAX)); }

    Fixed start;
    int64_t end;
};
} // namespace

Outcome ConvertDimObject(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    LegacyDimRecord dimension;
    if (!reader.state.GetLegacyObjectData(record)(dimension).IsWhole() ||
        dimension.subtype < kDimHorizontal || dimension.subtype > kDimPerimeter)
        return Outcome::Unrecognised;
    for (const std::span<uint8_t> text :
         {std::span<uint8_t>(dimension.fontName), {dimension.settings.unitSymbol}})
        text[0] = uint8_t(CountedText(text).size());
    dimension.standard.name[sizeof dimension.standard.name - 1] = 0;
    LegacyLineEnd end = GetDimLineEnd(dimension);
    end.font = dimension.textStyle.font = FontNumberOf(CountedText(dimension.fontName));
    SetDimLineEnd(dimension, end);
    host->GetObjectLocalBounds(object, &dimension.linkedBounds);
    reader.NeedTool(kToolCodeMeasure);
    return DoneIf(StoreDimension(dimension, object) && ApplyPenAndShape(reader, record, object));
}

Outcome ConvertMeasuringLine(const Reader& reader, const LegacyLine& line, ObjectRef object) {
    const FixedRect ends = JoinCorners(line.whole, line.fractions, reader.state.isMacFile);
    const Extent down(ends.top, ends.bottom), across(ends.left, ends.right);
    const DimPoint first{down.Of(ends.top), across.Of(ends.left)},
        second{down.Of(ends.bottom), across.Of(ends.right)};
    const DimPoint middle{first.v / 2 + second.v / 2, first.h / 2 + second.h / 2};
    const DimPoint points[] = {first, second, middle, middle, first, first,
                               first, second, second, second, first, second};

    DimObjectRecord dimension;
    dimension.subtype = kDimOblique;
    std::ranges::copy(points, dimension.points);
    dimension.textStyle.font = 1;
    dimension.textStyle.size = 12;
    SetDimLineEnd(dimension, line.end);
    DimSettings& settings = dimension.settings;
    settings.centerText = 1;
    settings.precision = DimPrecision(reader.state.docRecord.showsDecimals, reader.state.docRecord.precision);
    if (hostGlobals->measureSystem) PutCountedText(LoadModuleString(kTextMetricUnit), settings.unitSymbol);
    PutCountedText("Arial", dimension.fontName);
    dimension.linkedBounds = {down.start, across.start, down.End(), across.End()};

    if (host->SetObjectKind(kObjKindTool, object)) return Outcome::Failed;
    host->SetObjectFrame(object, &dimension.linkedBounds);
    if (!StoreDimension(dimension, object)) return Outcome::Failed;
    DimensionRequest request{object, 0};
    host->SendNotification(kMsgRecalculateDimension, &request);
    return request.result ? Outcome::Unrecognised : Outcome::Done;
}
