#include "Platform/Windows/Kernel/FolderNames.h"

#include <algorithm>
#include <filesystem>
#include <list>
#include <mutex>
#include <strings.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>
#include <unordered_set>
#include <utility>

namespace fs = std::filesystem;

namespace {
constexpr size_t kEntriesOfLargeFolder = 100;

std::string Folded(std::string name) {
    for (char& c : name)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return name;
}

// All names that one folder has had since it was listed: the system reports the new ones. Without this, each
// of the thousands of files that an export may make would list all those before it, and so would each of the
// files that a module looks for in vain.
class WatchedFolder {
public:
    explicit WatchedFolder(std::string path) : path(std::move(path)) {}
    ~WatchedFolder() { Forget(); }
    WatchedFolder(const WatchedFolder&) = delete;
    WatchedFolder& operator=(const WatchedFolder&) = delete;

    const std::string& Path() const { return path; }

    void Watch() {
        if (IsWatched()) return;
        Forget();
        events = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
        if (inotify_add_watch(events, path.c_str(), IN_CREATE | IN_MOVED_TO) < 0 ||
            stat(path.c_str(), &identity) != 0)
            return Forget();
        std::error_code error;
        for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error))
            names.insert(Folded(entry->path().filename()));
        if (error) Forget();
    }

    bool SurelyLacks(const std::string& name) { return IsWatched() && !names.contains(Folded(name)); }

    // Whether a name was missing here before, too.
    bool LacksOneMore() { return std::exchange(hasLacked, true); }

private:
    bool IsWatched() {
        TakeEvents();
        struct stat asked;
        return events >= 0 && stat(path.c_str(), &asked) == 0 && asked.st_dev == identity.st_dev &&
               asked.st_ino == identity.st_ino;
    }

    void TakeEvents() {
        alignas(inotify_event) char bytes[4096];
        for (ssize_t count; events >= 0 && (count = read(events, bytes, sizeof bytes)) > 0;)
            for (const char* next = bytes; next < bytes + count;) {
                const auto& event = *reinterpret_cast<const inotify_event*>(next);
                if (event.len == 0) return Forget(); // the folder is gone, or events were lost
                names.insert(Folded(next + sizeof event));
                next += sizeof event + event.len;
            }
    }

    void Forget() {
        if (events >= 0) close(std::exchange(events, -1));
        names.clear();
    }

    const std::string path;
    bool hasLacked = false;
    int events = -1;
    struct stat identity {};
    std::unordered_set<std::string> names;
};

// An export may write into several folders by turns. Those asked for last are kept, the latest first.
WatchedFolder& Latest(const std::string& path) {
    constexpr size_t kMostFolders = 8;
    static std::list<WatchedFolder> folders;
    const auto known = std::ranges::find(folders, path, &WatchedFolder::Path);
    if (known != folders.end()) {
        folders.splice(folders.begin(), folders, known);
    } else {
        folders.emplace_front(path);
        if (folders.size() > kMostFolders) folders.pop_back();
    }
    return folders.front();
}
} // namespace

std::string NameAsWritten(const std::string& folder, const std::string& name) {
    static std::mutex mutex;
    const std::string listed = folder.empty() ? "." : folder;
    std::error_code error;
    if (fs::exists(fs::symlink_status(folder + name, error))) return name;
    const std::lock_guard lock(mutex);
    WatchedFolder& asked = Latest(listed);
    if (asked.SurelyLacks(name)) return name;
    size_t count = 0;
    for (fs::directory_iterator entry(listed, error), end; !error && entry != end;
         entry.increment(error), ++count) {
        const std::string found = entry->path().filename();
        if (strcasecmp(found.c_str(), name.c_str()) == 0) return found;
    }
    if (asked.LacksOneMore() || count >= kEntriesOfLargeFolder) asked.Watch();
    return name;
}
