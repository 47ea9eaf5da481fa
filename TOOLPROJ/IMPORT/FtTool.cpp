#include "TOOLPROJ/IMPORT/FtTool.h"

#include "TOOLPROJ/IMPORT/Texts.h"

template <class Params> static Params& ParamsOfCall() {
    return *static_cast<Params*>(currentCall->params);
}

bool CZVToolBase::Dispatch() {
    if (currentCall->message != kMsgInstall) return false;
    OnInstall();
    return true;
}

bool CZVIOToolBase::Dispatch() {
    switch (currentCall->message) {
    case kMsgImportFile:
        OnImportFile(ParamsOfCall<ImportFileParams>());
        return true;
    case kMsgDrawFilePreview:
        OnDrawFilePreview(ParamsOfCall<FilePreviewParams>());
        return true;
    default:
        return CZVToolBase::Dispatch();
    }
}

CZVIOFilterTool::CZVIOFilterTool(OwnerCode toolCode) : CZVIOToolBase(toolCode) {
    suites.AcquireSuiteSet(CSuite::kAll);
}

bool CZVIOFilterTool::Dispatch() {
    switch (currentCall->message) {
    case kMsgQueryFileFormat:
        OnQueryFileFormat(ParamsOfCall<FileFormatQuery>());
        return true;
    case kMsgRunMenuCommand:
        OnMenuRun(ParamsOfCall<MenuCommand>());
        return true;
    case kMsgUpdateMenuCommand:
        OnMenuUpdate(ParamsOfCall<MenuCommand>());
        return true;
    case kMsgShowMenuCommandHelp:
        OnMenuHelp(ParamsOfCall<MenuCommand>());
        return true;
    case kMsgReadTiffRange:
        OnReadTiffRange(ParamsOfCall<ReadTiffRangeParams>());
        return true;
    case kMsgFlattenEpsObject:
        OnFlattenEpsObject(ParamsOfCall<FlattenEpsParams>());
        return true;
    case kMsgWriteFileDirect:
        OnWriteFileDirect(ParamsOfCall<WriteImageParams>());
        return true;
    case kMsgReadFileDirect:
        OnReadFileDirect(ParamsOfCall<ReadImageParams>());
        return true;
    case kMsgUninstall: // the system may keep the library, but the tables go with the host
        suites.ReleaseSuiteSet(CSuite::kAll);
        suites = {};
        return true;
    default:
        return CZVIOToolBase::Dispatch();
    }
}

// Requests tell their outcome in their records.
int32_t DispatchToolCall() {
    try {
        CZVIOFilterTool(kToolCodeImport).Dispatch();
    } catch (const CToolErrException& failure) {
        host->ShowAlert(failure.what(), LoadResString(kTextContinue), "", "");
    } catch (const std::exception&) { // the request's record says that it failed
        return 0;
    }
    return 0;
}
