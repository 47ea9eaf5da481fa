#include "Platform/Host/Application.h"

#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Palettes/MainWindow.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/Preferences/PreferencesFile.h"
#include "Platform/Host/Ground/Preferences/SettingsLock.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Platform/Windows/Modules.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <malloc.h>

namespace {
void SendToEach(const std::vector<int16_t>& modules, uint32_t message) {
    for (const int16_t module : modules) CallTool(module, nullptr, message, nullptr);
    RunDeferredCalls();
}

// The host's texts, menus and cursors lie beside the program.
HINSTANCE LoadHostResources() {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    const HINSTANCE resources = AddResourceFile((program.parent_path() / "host.res").c_str());
    if (!resources) {
        const std::string message =
            std::string("The application's own texts and menus are missing: ") + GetModuleLoadError();
        ShowNotice(message.c_str(), "OK");
    }
    return resources;
}

// Memory that is given back at once and asked for again costs more in page faults than the work on it.
void KeepFreedMemory() {
    constexpr int kLargestKept = 16 << 20, kMostKept = 32 << 20;
    mallopt(M_MMAP_THRESHOLD, kLargestKept);
    mallopt(M_TRIM_THRESHOLD, kMostKept);
}
} // namespace

Application::Application(uint8_t toolInterface) {
    KeepFreedMemory();
    ResetHostState();
    BuildTables();
    hostGlobals->currentToolInterface = toolInterface;
    const char* const doubleByte = std::getenv("ORVANE_DOUBLE_BYTE");
    hostGlobals->doubleByteSystem = doubleByte && std::string_view(doubleByte) == "1";
    KeepNamesInUTF8(hostGlobals->doubleByteSystem);
    static const HINSTANCE resources = LoadHostResources();
    hostGlobals->hostInstance = resources;
    RegisterDialogClasses();
    OpenMainWindow();
    StartScript();
}

Application::~Application() {
    if (isRunning) Quit();
    std::vector<int16_t> modules = LoadedModules();
    std::reverse(modules.begin(), modules.end());
    for (const int16_t module : modules) UnloadModule(module);
    ResetHostState();
    ForgetPassingSettings();
}

bool Application::Quit() {
    isRunning = false;
    const SettingsLock lock; // modules write their files as they go
    NoteLastPalettes();
    StopPainting();
    TellPaintTool(kMsgPaintToolDeactivate); // it takes its settings from the palette then
    std::vector<int16_t> modules = LoadedModules();
    SendToEach(modules, kMsgAppQuitting);
    CollectModulePreferences();
    ForgetUndoOfAllDocuments();
    std::reverse(modules.begin(), modules.end());
    SendToEach(modules, kMsgUninstall);
    CloseMainWindow();
    if (const Status status = SavePreferences())
        ReportError(status, ("save the preferences in " + PreferencesPath()).c_str(), nullptr);
    ForgetPassingSettings();
    return !HasFailureBeenShown();
}

void Application::LoadModules(const std::vector<std::string>& paths) {
    std::vector<int16_t> loaded;
    for (const std::string& path : paths) {
        std::string problem;
        if (const int16_t module = LoadModule(path, problem)) {
            loaded.push_back(module);
            continue;
        }
        const std::string file = std::filesystem::path(path).filename().string();
        ShowNotice(("Could not load the tool module " + file + ": " + problem + ".").c_str(), "OK");
    }
    SendToEach(loaded, kMsgAddSuites);
    SwitchOffWarnings(true); // they would come at every start
    SendToEach(loaded, kMsgInstall);
    SwitchOffWarnings(false);
    State<FileChoices>().areMissing = false; // what a module asked for then is no command's to name
    ForgetFailures();                        // what a module lacks stops only the work that needs it
    ReadModulePreferences();
    SendToEach(loaded, kMsgAppStarted);
}

void Application::LoadModulesOf(const std::string& folder) {
    std::vector<std::string> paths;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().extension() == ".ZVT") paths.push_back(entry.path());
    std::sort(paths.begin(), paths.end());
    LoadModules(paths);
}

int32_t Application::Send(OwnerCode code, uint32_t message, void* params, void* auxData) {
    const int32_t result = CallTool(FindToolIndex(code), auxData, message, params);
    RunDeferredCalls();
    return result;
}
