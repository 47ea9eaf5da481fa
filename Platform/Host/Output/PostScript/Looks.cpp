#include "Platform/Host/Output/PostScript/Looks.h"

#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Output.h"
#include "Platform/Windows/Kernel/Ghostscript.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <system_error>
#include <thread>
#include <utility>

namespace {
// A picture as Ghostscript writes it; null when it has another size.
std::shared_ptr<Surface> ReadPixels(const std::string& path, int width, int height) {
    std::ifstream file(path, std::ios::binary);
    std::string line;
    std::getline(file, line);
    while (std::getline(file, line) && line.starts_with('#')) {
    }
    if (line != std::to_string(width) + ' ' + std::to_string(height)) return nullptr;
    std::getline(file, line); // the largest value, 255
    auto picture = std::make_shared<Surface>(width, height);
    std::vector<uint8_t> row(size_t(width) * 3);
    for (int y = 0; y < height; y++) {
        if (!file.read(reinterpret_cast<char*>(row.data()), std::streamsize(row.size()))) return nullptr;
        const uint8_t* from = row.data();
        for (uint32_t *to = picture->Row(y), *end = to + width; to != end; from += 3)
            *to++ = uint32_t(from[0] << 16 | from[1] << 8 | from[2]);
    }
    return picture;
}

// What is transparent shows in a picture that is drawn on white and on black: the ground differs there.
// Colours that are multiplied with their ground differ as well, but not all three of them; they are there on
// white alone, so that is where the colours are to be taken from. Those that lighten their ground leave white
// as it is, so they get as little opacity as can be. Pixels are 0xXXrrggbb.
uint8_t OpacityOf(uint32_t onWhite, uint32_t onBlack) {
    constexpr int kNearlyWhite = 250;
    int least = 255, most = 0, darkest = 255;
    for (const int shift : {0, 8, 16}) {
        const int level = int(onWhite >> shift & 0xff), through = level - int(onBlack >> shift & 0xff);
        least = std::min(least, through), most = std::max(most, through), darkest = std::min(darkest, level);
    }
    return uint8_t(255 - std::max(0, darkest < kNearlyWhite ? least : most));
}

// Once the user wants to stop, the pixels that are left stay black.
RgbImage ImageOf(const Surface& onWhite, const Surface& onBlack) {
    RgbImage image{onWhite.Width(), onWhite.Height(), {}, {}};
    image.opacity.resize(size_t(image.width) * size_t(image.height));
    image.pixels.resize(image.opacity.size() * 3);
    uint8_t *rgb = image.pixels.data(), *opacity = image.opacity.data();
    for (int y = 0; y < image.height && !IsUserCancel(); y++) {
        const uint32_t *white = onWhite.Row(y), *black = onBlack.Row(y);
        for (int x = 0; x < image.width; x++, rgb += 3, opacity++) {
            *opacity = OpacityOf(white[x], black[x]);
            for (int c = 0; c < 3; c++) {
                const int value = white[x] >> (16 - 8 * c) & 0xff; // over white so far
                const int ink = *opacity ? ((255 - value) * 255 + *opacity / 2) / *opacity : 0;
                rgb[c] = uint8_t(std::max(0, 255 - ink));
            }
        }
    }
    return image;
}
} // namespace

Looks::Looks(const Page& page, double scale, const std::vector<ObjectRef>& objects) : scale(scale) {
    if (!objects.empty()) folder = MakePassingFolder(TemporaryFolder());
    if (folder.empty()) return;
    if (!folder.ends_with('/')) folder += '/';
    const PixelRect all = PixelsOf(PageArea(page), scale);
    PostScriptOutput printed = std::exchange(State<PostScriptOutput>(), {});
    const uint32_t flags = std::exchange(CurrentView().settings.outputFlags, 0); // in all colours
    for (const ObjectRef object : objects) {
        const PixelRect pixels = Intersect(PixelsOf(BoundsWithTips(*FindObject(object)), scale), all);
        if (IsEmpty(pixels)) continue;
        items[object.value].pixels = pixels;
        WriteProgram(object, pixels);
    }
    State<PostScriptOutput>() = std::move(printed);
    CurrentView().settings.outputFlags = flags;
    BeginProgress("Drawing placed EPSF files", double(items.size()));
}

Looks::~Looks() {
    if (!folder.empty()) EndProgress();
    std::error_code ignored;
    if (!folder.empty()) std::filesystem::remove_all(folder, ignored);
}

// Whoever runs it says what the ground is.
void Looks::WriteProgram(ObjectRef object, const PixelRect& pixels) const {
    std::error_code ignored;
    std::filesystem::create_directory(FolderOf(object), ignored);
    FileWriter file;
    if (file.Open(FolderOf(object) + Ghostscript::kProgram)) return;
    PostScriptOutput& output = State<PostScriptOutput>();
    output = {};
    output.pass = PostScriptOutput::kPrinting;
    output.file = &file;
    const double width = (pixels.right - pixels.left) / scale, height = (pixels.bottom - pixels.top) / scale;
    output.Write(std::string("%!PS\n") + kPostScriptProlog + "<</PageSize [" + Numbers({width, height}, 6) +
                 "]>> setpagedevice ground setgray clippath fill 0 " + Numbers({height}, 6) + "translate " +
                 Numbers({1 / scale, -1 / scale}, 8) + "scale " +
                 Numbers({double(-pixels.left), double(-pixels.top)}) + "translate\n");
    DrawObject(object);
    output.Write("showpage\n");
    file.Finish();
}

// What is transparent shows on white and on black.
RgbImage Looks::Draw(const std::string& place, const PixelRect& pixels) const {
    // Where the page has inks its pictures become inks again, by the plain rules of the host.
    const PostScriptOutput& output = State<PostScriptOutput>();
    const bool isOfInks = CurrentView().settings.outputFlags & kSeparations ||
                          std::ranges::any_of(output.painted, &PostScriptOutput::Painted::hasInks);
    const std::string resolution = "-r" + std::to_string(72 * scale);
    // Only letters get smooth edges: the ground would show between the strips of a gradient.
    std::vector<const char*> options{"-sDEVICE=ppmraw", "-dTextAlphaBits=4", resolution.c_str()};
    if (isOfInks) options.push_back("-dUseFastColor");
    const auto start = [&](std::initializer_list<const char*> own) {
        std::vector<const char*> all = options;
        all.insert(all.end(), own);
        return std::make_unique<Ghostscript>(place, all);
    };
    const auto white = start({"-dground=1", "-sOutputFile=white.ppm"}),
               black = start({"-dground=0", "-sOutputFile=black.ppm"});
    const auto limit = std::chrono::steady_clock::now() + Ghostscript::kTimeLimit;
    while ((!white->Result() || !black->Result()) && std::chrono::steady_clock::now() < limit &&
           white->WrittenBytes() < 2 * Ghostscript::kLargestOutput && !IsUserCancel())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (!IsUserCancel() && std::chrono::steady_clock::now() >= limit)
        ShowNotice("The PostScript program of a placed EPSF file didn't end within a minute. Below what is "
                   "transparent the page shows its preview, and printers may not print the page.",
                   "OK");
    AdvanceProgressBy(1);
    const int width = pixels.right - pixels.left, height = pixels.bottom - pixels.top;
    const auto onWhite = ReadPixels(place + "white.ppm", width, height),
               onBlack = ReadPixels(place + "black.ppm", width, height);
    return onWhite && onBlack ? ImageOf(*onWhite, *onBlack) : RgbImage{};
}

const PlacedLook* Looks::Find(ObjectRef object) {
    const auto found = items.find(object.value);
    if (found == items.end()) return nullptr;
    auto& [pixels, isDrawn, look] = found->second;
    if (!std::exchange(isDrawn, true)) {
        const auto points = [&](int32_t at) { return ToFixed(at / scale); };
        look = {{points(pixels.top), points(pixels.left), points(pixels.bottom), points(pixels.right)},
                Draw(FolderOf(object), pixels)};
        std::error_code ignored;
        std::filesystem::remove_all(FolderOf(object), ignored);
    }
    return look.image.width > 0 ? &look : nullptr;
}
