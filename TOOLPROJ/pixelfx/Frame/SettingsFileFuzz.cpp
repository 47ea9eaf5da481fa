// Has the filters' dialogs load damaged settings files, and filters a picture with what came. The first byte
// chooses the kind of file.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Player.h"

#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr struct {
        const char *extension, *command;
    } kKinds[] = {
        {".crv", "Curves..."},         {".amp", "Curves..."},
        {".atf", "Curves..."},         {".alv", "Levels..."},
        {".ahu", "Hue/Saturation..."}, {".equ", "Color Equalization..."},
        {".axt", "Color Range..."},    {".acf", "Filter > Other > Custom..."},
    };
    static Application application;
    static const auto folder = std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()));
    static Player player(folder);
    static const bool isReady = [] {
        std::filesystem::create_directory(folder);
        application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT", MODULE_FOLDER "/rasterio.ZVT"});
        player.Play(
            "new 24,16\noval 2,2 20,14\nfill #3070c0\nsave small.png\nopen small.png\nmenu \"Paint Mode\"",
            "");
        return true;
    }();
    if (!isReady || size == 0) return 0;
    const auto& [extension, command] = kKinds[data[0] % std::size(kKinds)];
    const std::string name = std::string("settings") + extension;
    std::ofstream(player.FileToWrite(name), std::ios::binary)
        .write(reinterpret_cast<const char*>(data + 1), std::streamsize(size - 1));
    try {
        player.Play("answer press Load; press OK\nanswer " + name + "\nmenu \"" + command + "\"\nundo", "");
    } catch (const Failure&) {
        ForgetFailures();
    }
    return 0;
}
