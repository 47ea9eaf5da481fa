// Loads damaged brush files through the palette's menu.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Player.h"

#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application application;
    static Player player(std::filesystem::temp_directory_path());
    static const std::string name = [] {
        application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"});
        player.Play("menu \"Palettes > Brushes\"", "");
        return "fuzz-" + std::to_string(getpid()) + ".abr";
    }();
    std::ofstream(player.FileToWrite(name), std::ios::binary)
        .write(reinterpret_cast<const char*>(data), std::streamsize(size));
    try {
        player.Play("answer " + name + "\nin Brushes 103=\"Load Brushes...\"", "");
    } catch (const Failure&) {
        ForgetFailures();
    }
    return 0;
}
