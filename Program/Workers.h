// Processes that share many jobs. As many work at once as the machine has room for. Each takes the next job
// when it is done with one; another one takes its place when it ends before. What they say comes in the order
// of the jobs, for each in one piece.
//
//     Workers workers({"a.png", "b.png"});
//     for (std::optional<size_t> job = workers.Begin(); job; job = workers.TakeNext()) { ... } // in
//     processes if (!workers.HaveSucceeded()) ...
#pragma once

#include <cstddef>
#include <deque>
#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

class Workers {
public:
    explicit Workers(std::vector<std::string> jobs); // by the names that the user knows
    ~Workers();
    Workers(const Workers&) = delete;
    Workers& operator=(const Workers&) = delete;

    // Comes back in each new process with its first job, and here with none when all have ended.
    std::optional<size_t> Begin();

    // In such a process: its job is done, and it goes on with this one. When there is none, or when it
    // doesn't ask, it ends as if its last job had been the only one, and its status tells whether that one is
    // done.
    std::optional<size_t> TakeNext() const;

    // Whether all are done.
    bool HaveSucceeded() const { return haveSucceeded; }

private:
    // A job that is worked on, or was, and the process that has it.
    struct Worker {
        size_t job;
        pid_t process;
        int voice;    // what it says; -1 when the job is done
        int requests; // for the next job
        std::string said{};
        size_t passedOn = 0; // bytes of that
        int status = 0;
    };

    bool HasRoomBeside(size_t others) const;
    bool BeginProcess();
    void Await();
    void Hear(Worker& worker);
    void Answer(Worker& worker);
    void PassOn();

    const std::vector<std::string> jobs;
    size_t begun = 0;           // of the jobs
    std::deque<Worker> workers; // those who are done wait until the ones before them are
    size_t working = 0;         // processes
    int asking = -1;            // in a process: where it asks for the next job
    bool haveSucceeded = true;
    std::string complaint; // of the last one that failed
};
