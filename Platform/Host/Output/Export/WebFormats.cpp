#include "Platform/Host/Output/Export/WebFormats.h"

#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Windows/User.h"

#include <filesystem>
#include <strings.h>

namespace {
// Empty for the names of other files.
std::string WebFormatOf(const std::string& path) {
    constexpr struct {
        const char *extension, *format;
    } kExtensions[] = {{".gif", "GIF"}, {".jpg", "JPEG"}, {".jpe", "JPEG"}, {".jpeg", "JPEG"}};
    for (const auto& [extension, format] : kExtensions)
        if (strcasecmp(std::filesystem::path(path).extension().c_str(), extension) == 0) return format;
    return "";
}

// "GIF Animated" of "GIF Animated (*.GIF)".
std::string NameOf(const FileFormatRecord& format) {
    const std::string name = format.displayName;
    return name.substr(0, name.find(" ("));
}

bool ChooseEntry(HWND dialog, const std::string& entry) {
    for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        if (ClassOf(control) != "ComboBox") continue;
        const LRESULT row =
            SendMessageA(control, CB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(entry.c_str()));
        if (row < 0) continue;
        return SendMessageA(control, CB_GETCURSEL, 0, 0) == row ||
               person::ChooseRow(dialog, GetDlgCtrlID(control), int(row));
    }
    return false;
}
} // namespace

const FileFormatRecord* ChooseExportFormat(const std::string& path, std::string& problem) {
    std::vector<const FileFormatRecord*> fitting;
    for (const FileFormatRecord& format : ExportFormats())
        if (FitsName(format, path)) fitting.push_back(&format);
    problem = "No module writes this kind of file.";
    if (fitting.empty()) return nullptr;
    const std::string usual = WebFormatOf(path);
    if (usual.empty()) return fitting[0];

    std::string names = usual;
    for (size_t i = 1; i < fitting.size(); ++i) names += ", " + NameOf(*fitting[i]);
    const std::string* const wanted = TakeSetting({"Format", 0, names, usual});
    if (!wanted) return fitting[0];
    for (size_t i = 0; i < fitting.size(); ++i)
        if (strcasecmp(wanted->c_str(), (i == 0 ? usual : NameOf(*fitting[i])).c_str()) == 0)
            return fitting[i];
    problem = "\"Format\" can't be " + *wanted + " for a file of this name; it can be: " + names + ".";
    return nullptr;
}

FormatByName::FormatByName(const std::string& path) : entry(WebFormatOf(path)) {
    user = person::SetReaction([this](HWND window) {
        if (!entry.empty() && ChooseEntry(window, entry)) entry.clear();
        return user && user(window);
    });
}

FormatByName::~FormatByName() {
    person::SetReaction(user);
}
