// Plays whatever it is given as a scene, with the host alone. Lines that would touch files or take long are
// left out.
#include "Platform/Host/Application.h"
#include "Program/Scenes/Player.h"

#include <algorithm>
#include <sstream>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Application application;
    Player player;
    std::istringstream lines(std::string(data, data + size));
    std::string scene = "new 200,200\n";
    for (std::string line; std::getline(lines, line);) {
        const auto isIn = [&](const char* word) { return line.find(word) != std::string::npos; };
        if (std::ranges::none_of(
                std::array{"open", "place", "save", "picture", "preview", "report", "new", "size"}, isIn))
            scene += line + '\n';
    }
    try {
        player.Play(scene, "fuzz");
    } catch (const Failure&) {
    }
    return 0;
}
