// Real files through the module, checked with what an independent program reads.
#include "Platform/Host/Application.h"
#include "Platform/Host/Export/Formats.h"

#include <array>
#include <cstdio>
#include <gtest/gtest.h>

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

class Conversion : public testing::Test {
protected:
    Conversion() {
        application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
        photo = Path("photo.jpg");
        OutputOf("gm convert -size 61x47 plasma:tomato-steelblue -density 300x300 -units PixelsPerInch " +
                 photo);
    }
    static std::string Path(const std::string& name) { return testing::TempDir() + "conversion-" + name; }

    Application application;
    std::string photo;
};

TEST_F(Conversion, KeepsThePicture) {
    const struct {
        const char* extension;
        const char* format;
    } cases[] = {
        {"bmp", "BMP"}, {"png", "PNG"}, {"tga", "TGA"}, {"pcx", "PCX"}, {"dcx", "DCX"}, {"tif", "TIFF"},
    };
    for (const auto& [extension, format] : cases) {
        SCOPED_TRACE(format);
        const std::string saved = Path(std::string("saved.") + extension);
        ASSERT_TRUE(OpenFile(photo).Succeeded());
        ASSERT_TRUE(SaveFile(saved).Succeeded());
        EXPECT_EQ(OutputOf("gm identify -format '%m %wx%h' " + saved), std::string(format) + " 61x47\n");
        EXPECT_NE(OutputOf("gm compare -metric MAE -maximum-error 0.002 " + photo + ' ' + saved), "");
    }
}
} // namespace
