#include "Core/API/FilterParameters.h"
#include "Platform/Host/Images/Filters/Filters.h"
#include "Platform/Host/Objects/Model.h"
#include "Platform/Host/Tools/PropertyLists.h"
#include "Platform/Host/Views/Images.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/Progress.h"

namespace {
std::string Why(Status status, const std::string& filter) {
    switch (status) {
    case kWrongImageMode:
        return filter + " doesn't work on pictures of this colour mode.";
    case kUserCanceled:
        return "Stopped.";
    case kOutOfMemory:
        return "There isn't enough memory.";
    case kBadParameter:
        return filter + " doesn't take these settings; orvane list filters \"" + filter + "\" shows them.";
    default:
        return filter + " failed (" + std::to_string(status) + ").";
    }
}
} // namespace

PluginRef FilterOfName(const std::string& name) {
    const PluginRef filter = FindFilterByName(name);
    if (!filter) throw Failure("There is no filter \"" + name + "\"; orvane list filters names them.");
    return filter;
}

std::vector<ImageRef> PicturesOf(const std::string& path) {
    std::vector<ImageRef> pictures;
    for (const auto& layer : CurrentDocument()->layers)
        for (const Object& object : layer->objects)
            if (const ImageRef picture = PaintImageOf(object.reference)) pictures.push_back(picture);
    if (pictures.empty()) throw Failure("The file " + path + " holds no picture.");
    return pictures;
}

void Filter(const Arguments& arguments) {
    const PluginRef filter = FilterOfName(arguments.words[0]);
    const std::string name = FindPropertyList(filter)->PlainName();
    CheckTarget(arguments.words[2]);
    Open(arguments.words[1]);
    const std::vector<ImageRef> pictures = PicturesOf(arguments.words[1]);

    FilterOptions options;
    options.parameters = arguments.settings;
    Progress progress(name + "...");
    options.progress = [&progress](int32_t done, int32_t total) {
        return progress.Show(double(done) / total);
    };
    for (const ImageRef picture : pictures)
        if (const Status status = RunFilter(filter, picture, options)) throw Failure(Why(status, name));
    Save(arguments.words[2]);
}
