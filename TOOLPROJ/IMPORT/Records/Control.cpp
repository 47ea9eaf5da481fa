// Records that clip, and others that hold for all that follows.
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
constexpr int32_t kClipRegion = -1; // the protection region that is the clip rectangle

void ApplyClipIndicator(const CGdsf& reader) {
    reader.Picture().regions.SetRegionIndicator(kClipRegion,
                                                reader.Picture().clipIndicator ? kRegionClips : kRegionOff);
}

void HandleAuxiliaryColor(CImport& importer, const Record& record) {
    importer.Picture().auxiliaryColor.SetColorFromRecord(record.Colour());
}

void HandleTransparency(CImport& importer, const Record& record) {
    importer.Picture().transparency = record.Int16() != 0;
}

void HandleClipRectangle(CImport& importer, const Record& record) {
    obj::CObjBase rectangle = obj::CreateRectObject(
        DoubleRectToFixed(NormalizeDoubleRect(importer.MapImportRect(record.Corners()))));
    ClipRegions& regions = importer.Picture().regions;
    regions.BeginRegion(kClipRegion);
    regions.Open()->AddToFigure(rectangle);
    regions.EndRegion();
    ApplyClipIndicator(importer);
}

void HandleNewRegion(CImport& importer, const Record&) {
    importer.NewRegion();
}

void HandleProtectionRegionIndicator(CImport& importer, const Record& record) {
    importer.Picture().regions.SetRegionIndicator(record.Int32(), uint8_t(record.Int32(20)));
}

void HandleTextPathMode(CImport& importer, const Record& record) {
    importer.Picture().textDef.textPathMode = record.Int16();
}

void HandleMiterLimit(CImport& importer, const Record& record) {
    importer.Picture().miterLimit = record.Double();
}

constexpr RecordEntry kEntries[] = {
    {kAuxiliaryColor, HandleAuxiliaryColor}, {kTransparency, HandleTransparency},
    {kClipRectangle, HandleClipRectangle},   {kClipIndicator, Replaceable<&CImport::HandleClipIndicator>},
    {kNewRegion, HandleNewRegion},           {kProtectionRegionIndicator, HandleProtectionRegionIndicator},
    {kTextPathMode, HandleTextPathMode},     {kMiterLimit, HandleMiterLimit},
};
} // namespace

const RecordEntries kControlRecords = kEntries;

void CImport::SetClipIndicator(int32_t indicator) const {
    Picture().clipIndicator = indicator;
    ApplyClipIndicator(*this);
}

void CImport::HandleClipIndicator(const Record& record) {
    SetClipIndicator(record.Int16());
}

} // namespace import
