#include "Platform/Windows/Kernel/Ghostscript.h"

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <system_error>
#include <unistd.h>
#include <utility>

Ghostscript::Ghostscript(const std::string& folder, const std::vector<const char*>& options,
                         std::chrono::seconds limit)
    : folder(folder) {
    std::vector<const char*> command{"gs", "-dSAFER", "-dBATCH", "-dNOPAUSE", "-dQUIET"};
    command.insert(command.end(), options.begin(), options.end());
    command.insert(command.end(), {kProgram, nullptr});
    // It may touch temporary files, so their folder is its own; and it gets no options from outside.
    std::string temporary = "TMPDIR=" + folder;
    char* const environment[] = {temporary.data(), nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&actions, file, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, kSaid, O_WRONLY | O_CREAT, 0600);
    error = posix_spawnp(&process, command[0], &actions, nullptr, const_cast<char**>(command.data()),
                         environment);
    posix_spawn_file_actions_destroy(&actions);
    if (error) {
        result = false;
        return;
    }
    // They hold also when this program is ended meanwhile.
    constexpr rlim_t kMostMemory = rlim_t(2) << 30;
    const auto seconds = rlim_t(limit.count());
    const std::pair<__rlimit_resource, rlimit> limits[] = {
        {RLIMIT_CPU, {seconds, seconds + 1}}, // the first sends SIGXCPU, the second ends it whatever it does
        {RLIMIT_FSIZE, {kLargestOutput, kLargestOutput}},
        {RLIMIT_DATA, {kMostMemory, kMostMemory}}};
    for (const auto& [resource, most] : limits) prlimit(process, resource, &most, nullptr);
}

Ghostscript::~Ghostscript() {
    if (result) return;
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
}

std::optional<bool> Ghostscript::Result() {
    int status = -1;
    if (!result && waitpid(process, &status, WNOHANG) != 0) {
        result = status == 0;
        tookTooLong = WIFSIGNALED(status) && WTERMSIG(status) == SIGXCPU;
    }
    return result;
}

uintmax_t Ghostscript::WrittenBytes() const {
    uintmax_t size = 0;
    std::error_code error, isGone;
    for (std::filesystem::directory_iterator file(folder, error), end; !error && file != end;
         file.increment(error))
        if (const uintmax_t own = file->file_size(isGone); !isGone && file->path().filename() != kProgram)
            size += own;
    return size;
}
