// Opening a picture of 24 megapixels and saving it again in its format: through the module, and with
// GraphicsMagick alone. Each runs in a process of its own, whose memory is measured.
#include "Platform/Host/Application.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
constexpr char kPhotograph[] = "Samples/lake.jpg -resize 6000x4000! +noise Gaussian -quality 80 ";

std::string Path(const std::string& name) {
    return std::filesystem::temp_directory_path() / name;
}

bool ConvertWithModule(const std::string& from, const std::string& to) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
    return OpenFile(from).Succeeded() && SaveFile(to).Succeeded();
}
bool ConvertWithGraphicsMagick(const std::string& from, const std::string& to) {
    execlp("gm", "gm", "convert", from.c_str(), to.c_str(), nullptr);
    return false;
}

using Converter = bool (*)(const std::string& from, const std::string& to);

void Convert(benchmark::State& state, const char* make, const char* extension, Converter convert) {
    const std::string from = Path(std::string("benchmark.") + extension);
    const std::string to = Path(std::string("benchmark-saved.") + extension);
    if (std::system((std::string("gm convert ") + kPhotograph + make + ' ' + from).c_str()) != 0)
        return state.SkipWithError("no picture");
    long peak = 0;
    for (auto _ : state) {
        const pid_t child = fork();
        if (child == 0) _exit(convert(from, to) ? 0 : 1);
        int status;
        rusage usage;
        wait4(child, &status, 0, &usage);
        if (status != 0) state.SkipWithError("not converted");
        peak = std::max(peak, usage.ru_maxrss);
    }
    state.counters["peak_MB"] = double(peak) / 1000;
    std::filesystem::remove(from);
    std::filesystem::remove(to);
}

#define BOTH(name, make, extension)                                                                          \
    BENCHMARK_CAPTURE(Convert, name##_GraphicsMagick, make, extension, ConvertWithGraphicsMagick)            \
        ->UseRealTime()                                                                                      \
        ->Unit(benchmark::kMillisecond);                                                                     \
    BENCHMARK_CAPTURE(Convert, name##_module, make, extension, ConvertWithModule)                            \
        ->UseRealTime()                                                                                      \
        ->Unit(benchmark::kMillisecond)
BOTH(Jpeg, "", "jpg");
BOTH(Png, "", "png");
BOTH(Tiff, "-compress None", "tif");
BOTH(Bmp, "", "bmp");
BOTH(Targa, "", "tga");
BOTH(Pcx, "", "pcx");
BOTH(GreyPng, "-colorspace Gray", "png");
BOTH(PalettePng, "-colors 64 +dither", "png");

// The whole command, as a person gives it, beside the same work of libvips where that is installed.
void WholeCommand(benchmark::State& state, const char* extension, const std::string& before,
                  const char* after, const char* savedExtension = "tif", const std::string& make = "") {
    const std::string from = Path(std::string("benchmark.") + extension),
                      to = Path(std::string("benchmark-saved.") + savedExtension);
    if (std::system((std::string("gm convert ") + kPhotograph + make + ' ' + from).c_str()) != 0)
        return state.SkipWithError("no picture");
    const std::string command = before + ' ' + from + ' ' + to + ' ' + after;
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("not done");
        state.PauseTiming();
        std::filesystem::remove(to); // which would be taken for a second picture to be converted
        state.ResumeTiming();
    }
    std::filesystem::remove(from);
}

#define WHOLE(name, ...)                                                                                     \
    BENCHMARK_CAPTURE(WholeCommand, name, __VA_ARGS__)                                                       \
        ->UseRealTime()                                                                                      \
        ->Iterations(10)                                                                                     \
        ->Unit(benchmark::kMillisecond)
WHOLE(JpegToTiff_vips, "jpg", "vips copy", "");
WHOLE(JpegToTiff_orvane, "jpg", MODULE_FOLDER "/orvane convert", "");
WHOLE(JpegToJpeg_vips, "jpg", "vips jpegsave", "--Q 91 --subsample-mode on",
      "jpg"); // as fine as the module's default
WHOLE(JpegToJpeg_orvane, "jpg", MODULE_FOLDER "/orvane convert", "", "jpg");
WHOLE(JpegToPng_vips, "jpg", "vips copy", "", "png");
WHOLE(JpegToPng_orvane, "jpg", MODULE_FOLDER "/orvane convert", "", "png");
WHOLE(PngToJpeg_vips, "png", "vips jpegsave", "--Q 91 --subsample-mode on", "jpg");
WHOLE(PngToJpeg_orvane, "png", MODULE_FOLDER "/orvane convert", "", "jpg");
WHOLE(PngToPng_vips, "png", "vips copy", "", "png");
WHOLE(PngToPng_orvane, "png", MODULE_FOLDER "/orvane convert", "", "png");
WHOLE(JpegToDocument_vips, "jpg", "vips copy", "", "v"); // each in the form that is its own
WHOLE(JpegToDocument_orvane, "jpg", MODULE_FOLDER "/orvane convert", "", "orvane");
WHOLE(SmallPngToJpeg_gm, "png", "gm convert", "", "jpg", "-resize 64x64"); // little but the start
WHOLE(SmallPngToJpeg_orvane, "png", MODULE_FOLDER "/orvane convert", "", "jpg", "-resize 64x64");
WHOLE(Turned_vips, "jpg", "vips rot", "d90");
WHOLE(Turned_orvane, "jpg", MODULE_FOLDER "/orvane command Turn", "--set Degrees=90");
WHOLE(JpegToPdf_gm, "jpg", "gm convert -compress Zip", "", "pdf"); // the pixels, as the module writes them
WHOLE(JpegToPdf_orvane, "jpg", MODULE_FOLDER "/orvane convert", "", "pdf");
WHOLE(Invert_vips, "tif", "vips invert", "");
WHOLE(Invert_orvane, "tif", MODULE_FOLDER "/orvane filter Invert", "");
WHOLE(Blur_vips, "tif", "vips gaussblur", "4.2"); // the deviation of a radius of 5
WHOLE(Blur_orvane, "tif", MODULE_FOLDER "/orvane filter 'Gaussian Blur'", "--set Radius=5");

// So many pictures, all alike, go into a folder.
void Folder(benchmark::State& state, const std::string& picture, const std::string& ending, int count,
            const std::string& command) {
    const std::string folder = Path("benchmark-folder");
    const std::string make = "rm -rf " + folder + " && mkdir -p " + folder + "/results && cd " + folder +
                             " && gm convert $OLDPWD/" + picture + " 1" + ending + " && for i in $(seq 2 " +
                             std::to_string(count) + "); do cp 1" + ending + " $i" + ending + "; done";
    if (std::system(make.c_str()) != 0) return state.SkipWithError("no pictures");
    for (auto _ : state)
        if (std::system(("cd " + folder + " && " + command).c_str()) != 0) state.SkipWithError("not done");
    std::filesystem::remove_all(folder);
}

#define FOLDER(name, ...)                                                                                    \
    BENCHMARK_CAPTURE(Folder, name, __VA_ARGS__)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond)
FOLDER(Halved_vips, kPhotograph, ".jpg", 16, "ls *.jpg | xargs -P $(nproc) -I% vips resize % results/% 0.5");
FOLDER(Halved_orvane, kPhotograph, ".jpg", 16,
       "$OLDPWD/" MODULE_FOLDER "/orvane convert *.jpg results/ --set resolution=75");
constexpr char kIcon[] = "Samples/lake.jpg -resize 64x64!";
FOLDER(Icons_gm, kIcon, ".png", 500, "gm mogrify -format jpg *.png");
FOLDER(Icons_orvane, kIcon, ".png", 500, "$OLDPWD/" MODULE_FOLDER "/orvane convert *.png results/ --to jpg");
} // namespace
