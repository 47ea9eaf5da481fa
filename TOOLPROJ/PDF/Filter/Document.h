// The PDF file of an export. Objects reach it as soon as they are final, so memory grows with their number,
// not with what they hold.
#pragma once

#include "TOOLPROJ/PDF/Objects/Pages.h"
#include "TOOLPROJ/kits/exportfilter/ExportFilter.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

class CPdfFilter;

class CPdfDocument : public OutputDocument {
public:
    CPdfDocument(CPdfFilter& filter, const FileSpec* spec) : filter(filter), file(spec) {}

    bool Open() override;
    bool ConvertPage(int32_t number, ExportFileParams& request, void*& pageObject) override;
    bool SavePage(int32_t number, void* pageObject) override;
    void ReleasePageObject(void*& pageObject) override;
    bool WriteAndClose() override;
    void Discard() override { file.Abandon(); }

    CPdfObjectTable& Objects() { return objectTable; }

private:
    CPdfFilter& filter; // draws the pages
    FilterFile file;
    CPdfObjectTable objectTable{file};
    CPdfDictionary *info = nullptr, *catalog = nullptr;
    CPdfPageNode* pageRoot = nullptr;
};
