#include "TOOLPROJ/IMPORT/Requests/ImportMessage.h"

#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Suites.h"

void FileSpecDisposer::operator()(FileSpec* file) const {
    suites.fileSystemSuite->DisposeFileSpec(file);
}

FileSpec* CImportMessage::ResolveFileReference(FileSpec* file) {
    const FileSystemSuite& files = *suites.fileSystemSuite;
    FileSpec* resolved = nullptr;
    if (files.IsResolvedFileSpec(file) || files.ResolveFileSpecLink(file, &resolved, 0) != kNoError)
        return file;
    linkedFile.reset(resolved);
    return resolved;
}

FileSpec* CImportMessage::SetMessageFile(FileSpec* file) {
    file = ResolveFileReference(file);
    char path[4096];
    if (suites.fileSystemSuite->GetFileSpecPath(file, path, sizeof path) == kNoError) filePath = path;
    return file;
}

const FilterTableRow* CImportMessage::ResolveImportFilter() {
    ResetImportOutcome();
    const int32_t row = tableRow < 1 ? IdentifyFile(filePath.c_str()) : tableRow - 1;
    const std::string folder = GetFilterFolder();
    if (row == kNoRow || row >= FilterRowCount() || folder.empty()) return nullptr;
    filterPath = folder + GetFilterRow(row).filterFile;
    return &GetFilterRow(row);
}
