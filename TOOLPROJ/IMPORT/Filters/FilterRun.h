// Running one filter over one file.
#pragma once

#include "Core/API/Files.h"
#include "TOOLPROJ/IMPORT/Records/Record.h"

#include <string>

namespace import {

// What takes the records of a filter. An importer lives for one run.
class CImpBase {
public:
    CImpBase() = default;
    CImpBase(const CImpBase&) = delete;
    CImpBase& operator=(const CImpBase&) = delete;
    virtual ~CImpBase() = default;

    // The filter's result, 0 for success; -1 when it didn't start, and then the import has failed.
    int32_t RunImportFilter(const std::string& filterPath, const std::string& filePath);

    // Tells the filter what its records may hold.
    virtual void FillRecordOptions(int32_t* options) = 0;

    // Looks a code up in one of the importer's tables: 0 has the codes of records, others what some records
    // say of themselves. The answer goes to the filter.
    virtual int32_t DispatchRecord(int32_t code, const Record& record, int32_t table) = 0;

protected:
    // Whether the run went well to its end; otherwise what was made is taken away again.
    bool HasSucceeded() const { return hasSucceeded; }

private:
    bool hasSucceeded = false;
};

} // namespace import

// A part of an open file that filters read in place of a file of their own.
struct FilterStreamRange {
    HostFile* file = nullptr; // null while there is none
    int32_t start = 0, length = 0;
};
void SetFilterStreamRange(const FilterStreamRange& range);
