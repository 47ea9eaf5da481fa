// A file module's one object, which gets the host's messages as calls of its operations.
#pragma once

#include "Core/API/Export.h"

#include <memory>

// What a format's writer tells its filter with Notify.
constexpr int32_t kNotifyWorkDone = 4097;    // the amount of it
constexpr int32_t kNotifyPageChanged = 8193; // the page that begins; null when it ends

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
    virtual void Notify(int32_t message, int32_t amount, void* data);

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

    // In percent of the progress display: where the page began, and how much it gets.
    float progress = 0, pageShare = 0;
    int32_t workTotal = 0, workRemaining = 0; // of saving the page

private:
    int32_t ExportFile(ExportFileParams& request, const void* options);
    int32_t HandleExportToFile(ExportToFileParams* request);
    int32_t ExportToFileWithOptions(ExportToFileParams& request);
    int32_t ExportForTool(const ExportForToolParams& request);
    int32_t HandleImportFile(ImportFileParams& request);
    void NotifyProgress(int32_t amount);

    const FilterFormat format;
    int32_t shownStep = 0;
};

// The filter that serves the present message, for code that has none at hand; may be null.
extern OrvaneFilter* currentFilter;

// Each module that carries the kit supplies it.
std::unique_ptr<OrvaneFilter> CreateModuleFilter();

void SetExportProgress(int32_t percent);
void SetExportProgressText(const char* text);
