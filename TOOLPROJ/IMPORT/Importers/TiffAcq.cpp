#include "TOOLPROJ/IMPORT/Importers/TiffAcq.h"

#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Records/CellArrays.h"
#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {

void CenterOnPage(ObjectRef object) {
    FixedRect page{}, bounds;
    suites.documentSuite->GetDocumentSize(&page.right, &page.bottom);
    host->GetObjectLocalBounds(object, &bounds);
    host->CenterRect(&bounds, &page);
    host->MoveObjectBy(object, bounds.left, bounds.top);
}

CTiffAcquire::~CTiffAcquire() {
    if (!HasSucceeded())
        paintObject.ReleaseHostObject();
    else if (paintObject)
        host->RecordObjectCreation(paintObject.hostObject);
}

void CTiffAcquire::FillRecordOptions(int32_t* options) {
    constexpr std::pair<size_t, int32_t> kOptions[] = {{0, 300}, {25, -1}, {26, -1}, {32, -1},
                                                       {33, -1}, {37, -1}, {38, 3},  {41, -1},
                                                       {47, 0},  {49, 19}, {52, 19}};
    for (const auto& [option, value] : kOptions) options[option] = value;
}

int32_t CTiffAcquire::DispatchRecord(int32_t code, const Record& record, int32_t) try {
    if (!state.AcceptRecordType(code)) return 0;
    if (code == kEndMetafile) EndPicture();
    if (code == kVdcExtent) SetPictureFrame(record);
    if (code == kViewportSpecMode) SetPictureUnits(record);
    if (code == kColourTable) SetColorTable(record, colorTable);
    if (code == kCellArray) ReadCellArray(record);
    if (code == kGdp) SelectBandRecord(record);
    return 0;
} catch (const UnusableRecord&) {
    return 0;
}

void CTiffAcquire::SetPictureUnits(const Record& record) {
    mapping.scaleX = mapping.scaleY = record.Int16() == kViewportMetric ? PointsInUnit(record.Double(24)) : 1;
}

void CTiffAcquire::ReadCellArray(const Record& record) {
    if (!bandedImage) return TakeFinished(ReadWholeImage(record, mapping, colorTable));
    const Cells band = CellsOfArray(record);
    bandedImage->ReadCellArrayBlock(band.pixels, band.att);
}

void CTiffAcquire::SelectBandRecord(const Record& record) {
    if (record.Int32() == kGdpTiledCellArrayBegin) BeginBandedImage(record);
    if (record.Int32() == kGdpTiledCellArrayEnd) EndBandedImage();
}

void CTiffAcquire::BeginBandedImage(const Record& record) {
    if (!bandedImage) bandedImage = BeginTiledImage(record, mapping, colorTable);
}

void CTiffAcquire::EndBandedImage() {
    if (bandedImage) TakeFinished(std::move(bandedImage));
}

void CTiffAcquire::TakeFinished(std::unique_ptr<CImageCellArray> image) {
    paintObject.AddToGroup(image->FlushCellArrayImage());
}

void CTiffAcquire::EndPicture() const {
    if (!paintObject || GetImportStatus() != kFileDone) return;
    CenterOnPage(paintObject.hostObject);
    suites.documentSuite->NotifyObjectPlaced(paintObject.hostObject);
    host->AddToSelection(paintObject.hostObject);
}

} // namespace import
