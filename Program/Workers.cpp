#include "Program/Workers.h"

#include "Program/Program.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <string_view>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

namespace {
// What the system could give without taking it from other programs, in kilobytes.
size_t FreeMemory() {
    std::ifstream file("/proc/meminfo");
    std::string name, unit;
    for (size_t amount = 0; file >> name >> amount; std::getline(file, unit))
        if (name == "MemAvailable:") return amount;
    return 0;
}

// A process that was ended in the middle of its work leaves its progress there.
void ClearLine() {
    if (isatty(STDERR_FILENO)) std::fputs("\r\033[K", stderr);
}

// After it come sentences.
size_t EndOfProgress(const std::string& said) {
    constexpr std::string_view kLineEnd = "\033[K";
    const size_t last = said.rfind(kLineEnd);
    return last == std::string::npos ? 0 : last + kLineEnd.size();
}

bool IsKilled(int status) {
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}
} // namespace

Workers::Workers() {
    SetAwaitingOthers(true);
}

Workers::~Workers() {
    SetAwaitingOthers(false);
}

// A picture of 96 megapixels takes half a gigabyte.
bool Workers::HaveRoom() const {
    constexpr size_t kForEach = size_t(1) << 20;
    return working == 0 ||
           (working < std::thread::hardware_concurrency() && FreeMemory() / kForEach > working);
}

void Workers::AwaitRoom() {
    while (!HaveRoom()) Await();
}

bool Workers::Begin(const std::string& job) {
    const auto fail = [] {
        throw Failure(std::string("The program can't start its work: ") + std::strerror(errno) + ".");
    };
    std::fflush(nullptr);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) < 0) fail();
    pid_t process = fork();
    for (; process < 0 && working > 0; process = fork()) Await(); // the system may allow few processes
    if (process < 0) fail();
    if (process == 0) {
        SetAwaitingOthers(false);
        prctl(PR_SET_PDEATHSIG, SIGTERM); // else all would go on when this program is killed
        dup2(ends[1], STDERR_FILENO);
        return true;
    }
    close(ends[1]);
    workers.push_back({job, process, ends[0]});
    ++working;
    return false;
}

bool Workers::AwaitAll() {
    while (working > 0) Await();
    if (IsStopAsked()) ClearLine();
    return haveSucceeded;
}

// Until one of them says something or is done. A signal ends it early, and comes again while others work.
void Workers::Await() {
    std::vector<pollfd> voices;
    for (const Worker& worker : workers) {
        voices.push_back({worker.voice, POLLIN, 0});
        if (IsStopAsked() && worker.voice >= 0) kill(worker.process, SIGTERM);
    }
    if (poll(voices.data(), voices.size(), -1) <= 0) return;
    for (size_t i = 0; i < voices.size(); ++i)
        if (voices[i].revents) Hear(workers[i]);
    PassOn();
}

void Workers::Hear(Worker& worker) {
    char bytes[4096];
    const ssize_t count = read(worker.voice, bytes, sizeof bytes);
    if (count > 0) return void(worker.said.append(bytes, size_t(count)));
    close(std::exchange(worker.voice, -1));
    while (waitpid(worker.process, &worker.status, 0) < 0 && errno == EINTR) {
    }
    --working;
}

// The first one is heard while it works. What is wrong with several files in a row, such as a setting's name,
// is said once. Nobody hears of those that are stopped.
void Workers::PassOn() {
    for (; !workers.empty() && !IsStopAsked(); workers.pop_front()) {
        Worker& first = workers.front();
        const bool isWorking = first.voice >= 0;
        const size_t start = EndOfProgress(first.said);
        const std::string words = first.said.substr(start);
        const bool isRepeated = isWorking ? complaint.starts_with(words)
                                          : first.status != 0 && !words.empty() && words == complaint;
        const size_t end = std::max(first.passedOn, isRepeated ? start : first.said.size());
        std::fwrite(first.said.data() + first.passedOn, 1, end - first.passedOn, stderr);
        first.passedOn = end;
        if (isWorking) return;
        if (IsKilled(first.status)) ClearLine();
        if (first.status != 0)
            std::fprintf(stderr, "%s is left out%s.\n", first.job.c_str(),
                         IsKilled(first.status) ? ": its work was killed, perhaps for want of memory"
                         : isRepeated           ? ", too"
                                                : "");
        if (first.status != 0) complaint = words;
        haveSucceeded = haveSucceeded && first.status == 0;
    }
}
