// Real files through the module, checked with what an independent program reads.
#include "Platform/Host/Alerts/Alerts.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Export/Formats.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>

namespace {
// What a command prints; empty when it fails.
std::string OutputOf(const std::string& command) {
    std::string output;
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    std::array<char, 4096> buffer;
    while (const size_t count = std::fread(buffer.data(), 1, buffer.size(), pipe))
        output.append(buffer.data(), count);
    return pclose(pipe) == 0 ? output : "";
}

std::string BytesOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

class Conversion : public testing::Test {
protected:
    Conversion() {
        std::filesystem::create_directories(Folder());
        application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
    }

    ~Conversion() override { std::filesystem::remove_all(Folder()); }

    // Of this process alone: the same tests may run elsewhere at the same time.
    static std::string Folder() {
        return testing::TempDir() + "conversion-" + std::to_string(getpid()) + '/';
    }
    static std::string Path(const std::string& name) { return Folder() + name; }

    // A picture with its make: options of gm.
    static std::string Picture(const std::string& name, const std::string& make) {
        OutputOf("gm convert -size 61x47 plasma:tomato-steelblue " + make + ' ' + Path(name));
        return Path(name);
    }
    static bool Converts(const std::string& from, const std::string& to) {
        return OpenFile(from).Succeeded() && SaveFile(to).Succeeded();
    }
    static bool LookTheSame(const std::string& first, const std::string& second) {
        return !OutputOf("gm compare -metric MAE -maximum-error 0.003 " + first + ' ' + second).empty();
    }

    Application application;
};

TEST_F(Conversion, KeepsThePictureInEveryFormat) {
    const std::string color = Picture("color.png", "-density 300x300 -units PixelsPerInch");
    const std::string grey = Picture("grey.png", "-colorspace gray");
    const std::string indexed = Picture("indexed.png", "-colors 64 -type Palette");
    const std::string bits = Picture("bits.png", "-monochrome");
    const struct {
        const char *extension, *format;
        std::vector<std::string> pictures;
    } cases[] = {
        {"bmp", "BMP", {color, grey, indexed, bits}},
        {"png", "PNG", {color, grey, indexed, bits}},
        {"tif", "TIFF", {color, grey, indexed, bits}},
        {"pcx", "PCX", {color, grey, indexed, bits}},
        {"dcx", "DCX", {color, grey, indexed, bits}},
        {"tga", "TGA", {color, grey, indexed}},
        {"jpg", "JPEG", {color}},
        {"cal", "CALS", {bits}},
    };
    for (const auto& [extension, format, pictures] : cases) {
        for (const std::string& picture : pictures) {
            SCOPED_TRACE(std::string(format) + " from " + picture);
            const std::string saved = Path(std::string("saved.") + extension);
            ASSERT_TRUE(Converts(picture, saved));
            EXPECT_EQ(OutputOf("gm identify -format '%m %wx%h' " + saved), std::string(format) + " 61x47\n");
            const bool isExact = std::string(format) != "JPEG";
            EXPECT_TRUE(!isExact || LookTheSame(picture, saved));
            const std::string back = Path("back.png");
            ASSERT_TRUE(Converts(saved, back));
            EXPECT_TRUE(LookTheSame(saved, back));
        }
    }
}

TEST_F(Conversion, KeepsTransparencyWhereTheFormatHasIt) {
    const std::string clear = Path("clear.png");
    OutputOf("gm convert -size 40x30 xc:red -matte -operator opacity assign 60% " + clear);
    for (const char* extension : {"png", "tif", "tga"}) {
        const std::string saved = Path(std::string("clear-saved.") + extension);
        ASSERT_TRUE(Converts(clear, saved));
        EXPECT_TRUE(LookTheSame(clear, saved)) << extension;
        EXPECT_EQ(OutputOf("gm identify -format %A " + saved), "true\n") << extension;
    }
    const std::string flat = Path("flat.png"), saved = Path("flat.bmp");
    OutputOf("gm composite " + clear + " -size 40x30 xc:white " + flat);
    ASSERT_TRUE(Converts(clear, saved));
    EXPECT_TRUE(LookTheSame(flat, saved)) << "on white where there is no transparency";
}

TEST_F(Conversion, KeepsTheInksOfCmykPictures) {
    const std::string inks = Picture("inks.tif", "-colorspace CMYK"), saved = Path("inks-saved.tif");
    ASSERT_TRUE(Converts(inks, saved));
    EXPECT_TRUE(LookTheSame(inks, saved));
    EXPECT_NE(OutputOf("gm identify -verbose " + saved).find("Cyan"), std::string::npos);
    EXPECT_EQ(BytesOf(saved).size(), 230u + 61 * 47 * 4);
}

TEST_F(Conversion, IconsAreThirtyTwoPixelsWide) {
    const std::string icon = Path("icon.ico"), back = Path("icon-back.png");
    const std::string small = Picture("small.png", "-resize 32x32!");
    ASSERT_TRUE(Converts(small, icon));
    EXPECT_EQ(BytesOf(icon).size(), 22u + 3240);
    ASSERT_TRUE(Converts(icon, back));
    EXPECT_TRUE(LookTheSame(small, back));
    const std::string before = BytesOf(icon);
    const size_t alerts = ShownAlerts().size();
    EXPECT_FALSE(Converts(Picture("large.png", ""), icon));
    EXPECT_EQ(ShownAlerts().size(), alerts + 1);
    EXPECT_EQ(BytesOf(icon), before);
}

TEST_F(Conversion, AStoppedExportLeavesTheEarlierFile) {
    const std::string picture = Picture("stopped.png", "");
    for (const char* name : {"earlier.png", "earlier.tif", "earlier.bmp"}) {
        std::ofstream(Path(name)) << "earlier";
        ASSERT_TRUE(OpenFile(picture).Succeeded());
        AskToStopAfter(20);
        EXPECT_EQ(SaveFile(Path(name)).result, kFileCanceled) << name;
        EXPECT_EQ(BytesOf(Path(name)), "earlier");
    }
    for (const auto& entry : std::filesystem::directory_iterator(Folder()))
        EXPECT_FALSE(entry.path().filename().string().starts_with(".orvane-")) << entry.path();
}

TEST_F(Conversion, DamagedFilesAreRefusedWithAMessage) {
    for (const char* name : {"cut.png", "cut.jpg", "cut.bmp", "cut.tga", "cut.pcx", "cut.tif"}) {
        const std::string path = Picture(name, "");
        std::filesystem::resize_file(path, std::filesystem::file_size(path) / 2);
        const FileOutcome outcome = OpenFile(path);
        EXPECT_FALSE(outcome.Succeeded()) << name;
        EXPECT_FALSE(outcome.message.empty()) << name;
    }
    std::ofstream(Path("empty.png")).close();
    EXPECT_FALSE(OpenFile(Path("empty.png")).Succeeded());
    std::filesystem::copy_file(Picture("right.png", ""), Path("wrong.jpg"),
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_TRUE(OpenFile(Path("wrong.jpg")).Succeeded()) << "names may lie";
}
} // namespace
