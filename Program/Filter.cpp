#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Paint/PictureModes.h"
#include "Platform/Host/Desk/Paint/PixelChange.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Program/ManyFiles.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/Progress.h"
#include "Program/WindowPicture.h"

#include <algorithm>
#include <set>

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

std::string Why(Status status, PluginRef filter) {
    switch (status) {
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
    GiveSettings(UnknownSettings()); // the rest is for the files
    return taken;
}

void FilterFile(PluginRef filter, FilterOptions options, const FileJob& job) {
    Open(job.input, job.target + TargetKind());
    const std::vector<ObjectRef> pictures = PicturesOf(job.input);
    {
        Progress progress(NameOf(filter) + "...");
        options.progress = [&progress](int32_t done, int32_t total) {
            return progress.Show(double(done) / total);
        };
        WindowPicture window(job.target); // of a filter that only shows something
        for (const ObjectRef picture : pictures) {
            GiveSuitableMode(filter, picture, job.input);
            const Status status = RunFilter(filter, picture, options);
            if (window.WasOpen()) {
                window.PutInPlace(NameOf(filter));
                return window.PrintFigures();
            }
            if (status) throw Failure(Why(status, filter));
        }
    }
    SavePages(job.target);
}
} // namespace

void GiveSuitableMode(PluginRef filter, ObjectRef picture, const std::string& path) {
    const PropertyList& list = *FindPropertyList(filter);
    const ImageMode mode = PaintImageOf(picture)->mode, suitable = ModeFor(list, mode);
    if (suitable == mode) return;
    if (const Status status = ChangePictureMode(picture, suitable)) throw Failure(Why(status, filter));
    static std::set<std::string> told; // a file may hold many pictures
    const std::string text = NameOf(filter) + " doesn't work on the colours of " + path +
                             "; the picture becomes " + (suitable == kGrayMode ? "gray." : "RGB.");
    if (told.insert(text).second) host->ShowNotice(text.c_str(), "OK");
}

std::vector<ObjectRef> PicturesOf(const std::string& path) {
    std::vector<ObjectRef> pictures;
    const auto add = [](ObjectRef object, void* list) {
        if (PaintImageOf(object)) static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    for (const ObjectRef object : DocumentObjects()) host->ForEachNestedObject(object, add, &pictures);
    if (pictures.empty()) throw Failure("The file " + path + " holds no picture.");
    return pictures;
}

void Filter(const Words& words) {
    const PluginRef filter = FilterOfName(words[0]);
    FilterOptions options;
    options.parameters = TakeSettings(filter);
    options.withDialog = AreDialogsCanceled();
    DoEach({words.begin() + 1, words.end()}, [&](const FileJob& job) { FilterFile(filter, options, job); });
}
