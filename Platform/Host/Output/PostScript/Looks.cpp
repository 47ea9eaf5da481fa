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
#include <system_error>
#include <thread>
#include <utility>

Looks::Looks(const Page& page, double scale, const std::vector<ObjectRef>& objects) : scale(scale) {
    if (!objects.empty()) folder = MakePassingFolder(TemporaryFolder());
    if (folder.empty()) return;
    if (!folder.ends_with('/')) folder += '/';
    const PixelRect all = PixelsOf(PageArea(page), scale);
    PostScriptOutput printed = std::exchange(State<PostScriptOutput>(), {});
    const uint32_t flags = std::exchange(CurrentView().settings.outputFlags, 0); // in all colours
    for (const ObjectRef object : objects) {
        const PixelRect pixels = Intersect(PixelsOf(OuterBounds(*FindObject(object)), scale), all);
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
                 "]>> setpagedevice 0 " + Numbers({height}, 6) + "translate " +
                 Numbers({1 / scale, -1 / scale}, 8) + "scale " +
                 Numbers({double(-pixels.left), double(-pixels.top)}) + "translate\n");
    DrawObject(object);
    output.Write("showpage\n");
    file.Finish();
}

RgbImage Looks::Draw(const std::string& place, const PixelRect& pixels) const {
    // Where the page has inks its pictures become inks again, by the plain rules of the host.
    const PostScriptOutput& output = State<PostScriptOutput>();
    const bool isOfInks = CurrentView().settings.outputFlags & kSeparations ||
                          std::ranges::any_of(output.painted, &PostScriptOutput::Painted::hasInks);
    const std::string resolution = "-r" + std::to_string(72 * scale);
    // Only letters get smooth edges: what lies below would show between the strips of a gradient.
    std::vector<const char*> options{"-sDEVICE=pngalpha", "-dTextAlphaBits=4", "-dGraphicsAlphaBits=1",
                                     "-sOutputFile=look.png", resolution.c_str()};
    if (isOfInks) options.push_back("-dUseFastColor");
    Ghostscript drawing(place, options, std::chrono::minutes(1));
    while (!drawing.Result() && drawing.WrittenBytes() < Ghostscript::kLargestOutput && !IsUserCancel())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (drawing.TookTooLong())
        ShowNotice("The PostScript program of a placed EPSF file didn't end within a minute. Below what is "
                   "transparent the page shows its preview, and printers may not print the page.",
                   "OK");
    AdvanceProgressBy(1);
    const auto look = Surface::ReadPng((place + "look.png").c_str(), pixels.right - pixels.left,
                                       pixels.bottom - pixels.top);
    return look ? ImageOf(*look) : RgbImage{};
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
