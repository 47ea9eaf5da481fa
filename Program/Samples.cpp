#include "Program/Program.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
const struct {
    const char* says;
    void (*run)(const Words& words);
    Words words; // names of samples, and of results with an = before them
} kSteps[] = {
    {"a photograph, blurred", Filter, {"Gaussian Blur", "lake.jpg", "=lake-blurred.png"}},
    {"the same as a TIFF file", Convert, {"lake.jpg", "=lake.tif"}},
    {"a CAD drawing as a picture", Convert, {"plan.dxf", "=plan.png"}},
    {"as a page to print or pass on", Convert, {"plan.dxf", "=plan.pdf"}},
    {"the drawing written again", Convert, {"plan.dxf", "=plan-copy.dxf"}},
    {"a PostScript drawing for CAD", Convert, {"harbour.eps", "=harbour.dxf"}},
    {"what every filter makes of it", MakeSheet, {"lake.jpg", "=filters.png"}},
};

// Each writes a picture of its own name, and some write more.
const struct {
    const char *name, *says;
} kScenes[] = {
    {"gradients", "gradients and transparency"}, {"knife", "an emblem, cut apart"},
    {"solids", "shapes that are given depth"},   {"badge", "text on paths"},
    {"bracket", "a drawing with dimensions"},    {"flow-chart", "shapes and smart lines"},
};

// In a program of its own, since a scene begins with the default tools and palettes.
void PlayIn(const fs::path& folder, std::string scene) {
    std::string program = fs::read_symlink("/proc/self/exe"), command = "play";
    char* const arguments[] = {program.data(), command.data(), scene.data(), nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    // The questions that a scene answers are no news here.
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    unsetenv("ORVANE_SETTINGS");
    pid_t player = 0;
    const int error = posix_spawn(&player, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    int status = 0;
    const bool isPlayed = !error && waitpid(player, &status, 0) == player && status == 0;
    StopIfAsked();
    if (!isPlayed) throw Failure("A scene failed; `" + ProgramName() + " play " + scene + "` tells why.");
}
} // namespace

void ShowSamples(const Words& words) {
    const fs::path samples = SAMPLES_FOLDER;
    const fs::path results = fs::absolute(words.empty() ? "orvane-results" : words[0]);
    std::error_code error;
    fs::create_directories(results, error);
    if (error) throw Failure("The folder " + results.string() + " can't be made: " + error.message() + ".");
    for (const auto& step : kSteps) {
        Words places;
        for (const std::string& word : step.words)
            places.push_back(word[0] == '='               ? results / word.substr(1)
                             : fs::exists(samples / word) ? samples / word
                                                          : fs::path(word));
        step.run(places);
        std::printf("%-20s %s\n", step.words.back().c_str() + 1, step.says);
    }
    for (const auto& [name, says] : kScenes) {
        PlayIn(results, samples / "Scenes" / (name + std::string(".scene")));
        std::printf("%-20s %s\n", (name + std::string(".png")).c_str(), says);
    }
    std::printf("The results are in %s. `%s --help` tells what else there is.\n", results.c_str(),
                ProgramName().c_str());
}
