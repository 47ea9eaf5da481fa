#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <string>

constexpr int32_t kLoadTitle = 18094;
constexpr int32_t kSaveTitle = 18095;
constexpr OwnerCode kCreator = FourCC("KTV7");

// A description and its patterns, each ended by a zero byte. The patterns stand in the description's
// brackets.
static std::string FilterText(const SettingsFileKind& kind) {
    const std::string text = LoadResString(kind.description).GetResString();
    const size_t start = text.find('(') + 1;
    return text + '\0' + text.substr(start, text.find(')', start) - start) + '\0';
}

static Status WriteFile(const FileSpec* spec, const SaveFileDialogRecord& request,
                        const std::function<Status(StreamRef)>& write) {
    StreamRef file;
    Status status = host->CreateOutputFile(spec, &file, request.creation);
    if (status) return status;
    host->SetOutputByteOrder(file, kBigEndian);
    status = host->CloseOutputFile(file, write(file));
    host->DisposeFileReference(file);
    return status;
}

void SaveChosenFile(HWND dialog, const SettingsFileKind& kind,
                    const std::function<Status(StreamRef)>& write) {
    if (!host->ValidateDialogEntries(dialog)) return;
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    const std::string filter = FilterText(kind);
    SaveFileDialogRecord request{};
    request.owner = dialog;
    request.extension = kind.extension;
    request.filter = filter.c_str();
    request.title = LoadResString(kSaveTitle);
    request.name = "";
    request.type = kind.type;
    request.creator = kCreator;
    request.unused = 1;
    FileSpec* spec = nullptr;
    if (files.RunSaveFileDialog(&request, &spec)) return;
    host->ReportError(WriteFile(spec, request, write), LoadResString(kind.action), nullptr);
    files.DisposeFileSpec(spec);
}

static Status ReadFile(const FileSpec* spec, int32_t kind,
                       const std::function<Status(const SettingsSource&)>& read) {
    StreamRef file;
    if (const Status status = host->OpenInputFile(spec, &file)) return status;
    host->SetInputByteOrder(file, kBigEndian);
    const int32_t size = hostGlobals->hostServices->files->GetFileSpecSize(spec);
    const Status status = read({file, size, kind});
    host->CloseInputFile(file);
    return status;
}

bool LoadChosenFile(HWND dialog, std::span<const SettingsFileKind> kinds,
                    const std::function<Status(const SettingsSource&)>& read) {
    if (!host->ValidateDialogEntries(dialog)) return false;
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    std::string filter;
    OpenFileDialogRecord request{};
    for (size_t i = 0; i < kinds.size() && i < std::size(request.types); ++i) {
        filter += FilterText(kinds[i]);
        request.types[i] = kinds[i].type;
    }
    request.owner = dialog;
    request.extension = kinds[0].extension;
    request.filter = filter.c_str();
    request.title = LoadResString(kLoadTitle);
    request.unused = 1;
    FileSpec* spec = nullptr;
    if (files.RunOpenFileDialog(&request, &spec)) return false;

    const int32_t kind = std::clamp<int32_t>(request.chosenFilter, 1, int32_t(kinds.size())) - 1;
    const Status status = ReadFile(spec, kind, read);
    host->ReportError(status, LoadResString(kinds[0].action), nullptr);
    files.DisposeFileSpec(spec);
    return !status;
}

void SaveSettingsFile(FilterDialog& dialog, const SettingsFileKind& kind,
                      Status (*write)(StreamRef, const FilterRecord&)) {
    if (!ValidateNumbers(dialog)) return;
    SaveChosenFile(dialog.window, kind, [&](StreamRef file) { return write(file, dialog.record); });
}

bool LoadSettingsFile(FilterDialog& dialog, std::span<const SettingsFileKind> kinds,
                      Status (*read)(const SettingsSource&, FilterRecord&)) {
    const auto readInto = [&](const SettingsSource& source) { return read(source, dialog.record); };
    if (!LoadChosenFile(dialog.window, kinds, readInto)) return false;
    BeginChange(dialog);
    EndChange(dialog);
    return true;
}
