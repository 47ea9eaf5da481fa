// The side of a filter that faces the host: its messages and the progress display.
#pragma once

#include "Core/API/Export.h"
#include "TOOLPROJ/Export/Frame/ALCOMMON.h"

void SetExportProgress(int32_t percent);

class OrvaneFilter {
public:
    OrvaneFilter() = default;
    OrvaneFilter(const OrvaneFilter&) = delete;
    virtual ~OrvaneFilter() = default;

    int32_t HandleMessage(const ToolCall& call);

    // Tells that so many units of work are done.
    static constexpr int32_t kWorkDone = 4097;
    void Notify(int32_t message, int32_t amount);

protected:
    virtual int32_t Register();
    virtual bool RegisterFormat(FileFormatRecord&) { return true; }
    virtual bool RegisterFormatDone(const FileFormatRecord&) { return true; }
    virtual bool CanImport() { return true; }
    virtual bool ExportDocument(ExportFileParams&, void* /*options*/) { return false; }
    virtual bool ImportDocument(ImportFileParams&) { return false; }
    // Gives the options for a scripted export; the caller frees them.
    virtual int32_t SaveDocument(const ExportScript& script, AnyBlock* filterData);

    static void SetTypeAndCreator(const FileSpec* file);

    float progressBase = 0, progressSpan = 0; // percent
    int32_t workTotal = 0, workRemaining = 0;

private:
    int32_t RunExportMessage(ExportFileParams& request, void* options);
    int32_t ExportInto(FileSpec* file, int32_t scope, void* options);
    int32_t ExportByScript(const ExportToFileParams& request);
    int32_t Import(ImportFileParams& request);

    int32_t lastStep = 0;
};
