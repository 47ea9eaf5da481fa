// Loads the data as a type style file, and has the palette describe the first style that came.
#include "Platform/Host/Application.h"
#include "Program/Scenes/Player.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string path =
        std::filesystem::temp_directory_path() / ("styles" + std::to_string(getpid()) + ".STY");
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    Application application;
    application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"});
    try {
        Player().Play("new 50,50\nmenu \"Text > Type\"\nanswer " + path +
                          "\nin Type tab Styles; File=\"Load style...\"; Style=2; rest 1",
                      "fuzz");
    } catch (const Failure&) {
    }
    std::filesystem::remove(path);
    return 0;
}
