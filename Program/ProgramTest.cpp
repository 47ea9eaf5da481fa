#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sstream>

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {
constexpr char kPhotograph[] = "Samples/lake.jpg";

struct Outcome {
    int status;
    std::string output; // errors too
};

// A program with the modules that people get, without those that other tests load.
class Program : public testing::Test {
protected:
    Program() {
        fs::create_directories(folder);
        for (const auto& entry : fs::directory_iterator(MODULE_FOLDER)) {
            const std::string name = entry.path().filename();
            const bool isModule = name.ends_with(".ZVT") && !name.ends_with("TestModule.ZVT");
            if (isModule || name == "orvane" || name == "host.res")
                fs::create_hard_link(entry.path(), whole + "/" + name);
        }
        setenv("ORVANE_SETTINGS", (whole + "/settings").c_str(), 1);
        // Libraries that come with a module keep memory of their own when it is unloaded.
        setenv("ASAN_OPTIONS", "detect_leaks=0", 1);
    }
    ~Program() override { fs::remove_all(whole); }

    // Each run is a program of its own. An @ stands for the test's folder.
    Outcome Run(std::string arguments) const {
        for (size_t at = 0; (at = arguments.find('@', at)) != std::string::npos;)
            arguments.replace(at, 1, folder);
        FILE* program = popen(("exec 2>&1; " + whole + "/orvane " + arguments).c_str(), "r");
        Outcome outcome{};
        char part[1000];
        while (const size_t size = std::fread(part, 1, sizeof part, program))
            outcome.output.append(part, size);
        outcome.status = WEXITSTATUS(pclose(program));
        return outcome;
    }

    std::string Content(const std::string& name) const {
        std::ostringstream content;
        content << std::ifstream(folder + "/" + name).rdbuf();
        return content.str();
    }

    // Half-written files would be among them.
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
        return names;
    }

    const std::string whole = MODULE_FOLDER "/program-test-" + std::to_string(getpid());
    const std::string folder = whole + "/files";
};
} // namespace

TEST_F(Program, ConvertsAndFilters) {
    EXPECT_EQ(Run(std::string("convert ") + kPhotograph + " @/lake.bmp").output, "");
    EXPECT_EQ(Run("filter 'gaussian blur' @/lake.bmp @/blurred.bmp --set radius=3").output, "");
    EXPECT_EQ(Content("lake.bmp").substr(0, 2), "BM");
    EXPECT_EQ(Content("lake.bmp").size(), Content("blurred.bmp").size());
    EXPECT_NE(Content("lake.bmp"), Content("blurred.bmp"));
}

TEST_F(Program, OfSeveralPicturesTheFirstIsConverted) {
    const std::string one = folder + "/one.gif", two = folder + "/two.gif";
    const std::string make = std::string("gm convert ") + kPhotograph + " -resize 30x20! " + one;
    ASSERT_EQ(std::system((make + " && gm convert " + one + " " + one + " " + two).c_str()), 0);
    EXPECT_EQ(Run("convert @/one.gif @/one.bmp").output, "");
    EXPECT_EQ(Run("convert @/two.gif @/two.bmp").output, "");
    EXPECT_EQ(Content("one.bmp"), Content("two.bmp"));
}

TEST_F(Program, AFilterThatOnlyShowsGivesItsWindowAndFigures) {
    const Outcome outcome = Run(std::string("filter Histogram ") + kPhotograph + " @/histogram.png");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("Pixels: 614400\n"));
    EXPECT_EQ(Content("histogram.png").substr(1, 3), "PNG");
}

TEST_F(Program, EachMistakeGetsOneSentence) {
    std::ofstream(folder + "/damaged.png") << "\x89PNG\r\n\x1a\n and nothing more";
    const std::string convert = std::string("convert ") + kPhotograph + " ";
    const struct {
        std::string arguments;
        const char* answer;
    } kMistakes[] = {
        {"paint", "There is no command \"paint\""},
        {"convert", "It is: orvane convert IN OUT"},
        {"convert -q a b", "There is no option -q"},
        {"convert a b --set radius", "After --set comes NAME=VALUE"},
        {"convert '' @/a.png", "One of the names is empty."},
        {"convert @/missing.png @/a.png", "There is no file "},
        {"convert @ @/a.png", " is a folder."},
        {"convert /dev/null @/a.png", "/dev/null is a device or a pipe"},
        {"convert @/damaged.png @/a.png", "corrupted"},
        {convert + "@/a.unknown", "No module writes files like "},
        {convert + "@/missing/a.png", "There is no folder "},
        {convert + "@", " is a folder."},
        {"filter Nothing a b", "There is no filter \"Nothing\""},
        {std::string("filter 'Gaussian Blur' ") + kPhotograph + " @/a.png --set radius=much",
         "Gaussian Blur doesn't take these settings"},
        {std::string("filter Histogram ") + kPhotograph + " @/a.jpg", " must end with .png."},
        {std::string("sheet ") + kPhotograph + " @/a.jpg", "its name must end with .png."},
        {"list everything", "It is: orvane list"},
    };
    for (const auto& mistake : kMistakes) {
        const Outcome outcome = Run(mistake.arguments);
        EXPECT_EQ(outcome.status, 1) << mistake.arguments;
        EXPECT_THAT(outcome.output, HasSubstr(mistake.answer)) << mistake.arguments;
        EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 1) << outcome.output;
    }
    EXPECT_THAT(Files(), testing::ElementsAre("damaged.png"));
}

TEST_F(Program, WhatIsDamagedOrMissingIsNamedAndTheRestGoesOn) {
    fs::remove(whole + "/host.res");
    std::ofstream(whole + "/Damaged.ZVT") << "no library";
    const Outcome outcome = Run(std::string("convert ") + kPhotograph + " @/a.bmp");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("host.res can't be read"));
    EXPECT_THAT(outcome.output, HasSubstr("Could not load the tool module Damaged.ZVT"));
    EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 2) << outcome.output;
    EXPECT_EQ(Content("a.bmp").substr(0, 2), "BM");
}

TEST_F(Program, AStoppedProgramLeavesTheFileAsItWas) {
    std::ofstream(folder + "/a.png") << "what was there before";
    // The signal is sent when the program catches it, and has had some time to begin.
    const Outcome outcome = Run(std::string("filter 'Gaussian Blur' ") + kPhotograph +
                                " @/a.png --set radius=100 & "
                                "until grep -q '^SigCgt:.*[2367abef]$' /proc/$!/status; do sleep 0.1; done; "
                                "sleep 1; kill -INT $!; wait $!");
    EXPECT_EQ(outcome.output, "Stopped.\n");
    EXPECT_EQ(outcome.status, 1);
    EXPECT_EQ(Content("a.png"), "what was there before");
    EXPECT_EQ(Files().size(), 1u);
}
