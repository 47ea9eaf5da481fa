#include "Platform/Host/Ground/Preferences/SettingsLock.h"

#include "Platform/Windows/Kernel/Paths.h"

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

SettingsLock::SettingsLock() {
    using namespace std::chrono_literals;
    constexpr std::chrono::milliseconds kLongestWait = 10s, kPause = 10ms;
    if (!AreSettingsKept()) return;
    folder = open(SettingsFolder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const auto end = std::chrono::steady_clock::now() + kLongestWait;
    while (folder >= 0 && flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK &&
           std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(kPause);
}

SettingsLock::~SettingsLock() {
    if (folder >= 0) close(folder);
}
