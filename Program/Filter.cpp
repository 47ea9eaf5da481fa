#include "Core/API/FilterParameters.h"
#include "Platform/Host/Images/Filters/Filters.h"
#include "Platform/Host/Objects/Model.h"
#include "Platform/Host/Tools/PropertyLists.h"
#include "Platform/Host/Views/Images.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/Progress.h"

#include <cstdio>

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
// The window of a filter that only shows something, as a picture, and its figures as text.
class Viewer {
public:
    explicit Viewer(const std::string& target) {
        person::SetReaction([this, target](HWND window) {
            isOpen = true;
            if (target.ends_with(".png")) isSaved = SaveWindowPicture(window, target.c_str());
            if (isSaved) PrintFigures(window);
            return false; // it is closed with its OK button
        });
    }

    bool WasOpen() const { return isOpen; }
    void Check(const std::string& name, const std::string& target) const {
        if (!target.ends_with(".png"))
            throw Failure(name + " shows a window, which is saved as a PNG picture: " + target +
                          " must end with .png.");
        if (!isSaved) throw Failure("The file " + target + " can't be written.");
    }

private:
    // Each stands behind its name.
    static void PrintFigures(HWND window) {
        std::string name;
        for (HWND item = GetWindow(window, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT)) {
            char text[100];
            GetWindowTextA(item, text, sizeof text);
            if (!name.empty() && *text && IsWindowVisible(item)) std::printf("%s %s\n", name.c_str(), text);
            name = std::string(text).ends_with(":") ? text : "";
        }
    }

    bool isOpen = false, isSaved = false;
};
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
    const Viewer viewer(arguments.words[2]);
    for (const ImageRef picture : pictures) {
        const Status status = RunFilter(filter, picture, options);
        if (viewer.WasOpen()) return viewer.Check(name, arguments.words[2]);
        if (status) throw Failure(Why(status, name));
    }
    Save(arguments.words[2]);
}
