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

static bool Exists(const std::string& path) {
    std::error_code error;
    return fs::exists(fs::symlink_status(path, error));
}

// A name in a folder, which is empty or ends with a slash.
static std::string NativeName(const std::string& folder, const std::string& name) {
    if (IsUTF8(name) || Exists(folder + name)) return NameAsWritten(folder, name);
    return NameAsWritten(folder, ToUTF8(ToUnicode(name)));
}

std::string NativePath(const std::string& written) {
    const bool hasDrive = written.size() >= 2 && written[1] == ':' && std::isalpha(uint8_t(written[0]));
    // Here names may hold what means something else there.
    const bool isUnusual = hasDrive || written.find('\\') != written.npos || !IsUTF8(written);
    if (isUnusual && Exists(written)) return written;

    const std::string path = written.substr(hasDrive ? 2 : 0);
    std::string plain;
    for (const char c : path) {
        const bool isSeparator = c == '\\' || c == '/';
        if (!isSeparator || !plain.ends_with('/')) plain += isSeparator ? '/' : c;
    }
    if (Exists(plain)) return plain;

    std::string native;
    for (size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find('/', start), path.size());
        if (!Exists(native + path.substr(start, end - start)))
            end = std::min(path.find_first_of("/\\", start), path.size());
        if (end > start) native += NativeName(native, path.substr(start, end - start));
        if (end < path.size() && !native.ends_with('/')) native += '/';
    }
    return native;
}

std::string ModuleText(const std::string& nativePath) {
    const std::string text = NameFromUTF8(nativePath);
    return text == nativePath || !Exists(text) ? text : nativePath;
}

std::string TemporaryFolder() {
    std::error_code error;
    const fs::path folder = fs::temp_directory_path(error);
    return error ? "/tmp/" : fs::absolute(folder) / "";
}

namespace {
// Stands in for a settings folder that nobody named.
class PassingFolder {
public:
    ~PassingFolder() { Remove(); }

    const std::string& Path() {
        if (path.empty()) {
            path = MakePassingFolder(TemporaryFolder());
            isMade = !path.empty();
            if (!isMade) path = TemporaryFolder() + "orvane-settings"; // what is written there reports it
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
