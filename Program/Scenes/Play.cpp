#include "Program/Scenes/Player.h"

#include <fstream>
#include <iostream>
#include <iterator>
#include <memory>

std::function<void()> BeginScene(const Words& words) {
    const std::string& path = words[0];
    std::ifstream file;
    std::error_code error;
    if (path != "-") {
        if (std::filesystem::is_directory(path, error)) throw Failure(path + " is a folder.");
        file.open(path);
        if (!file) throw Failure("There is no scene " + path + " that can be read.");
    }
    const std::string text(std::istreambuf_iterator<char>(path == "-" ? std::cin : file), {});
    auto player = std::make_shared<Player>();
    player->Begin(text, path);
    return [player]() mutable {
        player->PlayOn();
        player.reset();
    };
}

void PlayScene(const Words& words) {
    BeginScene(words)();
}
