#include "Platform/Host/Ground/Files/Files.h"

#include "Core/API/Files.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <filesystem>

namespace fs = std::filesystem;

static Status GiveFolder(const fs::path& path, char* folder, int32_t size) {
    const std::string text = ModuleText(path.string());
    if (int64_t(text.size()) >= size) return kBadFileName;
    folder[text.copy(folder, text.size())] = 0;
    return kNoError;
}

static const fs::path& ApplicationFolder() {
    static std::error_code error;
    static const fs::path folder = fs::canonical("/proc/self/exe", error).parent_path();
    return folder;
}

static Status GetApplicationFolder(char* folder, int32_t size) {
    return GiveFolder(ApplicationFolder() / "", folder, size);
}

static void GetHostDataFolder(char* folder) {
    constexpr int32_t kRoom = 260;
    if (GiveFolder(ApplicationFolder(), folder, kRoom)) folder[0] = 0;
}

bool GetMainDictionaryFolder(char* folder, int32_t size) {
    return GiveFolder(ApplicationFolder() / "Dictionaries", folder, size) == kNoError;
}

static bool GetUserDictionaryFolder(char* folder, int32_t size) {
    const fs::path path = fs::path(SettingsFolder()) / "Dictionaries";
    std::error_code error;
    fs::create_directories(path, error);
    // A user's folder begins with the templates that come with the application.
    std::error_code ignored, failure;
    for (const auto& file : fs::directory_iterator(ApplicationFolder() / "Dictionaries" / "User", ignored)) {
        const fs::path copy = path / file.path().filename();
        fs::copy_file(file, copy, fs::copy_options::skip_existing, failure);
        if (failure) fs::remove(copy, ignored); // on a full disk it has no end
    }
    return !error && GiveFolder(path, folder, size) == kNoError;
}

// The choice has no window, and so nothing to tell the caller's hook.
static bool RunOpenFileDialog(void*, const char* folder, char* path, const char* title, const char* filter,
                              UINT (*)(HWND, UINT, WPARAM, LPARAM)) {
    constexpr int32_t kRoom = 260;
    OpenFileDialogRecord record{{}, nullptr, filter, {}, title, folder, 1, 0};
    FileSpec* chosen = nullptr;
    if (RunOpenFileDialog(&record, &chosen) != kNoError) return false;
    const Status status = GetFileSpecPath(chosen, path, kRoom);
    DisposeFileSpec(chosen);
    return status == kNoError;
}

// The first button is the one that an unanswered alert gets.
static bool DiskFullRetry(int32_t, HostFile*) {
    constexpr int kTryAgain = 2;
    return ShowAlert("The disk is full. Make some room and try again.", "Cancel", "Try Again", "") ==
           kTryAgain;
}

void BuildFiles(HostProcs& procs) {
    procs.GetApplicationFolder = GetApplicationFolder;
    procs.GetHostDataFolder = GetHostDataFolder;
    procs.GetMainDictionaryFolder = GetMainDictionaryFolder;
    procs.GetUserDictionaryFolder = GetUserDictionaryFolder;
    procs.RunOpenFileDialog = RunOpenFileDialog;
    procs.DiskFullRetry = DiskFullRetry;
    procs.NotifyFileCopy = [](int32_t total, int32_t done) { SetStatusProgress(done, total); };

    auto& suite = HostSuite<FileSystemSuite>("KTR ZV File System Suite", 1);
    hostGlobals->hostServices->files = &suite;
    BuildFileSpecs(suite);
    BuildHostFiles(suite);
    BuildFileDialogs(suite);
}
