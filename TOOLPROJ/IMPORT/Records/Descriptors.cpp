// Records that describe the file and a picture before anything is drawn.
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
void HandleMaximumColorIndex(CImport& importer, const Record& record) {
    importer.metafileDesc.maxColorIndex = record.Int32();
}

void HandleDescriptorOption252(CImport& importer, const Record& record) {
    importer.metafileDesc.descriptorOption252 = record.Int16();
}

template <int32_t CPictureDesc::*kMode> void HandleMode(CImport& importer, const Record& record) {
    importer.Picture().*kMode = record.Int16();
}

void HandleVdcExtent(CImport& importer, const Record& record) {
    CPicture& picture = importer.Picture();
    picture.vdcExtent = record.Corners();
    picture.mapping.SetExtent(picture.vdcExtent);
}

void HandleBackgroundColor(CImport& importer, const Record& record) {
    const uint8_t* color = record.Bytes(Record::kPayload, 3);
    importer.Picture().colorTable[0].SetRgbColor(color[0], color[1], color[2]);
}

void HandleDeviceViewport(CImport& importer, const Record& record) {
    importer.Picture().deviceViewport = record.Corners();
}

void HandleViewportSpecMode(CImport& importer, const Record& record) {
    importer.Picture().metricScaleFactor = record.Double(24);
    importer.Picture().viewportSpecMode = record.Int16();
}

void HandleViewportMapping(CImport& importer, const Record& record) {
    for (size_t i = 0; i < 3; ++i) importer.Picture().viewportMapping[i] = record.Int16(16 + 2 * i);
}

void HandleGeometricPatternDefinition(CImport& importer, const Record& record) {
    importer.Picture().patternDefinitionTable[record.Int32()] = {record.Int32(20), record.Corners(24)};
}

void HandleTextHeightMode(CImport& importer, const Record& record) {
    importer.Picture().textDef.textHeightMode = record.Int16();
}

constexpr RecordEntry kEntries[] = {
    {kMaximumColorIndex, HandleMaximumColorIndex},
    {kDescriptorOption252, HandleDescriptorOption252},
    {kColorSelectionMode, HandleMode<&CPictureDesc::colorSelectionMode>},
    {kLineWidthMode, HandleMode<&CPictureDesc::lineWidthMode>},
    {kMarkerSizeMode, HandleMode<&CPictureDesc::markerSizeMode>},
    {kEdgeWidthMode, HandleMode<&CPictureDesc::edgeWidthMode>},
    {kVdcExtent, HandleVdcExtent},
    {kBackgroundColor, HandleBackgroundColor},
    {kDeviceViewport, HandleDeviceViewport},
    {kViewportSpecMode, HandleViewportSpecMode},
    {kViewportMapping, HandleViewportMapping},
    {kGeometricPatternDefinition, HandleGeometricPatternDefinition},
    {kTextHeightMode, HandleTextHeightMode},
    {kTextHeightModeAttribute, HandleTextHeightMode},
};
} // namespace

const RecordEntries kDescriptorRecords = kEntries;

} // namespace import
