// Loads the data as a type style file, and has the palette describe the first style that came.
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
        player.Play("new 50,50\nmenu \"Text > Type\"", "");
        return "fuzz-" + std::to_string(getpid()) + ".STY";
    }();
    std::ofstream(player.FileToWrite(name), std::ios::binary)
        .write(reinterpret_cast<const char*>(data), std::streamsize(size));
    try {
        player.Play("new 50,50\nanswer " + name +
                        "\nin Type tab Styles; File=\"Load style...\"; Style=2; rest 1",
                    "");
    } catch (const Failure&) {
        ForgetFailures();
    }
    return 0;
}
