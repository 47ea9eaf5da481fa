// Processes that each do one job of many. As many work at once as the machine has room for, and what they say
// comes in the order in which they began, each in one piece.
#pragma once

#include <deque>
#include <string>
#include <sys/types.h>

class Workers {
public:
    Workers();
    ~Workers();
    Workers(const Workers&) = delete;
    Workers& operator=(const Workers&) = delete;

    // Waits until there is room for one more.
    void AwaitRoom();

    // True in the new process, which goes on as if its job were the only one.
    bool Begin(const std::string& job);

    // Whether all have succeeded.
    bool AwaitAll();

private:
    struct Worker {
        std::string job;
        pid_t process;
        int voice; // what it says; -1 when it is done
        std::string said{};
        size_t passedOn = 0; // bytes of that
        int status = 0;
    };

    bool HaveRoom() const;
    void Await();
    void Hear(Worker& worker);
    void PassOn();

    std::deque<Worker> workers; // those who are done wait until the ones before them are
    size_t working = 0;
    bool haveSucceeded = true;
    std::string complaint; // of the last one that failed
};
