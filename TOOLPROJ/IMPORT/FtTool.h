// The tool classes, to which the module's messages are routed. A tool object lives for one call.
#pragma once

#include "TOOLPROJ/IMPORT/Suites.h"

// Each Dispatch answers whether it has handled the current call, and leaves other calls to its base.
class CZVToolBase {
public:
    explicit CZVToolBase(OwnerCode toolCode) : toolCode(toolCode) {}
    virtual ~CZVToolBase() = default;
    virtual bool Dispatch();

protected:
    virtual void OnInstall() = 0;

    const OwnerCode toolCode;
};

class CZVIOToolBase : public CZVToolBase {
public:
    using CZVToolBase::CZVToolBase;
    bool Dispatch() override;

protected:
    virtual void OnImportFile(ImportFileParams& request) = 0;
    virtual void OnDrawFilePreview(FilePreviewParams& request) = 0;
};

class CZVIOFilterTool : public CZVIOToolBase {
public:
    explicit CZVIOFilterTool(OwnerCode toolCode);
    bool Dispatch() override;

private:
    // Requests/Registration.cpp
    void OnInstall() override;

    // Requests/Requests.cpp
    void OnImportFile(ImportFileParams& request) override;
    static void OnQueryFileFormat(FileFormatQuery& query);
    static void OnReadFileDirect(ReadImageParams& request);
    static void OnWriteFileDirect(WriteImageParams& request);
    static void OnReadTiffRange(ReadTiffRangeParams& request);
    static void OnFlattenEpsObject(FlattenEpsParams& request);

    // Requests/FilePreview.cpp
    void OnDrawFilePreview(FilePreviewParams& request) override;

    // Requests/AcquireCommand.cpp
    static void OnMenuUpdate(const MenuCommand& command);
    static void OnMenuHelp(const MenuCommand& command);
    static void OnMenuRun(const MenuCommand& command);
};

constexpr int32_t kAcquireTiffCommand = 100;
constexpr OwnerCode kFileKindTiff = FourCC("TIFF");
