#include "Platform/Host/Dialogs/Script.h"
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

PluginRef FilterOfName(const std::string& name) {
    const PluginRef filter = FindFilterByName(name);
    if (!filter)
        throw Failure("There is no filter \"" + name + "\"; " + ProgramName() + " list filters names them.");
    return filter;
}

namespace {
std::string NameOf(PluginRef filter) {
    return FindPropertyList(filter)->PlainName();
}

std::string TakenBy(PluginRef filter) {
    std::string text;
    for (const std::string& setting : DescribeSettings(filter)) text += (text.empty() ? "" : "; ") + setting;
    return NameOf(filter) + (text.empty() ? " has no settings." : " takes " + text + ".");
}

std::string Why(Status status, PluginRef filter) {
    switch (status) {
    case kWrongImageMode:
        return NameOf(filter) + " doesn't work on pictures of this colour mode.";
    case kUserCanceled:
        CheckSettings();
        return "Stopped.";
    case kOutOfMemory:
        return "There isn't enough memory.";
    default:
        return NameOf(filter) + " failed (" + std::to_string(status) + ").";
    }
}

std::vector<std::pair<std::string, std::string>> TakeSettings(PluginRef filter) {
    std::vector<std::pair<std::string, std::string>> taken;
    for (const FilterParameterInfo& setting : SettingsOf(filter)) {
        const std::string* const value = TakeSetting(setting.name);
        if (!value) continue;
        CheckValue(filter, setting, *value);
        taken.emplace_back(setting.name, *value);
    }
    const Settings unknown = UnknownSettings();
    if (!unknown.empty())
        throw Failure("There is no setting \"" + unknown[0].first + "\": " + TakenBy(filter));
    GiveSettings({}); // the file format has none of them
    return taken;
}

// The window of a filter that only shows something, as a picture, and its figures as text.
class Viewer {
public:
    explicit Viewer(const std::string& target) {
        user = person::SetReaction([this, target](HWND window) {
            if (user(window)) return true;
            isOpen = true;
            if (target.ends_with(".png")) isSaved = SaveWindowPicture(window, target.c_str());
            if (isSaved) PrintFigures(window);
            return false; // it is closed with its OK button
        });
    }
    ~Viewer() { person::SetReaction(user); }
    Viewer(const Viewer&) = delete;
    Viewer& operator=(const Viewer&) = delete;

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

    person::Reaction user;
    bool isOpen = false, isSaved = false;
};
} // namespace

std::vector<ImageRef> PicturesOf(const std::string& path) {
    std::vector<ImageRef> pictures;
    for (const auto& layer : CurrentDocument()->layers)
        for (const Object& object : layer->objects)
            if (const ImageRef picture = PaintImageOf(object.reference)) pictures.push_back(picture);
    if (pictures.empty()) throw Failure("The file " + path + " holds no picture.");
    return pictures;
}

void Filter(const Words& words) {
    const PluginRef filter = FilterOfName(words[0]);
    FilterOptions options;
    options.parameters = TakeSettings(filter);
    options.withDialog = AreDialogsCanceled();
    CheckTarget(words[2]);
    Open(words[1]);
    const std::vector<ImageRef> pictures = PicturesOf(words[1]);
    {
        Progress progress(NameOf(filter) + "...");
        options.progress = [&progress](int32_t done, int32_t total) {
            return progress.Show(double(done) / total);
        };
        const Viewer viewer(words[2]);
        for (const ImageRef picture : pictures) {
            const Status status = RunFilter(filter, picture, options);
            if (viewer.WasOpen()) return viewer.Check(NameOf(filter), words[2]);
            if (status) throw Failure(Why(status, filter));
        }
    }
    Save(words[2]);
}
