// The PDF file of an export. Objects reach it as soon as they are final, so memory grows with their number,
// not with what they hold.
#pragma once

#include "TOOLPROJ/PDF/Objects/Pages.h"
#include "TOOLPROJ/kits/exportfilter/ExportFilter.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

class CPdfDocument : public OutputDocument {
public:
    explicit CPdfDocument(const FileSpec* spec) : file(spec) {}

    bool Open() override;
    bool ConvertPage(int32_t number, ExportFileParams& request, void*& pageObject) override;
    int32_t GetSaveWork() override { return livePdfObjectCount; }
    bool SavePage(int32_t number, void* pageObject) override;
    void ReleasePageObject(void*& pageObject) override;
    bool WriteAndClose() override;
    void Discard() override { file.Abandon(); }

    CPdfObjectTable& Objects() { return objectTable; }

private:
    FilterFile file;
    CPdfObjectTable objectTable{file};
    CPdfDictionary *info = nullptr, *catalog = nullptr;
    CPdfPageNode* pageRoot = nullptr;
};
