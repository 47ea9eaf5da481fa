#include "Core/API/FilterParameters.h"
#include "Platform/Host/Images/Filters/Filters.h"
#include "Platform/Host/Objects/Model.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/PropertyLists.h"
#include "Platform/Host/Views/Images.h"
#include "Program/Pictures.h"
#include "Program/Program.h"

namespace {
class ProgressDisplay {
public:
    explicit ProgressDisplay(const std::string& text) { host->BeginProgress(text.c_str(), 1); }
    ~ProgressDisplay() { host->EndProgress(); }
    ProgressDisplay(const ProgressDisplay&) = delete;
    ProgressDisplay& operator=(const ProgressDisplay&) = delete;

    // False when the user wants to stop.
    bool Show(double part) {
        const double step = part - shown;
        shown = part;
        return !host->AdvanceProgressBy(step);
    }

private:
    double shown = 0;
};

std::string Why(Status status, const PropertyList& filter) {
    switch (status) {
    case kWrongImageMode:
        return filter.name + " doesn't work on pictures of this colour mode.";
    case kUserCanceled:
        return "Stopped.";
    case kOutOfMemory:
        return "There isn't enough memory.";
    case kBadParameter:
        return filter.name + " doesn't take these settings; orvane list filters \"" + filter.name +
               "\" shows them.";
    default:
        return filter.name + " failed (" + std::to_string(status) + ").";
    }
}
} // namespace

std::vector<ImageRef> PicturesOf(const std::string& path) {
    std::vector<ImageRef> pictures;
    for (const auto& layer : CurrentDocument()->layers)
        for (const Object& object : layer->objects)
            if (const ImageRef picture = PaintImageOf(object.reference)) pictures.push_back(picture);
    if (pictures.empty()) throw Failure("The file " + path + " holds no picture.");
    return pictures;
}

void Filter(const Arguments& arguments) {
    const std::string& name = arguments.words[0];
    const PluginRef filter = FindFilterByName(name);
    if (!filter) throw Failure("There is no filter \"" + name + "\"; orvane list filters names them.");

    Open(arguments.words[1]);
    const std::vector<ImageRef> pictures = PicturesOf(arguments.words[1]);

    FilterOptions options;
    options.parameters = arguments.settings;
    ProgressDisplay display(name + "...");
    options.progress = [&display](int32_t done, int32_t total) { return display.Show(double(done) / total); };
    for (const ImageRef picture : pictures)
        if (const Status status = RunFilter(filter, picture, options))
            throw Failure(Why(status, *FindPropertyList(filter)));
    Save(arguments.words[2]);
}
