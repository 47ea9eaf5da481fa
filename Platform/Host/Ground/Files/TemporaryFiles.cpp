#include "Platform/Host/Ground/Files/TemporaryFiles.h"
#include "Platform/Windows/Kernel/Crashes.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

std::string UnusedNameBeside(const std::string& path) {
    static unsigned number = 0;
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    std::string name;
    do {
        name = folder + ".orvane-" + std::to_string(getpid()) + '-' + std::to_string(++number);
    } while (access(name.c_str(), F_OK) == 0);
    return name;
}

std::string MakeFileBeside(const std::string& path, mode_t permissions) {
    std::string name;
    int descriptor;
    do {
        name = UnusedNameBeside(path);
        descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions);
    } while (descriptor < 0 && errno == EEXIST);
    if (descriptor < 0) return "";
    close(descriptor);
    RemoveAtCrash(name);
    return name;
}
