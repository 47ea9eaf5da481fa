#include "Program/Workers.h"

#include "Program/Program.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <string_view>
#include <sys/prctl.h>
#include <sys/socket.h>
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
// Whether there is more to be heard at once.
bool IsSpeaking(int voice) {
    pollfd call{voice, POLLIN, 0};
    return poll(&call, 1, 0) > 0;
}

constexpr size_t kNoJob = SIZE_MAX;
} // namespace

Workers::Workers(std::vector<std::string> jobs) : jobs(std::move(jobs)) {
    SetAwaitingOthers(true);
}

Workers::~Workers() {
    SetAwaitingOthers(false);
}

// A picture of 96 megapixels takes half a gigabyte.
bool Workers::HasRoomBeside(size_t others) const {
    constexpr size_t kForEach = size_t(1) << 20;
    return others == 0 || (others < std::thread::hardware_concurrency() && FreeMemory() / kForEach > others);
}

std::optional<size_t> Workers::Begin() {
    while (begun < jobs.size() && !IsStopAsked()) {
        if (!HasRoomBeside(working))
            Await();
        else if (BeginProcess())
            return begun;
    }
    while (working > 0) Await();
    if (IsStopAsked()) ClearLine();
    return {};
}

// True in the new process.
bool Workers::BeginProcess() {
    std::fflush(nullptr);
    int voice[2], requests[2];
    const bool hasVoice = pipe2(voice, O_CLOEXEC) == 0;
    const bool hasRequests = hasVoice && socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, requests) == 0;
    const pid_t parent = getpid();
    const pid_t process = hasRequests ? fork() : -1;
    if (process == 0) {
        SetAwaitingOthers(false);
        prctl(PR_SET_PDEATHSIG, SIGTERM);        // else all would go on when this program is killed
        if (getppid() != parent) raise(SIGTERM); // it was killed before
        dup2(voice[1], STDERR_FILENO);
        asking = requests[1];
        return true;
    }
    const int error = errno;
    if (hasVoice) close(voice[1]);
    if (hasRequests) close(requests[1]);
    if (process > 0) {
        workers.push_back({begun++, process, voice[0], requests[0]});
        ++working;
        return false;
    }
    if (hasVoice) close(voice[0]);
    if (hasRequests) close(requests[0]);
    if (working == 0)
        throw Failure(std::string("The program can't start its work: ") + std::strerror(error) + ".");
    Await(); // the system may allow few processes
    return false;
}

std::optional<size_t> Workers::TakeNext() const {
    std::fflush(nullptr);
    size_t job = kNoJob;
    const bool isAnswered = !IsStopAsked() && send(asking, "", 1, MSG_NOSIGNAL) == 1 &&
                            recv(asking, &job, sizeof job, MSG_WAITALL) == sizeof job;
    return isAnswered && job != kNoJob ? std::optional(job) : std::nullopt;
}

// Until one of them says something, wants another job or is done. A signal ends it early, and comes again
// while others work.
void Workers::Await() {
    std::vector<Worker*> busy; // the system watches a thousand calls at most, and more jobs may be done
    std::vector<pollfd> calls;
    for (Worker& worker : workers) {
        if (worker.voice < 0) continue;
        busy.push_back(&worker);
        calls.push_back({worker.voice, POLLIN, 0});
        calls.push_back({worker.requests, POLLIN, 0});
        if (IsStopAsked()) kill(worker.process, SIGTERM);
    }
    if (poll(calls.data(), calls.size(), -1) <= 0) return;
    for (size_t i = 0; i < busy.size(); ++i) {
        if (calls[2 * i].revents) Hear(*busy[i]);
        if (calls[2 * i + 1].revents) Answer(*busy[i]);
    }
    PassOn();
}

void Workers::Hear(Worker& worker) {
    char bytes[4096];
    const ssize_t count = read(worker.voice, bytes, sizeof bytes);
    if (count > 0) return void(worker.said.append(bytes, size_t(count)));
    close(std::exchange(worker.voice, -1));
    if (worker.requests >= 0) close(std::exchange(worker.requests, -1));
    while (waitpid(worker.process, &worker.status, 0) < 0 && errno == EINTR) {
    }
    --working;
}

// Its job is done and all is said about it, since it waits for the next one.
void Workers::Answer(Worker& worker) {
    char request;
    if (worker.requests < 0) return;
    if (recv(worker.requests, &request, 1, 0) != 1) return void(close(std::exchange(worker.requests, -1)));
    while (worker.voice >= 0 && IsSpeaking(worker.voice)) Hear(worker);
    if (worker.voice < 0) return; // it was killed
    const bool goesOn = begun < jobs.size() && !IsStopAsked() && HasRoomBeside(working - 1);
    const size_t job = goesOn ? begun : kNoJob;
    if (send(worker.requests, &job, sizeof job, MSG_NOSIGNAL) != sizeof job || !goesOn) return;
    ++begun;
    workers.push_back(
        {job, worker.process, std::exchange(worker.voice, -1), std::exchange(worker.requests, -1)});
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
            std::fprintf(stderr, "%s is left out%s.\n", jobs[first.job].c_str(),
                         IsKilled(first.status) ? ": its work was killed, perhaps for want of memory"
                         : isRepeated           ? ", too"
                                                : "");
        if (first.status != 0) complaint = words;
        haveSucceeded = haveSucceeded && first.status == 0;
    }
}
