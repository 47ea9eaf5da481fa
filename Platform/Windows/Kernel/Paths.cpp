#include "Platform/Windows/Kernel/Paths.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/FolderNames.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

std::string NativePath(const std::string& written) {
    const std::string path = IsUTF8(written) ? written : ToUTF8(ToUnicode(written));
    const bool hasDrive = path.size() >= 2 && path[1] == ':' && std::isalpha(uint8_t(path[0]));

    std::string plain;
    for (const char c : path.substr(hasDrive ? 2 : 0)) {
        const bool isSeparator = c == '\\' || c == '/';
        if (!isSeparator || !plain.ends_with('/')) plain += isSeparator ? '/' : c;
    }
    std::error_code error;
    if (fs::exists(fs::symlink_status(plain, error))) return plain;

    std::string native;
    for (size_t start = 0, end; start < plain.size(); start = end + 1) {
        end = std::min(plain.find('/', start), plain.size());
        if (end > start) native += NameAsWritten(native, plain.substr(start, end - start));
        if (end < plain.size()) native += '/';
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
            const fs::path place = fs::temp_directory_path(error);
            path = MakePassingFolder(place);
            isMade = !path.empty();
            if (!isMade) path = place / "orvane-settings"; // what is written there reports it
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

// Their names begin with the number of the program's process.
static void RemoveAbandoned(const std::string& place) {
    constexpr auto kAge = std::chrono::hours(1); // programs in other containers have numbers of their own
    std::error_code error, ignored;
    for (fs::directory_iterator file(place, error), end; !error && file != end; file.increment(error)) {
        int process = 0;
        if (std::sscanf(file->path().filename().c_str(), ".orvane-%d-", &process) != 1 || process <= 0)
            continue;
        const bool isOld = file->last_write_time(ignored) + kAge < fs::file_time_type::clock::now();
        if (!ignored && isOld && kill(process, 0) != 0 && errno == ESRCH) fs::remove_all(*file, ignored);
    }
}

std::string MakePassingFolder(const std::string& place) {
    RemoveAbandoned(place);
    std::string path = fs::path(place) / (".orvane-" + std::to_string(getpid()) + "-XXXXXX");
    if (!mkdtemp(path.data())) return "";
    RemoveAtCrash(path);
    return path;
}
