// A file module's one object, which gets the host's messages as calls of its operations.
#pragma once

#include "Core/API/Export.h"

#include <memory>

struct FilterFormat {
    OwnerCode toolCode;
    const char *pattern, *displayName, *extension;
    uint32_t flags;
    OwnerCode fileType, fileCreator;
};

class OrvaneFilter {
public:
    explicit OrvaneFilter(const FilterFormat& format) : format(format) {}
    OrvaneFilter(const OrvaneFilter&) = delete;
    virtual ~OrvaneFilter();

    int32_t HandleFilterMessage(uint32_t message, void* params);

protected:
    virtual bool Register();
    virtual bool RegisterExport(FileFormatRecord&) { return true; }
    virtual bool RegisterImport(FileFormatRecord&) { return true; }

    virtual bool BeginImport() { return true; }
    virtual bool Import(ImportFileParams& request);
    virtual void EndImport();

    // The options are the filter's own record; without them it finds its own, or asks.
    virtual bool Export(ExportFileParams& request, const void* options);

    // Makes that record of a script's options. The block is the caller's.
    virtual Status GetExportOptions(const ExportScript&, AnyBlock*) { return -1; }

private:
    int32_t ExportFile(ExportFileParams& request, const void* options);
    int32_t HandleExportToFile(ExportToFileParams* request);
    int32_t ExportToFileWithOptions(ExportToFileParams& request);
    int32_t ExportForTool(const ExportForToolParams& request);
    int32_t HandleImportFile(ImportFileParams& request);

    const FilterFormat format;
};

// Each module that carries the kit supplies it.
std::unique_ptr<OrvaneFilter> CreateModuleFilter();

void SetExportProgress(int32_t percent);
void SetExportProgressText(const char* text);
