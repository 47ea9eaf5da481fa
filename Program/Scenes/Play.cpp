#include "Program/Scenes/Player.h"

#include <fstream>
#include <iostream>
#include <iterator>

void PlayScene(const Words& words) {
    const std::string& path = words[0];
    std::ifstream file;
    std::error_code error;
    if (path != "-") {
        if (std::filesystem::is_directory(path, error)) throw Failure(path + " is a folder.");
        file.open(path);
        if (!file) throw Failure("There is no scene " + path + " that can be read.");
    }
    const std::string text(std::istreambuf_iterator<char>(path == "-" ? std::cin : file), {});
    Player().Play(text, path);
}
