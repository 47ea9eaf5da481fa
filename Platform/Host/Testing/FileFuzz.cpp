// Opens damaged files with the module that MODULE names; FILE_NAME says what they pretend to be.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application application;
    static const std::string path = [] {
        application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"});
        const auto folder = std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()));
        std::filesystem::create_directory(folder);
        return (folder / FILE_NAME).string();
    }();
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    if (OpenFile(path).Succeeded()) CloseDocument(hostGlobals->hostServices->documents->GetCurrentDocument());
    return 0;
}
