// The importers of TIFF files, which need few records and make one image.
#pragma once

#include "TOOLPROJ/IMPORT/Filters/FilterRun.h"
#include "TOOLPROJ/IMPORT/Objects/CellArray.h"
#include "TOOLPROJ/IMPORT/Records/RecordState.h"

#include <memory>

namespace import {

// Places the image in the middle of the page, and selects it.
class CTiffAcquire : public CImpBase {
public:
    ~CTiffAcquire() override;

    void FillRecordOptions(int32_t* options) override;
    int32_t DispatchRecord(int32_t code, const Record& record, int32_t table) override;

protected:
    virtual void TakeFinished(std::unique_ptr<CImageCellArray> image);

private:
    void SetPictureUnits(const Record& record);
    void SetPictureFrame(const Record& record) { mapping.SetExtent(record.Corners()); }
    void ReadCellArray(const Record& record);
    void SelectBandRecord(const Record& record);
    void BeginBandedImage(const Record& record);
    void EndBandedImage();
    void EndPicture() const;

    CImportState state;
    CoordMapping mapping;
    ColorTable colorTable;
    std::unique_ptr<CImageCellArray> bandedImage;
    obj::CObjBase paintObject; // a group when there are several
};

// Keeps the last image for who asked for it.
class CTiffProxyAcquire : public CTiffAcquire {
public:
    // The caller's; null when the run failed or made none.
    ImageRef TakeImage() { return last && HasSucceeded() ? last->TakeImage() : nullptr; }
    FixedRect Bounds() const { return last ? last->Bounds() : FixedRect{}; }

private:
    void TakeFinished(std::unique_ptr<CImageCellArray> image) override { last = std::move(image); }

    std::unique_ptr<CImageCellArray> last;
};

// For an object that lies at the page's top left corner.
void CenterOnPage(ObjectRef object);

} // namespace import
