// Records of the attributes of lines, markers, text, fills and edges.
#include "TOOLPROJ/IMPORT/Records/Values.h"

namespace import {
namespace {
template <auto kReading, auto kField>
constexpr RecordHandler kOfLines = Store<kReading, &CPicture::line, kField>;
template <auto kReading, auto kField>
constexpr RecordHandler kOfMarkers = Store<kReading, &CPicture::marker, kField>;
template <auto kReading, auto kField>
constexpr RecordHandler kOfTexts = Store<kReading, &CPicture::text, kField>;
template <auto kReading, auto kField>
constexpr RecordHandler kOfFills = Store<kReading, &CPicture::fill, kField>;
template <auto kReading, auto kField>
constexpr RecordHandler kOfEdges = Store<kReading, &CPicture::edge, kField>;

void HandlePatternSize(CImport& importer, const Record& record) {
    FillAttributes& fill = importer.Picture().fill;
    fill.patternWidth = importer.ScalePoint(record.Point(40));
    fill.patternHeight = importer.ScalePoint(record.Point(16));
}

constexpr RecordHandler HandleLineCap = Store<Short, &CPicture::lineCap>;
constexpr RecordHandler HandleLineJoin = Store<Short, &CPicture::lineJoin>;
constexpr RecordHandler HandleEdgeJoin = Store<Short, &CPicture::edgeJoin>;

constexpr RecordEntry kEntries[] = {
    {kLineBundleIndex, kOfLines<Long, &AttributeTable<LineAttributes>::bundleIndex>},
    {kLineType, kOfLines<Long, &LineAttributes::type>},
    {kLineWidth, kOfLines<ScaledLength, &LineAttributes::width>},
    {kLineColour, kOfLines<Colour, &LineAttributes::colour>},

    {kMarkerBundleIndex, kOfMarkers<Long, &AttributeTable<MarkerAttributes>::bundleIndex>},
    {kMarkerType, kOfMarkers<Long, &MarkerAttributes::type>},
    {kMarkerSize, kOfMarkers<ScaledLength, &MarkerAttributes::width>},
    {kMarkerColour, kOfMarkers<Colour, &MarkerAttributes::colour>},

    {kTextBundleIndex, kOfTexts<Long, &AttributeTable<TextAttributes>::bundleIndex>},
    {kTextFontIndex, kOfTexts<Long, &TextAttributes::fontIndex>},
    {kTextPrecision, kOfTexts<Short, &TextAttributes::precision>},
    {kCharacterExpansion, kOfTexts<Real, &TextAttributes::expansion>},
    {kCharacterSpacing, kOfTexts<Real, &TextAttributes::spacing>},
    {kTextColour, kOfTexts<Colour, &TextAttributes::colour>},

    {kFillBundleIndex, kOfFills<Long, &AttributeTable<FillAttributes>::bundleIndex>},
    {kInteriorStyle, kOfFills<Short, &FillAttributes::interiorStyle>},
    {kFillColour, kOfFills<Colour, &FillAttributes::colour>},
    {kHatchIndex, kOfFills<Long, &FillAttributes::hatchIndex>},
    {kPatternIndex, kOfFills<Long, &FillAttributes::patternIndex>},
    {kFillReferencePoint, kOfFills<MappedPoint, &FillAttributes::referencePoint>},
    {kPatternSize, HandlePatternSize},

    {kEdgeBundleIndex, kOfEdges<Long, &AttributeTable<EdgeAttributes>::bundleIndex>},
    {kEdgeType, kOfEdges<Long, &EdgeAttributes::type>},
    {kEdgeWidth, kOfEdges<ScaledLength, &EdgeAttributes::width>},
    {kEdgeColour, kOfEdges<Colour, &EdgeAttributes::colour>},
    {kEdgeVisibility, kOfEdges<Short, &EdgeAttributes::visible>},

    {kLineCap, HandleLineCap},
    {kLineCapEscape, HandleLineCap},
    {kLineJoin, HandleLineJoin},
    {kLineJoinEscape, HandleLineJoin},
    {kEdgeJoin, HandleEdgeJoin},
    {kEdgeJoinEscape, HandleEdgeJoin},
};
} // namespace

const RecordEntries kAttributeRecords = kEntries;

} // namespace import
