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

int CreateTemporaryFile(const std::string& beside, std::string* path) {
    int descriptor;
    do {
        *path = UnusedNameBeside(beside);
        descriptor = open(path->c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (descriptor < 0 && errno == EEXIST);
    RemoveAtCrash(*path);
    return descriptor;
}
