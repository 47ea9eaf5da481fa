#pragma once

#include "TOOLPROJ/IMPORT/Filters/FilterRun.h"
#include "TOOLPROJ/IMPORT/Filters/FilterTables.h"

#include <memory>

struct FileSpecDisposer {
    void operator()(FileSpec* file) const;
};
using OwnedFileSpec = std::unique_ptr<FileSpec, FileSpecDisposer>;

// One request to read something, on its way to the filter.
class CImportMessage {
public:
    // The row of the filter table + 1; 0 has the file identified.
    explicit CImportMessage(int32_t tableRow) : tableRow(tableRow) {}

    // Answers the file itself, also when a link to it was given; it lasts as long as the message.
    FileSpec* SetMessageFile(FileSpec* file);

    // Begins the import. The row to use, or null when there is none.
    const FilterTableRow* ResolveImportFilter();

    int32_t Run(import::CImpBase& importer) const { return importer.RunImportFilter(filterPath, filePath); }

private:
    FileSpec* ResolveFileReference(FileSpec* file);

    int32_t tableRow;
    std::string filePath; // empty for a range of an open file
    std::string filterPath;
    OwnedFileSpec linkedFile;
};
