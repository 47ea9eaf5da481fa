// Brush files: a version and a count of 16 bits each, then the brushes as the host writes them. Big-endian.
#include "TOOLPROJ/brushwork/Brushes/BrushCommands.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
constexpr OwnerCode kBrushFileType = FourCC("8BBR"), kCreator = FourCC("KTV7");
constexpr char kExtension[] = ".ABR";
constexpr int16_t kFileVersion = 1;
constexpr int32_t kTitleText = 14559, kOpenFilterText = 14554, kSaveFilterText = 14555;

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

Status ReadBrushFile(const FileSpec* spec, NewBrushes& brushes) {
    StreamRef file;
    if (const Status status = host->OpenInputFile(spec, &file)) return status;
    const OnExit close([&] { host->CloseInputFile(file); });
    host->SetInputByteOrder(file, kBigEndian);
    int16_t version = 0, count = 0;
    Status status = host->ReadStreamShortInRange(file, &version, kFileVersion, kFileVersion);
    if (!status) status = host->ReadStreamShort(file, &count);
    return status ? status : ReadBrushes(file, count, brushes);
}

Status WriteBrushFile(const FileSpec* spec, int32_t creation) {
    StreamRef file;
    Status status = host->CreateOutputFile(spec, &file, creation);
    if (status) return status;
    host->SetOutputByteOrder(file, kBigEndian);
    status = host->WriteStreamShort(file, kFileVersion);
    if (!status) status = host->WriteStreamShort(file, int16_t(ModuleData().brushCount));
    if (!status) status = WriteBrushes(file);
    status = host->CloseOutputFile(file, status);
    host->DisposeFileReference(file);
    return status;
}

void TakeBrushesFromFile(Status (*take)(NewBrushes& brushes), int32_t action) {
    constexpr int32_t kDamagedText = 18099;
    OpenFileDialogRecord request{ModuleData().palette,
                                 kExtension,
                                 LoadResString(kOpenFilterText),
                                 {kBrushFileType},
                                 LoadResString(kTitleText),
                                 nullptr,
                                 1,
                                 0};
    FileSpec* spec = nullptr;
    Status status = Files().RunOpenFileDialog(&request, &spec);
    if (!status) {
        NewBrushes brushes;
        status = WithMemory([&] { return ReadBrushFile(spec, brushes); });
        Files().DisposeFileSpec(spec);
        if (!status) status = take(brushes);
    }
    const char* reason = status == kBadParameter ? LoadResString(kDamagedText).GetResString() : nullptr;
    host->ReportError(status, LoadResString(action), reason);
}
} // namespace

void LoadBrushes() {
    constexpr int32_t kLoadText = 14435;
    TakeBrushesFromFile(ReplaceBrushList, kLoadText);
}

void AppendBrushes() {
    constexpr int32_t kAppendText = 14443;
    TakeBrushesFromFile(AppendBrushList, kAppendText);
}

void SaveBrushes() {
    constexpr int32_t kSaveText = 14444;
    SaveFileDialogRecord request{ModuleData().palette,
                                 kExtension,
                                 LoadResString(kSaveFilterText),
                                 LoadResString(kTitleText),
                                 "",
                                 kBrushFileType,
                                 kCreator,
                                 0,
                                 1};
    FileSpec* spec = nullptr;
    Status status = Files().RunSaveFileDialog(&request, &spec);
    if (!status) {
        status = WriteBrushFile(spec, request.creation);
        Files().DisposeFileSpec(spec);
    }
    host->ReportError(status, LoadResString(kSaveText), nullptr);
}
