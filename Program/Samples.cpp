#include "Program/Program.h"

#include <cstdio>
#include <filesystem>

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
    std::printf("The results are in %s. `%s --help` tells what else there is.\n", results.c_str(),
                ProgramName().c_str());
}
