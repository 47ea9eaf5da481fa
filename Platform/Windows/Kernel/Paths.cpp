#include "Platform/Windows/Kernel/Paths.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/FolderNames.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

std::string NativePath(const std::string& written) {
    const std::string path = IsUTF8(written) ? written : ToUTF8(ToUnicode(written));
    const bool hasDrive = path.size() >= 2 && path[1] == ':' && std::isalpha(uint8_t(path[0]));

    std::string native;
    std::string name;
    for (size_t i = hasDrive ? 2 : 0; i <= path.size(); i++) {
        const bool isSeparator = i < path.size() && (path[i] == '\\' || path[i] == '/');
        if (i < path.size() && !isSeparator) {
            name += path[i];
            continue;
        }
        if (!name.empty()) native += NameAsWritten(native, name);
        name.clear();
        if (isSeparator && !native.ends_with('/')) native += '/';
    }
    return native;
}

std::string ModuleText(const std::string& nativePath) {
    const std::string text = FromUnicode(FromUTF8(nativePath));
    return ToUTF8(ToUnicode(text)) == nativePath ? text : nativePath;
}

namespace {
// Stands in for a settings folder that nobody named.
class PassingFolder {
public:
    ~PassingFolder() { Remove(); }

    const std::string& Path() {
        if (path.empty()) {
            std::error_code error;
            path = fs::temp_directory_path(error) / "orvane-settings-XXXXXX";
            isMade = mkdtemp(path.data()); // when it isn't, what is written there reports it
        }
        return path;
    }
    void Remove() {
        std::error_code ignored;
        if (isMade) fs::remove_all(path, ignored);
        path.clear();
        isMade = false;
    }

private:
    std::string path;
    bool isMade = false;
} passingFolder;
} // namespace

bool AreSettingsKept() {
    const char* const folder = std::getenv("ORVANE_SETTINGS");
    return folder && *folder;
}

std::string SettingsFolder() {
    if (!AreSettingsKept()) return passingFolder.Path() + '/';
    const std::string folder = std::getenv("ORVANE_SETTINGS");
    std::error_code ignored; // what is written there next reports it
    fs::create_directories(folder, ignored);
    return folder + '/';
}

void ForgetPassingSettings() {
    passingFolder.Remove();
}
