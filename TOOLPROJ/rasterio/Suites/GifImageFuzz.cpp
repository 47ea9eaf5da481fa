// Reads damaged files through the GifImage suite.
#include "Platform/Host/Application.h"
#include "TOOLPROJ/rasterio/Testing/Suites.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application application;
    static const std::string path = [] {
        application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"});
        return (std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + ".gif"))
            .string();
    }();
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    const GifImageSuite& suite = SuiteOf<GifImageSuite>(kGifImageSuite);
    const GifReadRequest request{kGifFrameImage, int32_t(size % 3), 4, kGifWhitenTransparent | kGifMakeMask};
    Block<GifImage> image;
    if (suite.ReadGifImage(FileSpecOf(path), &request, &image) == kNoError)
        suite.DisposeGifImage(image, true);
    return 0;
}
