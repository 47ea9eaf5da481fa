// The module in its host, and real files to give it: made and looked at by an independent program.
#pragma once

#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>

// What a command prints; empty when it fails.
inline std::string OutputOf(const std::string& command) {
    std::string output;
    // More threads would only wait for each other on small pictures.
    FILE* pipe = popen(("export OMP_NUM_THREADS=1; " + command + " 2>&1").c_str(), "r");
    std::array<char, 4096> buffer;
    while (const size_t count = std::fread(buffer.data(), 1, buffer.size(), pipe))
        output.append(buffer.data(), count);
    return pclose(pipe) == 0 ? output : "";
}

inline std::string BytesOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The difference is 0 to 1, of all colours on the average.
inline bool LookTheSame(const std::string& first, const std::string& second, double difference = 0.003) {
    return !OutputOf("gm compare -metric MAE -maximum-error " + std::to_string(difference) + ' ' + first +
                     ' ' + second)
                .empty();
}

class Pictures : public testing::Test {
protected:
    Pictures() {
        std::filesystem::create_directories(Folder());
        application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
    }
    ~Pictures() override { std::filesystem::remove_all(Folder()); }

    // Of this process alone: the same tests may run elsewhere at the same time. Some become another user, who
    // may not enter the folder of the build.
    static std::string Folder() { return "/tmp/pictures-" + std::to_string(getpid()) + '/'; }
    static std::string Path(const std::string& name) { return Folder() + name; }

    // A picture of 61 x 47 pixels with its make: options of gm.
    static std::string Picture(const std::string& name, const std::string& make = "") {
        OutputOf("gm convert -size 61x47 plasma:tomato-steelblue -depth 8 " + make + ' ' + Path(name));
        return Path(name);
    }
    static bool Converts(const std::string& from, const std::string& to) {
        return OpenFile(from).Succeeded() && SaveFile(to).Succeeded();
    }

    Application application;
};
