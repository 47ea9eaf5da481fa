// The interpreter of the records that filters emit, and the base of all importers of drawings.
#pragma once

#include "TOOLPROJ/IMPORT/Filters/FilterRun.h"
#include "TOOLPROJ/IMPORT/Records/Gdsf.h"

#include <array>

namespace import {

// The tables in which codes are looked up.
constexpr int32_t kRecordTable = 0, kGdpTable = 1, kApplicationDataTable = 3;

class CImport : public CImpBase, public CGdsf {
public:
    // Throws when the host lacks a suite that is needed.
    CImport();
    ~CImport() override;

    void FillRecordOptions(int32_t* options) override;
    int32_t DispatchRecord(int32_t code, const Record& record, int32_t table) override;

    // The handlers that importers replace; all others are functions in the files of this folder.
    virtual void HandleEndMetafile(const Record&) { EndPicture(); }
    virtual void HandleBeginPicture(const Record& record);
    virtual void SetUpPageFromExtent(const Record&);
    virtual void HandleEndPicture(const Record&) { EndPicture(); }
    virtual void HandleClipIndicator(const Record& record);
    virtual void HandleLayerBegin(const Record& record);
    virtual void HandleLayerEnd(const Record&) { Picture().PopPictureLayer(); }
    virtual void HandleApplicationDataCode(const Record&) {}

    DocumentRef targetDocument; // 0 when the import makes a new document

protected:
    // What importers ask of filters beyond the usual.
    enum FilterOption { kOptionTextFrames = 5, kOptionTiles = 35, kOptionPatterns = 56 };
    void SetFilterOption(size_t option, bool isWanted) { recordOptions.at(option) = isWanted ? -1 : 0; }

    void SetClipIndicator(int32_t indicator) const;

private:
    std::array<int32_t, kFilterOptionCount> recordOptions{};
};

} // namespace import
