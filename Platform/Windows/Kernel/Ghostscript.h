// Ghostscript at work on a PostScript program, which may be anybody's: without access to other files, in a
// folder of its own under fixed names, without a shell, and for a limited time.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

class Ghostscript {
public:
    static constexpr uintmax_t kLargestOutput = uintmax_t(1) << 30;
    static constexpr const char* kProgram = "in.ps";
    static constexpr const char* kSaid = "said.txt"; // what the program prints

    // Starts it on the program in the folder, where all files are that it writes. The limit is for the time
    // of the processor that it takes, so that it holds on a busy machine, too.
    Ghostscript(const std::string& folder, const std::vector<const char*>& options,
                std::chrono::seconds limit);
    Ghostscript(const Ghostscript&) = delete;
    ~Ghostscript(); // which ends it, unless it has ended itself

    int StartError() const { return error; } // as errno has it; 0 when it was started

    // Whether it went well; nothing while it runs.
    std::optional<bool> Result();
    bool TookTooLong() const { return tookTooLong; }

    // What it has written: it may be many files, which come and go. Who waits for it looks that they aren't
    // too much.
    uintmax_t WrittenBytes() const;

private:
    const std::string folder;
    pid_t process = 0;
    int error = 0;
    bool tookTooLong = false;
    std::optional<bool> result;
};
