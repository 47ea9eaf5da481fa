// What keeps files from being written, while it lives.
#pragma once

#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

// Files can't grow beyond a size, as on a disk that is nearly full.
class LittleRoom {
public:
    explicit LittleRoom(rlim_t bytes) : signalBefore(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit small{bytes, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~LittleRoom() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, signalBefore);
    }
    LittleRoom(const LittleRoom&) = delete;
    LittleRoom& operator=(const LittleRoom&) = delete;

private:
    rlimit before;
    void (*signalBefore)(int);
};

// The system's owner may do everything; others find out what is forbidden.
class PlainUser {
public:
    static constexpr uid_t kNobody = 65534;

    PlainUser() {
        if (isOwner && setresuid(kNobody, kNobody, 0) != 0) ADD_FAILURE() << "the user can't be changed";
    }
    ~PlainUser() {
        if (isOwner && setresuid(0, 0, 0) != 0) std::abort();
    }
    PlainUser(const PlainUser&) = delete;
    PlainUser& operator=(const PlainUser&) = delete;

private:
    const bool isOwner = geteuid() == 0;
};
