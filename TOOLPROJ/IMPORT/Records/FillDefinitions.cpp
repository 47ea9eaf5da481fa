// Records of gradients and of the settings of geometric patterns.
#include "Core/API/GradientSuite.h"
#include "TOOLPROJ/IMPORT/Records/Values.h"

namespace import {
namespace {
template <auto kField> constexpr RecordHandler kOfGradients = Store<Long, &CPicture::gradientFill, kField>;

// A style that isn't known leaves the kind as it was.
void SetKind(int32_t& kind, std::initializer_list<GradientKind> kinds, int32_t style) {
    if (size_t(style) < kinds.size()) kind = std::data(kinds)[style];
}

void HandleInterpolatedInterior(CImport& importer, const Record& record) {
    InterpolatedFill fill = importer.Picture().interpolatedFill;
    fill.first = importer.MapImportPoint(record.Point(16));
    fill.second = importer.MapImportPoint(record.Point(40));
    fill.colours[0].SetColorFromRecord(record.Colour(64));
    fill.colours[1].SetColorFromRecord(record.Colour(88));
    SetKind(fill.type,
            {kGradientElliptical, kGradientDirectional, kGradientRectangular, kGradientDirectional},
            record.Int16(112));
    importer.Picture().interpolatedFill = fill;
}

void HandleGradientCentre(CImport& importer, const Record& record) {
    GradientFill& fill = importer.Picture().gradientFill;
    fill.gradientValueA = record.Int16(24);
    fill.centreY = record.Int32(20);
    fill.centreX = record.Int32(16);
}

void HandleGradientType(CImport& importer, const Record& record) {
    constexpr int16_t kSweep = 4;
    GradientFill& fill = importer.Picture().gradientFill;
    fill.gradientValueD = record.Double(24);
    const int16_t style = record.Int16();
    SetKind(fill.type, {kGradientDirectional, kGradientElliptical, kGradientRectangular, kGradientRadial},
            style - 1);
    fill.typeValue = style == kSweep ? kGradientFullSweep : 0;
}

// The positions of all stops but the first, then the colours of all.
void HandleGradientStops(CImport& importer, const Record& record) {
    constexpr size_t kPositions = 24;
    const size_t count = record.Get<uint32_t>(20), colours = kPositions + count * sizeof(double);
    record.Bytes(colours, (count + 1) * sizeof(StreamColour));
    std::vector<double> positions(count);
    for (size_t i = 0; i < count; ++i) positions[i] = record.Double(kPositions + i * sizeof(double));

    GradientFill& fill = importer.Picture().gradientFill;
    fill.gradientValueC = record.Int32();
    fill.positions = positions;
    fill.colours.assign(count + 1, {});
    for (size_t i = 0; i <= count; ++i)
        fill.colours[i].SetColorFromRecord(record.Colour(colours + i * sizeof(StreamColour)));
}

void HandleGeometricPatternSettings(CImport& importer, const Record& record) {
    importer.Picture().geometricPatternSettings = {record.Int16(20),
                                                   record.Int32(24),
                                                   record.Int16(28) != 0,
                                                   record.Int16(30) != 0,
                                                   record.Int16(32),
                                                   record.Double(40),
                                                   importer.ScaleImportLength(record.Double(48)),
                                                   importer.ScaleImportLength(record.Double(56))};
}

constexpr RecordEntry kEntries[] = {
    {kInterpolatedInterior, HandleInterpolatedInterior},
    {kGradientCentre, HandleGradientCentre},
    {kGradientValue, kOfGradients<&GradientFill::gradientValueB>},
    {kGradientAngle, kOfGradients<&GradientFill::angle>},
    {kGradientStops, HandleGradientStops},
    {kGradientType, HandleGradientType},
    {kGeometricPatternSettings, HandleGeometricPatternSettings},
};
} // namespace

const RecordEntries kFillRecords = kEntries;

} // namespace import
